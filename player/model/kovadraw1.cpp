#include "player/model/kovadraw1.h"

#include <algorithm>
#include <utility>

#include "platform/text/unicode.h"

namespace {

using Draw = KOVADRAW_kovadraw1;

constexpr COLORREF kBackground = RGB(205, 205, 205), kGrid = RGB(224, 224, 224);
constexpr float kFarthest = -4.0f, kNearest = -0.3f;
constexpr int kWalkCheckMs = 100, kTextureCheckMs = 30;
constexpr uint32_t kAfterStopMs = 4000;

struct Gait {
    Draw::Animation animation;
    float value;
};

/// Curves show as turns on the spot. The patterns without a name are other styles of the same
/// movement, which nothing here asks for.
Gait gaitOf(int pattern) {
    using namespace gait;
    static const std::pair<Gait, std::vector<int>> kGaits[] = {
        {{Draw::kWalk, 4}, {kPlain, kForwardSlow, kForward, 11, 21, 25, 32}},
        {{Draw::kWalk, -4}, {kBack, 1, 12, 22, 26, 33}},
        {{Draw::kWalk, 8}, {kForwardFast, 13, 27}},
        {{Draw::kWalk, 2}, {3, 14}},
        {{Draw::kTurn, 4}, {kTurnLeftSlow, 4, 15, 23, 28, 34}},
        {{Draw::kTurn, 8}, {kTurnLeftFast, 16, 29}},
        {{Draw::kTurn, 2}, {6, 17}},
        {{Draw::kTurn, -4}, {kTurnRightSlow, 7, 18, 24, 30, 35}},
        {{Draw::kTurn, -8}, {kTurnRightFast, 19, 31}},
        {{Draw::kTurn, -2}, {9, 20}},
    };
    if (pattern >= kTurnLeft && pattern < kCount) // left and right by turns
        return {Draw::kTurn, pattern % 2 ? 4.f : -4.f};
    for (const auto& [shown, patterns] : kGaits)
        if (std::ranges::count(patterns, pattern))
            return shown;
    return {Draw::kStop, 0};
}

} // namespace

bool Draw::Create(HWND parent, int modelFlags, const WSTRING& dataFolder, const RECT& place,
                  bool show) {
    CKOVA3D model;
    if (model_ || model.Create3D(uint32_t(modelFlags), platform::toUtf8(dataFolder.view()).c_str(),
                                 parent, place, kBackground, kGrid) != 0)
        return false;
    model_ = model;
    model_->HomePosition();
    model_->Set3DPosture(0);
    textureTimer_.Register(
        nullptr, kTextureCheckMs, [](void* self) { static_cast<Draw*>(self)->takeTextures(); },
        this, false);
    textureTimer_.Create();
    ResetCamera();
    Show(show);
    return true;
}

bool Draw::CreateForRobot(HINSTANCE instance, HWND parent, const CK_KOVA& robot,
                          const WSTRING& dataFolder, const RECT& place, bool show) {
    if (model_)
        return false;
    Attach(robot);
    if (!Create(parent, GetPartInfoCount(), dataFolder, place, false))
        return false;
    walkTimer_.Register(
        instance, kWalkCheckMs, [](void* self) { static_cast<Draw*>(self)->followWalk(); }, this,
        false);
    walkTimer_.Create();
    Show(show);
    return true;
}

void Draw::Destroy() {
    Show(false);
    walkTimer_.DestroyWindow();
    textureTimer_.DestroyWindow();
    model_.reset();
}

void Draw::Show(bool show) {
    if (!model_)
        return;
    if (walkTimer_.IsCreated())
        show ? walkTimer_.Start() : walkTimer_.Stop();
    // Nobody would tell a hidden view that the walk is over.
    if (!show && std::exchange(pattern_, kStanding) != kStanding)
        Animate(kStop, 0);
    isShown_ = show;
    isStale_ = true;
    model_->Show(show);
}

void Draw::SetFloorTexture(const char16_t* path) {
    loadTexture(floorTexture_, path);
}

void Draw::SetBackTexture(const char16_t* path) {
    loadTexture(backTexture_, path);
}

void Draw::loadTexture(Errand<CKOVA3D::TextureHandle>& texture, const char16_t* path) {
    if (!model_)
        return;
    texture.start([name = platform::toUtf8(path ? path : u"")] {
        return name.empty() ? nullptr : CKOVA3D::LoadTexture(name.c_str());
    });
    textureTimer_.Start();
}

void Draw::takeTextures() {
    if (const auto floor = floorTexture_.take())
        model_->SetFloorTexture(*floor);
    if (const auto back = backTexture_.take())
        model_->SetBackTexture(*back);
    if (!floorTexture_.isRunning() && !backTexture_.isRunning())
        textureTimer_.Stop();
}

void Draw::SetLight(COLORREF first, COLORREF second, COLORREF ambient) {
    if (model_)
        model_->SetLight(first, second, ambient);
}

int Draw::Animate(Animation mode, float value) {
    if (!model_)
        return 0;
    if (mode == kTurn) {
        model_->MoveKOVAAnimation(true, 0);
        model_->RotateKOVAAnimation(value, false);
    } else {
        model_->RotateKOVAAnimation(0, false);
        model_->MoveKOVAAnimation(mode == kWalk, mode == kWalk ? value : 0);
    }
    isStale_ = true;
    return mode == kStop ? model_->PlayAnimation(0, 1, kAfterStopMs)
                         : model_->PlayAnimation(-1, 1, 0);
}

// --- the camera --------------------------------------------------------------------------------

void Draw::applyCamera() {
    if (!model_)
        return;
    model_->RotateCamera(camera_.angleA, camera_.angleB);
    model_->MoveCamera(camera_.panX, camera_.panY);
    model_->ZoomCamera(camera_.distance);
}

void Draw::ResetCamera() {
    camera_ = {};
    applyCamera();
    if (model_)
        model_->ClearTrack(true);
}

void Draw::PanCamera(float dx, float dy) {
    camera_.panX += dx;
    camera_.panY += dy;
    applyCamera();
}

void Draw::TurnCamera(float da, float db) {
    camera_.angleA += da;
    camera_.angleB += db;
    applyCamera();
}

void Draw::ZoomBy(float change) {
    camera_.distance = std::clamp(camera_.distance + change, kFarthest, kNearest);
    applyCamera();
}

// --- following the robot -----------------------------------------------------------------------

void Draw::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event == kKovaSensorData && isShown_)
        followJoints();
}

void Draw::followWalk() {
    int pattern = kStanding;
    if (!GetWalkingPattern(&pattern))
        pattern = kStanding;
    if (std::exchange(pattern_, pattern) == pattern)
        return;
    const Gait shown = gaitOf(pattern);
    Animate(shown.animation, shown.value);
}

void Draw::followJoints() {
    int jointCount = 0, angleCount = 0;
    GetJointSensorCounts(&jointCount, &angleCount);
    if (jointCount <= 0 || angleCount <= 0)
        return;
    std::vector<int> ids(static_cast<size_t>(jointCount));
    std::vector<float> angles(static_cast<size_t>(angleCount));
    if (!GetJointSensorArrays(ids.data(), jointCount, angles.data(), angleCount))
        return;
    // A robot that stands still costs no picture.
    if (isStale_ || pattern_ != kStanding || angles != angles_)
        model_->RotateJoint(ids.data(), angles.data(), std::min(jointCount, angleCount), true);
    angles_ = std::move(angles);

    float pitch = 0, roll = 0, oldPitch = 0, yaw = 0, oldRoll = 0;
    GetHeadDirection(&pitch, &roll);
    model_->GetBodyAngle(&oldPitch, &yaw, &oldRoll);
    model_->RotateBody(pitch, yaw, roll, false);
    isStale_ = pitch != oldPitch || roll != oldRoll;
}
