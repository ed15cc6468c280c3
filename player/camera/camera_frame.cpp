#include "player/camera/camera_frame.h"

#include "control/robot_activity.h"
#include "player/camera/subid_table.h"
#include "player/robot/ck_kova.h"

namespace {

bool isOwnCard(KOVACTRLMANAGER1::CK_KOVA& robot, int slot) {
    int id = -1;
    WSTRING picture;
    return robot.GetVprModelInfo(slot, &id, nullptr) && SUBID_TABLE::IsOwn(slot, id) &&
           robot.VprGetImage(slot, id, &picture);
}

} // namespace

bool CameraFrame::ReadFrom(KOVACTRLMANAGER1::CK_KOVA& robot) {
    void* data = nullptr;
    int width = 0, height = 0;
    if (!robot.GetImageData(&data, &width, &height) || !data || width <= 0 || height <= 0)
        return false;
    size = {width, height};
    const auto* first = static_cast<const uint8_t*>(data);
    pixels.assign(first, first + size_t(width) * size_t(height) * 3);

    robot.GetRecogBitmap(&bitmapSize, &bitmap);
    robot.GetRecogBlocks(&blocks);
    robot.GetRecogObject(&object);
    robot.GetRecogRegion(&region);
    for (size_t i = 0; i < values.size(); ++i)
        values[i] = robot.GetInternalStateValue(int(i));
    if (object.kind == kTargetPattern && object.valid && !isOwnCard(robot, object.value))
        object.valid = 0;
    return true;
}

std::optional<FRAME_NOTICE> FRAME_NOTICE::OfEvent(int event, int value, intptr_t data,
                                                  const int32_t* values) {
    switch (event) {
    case kKovaRemoteOn:
        return FRAME_NOTICE{kCaptionReset};
    case kKovaHolding:
        return FRAME_NOTICE{value == 1 ? kHoldBone : kReleaseBone};
    case kKovaSoundHeard3:
        return FRAME_NOTICE{kVoice, int(data)};
    case kKovaReport2310:
        return FRAME_NOTICE{kCliff};
    case kKovaReport2073:
        return FRAME_NOTICE{kCollision};
    case kKovaReport2574:
        return FRAME_NOTICE{kCaptionValue, values[0]};
    case kKovaActivityData:
        if (values[0] == robot_activity::kReportKind)
            return FRAME_NOTICE{kCaptionKind, values[1]};
        if (values[0] == robot_activity::kReportPastime)
            return FRAME_NOTICE{kCaptionParam, values[1]};
    }
    return std::nullopt;
}
