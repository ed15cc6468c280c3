#pragma once

#include <gtest/gtest.h>

#include <cstdio>

/// For a test that tries again what a busy machine can spoil. ./test shows these lines even when
/// all has passed: one that comes often points to a fault.
inline void noteSecondTry(const char* why) {
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    std::printf("Second try: %s.%s: %s\n", test.test_suite_name(), test.name(), why);
    std::fflush(stdout);
}
