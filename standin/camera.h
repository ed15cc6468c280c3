#pragma once
// What the stand-in sees: a drawn room with a ball, a bone, a face and a pattern card, and what
// its recognition makes of them.

#include <cstdint>
#include <vector>

#include "standin/body.h"

namespace standin {

constexpr int kPictureWidth = 412;
constexpr int kPictureHeight = 318;

struct Sight {
    Place place;
    double pan = 0, tilt = 0;
};

/// Things in the room, for the reports of the surroundings.
struct Thing {
    enum Kind { Ball, Bone, Face, Card, Station } kind;
    double x, y, height, size; ///< millimetres
};
const std::vector<Thing>& things();

/// A plain JPEG picture.
std::vector<uint8_t> takePhoto(const Sight& sight, int quality = 75);

/// A picture as it travels: recognition data stand where its Huffman tables belong. Empty when
/// the picture has no room for them.
std::vector<uint8_t> takeFrame(const Sight& sight, uint32_t stamp);

} // namespace standin
