#pragma once

#include <optional>
#include <vector>

#include "base/errand.h"
#include "model3d/kova3d.h"
#include "player/robot/ck_kova.h"
#include "ui/core/timerwnd1.h"

/// One 3D view with its camera. Made for the robot, its figure does what the robot's sensors say.
/// Until it is created, all else does nothing.
class KOVADRAW_kovadraw1 : public KOVACTRLMANAGER1::CK_KOVA {
public:
    enum Animation { kStop = 0, kWalk = 1, kTurn = 2 };

    /// False when it is created already, or there is no model.
    bool Create(HWND parent, int modelFlags, const WSTRING& dataFolder, const RECT& place,
                bool show);
    bool CreateForRobot(HINSTANCE instance, HWND parent, const CK_KOVA& robot,
                        const WSTRING& dataFolder, const RECT& place, bool show);
    bool IsCreated() const { return model_.has_value(); }
    /// With its parent's window; it can be created again.
    void Destroy();
    void Show(bool show);

    /// Null or empty: none. It shows when its disk has answered.
    void SetFloorTexture(const char16_t* path);
    void SetBackTexture(const char16_t* path);
    void SetLight(COLORREF first, COLORREF second, COLORREF ambient);
    /// `value`: the speed of the walk, or degrees a second.
    int Animate(Animation mode, float value);

    void ResetCamera();
    void PanCamera(float dx, float dy);
    void TurnCamera(float da, float db);
    void ZoomBy(float change);

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    struct Camera {
        float panX = -0.05f, panY = -0.14f, angleA = -14, angleB = -45, distance = -0.56f;
    };
    void loadTexture(Errand<CKOVA3D::TextureHandle>& texture, const char16_t* path);
    void takeTextures();
    void applyCamera();
    void followWalk();
    void followJoints();

    std::optional<CKOVA3D> model_;
    XS_TIMERWND_timerwnd1 walkTimer_, textureTimer_;
    Errand<CKOVA3D::TextureHandle> floorTexture_, backTexture_;
    Camera camera_;
    bool isShown_ = false;
    int pattern_ = kStanding;
    std::vector<float> angles_; ///< as last drawn
    bool isStale_ = true;       ///< body or floor have moved since

    static constexpr int kStanding = 10;
};
