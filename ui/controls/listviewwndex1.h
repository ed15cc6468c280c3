#pragma once

#include "ui/controls/listviewwnd1.h"

namespace LISTVIEWWNDEX1 {

/// A list that draws its rows itself: it marks the one that plays, and where a drop would go. Its
/// parent passes WM_DRAWITEM on to `DrawItem`.
class XS_PLAY_LISTVIEWWND : public XS_LISTVIEWWND_listviewwnd1 {
public:
    bool CreateWnd(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                   const WndParent& parent, int controlId);
    /// False when the item belongs to another control.
    bool DrawItem(WPARAM wParam, const DRAWITEMSTRUCT* item);

    void SetPlayingColors(COLORREF background, COLORREF text);
    void SetInsertMarkColor(COLORREF color) { insertColor_ = color; }
    void SetPlayingIndex(int row); ///< -1 for none
    void SetInsertMark(int row);   ///< before this row; -1 for none

    /// During a drag: one row up or down when the pointer is near the edge.
    void AutoScroll();
    /// The row as it is drawn, to be dragged along; empty for a bad row.
    platform::Raster CreateRowBitmap(int row);

private:
    void redrawAround(int row);

    COLORREF playingBackground_ = RGB(214, 236, 239), playingText_ = RGB(12, 74, 84);
    COLORREF insertColor_ = RGB(20, 112, 128);
    int playing_ = -1, insertMark_ = -1;
};

} // namespace LISTVIEWWNDEX1
