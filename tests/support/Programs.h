#pragma once

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

// What a shell command prints. Programs that aren't ours judge the files that we write.
inline std::string outputOf(const std::string& command) {
    std::FILE* pipe = popen(command.c_str(), "r");
    std::string output;
    char block[4096];
    while (const std::size_t length = std::fread(block, 1, sizeof block, pipe))
        output.append(block, length);
    EXPECT_EQ(pclose(pipe), 0) << command << "\n" << output;
    return output;
}
