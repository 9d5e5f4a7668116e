#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>

// Ends the process like a program; what failed in it since then is told on the error output, where a death test shows
// it.
[[noreturn]] inline void endRun(int failedBefore) {
    const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
    for (int i = failedBefore; i < result.total_part_count(); ++i) {
        const testing::TestPartResult& part = result.GetTestPartResult(i);
        std::cerr << part.file_name() << ':' << part.line_number() << '\n' << part.message() << '\n';
    }
    std::exit(result.total_part_count() > failedBefore ? 1 : 0);
}

// Runs the body as a run of the application of its own: in a process that shares this one's files, ends properly and
// fails the test when an expectation in it fails. Suites that use it are named ...DeathTest: GoogleTest runs those
// first, before others have started threads that such a process would lack.
template<class Body>
void run(Body body) {
    const int failedBefore = testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count();
    EXPECT_EXIT(
        {
            body();
            endRun(failedBefore);
        },
        testing::ExitedWithCode(0), "");
}
