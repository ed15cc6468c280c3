#include "videowriter/marker.h"

#include "platform/core/clock.h"
#include "platform/text/datetime.h"
#include "platform/window/application.h"
#include "platform/window/drawing/device_context.h"

#include <algorithm>

namespace {

constexpr uint32_t kNoOutline = 0xFFFFFFFF;
constexpr int kOutline = 1;

platform::FontSpec fontOf(const LOGFONTW& font) {
    std::u16string face(font.lfFaceName, std::size(font.lfFaceName));
    face.resize(std::min(face.find(u'\0'), face.size()));
    return {.face = face,
            .height = font.lfHeight,
            .bold = font.lfWeight >= 700,
            .italic = font.lfItalic != 0,
            .underline = font.lfUnderline != 0};
}

} // namespace

Marker::Marker(const QZVW_PARAMS& params) : params_(params) {
    platform::ensureApplication(); // letters are drawn on another thread later
}

void Marker::setActive(bool isActive) {
    const std::scoped_lock lock(mutex_);
    isActive_ = isActive;
    shownSecond_ = 0;
}

void Marker::makeText(const char16_t* suffix) {
    const platform::CalendarTime now = platform::localNow();
    const std::u16string text = formatTime(platform::DatePicture::Short, now) + u' ' +
                                formatTime(platform::DatePicture::Time, now) + u' ' + suffix;
    const platform::Font& font = platform::Font::get(fontOf(params_.marker.logfont));
    text_ = platform::Raster(font.width(text) + 2 * kOutline, font.height() + 2 * kOutline,
                             platform::Raster::Kind::Alpha);
    platform::DeviceContext& context = text_.context();
    if (params_.marker.backcolor != kNoOutline)
        for (const int y : {0, 2 * kOutline})
            for (const int x : {0, 2 * kOutline})
                context.drawText(x, y, text, font, params_.marker.backcolor);
    context.drawText(kOutline, kOutline, text, font, params_.marker.forecolor);
}

void Marker::draw(std::span<uint8_t> picture) {
    const std::scoped_lock lock(mutex_);
    const uint64_t second =
        platform::toLocal(platform::clock().fileTime()) / platform::kFileTimeSecond;
    if (second != shownSecond_) {
        makeText(isActive_ ? u"" : u">>");
        shownSecond_ = second;
    }
    const SIZE size = params_.video.outersize;
    const int row = (size.cx * 3 + 3) & ~3;
    const int left = params_.marker.position.x - kOutline;
    const int top = params_.marker.position.y - kOutline;
    for (int y = std::max(top, 0); y < std::min(top + text_.height(), size.cy); ++y) {
        const uint32_t* from = text_.row(y - top);
        uint8_t* to = picture.data() + ptrdiff_t(row) * (size.cy - 1 - y);
        for (int x = std::max(left, 0); x < std::min(left + text_.width(), size.cx); ++x) {
            const uint32_t pixel = from[x - left], rest = 255 - (pixel >> 24);
            for (int i = 0; i < 3 && rest < 255; ++i)
                to[3 * x + i] = uint8_t((pixel >> 8 * i & 0xFF) + to[3 * x + i] * rest / 255);
        }
    }
}
