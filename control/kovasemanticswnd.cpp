#include "control/kovasemanticswnd.h"

#include <algorithm>
#include <utility>

#include "protocol/link/link_messages.h"

namespace KOVASEMANTICSWND1 {

XS_KOVASEMANTICSWND::XS_KOVASEMANTICSWND() {
    EnableAllMessagesSlot(true);
    AddCallback(SLOT_ALL_MESSAGES, &XS_KOVASEMANTICSWND::dispatch);
}

void XS_KOVASEMANTICSWND::Register(HINSTANCE module, INTERFACECTRL* handler) {
    handler_ = handler;
    RegisterClass(module, u"KovaSemanticsWnd1");
}

bool XS_KOVASEMANTICSWND::Create() {
    constexpr int kControlId = 100;
    return CreateWithParentHwnd(0, u"", WS_POPUP, 0, 0, 0, 0, 0, 0, kControlId);
}

void XS_KOVASEMANTICSWND::dispatch() {
    static const std::pair<uint32_t, LinkNotice> kNotices[] = {
        {WM_LUMEX_CONNECT, LinkNotice::Connect},
        {WM_LUMEX_DISCONNECT, LinkNotice::Disconnect},
        {WM_LUMEX_SEMANTICS, LinkNotice::Semantics},
        {WM_LUMEX_INPUTSEMANTICS, LinkNotice::InputSemantics},
        {WM_LUMEX_SENSORDATA, LinkNotice::SensorData},
        {WM_LUMEX_CLIENTUPDATE, LinkNotice::ClientUpdate},
        {WM_LUMEX_PRODUCTID, LinkNotice::ProductID},
        {WM_LUMEX_BATTERYLEVEL, LinkNotice::BatteryLevel},
        {WM_MMFTP_SENDING, LinkNotice::MMFTPSending},
        {WM_IMAGETP_UPDATE, LinkNotice::ImageTPUpdate},
        {WM_LUMEX_SERVERLOCK, LinkNotice::ServerLock},
        {WM_LUMEX_SENSORENABLE, LinkNotice::SensorEnable},
        {WM_LUMEX_SENSORDISABLE, LinkNotice::SensorDisable},
        {WM_AUDIOTP_UPDATE, LinkNotice::AudioTPUpdate},
        {WM_LUMEX_REMOTENOTIFY, LinkNotice::RemoteNotify},
    };
    const auto* found =
        std::ranges::find(kNotices, GetMessageId(), &std::pair<uint32_t, LinkNotice>::first);
    if (handler_ && found != std::end(kNotices))
        handler_->OnNotice(found->second, GetWParam(), GetLParam());
}

} // namespace KOVASEMANTICSWND1
