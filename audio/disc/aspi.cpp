#include "audio/disc/aspi.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

namespace {

constexpr int kLuns = 8, kUsualTargets = 8;
constexpr uint8_t kSenseSize = 14;
constexpr size_t kShortInquiry = 32, kLongInquiry = 128;
constexpr uint32_t kAbortMs = 1000;

/// Up to the first control character.
WSTRING textOf(const uint8_t* bytes, int length) {
    std::u16string text;
    for (int i = 0; i < length && bytes[i] >= 0x20; ++i)
        text += char16_t(bytes[i]);
    return text;
}

} // namespace

/// With everything that the library may still write to after we gave up waiting.
struct ASPI32DLL_aspi1::Request {
    SRB_ExecSCSICmd block;
    std::vector<uint8_t> answer;
    int event = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);

    ~Request() {
        if (event >= 0)
            close(event);
    }
    bool wait(uint32_t milliseconds) const {
        pollfd ready{event, POLLIN, 0};
        return poll(&ready, 1, int(milliseconds)) > 0;
    }
};

bool ASPI32DLL_aspi1::Open(uint32_t timeoutMs) {
    Close();
    if (!Load(u"WNASPI32.DLL"))
        return false;
    getSupportInfo_ = GetProc<GetASPI32SupportInfo_t>(u"GetASPI32SupportInfo");
    sendCommand_ = GetProc<SendASPI32Command_t>(u"SendASPI32Command");
    const uint32_t info = getSupportInfo_ && sendCommand_ ? getSupportInfo_() : 0;
    if ((info >> 8 & 0xFF) != SS_COMP) {
        Close();
        return false;
    }
    adapters_.resize(info & 0xFF);
    for (size_t i = 0; i < adapters_.size(); ++i)
        inquireAdapter(int32_t(i), timeoutMs, &adapters_[i]);
    return true;
}

void ASPI32DLL_aspi1::Close() {
    getSupportInfo_ = nullptr;
    sendCommand_ = nullptr;
    adapters_.clear();
    Unload();
    abandoned_.clear();
}

CD_ADAPTER ASPI32DLL_aspi1::GetAdapter(int32_t index) const {
    return index >= 0 && index < GetAdapterCount() ? adapters_[size_t(index)] : CD_ADAPTER();
}

bool ASPI32DLL_aspi1::inquireAdapter(int32_t number, uint32_t timeoutMs, CD_ADAPTER* adapter) {
    SRB_HAInquiry inquiry;
    inquiry.SRB_Cmd = SC_HA_INQUIRY;
    inquiry.SRB_HaId = uint8_t(number);
    if (sendCommand_(&inquiry) != SS_COMP)
        return false;
    adapter->adapter = number;
    adapter->hostId = inquiry.HA_SCSI_ID;
    adapter->name = textOf(inquiry.HA_ManagerId, sizeof inquiry.HA_ManagerId);
    const int targets = inquiry.HA_Unique[3] ? inquiry.HA_Unique[3] : kUsualTargets;
    for (int target = 0; target < targets; ++target)
        for (int lun = 0; lun < kLuns && target != adapter->hostId; ++lun) {
            CD_DEVICE device;
            device.target = target;
            device.lun = lun;
            if (inquireDevice(number, timeoutMs, &device))
                adapter->devices.push_back(device);
        }
    return true;
}

bool ASPI32DLL_aspi1::inquireDevice(int32_t adapter, uint32_t timeoutMs, CD_DEVICE* device) {
    const uint8_t names[6] = {0x12, 0, 0, 0, kShortInquiry, 0};
    const auto shortOne =
        execute(adapter, device->target, device->lun, names, kShortInquiry, timeoutMs);
    if (!shortOne || shortOne->block.SRB_Status != SS_COMP)
        return false;
    const std::vector<uint8_t>& name = shortOne->answer;
    device->vendor = textOf(&name[8], std::min(name[4] - 3, 8));
    device->product = textOf(&name[16], std::min(name[4] - 11, 8));
    if (device->product.IsEmpty())
        return false;

    const uint8_t kinds[6] = {0x12, 0, 0, 0, kLongInquiry, 0};
    const auto longOne =
        execute(adapter, device->target, device->lun, kinds, kLongInquiry, timeoutMs);
    if (!longOne || longOne->block.SRB_Status != SS_COMP)
        return false;
    const int type = longOne->answer[0] & 0x1F;
    device->type = type < 10 ? type : -1;
    // Such old devices, and those that complain about the question itself, say nothing useful.
    device->ignoreTargetStatus = (longOne->answer[2] & 7) == 0 || longOne->block.SRB_TargStat != 0;
    return true;
}

/// Null when it did not end in time.
std::shared_ptr<ASPI32DLL_aspi1::Request>
ASPI32DLL_aspi1::execute(int32_t adapter, int32_t target, int32_t lun,
                         std::span<const uint8_t> command, size_t answerSize, uint32_t timeoutMs) {
    auto request = std::make_shared<Request>();
    if (!sendCommand_ || request->event < 0)
        return nullptr;
    request->answer.resize(answerSize);
    SRB_ExecSCSICmd& block = request->block;
    block.SRB_Cmd = SC_EXEC_SCSI_CMD;
    block.SRB_HaId = uint8_t(adapter);
    block.SRB_Flags = SRB_EVENT_NOTIFY | (answerSize > 0 ? SRB_DIR_IN : 0);
    block.SRB_Target = uint8_t(target);
    block.SRB_Lun = uint8_t(lun);
    block.SRB_BufLen = uint32_t(answerSize);
    block.SRB_BufPointer = request->answer.data();
    block.SRB_SenseLen = kSenseSize;
    block.SRB_CDBLen = uint8_t(command.size());
    block.SRB_PostProc = request->event;
    std::copy(command.begin(), command.end(), block.CDBByte);
    if (sendCommand_(&block) != SS_PENDING || request->wait(timeoutMs))
        return request;

    SRB_Abort abort;
    abort.SRB_Cmd = SC_ABORT_SRB;
    abort.SRB_HaId = uint8_t(adapter);
    abort.SRB_ToAbort = &block;
    sendCommand_(&abort);
    if (!request->wait(kAbortMs))
        abandoned_.push_back(request);
    return nullptr;
}

const CD_DEVICE* ASPI32DLL_aspi1::findDevice(int32_t adapter, int32_t target, int32_t lun) const {
    if (adapter < 0 || adapter >= GetAdapterCount())
        return nullptr;
    for (const CD_DEVICE& device : adapters_[size_t(adapter)].devices)
        if (device.target == target && device.lun == lun)
            return &device;
    return nullptr;
}

CdSender ASPI32DLL_aspi1::GetSender(int32_t adapter, int32_t target, int32_t lun,
                                    uint32_t timeoutMs) {
    return [=, this](std::span<const uint8_t> command, std::span<uint8_t> answer) {
        const CD_DEVICE* device = findDevice(adapter, target, lun);
        if (!device)
            return false;
        const bool isReadyTest =
            command[0] == 0; // the shortest form of it is the one that all know
        const auto request = execute(adapter, target, lun, isReadyTest ? command.first(6) : command,
                                     answer.size(), timeoutMs);
        if (!request || request->block.SRB_Status != SS_COMP ||
            (request->block.SRB_TargStat != 0 && !device->ignoreTargetStatus))
            return false;
        std::copy(request->answer.begin(), request->answer.end(), answer.begin());
        return true;
    };
}
