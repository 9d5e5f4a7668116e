# CTest reads this before it starts the tests. They, and whatever they start, find the same surroundings everywhere: no
# language, measures, scale, fonts, theme, window system, input method or instruments of the user's. Those that are about
# others choose them.
set(ENV{LC_ALL} C.UTF-8)
set(ENV{YK_SERVICE_PORT} 1) # nobody answers there
set(ENV{FONTCONFIG_FILE} ${CMAKE_CURRENT_LIST_DIR}/fonts.conf)
foreach(variable
    LANGUAGE
    QT_ENABLE_HIGHDPI_SCALING QT_FONT_DPI QT_SCALE_FACTOR QT_SCALE_FACTOR_ROUNDING_POLICY QT_SCREEN_SCALE_FACTORS
    QT_USE_PHYSICAL_DPI
    QT_QPA_PLATFORMTHEME QT_STYLE_OVERRIDE
    DESKTOP_SESSION GNOME_DESKTOP_SESSION_ID KDE_FULL_SESSION XDG_CURRENT_DESKTOP
    QT_QPA_PLATFORM WAYLAND_DISPLAY XDG_SESSION_TYPE
    QT_IM_MODULE QT_IM_MODULES
    YK_SIMULATED_INSTRUMENTS)
  unset(ENV{${variable}})
endforeach()
