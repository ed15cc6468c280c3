#include "player/camera/kovaraderwnd.h"

#include "base/program.h"
#include "platform/window/accessible.h"
#include "player/camera/picture_loader.h"
#include "player/robot/posture.h"

#include <cmath>
#include <numbers>

namespace KOVARADERWND1 {

namespace {

using Kind = RadarItems::Kind;
using std::numbers::pi;

constexpr int kTextName = 300411;
constexpr int kTimer = 1, kTickMs = 1000;
constexpr int kHeadPanSensor = 4;

constexpr double kScale = 0.57; ///< pixels for a unit of distance
constexpr double kNear = 90;    ///< as far as that scale holds
constexpr double kFarScale = 0.1;
constexpr double kFarthest = 1e6; ///< keeps a wild report within the numbers of a pixel

constexpr double kViewAngle = 56.9 * RadarItems::kRadiansPerDegree;
constexpr int kConeAlpha = 180;
constexpr COLORREF kCone = RGB(220, 220, 220);
const PENOBJ kSegmentPen(RGB(136, 136, 136), 6), kTetherPen(RGB(255, 133, 64), 1),
    kTargetPen(RGB(255, 106, 64), 2);

int whole(double value) {
    return int(std::clamp(value, -kFarthest, kFarthest));
}

POINT ProjectVector(const MATRIX3D::Vector& vector) {
    return {int(whole(vector[0]) * kScale), int(whole(vector[2]) * -kScale)};
}

/// One of eight, counter-clockwise from straight ahead.
int sectorOf(const MATRIX3D::Vector& place) {
    return int(std::lround(std::atan2(-place[0], place[2]) / (pi / 4)) + 8) % 8;
}

} // namespace

XS_KOVARADERWND::XS_KOVARADERWND() {
    AddCallback(WM_CREATE, &XS_KOVARADERWND::onCreate);
    AddCallback(WM_ENABLE, &XS_KOVARADERWND::refresh);
    AddCallback(WM_TIMER, &XS_KOVARADERWND::refresh);
    AddCallback(WM_PAINT, &XS_KOVARADERWND::onPaint);
}

void XS_KOVARADERWND::Register(HINSTANCE instance, const CK_KOVA& robot) {
    Attach(robot);
    PictureLoader loader;
    const auto next = [&](const std::string& name) { return loader.Next(name + "_KOVARADERWND1"); };
    skin_.base = next("BASE");
    skin_.oldestStep = next("ROUTE");
    skin_.step = next("ROUTE2");
    next("ESEN"); // belongs to the set, but nothing shows it
    skin_.bone = next("BONE");
    skin_.ball = next("BALL");
    for (size_t i = 0; i < std::size(skin_.voices); ++i)
        skin_.voices[i] = next("VOICE" + std::to_string(i));
    skin_.robot = next("KOVA");
    skin_.face = next("FACE");
    skin_.station = next("STATION1");
    skin_.docked = next("STATION2");
    skin_.stationFront = next("STATION3");
    RegisterClass(instance, u"KovaRaderWnd1");
}

void XS_KOVARADERWND::OnKovaEvent(int event, int, int, intptr_t data, const int32_t* values,
                                  const int32_t* extra) {
    switch (event) {
    case kKovaDisconnected:
        items_.ClearAll();
        headPan_ = 0;
        return refresh();
    case kKovaSensorData:
        headPan_ = GetJointValue(kHeadPanSensor) * RadarItems::kRadiansPerDegree;
        return;
    case kKovaStatus:
        return items_.OnPosture(posture());
    default:
        return items_.OnReport(event, data, values, extra);
    }
}

int XS_KOVARADERWND::posture() {
    int status = 0, detail = 0;
    GetPostureState(&status, &detail);
    return status;
}

void XS_KOVARADERWND::onCreate() {
    SetAccessible(GetHwnd(),
                  {platform::Accessible::Role::Picture, GetMessageText(kTextName).GetText()});
    Render();
    SetTimer(GetHwnd(), kTimer, kTickMs);
}

void XS_KOVARADERWND::refresh() {
    items_.ExpireItems();
    isStale_ = !CanWindowBeSeen(GetHwnd());
    if (isStale_)
        return;
    Render();
    Redraw();
}

void XS_KOVARADERWND::onPaint() {
    if (isStale_)
        refresh();
}

POINT XS_KOVARADERWND::Project(const MATRIX3D::Vector& place) const {
    SIZE size;
    GetClientSize(&size);
    const double x = whole(place[0]), z = whole(place[2]), distance = std::hypot(x, z);
    const double scale =
        distance <= kNear ? kScale : ((distance - kNear) * kFarScale + kNear * kScale) / distance;
    return {size.cx / 2 + int(x * scale), size.cy / 2 - int(z * scale)};
}

void XS_KOVARADERWND::Render() {
    GetSurface().DrawImage(skin_.base.ref(), 0, 0);
    if (IsDisconnected())
        return;
    drawCone();
    drawTrail();
    drawWay();
    DrawStation();
    for (const auto& [kind, picture] : {std::pair{Kind::kBone, &skin_.bone},
                                        {Kind::kBall, &skin_.ball},
                                        {Kind::kFace, &skin_.face}})
        for (const RADAR_ITEM& item : items_.Get(kind))
            drawAt(*picture, item);
    for (const RADAR_ITEM& item : items_.Get(Kind::kVoice))
        drawAt(skin_.voices[sectorOf(item.position)], item);
    drawAt(skin_.robot, {});
}

void XS_KOVARADERWND::drawAt(const ui::Image& picture, const RADAR_ITEM& item) {
    const POINT at = Project(item.position);
    GetSurface().BlendImage(picture.ref(), at.x, at.y, item.alpha, Anchor::Center);
}

void XS_KOVARADERWND::drawCone() {
    SIZE size;
    GetClientSize(&size);
    cone_.Create(nullptr, GetHwnd(), size.cx, size.cy, XS_VIDEO_video3::Kind::Alpha);
    cone_.Erase();
    cone_.DrawPie(size.cx / 2, size.cy / 2, size.cx / 2 + 10, pi / 2 - headPan_ - kViewAngle / 2,
                  kViewAngle, PENOBJ(kCone), BRUSHOBJ(kCone));
    GetSurface().GetDC()->drawRaster(0, 0, cone_.pixels(), kConeAlpha);
}

/// Every second step, and the oldest.
void XS_KOVARADERWND::drawTrail() {
    const auto& trail = items_.Get(Kind::kTrail);
    for (size_t i = 0; i < trail.size(); ++i) {
        if (i + 1 == trail.size())
            drawAt(skin_.oldestStep, trail[i]);
        else if (i % 2 == 0)
            drawAt(skin_.step, trail[i]);
    }
}

/// How the robot plans to reach its station.
void XS_KOVARADERWND::drawWay() {
    XS_VIDEO_video3& surface = GetSurface();
    for (const Kind kind : {Kind::kSegment1, Kind::kSegment2, Kind::kSegment3, Kind::kTarget}) {
        for (const RADAR_ITEM& item : items_.Get(kind)) {
            const POINT middle = Project(item.position), half = ProjectVector(item.direction);
            const POINT head = {middle.x + half.x, middle.y + half.y};
            const POINT tail = {middle.x - half.x, middle.y - half.y};
            if (kind != Kind::kTarget) {
                surface.DrawLine(head.x, head.y, tail.x, tail.y, kSegmentPen);
                continue;
            }
            const POINT robot = Project({});
            surface.DrawLine(robot.x, robot.y, tail.x, tail.y, kTetherPen);
            surface.DrawArrow(tail.x, tail.y, head.x, head.y, 5, 60, kTargetPen);
        }
    }
}

/// A ring, with a dot on the side to which the station points.
void XS_KOVARADERWND::DrawStation() {
    if (IsOnStation(posture()))
        return drawAt(skin_.docked, {});
    for (const RADAR_ITEM& item : items_.Get(Kind::kStation)) {
        const POINT at = Project(item.position), towards = ProjectVector(item.direction);
        if (towards == POINT{})
            continue;
        const double reach = (skin_.station.size().cx - skin_.stationFront.size().cx) / 2.0 /
                             std::hypot(towards.x, towards.y);
        drawAt(skin_.station, item);
        GetSurface().BlendImage(skin_.stationFront.ref(), int(at.x + reach * towards.x + 0.5),
                                int(at.y + reach * towards.y + 0.5), item.alpha, Anchor::Center);
    }
}

} // namespace KOVARADERWND1
