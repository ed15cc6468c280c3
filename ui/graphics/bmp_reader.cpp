#include "platform/files/byte_reader.h"
#include "ui/graphics/image_store.h"
#include "ui/graphics/picture_reader.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>

namespace ui {
namespace {

constexpr size_t kFileHeader = 14;
constexpr uint32_t kCoreHeader = 12, kInfoHeader = 40;
constexpr uint32_t kPlain = 0, kBitFields = 3;

struct Header {
    uint32_t pixelOffset = 0, headerSize = 0;
    int64_t width = 0, height = 0;
    bool fromTop = false;
    int bits = 0;
    uint32_t compression = kPlain, colors = 0;
    std::array<uint32_t, 4> masks{}; ///< red, green, blue, alpha
};

Header readHeader(ByteReader& in) {
    Header header;
    if (in.text(2) != "BM")
        return {};
    in.skip(8);
    header.pixelOffset = in.u32();
    header.headerSize = in.u32();
    if (header.headerSize == kCoreHeader) {
        header.width = in.u16();
        header.height = in.u16();
        in.skip(2);
        header.bits = in.u16();
        return header;
    }
    if (header.headerSize < kInfoHeader)
        return {};
    header.width = in.i32();
    const int64_t height = in.i32();
    header.height = std::abs(height);
    header.fromTop = height < 0;
    in.skip(2);
    header.bits = in.u16();
    header.compression = in.u32();
    in.skip(12);
    header.colors = in.u32();
    in.skip(4);
    if (header.compression == kBitFields)
        for (int i = 0; i < (header.headerSize >= 56 ? 4 : 3); ++i)
            header.masks[i] = in.u32();
    return header;
}

// Value of a bit field, stretched to a byte.
uint8_t field(uint32_t value, uint32_t mask) {
    if (mask == 0)
        return 0;
    const int shift = std::countr_zero(mask);
    const uint64_t top = mask >> shift;
    return static_cast<uint8_t>((uint64_t((value & mask) >> shift) * 255 + top / 2) / top);
}

std::vector<std::array<uint8_t, 4>> readPalette(ByteReader& in, const Header& header) {
    const size_t entry = header.headerSize == kCoreHeader ? 3 : 4;
    size_t count = size_t(1) << header.bits;
    if (header.colors != 0 && header.colors < count)
        count = header.colors;
    // An index beyond the palette is black.
    std::vector<std::array<uint8_t, 4>> palette(size_t(1) << header.bits, {0, 0, 0, 255});
    in.seek(kFileHeader + header.headerSize);
    for (size_t i = 0; i < count; ++i) {
        const auto color = in.bytes(entry);
        if (color.empty())
            break;
        palette[i] = {color[2], color[1], color[0], 255};
    }
    return palette;
}

} // namespace

std::optional<Pixels> readBmp(std::span<const uint8_t> file) {
    ByteReader in(file);
    Header header = readHeader(in);
    const int bits = header.bits;
    const bool direct = bits == 16 || bits == 24 || bits == 32;
    if (!in.ok() || !isImageSize(header.width, header.height) ||
        !(direct || bits == 1 || bits == 2 || bits == 4 || bits == 8) ||
        !(header.compression == kPlain ||
          (header.compression == kBitFields && (bits == 16 || bits == 32))))
        return {};
    const size_t stride = (size_t(header.width) * bits + 31) / 32 * 4;
    // Compared before room is made: a small file cannot claim a large picture.
    if (!in.seek(header.pixelOffset) || in.left() / stride < size_t(header.height))
        return {};
    const auto rows = in.bytes(stride * header.height);

    if (header.compression == kPlain && bits == 16)
        header.masks = {0x7C00, 0x03E0, 0x001F, 0};
    if (header.compression == kPlain && bits == 32)
        header.masks = {0xFF0000, 0xFF00, 0xFF, 0xFF000000};
    const auto palette = direct ? decltype(readPalette(in, header))() : readPalette(in, header);

    const int width = static_cast<int>(header.width), height = static_cast<int>(header.height);
    Pixels result{{width, height}, std::vector<uint8_t>(size_t(width) * height * 4)};
    bool anyAlpha = false;
    uint8_t* out = result.rgba.data();
    for (int y = 0; y < height; ++y) {
        const uint8_t* row = rows.data() + stride * (header.fromTop ? y : height - 1 - y);
        for (int x = 0; x < width; ++x, out += 4) {
            if (!direct) {
                const int bit = x * bits;
                const int index = row[bit / 8] >> (8 - bits - bit % 8) & ((1 << bits) - 1);
                std::copy_n(palette[index].data(), 4, out);
                continue;
            }
            const uint8_t* pixel = row + x * (bits / 8);
            if (bits == 24) {
                out[0] = pixel[2], out[1] = pixel[1], out[2] = pixel[0], out[3] = 255;
                continue;
            }
            uint32_t value = pixel[0] | pixel[1] << 8;
            if (bits == 32)
                value |= uint32_t(pixel[2]) << 16 | uint32_t(pixel[3]) << 24;
            for (int i = 0; i < 4; ++i)
                out[i] = field(value, header.masks[i]);
            anyAlpha |= out[3] != 0;
        }
    }
    // Many writers leave the fourth byte empty: such a picture has no alpha.
    if ((bits == 16 || bits == 32) && !anyAlpha)
        for (size_t i = 3; i < result.rgba.size(); i += 4)
            result.rgba[i] = 255;
    return result;
}

} // namespace ui
