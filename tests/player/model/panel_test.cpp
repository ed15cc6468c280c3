// The panel with the real control component, link server and stand-in, and the settings page.

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "player/model/kova3dpanel.h"
#include "player/model/kova3dsetpage.h"
#include "player/robot/dllcontrol.h"
#include "standin/robot.h"
#include "tests/model3d/shipped.h"
#include "tests/player/visit_page.h"
#include "ui/core/button_codes.h"

namespace {

using Picture = std::vector<uint32_t>;
enum Control {
    kResetId = 100,
    kPanId,
    kTurnId,
    kZoomId,
    kViewId = 105,
    kPreviewId = 100,
    kLightId = 1056,
    kBackId,
    kFloorId
};

Picture pictureOf(HWND window) {
    platform::pumpWaiting();
    return pixelsOf(GrabWindow(window));
}

/// The middle of its orange parts: mostly the ears.
POINT earsIn(const Picture& picture) {
    int count = 0, x = 0, y = 0;
    for (int at = 0; at < int(picture.size()); ++at)
        if ((picture[size_t(at)] >> 16) > (picture[size_t(at)] & 0xFF) + 100)
            ++count, x += at % kPanel.cx, y += at / kPanel.cx;
    return count ? POINT{x / count, y / count} : POINT{};
}

class Panel : public testing::Test, KOVA3DPANEL1::INTERFACECTRL {
protected:
    static standin::Options options() {
        standin::Options wanted;
        wanted.address.clear();
        wanted.pace = 10;
        return wanted;
    }
    void SetUp() override {
        ASSERT_TRUE(robot.start() && LoadKovaControlDll(u"KovaControl.dll") &&
                    LoadKovaCommonCtrl(u"KovaCommonCtrl.dll"));
        kova.Register();
    }
    void openAndConnect() {
        panel.Register(nullptr, kova, database, this);
        ASSERT_TRUE(panel.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, nullptr, 0));
        EXPECT_FALSE(IsWindowVisible(view()));
        ASSERT_TRUE(
            kova.Connect(1, platform::toWide(robot.address()).c_str(), u"a", u"b", nullptr));
        ASSERT_TRUE(comesTo([&] { return kova.GetJointValue(37) != 0; })); // its neck
    }
    void takeControl() {
        ASSERT_TRUE(kova.RemoteStart(2));
        ASSERT_TRUE(comesTo([&] { return kova.SetPosture(3, 0); }));
        ASSERT_TRUE(comesTo([&] { return !kova.IsWalkPending(3); }));
    }
    static bool comesTo(const std::function<bool()>& condition) {
        return platform::pumpUntil(condition, 30'000);
    }
    HWND view() { return GetDlgItem(panel.GetHwnd(), kViewId); }
    Picture picture() { return pictureOf(view()); }
    /// Once it has been the same for a good many sensor packets; empty when it never is.
    Picture stillPicture() {
        for (int tries = 0; tries < 30; ++tries) {
            const Picture last = picture();
            kova.packets = 0;
            if (comesTo([&] { return kova.packets >= 6; }) && picture() == last)
                return last;
        }
        return {};
    }
    void press(int id) {
        SendMessage(panel.GetHwnd(), WM_COMMAND, MAKELPARAM(id, kButtonChecked), 0);
    }
    void mouse(uint32_t message, int x, int y) {
        SendMessage(GetCapture() ? GetCapture() : GetChildWindows(view()).at(0), message, 0,
                    MAKELPARAM(x, y));
    }
    void ReportMessage(int kind, const char16_t* text) override {
        messages.emplace_back(kind, text);
    }

    standin::Robot robot{options()};
    struct : KOVACTRLMANAGER1::CK_KOVA {
        void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override {
            packets += event == kKovaSensorData;
        }
        int packets = 0;
    } kova;
    DATACTRL2::DataCtrlHandle database;
    KOVA3DPANEL1::XS_KOVA3DPANEL panel;
    std::vector<std::pair<int, std::u16string>> messages;
};

} // namespace

TEST_F(Panel, TheFigureFollowsTheRobotFromConnectToDisconnect) {
    openAndConnect();
    takeControl();
    EXPECT_TRUE(IsWindowVisible(view()));
    const Picture standing = stillPicture();
    ASSERT_TRUE(kova.SetPosture(4, 2));
    EXPECT_TRUE(comesTo([&] { return earsIn(picture()).y > earsIn(standing).y + 12; }))
        << "it lies";

    ASSERT_TRUE(kova.DoWalking(5, gait::kForward, 0, 0));
    const auto floorOf = [](Picture all) { return Picture(all.end() - kPanel.cx * 8, all.end()); };
    EXPECT_TRUE(comesTo([&] { return floorOf(picture()) != floorOf(standing); }));
    ASSERT_TRUE(kova.StopWalking());
    ASSERT_TRUE(comesTo([&] { return !robot.seen().walking; }));
    EXPECT_NE(stillPicture(), Picture());
    press(kResetId);
    EXPECT_TRUE(comesTo([&] { return floorOf(picture()) == floorOf(standing); }));

    kova.Disconnect();
    EXPECT_TRUE(comesTo([&] { return !IsWindowVisible(view()); }));
    EXPECT_TRUE(messages.empty());
}

TEST_F(Panel, DragsMoveTheCameraUntilTheyEndAndSettingsShowWhenAnnounced) {
    openAndConnect();
    const Picture home = stillPicture();
    mouse(WM_LBUTTONDOWN, 50, 50);
    mouse(WM_MOUSEMOVE, 60, 50);
    EXPECT_NEAR(earsIn(picture()).x, earsIn(home).x + 14, 3);
    for (const int mode : {kPanId, kTurnId, kZoomId}) {
        ReleaseCapture(); // as when a dialog opens
        press(kResetId);
        mouse(WM_MOUSEMOVE, 90, 90);
        EXPECT_EQ(picture(), home);
        press(mode);
        mouse(WM_LBUTTONDOWN, 50, 50);
        mouse(WM_MOUSEMOVE, 40, 40);
        EXPECT_NE(picture(), home) << mode;
    }
    mouse(WM_MOUSEMOVE, 40, -100);
    const Picture nearest = picture();
    mouse(WM_MOUSEMOVE, 40, -200);
    mouse(WM_LBUTTONUP, 40, -200);
    EXPECT_EQ(GetCapture(), 0u);
    EXPECT_EQ(picture(), nearest);

    PLAYER_SETTINGS settings = database->GetPlayerSettings();
    settings.view3dText2 = platform::toWide(modelFolder() + "Floor.bmp").c_str();
    database->SetPlayerSettings(settings);
    DATACTRL2::ChangeBatch(*database, kChangeSettings);
    EXPECT_TRUE(comesTo([&] { return picture() != nearest; }));
}

TEST_F(Panel, WithoutAModelItSaysSoOnce) {
    const std::string own = platform::dataFolder() + "ModelData/";
    std::filesystem::create_directory(own);
    platform::saveFile(own + model3d::kModelFile, "xof 0303bin 0032");
    openAndConnect();
    takeControl();
    std::filesystem::remove_all(own);
    EXPECT_FALSE(IsWindowVisible(view()));
    ASSERT_EQ(messages.size(), 1u);
    EXPECT_EQ(messages[0], std::pair(1, std::u16string(GetMessageText(152005))));
}

TEST(SettingsPage, ShowsEachChoiceAtOnceAndGivesItBack) {
    KOVA3DSETPAGE1::XS_KOVA3DSETPAGE page;
    PLAYER_SETTINGS settings;
    settings.view3dText1 = u"/no/such.bmp";
    settings.view3dColor2 = {1, 2, 3};
    page.SetData(settings);
    visitPage(page, [] {});
    page.GetData(&settings);
    EXPECT_EQ(settings.view3dText1.view(), u"/no/such.bmp");
    EXPECT_EQ(settings.view3dColor2, (PLAYER_SETTINGS::Color{255, 255, 255})) << "it was no preset";

    const std::u16string floor = platform::toWide(modelFolder() + "Floor.bmp");
    visitPage(page, [&] {
        std::set<Picture> pictures;
        const auto isNew = [&] {
            return pictures.insert(pictureOf(GetDlgItem(page.GetHwnd(), kPreviewId))).second;
        };
        for (int light = 0; light < 6; ++light) {
            page.SetComboSel(kLightId, light);
            SendMessage(page.GetHwnd(), WM_COMMAND, MAKELPARAM(kLightId, CBN_SELCHANGE), 0);
            EXPECT_TRUE(isNew()) << light;
        }
        for (const int edit : {kBackId, kFloorId}) {
            page.SetItemText(edit, floor.c_str());
            EXPECT_TRUE(platform::pumpUntil(isNew, 30'000)) << edit;
        }
        page.SetItemText(kBackId, u"");
        EXPECT_TRUE(platform::pumpUntil(isNew, 30'000));
    });
    page.GetData(&settings);
    EXPECT_EQ(settings.view3dText1.view(), u"");
    EXPECT_EQ(settings.view3dText2.view(), floor);
    EXPECT_EQ(settings.view3dColor3, (PLAYER_SETTINGS::Color{0, 0, 255}));
}
