# A room of the application is one folder below src/tonewright and one static library tw_<folder>.
# Rooms know each other only through headers; whoever links an executable names the rooms it needs, and the
# linker searches them as one group, since some rooms refer to each other.

# tw_room(<name>): every source, header and form below the current folder's <name>.
# A file <name>/room.cmake may add what is special to the room (ROOM_TARGET is set).
function(tw_room name)
  set(dir ${CMAKE_CURRENT_SOURCE_DIR}/${name})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${dir}/*.cpp ${dir}/*.h ${dir}/*.ui)
  if(NOT sources MATCHES "\\.cpp")
    return()
  endif()
  set(ROOM_TARGET tw_${name})
  add_library(${ROOM_TARGET} STATIC ${sources})
  set_target_properties(${ROOM_TARGET} PROPERTIES AUTOMOC ON AUTOUIC ON)
  target_link_libraries(${ROOM_TARGET} PUBLIC tw_common)
  set_property(GLOBAL APPEND PROPERTY TW_ROOMS ${name})
  include(${dir}/room.cmake OPTIONAL)
endfunction()

# tw_link_rooms(<target> <room>...): "ALL" stands for every room.
function(tw_link_rooms target)
  set(rooms ${ARGN})
  if(rooms STREQUAL "ALL")
    get_property(rooms GLOBAL PROPERTY TW_ROOMS)
  endif()
  list(TRANSFORM rooms PREPEND tw_)
  list(JOIN rooms "," group)
  target_link_libraries(${target} PRIVATE "$<LINK_GROUP:RESCAN,${group}>" tw_common)
endfunction()

# tw_test(<name> [ROOMS room...] [LINK library...] [XVFB]): all sources of the current folder make one GoogleTest
# program and one entry of CTest. Windows appear on the offscreen platform; XVFB gives the test a real X server.
function(tw_test name)
  cmake_parse_arguments(TEST "XVFB" "TIMEOUT" "ROOMS;LINK" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
  add_executable(test_${name} ${sources})
  set_target_properties(test_${name} PROPERTIES AUTOMOC ON)
  target_include_directories(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_compile_definitions(test_${name} PRIVATE TEST_DATA_DIR="${CMAKE_CURRENT_SOURCE_DIR}/data")
  if(TEST_ROOMS)
    tw_link_rooms(test_${name} ${TEST_ROOMS})
    target_link_libraries(test_${name} PRIVATE tw_test_main Qt5::Test)
    if("foundation" IN_LIST TEST_ROOMS OR TEST_ROOMS STREQUAL "ALL")
      target_sources(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/src/tonewright/EditionNorvik.cpp)
    endif()
  else()
    target_link_libraries(test_${name} PRIVATE GTest::gtest_main)
  endif()
  target_link_libraries(test_${name} PRIVATE ${TEST_LINK} GTest::gtest GTest::gmock)
  if(TEST_XVFB)
    add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/tools/with-xvfb $<TARGET_FILE:test_${name}>)
  else()
    add_test(NAME ${name} COMMAND test_${name})
    set_tests_properties(${name} PROPERTIES ENVIRONMENT "QT_QPA_PLATFORM=offscreen")
  endif()
  if(NOT TEST_TIMEOUT)
    set(TEST_TIMEOUT 300)
  endif()
  set_tests_properties(${name} PROPERTIES TIMEOUT ${TEST_TIMEOUT})
endfunction()

# tw_add_folders(): every folder below the current one that has a CMakeLists.txt.
function(tw_add_folders)
  file(GLOB lists CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*/CMakeLists.txt)
  foreach(list ${lists})
    cmake_path(GET list PARENT_PATH dir)
    add_subdirectory(${dir})
  endforeach()
endfunction()

# tw_optimize(<level>): the level of release builds from the current folder down.
function(tw_optimize level)
  add_compile_options($<$<CONFIG:Release>:-O${level}>)
endfunction()
