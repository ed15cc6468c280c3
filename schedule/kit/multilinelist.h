#pragma once

#include "schedule/kit/controlbase.h"

/// A list view whose rows are two lines high, with a picture in front. It draws and measures them
/// itself; its parent hands WM_DRAWITEM and WM_MEASUREITEM back to it.
class CQZMultiLineList : public CQZControlBase {
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void prepare(CREATESTRUCT& creation);
    COLORREF* color(int index);
    int columnCount() { return int(byDefault(LVM_GETCOLUMNCOUNT, 0, 0)); }
    int columnWidth(int column) { return int(byDefault(LVM_GETCOLUMNWIDTH, WPARAM(column), 0)); }
    int rowHeight() const;
    void layOut();
    void trackPointer(POINT point);
    void setHotRow(int row);
    void drawRow(const DRAWITEMSTRUCT& row);
    void drawCells(platform::DeviceContext& context, int row, RECT rest);

    COLORREF selectionColor_ = RGB(0x33, 0x33, 0xCC), hotColor_ = RGB(0xFF, 0xC0, 0x00);
    int hotRow_ = -1;
};
