#include "components/picctrl/jpegctrl.h"

#include "platform/media/jpeg.h"

#include <algorithm>
#include <new>

namespace {

std::span<const uint8_t> bytesAt(const void* data, int length) {
    return {static_cast<const uint8_t*>(data), data && length > 0 ? size_t(length) : 0};
}

size_t pixelBytes(int width, int height) {
    return size_t(width) * size_t(height) * 3;
}

class JPEGCTRL final : public JPEGCTRL1::JpegCtrl {
public:
    bool GetSize(const void* jpeg, int length, int* width, int* height) override {
        const auto info = platform::readJpegInfo(bytesAt(jpeg, length));
        if (!info)
            return false;
        if (width)
            *width = info->width;
        if (height)
            *height = info->height;
        return true;
    }

    bool Decode(const void* jpeg, int length, void* pixels, int width, int height) override {
        const auto bytes = bytesAt(jpeg, length);
        const auto info = platform::readJpegInfo(bytes);
        if (!info || info->channels != 3 || info->width != width || info->height != height)
            return false;
        return pixels && platform::decodeJpeg(
                             bytes, {static_cast<uint8_t*>(pixels), pixelBytes(width, height)});
    }

    bool Encode(const void* pixels, int width, int height, void* jpeg, int capacity, int* size,
                int quality) override {
        if (!pixels || !jpeg || width < 1 || height < 1)
            return false;
        const auto result =
            platform::encodeJpeg({static_cast<const uint8_t*>(pixels), pixelBytes(width, height)},
                                 width, height, quality);
        if (result.empty() || capacity < 0 || result.size() > size_t(capacity))
            return false;
        std::ranges::copy(result, static_cast<uint8_t*>(jpeg));
        if (size)
            *size = int(result.size());
        return true;
    }
};

} // namespace

JPEGCTRL1::JpegCtrl* CreateInstance() {
    return new (std::nothrow) JPEGCTRL;
}

void DeleteInstance(JPEGCTRL1::JpegCtrl* instance) {
    delete dynamic_cast<JPEGCTRL*>(instance); // leaves a codec of other makers alone
}
