#pragma once

#include "player/camera/radar_items.h"
#include "player/robot/ck_kova.h"
#include "ui/skin/wndtype1base2.h"

namespace KOVARADERWND1 {

/// The room from above, with the robot in the middle, looking up. Drawn anew once a second.
class XS_KOVARADERWND : public XS_VIDEOWND_wndtype1base2, public KOVACTRLMANAGER1::CK_KOVA {
public:
    XS_KOVARADERWND();

    void Register(HINSTANCE instance, const CK_KOVA& robot);
    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

    const RadarItems& GetItems() const { return items_; }
    /// The pixel of a place. What is far away is drawn nearer, so that it stays in sight.
    POINT Project(const MATRIX3D::Vector& place) const;

private:
    void onCreate();
    void refresh();
    void onPaint();
    void Render();
    void drawCone();
    void drawTrail();
    void drawWay();
    void DrawStation();
    void drawAt(const ui::Image& picture, const RADAR_ITEM& item);
    int posture();

    struct {
        ui::Image base, oldestStep, step, bone, ball, voices[8], robot, face;
        ui::Image station, docked, stationFront;
    } skin_;
    RadarItems items_;
    double headPan_ = 0; ///< radians, to the left
    XS_VIDEO_video3 cone_;
    bool isStale_ = false; ///< the surface, since the window could not be seen
};

} // namespace KOVARADERWND1
