# The device framework's own folder, beside its library: plug-ins, the notifier, the screen probe.
set(TW_FRAMEWORK_FOLDER ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/CorvaneDevice.framework)

# No USB vendor has these numbers: they fit the simulated instruments. A maker puts in his own.
set(TW_USB_VENDOR 0xFFFF CACHE STRING "USB vendor id of the instruments")
set(TW_USB_FORMER_VENDOR 0xFFFE CACHE STRING "USB vendor id of the former maker's instruments")

# The service with all that it starts.
add_custom_target(device_service)

# tw_bundle(<name> [FOLDER folder] [LINK library...]): the sources of the current folder and its Info.plist, in which
# @VARIABLES@ are replaced, make the plug-in <name>.ykdevice and the target bundle_<name>.
function(tw_bundle name)
  cmake_parse_arguments(BUNDLE "" "FOLDER" "LINK" ${ARGN})
  if(NOT BUNDLE_FOLDER)
    set(BUNDLE_FOLDER ${TW_FRAMEWORK_FOLDER}/PlugIns)
    add_dependencies(device_service bundle_${name})
  endif()
  set(bundle ${BUNDLE_FOLDER}/${name}.ykdevice)
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  add_library(bundle_${name} MODULE ${sources})
  set_target_properties(bundle_${name} PROPERTIES PREFIX "" OUTPUT_NAME ${name} LIBRARY_OUTPUT_DIRECTORY ${bundle})
  target_link_libraries(bundle_${name} PRIVATE plugin_framework ${BUNDLE_LINK})
  configure_file(Info.plist ${bundle}/Info.plist @ONLY)
endfunction()
