#pragma once

#include <optional>
#include <string>
#include <vector>

#include <sys/types.h>

// The person who is logged in at the screen.
struct ConsoleUser {
    std::string name, home;
    uid_t user;
    gid_t group;
    std::vector<gid_t> groups;

    static std::optional<ConsoleUser> find(); // asks the login service; root doesn't count
};
