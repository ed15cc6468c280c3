#include "platform/files/files.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace platform;
namespace fs = std::filesystem;

namespace {

/// A folder in the data folder and one beside the program, both gone in the end.
class Files : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(createFolders(own_));
        ASSERT_TRUE(createFolders(shipped_));
    }
    void TearDown() override {
        fs::remove_all(own_);
        fs::remove_all(shipped_);
    }
    size_t entryCount(const std::string& folder) {
        return size_t(std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
    }

    const std::string name_ = "files-test-" + std::to_string(getpid());
    const std::string own_ = dataFolder() + name_, shipped_ = shippedFolder() + name_;
};

std::function<void()> onDataSync;

} // namespace

/// In place of the system's.
extern "C" int fdatasync(int file) {
    onDataSync();
    return fsync(file);
}

TEST_F(Files, PathsTakeBothSeparatorsAndNoForeignDrive) {
    EXPECT_EQ(nativePath(u"/data\\/system\\\\日本.xml"), "/data/system/日本.xml");
    EXPECT_EQ(nativePath("C:\\Music\\a.mp3"), "");
    EXPECT_EQ(parentFolder("/a/b"), "/a");
    EXPECT_EQ(parentFolder("/a"), "/");
    EXPECT_EQ(dataFolder().back(), '/');
}

TEST_F(Files, OwnFilesHideShippedOnesWhateverTheCase) {
    ASSERT_TRUE(saveFile(shipped_ + "/Motion.XML", "shipped"));
    const std::string asked = own_ + "/motion.xml";
    EXPECT_EQ(findForReading(asked), shipped_ + "/Motion.XML");
    ASSERT_TRUE(saveFile(own_ + "/MOTION.xml", "own"));
    EXPECT_EQ(findForReading(asked), own_ + "/MOTION.xml");
    EXPECT_EQ(findForReading(own_ + "/other.xml"), "");
    EXPECT_EQ(findForReading("/nowhere/Motion.XML"), "");
}

TEST_F(Files, ListingIsSortedMergedAndFiltered) {
    for (const char* name : {"b.WAV", "a.wav", "notes.txt", ".hidden.wav"})
        ASSERT_TRUE(saveFile(own_ + "/" + name, "12"));
    ASSERT_TRUE(saveFile(shipped_ + "/C.wav", "123"));
    ASSERT_TRUE(saveFile(shipped_ + "/A.WAV", "123"));
    std::string names;
    for (const FolderEntry& entry : listFolder(own_, "*.wav"))
        names += entry.name + ":" + std::to_string(entry.size) + " ";
    EXPECT_EQ(names, "a.wav:2 b.WAV:2 C.wav:3 ");
}

TEST(Patterns, StarsAndQuestionMarks) {
    const struct {
        const char *name, *pattern;
        bool matches;
    } cases[] = {
        {"a.jpg", "*.JPG", true},
        {"a.jpg.txt", "*.jpg", false},
        {"日本.jpg", "??.jpg", true},
        {"plain", "*.*", true},
        {"aXbXc", "a*X?", true},
        {"abc", "a*d", false},
        {"illust_7.jpg", "illust_*.jpg", true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(matchesPattern(c.name, c.pattern), c.matches) << c.name << " " << c.pattern;
}

TEST_F(Files, AFullDiskCostsNothing) {
    const std::string path = own_ + "/library.dat";
    ASSERT_TRUE(saveFile(path, "the old library"));

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full = {100'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool saved = saveFile(path, std::string(1'000'000, 'x'));
    SafeFile small; // so small that only the end of saving notices
    const rlimit fuller = {10, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &fuller);
    const bool wrote = small.open(path) && small.write("0123456789abcdef", 16);
    const bool committed = small.commit();
    setrlimit(RLIMIT_FSIZE, &before);

    EXPECT_FALSE(saved);
    EXPECT_TRUE(wrote);
    EXPECT_FALSE(committed);
    EXPECT_EQ(readFile(path), "the old library");
    EXPECT_EQ(entryCount(own_), 1u) << "nothing half-written stays";
}

TEST_F(Files, ACrashWhileSavingCostsNothing) {
    const std::string path = own_ + "/library.dat";
    ASSERT_TRUE(saveFile(path, "the old library"));
    const pid_t child = fork();
    if (child == 0) {
        SafeFile file;
        const std::string half(300'000, 'x');
        if (file.open(path) && file.write(half.data(), half.size()))
            raise(SIGKILL);
        _exit(1);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFSIGNALED(status));
    EXPECT_EQ(readFile(path), "the old library");
    EXPECT_EQ(listFolder(own_).size(), 1u);
    EXPECT_TRUE(saveFile(path, "the new one"));
}

TEST_F(Files, SavingKeepsLinksAndRights) {
    const std::string path = own_ + "/a", link = own_ + "/link";
    ASSERT_TRUE(saveFile(path, "1"));
    chmod(path.c_str(), 0640);
    fs::create_symlink(path, link);
    ASSERT_TRUE(saveFile(link, "2"));
    EXPECT_TRUE(fs::is_symlink(link));
    EXPECT_EQ(readFile(path), "2");
    EXPECT_EQ(int(fs::status(path).permissions()), 0640);
    ASSERT_TRUE(saveFile(path, "login", Privacy::OwnerOnly));
    EXPECT_EQ(int(fs::status(path).permissions()), 0600);
}

TEST_F(Files, AFolderThatShipsCanBeWrittenTo) {
    fs::remove_all(own_);
    EXPECT_TRUE(saveFile(own_ + "/check.dat", "x"));
    EXPECT_FALSE(saveFile(own_ + "/missing/check.dat", "x"));
}

TEST_F(Files, TemporaryFilesAreNewAndPrivate) {
    const std::string a = makeTemporaryFile("speech", "wav"),
                      b = makeTemporaryFile("speech", "wav");
    EXPECT_NE(a, b);
    EXPECT_TRUE(a.ends_with(".wav"));
    EXPECT_EQ(int(fs::status(a).permissions()), 0600);
    fs::remove(a);
    fs::remove(b);
    EXPECT_GT(freeSpace(own_), 0u);
}

TEST_F(Files, ErrorsAreAddedToTheLog) {
    logError("test", "first %d", 1);
    logError("test", "second\nline");
    const std::string log = readFile(dataFolder() + "ErrorLog.err").value_or("");
    EXPECT_NE(log.find("test: first 1\n"), log.npos);
    EXPECT_NE(log.find("test: second line\n"), log.npos);
}

TEST_F(Files, ACopyIsWholeAndKeepsItsTime) {
    const std::string from = own_ + "/film", to = own_ + "/copy";
    const std::string content = std::string(3'000'000, 'f') + "end";
    ASSERT_TRUE(saveFile(from, content));
    const auto time = fs::last_write_time(from) - std::chrono::hours(1000);
    fs::last_write_time(from, time);
    ASSERT_TRUE(copyFile(from, to));
    EXPECT_TRUE(readFile(to) == content);
    EXPECT_EQ(fs::last_write_time(to), time);

    EXPECT_FALSE(copyFile(to, own_ + "/./copy"));
    EXPECT_FALSE(copyFile(own_ + "/missing", to));
    EXPECT_FALSE(copyFile(own_, to));
    EXPECT_TRUE(readFile(to) == content);
}

TEST_F(Files, ACopyCountsWhatHasReachedTheDiskAndLeavesNothingWhenItIsCancelled) {
    const std::string from = own_ + "/film", to = own_ + "/copy";
    ASSERT_TRUE(saveFile(from, std::string(5'000'000, 'f')));
    CopyProgress progress;
    std::vector<uint64_t> counted;
    onDataSync = [&] { counted.push_back(progress.copied); };
    ASSERT_TRUE(copyFile(from, to, &progress));
    EXPECT_EQ(counted, (std::vector<uint64_t>{0, 2 << 20, 4 << 20}));
    EXPECT_EQ(progress.copied, 5'000'000u);

    fs::remove(to);
    onDataSync = [&] { progress.cancel = true; };
    EXPECT_FALSE(copyFile(from, to, &progress));
    EXPECT_EQ(entryCount(own_), 1u);
}

TEST_F(Files, SavingRemovesWhatDeadProgramsLeft) {
    const int dead = fork();
    if (dead == 0)
        _exit(0);
    waitpid(dead, nullptr, 0);
    const std::string folder = own_ + "/crashed/";
    fs::create_directory(folder);
    const auto leftBy = [&](int id) { return folder + ".saving-" + std::to_string(id) + "-1"; };
    for (const int id : {dead, getppid()})
        std::ofstream(leftBy(id)) << "half";
    ASSERT_TRUE(saveFile(folder + "data", "whole"));
    EXPECT_FALSE(isFile(leftBy(dead)));
    EXPECT_TRUE(isFile(leftBy(getppid())));
}
