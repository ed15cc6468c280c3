#include "player/camera/inforender.h"

#include "base/program.h"

namespace INFORENDER1 {

namespace {

using Skin = OverlaySkin;

constexpr int kTextStation = 300400, kTextPole = 300401, kTextRobot = 300403;
constexpr COLORREF kNoPicture = RGB(100, 100, 100), kPointer = RGB(254, 127, 0);
constexpr int kOpaque = 255, kObjectFadeIn = 80, kObjectPulse = 20;
constexpr int kLabelGap = 7; ///< below the caption
constexpr int kStraightAhead = 180;

/// By `MarkEntry::state`.
constexpr Skin::Picture kMarkers[] = {Skin::kPink, Skin::kBall, Skin::kBone};

WSTRING labelOf(const DetectedTarget& object) {
    const auto numbered = [](const char* text, int64_t number) {
        return WSTRING::ConstructFromAnsi((text + std::to_string(number)).c_str());
    };
    switch (object.kind) {
    case kTargetPattern:
        return numbered("Pattern ", object.value + int64_t(1));
    case kTargetFavorite:
        return numbered("Favorite thing ", object.value + int64_t(1));
    case kTargetStation:
        return GetMessageText(kTextStation);
    case kTargetPole:
        return GetMessageText(kTextPole);
    case kTargetCard:
        return numbered(" KOVA Card", object.value);
    case kTargetRobot:
        return GetMessageText(kTextRobot);
    }
    return {};
}

} // namespace

void INFORENDER::SetStyle(OverlayStyle style) {
    const std::scoped_lock lock(lock_);
    style_ = style;
    caption_.SetStyle(style);
}

void INFORENDER::SetCaptureMode() {
    const std::scoped_lock lock(lock_);
    isCapturing_ = true;
}

void INFORENDER::SetSize(int width, int height) {
    const std::scoped_lock lock(lock_);
    view_ = {width, height};
}

void INFORENDER::SetOption(bool on) {
    const std::scoped_lock lock(lock_);
    option_ = on;
}

bool INFORENDER::GetOption() const {
    const std::scoped_lock lock(lock_);
    return option_;
}

void INFORENDER::Reset() {
    const std::scoped_lock lock(lock_);
    frame_.Create(nullptr, 0, 0, 0);
    block_.reset();
    bitmapSize_ = {};
    bitmap_.clear();
    object_ = {};
    objectAlpha_ = objectStep_ = 0;
    face_.emplace(frame_, view_);
    caption_.Reset();
    sprites_.clear();
}

bool INFORENDER::hasFrame() const {
    SIZE size;
    frame_.GetSize(&size);
    return size != SIZE{};
}

// --- what comes in -----------------------------------------------------------------------------

void INFORENDER::SetFrame(const CameraFrame& frame) {
    const std::scoped_lock lock(lock_);
    block_ = frame.blocks.empty() ? std::nullopt : std::optional(frame.blocks.back());
    bitmapSize_ = frame.bitmapSize;
    bitmap_ = frame.bitmap;
    takeObject(frame.object);
    frame_.Create(nullptr, 0, frame.size.cx, frame.size.cy);
    frame_.BlendPixels(frame.pixels.data(), frame.size.cx, frame.size.cy, 0, 0, kOpaque);
    face_->SetRegion(frame.region);
}

/// What is lost fades out where it was last seen.
void INFORENDER::takeObject(const DetectedTarget& object) {
    const bool isShown = object.kind != kTargetUnshown1 && object.kind != kTargetUnshown2;
    if (isShown && object.valid) {
        if (!object_.valid)
            objectStep_ = kObjectFadeIn;
        object_ = object;
        return;
    }
    object_.valid = 0;
    objectStep_ = -kObjectPulse;
    if (isShown) {
        object_.kind = object.kind;
        object_.value = object.value;
    }
}

void INFORENDER::Show(const FRAME_NOTICE& notice) {
    switch (notice.kind) {
    case FRAME_NOTICE::kVoice:
        return ShowVoice(notice.value);
    case FRAME_NOTICE::kCliff:
        return ShowCliff();
    case FRAME_NOTICE::kCollision:
        return ShowCollision();
    case FRAME_NOTICE::kHoldBone:
        return ShowHoldBone();
    case FRAME_NOTICE::kReleaseBone:
        return ShowReleaseBone();
    case FRAME_NOTICE::kCaptionValue:
        return SetCaptionValue(notice.value);
    case FRAME_NOTICE::kCaptionKind:
        return SetCaptionKind(notice.value);
    case FRAME_NOTICE::kCaptionParam:
        return SetCaptionParam(notice.value);
    case FRAME_NOTICE::kCaptionReset:
        return ResetCaption();
    }
}

void INFORENDER::ResetCaption() {
    const std::scoped_lock lock(lock_);
    caption_.Reset();
}

void INFORENDER::SetCaptionValue(int value) {
    const std::scoped_lock lock(lock_);
    caption_.SetValue(value);
}

void INFORENDER::SetCaptionKind(int kind) {
    const std::scoped_lock lock(lock_);
    caption_.SetKind(kind);
}

void INFORENDER::SetCaptionParam(int param) {
    const std::scoped_lock lock(lock_);
    caption_.SetParam(param);
}

// --- icons -------------------------------------------------------------------------------------

/// By chance.
int INFORENDER::partOf(int length) {
    return length * random_.below(100) / 100;
}

void INFORENDER::launch(Skin::Picture which, Box from, Box to, int frames, int fading) {
    if (hasFrame())
        sprites_.push_back({picture(which), from, to, frames, fading});
}

/// Grows out of the edge from which the voice came.
void INFORENDER::ShowVoice(int degrees) {
    const std::scoped_lock lock(lock_);
    const auto [width, height] = sizeOf(Skin::kVoice);
    const int top = skin().label.GetHeight(), margin = (view_.cx - width) / 4;
    const int y = top + partOf(view_.cy / 2 - height - top);
    const bool fromRight = degrees < kStraightAhead;
    launch(Skin::kVoice, {fromRight ? view_.cx : 0, y, 0, 0},
           {fromRight ? margin : view_.cx - margin - width, y, width, height}, 25, 10);
}

/// Crosses the whole view.
void INFORENDER::ShowCliff() {
    const std::scoped_lock lock(lock_);
    const auto [width, height] = sizeOf(Skin::kCliff);
    const int y = partOf(view_.cy - height);
    launch(Skin::kCliff, {view_.cx, y, width, height}, {-width, y, width, height}, 50, 0);
}

/// Rises from the lower edge and shrinks.
void INFORENDER::ShowCollision() {
    const std::scoped_lock lock(lock_);
    const auto [width, height] = sizeOf(Skin::kCollision);
    launch(Skin::kCollision, {view_.cx / 2 + partOf(view_.cx / 2), view_.cy, width, height},
           {view_.cx / 4, view_.cy / 4, 0, 0}, 40, 6);
}

void INFORENDER::ShowHoldBone() {
    const std::scoped_lock lock(lock_);
    const auto [width, height] = sizeOf(Skin::kHoldBone);
    const int way = view_.cx / 4, x = partOf(view_.cx - width);
    const int top = partOf(view_.cy - way - height);
    launch(Skin::kHoldBone, {x, top + way, width, height}, {x, top, width, height}, 20, 12);
}

void INFORENDER::ShowReleaseBone() {
    const std::scoped_lock lock(lock_);
    const auto [width, height] = sizeOf(Skin::kReleaseBone);
    const int way = view_.cx / 4, x = partOf(view_.cx - width);
    const int top = partOf(view_.cy - way - height);
    launch(Skin::kReleaseBone, {x, top, width, height}, {x, top + way, width, height}, 20, 12);
}

// --- time --------------------------------------------------------------------------------------

void INFORENDER::Step() {
    const std::scoped_lock lock(lock_);
    face_->Step();
    caption_.Tick();
    stepObject();
    for (INFO_SPRITE& sprite : sprites_)
        ++sprite.frame;
    std::erase_if(sprites_, [](const INFO_SPRITE& sprite) { return sprite.frame > sprite.frames; });
}

void INFORENDER::stepObject() {
    objectAlpha_ = std::clamp(objectAlpha_ + objectStep_, 0, kOpaque);
    if (object_.valid && objectAlpha_ == kOpaque)
        objectStep_ = -kObjectPulse;
    else if (object_.valid && objectAlpha_ == 0)
        objectStep_ = kObjectPulse;
}

// --- drawing -----------------------------------------------------------------------------------

bool INFORENDER::Draw(XS_VIDEO_video3& surface) const {
    const std::scoped_lock lock(lock_);
    SIZE size;
    surface.GetSize(&size);
    if (hasFrame())
        frame_.StretchTo(surface, {0, 0, size.cx, size.cy});
    else
        surface.Clear(kNoPicture);
    if (!option_)
        return hasFrame();

    if (style_ != kStyleSmall)
        caption_.Draw(surface);
    drawBitmap(surface, size);
    drawCrosshair(surface, size);
    drawObject(surface, size);
    if (isCapturing_)
        face_->DrawStill(surface, picture(Skin::kFace));
    else
        face_->Draw(surface, picture(Skin::kFace));
    drawSprites(surface);
    return hasFrame();
}

void INFORENDER::drawBitmap(XS_VIDEO_video3& surface, SIZE size) const {
    const auto [columns, rows] = bitmapSize_;
    if (int64_t(columns) * rows > int64_t(bitmap_.size()))
        return;
    const IMAGEREF cell = picture(Skin::kBlock);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            if (bitmap_[size_t(row * columns + column)] == 1)
                surface.DrawImage(cell, size.cx * column / columns, size.cy * row / rows);
}

void INFORENDER::drawCrosshair(XS_VIDEO_video3& surface, SIZE size) const {
    if (!block_)
        return;
    const int x = int(PartToPixels(block_->x, size.cx)), y = int(PartToPixels(block_->y, size.cy));
    const int width = sizeOf(Skin::OBJ_V).cx, height = sizeOf(Skin::OBJ_H).cy;
    surface.StretchImage(picture(Skin::OBJ_V), x - width / 2, 0, width, size.cy);
    surface.StretchImage(picture(Skin::OBJ_H), 0, y - height / 2, size.cx, height);
    if (size_t(block_->state) < std::size(kMarkers))
        surface.DrawImage(picture(kMarkers[block_->state]), x, y, Anchor::Center);
}

void INFORENDER::drawObject(XS_VIDEO_video3& surface, SIZE size) const {
    const int alpha = !isCapturing_ ? objectAlpha_ : object_.valid ? kOpaque : 0;
    if (alpha == 0)
        return;
    constexpr int kCorners = 4;
    constexpr platform::PointF kTexture[kCorners] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    platform::PointF corners[kCorners], middle;
    for (int i = 0; i < kCorners; ++i) {
        corners[i] = {PartToPixels(object_.x[i], size.cx), PartToPixels(object_.y[i], size.cy)};
        middle.x += corners[i].x / kCorners;
        middle.y += corners[i].y / kCorners;
    }
    surface.DrawTexturedPolygon(picture(Skin::kVpr), corners, kTexture, kCorners, alpha);

    const WSTRING label = labelOf(object_);
    if (label.IsEmpty())
        return;
    const OutlinedForm& form = skin().label;
    const POINT top = {size.cx / 2, form.GetHeight() + kLabelGap};
    form.Draw(surface, top, label, TextAlign::Center);
    surface.DrawLine(top.x, top.y + form.GetHeight(), int(middle.x), int(middle.y),
                     PENOBJ(kPointer));
}

void INFORENDER::drawSprites(XS_VIDEO_video3& surface) const {
    for (const INFO_SPRITE& sprite : sprites_) {
        const auto now = [&](int Box::*part) {
            return sprite.from.*part +
                   sprite.frame * (sprite.to.*part - sprite.from.*part) / sprite.frames;
        };
        surface.BlendStretchImage(sprite.image, now(&Box::x), now(&Box::y), now(&Box::width),
                                  now(&Box::height), kOpaque - sprite.frame * sprite.fading);
    }
}

} // namespace INFORENDER1
