#include "linkclient/camera_screen.h"

#include <utility>

#include "linkclient/display.h"
#include "platform/media/jpeg.h"
#include "protocol/link/camera_picture.h"

void CameraScreen::attach(HWND frame, HWND paint) {
    frame_ = frame;
    paint_ = paint;
}

void CameraScreen::tick() {
    rate_ = std::exchange(counted_, 0);
}

void CameraScreen::onPicture(std::span<const uint8_t> jpeg) {
    if (!isAttached())
        return;
    ++counted_; // also one that cannot be decoded
    const auto info = platform::readJpegInfo(jpeg);
    if (!info || !lumex::isPictureSize(info->width, info->height))
        return;
    pixels_.resize(size_t(info->width) * size_t(info->height) * 3);
    if (platform::decodeJpeg(jpeg, pixels_))
        lumexDisplay().drawPicture(frame_, paint_, pixels_, info->width, info->height);
}
