#pragma once

#include "player/library/player_settings.h"
#include "player/motions/keyword_table.h"
#include "player/sound/streamctrl.h"
#include "ui/window/propertysheet.h"

/// The tabs, in their order.
enum SettingsTab : int {
    kSettingsRobot,
    kSettingsOptions,
    kSettingsOwners,
    kSettingsWeblog,
    kSettingsSpeech,
    kSettingsKeywords,
    kSettingsModel,
    kSettingsRecording,
};

/// What the owner has confirmed.
struct SettingsResults {
    PLAYER_SETTINGS settings;
    VOICE_PRESET_LIST presets;
    KEYWORD_TABLE keywords;
    int volume = -1;             ///< for the robot, 0 to 3; -1 when none was chosen
    bool connectRequest = false; ///< closed by "connect now"
};

/// The settings sheet, for one run: `SetData`, `DoModal`, and after OK `GetResults`. It works on
/// copies; applying them is the caller's affair.
class XS_PROJECTSETDLG1_projectsetdlg1 : private XS_PROPERTYDLG_propertyseetdlg1,
                                         private INTERFACECTRL_wndpropertypage1 {
public:
    XS_PROJECTSETDLG1_projectsetdlg1();
    ~XS_PROJECTSETDLG1_projectsetdlg1();

    void SetData(const KOVACTRLMANAGER1::CK_KOVA& robot, StreamHandle& sound,
                 const KEYWORD_TABLE& keywords, const PLAYER_SETTINGS& settings, bool videoBusy,
                 bool connected);
    /// True for OK and for "connect now". `lastPage`, which may be null, gets the tab that was
    /// shown last, also after Cancel. False at once while another settings sheet runs.
    bool DoModal(const WndParent& parent, const char16_t* caption, int startPage, int* lastPage);
    SettingsResults GetResults() const;

private:
    struct Pages;

    void OnPageActive(int page, int active) override;

    std::unique_ptr<Pages> pages_;
    PLAYER_SETTINGS settings_;
    int lastPage_ = -1;
};
