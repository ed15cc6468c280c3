#pragma once

#include "ui/window/wnddlg1.h"

/// In a box with the information sign.
void showNotice(const WndParent& owner, const char16_t* text);

/// What the dialogs of the library share. Cancel ends them with 0.
class MediaDialog : public XS_WNDDIALOG_wnddlg1 {
public:
    /// True when it was ended with OK.
    bool DoModal(const WndParent& parent);

protected:
    /// A control that the dialog makes itself, in dialog units.
    struct Place {
        int x, y, width, height;
    };

    explicit MediaDialog(const char16_t* templateName);

    virtual void onInit() {}
    virtual void onOk() { accept(); }
    virtual void onCancel() { End(0); }
    void accept() { End(1); }

    /// Makes the window there. In the order of the Tab key it follows the control `afterId`, or
    /// comes first when that is 0.
    template <class Window>
    void createAt(Window& window, uint32_t exStyle, uint32_t style, Place place, int id,
                  int afterId) {
        const RECT rect = pixelsOf(place);
        window.Create(exStyle, WS_CHILD | WS_VISIBLE | WS_TABSTOP | style, rect.left, rect.top,
                      rect.width(), rect.height(), this, id);
        putAfter(id, afterId);
    }
    /// The box gets the focus, and typing replaces the text.
    void offerText(int id, const char16_t* text);
    bool hasText(int id) const { return !GetItemText(id).IsEmpty(); }
    /// As much of the box's text as fits, in bytes of the old code page.
    WSTRING textWithin(int id, size_t bytes) const;
    /// False, after the message, when the box is empty.
    bool requireText(int id, int messageId);

private:
    static RECT pixelsOf(Place place);
    void putAfter(int id, int afterId);

    const char16_t* templateName_;
};
