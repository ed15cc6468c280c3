#pragma once

#include "ui/skin/widget.h"

/// Codes to the parent: this pane has another rectangle now.
enum : int { kDividerFirstPane = 100, kDividerSecondPane = 101 };

/// Two panes and a bar between them that the user moves. Windows in the panes are children of the
/// divider, and rectangles are in its client coordinates.
class XS_DIVIDEWND_dividewnd2 : public ui::Widget {
public:
    /// `position` is that of the bar's first edge.
    void Register(HINSTANCE instance, bool sideBySide, int position, COLORREF barColor,
                  int barWidth);
    /// The bar keeps these distances from the edges.
    void SetLimits(int first, int second);

    int GetPosition() const { return position_; }
    void SetPosition(int position);
    void GetPaneRects(RECT* first, RECT* second) const;

    XS_DIVIDEWND_dividewnd2();

private:
    void paint(XS_VIDEO_video3& surface) override;
    void pressed(POINT point) override;
    void dragged(POINT point) override;
    void onCreate();
    void place();
    void report();
    int length() const;

    bool isSideBySide_ = true;
    int wanted_ = 0; ///< kept while the window is too small for it
    int position_ = 0, barWidth_ = 4, grip_ = 0;
    int firstLimit_ = 0, secondLimit_ = 0;
    COLORREF barColor_ = 0;
    RECT reported_[2];
};
