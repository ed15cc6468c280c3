#pragma once

#include "base/array.h"

#include <string_view>

namespace RSSPLAYER1 {

/// Cuts a long text into pieces that a voice can take, where a reader would pause: after a
/// sentence, else after a clause, else between words.
class TEXT_SPLITTER {
public:
    /// In units. A separator that begins within the limit may reach two units beyond it.
    static constexpr size_t kPieceLimit = 255;

    /// Replaces the pieces; joined, they are the text again. An empty text has none.
    void Split(const WSTRING& text);
    int GetCount() const { return int(pieces_.size()); }
    const WSTRING& GetPiece(int index) const { return pieces_[size_t(index)]; }

    /// The first piece of a text.
    static std::u16string_view SplitOnce(std::u16string_view text, size_t limit = kPieceLimit);

private:
    STRINGLIST pieces_;
};

} // namespace RSSPLAYER1
