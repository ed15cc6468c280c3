// One picture of the panel at scale 2 against Mesa, and loading the model against assimp.

#include <malloc.h>

#include "bench/ratio.h"
#include "tests/model3d/mesa.h"
#include "tests/model3d/shipped.h"
#include "tests/support/programs.h"

using namespace model3d;

int main(int argc, char** argv) {
    const int rounds = bench::isBrief(argc, argv) ? 2 : 60;
    const auto megabytes = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; };
    const double before = megabytes();
    Scene scene = homeScene();
    Rasteriser rasteriser;
    platform::Raster picture(kPanel.cx, kPanel.cy, platform::Raster::Kind::Opaque, 2);
    rasteriser.draw(scene.describe(kPanel, 2), picture);
    std::printf("model and buffers keep %.1f MB\n", megabytes() - before);
    Mesa mesa(picture.width() * 2, picture.height() * 2, 4);
    for (const char* what : {"a picture, against Mesa", "with a textured floor"}) {
        const Drawing drawing = scene.describe(kPanel, 2);
        bench::compare(
            what, rounds, [&] { rasteriser.draw(scene.describe(kPanel, 2), picture); },
            [&] { mesa.draw(drawing); });
        scene.floorTexture = Texture::fromResource(1);
    }
    bench::compare(
        "loading the model, against assimp info", rounds / 6 + 1,
        [] { Figure::load(modelFolder()).value(); },
        [] {
            runProgram({"assimp", "info", modelFolder() + kModelFile, "-r"});
        },
        [] {
            runProgram({"assimp", "version"});
        });
}
