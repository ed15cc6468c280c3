// Feeds that nobody here wrote, read by us and by python3-feedparser. judge.py compares.
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "player/feeds/feedparser.h"
#include "tests/support/programs.h"
#include "tests/support/wordpress.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

namespace fs = std::filesystem;

constexpr char kAddress[] = "http://feeds.example/folder/feed";

template <class Record>
std::string describe(const Record& record) {
    std::string fields;
    for (const WSTRING& text : {record.title, record.link, record.description, record.content})
        fields += platform::toUtf8(text.view()) + '\x1F';
    const platform::FileTime since1970 = record.date - platform::toFileTime({1970, 1, 1});
    return fields + (record.date ? std::to_string(since1970 / platform::kFileTimeSecond) : "");
}

/// Tells the judge, for each file: its path, and unless it failed its channel and its articles.
void judge(const std::vector<std::string>& files) {
    setenv("TZ", "UTC", 1);
    tzset();
    qzfeed::FeedParser parser;
    std::string report;
    for (const std::string& file : files) {
        report += file;
        if (parser.LoadData(*platform::readFile(file), platform::toWide(kAddress)) == S_OK) {
            RSS_FEED feed;
            parser.Fill(&feed);
            report += '\x1E' + describe(feed);
            for (const RSS_FEED_ITEM& item : feed.items)
                report += '\x1E' + describe(item);
        }
        report += '\x1D';
    }
    const std::string path = platform::dataFolder() + "report";
    platform::saveFile(path, report);
    const Ran verdict = runPython({JUDGE, path, kAddress});
    std::cout << verdict.output;
    EXPECT_EQ(verdict.exitCode, 0);
}

std::vector<std::string> feedsIn(const std::string& package) {
    std::vector<std::string> files;
    for (const fs::path& path : fs::recursive_directory_iterator(unpackedPackage(package))) {
        if (path.extension() == ".xml" || path.extension() == ".rdf")
            files.push_back(path);
    }
    std::ranges::sort(files);
    return files;
}

TEST(ForeignFeeds, OfAllDialects) {
    const auto files = feedsIn("golang-github-mmcdole-gofeed-dev");
    ASSERT_GT(files.size(), 400u);
    judge(files);
}

TEST(ForeignFeeds, OfTheEarlyYears) {
    const auto files = feedsIn("libxml-rss-perl");
    ASSERT_GE(files.size(), 10u);
    judge(files);
}

TEST(ForeignFeeds, OfAWeblogOfToday) {
    WordPress site;
    site.python(R"(
for title, text in [
        ("散歩の日 🐕", "<p>今日は公園へ。</p><img src='/a.jpg' alt='x'><ul><li>ボール</li><li>ホネ</li></ul>"),
        ("Q & A: it's 1 < 2", "First -- \"quoted\" & more.\n\nSecond, with a &lt;tag&gt;. " + "Words. " * 80)]:
    site.metaWeblog.newPost("1", user, password, {"title": title, "description": text}, True))");

    std::vector<std::string> files;
    for (const std::string dialect : {"rss2", "atom", "rdf"}) {
        files.push_back(platform::dataFolder() + dialect + ".xml");
        platform::fetchToFile({site.address() + "/?feed=" + dialect}, files.back());
        ASSERT_NE(platform::readFile(files.back()).value_or("").find("散歩"), std::string::npos);
    }
    judge(files);
}

} // namespace
