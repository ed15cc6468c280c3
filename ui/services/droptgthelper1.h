#pragma once
// Windows as targets of drops, data that is dragged, and the clipboard.

#include "base/wstring.h"
#include "platform/window/transfer.h"
#include "ui/core/wndbase2.h"

namespace COMDATAOBJECT1 {
/// Bytes by the name of their format, text, files.
using DATA_OBJECT = platform::TransferData;
} // namespace COMDATAOBJECT1

namespace COM_DROPTGTHELPER1 {

/// The derived window says what a drop would do and what it does. Positions are on the screen. The
/// picture of what is dragged follows the pointer by itself.
class DROPTGTHELPER : private platform::DropTarget {
public:
    /// Takes the place of an earlier registration.
    void Register(const WndParent& window) { registerWindow(window.handle()); }
    void Revoke() { revoke(); }

protected:
    virtual int OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x,
                            int y, uint32_t* effect) = 0;
    virtual int OnDragOver(uint32_t keyState, int x, int y, uint32_t* effect) = 0;
    virtual int OnDragLeave() = 0;
    virtual int OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x, int y,
                       uint32_t* effect) = 0;

private:
    void dragEnter(const platform::TransferData& data, uint32_t keys, POINT at,
                   uint32_t* effect) override {
        OnDragEnter(data, keys, at.x, at.y, effect);
    }
    void dragOver(uint32_t keys, POINT at, uint32_t* effect) override {
        OnDragOver(keys, at.x, at.y, effect);
    }
    void dragLeave() override { OnDragLeave(); }
    void drop(const platform::TransferData& data, uint32_t keys, POINT at,
              uint32_t* effect) override {
        OnDrop(data, keys, at.x, at.y, effect);
    }
};

} // namespace COM_DROPTGTHELPER1

/// False when the clipboard holds no text; `text` may be null.
inline bool ReadClipboardText(const WndParent&, WSTRING* text) {
    const auto found = platform::clipboardText();
    if (found && text)
        *text = *found;
    return found.has_value();
}
