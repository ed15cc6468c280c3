// Window objects without any display: handlers, references, timer and post windows.
#include "platform/core/clock.h"
#include "ui/core/postmessagewnd1.h"
#include "ui/core/timerwnd1.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using testing::ElementsAre;

std::vector<std::string> heard;

class Probe : public XS_WNDCTRL_wndctrl1 {
public:
    explicit Probe(std::string name) : name_(std::move(name)) {
        AddCallback(WM_CREATE, &Probe::say<'c'>);
        AddCallback(WM_SIZE, &Probe::say<'s'>);
        AddCallback(WM_DESTROY, &Probe::say<'1'>);
        AddCallback(WM_DESTROY, &Probe::say<'2'>);
        AddCallback(WM_USER, &Probe::answer);
        AddCallback(WM_APP, &Probe::releaseSelf);
        AddCallback(kSlotAllMessages, &Probe::countAll);
        AddCommandCallback(7, kAnyCode, &Probe::say<'i'>);
        AddCommandCallback(kAnyControl, 201, &Probe::say<'k'>);
        RegisterClass(nullptr, u"ProbeWnd1");
    }
    ~Probe() override { heard.push_back(name_ + " gone"); }

    bool create(const WndParent& parent = {}) {
        return Create(0, u"", parent.handle() ? WS_CHILD : WS_POPUP, 0, 0, 30, 20, parent, 0, 9);
    }

    WNDREF* reference = nullptr;
    int all = 0;

private:
    template <char What>
    void say() {
        heard.push_back(name_ + " " + What);
    }
    void answer() {
        if (GetWParam() > 0) // a nested message answers for itself alone
            SendMessage(GetHwnd(), WM_USER + 5, GetWParam() - 1, 0);
        SetResult(GetWParam() * 10 + 1);
    }
    void releaseSelf() {
        reference->Release();
        heard.push_back(name_ + " still here");
    }
    void countAll() { ++all; }

    std::string name_;
};

class WindowObjects : public testing::Test {
protected:
    void SetUp() override { heard.clear(); }
};

TEST_F(WindowObjects, ParentHearsOfItsEndBeforeTheChildren) {
    Probe parent("parent"), child("child");
    ASSERT_TRUE(parent.create());
    ASSERT_TRUE(child.create(&parent));
    EXPECT_FALSE(child.create(&parent)) << "a second window for one object";
    EXPECT_EQ(child.GetParentObject(), &parent);
    SIZE size;
    child.GetClientSize(&size);
    EXPECT_EQ(size, (SIZE{30, 20}));

    parent.DestroyWindow();
    EXPECT_FALSE(parent.IsCreated() || child.IsCreated());
    EXPECT_THAT(heard, ElementsAre("parent c", "parent s", "child c", "child s", "parent 2",
                                   "parent 1", "child 2", "child 1"));
    EXPECT_TRUE(parent.create()) << "the object outlives its window";
}

TEST_F(WindowObjects, EachNestedMessageHasItsOwnResult) {
    Probe window("w");
    window.create();
    EXPECT_EQ(SendMessage(window.GetHwnd(), WM_USER, 3, 0), 31);
    EXPECT_EQ(window.all, 0);
    window.EnableAllMessagesSlot(true);
    EXPECT_EQ(SendMessage(window.GetHwnd(), WM_USER, 0, 0), 1) << "its own slot still counts";
    SendMessage(window.GetHwnd(), 0xC123, 0, 0);
    EXPECT_EQ(window.all, 2);
}

TEST_F(WindowObjects, EveryCommandEntryThatFitsIsCalled) {
    Probe window("w");
    window.create();
    heard.clear();
    const auto command = [&](int id, int code) {
        SendMessage(window.GetHwnd(), WM_COMMAND, id | code << 16, 0);
    };
    command(7, 201);
    command(8, 201);
    command(8, 0);
    EXPECT_THAT(heard, ElementsAre("w i", "w k", "w k"));
    {
        const ui::ButtonSilence silence(window.GetHwnd(), 7);
        command(7, 201);
        command(7, 0);
    }
    EXPECT_THAT(heard, ElementsAre("w i", "w k", "w k", "w i"));
}

TEST_F(WindowObjects, LastReferenceMayGoInsideAHandler) {
    auto* object = new Probe("w");
    WNDREF reference(object);
    object->reference = &reference;
    object->create();
    const HWND window = reference.GetHwnd();
    heard.clear();
    SendMessage(window, WM_APP, 0, 0);
    EXPECT_THAT(heard, ElementsAre("w 2", "w 1", "w still here", "w gone"));
    EXPECT_FALSE(IsWindow(window));
}

TEST(HiddenWindows, TimerRunsWhileStarted) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    int ticks = 0;
    XS_TIMERWND_timerwnd1 timer;
    timer.Register(
        nullptr, 100, [](void* n) { ++*static_cast<int*>(n); }, &ticks, true);
    timer.Create();
    const auto after = [&](int ms) {
        clock.advance(ms);
        platform::clockMoved();
        platform::pumpWaiting();
        return ticks;
    };
    EXPECT_EQ(after(99), 0);
    EXPECT_EQ(after(1), 1);
    timer.Stop();
    EXPECT_EQ(after(500), 1);
    timer.Start();
    EXPECT_EQ(after(100), 2);
    timer.DestroyWindow();
    EXPECT_EQ(after(500), 2);
    platform::setClock(nullptr);
}

TEST(HiddenWindows, PostedCallsRunOnceEachOnTheWindowsThread) {
    std::vector<std::thread::id> calls;
    XS_POSTMESSAGEWND_postmessagewnd1 post;
    const auto note = [](void* list) {
        static_cast<std::vector<std::thread::id>*>(list)->push_back(std::this_thread::get_id());
    };
    post.Register(nullptr, note, &calls);
    post.Post(); // no window yet
    post.Create();
    std::thread([&] {
        post.Post();
        post.Post();
    }).join();
    EXPECT_TRUE(calls.empty());
    platform::pumpWaiting();
    EXPECT_THAT(calls, ElementsAre(std::this_thread::get_id(), std::this_thread::get_id()));

    post.Post();
    post.DestroyWindow();
    post.Create();
    platform::pumpWaiting();
    EXPECT_EQ(calls.size(), 2u) << "what was posted to the old window is gone";
}

} // namespace
