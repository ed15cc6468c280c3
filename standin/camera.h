#pragma once
// The stand-in's camera, and what its recognition makes of the picture.

#include <optional>

#include "standin/canvas.h"

namespace standin {

constexpr int kPictureWidth = 412;
constexpr int kPictureHeight = 318;
constexpr PictureSize kFullSize{kPictureWidth, kPictureHeight};

/// As commands and recognition entries name them.
enum SizeCode : uint8_t { SmallPicture = 1, MediumPicture = 2, FullPicture = 3 };
PictureSize sizeOf(SizeCode code);

struct Shot {
    Sight sight;
    Room room;
    SizeCode size = FullPicture;
    bool isSteady = true;        ///< body and head stand still
    std::optional<int> cardSlot; ///< where the card in the room was taught
};

/// Whether the middle of a thing is in the picture.
bool isInView(const Sight& sight, const Thing& thing);

/// A plain JPEG picture.
std::vector<uint8_t> takePhoto(const Sight& sight, const Room& room = {},
                               PictureSize size = kFullSize);

/// Pictures as they travel: recognition data stand where their Huffman tables belong.
class Camera {
public:
    /// Empty when the picture has no room for them.
    std::vector<uint8_t> takeFrame(const Shot& shot, uint32_t stamp);

private:
    Canvas canvas_;
    Shot last_; ///< a robot that stands still sees the same again, and need not paint it
    std::vector<uint8_t> pixels_, jpeg_;
};

inline std::vector<uint8_t> takeFrame(const Shot& shot, uint32_t stamp) {
    return Camera().takeFrame(shot, stamp);
}

} // namespace standin
