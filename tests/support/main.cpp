// main() of every test program: each run gets a session and a home folder of its own, so that
// tests never meet each other or a program that is open on the same desktop.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

int main(int argc, char** argv) {
    std::string folder = (std::filesystem::temp_directory_path() / "quillon-test-XXXXXX").string();
    if (!mkdtemp(folder.data())) {
        perror("mkdtemp");
        return 1;
    }
    for (const char* name : {"session", "home"})
        std::filesystem::create_directory(std::filesystem::path(folder) / name);
    setenv("QUILLON_SESSION", (folder + "/session").c_str(), 1);
    setenv("QUILLON_HOME", (folder + "/home").c_str(), 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("no_proxy", "*", 1); // their servers are on this machine

    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();

    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return result;
}
