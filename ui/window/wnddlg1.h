#pragma once

#include "ui/window/dialog.h"

namespace platform {
class ResourceModule;
}

/// A modal dialog from a template. The close box and Esc arrive as command 2, unless control 2 is
/// disabled; without a handler for it the dialog stays open.
class XS_WNDDIALOG_wnddlg1 : public ui::Dialog {
public:
    /// Returns the value given to `End`, -1 when the template is missing or damaged.
    int DoModal(const platform::ResourceModule* module, const char16_t* templateName,
                const WndParent& parent);
    int DoModalForHwnd(const platform::ResourceModule* module, const char16_t* templateName,
                       HWND parent) {
        return DoModal(module, templateName, parent);
    }
    /// The window closes after the running handler has returned.
    void End(int result);
    void DestroyWindow() override { End(0); }

protected:
    bool filter(uint32_t message, WPARAM wParam, LPARAM lParam) override;
};
