#pragma once

#include "base/thread.h"
#include "player/library/connect_info.h"
#include "ui/window/wnddlg1.h"

/// Shows a moving bar while the home network is asked for robots. The user can only wait.
class XS_KOVASEARCHDLG_kovasearchdlg1 : public XS_WNDDIALOG_wnddlg1 {
public:
    XS_KOVASEARCHDLG_kovasearchdlg1();

    void SetInfo(const KOVA_CONNECT_INFO& info) { search_.info = info; }
    /// False when nobody was found.
    bool DoModal(const WndParent& parent);
    const KOVA_CONNECT_INFO& GetInfo() const { return search_.info; }

private:
    struct Search : THREAD_thread1 {
        ~Search() override { Wait(); }
        void Run() override { hasWorked = info.Search(); }

        KOVA_CONNECT_INFO info;
        bool hasWorked = false;
    };

    void onInit();
    void onTimer();

    Search search_;
};
