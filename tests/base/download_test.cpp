#include "base/download.h"
#include "base/folders.h"
#include "base/program.h"
#include "platform/text/unicode.h"
#include "tests/support/http_server.h"

#include <gtest/gtest.h>

#include <chrono>

using DOWNLOADHTTP1::DOWNLOADHTTP;
using namespace std::chrono_literals;

namespace {

/// Answers "/slow" only when it stops.
class Downloads : public testing::Test {
protected:
    bool start(DOWNLOADHTTP& download, const char* page, const char16_t* user = nullptr) {
        return download.Start(platform::toWide(server_.address(page)).c_str(), path_, user,
                              u"secret");
    }
    int waitForCode(DOWNLOADHTTP& download, int* status = nullptr) {
        download.Wait();
        int failed = 5, code = -1;
        EXPECT_TRUE(download.GetResult(&failed));
        download.GetError(&code, status);
        EXPECT_EQ(failed, code != DOWNLOADHTTP::kNone);
        return code;
    }

    const WSTRING path_ = GetProgramFolder().Concat(u"page.html");
    HttpServer server_{[this](const HttpServer::Request& request) {
        if (request.line.starts_with("GET /slow")) {
            while (!server_.isStopping())
                std::this_thread::sleep_for(5ms);
        }
        const bool hasLogin = request.has("Authorization: Basic b3duZXI6c2VjcmV0"); // owner:secret
        return hasLogin ? HttpServer::answer("photos") : HttpServer::answer("", "401 Unauthorized");
    }};
};

} // namespace

TEST_F(Downloads, EndInAFileOrACode) {
    DOWNLOADHTTP download;
    ASSERT_TRUE(start(download, "/"));
    int status = 0;
    EXPECT_EQ(waitForCode(download, &status), 9);
    EXPECT_EQ(status, 401);
    EXPECT_FALSE(FileExists(path_));

    ASSERT_TRUE(start(download, "/", u"owner"));
    EXPECT_EQ(waitForCode(download), 0);
    EXPECT_TRUE(FileExists(path_));
    RemoveFile(path_);

    ASSERT_TRUE(download.Start(u"http://192.168.1.5\r\n/", path_));
    EXPECT_GE(waitForCode(download), DOWNLOADHTTP::kOther);
}

TEST_F(Downloads, StopAtOnceWhenCancelledOrDestroyed) {
    const auto start = std::chrono::steady_clock::now();
    {
        DOWNLOADHTTP download;
        ASSERT_TRUE(Downloads::start(download, "/slow"));
        EXPECT_FALSE(Downloads::start(download, "/slow"));
        EXPECT_FALSE(download.GetResult(nullptr));
        download.Cancel();
        EXPECT_EQ(waitForCode(download), 1);

        ASSERT_TRUE(Downloads::start(download, "/slow"));
        std::this_thread::sleep_for(50ms);
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 3s);
    EXPECT_FALSE(FileExists(path_));
}
