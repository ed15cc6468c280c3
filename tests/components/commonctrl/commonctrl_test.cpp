#include "base/dll.h"
#include "base/program.h"
#include "components/commonctrl/kovabutton.h"
#include "components/commonctrl/kovacommonctrlmanager1.h"
#include "platform/window/dialogs.h"

#include <gmock/gmock.h>

namespace {

using KOVACOMMONCTRLMANAGER1::BUTTON;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kId = 100;

class Parent : public XS_WNDCTRL_wndctrl1 {
public:
    Parent() {
        AddCommandCallback(kId, kAnyCode, &Parent::note);
        RegisterClass(nullptr, u"ButtonParent");
        Create(0, u"", WS_POPUP | WS_VISIBLE, 100, 100, 300, 200, {}, 0, 0);
    }
    HWND child() const { return GetDlgItem(GetHwnd(), kId); }
    void click() const {
        SendMessage(child(), WM_LBUTTONDOWN, 0, MAKELPARAM(9, 9));
        SendMessage(child(), WM_LBUTTONUP, 0, MAKELPARAM(9, 9));
    }
    std::vector<int> take() { return std::exchange(heard_, {}); }

private:
    void note() { heard_.push_back(HIWORD(GetWParam())); }
    std::vector<int> heard_;
};

TEST(Button, TellsClicksButNotWhatItsHolderSets) {
    EXPECT_FALSE(LoadKovaCommonCtrl(u"picctrl.dll")) << "a library without the export";
    ASSERT_TRUE(LoadKovaCommonCtrl(u"KovaCommonCtrl.dll"));
    Parent parent;
    BUTTON button;
    ASSERT_TRUE(button.LoadSkin(u"HEAR_BUTTON_NECKPANEL1", BUTTON::Sheet::TwoColumns));
    EXPECT_FALSE(button.LoadSkin(u"NO_SUCH_PICTURE"));
    EXPECT_FALSE(button.IsEnabled());
    ASSERT_TRUE(button.Create(&parent, ImageButtonKind::Toggle, u"Hear", 10, 20, kId));
    EXPECT_FALSE(button.Create(&parent, ImageButtonKind::Toggle, u"Hear", 10, 20, kId));
    const SIZE sheet = LoadSkinImage(u"HEAR_BUTTON_NECKPANEL1").size();
    EXPECT_EQ(button.GetRect().width(), sheet.cx / 2);
    EXPECT_EQ(button.GetRect().height(), sheet.cy / 8);

    button.SetCheck(true);
    EXPECT_TRUE(button.GetCheck());
    EXPECT_THAT(parent.take(), IsEmpty());
    parent.click();
    parent.click();
    EXPECT_THAT(parent.take(), ElementsAre(kButtonUnchecked, kButtonChecked));

    button.Destroy();
    EXPECT_FALSE(button.IsEnabled());
    EXPECT_FALSE(button.Move(1, 1));
    ASSERT_TRUE(button.Create(&parent, ImageButtonKind::Push, nullptr, 0, 0, kId));
    parent.click();
    EXPECT_THAT(parent.take(), ElementsAre(kButtonUnchecked)) << "it keeps its first type";
}

TEST(ButtonComponent, TellsItsChecksAndTakesItsWindowAlong) {
    XS_DLL_dllcontrol1 library;
    ASSERT_TRUE(library.Load(u"KovaCommonCtrl.dll"));
    IKovaButtonCtrl1* button = library.GetProc<decltype(&CreateKovaButton)>(u"CreateKovaButton")();
    void* other = button;
    EXPECT_EQ(button->QueryInterface(IID{1}, &other), E_NOINTERFACE);
    EXPECT_EQ(other, nullptr);
    EXPECT_EQ(button->QueryInterface(IID_IKovaButtonCtrl1, &other), S_OK);
    EXPECT_EQ(button->Release(), 1u);

    Parent parent;
    button->LoadResourceImage(GetLanguageModule(), 1, "PSD", "HEAR_BUTTON_NECKPANEL1", 0);
    ASSERT_TRUE(button->Create(parent.GetHwnd(), 1, nullptr, 0, 0, kId));
    button->SetCheck(0x101);
    button->SetCheck(2);
    EXPECT_THAT(parent.take(), ElementsAre(kButtonChecked, kButtonUnchecked));
    EXPECT_EQ(button->Release(), 0u);
    EXPECT_EQ(parent.child(), 0u);
}

} // namespace
