#pragma once

#include "player/album/movie_folder.h"
#include "ui/graphics/graphtext1.h"

/// One film in the album's list.
struct MovieRow {
    static constexpr int kHeight = 100, kPictureWidth = 120, kTextWidth = 290;

    /// Start, end, type, mode and size.
    std::vector<WSTRING> GetLines() const;
    /// The cells lie side by side in `row`; `split` is where the second begins.
    void Draw(HDC target, const RECT& row, int split, bool isSelected, bool hasFocus) const;

    MovieFile file;
    std::optional<MOVIE_INFO> info;
    std::optional<ui::Image> thumbnail; ///< none while it waits, empty when it cannot be read
    int attempts = 0;                   ///< to read it
    int key = 0;                        ///< with which it is read
};
