#include "base/program.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "player/feeds/rssaskwnd1.h"
#include "player/feeds/rsseditdlg1.h"
#include "tests/platform/window/desk.h"
#include "tests/support/http_server.h"
#include "tests/support/soon.h"

#include <gmock/gmock.h>

namespace {

using platform::toWide;

enum {
    kList = 100,
    kAddress = 1068,
    kFetch = 1069,
    kTitle = 1070,
    kReadDates = 1079,
    kCategory = 1080,
    kAsk = 1083,
    kAskEvery = 1084,
    kListen = 1087,
};

class FeedDialog : public testing::Test {
protected:
    FeedDialog() {
        platform::dialogHooks().message = [this](HWND, auto&, auto&, uint32_t) {
            ++messages;
            return IDOK;
        };
        stream->OpenWithoutDevice();
    }

    bool run(const RSS_FEED_RECORD& record, int category, std::function<void()> user) {
        dialog.SetData(stream, record, category, record.xmlUrl.IsEmpty() ? u"" : u"Garden");
        soon(std::move(user));
        return dialog.DoModal(0);
    }
    void click(int id) { SendDlgItemMessage(dialog.GetHwnd(), id, BM_CLICK, 0, 0); }
    void fetch(const std::string& path) {
        dialog.SetItemText(kAddress, toWide(server.address(path)).c_str());
        click(kFetch);
    }
    auto& list() const {
        return static_cast<XS_LISTVIEWWND_listviewwnd1&>(
            *XS_WNDBASE_wndbase2::FromHandle(GetDlgItem(dialog.GetHwnd(), kList)));
    }

    const HttpServer server{[](const HttpServer::Request& request) {
        if (request.path() == "/silent")
            request.staySilent();
        if (request.path() != "/feed")
            return HttpServer::answer("", "404 Not Found");
        return HttpServer::answer(
            "<rss><channel><title>天気</title><link>http://example.org/</link><item><title>晴れ</"
            "title>"
            "<description>&lt;p>朝&lt;p>夜</description></item></channel></rss>");
    }};
    StreamHandle stream;
    RSSEDITDLG1::XS_RSSEDITDLG dialog;
    int messages = 0;
};

TEST_F(FeedDialog, FetchesShowsReadsAndSavesANewFeed) {
    platform::setClipboardText(toWide(server.address("/feed") + "\n"));
    ASSERT_TRUE(run({.renewMinutes = 45}, 7, [&] {
        EXPECT_FALSE(dialog.IsItemEnabled(IDOK));
        EXPECT_FALSE(dialog.IsItemEnabled(kListen));
        click(kFetch);
        EXPECT_EQ(list().GetItemText(1, 0), u"朝 夜");

        const WSTRING listen = dialog.GetItemText(kListen);
        click(kListen);
        EXPECT_TRUE(stream->IsReadingFeed());
        EXPECT_NE(dialog.GetItemText(kListen), listen);
        click(kListen);
        EXPECT_FALSE(stream->IsReadingFeed());
        EXPECT_EQ(dialog.GetItemText(kListen), listen);

        for (const int id : {kListen, kReadDates, kAsk})
            click(id);
        dialog.SetItemText(kAskEvery, u"99");
        click(IDOK);
    }));
    EXPECT_FALSE(stream->IsReadingFeed());

    RSS_FEED_RECORD record;
    int category = -1;
    WSTRING title, voice;
    dialog.GetData(&record, &category, &title);
    stream->GetVoicePreset(nullptr, &voice, nullptr);
    EXPECT_TRUE((record == RSS_FEED_RECORD{toWide(server.address("/feed")),
                                           u"http://example.org/",
                                           {1, 1, 1, 1, 1},
                                           false,
                                           10,
                                           true,
                                           40,
                                           voice}));
    EXPECT_EQ(category, 4);
    EXPECT_EQ(title, u"天気");
}

TEST_F(FeedDialog, AFeedsNameAndArticlesStayWithItsAddress) {
    const RSS_FEED_RECORD garden{.xmlUrl = u"https://old.example/", .siteUrl = u"site"};
    ASSERT_TRUE(run(garden, 0, [&] {
        fetch("/missing");
        EXPECT_EQ(messages, 1);
        soon([] { SendMessage(GetTopLevelWindow(GetFocus()), WM_CLOSE, 0, 0); });
        fetch("/silent");
        EXPECT_EQ(messages, 1);
        EXPECT_FALSE(dialog.IsItemEnabled(IDOK)) << "the name was that of another feed";
        dialog.SetItemText(kAddress, garden.xmlUrl);
        EXPECT_EQ(dialog.GetItemText(kTitle), u"Garden");
        click(IDOK);
    }));
    RSS_FEED_RECORD record;
    dialog.GetData(&record, nullptr, nullptr);
    EXPECT_EQ(record.siteUrl, u"site");

    ASSERT_TRUE(run(garden, 0, [&] {
        fetch("/feed");
        EXPECT_EQ(list().GetItemCount(), 1);
        dialog.SetItemText(kAddress, u"https://unseen.example/");
        EXPECT_EQ(list().GetItemCount(), 0);
        EXPECT_EQ(dialog.GetItemText(kTitle), u"");
        dialog.SetItemText(kTitle, u"My own name");
        click(IDOK);
    }));
    WSTRING title;
    dialog.GetData(&record, nullptr, &title);
    EXPECT_EQ(record.siteUrl, u"");
    EXPECT_EQ(title, u"My own name");
}

TEST(FeedQuestion, LiesInTheMiddleOfItsAreaAndReportsBothAnswers) {
    struct Owner : RSSASKWND1::INTERFACECTRL {
        void OnAnswer(bool yes) override { answers.push_back(yes); }
        std::vector<bool> answers;
    } owner;
    RSSASKWND1::XS_RSSASKWND question;
    question.Create(GetInstanceHandle(), &owner);
    question.SetRect({0, 0, 600, 400});
    question.CreateWnd();
    question.SetText(u"Shall I go on?");
    question.Show(true);
    desk::settle();

    RECT place;
    question.GetWindowRect(&place);
    EXPECT_EQ(place.left + place.right, 600);
    EXPECT_EQ(place.top + place.bottom, 400);
    for (const int fromMiddle : {-20, 20})
        desk::click(question.GetHwnd(), {place.width() / 2 + fromMiddle, place.height() - 15});
    EXPECT_THAT(owner.answers, testing::ElementsAre(true, false));
}

} // namespace
