#pragma once

#include <string>
#include <vector>

// Who a monitor is. What it says about itself isn't enough, since two may say the same, and its socket isn't either.
struct Identity {
    std::string unit;      // what it says, or its socket when it says nothing
    std::string connector; // its socket
    std::string hardwareId;
};

// Finds the hardware ids of all that are connected. They last: a file names every monitor that was ever seen here. The
// only one of its kind may change sockets; once there have been two, each belongs to its own.
void recognise(std::vector<Identity>& connected);
