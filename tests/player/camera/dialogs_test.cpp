// The dialogs of other folders that stand on the camera or follow the robot: cards and restart.
#include <gmock/gmock.h>

#include "platform/window/controls.h"
#include "player/camera/subid_table.h"
#include "player/connect/rebootdlg.h"
#include "player/media/vpreditdlg.h"
#include "tests/player/camera/rig.h"

namespace {

using Editor = VPREDITDLG1::XS_VPREDITDLG;
using testing::ElementsAre;

class Cards : public testing::Test {
protected:
    void SetUp() override {
        SUBID_TABLE::Create();
        platform::dialogHooks().message = [this](HWND, auto& text, auto&, uint32_t) {
            messages.push_back(text);
            return IDYES;
        };
        ASSERT_TRUE(rig.connect() && rig.takeControl());
    }
    void TearDown() override { platform::dialogHooks() = {}; }

    /// Runs the editor, does the steps once it has a picture, and closes it.
    void edit(const std::function<void()>& steps) {
        editor.emplace();
        editor->Setup(rig.database, rig.host);
        bool hasBegun = false;
        const Meanwhile user([&] {
            if (std::exchange(hasBegun, true))
                return;
            EXPECT_TRUE(rig.frames(5));
            steps();
            press(IDCANCEL);
        });
        editor->DoModal(nullptr);
    }
    void press(int id) { SendMessage(editor->GetHwnd(), WM_COMMAND, WPARAM(id), 0); }
    VPRIMAGEWND1::XS_VPRIMAGEWND& card(int slot) {
        const HWND window = GetDlgItem(editor->GetHwnd(), Editor::kFirstCardId + slot);
        return dynamic_cast<VPRIMAGEWND1::XS_VPRIMAGEWND&>(
            *XS_WNDBASE_wndbase2::FromHandle(window));
    }
    void teach(int slot) {
        SendMessage(card(slot).GetHwnd(), WM_LBUTTONDOWN, 0, 0);
        press(Editor::kTeachId);
    }
    bool isMarkedNow() {
        CameraFrame frame;
        return frame.ReadFrom(rig.host) && frame.object.valid &&
               frame.object.kind == kTargetPattern;
    }
    bool isMarked() { return rig.frames(10) && isMarkedNow(); }

    Rig rig;
    std::optional<Editor> editor;
    std::vector<WSTRING> messages;
};

TEST_F(Cards, OneThatIsTaughtShowsAndCountsOnlyForThisInstallation) {
    edit([&] {
        EXPECT_FALSE(editor->IsItemEnabled(Editor::kForgetId));
        teach(19);
        EXPECT_TRUE(Rig::until([&] { return card(19).HasImage(); }));
        EXPECT_TRUE(card(0).IsSelected());
    });
    EXPECT_TRUE(messages.empty());
    ASSERT_TRUE(Rig::until([&] { return rig.host.counts[kKovaImageOff] == 1; }));

    ASSERT_TRUE(rig.causes(kKovaDisconnected, [&] { rig.robot.dropConnection(); }));
    ASSERT_TRUE(rig.connect() && rig.takeControl() && rig.startCamera(1));
    rig.host.SetObjectMode2(true);
    ASSERT_TRUE(rig.turnHead(70, 0));
    EXPECT_FALSE(isMarked());
    ASSERT_TRUE(rig.turnHead(0, 0));
    EXPECT_TRUE(Rig::until([&] { return isMarkedNow(); })) << "once the robot has told its id";

    SUBID_TABLE::Create();
    EXPECT_FALSE(isMarked());
    edit([&] {
        EXPECT_FALSE(card(19).HasImage());
        teach(19);
    });
    EXPECT_TRUE(messages.empty()) << "no question for a card of another installation";
    EXPECT_TRUE(rig.host.IsImageRunning());
}

TEST_F(Cards, OneIsForgottenAndAFailedTeachingEmptiesItsSlot) {
    edit([&] {
        for (const int slot : {0, 1}) {
            rig.robot.showCard(1 + slot);
            teach(slot);
            EXPECT_TRUE(Rig::until([&] { return card(slot).HasImage(); }));
        }
        SendMessage(card(0).GetHwnd(), WM_KEYDOWN, VK_SPACE, 0);
        press(Editor::kForgetId);
        EXPECT_FALSE(card(0).HasImage());
        rig.robot.showCard(0);
        teach(1);
        EXPECT_FALSE(card(1).HasImage());
    });
    EXPECT_THAT(messages, ElementsAre(GetMessageText(174009), GetMessageText(174010),
                                      GetMessageText(174003)));
}

TEST_F(Cards, TheEditorEndsWithTheLinkEvenBehindAQuestion) {
    platform::dialogHooks().message = [&](HWND, auto&, auto&, uint32_t) {
        EXPECT_TRUE(rig.causes(kKovaDisconnected, [&] { rig.robot.dropConnection(); }));
        messages.emplace_back();
        return IDYES;
    };
    edit([&] {
        teach(0);
        EXPECT_TRUE(Rig::until([&] { return card(0).HasImage(); }));
        teach(0);
    });
    EXPECT_EQ(messages.size(), 1u) << "no word of a teaching that was never tried";
}

TEST(Restart, TheRobotIsAskedEveryThreeMinutesUntilItIsBackOrTheOwnerGivesUp) {
    QuickClock clock;
    Rig rig;
    rig.change([&](PLAYER_SETTINGS& settings) {
        KOVA_CONNECT_INFO::Address address;
        std::sscanf(rig.robot.address().c_str(), "%u.%u.%u.%u", &address[0], &address[1],
                    &address[2], &address[3]);
        settings.connection.SetAll(true, -1, address);
        settings.webLoginOn = true;
        settings.webUser = settings.webPassword = u"owner";
    });
    ASSERT_TRUE(rig.connect());
    {
        REBOOTDLG1::XS_REBOOTDLG dialog;
        dialog.Setup(true, rig.database, rig.host);
        rig.robot.restart(1);
        const uint32_t start = GetTickCount();
        const Meanwhile time([&] { clock.advance(rig.host.IsDisconnected() ? 2000 : 0); });
        EXPECT_TRUE(dialog.DoModal(nullptr, nullptr));
        EXPECT_GE(GetTickCount() - start, 180'000u);
        EXPECT_TRUE(rig.robot.seen().remote);
    }
    REBOOTDLG1::XS_REBOOTDLG dialog;
    dialog.Setup(false, rig.database, rig.host);
    const Meanwhile owner([&] { PostMessage(dialog.GetHwnd(), WM_COMMAND, IDCANCEL, 0); });
    EXPECT_FALSE(dialog.DoModal(nullptr, nullptr));
}

} // namespace
