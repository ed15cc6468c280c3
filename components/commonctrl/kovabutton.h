#pragma once
// The image button that `KovaCommonCtrl` hands out. For the thread of the parent window alone.
// Texts are UTF-8; a flag counts as set when its low byte is 1.

#include "platform/core/component.h"
#include "platform/core/types.h"

namespace platform {
class ResourceModule;
}

constexpr IID IID_IKovaButtonCtrl1 = {
    0xB547D22D, 0xB4AB, 0x460B, {0x85, 0x84, 0xEB, 0x40, 0x86, 0x2E, 0x0D, 0xF0}};

class IKovaButtonCtrl1 : public IUnknown {
public:
    /// A sheet of eight rows (`ui/skin/imagebutton.h`). With `toggle` it has a second column, which
    /// a disabled button shows; with `region` the first cell gives the window its shape. After a
    /// failure the button keeps the pictures that it had.
    virtual bool LoadResourceImage(const platform::ResourceModule* module, int toggle,
                                   const char* type, const char* name, int region) = 0;
    virtual bool LoadFileImage(int toggle, const char* path, int region) = 0;
    /// As large as a cell. `type` is an `ImageButtonKind`; that of the first call stays. False when
    /// the window exists.
    virtual bool Create(HWND parent, int type, const char* toolTip, int x, int y,
                        int controlId) = 0;
    /// On the screen; zeros without a window.
    virtual void GetRect(int* left, int* top, int* right, int* bottom) = 0;
    virtual bool Move(int x, int y) = 0;
    virtual void Enable(int enable) = 0;
    virtual bool GetCheck() = 0;
    /// A change is told to the parent as a click is.
    virtual void SetCheck(int check) = 0;
    /// The window alone: pictures and type stay for the next `Create`.
    virtual void Destroy() = 0;

protected:
    ~IKovaButtonCtrl1() = default;
};

/// With one reference; null when there is no memory.
extern "C" IKovaButtonCtrl1* CreateKovaButton();
