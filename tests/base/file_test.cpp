#include "base/filereader.h"
#include "base/filewriter.h"
#include "base/folders.h"
#include "base/inifile.h"
#include "base/program.h"
#include "platform/core/clock.h"

#include <gtest/gtest.h>

#include <csignal>
#include <filesystem>
#include <sys/resource.h>

namespace {

WSTRING path(const char16_t* name) {
    return GetProgramFolder().Concat(u"\\").Concat(name);
}

bool write(const WSTRING& file, const char* text) {
    FILEWRITER writer;
    return writer.OpenFile(file) && writer.Write(text, 1, std::strlen(text)) && writer.Close();
}

std::string read(const WSTRING& file) {
    MEMFILE reader;
    if (!reader.LoadFile(file))
        return "missing";
    std::string text(reader.GetSize(), '\0');
    reader.ReadBytes(text.data(), text.size());
    return text;
}

} // namespace

TEST(FileWriter, ReplacesAFileOnlyWhenAllIsWritten) {
    const WSTRING file = path(u"settings.dat");
    ASSERT_TRUE(write(file, "old"));
    {
        FILEWRITER writer;
        ASSERT_TRUE(writer.OpenFile(file));
        writer.Write("new", 1, 3);
        EXPECT_EQ(read(file), "old");
        writer.GiveUp();
        EXPECT_FALSE(writer.Close());
    }
    EXPECT_EQ(read(file), "old");
    {
        FILEWRITER writer;
        writer.OpenFile(file);
        writer.Write("new", 1, 3);
    }
    EXPECT_EQ(read(file), "new") << "the destructor saves too";

    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full = {2, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    const bool saved = write(file, "longer");
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_FALSE(saved);
    EXPECT_EQ(read(file), "new");
}

TEST(FileReader, ReadsFromDiskAndMemoryAlike) {
    const WSTRING file = path(u"numbers.dat");
    ASSERT_TRUE(write(file, "0123456789"));
    for (const size_t limit : {size_t(5), size_t(50)}) {
        FILEREADER reader;
        ASSERT_TRUE(reader.OpenFileCached(file, limit));
        EXPECT_EQ(reader.GetSize(), 10u);
        char bytes[8] = {};
        EXPECT_TRUE(reader.Seek(2) && reader.Read(bytes, 2, 3));
        EXPECT_STREQ(bytes, "234567");
        EXPECT_EQ(reader.GetBytesLeft(), 2u);
        EXPECT_FALSE(reader.Read(bytes, 2, 2));
        EXPECT_FALSE(reader.Read(bytes, SIZE_MAX / 2, 3));
        EXPECT_FALSE(reader.Seek(11));
        EXPECT_TRUE(reader.Seek(9));
        EXPECT_EQ(reader.ReadBytes(bytes, 8), 1u);
    }
    ASSERT_TRUE(write(file, ""));
    FILEREADER reader;
    EXPECT_FALSE(reader.OpenFileCached(file, 5));
    EXPECT_TRUE(reader.OpenFile(file));
    EXPECT_FALSE(reader.OpenFile(GetProgramFolder())) << "a folder";
}

TEST(Folders, MakeListAndEmpty) {
    const WSTRING folder = path(u"album\\2005/a");
    ASSERT_TRUE(CreateFolderTree(folder));
    EXPECT_TRUE(CreateFolderTree(folder));
    EXPECT_FALSE(CreateFolderTree(u"C:\\album"));
    for (const char16_t* name : {u"b.wav", u"A.WAV", u"c.txt"})
        ASSERT_TRUE(write(JoinPath(folder, name), "x"));
    ASSERT_TRUE(CreateFolderTree(JoinPath(folder, u"folder.wav")));
    EXPECT_FALSE(FileExists(folder));

    DeleteFilesMatching(folder, u"*.wav");
    const ARRAY<FoundFile> left = ListFolder(folder);
    ASSERT_EQ(left.size(), 2u);
    EXPECT_EQ(left[0].name, u"c.txt");
    EXPECT_TRUE(left[1].isFolder);

    EXPECT_FALSE(RemoveFolder(folder));
    EXPECT_TRUE(RemoveFolder(JoinPath(folder, u"folder.wav")));
    EXPECT_TRUE(RemoveFile(JoinPath(folder, u"c.txt")));
    ASSERT_TRUE(write(JoinPath(folder, u".saving-1-1"), "left by a crash"));
    EXPECT_TRUE(RemoveFolder(folder));
}

TEST(Folders, DatedNamesGoOnBehindTheHighest) {
    platform::ManualClock clock(platform::toUtc(platform::toFileTime({2005, 3, 7, 12})));
    platform::setClock(&clock);
    const WSTRING folder = GetProgramFolder();
    EXPECT_EQ(MakeDatedFileName(folder, u"photo", u"jpg"),
              folder.Concat(u"photo_20050307_0001.jpg"));
    for (const char16_t* name :
         {u"photo_20050307_0007.jpg", u"photo_20050307_0009 copy.jpg", u"photo_20050308_0020.jpg"})
        ASSERT_TRUE(write(folder.Concat(name), "x"));
    EXPECT_EQ(MakeDatedFileName(folder, u"photo", u"jpg"),
              folder.Concat(u"photo_20050307_0008.jpg"));
    platform::setClock(nullptr);
}

TEST(Folders, OneFileTakesThePlaceOfAnother) {
    ASSERT_TRUE(write(path(u"old"), "old") && write(path(u"new"), "new"));
    EXPECT_TRUE(ReplaceFileBy(path(u"old"), path(u"new")));
    EXPECT_EQ(read(path(u"old")), "new");
    EXPECT_FALSE(FileExists(path(u"new")));
    EXPECT_FALSE(ReplaceFileBy(path(u"old"), path(u"new")));
    EXPECT_EQ(read(path(u"old")), "new");
}

TEST(Ini, KeepsTextsAndNumbers) {
    EXPECT_EQ(GetIniInt(u"MainWnd1", u"Length", 5), 5);
    EXPECT_TRUE(SetIniInt(u"MainWnd1", u"Length", -44));
    EXPECT_EQ(GetIniInt(u"mainwnd1", u"LENGTH", 5), -44);
    EXPECT_TRUE(SetIniText(u"AlbumDlg1", u"LoadFileDir", u"/home/日本"));
    EXPECT_EQ(GetIniText(u"AlbumDlg1", u"LoadFileDir"), u"/home/日本");
    EXPECT_EQ(GetIniInt(u"AlbumDlg1", u"LoadFileDir", 3), 3);
    EXPECT_NE(read(GetIniFilePath()).find("[MainWnd1]"), std::string::npos);
}
