#pragma once

#include "platform/window/menus.h"
#include "ui/core/wndbase2.h"

/// A pop-up menu. An index counts items and separators in the order added.
class POPUPMENU {
public:
    /// `parent` is an item, which becomes a submenu, or -1.
    int AddItem(int parent, const char16_t* text, int command, bool enabled = true) {
        return menu_.addItem(parent, text, command, enabled);
    }
    int AddSeparator(int parent = -1) { return menu_.addSeparator(parent); }
    void SetItemEnabled(int index, bool enabled) { menu_.setEnabled(index, enabled); }

    /// The choice arrives at the window as WM_COMMAND with code 0.
    void Track(const WndParent& window, int x, int y, bool screenCoordinates);

private:
    platform::Menu menu_;
};
