#include "tests/platform/window/desk.h"

#include "platform/window/session_events.h"
#include "platform/window/transfer.h"

#include <QDragEnterEvent>
#include <QMimeData>
#include <csignal>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace desk;
using testing::ElementsAre;

namespace {

class Transfers : public testing::Test {
protected:
    void SetUp() override {
        top = open(WS_POPUP, {100, 100, 400, 300}, WS_EX_ACCEPTFILES);
        child = make(WS_CHILD | WS_VISIBLE, top, {0, 0, 100, 100});
        settle();
    }
    void TearDown() override {
        handler = nullptr;
        for (const HWND each : platform::threadWindows())
            DestroyWindow(each);
        settle();
    }
    /// As another program would: enters, and lets go there. What the source is told is returned.
    Qt::DropAction dragFromOutside(const QMimeData& mime, QPoint at, Qt::DropActions allowed) {
        QWidget* widget = widgetOf(child);
        QDragEnterEvent enter(at, allowed, &mime, Qt::LeftButton, {});
        QApplication::sendEvent(widget, &enter);
        QDropEvent drop(at, allowed, &mime, Qt::LeftButton, {});
        drop.setDropAction(Qt::CopyAction);
        QApplication::sendEvent(widget, &drop);
        settle();
        return drop.isAccepted() ? drop.dropAction() : Qt::IgnoreAction;
    }
    HWND top = 0, child = 0;
};

TEST_F(Transfers, TextIsDroppedThoughItMayOnlyBeCopied) {
    Target target;
    target.registerWindow(child);
    QMimeData mime;
    mime.setText(QStringLiteral("http://feed"));
    EXPECT_EQ(Qt::CopyAction, dragFromOutside(mime, {7, 8}, Qt::CopyAction));
    EXPECT_THAT(target.calls, ElementsAre("enter", "over", "drop"));
    EXPECT_EQ(u"http://feed", target.dropped.text);
    EXPECT_EQ((POINT{107, 108}), target.place);
    EXPECT_EQ(DROPEFFECT_COPY, target.given);

    target.calls.clear();
    target.wanted = DROPEFFECT_NONE;
    EXPECT_EQ(Qt::IgnoreAction, dragFromOutside(mime, {7, 8}, Qt::CopyAction));
    EXPECT_THAT(target.calls, ElementsAre("enter", "over", "leave"));
}

TEST_F(Transfers, FilesComeAsAMessage) {
    std::vector<std::u16string> files;
    handler = [&](const Heard& h) -> std::optional<LRESULT> {
        if (h.message == WM_DROPFILES && h.window == top)
            files = *reinterpret_cast<const std::vector<std::u16string>*>(h.wParam);
        return std::nullopt;
    };
    Target target; // they pass it by
    target.registerWindow(child);
    QMimeData mime;
    mime.setUrls({QUrl::fromLocalFile(QStringLiteral("/tmp/曲.wav")),
                  QUrl(QStringLiteral("http://elsewhere/x"))});
    EXPECT_EQ(Qt::CopyAction, dragFromOutside(mime, {5, 5}, Qt::CopyAction));
    EXPECT_THAT(files, ElementsAre(u"/tmp/曲.wav"));
    EXPECT_THAT(target.calls, testing::IsEmpty());

    mime.setUrls({QUrl(QStringLiteral("http://feed/"))}); // a link from a browser
    dragFromOutside(mime, {5, 5}, Qt::CopyAction);
    EXPECT_EQ(u"http://feed/", target.dropped.text);
}

TEST_F(Transfers, ClipboardKeepsText) {
    platform::setClipboardText(u"写真");
    EXPECT_EQ(u"写真", platform::clipboardText());
}

TEST_F(Transfers, AWindowMayRefuseTheEndOfTheSession) {
    for (const bool refuses : {true, false}) {
        handler = [&](const Heard& h) -> std::optional<LRESULT> {
            return h.message == WM_QUERYENDSESSION ? std::optional<LRESULT>(!refuses)
                                                   : std::nullopt;
        };
        heard.clear();
        EXPECT_EQ(!refuses, platform::endSession());
        ASSERT_EQ(1, count(top, WM_ENDSESSION));
        EXPECT_EQ(WPARAM(!refuses), heard.back().wParam);
    }
}

TEST_F(Transfers, ASignalEndsTheSessionWithoutTheQuestion) {
    EndSessionOnSignals();
    heard.clear();
    for (const int signal : {SIGHUP, SIGTERM, SIGHUP}) // as sessions and terminals do, in any order
        raise(signal);
    EXPECT_TRUE(waitFor([&] { return count(top, WM_ENDSESSION) == 1; }));
    EXPECT_EQ(0, count(top, WM_QUERYENDSESSION));
    const int copy = fork();
    if (copy == 0) {
        raise(SIGINT);
        _exit(0);
    }
    int status = 0;
    waitpid(copy, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status)) << "a second one ends it at once";
}

} // namespace
