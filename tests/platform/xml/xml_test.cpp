#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"
#include "platform/xml/xslt.h"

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
    EXPECT_EQ(show(parseHtml("<P>日 <A HREF='x?a=1&b=2'>link</a> <br>end")),
              "#document[html[body[p['日 ' a(href=x?a=1&b=2)['link'] ' ' br 'end']]]]");
    EXPECT_EQ(show(parseHtml("<p>\x93\xFA")), "#document[html[body[p['日']]]]");
    EXPECT_EQ(show(parseHtml("<meta http-equiv='Content-Type' content='text/html; charset=euc-jp'>"
                             "<p>\xC6\xFC"))
                      .find("日") != std::string::npos,
              true);
    EXPECT_EQ(show(parseHtml("")), "#document");
    parseHtml(nested(100'000, "div")); // must not exhaust the stack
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
