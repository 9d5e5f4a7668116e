#pragma once

// What the engine remembers of displays' profiles: for each unit the id of its profile, and the file. That may get
// another name while the unit isn't connected, and another profile may take its name, which is not this unit's.

#include <map>
#include <string>

struct Assignment {
    std::string id; // none in files of earlier versions
    std::string path;

    std::string file() const; // by whatever name; empty when the profile is gone
};

using Assignments = std::map<std::string, Assignment>; // by hardware id

Assignments readAssignments();
void assign(const std::string& hardwareId, const Assignment& profile);
std::string assignedProfile(const std::string& hardwareId); // its path; empty without one
