#pragma once

#include "platform/core/messages.h"
#include "platform/window/modal_loop.h"

/// A bar and a Cancel button over a disabled owner, for as long as the object lives. It has no loop
/// of its own: whoever waits calls `pump`.
class CQZProgressDialog {
public:
    /// The owner is the top-level window of `window`.
    CQZProgressDialog(HWND window, const std::u16string& title);
    ~CQZProgressDialog();
    CQZProgressDialog(const CQZProgressDialog&) = delete;
    CQZProgressDialog& operator=(const CQZProgressDialog&) = delete;

    HWND window() const { return dialog_; }
    void showProgress(int done, int total);
    /// Handles the messages that are waiting, and waits a moment when there are none.
    void pump();
    /// By the owner, or because the program ends.
    bool isCancelled() const { return isCancelled_ || loop_.isCancelled(); }

private:
    static intptr_t dialogProc(HWND dialog, uint32_t message, WPARAM wParam, LPARAM lParam);

    const platform::ModalLoop loop_; ///< that of whoever calls `pump`
    HWND owner_ = 0, dialog_ = 0;
    bool wasOwnerEnabled_ = false;
    bool isCancelled_ = false;
};
