#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"
#include "platform/xml/xslt.h"

#include <future>
#include <gtest/gtest.h>

using namespace platform;

namespace {

/// The tree in one line: name(attributes)[children], texts in quotes.
std::string show(const XmlNode& node) {
    if (node.name == u"#text")
        return "'" + toUtf8(node.text) + "'";
    std::string text = toUtf8(node.name);
    for (const auto& [name, value] : node.attributes)
        text += "(" + toUtf8(name) + "=" + toUtf8(value) + ")";
    if (!node.children.empty())
        text += "[";
    for (const XmlNode& child : node.children)
        text += show(child) + (&child == &node.children.back() ? "]" : " ");
    return text;
}

std::string page(const std::string& html) {
    return show(parseHtml(html).value());
}

std::string nested(int depth, const std::string& name) {
    std::string text;
    for (int i = 0; i < depth; ++i)
        text += "<" + name + ">";
    text += "x";
    for (int i = 0; i < depth; ++i)
        text += "</" + name + ">";
    return text;
}

} // namespace

TEST(Xml, GivesElementsAndTexts) {
    const auto tree =
        parseXml("<?xml version='1.0'?><!-- c --><!DOCTYPE a [<!ENTITY e 'E'>]>\n"
                 "<a b='1' x:c='&lt;2' xmlns:x='u'> <x:b/>\n t &e;<![CDATA[<d>]]> <!-- c --></a>");
    ASSERT_TRUE(tree);
    EXPECT_EQ(show(*tree), "#document[a(b=1)(x:c=<2)[x:b '\n t E<d> ']]");
}

TEST(Xml, KnowsJapaneseEncodings) {
    const std::string text = "<?xml version='1.0' encoding='Shift_JIS'?><a>\x87\x40\x93\xFA</a>";
    const auto tree = parseXml(text);
    ASSERT_TRUE(tree);
    EXPECT_EQ(show(*tree), "#document[a['①日']]");
}

TEST(Xml, RefusesWhatIsBrokenDeepOrHostile) {
    std::string error;
    EXPECT_FALSE(parseXml("<a>\n <b></a>", &error));
    EXPECT_NE(error.find(" line 2, position "), error.npos) << error;
    EXPECT_FALSE(parseXml(""));
    EXPECT_TRUE(parseXml(nested(200, "a")));
    EXPECT_FALSE(parseXml(nested(5000, "a")));

    const std::string secret = dataFolder() + "secret.txt";
    ASSERT_TRUE(saveFile(secret, "secret"));
    const auto tree =
        parseXml("<!DOCTYPE a [<!ENTITY e SYSTEM 'file://" + secret + "'>]><a>&e;</a>");
    EXPECT_TRUE(!tree || show(*tree).find("secret") == std::string::npos);

    std::string bomb = "<!DOCTYPE a [<!ENTITY e0 'xxxxxxxxxx'>";
    for (int i = 1; i < 10; ++i) {
        bomb += "<!ENTITY e" + std::to_string(i) + " '";
        for (int j = 0; j < 10; ++j)
            bomb += "&e" + std::to_string(i - 1) + ";";
        bomb += "'>";
    }
    EXPECT_FALSE(parseXml(bomb + "]><a>&e9;</a>"));
}

TEST(Html, TakesAnyPage) {
    EXPECT_EQ(page("<P>日 <A HREF='x?a=1&b=2'>link</a> <br>end"),
              "#document[html[body[p['日 ' a(href=x?a=1&b=2)['link'] ' ' br 'end']]]]");
    EXPECT_EQ(page("<p>\x93\xFA"), "#document[html[body[p['日']]]]");
    EXPECT_EQ(page("<meta http-equiv='Content-Type' content='text/html; charset=euc-jp'>"
                   "<p>\xC6\xFC")
                      .find("日") != std::string::npos,
              true);
    EXPECT_EQ(page(""), "#document");
    EXPECT_TRUE(parseHtml(nested(90'000, "div"))); // must not exhaust the stack
}

TEST(Xslt, TransformsAndTouchesNothingElse) {
    const std::string head = "<xsl:stylesheet version='1.0' "
                             "xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>"
                             "<xsl:output omit-xml-declaration='yes'/><xsl:template match='/'>";
    const std::string tail = "</xsl:template></xsl:stylesheet>";
    StyleSheet sheet;
    std::string error;
    EXPECT_FALSE(sheet.transform("<a/>"));
    ASSERT_TRUE(sheet.load(head + "<r><xsl:value-of select='//t'/></r>" + tail, &error)) << error;
    EXPECT_EQ(sheet.transform("<a><t>日&amp;</t></a>"), "<r>日&amp;</r>\n");
    EXPECT_FALSE(sheet.transform("<a>", &error));
    EXPECT_NE(error, "");

    const std::string other = dataFolder() + "other.xml";
    ASSERT_TRUE(saveFile(other, "<secret>s</secret>"));
    ASSERT_TRUE(
        sheet.load(head + "<r><xsl:value-of select=\"document('" + other + "')\"/></r>" + tail));
    EXPECT_EQ(sheet.transform("<a/>").value_or("").find(">s<"), std::string::npos);

    EXPECT_FALSE(sheet.load("<a/>", &error));
    EXPECT_FALSE(sheet.load(head + "<xsl:value-of select='(('/>" + tail, &error));
    EXPECT_FALSE(sheet.isLoaded());
}

TEST(Xml, ElementsKnowTheirNamespace) {
    const auto tree = parseXml("<a xmlns='urn:one' xmlns:t='urn:two'><t:b/><c xmlns=''/></a>");
    const XmlNode& a = tree.value().children.at(0);
    EXPECT_EQ(a.space(), u"urn:one");
    EXPECT_EQ(a.children.at(0).space(), u"urn:two");
    EXPECT_EQ(a.children.at(0).localName(), u"b");
    EXPECT_EQ(a.children.at(1).space(), u"");
    EXPECT_EQ(a.children.at(1).localName(), u"c");
}

namespace {

/// What a visitor is told of the document, in one line; "refused" for a bad one.
std::string visit(const std::string& document) {
    struct : XmlVisitor {
        void enter(const XmlNode& element) override {
            told += "{" + toUtf8(element.space()) + "}" + show(element) + "[";
        }
        void text(std::u16string_view text) override { told += "'" + toUtf8(text) + "'"; }
        void leave() override { told += "]"; }
        std::string told;
    } visitor;
    const std::string path = dataFolder() + "visited.xml";
    saveFile(path, document);
    return visitXmlFile(path, visitor) ? visitor.told : "refused";
}

std::string times(int count, const std::string& text) {
    std::string all;
    while (count-- > 0)
        all += text;
    return all;
}

} // namespace

TEST(Xml, IsReadElementByElement) {
    EXPECT_EQ(visit("<!DOCTYPE a [<!ENTITY e '日'>]><a k='x&amp;&e;'> <!-- c --> "
                    "<n:b xmlns:n='urn:n'>1&e;<![CDATA[<]]>&e;</n:b></a>"),
              "{}a(k=x&日)[{urn:n}n:b['1日<日']]");
    EXPECT_EQ(visit("<a><b></a>"), "refused");
    EXPECT_EQ(visit("<a><b/>"), "refused");
    EXPECT_EQ(visit(nested(5000, "a")), "refused");
}

TEST(Xml, ADocumentThatOutgrowsItselfIsRefused) {
    const std::string letters(50'000, 'x');
    const std::string entity = "<!ENTITY e '" + letters + "'>";
    const std::pair<std::string, std::string> bombs[] = {
        {entity, times(1500, "<b k='&e;'/>")},
        {entity, "<b k='" + times(150, "&e;") + "'/>"},
        {entity, times(150, "&e;")},
        {"<!ENTITY f '&e;&e;'>" + entity, times(80, "&f;")},
        {"<!ATTLIST b k CDATA '" + letters + "'>", times(1500, "<b/>")},
        {"<!ATTLIST b xmlns:n CDATA 'urn:" + letters + "'>", times(1500, "<b/>")},
    };
    for (const auto& [declarations, body] : bombs) {
        const std::string document = "<!DOCTYPE a [" + declarations + "]><a>" + body + "</a>";
        SCOPED_TRACE(declarations.substr(0, 20) + body.substr(0, 20));
        EXPECT_FALSE(parseXml(document));
        EXPECT_TRUE(visit(document) == "refused");
    }
    EXPECT_TRUE(parseXml("<!DOCTYPE a [<!ENTITY e 'Quillon'>]><a>" +
                             times(100'000, "<b k='&e;'>&e;&amp;</b>") + "</a>",
                         nullptr, XmlOrigin::OwnFile));
}

namespace {

std::string attributes(int count, const std::string& name = "a") {
    std::string all;
    while (count-- > 0)
        all += " " + name + std::to_string(count) + "='v'";
    return all;
}

std::string inUtf16(const std::string& text) {
    const std::u16string wide = u'\uFEFF' + toWide(text);
    return {reinterpret_cast<const char*>(wide.data()), 2 * wide.size()};
}

} // namespace

TEST(Xml, ItsBoundsHoldInEveryEncodingAndThroughEntities) {
    const auto withEntity = [](const std::string& text, int uses) {
        return "<!DOCTYPE a [<!ENTITY e \"" + text + "\">]><a>" + times(uses, "&e;") + "</a>";
    };
    const std::string many = "<a>" + times(600'000, "<b/>") + "</a>";
    const std::pair<std::string, std::string> cases[] = {
        {many, "too many nodes"},
        {withEntity(times(20, "&#60;b/>x"), 15'000) + std::string(1 << 20, ' '), "too many nodes"},
        {"<a" + attributes(100'000) + "/>", "too many attributes"},
        {"<a" + attributes(100'000, "xmlns:a") + "/>", "too many attributes"},
        {withEntity("&#60;b" + attributes(2000) + "/>", 1), "too many attributes"},
        {"<!DOCTYPE a [<!ELEMENT a (b" + times(100'000, "|b") + ")>]><a/>", "type is too long"},
    };
    for (const auto& [document, why] : cases) {
        for (const std::string& bytes : {document, inUtf16(document)}) {
            std::string error;
            EXPECT_FALSE(parseXml(bytes, &error)) << document.substr(0, 40);
            EXPECT_TRUE(error.ends_with(why)) << document.substr(0, 40) << ": " << error;
        }
    }
    EXPECT_TRUE(parseXml(inUtf16("<a" + attributes(250) + "/>")));
    EXPECT_TRUE(parseXml(many, nullptr, XmlOrigin::OwnFile));
}

TEST(Html, HasBoundsTooButTakesAPictureInATag) {
    const auto isTaken = [] { return parseHtml(times(200'000, "<br>")).has_value(); };
    EXPECT_FALSE(isTaken());
    EXPECT_FALSE(std::async(std::launch::async, isTaken).get())
        << "libxml2 treats its first thread apart";
    EXPECT_FALSE(parseHtml("<!-- <p a=' --><p" + attributes(100'000) + ">"));
    EXPECT_TRUE(
        parseHtml("<img" + attributes(250) + " src='data:" + std::string(1 << 20, 'A') + "'>"));
    const std::string paragraphs = times(9000, "<p>日本&amp;語<!-- c --></p>"); // in many pieces
    EXPECT_TRUE(page(paragraphs) ==
                "#document[html[body[" + times(8999, "p['日本&語'] ") + "p['日本&語']]]]");
}

TEST(Xslt, ItsResultIsBoundedAndTheWorkCanBeCancelled) {
    StyleSheet sheet;
    ASSERT_TRUE(sheet.load("<r xsl:version='1.0' xmlns:xsl='http://www.w3.org/1999/XSL/Transform'>"
                           "<xsl:for-each select='a/b'><c/><c/><c/></xsl:for-each></r>"));
    std::string error;
    EXPECT_FALSE(sheet.transform("<a>" + times(200'000, "<b/>") + "</a>", &error));
    EXPECT_TRUE(error.ends_with("too many nodes")) << error;
    {
        const std::atomic<bool> isCancelled = true;
        const XmlCancel cancel(isCancelled);
        EXPECT_FALSE(sheet.transform("<a/>"));
        EXPECT_FALSE(parseHtml("<p>"));
    }
    EXPECT_TRUE(sheet.transform("<a/>"));
}
