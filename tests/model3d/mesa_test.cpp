#include "tests/model3d/mesa.h"

#include <gtest/gtest.h>

#include "tests/model3d/shipped.h"

using namespace model3d;

// Mesa keeps what it has compiled until the program ends, in modules that it unloads before.
extern "C" int __lsan_is_turned_off() {
    return 1;
}

namespace {

int difference(uint32_t a, uint32_t b) {
    int most = 0;
    for (const int shift : {0, 8, 16})
        most = std::max(most, std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)));
    return most;
}

} // namespace

TEST(Rasteriser, AgreesWithMesaAwayFromTheEdges) {
    constexpr int kWidth = kPanel.cx * 4, kHeight = kPanel.cy * 4, kFewSteps = 4, kEdge = 12;
    const std::pair<const char*, void (*)(Scene&)> views[] = {
        {"home", [](Scene&) {}},
        {"nearest", [](Scene& scene) { scene.camera.distance = -0.3f; }},
        {"floor", [](Scene& scene) { scene.floorTexture = Texture::fromResource(1); }},
        {"from inside, in warm light",
         [](Scene& scene) {
             scene.camera = {0.02f, -0.16f, -0.09f, -30, 130};
             scene.lights = {RGB(200, 200, 150), RGB(80, 80, 50), RGB(50, 30, 0)};
         }},
    };
    Mesa mesa(kWidth, kHeight, 4);
    for (const auto& [name, change] : views) {
        Scene scene = homeScene();
        scene.figure->turnJoint(1102, 30); // so that its left and right differ
        change(scene);
        const Drawing drawing = scene.describe(kPanel);
        platform::Raster picture(kPanel.cx, kPanel.cy, platform::Raster::Kind::Opaque, 4);
        Rasteriser(1).draw(drawing, picture);
        const auto ours = pixelsOf(picture);
        const auto& theirs = mesa.draw(drawing);
        int compared = 0, wrong = 0;
        for (size_t at = kWidth; at < ours.size() - kWidth; ++at) {
            const auto isEdge = [&](int step) {
                return difference(theirs[at], theirs[at + step]) > kEdge;
            };
            if (std::ranges::any_of(std::array{-1, 1, -kWidth, kWidth}, isEdge))
                continue;
            ++compared;
            wrong += difference(ours[at], theirs[at]) > kFewSteps;
        }
        printf("%s: %d of %d differ\n", name, wrong, compared);
        EXPECT_GT(compared, kWidth * kHeight * 3 / 4) << name;
        EXPECT_LT(wrong, compared / 200) << name;
    }
}
