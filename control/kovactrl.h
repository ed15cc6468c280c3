#pragma once

#include "control/camera_data.h"
#include "control/kovacore.h"
#include "control/machines/kovatrans.h"
#include "control/message_interface.h"
#include "control/robot_part_state.h"
#include "control/robot_reports.h"

namespace KOVACTRL1 {

/// The robot control itself: brings what the link client tells to the machines and to the host, one
/// after the other, and keeps what the host may ask for.
class KOVACTRL : public KOVACORE1::KOVACORE, private KOVACTRLUNIT1::MESSAGE_INTERFACE {
public:
    KOVACTRL() = default;
    ~KOVACTRL() override;
    void Initialize(HINSTANCE module, int patternModelCount, KOVA_HOST_CALLBACK callback,
                    void* user);

    const WSTRING& connectedHost() const { return connectedHost_; }

    KOVATRANS1::KOVATRANS& machines() { return machines_; }
    RobotReports& reports() { return reports_; }
    const ROBOT_PART_STATE& parts() const { return parts_; }
    const CameraData& camera() const { return camera_; }

private:
    void PostLinkEvent(LinkNotice notice, uint32_t wParam, intptr_t lParam) override;
    void PostAudioBlock(int size) override;
    void PostNoAnswer(int number) override;
    void ReportEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;
    bool SendCommand(int requestCode, int command, int p1, int p2, int p3, int p4) override;
    bool PlayMotion(int requestCode, int motion, int flag1, int flag2, int target) override;

    void post(const KOVA_LINK_EVENT& event);
    bool prepare(KOVA_LINK_EVENT& event);
    void pump();

    KOVA_HOST_CALLBACK callback_ = nullptr;
    void* user_ = nullptr;
    WSTRING connectedHost_;
    std::deque<KOVA_LINK_EVENT> events_; ///< for the machines
    std::deque<KOVA_HOST_MESSAGE> messages_;
    bool isPumping_ = false;
    RobotReports reports_{messages_};
    ROBOT_PART_STATE parts_;
    CameraData camera_;
    KOVATRANS1::KOVATRANS machines_; // goes first: it still reports to all above
};

} // namespace KOVACTRL1
