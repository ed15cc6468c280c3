#include "base/filereader.h"
#include "base/program.h"
#include "base/xml.h"

#include <gtest/gtest.h>

TEST(XmlWriter, WritesWhatTheReaderReads) {
    XMLWRITER writer;
    ASSERT_TRUE(writer.Create());
    writer.AddProcessingInstruction(-1, u"xml", u"version=\"1.0\" encoding=\"UTF-8\"");
    const int root = writer.AddElement(-1, u"smil");
    const int item = writer.AddElement(root, u"media");
    writer.SetAttributeInt(item, u"mw", -5);
    writer.SetAttribute(item, u"src", u"old");
    writer.SetAttribute(item, u"src", u"日 \"<&>'\n\t\u0001");
    writer.AddText(root, u" a<b\r\u0002 ");
    EXPECT_EQ(writer.AddElement(root, u"x"), 2);

    EXPECT_EQ(writer.AddElement(-1, u"second"), -1);
    EXPECT_EQ(writer.AddElement(9, u"x"), -1);
    EXPECT_EQ(writer.AddElement(root, u"a b"), -1);

    const WSTRING path = GetProgramFolder().Concat(u"list.zvkl");
    ASSERT_TRUE(writer.Save(path));
    XMLREADER reader;
    ASSERT_TRUE(reader.LoadFile(path));
    const XMLNODE* smil = reader.GetTree().FindChild(u"smil");
    ASSERT_TRUE(smil && smil->children.size() == 3);
    const XMLNODE& media = smil->children[0];
    EXPECT_EQ(media.GetAttributeText(u"src"), u"日 \"<&>'\n\t");
    EXPECT_EQ(smil->GetChildText(), u" a<b\r ");

    int value = 7;
    EXPECT_FALSE(media.GetAttributeInt(u"src", &value));
    EXPECT_FALSE(media.FindAttribute(u"MW"));
    EXPECT_EQ(value, 7);
    EXPECT_TRUE(media.GetAttributeInt(u"mw", &value));
    EXPECT_EQ(value, -5);
}

TEST(XmlReader, SaysWhyItFails) {
    XMLREADER reader;
    WSTRING error;
    ASSERT_TRUE(reader.LoadData("<a/>"));
    EXPECT_FALSE(reader.LoadData("<a>", &error));
    EXPECT_GT(error.GetLength(), 0);
    EXPECT_TRUE(reader.GetTree().children.empty());
    EXPECT_FALSE(reader.LoadFile(u"/nowhere.xml", &error));
}
