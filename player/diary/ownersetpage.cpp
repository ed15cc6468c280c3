#include "player/diary/ownersetpage.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "player/diary/diary_texts.h"
#include "player/paths/limits.h"

namespace OWNERSETPAGE1 {
namespace {

constexpr struct {
    int name, month, day, pictureArea;
} kOwnerControls[kDiaryOwnerCount] = {
    {1095, 1103, 1104, 1109}, {1096, 1105, 1106, 1110}, {1097, 1107, 1108, 1111}};
constexpr int kRobotNameEdit = 1098;
constexpr int kPictureId = 100;

constexpr int kMonths = 12, kDays = 31;
constexpr SIZE kPictureSize = {104, 80};
constexpr int kCentredNotScaled = 0;
constexpr COLORREF kWaitingColor = RGB(255, 200, 100), kQuietColor = RGB(100, 100, 100);

} // namespace

XS_OWNERSETPAGE::XS_OWNERSETPAGE() : XS_WNDPROPERTYPAGE_wndpropertypage1(u"IDD_OWNERSETPAGE1") {
    AddCallback(WM_INITDIALOG, &XS_OWNERSETPAGE::OnInitDialog);
    AddCallback(WM_NOTIFY, &XS_OWNERSETPAGE::onNotify);
    images_.callbacks.Add(
        [](int, void* self, int, int) { static_cast<XS_OWNERSETPAGE*>(self)->OnImagesReady(); },
        this);
}

bool XS_OWNERSETPAGE::SetData(const PLAYER_SETTINGS& settings) {
    owners_ = settings.owners;
    robotName_ = settings.robotName;
    web_ = RobotWeb::of(settings);
    return settings.webLoginOn;
}

void XS_OWNERSETPAGE::GetData(PLAYER_SETTINGS& settings) const {
    settings.owners = owners_;
    settings.robotName = robotName_;
}

void XS_OWNERSETPAGE::OnInitDialog() {
    for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
        fillDateBoxes(owner);
        createPictureWindow(owner);
    }
    web_.useTestAddress();
    images_.Start(web_);
    ShowOwners();
}

void XS_OWNERSETPAGE::onNotify() {
    if (reinterpret_cast<const NMHDR*>(GetLParam())->code == PSN_APPLY)
        StoreOwners();
}

/// An item's index is its month or day.
void XS_OWNERSETPAGE::fillDateBoxes(size_t owner) {
    const auto& controls = kOwnerControls[owner];
    AddComboString(controls.month, GetMessageText(kTextNoBirthday));
    for (int month = 1; month <= kMonths; ++month)
        AddComboString(controls.month, formatDiaryDate(kTextMonth, month, 1));
    AddComboString(controls.day, GetMessageText(kTextNoBirthday));
    for (int day = 1; day <= kDays; ++day)
        AddComboString(controls.day, formatDiaryDate(kTextDay, 1, day));
}

void XS_OWNERSETPAGE::createPictureWindow(size_t owner) {
    RECT area;
    WNDREF(GetDlgItem(GetHwnd(), kOwnerControls[owner].pictureArea)).GetWindowRect(&area);
    POINT place;
    ScreenToClient(&place, {area.left + (area.right - area.left - kPictureSize.cx) / 2,
                            area.top + (area.bottom - area.top - kPictureSize.cy) / 2});

    IMAGEWND2::XS_IMAGEWND& window = *pictureWindows_[owner];
    window.RegisterClass(GetInstanceHandle());
    window.SetTextColor(kWaitingColor);
    window.SetOutlineColor(kQuietColor);
    window.SetOutlined(true);
    window.SetCaption(GetMessageText(kTextPictureOnItsWay));
    window.SetImageMode(kCentredNotScaled);
    window.SetImage(images_.GetImage(owner).ref());
    window.Create(0, WS_CHILD | WS_VISIBLE, place.x, place.y, kPictureSize.cx, kPictureSize.cy,
                  this, kPictureId);
}

void XS_OWNERSETPAGE::ShowOwners() {
    for (size_t i = 0; i < kDiaryOwnerCount; ++i) {
        const OWNER_ENTRY& owner = owners_[i];
        SetItemText(kOwnerControls[i].name, owner.name);
        SetComboSel(kOwnerControls[i].month, owner.value2 != 0 ? int(owner.value1) : 0);
        SetComboSel(kOwnerControls[i].day, owner.value1 != 0 ? int(owner.value2) : 0);
    }
    SetItemText(kRobotNameEdit, robotName_);
}

void XS_OWNERSETPAGE::StoreOwners() {
    for (size_t i = 0; i < kDiaryOwnerCount; ++i) {
        OWNER_ENTRY& owner = owners_[i];
        owner.name = GetItemText(kOwnerControls[i].name);
        if (owner.name.IsEmpty())
            owner.ResetName();
        const int month = GetComboSel(kOwnerControls[i].month);
        const int day = GetComboSel(kOwnerControls[i].day);
        const bool isComplete = month > 0 && day > 0;
        owner.value1 = isComplete ? month : 0;
        owner.value2 = isComplete ? day : 0;
    }
    robotName_ = GetItemText(kRobotNameEdit);
    if (robotName_.IsEmpty())
        robotName_ = GetDefaultRobotName();
}

void XS_OWNERSETPAGE::OnImagesReady() {
    for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
        const ui::Image picture = images_.GetImage(owner);
        IMAGEWND2::XS_IMAGEWND& window = *pictureWindows_[owner];
        window.SetImage(picture.ref(), false);
        window.SetTextColor(kQuietColor, false);
        window.SetOutlined(false, false);
        window.SetCaption(picture.empty() ? GetMessageText(kTextNoPicture) : WSTRING());
    }
}

} // namespace OWNERSETPAGE1
