#pragma once
// Buttons that are drawn from pictures. One behaviour under three names.
//
// A sheet has eight rows: normal, pointer over it, held down, disabled; then the same while
// checked. Its columns are looks that the program chooses between.

#include "ui/core/button_codes.h"
#include "ui/skin/widget.h"

#include <array>
#include <vector>

enum class ImageButtonKind {
    Push = 0,
    Toggle = 1,    ///< each click changes the check
    StaysDown = 2, ///< a click checks it, only the program releases it
};

namespace ui {

class ImageButton : public Widget {
public:
    static constexpr int kStates = 8;

    /// Which column is shown.
    void SetState(int column);

    using Widget::Create;
    /// The size is that of the first picture.
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);

protected:
    ImageButton();

    void setKind(ImageButtonKind kind) { kind_ = kind; }
    void setColumnCount(int count);
    int columnCount() const { return static_cast<int>(columns_.size()); }
    void setSheet(IMAGEREF sheet, bool useRegion);
    void setCell(int column, int state, const Image& image, bool useRegion);
    void setDisabledColumn(int column) { disabledColumn_ = column; }
    void setFade(int intervalMs, int steps);
    int state() const { return column_; }
    bool isChecked() const { return isChecked_; }
    /// False when nothing changes.
    bool changeCheck(bool check);
    virtual void clicked();

    void paint(XS_VIDEO_video3& surface) override;
    platform::Accessible describe() const override;
    void released(bool inside) override;

private:
    const Image& picture() const;
    void applyShape();
    void onTimer();

    ImageButtonKind kind_ = ImageButtonKind::Push;
    std::vector<std::array<Image, kStates>> columns_{1};
    int column_ = 0, disabledColumn_ = -1;
    bool isChecked_ = false;
    bool useRegion_ = false;

    // The old picture turns into the new one.
    int fadeMs_ = 30, fadeSteps_ = 1, fadeStep_ = 0;
    Image shown_, faded_;
};

} // namespace ui

/// Tells its parent also of a check that the program sets.
class XS_IMAGEBUTTON_imagebutton2 : public ui::ImageButton {
public:
    void RegisterClass(HINSTANCE instance, ImageButtonKind kind);
    void SetVariantCount(int count) { setColumnCount(count); }
    void SetImageSheet(IMAGEREF sheet, bool useRegion) { setSheet(sheet, useRegion); }
    void SetStateImage(int column, int state, IMAGEREF image, bool useRegion) {
        setCell(column, state, ui::Image(image), useRegion);
    }
    /// The column that a disabled button shows; -1 for its own.
    void SetDisabledVariant(int column) { setDisabledColumn(column); }
    void SetAnimation(int intervalMs, int steps) { setFade(intervalMs, steps); }
    void SetCheck(bool check);
    bool IsChecked() const { return isChecked(); }
};

class XS_IMAGEBUTTON_imagebutton3 : public ui::ImageButton {
public:
    void Register(HINSTANCE instance, ImageButtonKind mode);
    void SetStateCount(int count) { setColumnCount(count); }
    void SetStateImage(IMAGEREF sheet, bool useRegion) { setSheet(sheet, useRegion); }
    void SetDisabledState(int state) { setDisabledColumn(state); }
    /// The flags once named further pictures, which no sheet has.
    void SetFade(int intervalMs, int steps, bool = true, bool = true) {
        setFade(intervalMs, steps);
    }
    bool CreateWnd(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                   int controlId) {
        return Create(exStyle, style, x, y, parent, controlId);
    }
    void SetCheck(bool check) { changeCheck(check); }
    bool GetCheck() const { return isChecked(); }
};

namespace IMAGE3STATE_BUTTON1 {

/// Each click shows the next of its three columns.
class XS_IMAGEBUTTON : public ui::ImageButton {
public:
    XS_IMAGEBUTTON() { setColumnCount(3); }
    void Register(HINSTANCE instance);
    void SetImageSheet(IMAGEREF sheet, bool useRegion = false) { setSheet(sheet, useRegion); }
    void SetAnimation(int intervalMs, int steps) { setFade(intervalMs, steps); }
    int GetState() const { return state(); }

private:
    void clicked() override;
};

} // namespace IMAGE3STATE_BUTTON1
