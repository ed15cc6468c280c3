#pragma once

#include "ui/core/wndbase2.h"

#include <string>

/// A window on a class of its own, or on a standard control.
class XS_WNDCTRL_wndctrl1 : public XS_WNDBASE_wndbase2 {
public:
    ~XS_WNDCTRL_wndctrl1() override;

    /// A name registers once in a program, whichever module asks first; what an object is given
    /// otherwise stays in the object.
    void RegisterClass(HINSTANCE instance, const char16_t* className, uint32_t style = 0,
                       uint32_t icon = 0, uint32_t cursor = IDC_ARROW,
                       const char16_t* menuName = nullptr, HBRUSH background = 0,
                       bool doubleClicks = false, bool dropShadow = false);

    /// WM_CREATE, then WM_SIZE, run inside the call. False when the window exists or cannot be.
    bool Create(uint32_t exStyle, const char16_t* title, uint32_t style, int x, int y, int width,
                int height, const WndParent& parent, intptr_t menu, int controlId);
    /// Without title and menu.
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                const WndParent& parent, int controlId) {
        return Create(exStyle, u"", style, x, y, width, height, parent, 0, controlId);
    }
    bool CreateWithParentHwnd(uint32_t exStyle, const char16_t* title, uint32_t style, int x, int y,
                              int width, int height, HWND parent, intptr_t menu, int controlId) {
        return Create(exStyle, title, style, x, y, width, height, parent, menu, controlId);
    }
    /// The WM_DESTROY handlers of the parent run before its children go.
    void DestroyWindow() override;

    /// Whether kSlotAllMessages hears anything.
    void EnableAllMessagesSlot(bool enable) { allMessages_ = enable; }

    // These need a display and stand in the library `ui`.

    /// To the program's ini file.
    void SavePlacement(const char16_t* section) const;
    void RestorePlacement(const char16_t* section, uint8_t hidden, int defaultShow, int left,
                          int top, int right, int bottom);
    /// Into the part of the desktop that no panel covers; keeps the size.
    void FitToWorkArea();

protected:
    /// The class stands on a standard control: that works first, then the handlers run.
    void RegisterOnControl(HINSTANCE instance, const char16_t* className, const char16_t* control);

private:
    static LRESULT windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

    std::u16string className_;
    HINSTANCE module_ = nullptr;
    WNDPROC control_ = nullptr; ///< of the standard control below, if any
    bool destroying_ = false;
};
