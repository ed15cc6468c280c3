#include "player/camera/overlay_skin.h"

#include "base/program.h"
#include "player/camera/picture_loader.h"

namespace {

constexpr int kTextLabelFace = 300406, kTextCaptionFace = 301900;
constexpr int kFontHeights[kStyleCount] = {12, 5, 12, 15};
constexpr COLORREF kOutline = RGB(0, 30, 0), kFill = RGB(220, 255, 220);

constexpr const char* kNames[OverlaySkin::kPictureCount] = {
    "BLOCK",     "BONE",  "PINK",     "BALL",      "OBJ_V",     "OBJ_H",
    "VPR",       "FACE",  "APPETITE", "EXERCISE",  "AFFECTION", "CURIOSITY",
    "AWAKENING", "VOICE", "CLIFF",    "COLLISION", "HOLDBONE",  "RELEASEBONE"};

std::array<OverlaySkin, kStyleCount> loadAll() {
    std::array<OverlaySkin, kStyleCount> skins;
    PictureLoader loader;
    for (size_t style = 0; style < skins.size(); ++style) {
        OverlaySkin& skin = skins[style];
        for (size_t i = 0; i < skin.pictures.size(); ++i)
            skin.pictures[i] =
                loader.Next(kNames[i] + ("_" + std::to_string(style)) + "_INFORENDER1");
        skin.label = {GetMessageText(kTextLabelFace), kFontHeights[style], kOutline, kFill};
        skin.caption = {GetMessageText(kTextCaptionFace), kFontHeights[style], kOutline, kFill};
    }
    return skins;
}

} // namespace

OutlinedForm::OutlinedForm(const char16_t* face, int height, COLORREF outlineColor,
                           COLORREF fillColor)
    : outline(height) {
    outline.font.SetFaceName(face);
    outline.font.SetBold(true);
    fill = outline;
    outline.SetTextColor(outlineColor);
    fill.SetTextColor(fillColor);
}

const OverlaySkin& OverlaySkin::Get(OverlayStyle style) {
    static const auto skins = loadAll();
    return skins[style];
}
