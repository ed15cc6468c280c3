#include "control/camera_data.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "components/picctrl/jpegctrlmanager1.h"
#include "control/kovacore.h"
#include "platform/files/byte_reader.h"
#include "protocol/link/camera_picture.h"
#include "protocol/link/link_settings.h"

namespace {

constexpr int kOldestStamp = 2000; ///< how far something recognised may lie from the picture

enum BlockType : uint8_t { Mark = 1, MarkPair, Target, Pattern };

/// Of the picture in which it was recognised.
SIZE pictureSize(uint8_t kind) {
    return kind == 1 ? SIZE{102, 79} : kind == 2 ? SIZE{204, 159} : SIZE{412, 318};
}

} // namespace

struct CameraData::Block {
    uint32_t value;
    uint8_t type, sizeKind, subtype;
    ByteReader data;

    /// The next point of the data, as parts of the picture's size.
    void point(double* x, double* y) {
        const SIZE size = pictureSize(sizeKind);
        *x = double(data.i16()) / size.cx;
        *y = double(data.i16()) / size.cy;
    }
};

void CameraData::Refresh(KOVACORE1::KOVACORE& core, int jpegSize) {
    constexpr int kMost = int(lumex::sizeOf(lumex::SlotBlock::Image));
    if (jpegSize > 0 && jpegSize <= kMost) {
        nextJpeg_.resize(size_t(jpegSize));
        if (core.ImageGetData(nextJpeg_.data(), jpegSize) &&
            DecodeJpegBuffer(nextJpeg_.data(), jpegSize, &nextPixels_, &size_,
                             lumex::kLongestPictureSide)) {
            std::swap(jpeg_, nextJpeg_);
            std::swap(pixels_, nextPixels_);
        }
    }
    refreshRecognition(core);
}

void CameraData::refreshRecognition(KOVACORE1::KOVACORE& core) {
    std::ranges::fill(pattern_, 0);
    marks_.clear();
    target_.valid = markPair_.valid = 0;

    int32_t stamp = 0;
    int value = 0, count = 0, size = 0;
    if (!core.ImageGetInfo(&stamp, &value, &count, &size) || size <= 0)
        return;
    std::vector<uint8_t> list(static_cast<size_t>(size));
    BlockInfo info{};
    if (!core.ImageGetRecogData(&info, list.data(), size))
        return;
    ByteReader in(list);
    for (int i = 0; i < count; ++i) {
        const int32_t blockStamp = in.i32();
        Block block{};
        block.value = in.u32();
        block.type = in.u8();
        const uint8_t length = in.u8();
        block.sizeKind = in.u8();
        block.subtype = in.u8();
        block.data = ByteReader(in.bytes(length));
        if (!in.ok())
            return;
        if (std::abs(int64_t(blockStamp) - stamp) <= kOldestStamp)
            take(block, {info.width, info.height});
    }
}

void CameraData::take(Block block, SIZE patternSize) {
    if (block.type == Mark && block.subtype >= 0x30 && block.subtype <= 0x32) {
        constexpr int kStates[] = {1, 2, 0};
        MarkEntry mark{};
        block.point(&mark.x, &mark.y);
        mark.state = kStates[block.subtype - 0x30];
        if (block.data.ok())
            marks_.push_back(mark);
    } else if (block.type == MarkPair && block.subtype == 0x10) {
        DetectedMark pair{block.value != 0, 1, {}, {}};
        for (int i = 0; i < 2; ++i)
            block.point(&pair.x[i], &pair.y[i]);
        if (block.data.ok())
            markPair_ = pair;
    } else if (block.type == Target && block.subtype >= 0x40 && block.subtype <= 0x46) {
        takeTarget(block);
    } else if (block.type == Pattern && block.subtype == 0x20) {
        takePattern(block, patternSize);
    }
}

void CameraData::takeTarget(Block block) {
    DetectedTarget target;
    target.valid = 1;
    target.kind = block.subtype - 0x40 + 2;
    target.value = int(block.value >> 16);
    if (block.subtype == 0x46) { // two kinds in one number
        constexpr int kFirstOfSecond = 255;
        target.kind = target.value >= kFirstOfSecond;
        if (target.kind == 1)
            target.value -= kFirstOfSecond + 1;
    }
    for (int i = 0; i < 4; ++i)
        block.point(&target.x[i], &target.y[i]);
    if (block.data.ok())
        target_ = target;
}

/// A bit for each point, the highest of a byte first.
void CameraData::takePattern(Block block, SIZE size) {
    const auto bits = block.data.bytes(block.data.left());
    if (size.cx <= 0 || size.cy <= 0 || int64_t(size.cx) * size.cy > int64_t(bits.size()) * 8)
        return;
    patternSize_ = size;
    pattern_.resize(size_t(size.cx) * size_t(size.cy));
    for (size_t i = 0; i < pattern_.size(); ++i)
        pattern_[i] = char(bits[i / 8] >> (7 - i % 8) & 1);
}
