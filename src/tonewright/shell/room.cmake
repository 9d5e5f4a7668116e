target_link_libraries(${ROOM_TARGET} PUBLIC duskvane tw_resources)
