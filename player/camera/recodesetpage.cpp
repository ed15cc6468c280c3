#include "player/camera/recodesetpage.h"

#include "base/program.h"
#include "platform/window/controls.h"
#include "ui/services/filedialog.h"

#include <algorithm>

namespace RECODESETPAGE1 {

struct XS_RECODESETPAGE::NumberField {
    int edit, spin, least, most;
    int32_t PLAYER_SETTINGS::*value;

    static const NumberField all[2];
};

namespace {

using Settings = PLAYER_SETTINGS;

enum Control {
    kIntervalId = 1014,
    kIntervalSpinId = 1015,
    kSegmentId = 1016,
    kSegmentSpinId = 1017,
    kFileTypeId = 1060,
    kSoundId = 1061,
    kContinuousId = 1062,
    kTriggeredId = 1063,
    kOnMovementId = 1065,
    kOnSoundId = 1066,
    kMovementLevelId = 1067,
    kSoundLevelId = 1068,
    kMarkerId = 1069,
    kRobotRequestsId = 1070,
    kFolderId = 1073,
    kBrowseId = 1074,
};

constexpr int kTextWmv = 52000, kTextAvi = 52001, kTextFirstLevel = 52002, kTextBrowse = 52005;
constexpr int kRowWmv = 0, kRowAvi = 1, kLastLevel = 2;

constexpr std::pair<Control, bool Settings::*> kChecks[] = {
    {kSoundId, &Settings::recFlag},
    {kOnMovementId, &Settings::autoRec1On},
    {kOnSoundId, &Settings::autoRec2On},
    {kRobotRequestsId, &Settings::recLimitOn},
    {kMarkerId, &Settings::recMarker}};
constexpr std::pair<Control, int32_t Settings::*> kLevels[] = {
    {kMovementLevelId, &Settings::autoRec1Value}, {kSoundLevelId, &Settings::autoRec2Value}};

int knownLevel(int level) {
    return level >= 0 && level < kLastLevel ? level : kLastLevel;
}

} // namespace

const XS_RECODESETPAGE::NumberField XS_RECODESETPAGE::NumberField::all[] = {
    {kIntervalId, kIntervalSpinId, 1, 60, &Settings::recValue2},
    {kSegmentId, kSegmentSpinId, 5, 180, &Settings::recSegmentMinutes}};

XS_RECODESETPAGE::XS_RECODESETPAGE() : XS_WNDPROPERTYPAGE_wndpropertypage1(u"IDD_RECODESETPAGE1") {
    AddCallback(WM_INITDIALOG, &XS_RECODESETPAGE::onInit);
    AddCallback(WM_NOTIFY, &XS_RECODESETPAGE::onNotify);
    AddCommandCallback(kBrowseId, BN_CLICKED, &XS_RECODESETPAGE::onBrowse);
    for (const NumberField& field : NumberField::all)
        AddCommandCallback(field.edit, EN_KILLFOCUS, &XS_RECODESETPAGE::tidyNumbers);
}

void XS_RECODESETPAGE::LoadFrom(const PLAYER_SETTINGS& settings, bool isReadOnly) {
    values_ = settings;
    isReadOnly_ = isReadOnly;
}

void XS_RECODESETPAGE::SaveTo(PLAYER_SETTINGS& settings) const {
    settings.recWithSound = values_.recWithSound;
    settings.recValue1 = values_.recValue1;
    settings.recFolder = values_.recFolder;
    for (const auto& [id, value] : kChecks)
        settings.*value = values_.*value;
    for (const auto& [id, value] : kLevels)
        settings.*value = values_.*value;
    for (const NumberField& field : NumberField::all)
        settings.*field.value = values_.*field.value;
}

void XS_RECODESETPAGE::onInit() {
    AddComboString(kFileTypeId, GetMessageText(kTextWmv));
    AddComboString(kFileTypeId, GetMessageText(kTextAvi));
    SetComboSel(kFileTypeId, values_.recWithSound == 1 ? kRowWmv : kRowAvi);
    SetCheck(values_.recValue1 != 0 ? kTriggeredId : kContinuousId, true);
    SetItemText(kFolderId, values_.recFolder);
    for (const auto& [id, value] : kChecks)
        SetCheck(id, values_.*value);
    for (const auto& [id, value] : kLevels) {
        for (int level = 0; level <= kLastLevel; ++level)
            AddComboString(id, GetMessageText(kTextFirstLevel + level));
        SetComboSel(id, knownLevel(values_.*value));
    }
    for (const NumberField& field : NumberField::all) {
        SetSpinRange(field.spin, field.least, field.most);
        showNumber(field, std::clamp(values_.*field.value, field.least, field.most));
    }
    if (isReadOnly_)
        for (const HWND control : GetChildWindows(GetHwnd()))
            EnableWindow(control, false);
}

void XS_RECODESETPAGE::onNotify() {
    if (reinterpret_cast<const NMHDR*>(GetLParam())->code != PSN_APPLY)
        return;
    values_.recWithSound = GetComboSel(kFileTypeId) != kRowAvi;
    values_.recValue1 = !IsItemChecked(kContinuousId);
    values_.recFolder = GetItemText(kFolderId);
    for (const auto& [id, value] : kChecks)
        values_.*value = IsItemChecked(id);
    for (const auto& [id, value] : kLevels)
        values_.*value = knownLevel(GetComboSel(id));
    for (const NumberField& field : NumberField::all)
        values_.*field.value = readNumber(field);
}

void XS_RECODESETPAGE::onBrowse() {
    WSTRING folder;
    if (SelectFolderDialog(this, &folder, GetMessageText(kTextBrowse), u"RecodeSetPage1"))
        SetItemText(kFolderId, folder);
}

/// A box shows what will be stored.
void XS_RECODESETPAGE::tidyNumbers() {
    for (const NumberField& field : NumberField::all)
        showNumber(field, readNumber(field));
}

int XS_RECODESETPAGE::readNumber(const NumberField& field) const {
    int value = values_.*field.value;
    GetItemText(field.edit).ToInt(&value);
    return std::clamp(value, field.least, field.most);
}

void XS_RECODESETPAGE::showNumber(const NumberField& field, int value) {
    const WSTRING text = WSTRING::ConstructFromAnsi(std::to_string(value).c_str());
    if (text != GetItemText(field.edit))
        SetItemText(field.edit, text);
}

} // namespace RECODESETPAGE1
