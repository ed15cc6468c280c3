#include "base/base64.h"
#include "base/csvtable.h"
#include "base/days.h"
#include "base/filepath.h"
#include "base/numberpool.h"
#include "base/random.h"
#include "platform/core/clock.h"

#include <gtest/gtest.h>

#include <set>

TEST(CsvTable, KnowsQuotesAndBothLineEnds) {
    CSVTABLE table;
    ASSERT_TRUE(table.ParseText(u"a,\"b,\r\n\"\"c\"\"\",\r\n\r\nd\n\"\",x"));
    const ARRAY<STRINGLIST> expected = {{u"a", u"b,\r\n\"c\"", u""}, {u""}, {u"d"}, {u"", u"x"}};
    EXPECT_EQ(table.GetRows(), expected);
    EXPECT_FALSE(table.ParseText(u"a\n\"b"));
    EXPECT_EQ(table.GetRows(), expected);
    EXPECT_TRUE(table.ParseText(u""));
    EXPECT_TRUE(table.GetRows().empty());
}

TEST(Base64, BothWays) {
    // From RFC 4648.
    for (const auto& [bytes, text] : {std::pair("", ""),
                                      {"f", "Zg=="},
                                      {"fo", "Zm8="},
                                      {"foo", "Zm9v"},
                                      {"foobar", "Zm9vYmFy"},
                                      {"\xFB\xFF", "+/8="}}) {
        EXPECT_EQ(encodeBase64(bytes), text);
        EXPECT_EQ(decodeBase64(text), bytes);
    }
    for (const char* broken : {"Zg", "Z===", "Zm 9", "Zg==Zg=="})
        EXPECT_EQ(decodeBase64(broken), std::nullopt) << broken;
}

TEST(FilePath, LeadsFromAListToItsFilesAndBack) {
    const struct {
        const char16_t *base, *file, *relative;
    } cases[] = {
        {u"C:\\A\\B\\", u"C:\\A\\C\\x.mp3", u"..\\C\\x.mp3"},
        {u"/home/a/lists/", u"/home/a/lists/x.mp3", u"x.mp3"},
        {u"/home/a/lists/", u"/music/x.mp3", u"..\\..\\..\\music\\x.mp3"},
        {u"C:\\A\\", u"D:\\x.mp3", u"D:\\x.mp3"},
        {u"/home/a/", u"C:/A/x.mp3", u"C:\\A\\x.mp3"},
        {u"/home/a/", u"x.mp3", u"x.mp3"},
        {u"a\\", u"x.mp3", u"x.mp3"},
        {u"/home/a/", u"/home/a/D:Ream.mp3", u"D:Ream.mp3"},
    };
    for (const auto& c : cases) {
        const FILEPATH base(c.base), file(c.file);
        const FILEPATH relative = file.MakeRelative(base);
        EXPECT_EQ(relative.GetText(), c.relative);
        if (file.GetFolderText().GetLength() > 0) {
            FILEPATH read;
            read.ParseRelative(relative.GetText());
            EXPECT_EQ(base.Combine(read).GetText(), file.GetText());
        }
    }
    EXPECT_EQ(FILEPATH(u"a\\").Combine(FILEPATH(u"..\\..\\b")).GetText(), u"..\\b");
    EXPECT_EQ(FILEPATH(u"//a//b/c").GetFolderText(), u"/a/b/");
}

TEST(Days, StepByTheCalendar) {
    platform::ManualClock clock(platform::toUtc(platform::toFileTime({2004, 2, 28, 23, 59})));
    platform::setClock(&clock);
    EXPECT_EQ(days::today(), 20040228);
    clock.advance(60'000);
    EXPECT_EQ(days::today(), 20040229);
    platform::setClock(nullptr);

    EXPECT_EQ(days::add(20040228, 2), 20040301);
    EXPECT_EQ(days::add(20050101, -1), 20041231);
    EXPECT_EQ(days::between(20031231, 20050101), 367);
    EXPECT_FALSE(days::isValid(20050229));
    EXPECT_EQ(days::add(99991231, 1), 0);
}

TEST(NumberPool, GivesTheLowestFreeNumber) {
    NumberPool pool;
    EXPECT_EQ(pool.take(), 0);
    EXPECT_EQ(pool.take(), 1);
    EXPECT_EQ(pool.take(), 2);
    pool.giveBack(1);
    pool.giveBack(-1);
    pool.giveBack(9);
    EXPECT_EQ(pool.take(), 1);
    EXPECT_EQ(pool.take(), 3);
}

TEST(RandomDraw, CoversItsRangeAndRepeatsWithItsSeed) {
    RandomDraw draw(5), same(5);
    std::set<int> seen;
    for (int i = 0; i < 200; ++i) {
        const int value = draw.below(6);
        EXPECT_EQ(value, same.below(6));
        seen.insert(value);
    }
    EXPECT_EQ(seen, (std::set<int>{0, 1, 2, 3, 4, 5}));
    EXPECT_EQ(draw.below(0), 0);
}
