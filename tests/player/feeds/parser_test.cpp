#include "player/feeds/feed_date.h"
#include "player/feeds/feedparser.h"
#include "player/feeds/htmltextcnv.h"

#include <gtest/gtest.h>

namespace {

using platform::toFileTime;

RSS_FEED parse(const std::string& bytes) {
    qzfeed::FeedParser parser;
    EXPECT_EQ(parser.LoadData(bytes, u"https://example.org/news/feed"), S_OK) << parser.GetError();
    RSS_FEED feed;
    parser.Fill(&feed);
    return feed;
}

RSS_FEED_ITEM onlyItemOf(const std::string& bytes) {
    const RSS_FEED feed = parse(bytes);
    EXPECT_EQ(feed.items.size(), 1u);
    return feed.items.empty() ? RSS_FEED_ITEM() : feed.items[0];
}

std::string rss(const std::string& item) {
    return R"(<rss version="2.0" xmlns:c="http://purl.org/rss/1.0/modules/content/"
                   xmlns:media="http://search.yahoo.com/mrss/" xmlns:atom="http://www.w3.org/2005/Atom">
              <channel><item>)" +
           item + "</item></channel></rss>";
}

std::string atom(const std::string& entry) {
    return R"(<feed xmlns="http://www.w3.org/2005/Atom"><entry>)" + entry + "</entry></feed>";
}

TEST(HtmlText, IsMadeToBeHeard) {
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"", u""},
        {u"  two \n words ", u"two words"},
        {u"<p>One</p><p></p>\n<p>Two<br><br>Three</p>", u"One\nTwo\nThree"},
        {u"un<b>bro</b>ken <time>and</time> <mark>apart</mark>", u"unbroken and apart"},
        {u"a<section>b</section>c<figure><figcaption>d</figcaption></figure>", u"a\nb\nc\nd"},
        {u"<ul><li>x<li>y</ul><table><tr><td>1<td>2<tr><th>3</table>", u"x\ny\n1 2\n3"},
        {u"<pre>a  b\n\nc</pre>", u"a b\nc"},
        {u"<script>if (a<b) x()</script><style>p{}</style>seen", u"seen"},
        {u"<ruby>漢字<rp>(</rp><rt>かんじ</rt><rp>)</rp></ruby>です", u"漢字です"},
        {u"it&#146;s&nbsp;&nbsp;&lt;5 &amp; &#x1F600;", u"it’s <5 & 😀"},
        {u"<html><body>in</body></html><p>after", u"in\nafter"},
        {u"<meta charset=\"shift_jis\">日本語", u"日本語"},
    };
    for (const auto& [html, text] : cases)
        EXPECT_EQ(WSTRING(qzfeed::HTMLTextCnv::Convert(html).value()), WSTRING(text));
}

TEST(FeedDate, ReadsBothStandardsAndNothingElse) {
    for (const char* text :
         {"2024-03-09T08:05:00Z", "2024-03-09T17:05:00.123+09:00", "2024-03-09T08:05",
          "2024-03-08 23:35:00-0830", "20240309T080500Z", "Sat, 09 Mar 2024 17:05:00 +0900",
          "9 mar 24 03:05 EST", "Sat, 09 March 2024 17:05:00 JST", "09 Mar 2024 08:05:00"})
        EXPECT_EQ(qzfeed::parseFeedDate(text), toFileTime({2024, 3, 9, 8, 5})) << text;
    EXPECT_EQ(qzfeed::parseFeedDate("1999-12"), toFileTime({1999, 12, 1}));
    EXPECT_EQ(qzfeed::parseFeedDate("31 Dec 99 00:00 GMT"), toFileTime({1999, 12, 31}));
    for (const char* text : {"", "yesterday", "2023-02-29", "2024-03-09T25:00", "0001-01-01",
                             "09 Mar 2024 08:05 XYZ", "2024年3月9日", "2024-03-09T08:05Z and more"})
        EXPECT_FALSE(qzfeed::parseFeedDate(text)) << text;
}

TEST(FeedParser, ReadsEveryDialectAlike) {
    const std::string dialects[] = {
        R"(<rss version="0.91"><channel><title>News</title><description>All of it</description>
             <link>/</link><item><title>First</title><description>&lt;b>Short&lt;/b></description>
             <link>1</link><pubDate>9 Mar 2024 08:05 GMT</pubDate></item></channel></rss>)",
        R"(<r:RDF xmlns:r="http://www.w3.org/1999/02/22-rdf-syntax-ns#" xmlns="http://purl.org/rss/1.0/"
                  xmlns:d="http://purl.org/dc/elements/1.1/">
             <channel><title>News</title><description>All of it</description><link>/</link></channel>
             <item><title>First</title><description><![CDATA[<p>Short]]></description><link>1</link>
             <d:date>2024-03-09T17:05+09:00</d:date></item></r:RDF>)",
        R"(<feed version="0.3" xmlns="http://purl.org/atom/ns#"><title>News</title>
             <tagline>All of it</tagline><link rel="alternate" href="/"/>
             <entry><title>First</title><summary type="text/html" mode="escaped">&lt;i>Short</summary>
             <link rel="alternate" href="1"/><modified>2025-01-01T00:00Z</modified>
             <issued>2024-03-09T08:05Z</issued></entry></feed>)",
        "\n "
        R"(<?xml version="1.0"?><a:feed xmlns:a="http://www.w3.org/2005/Atom"><a:title>News</a:title>
             <a:subtitle>All of it</a:subtitle><a:link rel="self" href="feed"/><a:link href="/"/>
             <a:entry><a:title>First</a:title><a:summary>Short</a:summary><a:link href="1"/>
             <a:updated>2024-03-09T08:05:00Z</a:updated></a:entry></a:feed>)"};
    setenv("TZ", "Asia/Tokyo", 1);
    setenv("LC_ALL", "C", 1);
    tzset();
    const RSS_FEED_ITEM first{u"First",
                              u"Short",
                              u"",
                              u"Saturday, March 09, 2024 5:05 PM",
                              u"https://example.org/news/1",
                              toFileTime({2024, 3, 9, 17, 5})};
    const RSS_FEED expected{.title = u"News",
                            .description = u"All of it",
                            .link = u"https://example.org/",
                            .items = {first}};
    for (const std::string& dialect : dialects)
        EXPECT_TRUE(parse(dialect) == expected) << dialect;
}

TEST(FeedParser, TellsPlainTextFromHtml) {
    const std::pair<std::string, const char16_t*> titles[] = {
        {rss("<title>if a&lt;b then Q &amp; A; else</title>"), u"if a<b then Q & A; else"},
        {rss("<title>&lt;em>Big&lt;/em> news</title>"), u"Big news"},
        {rss("<title>It&amp;#8217;s</title>"), u"It’s"},
        {rss("<media:title>Other</media:title><title>Ours</title>"), u"Ours"},
        {atom("<title>&lt;b>bold&lt;/b> &amp;amp;</title>"), u"<b>bold</b> &amp;"},
        {atom(R"(<title type="html">&lt;b>bold&lt;/b> &amp;amp;</title>)"), u"bold &"},
    };
    for (const auto& [bytes, title] : titles)
        EXPECT_EQ(onlyItemOf(bytes).title, WSTRING(title));

    const std::pair<std::string, const char16_t*> contents[] = {
        {rss("<c:encoded><![CDATA[<p>One</p><p>Two</p>]]></c:encoded>"), u"One\nTwo"},
        {rss("<description>Same</description><c:encoded>Same</c:encoded>"), u"Same"},
        {atom(R"(<content type="xhtml"><x:div xmlns:x="http://www.w3.org/1999/xhtml">
                 <x:p>a&lt;b ]]&gt;</x:p><x:script/><x:p><x:b>c</x:b> <x:i>d</x:i></x:p></x:div></content>)"),
         u"a<b ]]>\nc d"},
        {atom(R"(<content type="image/png">iVBORw0KGgo=</content>)"), u""},
        {atom(R"(<content type="html" src="http://example.org/">moved</content>)"), u""},
    };
    for (const auto& [bytes, content] : contents)
        EXPECT_EQ(onlyItemOf(bytes).content, WSTRING(content));
}

TEST(FeedParser, TakesAPermanentGuidAsLinkAndAnOddDateAsText) {
    EXPECT_EQ(onlyItemOf(rss(R"(<atom:link href="x"/><guid>http://a.example/1</guid>)")).link,
              u"http://a.example/1");
    EXPECT_EQ(onlyItemOf(rss(R"(<guid isPermaLink="false">17</guid>)")).link, u"");
    const RSS_FEED_ITEM odd = onlyItemOf(rss("<pubDate>last week</pubDate>"));
    EXPECT_EQ(odd.dateText, u"last week");
    EXPECT_EQ(odd.date, 0u);
}

TEST(FeedParser, ReadsJapaneseEncodings) {
    const auto declared = [](const std::string& encoding, const std::string& title) {
        return "<?xml version='1.0' encoding='" + encoding + "'?>" +
               rss("<title>" + title + "</title>");
    };
    EXPECT_EQ(onlyItemOf(declared("Shift_JIS", "\x93\xFA\x96\x7B\x87\x40")).title, u"日本①");
    EXPECT_EQ(onlyItemOf(declared("EUC-JP", "\xC6\xFC\xCB\xDC\xAD\xA1")).title, u"日本①");
}

TEST(FeedParser, TakesAWholeArchiveButNothingAbsurd) {
    const auto times = [](size_t count, const std::string& text) {
        std::string all;
        while (count-- > 0)
            all += text;
        return all;
    };
    const auto article = [](const std::string& html) {
        return "<description><![CDATA[" + html + "]]></description></item><item>";
    };
    const std::string text = times(10, "<p>" + times(28, "The robot found it. ") + "</p>");
    EXPECT_EQ(parse(rss(times(3000, article(text)))).items.size(), 3001u); // 17 MB

    qzfeed::FeedParser parser;
    EXPECT_EQ(parser.LoadData(rss(times(parser.kMostItems, "</item><item>")), u""), E_FAIL);
    EXPECT_EQ(parser.LoadData(rss(article(times(200'000, "<br>"))), u""), E_FAIL);
}

TEST(FeedParser, LeavesNothingOfTheFeedBeforeUnlessALoadFails) {
    qzfeed::FeedParser parser;
    RSS_FEED feed = parse(rss("<title>Old</title><c:encoded>Old text</c:encoded>"));
    ASSERT_EQ(parser.LoadData(rss("<title>New</title>"), u""), S_OK);
    EXPECT_EQ(parser.LoadData("<rss><channel>", u""), E_FAIL);
    parser.Fill(&feed);
    EXPECT_TRUE(feed == RSS_FEED{.items = {{.title = u"New"}}});

    ASSERT_EQ(parser.LoadData("<rss><channel/></rss>", u""), S_OK);
    parser.Fill(&feed);
    EXPECT_TRUE(feed == RSS_FEED());
}

} // namespace
