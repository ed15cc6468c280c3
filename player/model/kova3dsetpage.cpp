#include "player/model/kova3dsetpage.h"

#include <algorithm>

#include "base/folders.h"
#include "base/inifile.h"
#include "base/program.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"
#include "ui/services/filedialog.h"

namespace KOVA3DSETPAGE1 {
namespace {

using Page = XS_KOVA3DSETPAGE;

enum Control {
    kPreviewId = 100,
    kLightId = 1056,
    kBackId = 1057,
    kFloorId = 1058,
    kBrowseBackId = 1059,
    kBrowseFloorId = 1060,
    kPreviewPlaceId = 1061,
};
constexpr int kTextFirstLight = 171500;
constexpr const char16_t* kIniSection = u"Kova3DSetPage1";

constexpr PLAYER_SETTINGS::Color kWhite{255, 255, 255}, kDark{0, 0, 0};
constexpr PLAYER_SETTINGS::Color kRed{255, 0, 0}, kGreen{0, 255, 0}, kBlue{0, 0, 255};
constexpr std::array<PLAYER_SETTINGS::Color, 3> LIGHT_PRESETS[] = {
    {kWhite, kWhite, kWhite},
    {kWhite, kDark, kDark},
    {{{200, 200, 150}, {80, 80, 50}, {50, 30, 0}}},
    {kWhite, kRed, kRed},
    {kWhite, kGreen, kGreen},
    {kWhite, kBlue, kBlue},
};
constexpr int kPresetCount = int(std::size(LIGHT_PRESETS));

int knownPreset(ptrdiff_t index) {
    return index >= 0 && index < kPresetCount ? int(index) : 0;
}

/// The first search for a picture begins where ours lie: an owner would not find that folder.
void offerShippedPictures() {
    constexpr const char16_t* kLastFolder = u"LoadFileDir";
    const std::string floor = platform::findForReading(
        platform::nativePath(JoinPath(PathModelDataFolder(), u"Floor.bmp").view()));
    if (!floor.empty() && GetIniText(kIniSection, kLastFolder).IsEmpty())
        SetIniText(kIniSection, kLastFolder,
                   platform::toWide(platform::parentFolder(floor)).c_str());
}

} // namespace

Page::XS_KOVA3DSETPAGE() : XS_WNDPROPERTYPAGE_wndpropertypage1(u"IDD_KOVA3DSETPAGE1") {
    AddCallback(WM_INITDIALOG, &Page::onInit);
    AddCallback(WM_NOTIFY, &Page::onNotify);
    AddCommandCallback(kLightId, CBN_SELCHANGE, &Page::onLightChosen);
    for (const int edit : {kBackId, kFloorId})
        AddCommandCallback(edit, EN_CHANGE, &Page::onPathTyped);
    for (const int button : {kBrowseBackId, kBrowseFloorId})
        AddCommandCallback(button, BN_CLICKED, &Page::onBrowse);
}

void Page::SetData(const PLAYER_SETTINGS& settings) {
    backPath_ = settings.view3dText1;
    floorPath_ = settings.view3dText2;
    lights_ = {settings.view3dColor1, settings.view3dColor2, settings.view3dColor3};
}

void Page::GetData(PLAYER_SETTINGS* settings) const {
    settings->view3dText1 = backPath_;
    settings->view3dText2 = floorPath_;
    settings->view3dColor1 = lights_[0];
    settings->view3dColor2 = lights_[1];
    settings->view3dColor3 = lights_[2];
}

void Page::onInit() {
    RECT place;
    ::GetWindowRect(GetDlgItem(GetHwnd(), kPreviewPlaceId), &place);
    POINT at;
    ScreenToClient(&at, {place.left, place.top});
    preview_.Register(GetInstance(), Get3dPageArgument(), PathModelDataFolder());
    preview_.Create(0, WS_CHILD | WS_VISIBLE, at.x, at.y, place.right - place.left,
                    place.bottom - place.top, this, kPreviewId);
    preview_.SetViewMode(XS_KOVADRAWWND1_kovadrawwnd1::kTurn);

    for (int preset = 0; preset < kPresetCount; ++preset)
        AddComboString(kLightId, GetMessageText(kTextFirstLight + preset));
    SetComboSel(kLightId, knownPreset(std::ranges::find(LIGHT_PRESETS, lights_) - LIGHT_PRESETS));
    applyLight();
    // The boxes hand their texts on to the preview.
    SetItemText(kBackId, WSTRING(backPath_));
    SetItemText(kFloorId, WSTRING(floorPath_));
}

void Page::onNotify() {
    if (reinterpret_cast<const NMHDR*>(GetLParam())->code == PSN_APPLY)
        readLightPreset();
}

void Page::readLightPreset() {
    lights_ = LIGHT_PRESETS[knownPreset(GetComboSel(kLightId))];
}

void Page::applyLight() {
    preview_.SetLight(lights_[0], lights_[1], lights_[2]);
}

void Page::onLightChosen() {
    readLightPreset();
    applyLight();
}

void Page::onPathTyped() {
    if (LOWORD(GetWParam()) == kBackId)
        preview_.SetBackTexture(backPath_ = GetItemText(kBackId));
    else
        preview_.SetFloorTexture(floorPath_ = GetItemText(kFloorId));
    SendMessage(GetParent(GetHwnd()), PSM_CHANGED, GetHwnd(), 0);
}

void Page::onBrowse() {
    const int edit = LOWORD(GetWParam()) == kBrowseBackId ? kBackId : kFloorId;
    offerShippedPictures();
    WSTRING path;
    if (ShowFileDialog(this, &path, kIniSection, GetIniFilePath(), GetTextureFileFilter(),
                       kFileDialogOpen))
        SetItemText(edit, path);
}

} // namespace KOVA3DSETPAGE1
