// What the 3D library can do beyond the main program's needs.
#include "gallery/pages.h"

#include "model3d/kova3d.h"
#include "platform/files/paths.h"

#include <cmath>

namespace gallery {
namespace {

constexpr int kHeadPan = 1102, kRightEye = 1106, kLeftEye = 1107;
constexpr uint32_t kFrameMs = 50;

class Model : public Page {
public:
    Model() : Page(Ground::Light) { AddCallback(WM_TIMER, &Model::onTimer); }

private:
    void build() override {
        caption(24, 20, words(u"Copies, floor and background", u"コピー、床、背景"));
        create(copies_, 24);
        copies_.SetFloorTexture(1);
        copies_.SetBackTexture(2);
        for (int copy = 0; copy < 4; ++copy) {
            const float side = copy % 2 ? 1 : -1, row = float(1 + copy / 2);
            copies_.SetCopyModelTransfer(copy, side * 0.26f * row, 0, 0.3f * row, false);
            copies_.SetCopyModelRotationY(copy, side * 25, false);
            copies_.ShowCopyModel(copy, true, true);
        }

        caption(364, 20, words(u"Track, eye colours and texts", u"軌跡、目の色、文字"));
        create(walker_, 364);
        walker_.RotateCamera(-20, -50);
        walker_.SetColor(kRightEye, RGB(120, 255, 120), false);
        walker_.SetColor(kLeftEye, RGB(255, 200, 60), false);
        addTexts();
        walker_.DrawTrack(1);
        walker_.PlayAnimation(-1, 1, 0);
        walker_.MoveKOVAAnimation(true, 8);
        SetTimer(GetHwnd(), 1, kFrameMs);
    }

    void create(CKOVA3D& view, int x) {
        view.Create3D(0, (platform::shippedFolder() + "ModelData").c_str(), GetHwnd(),
                      {x, 42, x + 318, 302}, RGB(205, 205, 205), RGB(224, 224, 224));
        view.HomePosition();
        view.SetLight(0xFFFFFF, 0xFFFFFF, 0xFFFFFF);
        view.RotateCamera(-12, 0);
        view.MoveCamera(0, -0.2f);
        view.ZoomCamera(-0.75f);
        view.Show(true);
    }

    void addTexts() {
        walker_.CreateDrawText2DSurface(128, 32);
        walker_.SetDrawText2DString(platform::toUtf8(words(u"On a walk", u"さんぽ中")).c_str());
        walker_.SetDrawText2DColor(RGB(255, 255, 255));
        walker_.SetDrawText2DBackColor(RGB(20, 120, 132));
        walker_.SetDrawText2DDrawArea(12, 12, 128, 32);
        walker_.ShowDrawText2D(true);

        walker_.CreateDrawText3DSurface(72, 32);
        walker_.SetDrawText3DString(platform::toUtf8(words(u"Woof!", u"ワン！")).c_str());
        walker_.SetDrawText3DBackTransparent(true);
        walker_.SetDrawText3DBasePoint(0, 0.34f, -0.1f);
        walker_.SetDrawText3DDrawArea(0.09f, 0.08f, 0.18f, 0.08f);
        walker_.ShowDrawText3D(true);
    }

    void onTimer() {
        const double seconds = ++frames_ * kFrameMs / 1000.0;
        copies_.RotateJoint(kHeadPan, float(std::sin(seconds) * 40), true);
        walker_.RotateKOVAAnimation(float(std::sin(seconds / 2) * 30), false);
        walker_.Show(true);
    }

    CKOVA3D copies_, walker_;
    uint32_t frames_ = 0;
};

} // namespace

std::unique_ptr<Page> makeModelPage() {
    return std::make_unique<Model>();
}

} // namespace gallery
