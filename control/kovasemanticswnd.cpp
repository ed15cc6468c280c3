#include "control/kovasemanticswnd.h"

#include <algorithm>
#include <utility>

#include "protocol/link/link_messages.h"

namespace KOVASEMANTICSWND1 {

XS_KOVASEMANTICSWND::XS_KOVASEMANTICSWND() {
    EnableAllMessagesSlot(true);
    AddCallback(kSlotAllMessages, &XS_KOVASEMANTICSWND::dispatch);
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
        {kLinkConnect, LinkNotice::Connect},
        {kLinkDisconnect, LinkNotice::Disconnect},
        {kLinkSemantics, LinkNotice::Semantics},
        {kLinkInputSemantics, LinkNotice::InputSemantics},
        {kLinkSensorData, LinkNotice::SensorData},
        {kLinkClientUpdate, LinkNotice::ClientUpdate},
        {kLinkProductId, LinkNotice::ProductID},
        {kLinkBatteryLevel, LinkNotice::BatteryLevel},
        {kLinkUploading, LinkNotice::MMFTPSending},
        {kLinkImageUpdate, LinkNotice::ImageTPUpdate},
        {kLinkServerLock, LinkNotice::ServerLock},
        {kLinkSensorEnable, LinkNotice::SensorEnable},
        {kLinkSensorDisable, LinkNotice::SensorDisable},
        {kLinkAudioUpdate, LinkNotice::AudioTPUpdate},
        {kLinkRemoteNotify, LinkNotice::RemoteNotify},
    };
    const auto* found =
        std::ranges::find(kNotices, GetMessageId(), &std::pair<uint32_t, LinkNotice>::first);
    if (handler_ && found != std::end(kNotices))
        handler_->OnNotice(found->second, GetWParam(), GetLParam());
}

} // namespace KOVASEMANTICSWND1
