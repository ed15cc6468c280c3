#include "standin/camera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/media/jpeg.h"
#include "protocol/wire/robot_protocol.h"

namespace standin {
namespace {

constexpr double kFocal = 380; // pixels
constexpr double kEye = 200;   // millimetres above the floor
constexpr double kTile = 200;
constexpr int kCardNumber = 12;

struct Colour {
    int r, g, b;
};

struct View {
    double x, y;   // in the picture, pixels
    double radius; // pixels
    bool visible;
};

struct Canvas {
    std::vector<uint8_t> pixels = std::vector<uint8_t>(kPictureWidth * kPictureHeight * 3);

    void set(int x, int y, Colour colour) {
        if (x < 0 || y < 0 || x >= kPictureWidth || y >= kPictureHeight)
            return;
        uint8_t* to = &pixels[size_t(y * kPictureWidth + x) * 3];
        to[0] = uint8_t(colour.r), to[1] = uint8_t(colour.g), to[2] = uint8_t(colour.b);
    }
    void ellipse(double x, double y, double rx, double ry, Colour colour) {
        for (int dy = int(-ry); dy <= ry; ++dy) {
            const int half = int(rx * std::sqrt(std::max(0.0, 1 - dy * dy / (ry * ry + 0.01))));
            for (int dx = -half; dx <= half; ++dx)
                set(int(x) + dx, int(y) + dy, colour);
        }
    }
    void box(double x, double y, double halfWidth, double halfHeight, Colour colour) {
        for (int dy = int(-halfHeight); dy <= halfHeight; ++dy)
            for (int dx = int(-halfWidth); dx <= halfWidth; ++dx)
                set(int(x) + dx, int(y) + dy, colour);
    }
};

void drawRoom(Canvas& canvas, const Sight& sight) {
    const double yaw = sight.place.heading + sight.pan;
    const double cosYaw = std::cos(yaw), sinYaw = std::sin(yaw);
    const double cosTilt = std::cos(sight.tilt), sinTilt = std::sin(sight.tilt);
    for (int row = 0; row < kPictureHeight; ++row) {
        const double up = (kPictureHeight / 2.0 - row) / kFocal;
        const double ahead = cosTilt - up * sinTilt, rise = sinTilt + up * cosTilt;
        for (int column = 0; column < kPictureWidth; ++column) {
            const double left = (kPictureWidth / 2.0 - column) / kFocal;
            if (rise >= -0.02) { // the wall
                const int shade = std::clamp(int(190 + rise * 80), 150, 240);
                canvas.set(column, row, {shade, shade, shade - 25});
                continue;
            }
            const double reach = kEye / -rise;
            const double x = sight.place.x + reach * (ahead * cosYaw - left * sinYaw);
            const double y = sight.place.y + reach * (ahead * sinYaw + left * cosYaw);
            const bool dark = (int64_t(std::floor(x / kTile)) + int64_t(std::floor(y / kTile))) & 1;
            canvas.set(column, row, dark ? Colour{120, 90, 60} : Colour{175, 140, 100});
        }
    }
}

View viewOf(const Thing& thing, const Sight& sight) {
    const double dx = thing.x - sight.place.x, dy = thing.y - sight.place.y;
    const double yaw = sight.place.heading + sight.pan;
    const double flat = dx * std::cos(yaw) + dy * std::sin(yaw);
    const double left = -dx * std::sin(yaw) + dy * std::cos(yaw);
    const double up = thing.height - kEye;
    const double depth = flat * std::cos(sight.tilt) + up * std::sin(sight.tilt);
    const double rise = up * std::cos(sight.tilt) - flat * std::sin(sight.tilt);
    if (depth < 50)
        return {0, 0, 0, false};
    const View view{kPictureWidth / 2.0 - left / depth * kFocal,
                    kPictureHeight / 2.0 - rise / depth * kFocal, thing.size / depth * kFocal,
                    true};
    const bool inside = view.x > 0 && view.x < kPictureWidth && view.y > 0 &&
                        view.y < kPictureHeight && view.radius >= 2;
    return {view.x, view.y, std::min(view.radius, 300.0), inside};
}

bool cardBit(int column, int row) {
    return (column * 7 + row * 13 + column * row) % 3 == 0;
}

void drawThing(Canvas& canvas, const Thing& thing, const View& view) {
    const double x = view.x, y = view.y, r = view.radius;
    switch (thing.kind) {
    case Thing::Ball:
        canvas.ellipse(x, y, r, r, {230, 60, 140});
        canvas.ellipse(x - r / 3, y - r / 3, r / 4, r / 4, {255, 170, 210});
        break;
    case Thing::Bone:
        canvas.box(x, y, r, r / 4, {235, 90, 130});
        for (const double end : {-r, r})
            for (const double side : {-r / 4, r / 4})
                canvas.ellipse(x + end, y + side, r / 3, r / 3, {250, 250, 250});
        break;
    case Thing::Face:
        canvas.ellipse(x, y, r * 0.8, r, {235, 190, 160});
        for (const double eye : {-r / 3, r / 3})
            canvas.ellipse(x + eye, y - r / 5, r / 9, r / 9, {40, 30, 30});
        canvas.box(x, y + r / 2, r / 3, r / 20, {170, 60, 60});
        break;
    case Thing::Card:
        canvas.box(x, y, r, r, {250, 250, 250});
        for (int row = 0; row < 5; ++row)
            for (int column = 0; column < 5; ++column)
                if (cardBit(column, row))
                    canvas.box(x + (column - 2) * r * 0.35, y + (row - 2) * r * 0.35, r * 0.17,
                               r * 0.17, {20, 20, 20});
        break;
    case Thing::Station:
        canvas.box(x, y, r, r / 2, {90, 100, 130});
        canvas.box(x, y, r / 5, r / 2, {240, 220, 80});
        break;
    }
}

std::vector<uint8_t> draw(const Sight& sight, int quality) {
    Canvas canvas;
    drawRoom(canvas, sight);
    std::vector<Thing> farFirst = things();
    const auto distance = [&](const Thing& thing) {
        return std::hypot(thing.x - sight.place.x, thing.y - sight.place.y);
    };
    std::ranges::sort(farFirst, std::greater{}, distance);
    for (const Thing& thing : farFirst)
        if (const View view = viewOf(thing, sight); view.visible)
            drawThing(canvas, thing, view);
    return platform::encodeJpeg(canvas.pixels, kPictureWidth, kPictureHeight, quality);
}

// --- what the recognition reports ---------------------------------------------------------------

enum EntryType : uint8_t { Mark = 1, Pair = 2, Target = 3, Pattern = 4 };
constexpr uint8_t kFullPicture = 3; // coordinates count in pixels of the whole picture

void putHead(ByteWriter& out, uint32_t stamp, uint32_t value, EntryType type, uint8_t subtype) {
    constexpr uint8_t length[] = {0, 4, 8, 16, 68};
    out.u32(stamp).u32(value).put(uint8_t(type)).put(length[type]).put(kFullPicture).put(subtype);
}

void putPoint(ByteWriter& out, double x, double y) {
    out.u16(uint16_t(int16_t(x))).u16(uint16_t(int16_t(y)));
}

int putThing(ByteWriter& out, const Thing& thing, const View& view, uint32_t stamp) {
    const double x = view.x, y = view.y, r = view.radius;
    switch (thing.kind) {
    case Thing::Ball:
    case Thing::Bone:
        putHead(out, stamp, 0, Mark, thing.kind == Thing::Ball ? 0x30 : 0x32);
        putPoint(out, x, y);
        return 1;
    case Thing::Face:
        putHead(out, stamp, 1, Pair, 0x10);
        putPoint(out, x - r, y - r);
        putPoint(out, x + r, y + r);
        return 1;
    case Thing::Card: {
        putHead(out, stamp, kCardNumber << 16, Target, 0x46);
        putPoint(out, x - r, y - r);
        putPoint(out, x + r, y - r);
        putPoint(out, x + r, y + r);
        putPoint(out, x - r, y + r);
        putHead(out, stamp, 0, Pattern, 0x20); // the card once more, 26 x 20 bits
        uint8_t bits[68] = {};
        for (int i = 0; i < 26 * 20; ++i)
            if (cardBit(i % 26 * 5 / 26, i / 26 / 4))
                bits[i / 8] |= uint8_t(0x80 >> i % 8);
        out.bytes(bits);
        return 2;
    }
    case Thing::Station:
        break;
    }
    return 0;
}

} // namespace

const std::vector<Thing>& things() {
    static const std::vector<Thing> all = {{Thing::Ball, 700, 80, 50, 50},
                                           {Thing::Bone, 800, -190, 25, 70},
                                           {Thing::Face, 1500, 320, 420, 130},
                                           {Thing::Card, 1100, -90, 160, 70},
                                           {Thing::Station, -900, 600, 60, 200}};
    return all;
}

std::vector<uint8_t> takePhoto(const Sight& sight, int quality) {
    return draw(sight, quality);
}

std::vector<uint8_t> takeFrame(const Sight& sight, uint32_t stamp) {
    std::vector<uint8_t> frame = draw(sight, 75);
    constexpr uint8_t kTablesMarker[] = {0xFF, 0xC4};
    const auto tables =
        std::search(frame.begin(), frame.end(), std::begin(kTablesMarker), std::end(kTablesMarker));
    const size_t at = size_t(tables - frame.begin());
    if (at + kHuffmanTablesSize > frame.size() || at > 0xFFFF)
        return {};

    ByteWriter entries;
    int count = 0;
    for (const Thing& thing : things())
        if (const View view = viewOf(thing, sight); view.visible)
            count += putThing(entries, thing, view, stamp);
    ByteWriter hidden;
    hidden.bytes(Bytes(frame).first(kPictureStartSize));
    hidden.tag("REJP").u32(stamp).put(kFullPicture).put(uint8_t(0)).u16(uint32_t(count));
    hidden.bytes(entries.data());
    if (hidden.data().size() > kHuffmanTablesSize)
        return {};
    std::fill_n(frame.begin() + ptrdiff_t(at), kHuffmanTablesSize, 0);
    std::ranges::copy(hidden.data(), frame.begin() + ptrdiff_t(at));

    ByteWriter start;
    start.put('K').put('J').u16(0).u16(uint32_t(at)).u16(0);
    std::ranges::copy(start.data(), frame.begin());
    return frame;
}

} // namespace standin
