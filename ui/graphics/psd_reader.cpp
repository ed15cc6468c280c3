#include "platform/files/byte_reader.h"
#include "ui/graphics/image_store.h"
#include "ui/graphics/picture_reader.h"

#include <algorithm>

namespace ui {
namespace {

constexpr int kGray = 1, kIndexed = 2, kRgb = 3;
constexpr int kRaw = 0, kRunLengths = 1;

// Numbers of this format have their high byte first.
uint16_t u16(ByteReader& in) {
    return __builtin_bswap16(in.u16());
}
uint32_t u32(ByteReader& in) {
    return __builtin_bswap32(in.u32());
}

/// One row: a count n of 0 to 127 copies n + 1 bytes, -1 to -127 repeats one byte 1 - n times.
bool unpackRow(std::span<const uint8_t> packed, uint8_t* out, size_t width) {
    size_t in = 0, done = 0;
    while (done < width) {
        if (in >= packed.size())
            return false;
        const int count = static_cast<int8_t>(packed[in++]);
        if (count == -128)
            continue;
        const size_t run = count >= 0 ? count + 1 : 1 - count;
        const size_t used = count >= 0 ? run : 1;
        if (run > width - done || used > packed.size() - in)
            return false;
        if (count >= 0)
            std::copy_n(&packed[in], run, out + done);
        else
            std::fill_n(out + done, run, packed[in]);
        in += used;
        done += run;
    }
    return true;
}

/// The first `rows` of all rows of the merged picture, whose planes lie one behind the other.
std::vector<uint8_t> readPlanes(ByteReader& in, size_t allRows, size_t rows, size_t rowBytes) {
    const int compression = u16(in);
    if (compression == kRaw) {
        if (in.left() / rowBytes < rows)
            return {};
        const auto all = in.bytes(rows * rowBytes);
        return {all.begin(), all.end()};
    }
    // Two packed bytes give 128 at most, so a small file cannot claim a large picture.
    if (compression != kRunLengths || in.left() / 2 < allRows || in.left() < rows * rowBytes / 64)
        return {};
    std::vector<uint16_t> lengths(allRows);
    for (uint16_t& length : lengths)
        length = u16(in);
    std::vector<uint8_t> planes(rows * rowBytes);
    for (size_t row = 0; row < rows; ++row)
        if (!unpackRow(in.bytes(lengths[row]), &planes[row * rowBytes], rowBytes))
            return {};
    return planes;
}

} // namespace

std::optional<Pixels> readPsd(std::span<const uint8_t> file) {
    ByteReader in(file);
    if (in.tag() != "8BPS" || u16(in) != 1)
        return {};
    in.skip(6);
    const size_t channels = u16(in);
    const int64_t height = u32(in), width = u32(in);
    const int depth = u16(in), mode = u16(in);
    const auto palette = in.bytes(u32(in));
    in.skip(u32(in)); // notes on the picture
    in.skip(u32(in)); // layers
    const size_t colors = mode == kRgb ? 3 : 1;
    if (!in.ok() || !isImageSize(width, height) || (depth != 8 && depth != 16) ||
        (mode != kGray && mode != kIndexed && mode != kRgb) || channels < colors || channels > 56 ||
        (mode == kIndexed && (palette.size() < 768 || depth != 8)))
        return {};

    const size_t used = std::min(channels, colors + 1), count = size_t(width) * height;
    const size_t bytes = depth / 8;
    const auto planes = readPlanes(in, channels * height, used * height, width * bytes);
    if (planes.empty())
        return {};

    Pixels result{{static_cast<int>(width), static_cast<int>(height)},
                  std::vector<uint8_t>(count * 4)};
    const auto sample = [&](size_t plane, size_t i) { // of 16 bits the high byte
        return planes[(plane * count + i) * bytes];
    };
    for (size_t i = 0; i < count; ++i) {
        uint8_t* out = &result.rgba[i * 4];
        for (size_t c = 0; c < 3; ++c)
            out[c] = mode == kIndexed ? palette[c * 256 + sample(0, i)]
                                      : sample(mode == kRgb ? c : 0, i);
        out[3] = used > colors ? sample(colors, i) : 255;
    }
    return result;
}

std::optional<Pixels> readPicture(std::span<const uint8_t> file) {
    if (auto picture = readPsd(file))
        return picture;
    return readBmp(file);
}

} // namespace ui
