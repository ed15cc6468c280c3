#pragma once

#include "base/errand.h"
#include "player/album/albumwnd.h"
#include "player/calendar/schedulectrlwnd1.h"
#include "player/connect/connectsetupdlg1.h"
#include "player/connect/remotesetupdlg1.h"
#include "player/datafile/datafile.h"
#include "player/diary/diarystatuswnd.h"
#include "player/drive/keyboard_drive.h"
#include "player/drive/kova_operation.h"
#include "player/library/medialist_file.h"
#include "player/library/player_library.h"
#include "player/panels/kovactrlwnd1.h"
#include "player/panels/mediactrlwnd1.h"
#include "player/panels/soundctrlwnd1.h"
#include "player/settings/errorlogwnd.h"
#include "ui/skin/initwnd5.h"
#include "ui/window/popupmenu.h"

#include <optional>

class FirstCopy;
struct SettingsResults;

/// The program's one top-level window, and the owner of all that its panels share.
class MAINWND : public XS_MAINSKINWND_wndtype1base2,
                private KOVACTRLMANAGER1::CK_KOVA,
                private SOUNDCTRLWND1::INTERFACECTRL,
                private KOVACTRLWND1::INTERFACECTRL,
                private MEDIACTRLWND1::INTERFACECTRL,
                private KOVAOPERATIONCTRL1::INTERFACECTRL,
                private MEDIALISTER1::READ_INTERFACE,
                private VIDEOPLAYCTRL1::INTERFACECTRL,
                private ALBUMWND1::INTERFACECTRL {
public:
    enum Control : int {
        kFirstViewId = 100,
        kMinimizeId = 103,
        kCloseId = 104,
        kLogoId = 105,
        kSoundWindowId = 106,
        kRobotWindowId = 107,
        kMediaWindowId = 108,
        kScheduleWindowId = 109,
        kVolumeId = 110,
        kSettingsId = 111,
        kHelpId = 112,
        kComputerSoundId = 113,
        kRobotSoundId = 114,
        kPulseId = 115,
        kConnectId = 116,
        kRemoteOnId = 117,
        kStationId = 118,
        kBatteryId = 119,
        kRemoteOffId = 120,
    };
    /// Of keys and the tray's menu.
    enum Command : int {
        kCmdClose = 150,
        kCmdShow,
        kCmdSettings,
        kCmdHelp,
        kCmdComputerSound,
        kCmdRobotSound,
        kCmdLouder,
        kCmdSofter,
        kCmdConnect,
        kCmdRemoteOn,
        kCmdRemoteOff,
        kCmdStation,
    };

    MAINWND();
    ~MAINWND() override;

    /// Builds everything behind the splash and runs the main loop; returns its exit code.
    int Run(HINSTANCE instance, FirstCopy& firstCopy);

private:
    using BUTTON = KOVACOMMONCTRLMANAGER1::BUTTON;
    using ImageButton = XS_IMAGEBUTTON_imagebutton3;

    enum View : int { kViewRobot, kViewMedia, kViewDiary, kViewCount };
    enum Timer : int {
        kTimerFlush = 2,
        kTimerBattery = 3,
        kTimerReconnect = 5,
        kTimerIdle = 6,
        kTimerClose = 7,
        kTimerSchedule = 8,
        kTimerSave = 9,
        kTimerDisk = 10,
    };
    enum OwnMessage : uint32_t {
        kMessageTray = WM_USER + 114,
        kMessageNoHelp,     ///< no browser has opened it
        kMessageReboot,     ///< the robot has announced its restart
        kMessageFilmFailed, ///< wParam: the text that says why
        kMessageVoiceFailed,
    };

    // mainwnd.cpp: the start
    struct ShellButton;
    struct RobotButton;
    std::vector<ShellButton> shellButtons();
    std::vector<RobotButton> robotButtons();
    void showSplash();
    bool LoadSkin(HINSTANCE instance);
    void prepareServices(HINSTANCE instance);
    void OnCreate();
    void createChildren();
    void OnProgress(int counter) override;

    // mainwnd_commands.cpp: buttons, keys and the tray
    void addCommands();
    void setCommandKeys();
    void createTray();
    void removeTray();
    void onViewButton();
    void SelectView(int view);
    void minimize();
    void showAndRaise();
    void showVersion();
    void openHelp();
    void onVolume();
    void onVolumeKey();
    void onComputerSound();
    void onComputerSoundKey();
    void onRobotButtonKey();
    void OnSize();
    void OnMove();
    void OnUserMessage();
    void onTrayClick(uint32_t message);
    void ReportMessage(int kind, const char16_t* text) override;
    PlaySelection GetPlaySelection() override { return mediaView_.GetPlaySelection(); }
    void OnItemFailed(const KOVAMEDIA2::MEDIA& item) override;
    void OnRecordingFailed() override;
    void SetDance(bool on) override;
    void DanceChanged(bool on) override { SetDance(on); }
    void OnDanceEnded() override { showDance(false); }
    void showDance(bool on);
    void PatternDialog(bool isClosed) override { player().SetAcceptCards(isClosed); }
    void PlayRequest() override { player().Play(); }
    void TakePhoto() override;
    void ToggleRecording() override { head().ToggleRecording(); }
    void PlayOrStop() override { player().PlayOrStop(); }
    void OnRecordState(int state, int reason) override;
    void tellFilmFailure(int text);

    // mainwnd_robot.cpp: the link and what the robot tells
    enum class OldLink { None, EndFirst };
    void onConnectButton();
    void connectByOwner();
    void setWantsLink(bool wants);
    void Connect(CONNECTSETUPDLG1::Mode mode, OldLink oldLink = OldLink::None);
    bool StartRemoteControl() override;
    void onRemoteButton();
    bool runRemoteDialog(REMOTESETUPDLG1::Mode mode);
    void onRobotSoundButton();
    void onStationButton();
    void GoToStation();
    bool isGoingHome();
    void OnKovaEvent(int event, int code, int value, intptr_t, const int32_t*,
                     const int32_t*) override;
    void showLink(bool isConnected);
    void showRemote(bool isOn);
    void showRobotBusy(bool isBusy);
    void refreshStationButton();
    void onStationLeft(bool isLying);
    void rememberForReboot();
    void waitForReboot();
    void OnActivity(bool isActive) override;
    void updatePulse();

    // mainwnd_keys.cpp: driving with the arrow keys
    void OnKeyHook(const MSG& message);
    void OnActivateApp();
    void OnRobotInputFocus(bool isFocused) override;
    void ListFocusChanged(bool isFocused) override;
    void UpdateKeyboardDrive();
    void enableKeyboardDrive(bool enable);
    void letGoOfKeys();
    void UpdateWalkButtons(int walk, int head);

    // mainwnd_timers.cpp
    void startTimers();
    void stopTimers();
    void OnTimer();
    void OnMessageHook(const MSG& message);
    void OnBatteryTimer();
    void chargeWhenLow(double level);
    void watchSoundDevice();
    void OnReconnectTimer();
    void OnIdleTimer();
    void OnScheduleTimer();

    // mainwnd_settings.cpp
    bool RunRobotSetup();
    void onSettings() { runSettings(lastSettingsPage_, &lastSettingsPage_); }
    void OpenSettings() override;
    void runSettings(int page, int* lastPage);
    void storeSettings(const SettingsResults& results);
    void ApplyConnectionSettings(const PLAYER_SETTINGS& before, const SettingsResults& results);
    bool hasRobotAddress();

    // mainwnd_drops.cpp
    void OnDropFiles();
    void ImportListFile(MEDIAPANEL1::ImportKind kind, const char16_t* path) override;
    void onDisk(const STRINGLIST& files, std::function<Errands::FollowUp()> work);
    void followUpDisk();
    /// Returns the first new playlist, or kNoItem. One without content could not be read.
    int addPlaylists(const std::vector<std::optional<MEDIALIST_READER>>& lists);

    // mainwnd_closing.cpp
    enum class Closing { No, Asked, Running };
    void RequestClose();
    void closeNow();
    void OnQueryEndSession();
    void OnEndSession();
    void OnPowerBroadcast();
    void OnDestroy();
    /// False when the data file could not be written.
    bool saveFiles();
    void saveChanges();
    void tellSaveFailed();
    bool isClosing() const { return closing_ != Closing::No; }

    const PLAYER_SETTINGS& settings() { return services_.database->GetPlayerSettings(); }
    SOUNDPANEL1::XS_SOUNDPANEL& player() { return leftColumn_.player(); }
    NECKPANEL1::XS_NECKPANEL& head() { return robotView_.head(); }

    // The services come first, so that they outlive the windows that use them.
    PanelServices services_{.robot = *this, .album = album_};
    DataFile dataFile_;
    KOVAOPERATIONCTRL1::KOVA_OPERATION controller_;

    std::array<BUTTON, kViewCount> viewButtons_;
    BUTTON minimizeButton_, closeButton_, logoButton_, settingsButton_, helpButton_, computerSound_;
    ImageButton robotSound_, station_, connect_, remoteOn_, remoteOff_;
    IMAGEVALUESIMPLEWND2::XS_IMAGEVALUEWND volume_;
    PULSEIMAGEWND1::XS_PULSEIMAGEWND pulse_;
    BATTERYLEVELWND1::XS_BATTERYLEVELWND battery_;
    ALBUMWND1::XS_ALBUMWND album_;
    SOUNDCTRLWND1::XS_SOUNDCTRLWND leftColumn_;
    KOVACTRLWND1::XS_KOVACTRLWND robotView_;
    MEDIACTRLWND1::XS_MEDIACTRLWND mediaView_;
    SCHEDULECTRLWND1::XS_SCHEDULECTRLWND diaryView_;
    ERRORLOGWND1::XS_ERRORLOGWND missedEntries_;
    DIARYSTATUSWND1::XS_DIARYSTATUSWND diaryStatus_;
    SPLASH_HOLDER splash_;

    POPUPMENU trayMenu_;
    int trayCloseItem_ = -1;
    CommandKeys keys_;
    int keyHook_ = -1, messageHook_ = -1;

    bool isConnected_ = false, isRemote_ = false, isPlaying_ = false;
    bool wantsLink_ = true;       ///< until the owner switches it off
    bool hasLoginFailed_ = false; ///< trying again would only bring the link server's box back
    /// Of the last try, or of the loss of the link; none while it stands.
    std::optional<uint32_t> lastConnectAttempt_;
    uint32_t lastActivity_ = 0;
    bool isChargeArmed_ = true, hasWarnedOfBattery_ = false;
    bool isSoundLost_ = false, isPhotoMessageOpen_ = false, isFilmMessageOpen_ = false;
    /// The text that the owner has read. The robot may ask for a film each minute, and each fail.
    int toldFilmFailure_ = 0;
    int openSheets_ = 0, lastSettingsPage_ = 0;
    Errands disk_; ///< looks at what was dropped, and reads lists

    KEYBOARD_DRIVE arrows_;
    bool isAppActive_ = true, albumHasArrows_ = false, panelHasArrows_ = false;

    /// What ran when the robot announced its restart; there is one until it is back.
    struct RebootMemo {
        bool isRemote, hasImage, hasSpeaker;
        NECKPANEL1::NeckSwitches switches;
    };
    std::optional<RebootMemo> rebootMemo_;

    Closing closing_ = Closing::No;
    bool isSessionEnding_ = false;
    bool hasToldOfFailedSave_ = false; ///< since the last one that worked
};
