// The two sheets, and what follows when they are confirmed.

#include "platform/core/clock.h"
#include "player/connect/envsetupdlg1.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/settings/kovasetdlg.h"
#include "player/settings/projectsetdlg1.h"

bool MAINWND::hasRobotAddress() {
    WSTRING address;
    return settings().connection.GetSelectedAddress(&address) && !address.IsEmpty();
}

bool MAINWND::RunRobotSetup() {
    XS_KOVASETDLG sheet;
    sheet.SetData(settings());
    ++openSheets_;
    const bool isConfirmed = sheet.DoModal(this, GetMessageText(kTextRobotSetupTitle));
    --openSheets_;
    lastActivity_ = GetTickCount();
    if (!isConfirmed)
        return false;
    PLAYER_SETTINGS changed = settings();
    sheet.GetData(changed);
    const DATACTRL2::ChangeBatch batch(*services_.database, kChangeSettings);
    services_.database->SetPlayerSettings(changed);
    return true;
}

void MAINWND::OpenSettings() {
    runSettings(kSettingsRecording, nullptr);
}

void MAINWND::runSettings(int page, int* lastPage) {
    if (openSheets_ > 0)
        return;
    ++openSheets_;
    album_.Enable(false);
    const PLAYER_SETTINGS before = settings();
    XS_PROJECTSETDLG1_projectsetdlg1 sheet;
    sheet.SetData(*this, services_.stream, services_.database->GetKeywordTable(), before,
                  services_.recorder->IsRecording(), !IsDisconnected());
    std::optional<SettingsResults> results;
    if (sheet.DoModal(this, GetMessageText(kTextSettingsTitle), page, lastPage)) {
        results = sheet.GetResults();
        storeSettings(*results);
    } else {
        const DATACTRL2::ChangeBatch voidsPreviews(*services_.database, kChangeSettingsReread);
    }
    if (!isClosing() && !dataFile_.SaveDataFile()) // closing saves by itself
        tellSaveFailed();
    if (results) {
        ApplyConnectionSettings(before, *results);
        album_.RefreshMovies(false);
    }
    album_.Enable(true);
    --openSheets_;
    lastActivity_ = GetTickCount();
}

void MAINWND::storeSettings(const SettingsResults& results) {
    services_.stream->SetVoicePresets(results.presets);
    services_.stream->SetDelay(results.settings.soundDelayMs);
    hasLoginFailed_ = false; // the login may have been corrected
    toldFilmFailure_ = 0;    // likewise the folder
    {
        const DATACTRL2::ChangeBatch batch(*services_.database, kChangeSettings);
        services_.database->SetPlayerSettings(results.settings);
        services_.database->SetKeywordTable(results.keywords);
    }
    if (!services_.recorder->IsRecording()) // one that runs keeps the settings that it began with
        services_.recorder->Reset();
    services_.recorder->Prepare();
}

void MAINWND::ApplyConnectionSettings(const PLAYER_SETTINGS& before,
                                      const SettingsResults& results) {
    if (isClosing())
        return;
    WSTRING chosen, linked;
    results.settings.connection.GetSelectedAddress(&chosen);
    GetConnectedAddress(&linked);
    if (results.connectRequest && !chosen.IsEmpty() && (!isConnected_ || chosen != linked)) {
        connect_.SetCheck(true);
        Connect(CONNECTSETUPDLG1::Mode::TakeControl,
                isConnected_ ? OldLink::EndFirst : OldLink::None);
    } else if (isConnected_) {
        PLAYER_SETTINGS now = results.settings;
        if (services_.recorder->IsRecording()) { // the robot may have asked for one meanwhile
            now.imageMode = before.imageMode;
            now.micMode = before.micMode;
        }
        ENVSETUPDLG1::XS_ENVSETUPDLG dialog;
        dialog.Init(before, now, *this, services_.audioIn, services_.stream, results.volume);
        dialog.Run(GetInstance(), this);
    }
}
