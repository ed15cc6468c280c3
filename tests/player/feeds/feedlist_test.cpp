#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/modules/resource_module.h"
#include "platform/text/unicode.h"
#include "player/feeds/feedlist.h"
#include "tests/support/programs.h"

#include <gmock/gmock.h>

namespace {

using KOVAMEDIA2::RSS_MEDIA;
using platform::toWide;
using testing::ElementsAre;

const RSS_FEED_RECORD& recordOf(const MediaHandle& item) {
    return item->as<RSS_MEDIA>()->GetFeed();
}

ARRAY<MediaHandle> take(FEEDLIST_READER& reader, const char16_t* folder) {
    ARRAY<MediaHandle> items;
    reader.TakeEntries(folder, &items);
    return items;
}

std::vector<std::string> titlesOf(const ARRAY<MediaHandle>& items) {
    std::vector<std::string> titles;
    for (const MediaHandle& item : items)
        titles.push_back(platform::toUtf8(item->GetTitle().view()));
    return titles;
}

class FeedList : public testing::Test {
protected:
    FeedList() {
        data->CreateSpecialFolders();
        data->FillFeedFolders();
        feeds = data->GetSpecialFolder(SpecialFolder::Feeds);
        add(1, u"Q & \"A\" <日本語>", own);
        add(4, u"Plain", {.xmlUrl = u"https://example.org/plain"});
    }
    void add(int category, const char16_t* title, const RSS_FEED_RECORD& record) {
        RSS_MEDIA item;
        item.SetTitle(title);
        item.SetFeed(record);
        data->AddItem(data->GetChild(feeds, category), item);
    }

    const RSS_FEED_RECORD own{u"https://example.org/?a=1&b=2",
                              u"https://example.org/",
                              {0, 1, 0, 0, 1},
                              true,
                              45,
                              true,
                              3,
                              u"A voice"};
    const std::string path = platform::dataFolder() + "feeds.opml";
    DATACTRL2::DataCtrlHandle data;
    int feeds = -1;
    FEEDLIST_READER reader;
};

TEST_F(FeedList, ComesBackWithItsCategoriesAndSettings) {
    for (const int start : {feeds, data->GetChild(feeds, 1)}) {
        ASSERT_TRUE(WriteFeedListFile(toWide(path).c_str(), start, data));
        ASSERT_TRUE(reader.Load(toWide(path).c_str()));
        const auto items = take(reader, GetFeedSortKeyText(1));
        ASSERT_THAT(titlesOf(items), ElementsAre("Q & \"A\" <日本語>"));
        EXPECT_TRUE(recordOf(items[0]) == own);
        EXPECT_EQ(take(reader, GetFeedSortKeyText(4)).size(), start == feeds ? 1u : 0u);
        EXPECT_TRUE(take(reader, nullptr).empty());
    }
    EXPECT_FALSE(WriteFeedListFile(toWide(path).c_str(), -1, data));
    EXPECT_FALSE(WriteFeedListFile(toWide(path + "/no/folder").c_str(), feeds, data));
}

TEST_F(FeedList, GoesToAnotherReaderAndComesFromIt) {
    ASSERT_TRUE(WriteFeedListFile(toWide(path).c_str(), feeds, data));
    const std::string home = platform::dataFolder();
    const auto newsboat = [&](const std::string& option, const std::string& value) {
        return runProgram({"env", "HOME=" + home, "LC_ALL=C.UTF-8", "newsboat", "-u", home + "urls",
                           "-c", home + "cache", option, value});
    };
    platform::saveFile(home + "urls", "");
    ASSERT_EQ(newsboat("-i", path).exitCode, 0);
    platform::saveFile(path, newsboat("-e", "-q").output);

    ASSERT_TRUE(reader.Load(toWide(path).c_str()));
    EXPECT_THAT(titlesOf(take(reader, u"")),
                ElementsAre("https://example.org/?a=1&b=2", "https://example.org/plain"));
}

TEST_F(FeedList, TakesWhatItCanFromForeignLists) {
    platform::saveFile(path, R"(<opml><head><outline xmlUrl="in the head"/></head><body>
        <outline text="Outer"><outline title="Inner" text="not this">
          <outline text="No type" xmlUrl="a" zvk_asknum="99" zvk_automin="abc" zvk_item="33"/>
        </outline><outline type="rss" xmlUrl="b" zvk_automin="5"/></outline>
        <outline type="RSS" text="A folder" xmlUrl="c"/><outline type="rss" text="Another" xmlUrl=""/>
        </body></opml>)");
    ASSERT_TRUE(reader.Load(toWide(path).c_str()));
    const auto inner = take(reader, u"Inner"), rest = take(reader, nullptr);
    ASSERT_THAT(titlesOf(inner), ElementsAre("No type"));
    EXPECT_TRUE((recordOf(inner[0]) ==
                 RSS_FEED_RECORD{.xmlUrl = u"a", .itemFields = {0, 0, 0, 0, 1}, .askEvery = 40}));
    ASSERT_THAT(titlesOf(rest), ElementsAre("b"));
    EXPECT_EQ(recordOf(rest[0]).renewMinutes, 10);

    for (const auto& [text, isList] :
         {std::pair("<opml><body>", false), {"<html/>", false}, {"<opml><body/></opml>", true}}) {
        platform::saveFile(path, text);
        EXPECT_EQ(reader.Load(toWide(path).c_str()), isList) << text;
    }
}

TEST_F(FeedList, ShipsFeedsForEveryCategoryOfBothLanguages) {
    constexpr int kFirstCategoryText = 300600;
    for (const auto& [language, folder] : {std::pair("default", ""), {"Japan", "Japan/"}}) {
        const std::string shipped = platform::shippedFolder();
        const auto* texts =
            platform::ResourceModule::load(shipped + "Language/" + language + ".dll");
        ASSERT_TRUE(reader.Load(toWide(shipped + "system/" + folder + "rss_init.xml").c_str()));
        for (int i = 0; i < GetFeedSortKeyCount(); ++i)
            EXPECT_GE(take(reader, texts->text(kFirstCategoryText + i).c_str()).size(), 2u) << i;
        EXPECT_TRUE(take(reader, nullptr).empty());
    }
}

} // namespace
