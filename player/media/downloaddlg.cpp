#include "player/media/downloaddlg.h"

#include "base/program.h"
#include "platform/window/controls.h"

namespace {
constexpr int kFirstDownloadText = 171300, kFirstSearchText = 181900;
constexpr int kPollTimer = 1, kPollMs = 300;
} // namespace

ASXDOWNLOADDLG1::XS_ASXDOWNLOADDLG::XS_ASXDOWNLOADDLG()
    : DownloadDialog(u"IDD_ASXDOWNLOADDLG1", kFirstDownloadText) {}

HTTPASXDOWNLOADDLG1::XS_HTTPASXDOWNLOADDLG::XS_HTTPASXDOWNLOADDLG()
    : DownloadDialog(u"IDD_HTTPASXDOWNLOADDLG1", kFirstSearchText) {}

DownloadDialog::DownloadDialog(const char16_t* templateName, int firstText)
    : MediaDialog(templateName), firstText_(firstText) {
    AddCallback(WM_TIMER, &DownloadDialog::onTimer);
}

void DownloadDialog::onInit() {
    SendDlgItemMessage(GetHwnd(), kProgressId, PBM_SETRANGE, 0, MAKELPARAM(0, 100));
    showStatus(Status::Connecting);
    if (start(url_))
        SetTimer(GetHwnd(), kPollTimer, kPollMs);
    else
        showFailure();
}

void DownloadDialog::onTimer() {
    using DOWNLOADASX1::TransferState;
    SendDlgItemMessage(GetHwnd(), kProgressId, PBM_STEPIT, 0, 0);
    if (bool failed = false; worker().IsDone(&failed)) {
        KillTimer(GetHwnd(), kPollTimer);
        if (phase_ == Phase::Cancelling)
            End(0);
        else if (failed)
            showFailure();
        else
            accept();
    } else if (phase_ == Phase::Running) {
        const TransferState state = worker().GetState();
        showStatus(state == TransferState::Connecting  ? Status::Connecting
                   : state == TransferState::Receiving ? Status::Receiving
                                                       : Status::Finished);
    }
}

void DownloadDialog::onCancel() {
    if (phase_ == Phase::Failed)
        return End(0);
    phase_ = Phase::Cancelling;
    worker().Cancel();
    showStatus(Status::Cancelling);
    EnableItem(IDCANCEL, false);
}

void DownloadDialog::showStatus(Status status) {
    SetItemText(kStatusId, GetMessageText(firstText_ + int(status)));
}

void DownloadDialog::showFailure() {
    phase_ = Phase::Failed;
    showStatus(Status::Failure);
    SetItemText(IDCANCEL, u"OK");
    SendDlgItemMessage(GetHwnd(), kProgressId, PBM_SETPOS, 0, 0);
}
