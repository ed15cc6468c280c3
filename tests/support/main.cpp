// main() of every test program: each run gets a session and a home folder of its own, so that
// tests never meet each other or a program that is open on the same desktop.
#include <gtest/gtest.h>

#include "tests/support/own_folders.h"

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();

    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    constexpr int kSkipped = 77; // as cmake/Quillon.cmake tells CTest
    return result == 0 && testing::UnitTest::GetInstance()->skipped_test_count() > 0 ? kSkipped
                                                                                     : result;
}
