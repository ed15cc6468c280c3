#include "player/album/imagereadctrl.h"

#include "components/picctrl/imagefile.h"

#include <algorithm>
#include <vector>

namespace IMAGEREADCTRL1 {

/// Each pixel is the mean of all that it stands for: picking some of them would shimmer.
ui::Image IMAGEDATA::Read(const char16_t* path) const {
    constexpr int kChannels = 4;
    const ui::Image picture = ui::Image::adopt(LoadImageFile(path));
    const SIZE from = picture.size();
    if (from.cx <= box_.cx && from.cy <= box_.cy)
        return picture;
    const SIZE to = from.cx * box_.cy > from.cy * box_.cx
                        ? SIZE{box_.cx, std::max(1, from.cy * box_.cx / from.cx)}
                        : SIZE{std::max(1, from.cx * box_.cy / from.cy), box_.cy};

    const uint8_t* source = GetImageBits(picture.ref());
    std::vector<uint8_t> pixels;
    for (int y = 0; y < to.cy; ++y) {
        const int top = y * from.cy / to.cy, bottom = (y + 1) * from.cy / to.cy;
        for (int x = 0; x < to.cx; ++x) {
            const int left = x * from.cx / to.cx, right = (x + 1) * from.cx / to.cx;
            int64_t sums[kChannels] = {};
            for (int row = top; row < bottom; ++row)
                for (int i = left * kChannels; i < right * kChannels; ++i)
                    sums[i % kChannels] += source[size_t(row) * size_t(from.cx) * kChannels + i];
            for (const int64_t sum : sums)
                pixels.push_back(uint8_t(sum / ((bottom - top) * (right - left))));
        }
    }
    return ui::Image::adopt(CreateImageFromPixels(&to, pixels.data()));
}

} // namespace IMAGEREADCTRL1
