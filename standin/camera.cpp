#include "standin/camera.h"

#include <algorithm>

#include "platform/files/byte_writer.h"
#include "platform/media/jpeg.h"
#include "protocol/wire/robot_protocol.h"
#include "standin/scenery.h"

namespace standin {
namespace {

constexpr int kQuality = 80;

Point middleOf(const Thing& thing) {
    return {thing.place.x, thing.place.y, thing.height};
}

/// The entries that tell what was recognised in one picture.
class Recognition {
public:
    Recognition(const Shot& shot, uint32_t stamp)
        : shot_(shot), lens_(shot.sight, sizeOf(shot.size)), stamp_(stamp) {}

    void addThings();
    void addPink(Bytes pixels);
    ByteWriter block() const;

private:
    enum EntryType : uint8_t { Mark = 1, Pair = 2, Target = 3, Pattern = 4 };
    enum Subtype : uint8_t { FaceFrame = 0x10, Pink = 0x20, Ball = 0x30, Bone = 0x31, Card = 0x46 };
    struct Corner {
        int right, down; ///< radii from the middle
    };
    void begin(EntryType type, Subtype subtype, uint32_t value);
    void add(Thing::Kind kind, EntryType type, Subtype subtype, uint32_t value,
             std::initializer_list<Corner> corners);

    const Shot& shot_;
    Lens lens_;
    uint32_t stamp_;
    ByteWriter entries_;
    uint32_t count_ = 0;
};

void Recognition::begin(EntryType type, Subtype subtype, uint32_t value) {
    constexpr uint8_t kLength[] = {0, 4, 8, 16, 68};
    entries_.u32(stamp_).u32(value).put(type).put(kLength[type]).put(shot_.size).put(subtype);
    ++count_;
}

void Recognition::add(Thing::Kind kind, EntryType type, Subtype subtype, uint32_t value,
                      std::initializer_list<Corner> corners) {
    const Thing& thing = shot_.room.things[kind];
    if (!isInView(shot_.sight, thing))
        return;
    const Point middle = lens_.pixelOf(lens_.before(middleOf(thing)));
    const double radius = thing.radius * middle.z;
    begin(type, subtype, value);
    for (const Corner& corner : corners)
        entries_.put(int16_t(std::lround(middle.x + corner.right * radius)))
            .put(int16_t(std::lround(middle.y + corner.down * radius)));
}

void Recognition::addThings() {
    add(Thing::Ball, Mark, Ball, 0, {{0, 0}});
    add(Thing::Bone, Mark, Bone, 0, {{0, 0}});
    add(Thing::Face, Pair, FaceFrame, !shot_.isSteady, {{-1, -1}, {1, 1}});
    if (shot_.cardSlot)
        add(Thing::Card, Target, Card, uint32_t(*shot_.cardSlot) << 16,
            {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}});
}

/// A bit for each cell of a grid: whether two of nine points in it are pink.
void Recognition::addPink(Bytes pixels) {
    constexpr int kColumns = 26, kRows = 20, kPoints = 3;
    const auto [width, height] = lens_.size;
    uint8_t bits[68] = {};
    bool any = false;
    for (int cell = 0; cell < kColumns * kRows; ++cell) {
        int pink = 0;
        for (int point = 0; point < kPoints * kPoints; ++point) {
            const int x =
                int((cell % kColumns + (point % kPoints + 0.5) / kPoints) * width / kColumns);
            const int y =
                int((cell / kColumns + (point / kPoints + 0.5) / kPoints) * height / kRows);
            const uint8_t* rgb = &pixels[size_t(y * width + x) * 3];
            pink += rgb[0] > rgb[1] + 80 && rgb[2] > rgb[1] + 25;
        }
        if (pink >= 2) {
            bits[cell / 8] |= uint8_t(0x80 >> cell % 8);
            any = true;
        }
    }
    if (!any)
        return;
    begin(Pattern, Pink, 0);
    entries_.bytes(bits);
}

ByteWriter Recognition::block() const {
    ByteWriter out;
    out.tag("REJP").u32(stamp_).put(shot_.size).put(uint8_t(0)).u16(count_).bytes(entries_.data());
    return out;
}

std::vector<uint8_t> paint(Canvas& canvas, const Sight& sight, const Room& room, PictureSize size) {
    canvas.begin(sight, size);
    paintRoom(canvas, room);
    return canvas.picture();
}

} // namespace

PictureSize sizeOf(SizeCode code) {
    return code == SmallPicture    ? PictureSize{102, 79}
           : code == MediumPicture ? PictureSize{204, 159}
                                   : kFullSize;
}

bool isInView(const Sight& sight, const Thing& thing) {
    const Lens lens(sight, kFullSize);
    const Point before = lens.before(middleOf(thing));
    if (!thing.isThere || before.x < thing.radius)
        return false;
    const Point pixel = lens.pixelOf(before);
    return pixel.x > 0 && pixel.x < kPictureWidth && pixel.y > 0 && pixel.y < kPictureHeight &&
           isOpenView(sight.place, thing.place, thing.height);
}

std::vector<uint8_t> takePhoto(const Sight& sight, const Room& room, PictureSize size) {
    Canvas canvas;
    return platform::encodeJpeg(paint(canvas, sight, room, size), size.width, size.height,
                                kQuality);
}

std::vector<uint8_t> Camera::takeFrame(const Shot& shot, uint32_t stamp) {
    if (jpeg_.empty() || shot.sight != last_.sight || shot.room != last_.room ||
        shot.size != last_.size) {
        const PictureSize size = sizeOf(shot.size);
        pixels_ = paint(canvas_, shot.sight, shot.room, size);
        jpeg_ = platform::encodeJpeg(pixels_, size.width, size.height, kQuality);
        last_ = shot;
    }
    std::vector<uint8_t> frame = jpeg_;
    constexpr uint8_t kTablesMarker[] = {0xFF, 0xC4};
    const auto tables = std::ranges::search(frame, kTablesMarker).begin();
    const size_t at = size_t(tables - frame.begin());

    Recognition recognition(shot, stamp);
    recognition.addThings();
    recognition.addPink(pixels_);
    if (at + kHuffmanTablesSize > frame.size() || at > 0xFFFF)
        return {};
    ByteWriter hidden;
    hidden.bytes(Bytes(frame).first(kPictureStartSize)).bytes(recognition.block().data());
    std::fill_n(tables, kHuffmanTablesSize, 0);
    std::ranges::copy(hidden.data(), tables);

    ByteWriter start;
    start.put('K').put('J').u16(0).u16(uint32_t(at)).u16(0);
    std::ranges::copy(start.data(), frame.begin());
    return frame;
}

} // namespace standin
