// Saving and closing, by the owner or with the session.

#include "platform/window/dialogs.h"
#include "player/connect/kovaclosedlg1.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"

namespace {
constexpr int kCancelAgainMs = 300;
}

/// From anywhere, also under a dialog. The robot stops now; `closeNow` follows in the main loop.
void MAINWND::RequestClose() {
    if (isClosing())
        return;
    closing_ = Closing::Asked;
    UpdateKeyboardDrive();
    StopAnyWalk(*this);
    stopTimers();
    CancelOpenDialogs();
    SetTimer(GetHwnd(), kTimerClose, kCancelAgainMs);
    PostMessage(GetHwnd(), WM_NULL, 0, 0);
}

void MAINWND::closeNow() {
    closing_ = Closing::Running;
    KillTimer(GetHwnd(), kTimerClose);
    services_.recorder->StopRecording();
    player().GetPlayCtrl()->Stop();
    note(kTextClosing);
    KOVACLOSEDLG1::XS_CLOSEDLG dialog;
    dialog.Init(services_.database, *this, true);
    dialog.Run(GetInstance(), this);

    services_.stream->Close();
    const bool isSaved = saveFiles();
    services_.diary->Shutdown(); // waits for its worker, so not before the save
    services_.recorder->FinishRecordings();
    album_.FinishCopies(!isSessionEnding_);
    if (!isSaved)
        tellSaveFailed();
    DestroyWindow();
}

void MAINWND::OnDestroy() {
    removeTray();
    PostQuitMessage(0);
}

bool MAINWND::saveFiles() {
    const bool isSaved = dataFile_.SaveDataFile();
    SaveStateFile([&](FILEWRITER& writer) { return mediaView_.SaveState(writer); });
    SavePlacement(u"MainWnd1");
    return isSaved;
}

void MAINWND::saveChanges() {
    if (dataFile_.SaveChanges())
        hasToldOfFailedSave_ = false;
    else if (!hasToldOfFailedSave_ && IsEnabled()) // else when the dialog has ended
        tellSaveFailed();
}

void MAINWND::tellSaveFailed() {
    hasToldOfFailedSave_ = true;
    if (!isSessionEnding_) // nobody would read it; the error log has its line
        MessageBox(GetHwnd(), GetMessageText(kTextSaveFailed), kMessageCaption, MB_ICONWARNING);
}

void MAINWND::OnQueryEndSession() {
    const bool mayEnd =
        !head().IsRecording() || MessageBox(GetHwnd(), GetMessageText(kTextEndWhileFilming),
                                            kMessageCaption, MB_YESNO) == IDYES;
    if (mayEnd && head().IsRecording())
        head().SetRecording(false);
    SetResult(mayEnd);
}

/// Also when the display is lost. The process may be killed as soon as this returns.
void MAINWND::OnEndSession() {
    if (!GetWParam())
        return;
    isSessionEnding_ = true;
    RequestClose();
    services_.recorder->StopRecording();
    player().GetPlayCtrl()->Stop(); // a recording of the voice joins the library
    diaryView_.Show(false);         // saves what is being typed
    diaryView_.EndSession();
    saveFiles();
    services_.recorder->FinishRecordings();
    album_.FinishCopies(false);
    CancelOpenDialogs(); // closing may have come as far as a message of its own
}

void MAINWND::OnPowerBroadcast() {
    if (GetWParam() != PBT_APMSUSPEND)
        return;
    StopAnyWalk(*this);
    head().SetRecording(false);
}
