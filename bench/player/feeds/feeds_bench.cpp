#include "bench/ratio.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "player/feeds/feedparser.h"
#include "player/speech/text_splitter.h"
#include "player/speech/wavefiles.h"
#include "tests/support/own_folders.h"
#include "tests/support/programs.h"

#include <libxml/parser.h>

namespace {

std::string feedOf(int articles) {
    std::string text;
    for (int i = 0; i < 12; ++i)
        text += "<p>The robot walked through the house &amp; found <a href=\"/ball\">its ball</a> "
                "under "
                "the sofa, where it had been lying since Monday. ロボットは今日も家の中を歩き回り、"
                "<em>ソファの下</em>でボールを見つけました。</p>\n";
    std::string feed = "<rss version='2.0' xmlns:c='http://purl.org/rss/1.0/modules/content/'>"
                       "<channel><title>News</title>";
    for (int i = 0; i < articles; ++i)
        feed += "<item><title>Article " + std::to_string(i) + "</title><link>https://example.org/" +
                std::to_string(i) +
                "</link><pubDate>Sat, 09 Mar 2024 17:05:00 +0900</pubDate>"
                "<description><![CDATA[The robot found its ball [&#8230;]]]></description>"
                "<c:encoded><![CDATA[" +
                text + "]]></c:encoded></item>\n";
    return feed + "</channel></rss>";
}

std::u16string sentences(size_t length) {
    std::u16string text;
    while (text.size() < length)
        text += u"ロボットは今日も家の中を歩き回り、ソファの下でボールを見つけました。";
    return text;
}

bool parsing(int articles, int rounds) {
    const std::string few = feedOf(articles), many = feedOf(10 * articles);
    qzfeed::FeedParser parser;
    RSS_FEED feed;
    const auto read = [&](const std::string& bytes) {
        parser.LoadData(bytes, u"https://example.org/");
        parser.Fill(&feed);
    };
    bench::compare(
        "ten times the articles (aim: 10)", rounds, [&] { read(many); }, [&] { read(few); });
    bench::compare(
        "500 articles, against libxml2 alone (aim: 15)", rounds, [&] { read(few); },
        [&] { xmlFreeDoc(xmlReadMemory(few.data(), int(few.size()), "", nullptr, 0)); });

    const std::string path = platform::dataFolder() + "feed.xml";
    platform::saveFile(path, few);
    const Ran python =
        runPython({"-c",
                   "import feedparser, sys, timeit\n"
                   "print(timeit.timeit(lambda: feedparser.parse(sys.argv[1]), number=1))",
                   path});
    bench::report("%-56s %8.3f times\n", "the same, against python3-feedparser (aim: 0.2)",
                  bench::seconds([&] { read(few); }) / atof(python.output.c_str()));
    return feed.GetItemCount() == articles;
}

void splitting(int rounds) {
    const WSTRING large = sentences(500'000), small = sentences(50'000);
    RSSPLAYER1::TEXT_SPLITTER forLarge, forSmall;
    bench::compare(
        "splitting 1 MB, against 100 KB (aim: 12)", rounds, [&] { forLarge.Split(large); },
        [&] { forSmall.Split(small); });
}

bool speaking(size_t length, int rounds) {
    const WSTRING article = sentences(length);
    const WSTRING folder = platform::toWide(platform::dataFolder());
    SPEECH_VOICES standing;
    const WSTRING voice = standing.GetEngineName(0);
    standing.SelectPreset(voice);
    RSSPLAYER1::TEXT_SPLITTER pieces;
    pieces.Split(article);
    RSSWAVEFILES1::WAVEFILES writer(folder);
    bench::compare(
        "an article's wave files, against a standing voice (1.5)", rounds,
        [&] {
            writer.Start(article, VOICE_PARAMS::defaults(), voice);
            while (!writer.IsFinished())
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        },
        [&] {
            for (int i = 0; i < pieces.GetCount(); ++i)
                standing.MakeWaveFile(pieces.GetPiece(i), folder.Concat(u"standing.wav"));
        });
    return writer.GetFileCount() == pieces.GetCount();
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool isBrief = bench::isBrief(argc, argv);
    const int rounds = isBrief ? 1 : 5;
    splitting(rounds * 5);
    const bool works =
        parsing(isBrief ? 20 : 500, rounds) && speaking(isBrief ? 100 : 2000, rounds);
    std::filesystem::remove_all(folder);
    return works ? 0 : 1;
}
