#include "platform/text/codepage.h"
#include "platform/text/unicode.h"
#include "player/radio/anchorfinder.h"
#include "player/radio/asxparse.h"

#include <gmock/gmock.h>
#include <random>

using namespace qzasxparse;
using testing::ElementsAre;

namespace {

constexpr char16_t kAddress[] = u"http://host/lists/a.asx?from=/x/y";

/// "title ref ref; title ref; ...", a reference to another list with ">" as its title.
std::string summary(const AsxPlaylist& list) {
    WSTRING text;
    for (const AsxEntry& entry : list.entries) {
        text.Append(entry.isEntryRef ? WSTRING(u">").Concat(entry.title) : entry.title);
        for (const WSTRING& ref : entry.refs)
            text.Append(WSTRING(u" ").Concat(ref));
        text.Append(u";");
    }
    return platform::toUtf8(text.view());
}

std::string read(std::string_view bytes, const char16_t* address = kAddress) {
    AsxPlaylist list;
    return ParseAsx(list, bytes, address) ? summary(list) : "no playlist";
}

} // namespace

TEST(Playlist, IsReadInEveryFormThatServersGive) {
    const std::string japanese = platform::toCodePage(platform::CodePage::Japanese, u"朝の歌");
    const std::pair<std::string, std::string> cases[] = {
        {R"(<asx><title>All</title><Entry><Ref HREF=" 1.mp3 "/><ref href="/2.mp3"/></Entry>
            <entry><title> Own </title></entry><entryref href="../b.asx"/></asx>)",
         "All http://host/lists/1.mp3 http://host/2.mp3;Own;> http://host/b.asx;"},
        {R"(<ASX><BASE HREF="mms://top/t"/><ENTRY><REF HREF="1"/></ENTRY><ENTRYREF HREF="3"/>
            <ENTRY><BASE HREF="http://own/"/><REF HREF="2"/></ENTRY></ASX>)",
         " mms://top/t/1;> http://host/lists/3; http://own/2;"},
        {R"(<asx><repeat count="3"><entry><ref href="mms://s/1"/></entry>
            <repeat><entry><ref href="2"/></entry></repeat></repeat></asx>)",
         " mms://s/1;"},
        {R"(<ASX version="3"><Entry><Title>R&B</title><Ref href="http://s/a?b=1&c=2"/></entry>
            <Entry><ref href="http://s/b"><ref href="http://s/c"><title>Open</title></ENTRY></asx>)",
         "R&B http://s/a?b=1&c=2;Open http://s/b http://s/c;"},
        {"<?xml version='1.0' encoding='Shift_JIS'?><asx><entry><title>" + japanese +
             "</title></entry></asx>",
         "朝の歌;"},
        {"<?xml version='1.0' encoding='Shift_JIS'?><asx><entry><title>" + japanese.substr(0, 5) +
             "</title></entry><entry><title>" + japanese + "</title></entry></asx>",
         "朝の‰;朝の歌;"}, // cut off in mid-letter
        {"<?xml version='1.0' "
         "encoding='ISO-2022-CN-EXT'?><asx><entry><title>Caf\xE9</title></entry>"
         "</asx>\x0E",
         "Café;"}, // cut off in mid-sign
        {"<?xml version='1.0' "
         "encoding='ISO-8859-1'?><asx><entry><title>Caf\xE9</title></entry></asx>",
         "Café;"},
        {"<?xml version='1.0' encoding='Shift_JIS'?><asx><entry><title>" + japanese +
             " & more</title></Entry></asx>",
         "朝の歌 & more;"},
        {"<asx><entry><title>Caf\xE9</title></entry></asx>", "Café;"}, // as the owner writes
        {"<?xml version='1.0' encoding='utf-8'?><asx><entry><title>Caf\xE9</title></entry></asx>",
         "Café;"},
        {"<?xml version='1.0' encoding='utf8'?><asx><entry><title>Caf\xE9</title></entry></asx>",
         "Café;"},
        {"\xEF\xBB\xBF<asx><entry><title>朝の歌</title></entry></asx>", "朝の歌;"},
        {"asf  mms://s/a \r\n", " mms://s/a;"},
        {"Ref0=no\n[reference]\r\nRef1=http://s/a?x=1\n[Other]\n REF2=b \n[Description]\n"
         "program title=News\nProgram Title =no",
         "News http://s/a?x=1 b;"},
        {"http://s/a\r\nhttp://s/b\r\n", " http://s/a;"},
        {"<asx/>", ""},
        {"<smil><entry><ref href='a'/></entry></smil>", "no playlist"},
        {"<p>Try <asx><entry></asx>", "no playlist"},
        {"#EXTM3U\nhttp://s/a\n", "no playlist"},
        {"[playlist]\nFile1=http://s/a\n", "no playlist"},
        {"c://a.mp3", "no playlist"},
        {"", "no playlist"},
    };
    for (const auto& [bytes, expected] : cases)
        EXPECT_EQ(read(bytes), expected) << bytes;
    EXPECT_EQ(read("<asx><entryref href='b'/></asx>", u"http://host"), "> http://host/b;");
}

TEST(Playlist, AReferenceGivesWayToTheEntriesThatAllowIt) {
    AsxPlaylist list;
    ASSERT_TRUE(
        ParseAsx(list, "<asx><entryref href='b'/><entry><title>z</title></entry></asx>", {}));
    size_t position = 0;
    EXPECT_TRUE(ResolveEntryRef(list, position, R"(<asx><entryref href="c"/>
        <entry skipifref="yes"><title>a</title></entry><entry skipifref="No"><title>b</title></entry>
        </asx>)",
                                {}));
    EXPECT_EQ(position, 1u);
    EXPECT_FALSE(ResolveEntryRef(list, position, "<asx/>", {}));
    EXPECT_EQ(summary(list), "b;z;");
}

TEST(Playlist, CutAndRandomBytesGiveNoMoreThanTheyHold) {
    const std::string whole = "<asx><title>t</title><entry><ref href='http://s/a'/></entry></asx>";
    std::mt19937 random(1);
    for (size_t length = 0; length < whole.size(); ++length) {
        AsxPlaylist list;
        ParseAsx(list, whole.substr(0, length), kAddress);
        EXPECT_LE(list.entries.size(), 1u);
        std::string noise(length * 20, 0);
        std::ranges::generate(noise, [&] { return char(random()); });
        EXPECT_EQ(read(noise), "no playlist");
    }
}

TEST(Playlist, AnAddressOfAbsurdLengthNamesNothing) {
    const std::string absurd = "http://s/" + std::string(50'000, 'a');
    EXPECT_EQ(read("<asx><base href='" + absurd +
                   "'/><entry><ref href='a'/><ref href='../b'/><ref href='" + absurd +
                   "'/><ref href='http://s/c'/></entry></asx>"),
              "    http://s/c;");
}

TEST(Page, GivesTheTargetsOfItsAnchorsAlone) {
    EXPECT_THAT(FindAnchors(R"(<link href="s.css"><a name="top">x</a><A HREF="a.asx">a</A>
                               <p><a href=" mms://s/b "><area href="c"><a href="a.asx">)",
                            u"http://host/radio/index.html"),
                ElementsAre(u"http://host/radio/a.asx", u"mms://s/b", u"http://host/radio/a.asx"));
}
