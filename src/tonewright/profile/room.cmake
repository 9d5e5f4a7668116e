# The plot library's headers are not valid C++20. Only this file sees them.
set_source_files_properties(${dir}/LutsPlot.cpp PROPERTIES COMPILE_OPTIONS -std=gnu++17)
target_link_libraries(${ROOM_TARGET} PRIVATE PkgConfig::QWT)
