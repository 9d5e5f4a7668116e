# The screen saver is reached over the desktop's message bus.
find_package(Qt5 5.15 REQUIRED COMPONENTS DBus)
target_link_libraries(${ROOM_TARGET} PUBLIC Qt5::DBus)
