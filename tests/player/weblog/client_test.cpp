// The client against servers that are strict, and against some that are no good.

#include "base/inifile.h"
#include "tests/player/weblog/strict_servers.h"
#include "tests/support/http_server.h"

namespace {

using QZBLOGCTRL1::BLOGCTRL;
using testing::HasSubstr;
using testing::Not;

struct : QZBLOGCTRL1::INTERFACECTRL {
    WSTRING MakeBody(const WSTRING& address) const override {
        return WSTRING(u"<p>犬 & ").Concat(address);
    }
} const bodyMaker{};

const BlogPost kPost{.title = u"<日記>", .date = {2005, 1, 31, 21, 5, 9}};

class Client : public testing::Test {
protected:
    BLOG_ACCOUNT account(const std::string& path, int auth = kBlogAuthAuto) const {
        return {.url = servers_.address(path),
                .user = servers_.kUser,
                .password = servers_.kPassword,
                .auth = auth};
    }

    StrictServers servers_;
    const WSTRING picture_ = fileWith(u"img.jpg", std::string("\xFF\xD8\xFF\0\n", 5));
};

TEST_F(Client, ListsUploadsAndPostsByEachInterfaceWithEachLogin) {
    const std::string withPicture =
        "file img.jpg image/jpeg ffd8ff000a\n"
        "post <日記> 2005-01-31T21:05:09 True <p>犬 & http://pictures/1?a&b";
    const std::tuple<int, std::string, std::string> interfaces[] = {
        {kBlogApiBlogger, "/rpc", "list 9E4B7A20C5D831F6\nblogger True <p>犬 & "},
        {kBlogApiMetaWeblog, "/rpc", "list 9E4B7A20C5D831F6\n" + withPicture},
        {kBlogApiAtom, "/atom", withPicture}};
    const std::pair<int, std::string> logins[] = {{kBlogAuthAuto, "/open"},
                                                  {kBlogAuthAuto, "/challenge"},
                                                  {kBlogAuthBasic, "/basic"},
                                                  {kBlogAuthWsse, "/wsse"}};
    for (const auto& [type, service, expected] : interfaces) {
        for (const auto& [auth, login] : logins) {
            SCOPED_TRACE(login + service);
            BLOGCTRL client(type, account(login + service, auth));
            const auto blogs = client.GetBlogs();
            ASSERT_TRUE(blogs) << client.GetLastError().text;
            ASSERT_EQ(blogs->size(), 2u);
            EXPECT_EQ(blogs->back().Name, u"犬の \"日記\"");
            EXPECT_TRUE(client.Post(blogs->back(), kPost, picture_, bodyMaker))
                << client.GetLastError().text;
            EXPECT_EQ(servers_.taken(), expected);
            EXPECT_THAT(client.GetLastRequest(),
                        testing::AllOf(HasSubstr("犬"), Not(HasSubstr("!!!"))));

            const std::string headers = servers_.headers();
            if (login == "/open" || login == "/wsse") { // "ISEh" is "!!!" in base64
                EXPECT_THAT(headers, testing::AllOf(Not(HasSubstr("!!!")), Not(HasSubstr("ISEh"))));
            }
        }
    }
}

TEST_F(Client, SendsNothingThatItShouldNot) {
    BLOG_ACCOUNT quoted = account("/wsse/atom", kBlogAuthWsse);
    for (const char16_t* user : {u"a\", Nonce=\"x", u"a\r\nX-Other: 1"}) {
        quoted.user = user;
        BLOGCTRL client(kBlogApiAtom, quoted);
        EXPECT_FALSE(client.GetBlogs());
        EXPECT_EQ(client.GetLastError().code, E_FAIL);
    }
    BLOGCTRL unknown(4, account("/open/rpc"));
    EXPECT_FALSE(unknown.GetBlogs());
    EXPECT_EQ(unknown.GetLastError().code, E_UNEXPECTED);

    BLOGCTRL client(kBlogApiMetaWeblog, account("/open/rpc"));
    const BLOG_ENTRY blog{u"", u"7", servers_.address("/open/rpc"), servers_.address("/open/rpc")};
    EXPECT_FALSE(client.Post(blog, kPost, u"/no/such/picture.jpg", bodyMaker));
    client.Abort();
    EXPECT_FALSE(client.Post(blog, kPost, u"", bodyMaker));
    EXPECT_EQ(servers_.headers(), "");
}

TEST_F(Client, TakesItsKeyFromTheIniFileAndKeepsThePasswordOutOfErrors) {
    SetIniText(u"Blog", u"AppKey", u"MINE");
    EXPECT_TRUE(BLOGCTRL(kBlogApiBlogger, account("/open/rpc")).GetBlogs());
    EXPECT_EQ(servers_.taken(), "list MINE");
    RemoveFile(GetIniFilePath());

    BLOG_ACCOUNT wrong = account("/open/rpc");
    wrong.password = u"guessed";
    BLOGCTRL client(kBlogApiMetaWeblog, wrong);
    EXPECT_FALSE(client.GetBlogs());
    EXPECT_EQ(client.GetLastError().text, u"No ミカ with *** here");
    EXPECT_TRUE(client.GetLastError().fromServer);
}

TEST_F(Client, JudgesEachBadAnswer) {
    const auto result = [](const std::string& value) {
        return HttpServer::answer("<methodResponse><params><param><value>" + value +
                                  "</value></param></params></methodResponse>");
    };
    const auto fault = [](const std::string& value) {
        return HttpServer::answer("<methodResponse><fault><value><struct><member><name>faultString"
                                  "</name><value>" +
                                  value +
                                  "</value></member></struct></value>"
                                  "</fault></methodResponse>");
    };
    const std::string missing = HttpServer::answer("gone", "404 Not Found");
    const std::string moved = HttpServer::answer(
        "", "301 Moved",
        "Location: " + platform::toUtf8(servers_.address("/open/rpc").view()) + "\r\n");
    const std::string login = HttpServer::answer("<html><body>Please log in<br></body></html>");
    const std::string tidyLogin = HttpServer::answer("<html><body>Please log in</body></html>");
    const std::string cut = "HTTP/1.1 200 OK\r\nContent-Length: 999\r\n\r\n<feed/>";
    constexpr int kRpc = kBlogApiMetaWeblog, kAtom = kBlogApiAtom;

    const struct {
        int type;
        std::string answer;
        HRESULT listing, post;
        const char16_t* fromServer = nullptr;
    } cases[] = {
        {kRpc, missing, E_FAIL, E_FAIL, u"HTTP 404 Not Found"},
        {kRpc, moved, E_FAIL, E_FAIL, u"HTTP 301 Moved"},
        {kRpc, fault("<base64>54qs\n</base64>"), E_FAIL, E_FAIL, u"犬"},
        {kRpc, fault("<i4>3</i4>"), E_FAIL, E_FAIL, u"unknown error"},
        {kRpc, login, E_POINTER, E_POINTER},
        {kRpc, cut, E_FAIL, E_FAIL},
        {kRpc, "", E_FAIL, E_FAIL},
        {kRpc, result("<array><data/></array>"), S_OK, S_OK},
        {kRpc, result("<array><data><value><struct/></value></data></array>"), E_POINTER, S_OK},
        {kAtom, missing, E_FAIL, E_FAIL, u"HTTP 404 Not Found gone"},
        {kAtom, moved, E_FAIL, E_FAIL, u"HTTP 301 Moved "},
        {kAtom, login, E_POINTER, E_POINTER},
        {kAtom, tidyLogin, E_POINTER, E_POINTER},
        {kAtom, cut, E_FAIL, E_FAIL},
        {kAtom, "", E_FAIL, E_FAIL},
        {kAtom, HttpServer::answer(""), E_POINTER, S_OK},
        {kAtom, HttpServer::answer("<feed/>", "201 Created"), S_OK, S_OK},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(std::to_string(each.type) + " " + each.answer);
        const HttpServer server([&](const HttpServer::Request&) { return each.answer; });
        const WSTRING address = wide(server.address());
        BLOGCTRL client(each.type, {.url = address, .user = u"u", .auth = kBlogAuthBasic});
        EXPECT_EQ(client.GetBlogs().has_value(), each.listing == S_OK);
        EXPECT_EQ(client.GetLastError().code, each.listing);
        EXPECT_EQ(client.Post({.PostUrl = address}, kPost, u"", bodyMaker), each.post == S_OK);
        const BLOG_ERROR& error = client.GetLastError();
        EXPECT_EQ(error.code, each.post);
        EXPECT_EQ(error.fromServer ? error.text : WSTRING(), WSTRING(each.fromServer));
    }
    EXPECT_EQ(servers_.headers(), "") << "no login has followed a redirect";
}

} // namespace
