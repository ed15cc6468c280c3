// make_model PROGRAM_FOLDER RESOURCE_FOLDER: writes the model with its floor and background, the
// same two as resources of the library, and the diary's illustrations.

#include <cstdio>

#include "model3d/maker/backdrop.h"
#include "model3d/maker/illustrations.h"
#include "model3d/rasteriser.h"
#include "platform/files/byte_writer.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/media/jpeg.h"

using namespace model3d;
using namespace model3d::maker;
using platform::Raster;

namespace {

std::string textOf(const std::vector<uint8_t>& bytes) {
    return {bytes.begin(), bytes.end()};
}

std::string jpegOf(const Raster& picture) {
    constexpr int kQuality = 95;
    std::vector<uint8_t> pixels;
    for (int y = 0; y < picture.height(); ++y)
        for (const uint32_t pixel : std::span(picture.row(y), size_t(picture.width())))
            pixels.insert(pixels.end(),
                          {uint8_t(pixel >> 16), uint8_t(pixel >> 8), uint8_t(pixel)});
    return textOf(platform::encodeJpeg(pixels, picture.width(), picture.height(), kQuality));
}

/// For a width whose rows need no padding.
std::string bitmapOf(const Drawing& drawing, SIZE size, double scale) {
    constexpr uint32_t kHeaders = 54, kInfoSize = 40;
    Raster picture(size.cx, size.cy, Raster::Kind::Opaque, scale);
    Rasteriser().draw(drawing, picture);
    const auto width = uint32_t(picture.width()), height = uint32_t(picture.height());
    ByteWriter out;
    out.field("BM", 2).u32(kHeaders + width * height * 3).u32(0).u32(kHeaders);
    out.u32(kInfoSize).u32(width).u32(height).u16(1).u16(24).field("", 24);
    for (int y = picture.height() - 1; y >= 0; --y)
        for (const uint32_t pixel : std::span(picture.row(y), width))
            out.u16(pixel).put(uint8_t(pixel >> 16));
    return textOf(out.data());
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        fputs("make_model PROGRAM_FOLDER RESOURCE_FOLDER\n", stderr);
        return 2;
    }
    const std::string program = argv[1], models = program + "/ModelData/", resources = argv[2];
    constexpr int kFloorSide = 64;
    Drawing tiles, meadow;
    addTiles(tiles, kFloorSide);
    addBackdrop(meadow, Motif::Meadow, {0x8FD0F2, 0xE2F4FB, 0xA5D68A, 0xFFE27A}, 0);
    const std::string floor = bitmapOf(tiles, {kFloorSide, kFloorSide}, 1);
    const std::string background = bitmapOf(meadow, kIllustrationSize, 2);
    const RobotModel robot;
    std::vector<std::pair<std::string, std::string>> files = {
        {models + kModelFile, robot.modelFile()},
        {models + kJointFile, robot.jointFile()},
        {models + "Floor.bmp", floor},
        {models + "Background.bmp", background},
        {resources + "/BITMAP/1.bmp", floor},
        {resources + "/BITMAP/2.bmp", background}};
    for (int i = 0; i < kIllustrations; ++i)
        files.emplace_back(program + "/system/pose_illust/illust_" + std::to_string(i) + ".jpg",
                           jpegOf(drawIllustration(i)));
    for (const auto& [path, contents] : files)
        if (!platform::createFolders(platform::parentFolder(path)) ||
            !platform::saveFile(path, contents)) {
            fprintf(stderr, "make_model: %s cannot be written\n", path.c_str());
            return 1;
        }
    return 0;
}
