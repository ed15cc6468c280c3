#pragma once
// A session and a home folder of its own for a program that shall not meet those of the user.

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

/// First thing in main(). Starts the program anew with the folders in its environment, because
/// some globals ask for the session before main(), and then returns the folder to remove in the
/// end.
inline std::string moveToOwnFolders(char** argv) {
    constexpr char kFolder[] = "QUILLON_TEST_FOLDER";
    if (const char* given = getenv(kFolder)) {
        const std::string folder = given;
        unsetenv(kFolder); // a program of the same kind that this one starts is another run
        return folder;
    }
    std::string folder = (std::filesystem::temp_directory_path() / "quillon-test-XXXXXX").string();
    if (!mkdtemp(folder.data())) {
        perror("mkdtemp");
        exit(1);
    }
    for (const char* name : {"session", "home"})
        std::filesystem::create_directory(std::filesystem::path(folder) / name);
    setenv("QUILLON_SESSION", (folder + "/session").c_str(), 1);
    setenv("QUILLON_HOME", (folder + "/home").c_str(), 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("SDL_AUDIODRIVER", "dummy", 0); // nobody wants to hear them
    setenv("no_proxy", "*", 1);            // their servers are on this machine
    setenv(kFolder, folder.c_str(), 1);
    execv("/proc/self/exe", argv);
    perror("execv");
    exit(1);
}
