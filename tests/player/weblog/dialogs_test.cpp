// The settings page and the upload dialog.

#include "tests/player/weblog/strict_servers.h"
#include "tests/support/http_server.h"

namespace {

using testing::HasSubstr;

class Dialogs : public testing::Test {
protected:
    /// Through the page, with the second weblog chosen.
    void setUpAccount(const char16_t* tool, const std::string& path, bool utc = false) {
        const int messages = BlogPage::visit(settings_, [&](BlogPage& page) {
            page.chooseTool(tool);
            page.SetCheck(page.kUtc, utc);
            const WSTRING pasted = WSTRING(u" ").Concat(servers_.address(path)).Concat(u" \n");
            page.fetchBlogs(pasted, servers_.kUser, servers_.kPassword);
            EXPECT_EQ(page.GetComboSel(page.kBlogs), 0);
            page.SetComboSel(page.kBlogs, 1);
        });
        ASSERT_EQ(messages, 0);
        servers_.taken();
    }
    void changeAccount(const std::function<void(BLOG_ACCOUNT&)>& change) {
        BLOG_ACCOUNT account = *settings_.blog.Get(settings_.blog.GetCurrent());
        change(account);
        settings_.blog.Set(account);
    }

    StrictServers servers_;
    PLAYER_SETTINGS settings_;
};

TEST_F(Dialogs, ThePageKeepsAnAccountForEachToolAndItsListWhenFetchingFails) {
    setUpAccount(u"MetaWeblog API", "/open/rpc");
    const int messages = BlogPage::visit(settings_, [&](BlogPage& page) {
        EXPECT_TRUE(GetWindowLongPtr(GetDlgItem(page.GetHwnd(), page.kPassword), GWL_STYLE) &
                    ES_PASSWORD);
        page.chooseTool(u"Atom 0.3");
        EXPECT_EQ(page.GetItemText(page.kAddress), u"https://");
        EXPECT_EQ(page.GetItemText(page.kPassword), u"");
        EXPECT_EQ(page.GetComboSel(page.kLogin), kBlogAuthWsse);
        EXPECT_FALSE(page.IsItemEnabled(page.kBlogs));
        page.chooseTool(u"MetaWeblog API");
        EXPECT_EQ(page.GetItemText(page.kPassword), servers_.kPassword);
        page.fetchBlogs(servers_.address("/open/rpc"), servers_.kUser, u"wrong");
    });
    EXPECT_EQ(messages, 1);
    EXPECT_EQ(*settings_.blog.Get(settings_.blog.GetCurrent())->selectedBlog(),
              (BLOG_REF{u"犬の \"日記\"", u"7"}));
}

TEST_F(Dialogs, APageBecomesAPost) {
    setUpAccount(u"Atom 0.3", "/wsse/atom", true);
    EXPECT_EQ(upload(settings_.blog, aPage(fileWith(u"img.jpg", "\xFF\xD8\xFF"))), kBlogUploadOk);
    std::string post = servers_.taken();
    for (const char* part :
         {"post 4月1日 Ball & bone 2005-03-31T23:30:00 ", "<img src=\"http://pictures/1?a&b\"",
          "<BR>ボールをけった。<BR>にげられた。<BR><BR><strong>My owner "
          "adds</strong><BR><i>Well</i><BR>done<BR>",
          "Pochi</strong>, day 1:", "2 h 15 min", "100 m (328 ft)",
          "Faces [####] Ball [] Bone [#]"})
        EXPECT_THAT(post, HasSubstr(part));

    DiaryPage plain = aPage();
    plain.comment = u"";
    plain.figures.time = 999999;
    changeAccount([](BLOG_ACCOUNT& account) { account.utc = false; });
    EXPECT_EQ(upload(settings_.blog, plain), kBlogUploadOk);
    post = servers_.taken();
    EXPECT_THAT(post, HasSubstr("2005-04-01T00:00:00"));
    for (const char* part : {"<img", "owner adds", "<!--"})
        EXPECT_THAT(post, testing::Not(HasSubstr(part)));
}

TEST_F(Dialogs, EachWayOfFailingHasItsResult) {
    EXPECT_EQ(upload(settings_.blog, aPage()), kBlogUploadNoAccount);
    setUpAccount(u"WordPress", "/open/rpc");
    EXPECT_EQ(upload(settings_.blog, aPage(u"/no/such/picture.jpg")), kBlogUploadPostFailed);
    changeAccount([](BLOG_ACCOUNT& account) { account.blogs[1].id = u"8"; });
    EXPECT_EQ(upload(settings_.blog, aPage()), kBlogUploadBlogGone);
    changeAccount([](BLOG_ACCOUNT& account) { account.password = u"wrong"; });
    EXPECT_EQ(upload(settings_.blog, aPage()), kBlogUploadNoList);
    changeAccount([](BLOG_ACCOUNT& account) { account.selected = -1; });
    EXPECT_EQ(upload(settings_.blog, aPage()), kBlogUploadNoBlog);
    EXPECT_THAT(servers_.taken(), testing::Not(HasSubstr("post")));
}

TEST_F(Dialogs, CancelStopsWhatHasNotBeenSentAndDeniesNothingThatWasTaken) {
    constexpr int kEntry = 3, kAfterItsAnswer = 4; // listing and picture come before
    for (int moment = 1; moment <= kAfterItsAnswer; ++moment) {
        BLOGUPLOADDLG1::XS_BLOGUPLOADDLG dialog;
        std::atomic<int> requests = 0;
        std::string address;
        const HttpServer server([&](const HttpServer::Request& request) {
            const int number = ++requests;
            if (number == kEntry && moment == kAfterItsAnswer) {
                request.send(HttpServer::answer("", "201 Created"));
                request.staySilent(); // until the client has read it
            }
            if (number == std::min(moment, kEntry)) {
                PostMessage(dialog.GetHwnd(), WM_COMMAND, IDCANCEL, 0);
                request.staySilent();
            }
            const std::string link = "<link title='B' href='" + address + "' rel='service.";
            return HttpServer::answer("<feed xmlns='http://purl.org/atom/ns#'>" + link + "post'/>" +
                                          link + "upload'/></feed>",
                                      "201 Created");
        });
        address = server.address();
        settings_.blog.Set(
            {.name = u"Atom 0.3", .url = wide(address), .selected = 0, .blogs = {{u"B"}}});
        settings_.blog.SetCurrent(u"Atom 0.3");
        ASSERT_EQ(dialog.Setup(settings_.blog, kDay, aPage(fileWith(u"img.jpg", "x"))),
                  kBlogUploadOk);
        EXPECT_EQ(dialog.DoModal(nullptr),
                  moment == kAfterItsAnswer ? kBlogUploadOk : kBlogUploadCancelled);
        EXPECT_EQ(requests, std::min(moment, kEntry));
    }
}

} // namespace
