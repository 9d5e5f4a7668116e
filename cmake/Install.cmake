# cmake --install build/release [--prefix <prefix>] lays the suite down so that it runs from there, wherever that is and
# whatever becomes of the checkout. Beneath the prefix:
#
#   bin/                   the programs, by name
#   lib/                   the libraries; CorvaneDevice.framework/ has the plug-ins, the updater and the notifier
#   lib/tonewright/        the application's two programs, with the folders that they look for beside them
#   include/               the public headers of the three libraries that others build on
#   share/                 desktop entries, icons, and what other people's libraries ask to be told
include(GNUInstallDirs)

set(libraries ${CMAKE_INSTALL_LIBDIR})
set(application ${libraries}/tonewright)
set(framework ${libraries}/CorvaneDevice.framework)

# tw_install(<folder> <target>...): lays these targets there and lets them find the libraries.
function(tw_install folder)
  file(RELATIVE_PATH up /${folder} /${libraries})
  set_target_properties(${ARGN} PROPERTIES INSTALL_RPATH "$ORIGIN/${up}")
  install(TARGETS ${ARGN} RUNTIME DESTINATION ${folder} LIBRARY DESTINATION ${folder})
endfunction()

tw_install(${libraries} brightfang calvera monbridge refrax refrax_camera corvane_standard corvanedevice simulation
  usbplatform colorpindle quib duskvane tessaryddc displaybrightness)
# The bridge loads the control library of its monitors by name, the maker's own or the one that stands in for it.
set_property(TARGET monbridge PROPERTY INSTALL_RPATH "$ORIGIN:$ORIGIN/Frameworks/Eizo")
tw_install(${libraries}/Frameworks/Eizo vendormonitor)

# The application. Its programs look for their folders beside them, so they lie together and bin/ only names them.
tw_install(${application} tonewright tonewright-general)
foreach(folder Profiles preview-images Images Translations)
  install(DIRECTORY ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${folder} DESTINATION ${application})
endforeach()
install(DIRECTORY ${CMAKE_SOURCE_DIR}/resources/help/ DESTINATION ${application}/Help)
install(FILES ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/plugins DESTINATION ${application}) # a link to the toolkit's
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/links)
file(RELATIVE_PATH application_from_bin /${CMAKE_INSTALL_BINDIR} /${application})
foreach(program tonewright tonewright-general)
  file(CREATE_LINK ${application_from_bin}/${program} ${CMAKE_BINARY_DIR}/links/${program} SYMBOLIC)
  install(FILES ${CMAKE_BINARY_DIR}/links/${program} DESTINATION ${CMAKE_INSTALL_BINDIR})
  install(FILES ${CMAKE_SOURCE_DIR}/resources/desktop/${program}.desktop
    DESTINATION ${CMAKE_INSTALL_DATADIR}/applications)
  foreach(size 16x16 24x24 32x32 48x48 64x64 128x128 256x256)
    install(FILES ${CMAKE_BINARY_DIR}/resources/pictures/programs/${program}/${size}.png
      DESTINATION ${CMAKE_INSTALL_DATADIR}/icons/hicolor/${size}/apps RENAME ${program}.png)
  endforeach()
endforeach()

# The device side
tw_install(${CMAKE_INSTALL_BINDIR} corvanedeviced)
tw_install(${framework} screenprobe)
tw_install(${framework}/Resources notifier)
tw_install(${framework}/Resources/updrift.app updrift)
install(DIRECTORY ${TW_FRAMEWORK_FOLDER}/ DESTINATION ${framework} FILES_MATCHING PATTERN *.plist PATTERN *.pem)
foreach(plugin tk560 ColorPindle lucern2 pdl Simulated)
  tw_install(${framework}/PlugIns/${plugin}.ykdevice bundle_${plugin})
endforeach()

install(FILES NOTICE DESTINATION ${CMAKE_INSTALL_DOCDIR})
install(DIRECTORY src/brightfang/include/ src/calvera/include/ src/monbridge/include/ platform/calibrator/include/
  DESTINATION ${CMAKE_INSTALL_INCLUDEDIR})
