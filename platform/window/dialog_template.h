#pragma once

#include "platform/core/types.h"

#include <QString>
#include <QStringList>

#include <optional>
#include <vector>

namespace platform {

/// A dialog as the form editor stores it, turned into window classes and styles.
struct DialogTemplate {
    struct Item {
        std::u16string windowClass;
        std::u16string text;
        uint32_t style = 0, exStyle = 0;
        RECT place;
        int id = -1;
        int limit = 0;       ///< of a text box, 0 for the usual one
        QStringList entries; ///< of a combo box
        std::optional<std::pair<int, int>> range;
    };

    std::u16string name, title;
    uint32_t style = 0, exStyle = 0;
    SIZE size;
    std::vector<Item> items;

    /// From the resource "dialog" of that name; empty when it is missing or damaged.
    static std::optional<DialogTemplate> load(HINSTANCE module, const char16_t* name);
    static std::optional<DialogTemplate> parse(const QByteArray& form);
};

} // namespace platform
