#include "base/astring.h"
#include "base/filereader.h"
#include "base/filewriter.h"
#include "base/wstring.h"

#include <gtest/gtest.h>

#include <thread>

TEST(Wstring, CopiesShareUntilOneChanges) {
    WSTRING a = u"host";
    WSTRING b = a;
    EXPECT_EQ(a.GetText(), b.GetText()) << "one buffer";
    b.Append(u"name");
    EXPECT_EQ(a, u"host");
    EXPECT_EQ(b, u"hostname");
    a = WSTRING();
    EXPECT_EQ(a, u"");
    EXPECT_NE(a.GetText(), nullptr);
}

TEST(Wstring, NullIsNoText) {
    WSTRING text(static_cast<const char16_t*>(nullptr));
    EXPECT_EQ(text.GetLength(), 0);
    text = u"kept";
    text.SetText(nullptr);
    text.SetAnsiText(nullptr);
    EXPECT_EQ(text, u"kept");
}

TEST(Wstring, AppendingItselfWorks) {
    WSTRING text = u"ab";
    for (int i = 0; i < 3; ++i)
        text.Append(text.GetText());
    EXPECT_EQ(text, u"abababababababab");
}

TEST(Wstring, SearchesAndReplaces) {
    const WSTRING text = u"aaXbaaaX";
    EXPECT_EQ(text.Find(u"X"), 2);
    EXPECT_EQ(text.Find(u"Y"), -1);
    EXPECT_EQ(text.CountOf(u"aa"), 3);
    EXPECT_EQ(text.Replace(u"aa", u"a"), u"aXbaaX");
    EXPECT_EQ(text.Replace(u"", u"-"), text);

    const char16_t* from[] = {u"[A]", u"", u"[AB]", u"[A"};
    const char16_t* to[] = {u"[AB]", u"?", u"2", u"3"};
    EXPECT_EQ(WSTRING(u"[AB][A][A").ReplaceAll(from, to, 4), u"2[AB]3");

    WSTRING date = u"2005-03-07";
    date.RemoveChar(u"-+");
    EXPECT_EQ(date, u"20050307");
    EXPECT_EQ(WSTRING(u"aé日z").ToUpper(), u"Aé日Z");
}

TEST(Wstring, ReadsWholeNumbersOnly) {
    const struct {
        const char16_t* text;
        int radix;
        bool isNumber;
        int value;
    } cases[] = {
        {u" 12", 10, true, 12},
        {u"-2147483648", 10, true, INT32_MIN},
        {u"2147483648", 10, false, 0},
        {u"12 ", 10, false, 0},
        {u"", 10, false, 0},
        {u"-", 10, false, 0},
        {u"1a", 10, false, 0},
        {u"0xFFFFFFFF", 16, true, -1},
        {u"80000001", 16, true, -0x7FFFFFFF},
        {u"100000000", 16, false, 0},
        {u"0x", 16, false, 0},
        {u"99999999999999999999", 10, false, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(ASTRING::ConstructFromWide(c.text).GetText());
        int value = 77;
        EXPECT_EQ(WSTRING(c.text).ToInt(&value, c.radix), c.isNumber);
        EXPECT_EQ(value, c.isNumber ? c.value : 77);
    }
}

TEST(Wstring, TakesPathsApart) {
    const struct {
        const char16_t *path, *name, *bare, *extension;
    } cases[] = {
        {u"/a/b.c/song.mp3", u"song.mp3", u"/a/b.c/song", u"mp3"},
        {u"a\\b.c\\song", u"song", u"a\\b.c\\song", u""},
        {u"song.", u"song.", u"song", u""},
        {u"", u"", u"", u""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(WSTRING(c.path).GetFileName(), c.name);
        EXPECT_EQ(WSTRING(c.path).RemoveExtension(), c.bare);
        EXPECT_EQ(WSTRING(c.path).GetExtension(), c.extension);
    }
    EXPECT_EQ(WSTRING(u"http://a/b\\c.asx").GetUrlFileName(), u"b\\c.asx");
    WSTRING table;
    table.SetPathWithExtension(u"/x/song.raw", u"tbh");
    EXPECT_EQ(table, u"/x/song.tbh");
}

TEST(Wstring, SavedFormComesBackAndLiesAreRefused) {
    FILEWRITER writer;
    writer.OpenMemory();
    ASSERT_TRUE(WSTRING(u"日本").Write(writer));
    ASSERT_TRUE(WSTRING().Write(writer));
    const std::string saved(reinterpret_cast<const char*>(writer.GetMemoryData()),
                            writer.GetSize());
    EXPECT_EQ(saved, std::string("\3\0\0\0\xE5\x65\x2C\x67\0\0\1\0\0\0\0\0", 16));

    FILEREADER reader;
    reader.OpenMemory(saved);
    WSTRING first, second = u"x";
    EXPECT_TRUE(first.Read(reader) && second.Read(reader));
    EXPECT_EQ(first, u"日本");
    EXPECT_EQ(second, u"");

    for (const std::string& damaged :
         {std::string("\xFF\xFF\xFF\xFF\0\0", 6), std::string("\0\0\0\0", 4),
          std::string("\2\0\0\0a\0b\0", 8), std::string("\2\0", 2)}) {
        WSTRING text = u"kept", error;
        reader.OpenMemory(damaged);
        EXPECT_FALSE(text.Read(reader, &error));
        EXPECT_EQ(text, u"kept");
        EXPECT_EQ(error, u"このファイルは壊れている");
    }
}

TEST(Wstring, ReadsTextOfAnyEncoding) {
    FILEREADER reader;
    reader.OpenMemory("\x93\xFA\r\n\r\xFB\xFC");
    WSTRING text;
    EXPECT_TRUE(text.ReadText(reader));
    EXPECT_EQ(text, u"日\n\r髙");
    EXPECT_FALSE(text.LoadTextFile(u"/nowhere"));
    EXPECT_EQ(text, u"日\n\r髙");
}

TEST(Wstring, CopiesMayDieOnOtherThreads) {
    const WSTRING text = u"shared";
    std::thread other([copy = text] {
        for (int i = 0; i < 1000; ++i) {
            WSTRING own = copy;
            own.Append(u"!");
        }
    });
    for (int i = 0; i < 1000; ++i)
        WSTRING(text).Append(u"?");
    other.join();
    EXPECT_EQ(text, u"shared");
}

TEST(Astring, IsUtf8) {
    ASTRING text = ASTRING::ConstructFromWide(u"日");
    text.Append("!");
    EXPECT_STREQ(text.GetText(), "日!");
    EXPECT_EQ(WSTRING::ConstructFromAnsi(text.GetText()), u"日!");
}
