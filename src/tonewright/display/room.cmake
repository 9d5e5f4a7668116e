# Pages of this room derive from a page whose form belongs to another one.
set_target_properties(${ROOM_TARGET} PROPERTIES AUTOUIC_SEARCH_PATHS ${CMAKE_SOURCE_DIR}/src/tonewright)
