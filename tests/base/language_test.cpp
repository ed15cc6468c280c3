#include "base/folders.h"
#include "base/program.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <sys/wait.h>
#include <unistd.h>

namespace {

/// The choice holds until the program ends, so each one is made in a program of its own.
int inChild(const std::function<bool()>& check) {
    const pid_t child = fork();
    if (child == 0)
        _exit(check() ? 0 : 1);
    int status = -1;
    waitpid(child, &status, 0);
    return status;
}

} // namespace

TEST(Language, FollowsTheCountryOfTheMessages) {
    const auto text = [] { return WSTRING::ConstructFromResource(GetLanguageModule(), 100176); };
    unsetenv("LC_ALL");
    setenv("LC_MESSAGES", "ja_JP.UTF-8", 1);
    EXPECT_EQ(inChild([&] { return text().Find(u"データ") == 0; }), 0);
    setenv("LC_MESSAGES", "de_DE", 1);
    EXPECT_EQ(inChild([&] { return text().Find(u"The program") == 0; }), 0);
    EXPECT_EQ(inChild([&] {
                  return platform::saveFile(platform::dataFolder() + "Quillon.ini",
                                            "[Language]\nModule=Japan\n") &&
                         text().Find(u"データ") == 0;
              }),
              0);
    RemoveFile(GetIniFilePath());
}

TEST(Language, ABrokenInstallationStillSpeaksEnglish) {
    setenv("LC_MESSAGES", "ja_JP", 1);
    const std::string folder = platform::dataFolder() + "Language/";
    platform::createFolders(folder);
    for (const char* name : {"Japan.res", "default.res"})
        ASSERT_TRUE(platform::saveFile(folder + name, "damaged"));
    EXPECT_EQ(
        inChild([] {
            return WSTRING::ConstructFromResource(GetLanguageModule(), 100138).Find(u"The robot") ==
                       0 &&
                   WSTRING::ConstructFromResource(GetLanguageModule(), 1).IsEmpty();
        }),
        0);
    for (const char* name : {"Japan.res", "default.res"})
        unlink((folder + name).c_str());
}
