#include "tests/platform/window/desk.h"

#include "platform/window/session_events.h"
#include "platform/window/transfer.h"

#include <QDragEnterEvent>
#include <QMimeData>
#include <QTimer>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace desk;
using testing::ElementsAre;

namespace {

class Target : public platform::DropTarget {
public:
    void dragEnter(const platform::TransferData&, uint32_t, POINT, uint32_t* effect) override {
        calls.push_back("enter");
        *effect = wanted;
    }
    void dragOver(uint32_t, POINT, uint32_t* effect) override {
        if (calls.back() != "over")
            calls.push_back("over");
        *effect = wanted;
    }
    void dragLeave() override { calls.push_back("leave"); }
    void drop(const platform::TransferData& data, uint32_t, POINT at, uint32_t* effect) override {
        calls.push_back("drop");
        dropped = data;
        place = at;
        given = *effect;
    }

    std::vector<std::string> calls;
    platform::TransferData dropped;
    POINT place;
    uint32_t wanted = DROPEFFECT_LINK, given = 0;
};

class Transfers : public testing::Test {
protected:
    void SetUp() override {
        top = make(WS_POPUP | WS_VISIBLE, 0, {100, 100, 400, 300}, WS_EX_ACCEPTFILES);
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
    QMimeData mime;
    mime.setUrls({QUrl::fromLocalFile(QStringLiteral("/tmp/曲.wav")),
                  QUrl(QStringLiteral("http://elsewhere/x"))});
    EXPECT_EQ(Qt::CopyAction, dragFromOutside(mime, {5, 5}, Qt::CopyAction));
    EXPECT_THAT(files, ElementsAre(u"/tmp/曲.wav"));
}

// Only a real display has a pointer that drags.
TEST_F(Transfers, ADragCarriesPrivateDataWhileTimersGoOn) {
    if (QGuiApplication::platformName() != u"xcb")
        GTEST_SKIP();
    Target target;
    target.wanted = DROPEFFECT_MOVE;
    target.registerWindow(child);
    SetTimer(top, 1, 10);
    heard.clear();
    QTimer user;
    int step = 0;
    QObject::connect(&user, &QTimer::timeout, [&] {
        QWindow* window = widgetOf(top)->windowHandle();
        const QPoint at(200 - step * 20, 50);
        QCursor::setPos(window->mapToGlobal(at));
        if (step < 8)
            QTest::mouseMove(window, at);
        else
            QTest::mouseRelease(window, Qt::LeftButton, {}, at);
        ++step;
    });
    user.start(20);
    platform::dragDrop(top, {.formats = {{"Item", {1, 2, 3}}}}, DROPEFFECT_COPY | DROPEFFECT_MOVE);
    user.stop();
    settle();
    ASSERT_FALSE(target.calls.empty());
    EXPECT_EQ("drop", target.calls.back());
    ASSERT_NE(nullptr, target.dropped.find("Item"));
    EXPECT_THAT(*target.dropped.find("Item"), ElementsAre(1, 2, 3));
    EXPECT_GT(count(top, WM_TIMER), 3);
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

} // namespace
