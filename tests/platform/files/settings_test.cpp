#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/registry.h"
#include "platform/files/settings_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace platform;

namespace {

constexpr auto kUser = RegistryRoot::CurrentUser, kMachine = RegistryRoot::LocalMachine;
constexpr auto kKey = "Software\\Velt\\VirtualKOVA\\Server";

std::string path(const char* name) {
    return dataFolder() + name;
}

} // namespace

TEST(SettingsFile, ChangesOneLineAndKeepsTheRest) {
    const std::string file = path("a.ini");
    ASSERT_TRUE(saveFile(file, "; mine\r\n[Main]\r\nLength = 44 \nodd line\n\n[Other]\nFlags=2\n"));
    SettingsFile ini(file);
    EXPECT_EQ(ini.get("MAIN", "length"), "44");
    EXPECT_EQ(ini.get("Main", "Flags"), std::nullopt);

    EXPECT_TRUE(ini.set("main", "Flags", "1"));
    EXPECT_TRUE(ini.set("Other", "flags", "3"));
    EXPECT_TRUE(ini.set("New", "Dir", " C:\\x=y "));
    EXPECT_TRUE(ini.remove("Main", "Length"));
    EXPECT_EQ(ini.get("New", "Dir"), " C:\\x=y ");
    EXPECT_EQ(readFile(file), "; mine\r\n[Main]\r\nodd line\nFlags=1\n\n[Other]\nflags=3\n[New]\n"
                              "Dir=\" C:\\x=y \"\n");

    EXPECT_FALSE(ini.set("Main", "Dir", "a\n[Other]"));
    EXPECT_FALSE(ini.set("Main]\n[x", "Dir", "a"));
}

TEST(SettingsFile, ADamagedFileIsKeptBesideTheNewOne) {
    const std::string file = path("b.ini");
    const std::string damaged = "[A]\nx=1\n" + std::string(512, '\0') + "\ny=2\n";
    ASSERT_TRUE(saveFile(file, damaged));
    SettingsFile ini(file);
    EXPECT_EQ(ini.get("A", "x"), "1");
    ASSERT_TRUE(ini.set("A", "x", "5"));
    EXPECT_EQ(readFile(file + ".damaged"), damaged);
    EXPECT_EQ(ini.get("A", "x"), "5");
    EXPECT_EQ(ini.get("A", "y"), "2");
}

TEST(SettingsFile, WritersInTwoProgramsLoseNothing) {
    const std::string file = path("c.ini");
    constexpr int kEach = 40;
    const auto write = [&](const std::string& prefix) {
        SettingsFile ini(file);
        for (int i = 0; i < kEach; ++i)
            ini.set("Shared", prefix + std::to_string(i), "1");
    };
    const pid_t child = fork();
    if (child == 0) {
        write("child");
        _exit(0);
    }
    std::thread other(write, "thread");
    write("main");
    other.join();
    int status = 1;
    waitpid(child, &status, 0);
    const SettingsFile ini(file);
    for (int i = 0; i < kEach; ++i) {
        for (const std::string prefix : {"child", "thread", "main"})
            EXPECT_EQ(ini.get("Shared", prefix + std::to_string(i)), "1") << prefix << i;
    }
}

TEST(Registry, KeepsRootsKindsAndOddTexts) {
    const std::string odd = "100% \n[x]=\t日本 ", bytes("\0\xFF%\n", 4);
    EXPECT_TRUE(setRegistryText(kUser, kKey, "ITP_PORT", "53000"));
    EXPECT_TRUE(setRegistryText(kMachine, kKey, "ITP_PORT", odd));
    EXPECT_TRUE(setRegistryNumber(kUser, kKey, "Store", 0xFFFFFFFF));
    EXPECT_TRUE(setRegistryBinary(kUser, kKey, "UserID", bytes));

    EXPECT_EQ(registryText(kUser, "software\\velt\\VIRTUALKOVA\\server", "itp_port"), "53000");
    EXPECT_EQ(registryText(kMachine, kKey, "ITP_PORT"), odd);
    EXPECT_EQ(registryNumber(kUser, kKey, "Store"), 0xFFFFFFFF);
    EXPECT_EQ(registryBinary(kUser, kKey, "UserID"), bytes);
    EXPECT_EQ(registryNumber(kUser, kKey, "ITP_PORT"), std::nullopt) << "another kind";

    EXPECT_TRUE(removeRegistryValue(kUser, kKey, "ITP_PORT"));
    EXPECT_EQ(registryText(kUser, kKey, "ITP_PORT"), std::nullopt);
}

TEST(Registry, IsPrivateAndSurvivesDamage) {
    ASSERT_TRUE(setRegistryNumber(kUser, "K", "n", 1));
    ASSERT_TRUE(setRegistryNumber(kUser, "K", "m", 2));
    const std::string file = std::string(std::getenv("QUILLON_SESSION")) + "/registry";
    struct stat status;
    ASSERT_EQ(stat(file.c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0600u);

    // Values that lie about their kind are no values, and harm no others.
    std::string content = readFile(file).value_or("");
    content.replace(content.find("n=number:1"), 10, "n=number:x");
    ASSERT_TRUE(saveFile(file, content + "[CurrentUser\\B]\nb=binary:0g\nc=binary:123\n"));
    EXPECT_EQ(registryNumber(kUser, "K", "n"), std::nullopt);
    EXPECT_EQ(registryNumber(kUser, "K", "m"), 2u);
    EXPECT_EQ(registryBinary(kUser, "B", "b"), std::nullopt);
    EXPECT_EQ(registryBinary(kUser, "B", "c"), std::nullopt);
}
