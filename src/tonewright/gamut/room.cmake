find_package(OpenGL REQUIRED COMPONENTS OpenGL GLOBAL)
target_link_libraries(${ROOM_TARGET} PUBLIC OpenGL::GL)
