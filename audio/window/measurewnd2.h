#pragma once

#include "base/transmachine.h"
#include "base/wstring.h"
#include "ui/core/wndctrl1.h"
#include "ui/graphics/graphobj1.h"

#include <vector>

/// A ruler. Derived classes say how its values are written. Its user can press, drag and release on
/// it, which its owner hears through slots.
class XS_MEASUREWND_measurewnd2 : public XS_WNDCTRL_wndctrl1 {
public:
    /// For `AddCallback`. A tick comes every 60 ms while the user drags beyond an end: the owner
    /// then scrolls.
    enum Slot : uint32_t { kPress = kSlotOwn, kDrag, kRelease, kScrollTick };

    XS_MEASUREWND_measurewnd2();

    void Register(HINSTANCE instance, bool isVertical, int multiplier);
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, int width, int height,
                const WndParent& parent, int controlId);
    void SetTickLength(int pixels) { tickLength_ = pixels; }
    /// A distance for ticks; the finest first.
    void AddUnit(int64_t value) { units_.push_back(value); }

    /// The value at the start, and the pixels of one value over the multiplier.
    void SetOrigin(double origin, bool redraw);
    void SetScale(double scale, bool redraw);
    void Repaint();
    int64_t ValueToPixel(int64_t value) const;
    int64_t PixelToValue(int pixel) const;

    /// Not before 0. While the user holds the scale, the picked value moves along.
    void ScrollBy(int pixels);
    /// What lies under the pointer since the last press.
    int64_t GetPickedValue() const { return picked_; }
    void SetPickedValue(int64_t value);
    int64_t GetPickedOffset(int pixel) const { return ValueToPixel(picked_) - pixel; }
    bool IsPickedInside(int startMargin, int endMargin) const;
    /// -1, or 0 towards the start and 1 towards the end.
    int GetAutoScrollDirection() const { return direction_; }

protected:
    virtual double ConvertValue(double value) const { return value; }
    virtual double ConvertLabelValue(double value) const { return value; }
    virtual WSTRING FormatLabel(double value) const;

private:
    enum State { Idle, Pressed, StateCount };
    enum Event { ButtonDown, PointerMove, ButtonUp };

    void onPaint();
    void onDown() { machine_.PostEvent(ButtonDown); }
    void onMove() { machine_.PostEvent(PointerMove); }
    void onUp() { machine_.PostEvent(ButtonUp); }
    void onTimer() { CallSlot(kScrollTick); }

    void press();
    void drag();
    void release();
    void pick(int position);
    void scrollTowards(int direction);
    int position() const;

    double pixelsPerValue() const { return multiplier_ * scale_; }
    int length() const;
    void draw(HDC context);
    void drawTicks(HDC context, int64_t first, int64_t last, int64_t unit, int extent,
                   bool withLabels);

    TRANS_MACHINE<XS_MEASUREWND_measurewnd2> machine_;
    std::vector<int64_t> units_;
    bool isVertical_ = false;
    int multiplier_ = 1, tickLength_ = 5, direction_ = -1;
    double origin_ = 0, scale_ = 1;
    int64_t picked_ = 0;
    FONTOBJ_fontsys1 font_{11};
};
