#include "player/feeds/rssloaddlg1.h"

#include "base/program.h"
#include "platform/window/controls.h"

namespace RSSLOADDLG1 {
namespace {

constexpr int kProgressBar = 1065;
constexpr uintptr_t kTimer = 1;
constexpr uint32_t kTimerMs = 100;

} // namespace

XS_RSSLOADDLG::XS_RSSLOADDLG() {
    AddCallback(WM_INITDIALOG, &XS_RSSLOADDLG::onInit);
    AddCallback(WM_TIMER, &XS_RSSLOADDLG::onTimer);
    AddCallback(WM_DESTROY, &XS_RSSLOADDLG::onDestroy);
    AddCommandCallback(IDCANCEL, kAnyCode, &XS_RSSLOADDLG::onCancel);
}

FeedStatus XS_RSSLOADDLG::DoModal(const WndParent& parent) {
    if (XS_WNDDIALOG_wnddlg1::DoModal(GetLanguageModule(), u"IDD_RSSLOADDLG1", parent) < 0)
        return FeedStatus::Failed;
    return downloader_.GetResult(nullptr);
}

void XS_RSSLOADDLG::onInit() {
    downloader_.Start(url_);
    SetTimer(GetHwnd(), kTimer, kTimerMs);
}

void XS_RSSLOADDLG::onTimer() {
    if (downloader_.IsFinished())
        End(downloader_.GetResult(nullptr) == FeedStatus::Done);
    else
        SendDlgItemMessage(GetHwnd(), kProgressBar, PBM_STEPIT, 0, 0);
}

void XS_RSSLOADDLG::onDestroy() {
    KillTimer(GetHwnd(), kTimer);
    downloader_.Cancel(); // still running when the program ends
}

} // namespace RSSLOADDLG1
