#pragma once

#include "base/transmachine.h"
#include "player/library/player_settings.h"
#include "player/model/kovadraw1.h"

/// Holds a 3D view, which shows while this window does, and turns drags into moves of its camera.
class XS_KOVADRAWWND1_kovadrawwnd1 : public XS_WNDCTRL_wndctrl1 {
public:
    enum ViewMode { kPan = 0, kTurn = 1, kZoom = 2 };

    XS_KOVADRAWWND1_kovadrawwnd1();

    /// One of the two, before `Create`. The robot handle has to outlive this window.
    void Register(HINSTANCE instance, int modelFlags, const WSTRING& dataFolder);
    void RegisterForRobot(HINSTANCE instance, const KOVACTRLMANAGER1::CK_KOVA& robot,
                          const WSTRING& dataFolder);

    /// Whether the 3D view exists, not only this window.
    bool IsCreated() const { return view_.IsCreated(); }
    /// Tries to make the view when there is none yet.
    bool EnsureCreated();

    void SetViewMode(ViewMode mode) { mode_ = mode; }
    void ResetCamera() { view_.ResetCamera(); }
    void SetFloorTexture(const char16_t* path) { view_.SetFloorTexture(path); }
    void SetBackTexture(const char16_t* path) { view_.SetBackTexture(path); }
    void SetLight(const PLAYER_SETTINGS::Color& first, const PLAYER_SETTINGS::Color& second,
                  const PLAYER_SETTINGS::Color& ambient);

private:
    void onCreate();
    void onDestroy() {
        view_.Destroy();
        isShown_ = false;
    }
    void onShow() { view_.Show(isShown_ = GetWParam() != 0); }
    void onMouse();
    void beginDrag();
    void drag();

    KOVADRAW_kovadraw1 view_;
    const KOVACTRLMANAGER1::CK_KOVA* robot_ = nullptr;
    int modelFlags_ = 1;
    WSTRING dataFolder_;
    bool isShown_ = false;
    ViewMode mode_ = kPan;
    POINT last_;
    TRANS_MACHINE<XS_KOVADRAWWND1_kovadrawwnd1, POINT> machine_{this};
};
