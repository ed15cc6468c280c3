#pragma once
// Labels, buttons, list boxes, combo boxes, edit boxes.

#include "base/wstring.h"
#include "ui/controls/control.h"
#include "ui/skin/widget.h"

class XS_STATICWND_staticwnd1 : public ui::Control {
public:
    void RegisterClass(HINSTANCE instance) {
        RegisterOnControl(instance, u"StaticWnd1", WC_STATIC);
    }
};

/// Also group boxes. A click is code 0.
class XS_BUTTONWND_buttonwnd1 : public ui::Control {
public:
    void RegisterClass(HINSTANCE instance) {
        RegisterOnControl(instance, u"ButtonWnd1", WC_BUTTON);
    }
};

/// A text in colours of its own.
class XS_COLORSTATICWND_staticwnd1 : public ui::Widget {
public:
    void RegisterClass(HINSTANCE instance);
    using ui::Widget::Create;
    /// The style may hold SS_CENTER or SS_RIGHT.
    bool Create(uint32_t exStyle, uint32_t style, const char16_t* text, int x, int y, int width,
                int height, const WndParent& parent, int controlId);
    void SetTextForm(const TEXTCOLOR_graphobj1& form);
    void SetText(const char16_t* text);

private:
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override {
        return {.role = Role::Text, .text = std::u16string(text_.view())};
    }

    WSTRING text_;
    TEXTCOLOR_graphobj1 form_;
};

class XS_LISTWND_listwnd1 : public ui::Control {
public:
    void Register(HINSTANCE instance) { RegisterOnControl(instance, u"ListWnd1", WC_LISTBOX); }
    void AddString(const char16_t* text) { sendText(LB_ADDSTRING, 0, text); }
    void ResetContent() { send(LB_RESETCONTENT); }
    int GetCurSel() const { return IsCreated() ? static_cast<int>(send(LB_GETCURSEL)) : -1; }
};

class XS_COMBOWND_combownd1 : public ui::Control {
public:
    void RegisterClass(HINSTANCE instance) {
        RegisterOnControl(instance, u"ComboWnd_combownd1", WC_COMBOBOX);
    }
    void AddString(const char16_t* text) { sendText(CB_ADDSTRING, 0, text); }
    void SetCurSel(int index) { send(CB_SETCURSEL, index); }
    int GetCurSel() const { return IsCreated() ? static_cast<int>(send(CB_GETCURSEL)) : -1; }
};

namespace COMBOWND2 {

/// A combo box with a picture before each entry. Not sorted.
class XS_COMBOWND : public ui::Control {
public:
    void Register(HINSTANCE instance, int iconCount = 0);
    /// Returns the picture's index.
    int AddIcon(const platform::ResourceModule* module, const char16_t* name) {
        return icons_.add(module, name);
    }
    void AddItem(const char16_t* text, int image, int selectedImage);
    void SetCurSel(int index) { send(CB_SETCURSEL, index); }
    int GetCurSel() const { return IsCreated() ? static_cast<int>(send(CB_GETCURSEL)) : -1; }
    int GetCount() const { return static_cast<int>(send(CB_GETCOUNT)); }

    XS_COMBOWND() { AddCallback(WM_CREATE, &XS_COMBOWND::onCreate); }

private:
    void onCreate() { send(CBEM_SETIMAGELIST, 0, icons_.handle()); }

    ui::IconList icons_;
};

} // namespace COMBOWND2

/// Codes beside those of the control.
enum : int { kEditEnter = 101, kEditFocus = 102 };

/// An edit box. With ES_MULTILINE line breaks are LF outside and CR LF inside.
class XS_EDITWND_editwnd1 : public ui::Control {
public:
    XS_EDITWND_editwnd1();

    void Register(HINSTANCE instance) { RegisterOnControl(instance, u"EditWnd1", WC_EDIT); }
    using ui::Control::Create;
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                const WndParent& parent, int controlId);
    WSTRING GetText() const;
    void SetText(const char16_t* text);
    int GetTextLength() const { return static_cast<int>(send(WM_GETTEXTLENGTH)); }
    void SetLimitText(int units) { send(EM_LIMITTEXT, units); }

private:
    void onKeyDown();
    void onFocus() { NotifyParent(kEditFocus); }

    bool isMultiline_ = false;
};
