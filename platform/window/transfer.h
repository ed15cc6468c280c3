#pragma once
// Clipboard, drag and drop.

#include "platform/core/messages.h"
#include "platform/window/drawing/raster.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

constexpr uint32_t DROPEFFECT_NONE = 0, DROPEFFECT_COPY = 1, DROPEFFECT_MOVE = 2,
                   DROPEFFECT_LINK = 4;

namespace platform {

/// Empty when the clipboard holds no text.
std::optional<std::u16string> clipboardText();
void setClipboardText(const std::u16string& text);

/// What is dragged.
struct TransferData {
    std::map<std::string, std::vector<uint8_t>> formats; ///< private formats by name
    std::optional<std::u16string> text;                  ///< none beside files
    std::vector<std::u16string> files;

    const std::vector<uint8_t>* find(const std::string& format) const {
        const auto found = formats.find(format);
        return found == formats.end() ? nullptr : &found->second;
    }
};

/// A window as target of drops. Files pass it by where a window above it has WS_EX_ACCEPTFILES.
/// `effect` comes in as what the source allows and goes out as what a
/// drop would do. Positions are on the screen; the key state is made of MK_.
class DropTarget {
public:
    virtual ~DropTarget();

    /// Takes the place of an earlier target of the window.
    bool registerWindow(HWND window);
    void revoke();

    virtual void dragEnter(const TransferData& data, uint32_t keys, POINT at, uint32_t* effect) = 0;
    virtual void dragOver(uint32_t keys, POINT at, uint32_t* effect) = 0;
    virtual void dragLeave() = 0;
    virtual void drop(const TransferData& data, uint32_t keys, POINT at, uint32_t* effect) = 0;

private:
    HWND window_ = 0;
};

/// Runs a drag that began in the window until the button is let go (drop) or Escape is pressed.
/// Timers and messages go on.
void dragDrop(HWND source, const TransferData& data, uint32_t allowed,
              const Raster* picture = nullptr, POINT hotSpot = {});

} // namespace platform
