#pragma once
// The shipped figure as the main program shows it at first.

#include <algorithm>

#include "model3d/rasteriser.h"
#include "model3d/scene.h"
#include "platform/files/paths.h"

constexpr SIZE kPanel{132, 110};

inline std::string modelFolder() {
    return platform::shippedFolder() + "ModelData/";
}

inline model3d::Scene homeScene() {
    model3d::Scene scene;
    scene.figure = model3d::Figure::load(modelFolder());
    scene.figure.value().goHome();
    scene.original.isShown = true;
    scene.camera = {-0.05f, -0.14f, -0.56f, -14, -45};
    scene.lights = {0xFFFFFF, 0xFFFFFF, 0xFFFFFF};
    scene.background = RGB(205, 205, 205);
    scene.gridColour = RGB(224, 224, 224);
    return scene;
}

/// 0xRRGGBB, from the top left.
inline std::vector<uint32_t> pixelsOf(const platform::Raster& picture) {
    std::vector<uint32_t> pixels;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            pixels.push_back(picture.row(y)[x] & 0xFFFFFF);
    return pixels;
}
