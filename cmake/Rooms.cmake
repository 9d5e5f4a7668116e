# tw_room(<name> [USES room...] [WITH folder...] [LINK library...])
#
# A room of the application is one folder below src/tonewright and one static library tw_<name>, made of every source,
# header and form below that folder. It sees its own headers and those of the rooms it uses, which must have been
# declared before it: each room exports a folder of the build tree that holds nothing but a link to the room. So an
# include against the direction doesn't compile.
#   WITH  further folders of the same library
function(tw_room name)
  cmake_parse_arguments(ROOM "" "" "USES;WITH;LINK" ${ARGN})
  set(target tw_${name})
  set(door ${CMAKE_BINARY_DIR}/rooms/${name})
  file(MAKE_DIRECTORY ${door})
  set(sources)
  foreach(folder ${name} ${ROOM_WITH})
    set(path ${CMAKE_CURRENT_SOURCE_DIR}/${folder})
    file(GLOB_RECURSE found CONFIGURE_DEPENDS ${path}/*.cpp ${path}/*.h ${path}/*.ui)
    list(APPEND sources ${found})
    file(CREATE_LINK ${path} ${door}/${folder} SYMBOLIC)
  endforeach()
  foreach(used ${ROOM_USES})
    if(NOT TARGET tw_${used})
      message(FATAL_ERROR "The room ${name} can't use ${used}, which is not below it.")
    endif()
  endforeach()
  list(TRANSFORM ROOM_USES PREPEND tw_)

  add_library(${target} STATIC ${sources})
  tw_use_forms(${target})
  target_include_directories(${target} PUBLIC ${door})
  target_link_libraries(${target} PUBLIC ${ROOM_USES} ${ROOM_LINK})
endfunction()

# Signals, slots and forms. A page that derives from one of another room makes the header of that page's form anew.
function(tw_use_forms target)
  set_target_properties(${target} PROPERTIES
    AUTOMOC ON AUTOUIC ON AUTOUIC_SEARCH_PATHS ${CMAKE_SOURCE_DIR}/src/tonewright AUTOGEN_ORIGIN_DEPENDS OFF)

  # CMake notices neither a new file, nor (before a second build) that a changed form concerns the sources beside it.
  get_target_property(sources ${target} SOURCES)
  set(list ${CMAKE_CURRENT_BINARY_DIR}/${target}.sources)
  set(known "")
  if(EXISTS ${list})
    file(READ ${list} known)
  endif()
  if(NOT known STREQUAL sources)
    file(WRITE ${list} "${sources}")
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
  endif()
  list(FILTER sources INCLUDE REGEX "\\.ui$")
  foreach(form ${sources})
    cmake_path(GET form PARENT_PATH folder)
    file(GLOB beside ${folder}/*.cpp)
    set_property(SOURCE ${beside} APPEND PROPERTY OBJECT_DEPENDS ${form})
  endforeach()
endfunction()

# tw_link_rooms(<target> <edition> <room>...): makes the target a program of that edition. Its file is
# Edition<edition>.cpp, in the application's folder or in tests/support.
function(tw_link_rooms target edition)
  set(file ${CMAKE_SOURCE_DIR}/src/tonewright/Edition${edition}.cpp)
  if(NOT EXISTS ${file})
    set(file ${CMAKE_SOURCE_DIR}/tests/support/Edition${edition}.cpp)
  endif()
  if(NOT TARGET tw_edition_${edition})
    add_library(tw_edition_${edition} OBJECT ${file})
    target_link_libraries(tw_edition_${edition} PRIVATE tw_foundation)
  endif()
  list(TRANSFORM ARGN PREPEND tw_)
  target_link_libraries(${target} PRIVATE tw_edition_${edition} ${ARGN})
endfunction()

# tw_test(<name> [ROOMS room...] [EDITIONS edition...] [OTHERS_RUN filter] [SOURCES file...] [LINK library...]
#         [SERVER xvfb|screens|rampless] [SHARDS count])
#
# All sources of the current folder make the GoogleTest program test_<name> and one entry of CTest. Windows appear on
# the offscreen platform; SERVER gives the test an X server: that of tools/with-<SERVER>.
#   ROOMS       the top rooms only; the rest follows
#   EDITIONS    Norvik unless given. Each further one is a program test_<name>_<edition> of the same objects
#   OTHERS_RUN  the tests that the further editions run, as a filter of GoogleTest
#   SHARDS      entries of CTest that share a long program's tests
function(tw_test name)
  cmake_parse_arguments(TEST "" "SERVER;OTHERS_RUN;SHARDS" "ROOMS;EDITIONS;SOURCES;LINK" ${ARGN})
  if(NOT TEST_EDITIONS)
    set(TEST_EDITIONS Norvik)
  endif()
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
  list(POP_FRONT TEST_EDITIONS edition)
  if(TEST_EDITIONS)
    set(compiled test_${name}_objects)
    add_library(${compiled} OBJECT ${sources} ${TEST_SOURCES})
    add_executable(test_${name})
    target_link_libraries(test_${name} PRIVATE ${compiled})
  else()
    set(compiled test_${name})
    add_executable(${compiled} ${sources} ${TEST_SOURCES})
  endif()
  target_include_directories(${compiled} PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_compile_definitions(${compiled} PRIVATE TEST_DATA_DIR="${CMAKE_CURRENT_SOURCE_DIR}/data")
  tw_use_forms(${compiled})
  if(TEST_ROOMS)
    list(TRANSFORM TEST_ROOMS PREPEND tw_ OUTPUT_VARIABLE rooms)
    target_link_libraries(${compiled} PRIVATE tw_test_main ${rooms} Qt::Test)
    tw_link_rooms(test_${name} ${edition})
  else()
    target_link_libraries(${compiled} PRIVATE GTest::gtest_main)
  endif()
  target_link_libraries(${compiled} PRIVATE ${TEST_LINK} GTest::gtest GTest::gmock)
  tw_register_test(${name} "")

  foreach(edition ${TEST_EDITIONS})
    string(TOLOWER ${name}_${edition} other)
    add_executable(test_${other})
    target_link_libraries(test_${other} PRIVATE ${compiled})
    tw_link_rooms(test_${other} ${edition})
    add_dependencies(test_${other} test_${name}) # and so on whatever that one needs
    tw_register_test(${other} "${TEST_OTHERS_RUN}")
  endforeach()
endfunction()

function(tw_register_test name filter)
  set(command $<TARGET_FILE:test_${name}>)
  if(filter)
    list(APPEND command --gtest_filter=${filter})
  endif()
  if(TEST_SERVER)
    add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/tools/with-${TEST_SERVER} ${command})
  elseif(TEST_SHARDS)
    foreach(shard RANGE 1 ${TEST_SHARDS})
      math(EXPR index "${shard} - 1")
      add_test(NAME ${name}_${shard} COMMAND ${command})
      set_tests_properties(${name}_${shard} PROPERTIES
        ENVIRONMENT "QT_QPA_PLATFORM=offscreen;GTEST_TOTAL_SHARDS=${TEST_SHARDS};GTEST_SHARD_INDEX=${index}")
    endforeach()
  else()
    add_test(NAME ${name} COMMAND ${command})
    set_tests_properties(${name} PROPERTIES ENVIRONMENT "QT_QPA_PLATFORM=offscreen")
  endif()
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
