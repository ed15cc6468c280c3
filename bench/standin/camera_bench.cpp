// What the stand-in's camera costs while it turns once around.

#include "bench/ratio.h"
#include "standin/camera.h"

int main(int argc, char** argv) {
    const int pictures = bench::isBrief(argc, argv) ? 3 : 300;
    standin::Camera camera;
    standin::Shot shot;
    const double seconds = bench::seconds([&] {
        for (int i = 0; i < pictures; ++i) {
            shot.sight.place.heading = standin::radians(360.0 * i / pictures);
            camera.takeFrame(shot, uint32_t(i));
        }
    });
    std::printf("thirty pictures take %.3f of the second that they fill\n",
                seconds / pictures * 30);
}
