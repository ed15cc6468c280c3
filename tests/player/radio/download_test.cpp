#include "audio/pcm/wave_header.h"
#include "platform/text/unicode.h"
#include "player/radio/download_asx.h"
#include "player/radio/download_http.h"
#include "player/radio/download_media_path.h"
#include "tests/support/http_server.h"

#include <gmock/gmock.h>
#include <map>

using namespace DOWNLOADASX1;
using DOWNLOADHTTPASX1::DOWNLOAD_HTTP;
using testing::ElementsAre;

namespace {

std::string entry(const std::string& href) {
    return "<entry><ref href='" + href + "'/></entry>";
}
std::string reference(const std::string& href) {
    return "<entryref href='" + href + "'/>";
}
std::string asx(const std::string& content) {
    return "<asx>" + content + "</asx>";
}
std::string padded(std::string text, size_t size) {
    text.resize(size, ' ');
    return text;
}

bool succeeds(DownloadWorker& worker) {
    worker.Wait();
    bool failed = true;
    return worker.IsDone(&failed) && !failed;
}

class Radio : public testing::Test {
protected:
    WSTRING at(const std::string& path) const { return platform::toWide(server_.address(path)); }

    /// "title 0.1" for each station, or "failed".
    std::vector<std::string> stations(const std::string& path) {
        EXPECT_TRUE(download.Start(at(path)));
        if (!succeeds(download))
            return {"failed"};
        std::vector<std::string> found;
        for (const DOWNLOAD_ENTRY& each : download.GetResult().entries) {
            found.push_back(platform::toUtf8(each.title.view()));
            for (size_t i = 0; i < each.path.size(); ++i)
                found.back() += (i ? "." : " ") + std::to_string(each.path[i]);
        }
        return found;
    }

    WSTRING streamOf(const WSTRING& url, const SHAREDVALUEARRAY& path) {
        DOWNLOAD_MEDIA_PATH walk;
        EXPECT_TRUE(walk.Start(url, path));
        return succeeds(walk) ? walk.GetResult() : u"failed";
    }

    std::map<std::string, std::string> site;
    std::atomic<int> requests = 0, silentRequests = 0;

private:
    std::string answer(const HttpServer::Request& request) {
        const std::string path = request.path();
        ++requests;
        if (path == "/silent") {
            ++silentRequests;
            request.staySilent();
        }
        if (path == "/moved")
            return HttpServer::answer("", "302 Found", "Location: /new/list.asx\r\n");
        const auto page = site.find(path.substr(0, path.find('?')));
        return page == site.end() ? HttpServer::answer(asx(entry("404.mp3")), "404 Not Found")
                                  : HttpServer::answer(page->second);
    }

    HttpServer server_{[this](const HttpServer::Request& request) { return answer(request); }};

protected:
    DOWNLOAD_ASX download;
};

} // namespace

TEST_F(Radio, NestedListsGiveStationsThatTheirPathsFindAgain) {
    const WaveHeader header(8000, 16, 1, 16000);
    site = {{"/top.asx", asx("<author>Top</author>" + entry("a.MP3") + reference("missing.asx") +
                             entry("file:///etc/a.mp3") + entry("in.wax") + entry("live") +
                             entry("plain") + entry("local"))},
            {"/in.wax", asx("<author>In</author>" + reference("top.asx") + entry("b.wma"))},
            {"/live", std::string(header.bytes()) + std::string(16000, 1)},
            {"/plain", "mms://far/c.asf\n"},
            {"/local", "[Reference]\nRef1=/home/a.mp3"}};
    EXPECT_THAT(stations("/top.asx"), ElementsAre("a 0", "b 3.1", "live 4", "c 5.0"));
    EXPECT_EQ(download.GetResult().header.title, u"top");
    EXPECT_EQ(download.GetResult().header.author, u"Top");

    for (const DOWNLOAD_ENTRY& station : download.GetResult().entries)
        EXPECT_EQ(streamOf(at("/top.asx"), station.path), station.href);
    for (const SHAREDVALUEARRAY& path : {SHAREDVALUEARRAY{2}, {6, 0}, {7}, {-1}, {1, 0}})
        EXPECT_EQ(streamOf(at("/top.asx"), path), u"failed");
    EXPECT_EQ(streamOf(u"mms://far/c", {}), u"mms://far/c");
    EXPECT_EQ(streamOf(u"/home/a.mp3", {}), u"failed");
}

TEST_F(Radio, AListWithoutANameIsCalledByItsServer) {
    site["/"] = asx(entry("a.mp3"));
    for (const char* path : {"", "/", "/?id=1"}) {
        ASSERT_THAT(stations(path), ElementsAre("a 0"));
        EXPECT_EQ(download.GetResult().header.title, u"127.0.0.1");
    }
}

TEST_F(Radio, ARedirectMovesTheBaseButNotTheStoredAddress) {
    site["/new/list.asx"] = asx(entry("a.mp3"));
    ASSERT_THAT(stations("/moved"), ElementsAre("a 0"));
    EXPECT_EQ(download.GetResult().sourceUrl, at("/moved"));
    EXPECT_EQ(download.GetResult().entries[0].href, at("/new/a.mp3"));
}

TEST_F(Radio, SizeAndDepthHaveLimits) {
    site = {{"/full.asx", padded(asx(entry("a.mp3")), 102400)},
            {"/over.asx", padded(asx(entry("a.mp3")), 102401)},
            {"/holder.asx", asx(entry("a.mp3") + reference("over.asx"))},
            {"/empty.asx", ""},
            {"/4", asx(entry("deep.mp3"))}};
    for (int level = 0; level < 4; ++level)
        site["/" + std::to_string(level)] = asx(reference(std::to_string(level + 1)));
    EXPECT_THAT(stations("/full.asx"), ElementsAre("a 0"));
    for (const char* path : {"/over.asx", "/holder.asx", "/empty.asx", "/missing.asx"})
        EXPECT_THAT(stations(path), ElementsAre("failed")) << path;
    EXPECT_THAT(stations("/1"), ElementsAre("deep 0.0.0.0"));
    EXPECT_THAT(stations("/0"), ElementsAre());
}

TEST_F(Radio, ThousandsOfReferencesEndAtTheBounds) {
    std::string references, entries, links;
    for (int i = 0; i < 2000; ++i) {
        references += reference("one.asx?" + std::to_string(i));
        entries += entry("a.mp3");
        links += "<a href=one.asx>x</a>";
    }
    site = {{"/lists.asx", asx(references)},
            {"/entries.asx", asx(entries)},
            {"/one.asx", asx(entry("a.mp3"))},
            {"/page", links}};
    EXPECT_EQ(stations("/lists.asx").size(), 99u);
    EXPECT_EQ(requests, 100);
    EXPECT_EQ(stations("/entries.asx").size(), 1000u);
    DOWNLOAD_HTTP search;
    ASSERT_TRUE(search.Start(at("/page")) && succeeds(search));
    EXPECT_EQ(search.GetResults().size(), 100u);
}

TEST_F(Radio, ASearchTakesAListOrThePagesLinksToLists) {
    const std::string page = "<a href=a.ASX>1</a><a href=gone.asx>2</a><a href=b.wvx>3</a>";
    site = {{"/a.ASX", asx(entry("a.mp3"))},
            {"/b.wvx", asx(entry("b.mp3"))},
            {"/page", padded(page, 512000)},
            {"/large", padded(page, 512001)},
            {"/bare", "<p>Nothing"}};
    DOWNLOAD_HTTP search;
    const auto found = [&](const char* path) {
        STRINGLIST sources;
        if (!search.Start(at(path)) || !succeeds(search))
            sources.push_back(u"failed");
        for (const PLAYLIST_RECORD& record : search.GetResults())
            sources.push_back(record.sourceUrl);
        return sources;
    };
    EXPECT_THAT(found("/b.wvx"), ElementsAre(at("/b.wvx")));
    EXPECT_THAT(found("/page"), ElementsAre(at("/a.ASX")));
    EXPECT_THAT(found("/bare"), ElementsAre());
    EXPECT_THAT(found("/large"), ElementsAre(u"failed"));
    EXPECT_THAT(found("/missing"), ElementsAre(u"failed"));
}

// Without the cancel, each would wait for 15 s or more.
TEST_F(Radio, CancelAndTheEndOfAWorkerDoNotWaitForASilentServer) {
    site = {{"/nested.asx", asx(reference("silent"))},
            {"/trial.asx", asx(entry("silent"))},
            {"/page", "<a href=nested.asx>1</a>"}};
    const auto started = std::chrono::steady_clock::now();
    for (const char* path : {"/silent", "/nested.asx", "/trial.asx", "/page"}) {
        DOWNLOAD_HTTP cancelled, destroyed;
        const int before = silentRequests;
        ASSERT_TRUE(cancelled.Start(at(path)) && destroyed.Start(at(path)));
        while (silentRequests < before + 2)
            std::this_thread::yield();
        EXPECT_FALSE(cancelled.Start(at("/other")));
        cancelled.Cancel();
        EXPECT_FALSE(succeeds(cancelled)) << path;
    }
    EXPECT_LT(std::chrono::steady_clock::now() - started, std::chrono::seconds(14));
}
