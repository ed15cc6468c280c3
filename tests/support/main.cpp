// main() of every test program: each run gets a session and a home folder of its own, so that
// tests never meet each other or a program that is open on the same desktop.
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

constexpr char kFolder[] = "QUILLON_TEST_FOLDER";

/// Starts the program anew with its folders in the environment: some of its globals ask for the
/// session before main().
int startInOwnFolders(char** argv) {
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
    setenv(kFolder, folder.c_str(), 1);
    execv("/proc/self/exe", argv);
    perror("execv");
    return 1;
}

} // namespace

int main(int argc, char** argv) {
    const char* given = getenv(kFolder);
    if (!given)
        return startInOwnFolders(argv);
    const std::string folder = given;
    unsetenv(kFolder); // a test program that this one starts is another run

    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();

    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return result;
}
