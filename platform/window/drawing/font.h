#pragma once
// Fonts by description. The real font is made at first use and shared by all who ask for the same.

#include "platform/core/types.h"

#include <cstdint>
#include <string>
#include <string_view>

class QFont;

namespace platform {

/// What a font is asked for by. An empty face, or one that is not installed, means the default
/// face, which has Latin and Japanese letters.
struct FontSpec {
    std::u16string face;
    int height = 12; ///< of the character cell, in logical pixels
    bool bold = false;
    bool italic = false;
    bool underline = false;

    bool operator==(const FontSpec&) const = default;
};

/// Lives until the program ends, so that a handle to it can travel in messages (WM_SETFONT).
/// May be used on any thread.
class Font {
public:
    static const Font& get(const FontSpec& spec);
    static bool isInstalled(std::u16string_view face);

    const FontSpec& spec() const { return spec_; }
    int height() const { return spec_.height; }
    /// From the top of the cell to the line on which letters stand.
    int ascent() const;
    /// From one line of a text to the next.
    int lineStep() const { return spec_.height + (spec_.height + 2) / 4; }
    int width(std::u16string_view text) const;
    bool hasGlyph(char32_t letter) const;

    /// A copy for the calling thread.
    QFont qfont() const;

private:
    explicit Font(const FontSpec& spec) : spec_(spec) {}
    Font(const Font&) = delete;

    FontSpec spec_;
};

} // namespace platform
