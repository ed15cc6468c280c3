#pragma once

#include "ui/skin/widget.h"

namespace XYCONTROLWND1 {

/// x and y go from -1 to 1, to the right and up.
class INTERFACECTRL {
public:
    virtual void OnPadDrag(int controlId, double x, double y) = 0;
    virtual void OnPadDragEnd(int controlId, double x, double y) = 0;
    virtual void OnPadDragBegin(int controlId, double x, double y) = 0;
    /// A double click has put the knob back into the middle.
    virtual void OnPadCenter(int controlId, double x, double y) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// A pad with a knob that moves in two directions.
class XS_XYCONTROLWND : public ui::Widget {
public:
    XS_XYCONTROLWND();

    /// Lines in the two colours, across and down, meet at the knob. `margins` count from each side.
    void RegisterClass(HINSTANCE instance, INTERFACECTRL* owner, COLORREF horizontal,
                       COLORREF vertical, const RECT& margins);
    /// State: 0 normal, 1 pointer over it, 2 dragged, 3 disabled.
    void SetBaseImage(int state, IMAGEREF image) { setImage(bases_, state, image); }
    void SetKnobImage(int state, IMAGEREF image) { setImage(knobs_, state, image); }
    using ui::Widget::Create;
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);

    void GetPosition(double* x, double* y) const;
    /// False, and no change, while the user drags or when both changes are below their minimum.
    bool SetPosition(double x, double y, double minimumX, double minimumY, bool redraw);

private:
    void setImage(ui::Image (&images)[4], int state, IMAGEREF image);
    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override;
    void pressed(POINT point) override;
    void dragged(POINT point) override;
    void released(bool inside) override;
    void center();
    RECT area() const; ///< where the knob's centre may be

    INTERFACECTRL* owner_ = nullptr;
    COLORREF horizontal_ = 0, vertical_ = 0;
    RECT margins_;
    ui::Image bases_[4], knobs_[4];
    double x_ = 0, y_ = 0;
};

} // namespace XYCONTROLWND1
