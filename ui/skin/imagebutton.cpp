#include "ui/skin/imagebutton.h"

#include <algorithm>

namespace ui {
namespace {

constexpr int kFadeTimer = 1;

} // namespace

ImageButton::ImageButton() {
    AddCallback(WM_CREATE, &ImageButton::applyShape);
    AddCallback(WM_TIMER, &ImageButton::onTimer);
}

bool ImageButton::Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                         int controlId) {
    shown_ = faded_ = {};
    return createSized(columns_[0][0].size(), exStyle, style, x, y, parent, controlId);
}

void ImageButton::setColumnCount(int count) {
    columns_.resize(std::max(count, 1));
    column_ = std::min(column_, columnCount() - 1);
}

void ImageButton::setSheet(IMAGEREF sheet, bool useRegion) {
    const int count = columnCount();
    for (int column = 0; column < count; ++column)
        for (int state = 0; state < kStates; ++state)
            columns_[column][state] = cutCell(sheet, column, count, state, kStates);
    useRegion_ = useRegion;
    applyShape();
    refresh();
}

void ImageButton::setCell(int column, int state, const Image& image, bool useRegion) {
    if (column < 0 || column >= columnCount() || state < 0 || state >= kStates)
        return;
    columns_[column][state] = image;
    if (column == 0 && state == 0) {
        useRegion_ = useRegion;
        applyShape();
    }
    refresh();
}

void ImageButton::applyShape() {
    if (!IsCreated())
        return;
    const REGIONOBJ shape = useRegion_ ? columns_[0][0].shape() : REGIONOBJ();
    SetWindowRgn(GetHwnd(), shape.empty() ? nullptr : &shape);
}

void ImageButton::setFade(int intervalMs, int steps) {
    fadeMs_ = std::max(intervalMs, 1);
    fadeSteps_ = std::max(steps, 1);
}

void ImageButton::SetState(int column) {
    if (column < 0 || column >= columnCount() || column == column_)
        return;
    column_ = column;
    refresh();
}

bool ImageButton::changeCheck(bool check) {
    if (kind_ == ImageButtonKind::Push || check == isChecked_)
        return false;
    isChecked_ = check;
    refresh();
    return true;
}

const Image& ImageButton::picture() const {
    const bool isOff = row() == Disabled && disabledColumn_ >= 0 && disabledColumn_ < columnCount();
    return columns_[isOff ? disabledColumn_ : column_][row() + (isChecked_ ? 4 : 0)];
}

void ImageButton::paint(XS_VIDEO_video3& surface) {
    const Image& next = picture();
    if (next.ref() != shown_.ref()) {
        faded_ = std::exchange(shown_, next);
        fadeStep_ = faded_.empty() || !IsWindowVisible(GetHwnd()) ? fadeSteps_ : 1;
        if (fadeStep_ < fadeSteps_)
            SetTimer(GetHwnd(), kFadeTimer, fadeMs_);
    }
    if (fadeStep_ >= fadeSteps_) {
        faded_ = {};
        KillTimer(GetHwnd(), kFadeTimer);
        surface.DrawImage(shown_.ref(), 0, 0);
        return;
    }
    surface.DrawImage(faded_.ref(), 0, 0);
    surface.MixImage(shown_.ref(), double(fadeStep_) / fadeSteps_);
}

platform::Accessible ImageButton::describe() const {
    return {.role = kind_ == ImageButtonKind::Push ? Role::Button : Role::ToggleButton,
            .isChecked = isChecked_,
            .value = columnCount() > 1 ? std::optional<double>(column_) : std::nullopt,
            .most = columnCount() - 1.0};
}

void ImageButton::onTimer() {
    if (GetWParam() != kFadeTimer)
        return;
    ++fadeStep_;
    refresh();
}

void ImageButton::released(bool inside) {
    if (inside)
        clicked();
}

void ImageButton::clicked() {
    if (kind_ == ImageButtonKind::StaysDown && isChecked_)
        return;
    if (kind_ != ImageButtonKind::Push)
        changeCheck(!isChecked_);
    NotifyParent(kind_ == ImageButtonKind::Toggle && !isChecked_ ? kButtonUnchecked
                                                                 : kButtonChecked);
}

} // namespace ui

void XS_IMAGEBUTTON_imagebutton2::RegisterClass(HINSTANCE instance, ImageButtonKind kind) {
    setKind(kind);
    ui::ImageButton::RegisterClass(instance, u"ImageButton2");
}

void XS_IMAGEBUTTON_imagebutton2::SetCheck(bool check) {
    if (changeCheck(check))
        NotifyParent(check ? kButtonChecked : kButtonUnchecked);
}

void XS_IMAGEBUTTON_imagebutton3::Register(HINSTANCE instance, ImageButtonKind mode) {
    setKind(mode);
    RegisterClass(instance, u"ImageButton3");
}

namespace IMAGE3STATE_BUTTON1 {

void XS_IMAGEBUTTON::Register(HINSTANCE instance) {
    RegisterClass(instance, u"Image3StateButton1");
}

void XS_IMAGEBUTTON::clicked() {
    SetState((state() + 1) % columnCount());
    NotifyParent(kButtonChecked);
}

} // namespace IMAGE3STATE_BUTTON1
