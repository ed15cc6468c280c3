#include "base/record.h"
#include "tests/player/weblog/weblog_fixture.h"

namespace {

template <class... Fields>
std::string saved(const Fields&... fields) {
    FILEWRITER writer;
    writer.OpenMemory();
    writeFields(writer, fields...);
    return {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()};
}

bool read(BLOG_ACCOUNT_LIST& list, const std::string& bytes) {
    FILEREADER reader;
    reader.OpenMemory(bytes);
    return list.Read(reader);
}

TEST(Accounts, HaveTheirSavedFormAndRefuseADamagedOne) {
    const WSTRING tool = u"T", url = u"U", user = u"ミカ", password = u"P", blog = u"B", id = u"7";
    BLOG_ACCOUNT_LIST list;
    list.Set({tool});
    list.Set({tool, url, 0, user, password, kBlogAuthWsse, true, {{blog, id}}});
    list.SetCurrent(tool);
    const std::string bytes =
        saved(2, tool, 1, 3, tool, url, 0, user, password, 2, true, 1, blog, id);
    EXPECT_EQ(saved(list), bytes);

    BLOG_ACCOUNT_LIST other;
    ASSERT_TRUE(read(other, bytes));
    for (size_t size = 0; size < bytes.size(); ++size)
        EXPECT_FALSE(read(other, bytes.substr(0, size)));
    EXPECT_FALSE(read(other, saved(3, tool, 0)));
    EXPECT_FALSE(read(other, saved(2, tool, -1)));
    EXPECT_EQ(other, list);

    // The older record has no UTC flag; a selection beyond the weblogs is none.
    ASSERT_TRUE(read(other, saved(2, tool, 1, 2, tool, url, 5, user, password, 1, 1, blog, id)));
    EXPECT_EQ(*other.Get(tool),
              (BLOG_ACCOUNT{tool, url, -1, user, password, 1, false, {{blog, id}}}));
}

TEST(Accounts, GoWithTheirToolButOutliveABrokenToolFile) {
    PLAYER_SETTINGS settings;
    settings.blog.Set({.name = u"Kept", .password = u"one"});
    settings.blog.Set({.name = u"Second entry", .password = u"two"});
    settings.blog.SetCurrent(u"Kept");
    const BLOG_ACCOUNT_LIST before = settings.blog;

    const WSTRING file = fileWith(u"system/Blog_Tooltype.xml", "<BlogTooltype>");
    EXPECT_EQ(BlogPage::visit(settings,
                              [](BlogPage& page) {
                                  EXPECT_FALSE(page.IsItemEnabled(page.kTools));
                                  page.fetchBlogs(u"http://127.0.0.1:1", u"user", u"typed");
                              }),
              1);
    EXPECT_EQ(settings.blog, before);

    fileWith(u"system/Blog_Tooltype.xml",
             "<BlogTooltype><Entry><Content Name='None' Type='-1'/><Content Name='Odd' Type='x'/>"
             "<Content Name='Kept' Type='3' Auth='wsse'><DefaultUrl> u</DefaultUrl></Content>"
             "<Content Name='Kept' Type='0' Auth='other'/></Entry>"
             "<Entry><Content Name='Second entry' Type='1'/></Entry></BlogTooltype>");
    EXPECT_EQ(GetBlogToolList()->size(), 2u);
    const BLOG_TOOL tool = FindBlogTool(u"Kept").value();
    EXPECT_EQ(std::tuple(tool.Type, tool.Auth, tool.DefaultUrl), std::tuple(3, 2, WSTRING(u" u")));

    BlogPage neverShown;
    neverShown.SetData(settings);
    neverShown.GetData(settings);
    EXPECT_EQ(settings.blog.Get(u"Kept")->password, u"one");
    EXPECT_FALSE(settings.blog.Get(u"Second entry"));
    RemoveFile(file);
}

} // namespace
