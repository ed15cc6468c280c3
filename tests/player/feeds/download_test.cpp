#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "player/feeds/downloader.h"
#include "tests/support/http_server.h"
#include "tests/support/programs.h"
#include "tests/support/soon.h"

#include <gtest/gtest.h>

#include <map>
#include <semaphore>

namespace {

using DOWNLOAD_RSS1::DOWNLOADER;
using platform::toWide;

const std::string kFeed = "<rss><channel><title>News</title><link>home</link></channel></rss>";

FeedStatus download(const std::string& address, RSS_FEED* feed) {
    DOWNLOADER downloader;
    EXPECT_TRUE(downloader.Start(toWide(address)));
    EXPECT_TRUE(eventually([&] { return downloader.IsFinished(); }));
    return downloader.GetResult(feed);
}

TEST(FeedDownload, FollowsARedirectToHttpsAndTakesPackedChunks) {
    const std::string key = platform::dataFolder() + "key.pem";
    const std::string certificate = platform::dataFolder() + "own.pem";
    runProgram({"openssl", "req", "-x509", "-newkey", "ed25519", "-nodes", "-batch", "-subj",
                "/CN=feeds", "-addext", "subjectAltName=IP:127.0.0.1", "-keyout", key, "-out",
                certificate});
    Helper secure({kDebianPython, "-c", R"(
import gzip, http.server, ssl, sys
class Handler(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        packed = gzip.compress(sys.argv[3].encode())
        self.wfile.write(b"HTTP/1.1 200 OK\r\nContent-Encoding: gzip\r\nTransfer-Encoding: chunked\r\n\r\n")
        for chunk in packed[:20], packed[20:], b"":
            self.wfile.write(b"%x\r\n%s\r\n" % (len(chunk), chunk))
server = http.server.HTTPServer(("127.0.0.1", 0), Handler)
context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
context.load_cert_chain(*sys.argv[1:3])
server.socket = context.wrap_socket(server.socket, server_side=True)
print(server.server_port, flush=True)
server.serve_forever())",
                   certificate, key, kFeed});
    const std::string site = "https://127.0.0.1:" + secure.readLine() + "/site/";
    const HttpServer plain([&](const HttpServer::Request&) {
        return HttpServer::answer("", "301 Moved", "Location: " + site + "feed\r\n");
    });

    RSS_FEED feed;
    EXPECT_EQ(download(plain.address(), &feed), FeedStatus::Failed) << "nobody trusts it yet";
    setenv("SSL_CERT_FILE", certificate.c_str(), 1);
    EXPECT_EQ(download(" " + plain.address() + "\r\n", &feed), FeedStatus::Done);
    unsetenv("SSL_CERT_FILE");
    EXPECT_EQ(feed.title, u"News");
    EXPECT_EQ(feed.address, WSTRING(toWide(plain.address())));
    EXPECT_EQ(feed.link, WSTRING(toWide(site + "home")));
}

TEST(FeedDownload, FailsForAllThatIsNoFeedAndLeavesTheRecordAlone) {
    std::string nested = "<!DOCTYPE rss [<!ENTITY e0 'ha'>";
    for (int i = 1; i <= 40; ++i) {
        const std::string inner = "&e" + std::to_string(i - 1) + ";";
        nested += "<!ENTITY e" + std::to_string(i) + " '" + inner + inner + "'>";
    }
    nested += "]><rss><channel><title>&e40;</title></channel></rss>";
    // A packed megabyte that can follow itself: 4 GB in all.
    const std::string bomb = runPython({"-c", R"(
import sys, zlib
packer = zlib.compressobj(9, wbits=31)
head, block = (packer.compress(b" " * (1 << 20)) + packer.flush(zlib.Z_FULL_FLUSH) for _ in "ab")
sys.stdout.buffer.write(head + block * 4096))"})
                                 .output;
    ASSERT_GT(bomb.size(), 1'000'000u);

    const std::map<std::string, std::string> answers = {
        {"/missing", HttpServer::answer(kFeed, "404 Not Found")},
        {"/choices", HttpServer::answer(kFeed, "300 Multiple Choices")},
        {"/page", HttpServer::answer("<!DOCTYPE html><html><body><p>Hello<br></body></html>")},
        {"/cut", HttpServer::answer(kFeed.substr(0, 40))},
        {"/other", HttpServer::answer("<opml><body/></opml>")},
        {"/nested", HttpServer::answer(nested)},
        {"/bomb", HttpServer::answer(bomb, "200 OK", "Content-Encoding: gzip\r\n")},
        {"/endless", ""},
    };
    const HttpServer server([&](const HttpServer::Request& request) {
        if (request.path() == "/endless" && request.send("HTTP/1.1 200 OK\r\n\r\n<rss>")) {
            for (const std::string more(1 << 16, ' '); request.send(more);) {
            }
        }
        return answers.at(request.path());
    });
    const std::string file = platform::dataFolder() + "local.xml";
    platform::saveFile(file, kFeed);
    std::vector<std::string> addresses = {file, "file://" + file, ""};
    for (const auto& [path, answer] : answers)
        addresses.push_back(server.address(path));

    for (const std::string& address : addresses) {
        RSS_FEED feed{.title = u"As it was"};
        EXPECT_EQ(download(address, &feed), FeedStatus::Failed) << address;
        EXPECT_TRUE(feed == RSS_FEED{.title = u"As it was"}) << address;
    }
}

TEST(FeedDownload, TakesTheServersCharsetForAFeedThatNeedsIt) {
    for (const std::string title : {"\x93\xFA\x96\x7B", "日本"}) {
        const HttpServer server([&](const HttpServer::Request&) {
            return HttpServer::answer(
                "<?xml version='1.0'?><rss><channel><title>" + title + "</title></channel></rss>",
                "200 OK", "Content-Type: text/xml; Charset=\"shift_jis\"\r\n");
        });
        RSS_FEED feed;
        EXPECT_EQ(download(server.address(), &feed), FeedStatus::Done);
        EXPECT_EQ(feed.title, u"日本");
    }
}

TEST(FeedDownload, FetchesNothingThatTheFeedNames) {
    std::atomic<int> requests = 0;
    const HttpServer other([&](const HttpServer::Request&) {
        ++requests;
        return HttpServer::answer("secret");
    });
    const std::string at = other.address();
    const HttpServer server([&](const HttpServer::Request&) {
        return HttpServer::answer("<?xml-stylesheet href='" + at + "'?><!DOCTYPE rss SYSTEM '" +
                                  at + "' [<!ENTITY outside SYSTEM '" + at +
                                  "'>]><rss><channel><title>a&outside;</title>"
                                  "<description><![CDATA[<img src='" +
                                  at + "'><script src='" + at +
                                  "'></script>]]></description></channel></rss>");
    });
    RSS_FEED feed;
    download(server.address(), &feed);
    EXPECT_EQ(feed.title.Find(u"secret"), -1);
    EXPECT_EQ(requests, 0);
}

TEST(FeedDownload, EndsWhileTheServerIsSilent) {
    std::counting_semaphore<> asked(0);
    const HttpServer server([&](const HttpServer::Request& request) {
        if (request.path() == "/feed")
            return HttpServer::answer(kFeed);
        asked.release();
        request.staySilent();
        return std::string();
    });
    const auto startSilent = [&](DOWNLOADER& downloader) {
        downloader.Start(toWide(server.address("/silent")));
        asked.acquire();
    };

    DOWNLOADER downloader;
    startSilent(downloader);
    downloader.Cancel();
    ASSERT_TRUE(eventually([&] { return downloader.IsFinished(); }));
    EXPECT_EQ(downloader.GetResult(nullptr), FeedStatus::Cancelled);

    startSilent(downloader);
    downloader.Start(toWide(server.address("/feed"))); // in its place
    ASSERT_TRUE(eventually([&] { return downloader.IsFinished(); }));
    downloader.Cancel(); // too late
    EXPECT_EQ(downloader.GetResult(nullptr), FeedStatus::Done);

    startSilent(downloader); // and is destroyed so
}

} // namespace
