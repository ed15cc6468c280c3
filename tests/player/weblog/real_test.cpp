// Page and dialog against a real weblog; Python's client reads back what arrived.

#include "player/paths/paths.h"
#include "tests/player/weblog/weblog_fixture.h"
#include "tests/support/wordpress.h"

namespace {

using testing::HasSubstr;

constexpr char kReadBack[] = R"(
import re, urllib.request
post = max(site.metaWeblog.getRecentPosts('1', user, password, 9), key=lambda p: int(p['postid']))
print(post['title'], post['dateCreated'], post['post_status'], post['description'], sep='|')
for address in re.findall('src="([^"]+)', post['description']):
    print('picture', urllib.request.urlopen(address).read() == open('%s', 'rb').read())
)";

TEST(RealWeblog, TakesADayByBothInterfacesAndRefusesAWrongPassword) {
    const WordPress site;
    ASSERT_NE(site.address(), "");
    const WSTRING address = wide(site.address() + "/xmlrpc.php");
    const WSTRING picture =
        wide(platform::findForReading(platform::nativePath(PathPoseIllustration(3).view())));
    PLAYER_SETTINGS settings;
    const auto fetchBlogs = [&](const char16_t* tool, const char* password) {
        return BlogPage::visit(settings, [&](BlogPage& page) {
            page.chooseTool(tool);
            page.fetchBlogs(address, wide(site.kUser), wide(password));
            EXPECT_EQ(page.GetComboString(page.kBlogs, 0), wide(site.kTitle));
        });
    };
    const auto newestPost = [&] {
        std::string code = kReadBack;
        return site.python(code.replace(code.find("%s"), 2, platform::nativePath(picture.view())))
            .output;
    };
    const auto hasDiary = testing::AllOf(HasSubstr("|publish|"), HasSubstr("ボールをけった。"),
                                         HasSubstr("<i>Well</i>"), HasSubstr("2 h 15 min"));

    EXPECT_EQ(fetchBlogs(u"WordPress", site.kPassword), 0);
    EXPECT_EQ(upload(settings.blog, aPage(picture)), kBlogUploadOk);
    EXPECT_THAT(newestPost(),
                testing::AllOf(hasDiary, HasSubstr("picture True"),
                               testing::StartsWith("4月1日 Ball & bone|20050401T08:30:00|")));

    EXPECT_EQ(fetchBlogs(u"Blogger API", site.kPassword), 0);
    EXPECT_EQ(upload(settings.blog, aPage(picture)), kBlogUploadOk);
    EXPECT_THAT(newestPost(), testing::AllOf(hasDiary, testing::Not(HasSubstr("picture"))));

    EXPECT_EQ(fetchBlogs(u"WordPress", "wrong"), 1);
    EXPECT_EQ(upload(settings.blog, aPage()), kBlogUploadNoList);
}

} // namespace
