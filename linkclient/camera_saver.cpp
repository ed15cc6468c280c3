#include "linkclient/camera_saver.h"

#include <cstring>
#include <fstream>
#include <vector>

#include "platform/media/jpeg.h"
#include "protocol/link/camera_picture.h"

void CameraSaver::arm(const std::string& path) {
    path_ = path;
    armed_ = true;
}

void CameraSaver::onPicture(std::span<const uint8_t> jpeg) {
    if (!armed_)
        return;
    if (!path_.empty()) {
        const std::string bitmap = bitmapOf(jpeg);
        if (bitmap.empty())
            return;
        std::ofstream(path_, std::ios::binary | std::ios::trunc) << bitmap;
    }
    armed_ = false;
}

std::string bitmapOf(std::span<const uint8_t> jpeg) {
    constexpr uint32_t kHeadSize = 54, kInfoSize = 40;
    const auto info = platform::readJpegInfo(jpeg);
    if (!info || !lumex::isPictureSize(info->width, info->height))
        return {};
    const size_t width = size_t(info->width), height = size_t(info->height);
    std::vector<uint8_t> pixels(width * height * 3);
    if (!platform::decodeJpeg(jpeg, pixels))
        return {};

    const size_t row = (width * 3 + 3) / 4 * 4;
    std::string file(kHeadSize + row * height, '\0');
    const auto put = [&file](size_t at, uint32_t value, size_t size = 4) {
        memcpy(&file[at], &value, size);
    };
    file[0] = 'B';
    file[1] = 'M';
    put(2, uint32_t(file.size()));
    put(10, kHeadSize);
    put(14, kInfoSize);
    put(18, uint32_t(width));
    put(22, uint32_t(height));
    put(26, 1, 2);  // planes
    put(28, 24, 2); // bits a pixel
    for (size_t y = 0; y < height; ++y) {
        const uint8_t* from = &pixels[(height - 1 - y) * width * 3];
        char* to = &file[kHeadSize + y * row];
        for (size_t x = 0; x < width * 3; x += 3) {
            to[x] = char(from[x + 2]);
            to[x + 1] = char(from[x + 1]);
            to[x + 2] = char(from[x]);
        }
    }
    return file;
}
