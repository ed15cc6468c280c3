#pragma once

#include "audio/disc/aspi_requests.h"
#include "audio/disc/cddrives.h"
#include "audio/disc/disc_commands.h"
#include "base/dll.h"

#include <memory>

/// The way to the drives through an ASPI library. Times are in milliseconds.
class ASPI32DLL_aspi1 : public XS_DLL_dllcontrol1 {
public:
    ~ASPI32DLL_aspi1() override { Close(); }

    /// Also asks every device on every adapter for its name.
    bool Open(uint32_t timeoutMs);
    void Close();
    int32_t GetAdapterCount() const { return int32_t(adapters_.size()); }
    CD_ADAPTER GetAdapter(int32_t index) const;
    CdSender GetSender(int32_t adapter, int32_t target, int32_t lun, uint32_t timeoutMs);

private:
    struct Request;

    bool inquireAdapter(int32_t number, uint32_t timeoutMs, CD_ADAPTER* adapter);
    bool inquireDevice(int32_t adapter, uint32_t timeoutMs, CD_DEVICE* device);
    std::shared_ptr<Request> execute(int32_t adapter, int32_t target, int32_t lun,
                                     std::span<const uint8_t> command, size_t answerSize,
                                     uint32_t timeoutMs);
    const CD_DEVICE* findDevice(int32_t adapter, int32_t target, int32_t lun) const;

    GetASPI32SupportInfo_t getSupportInfo_ = nullptr;
    SendASPI32Command_t sendCommand_ = nullptr;
    ARRAY<CD_ADAPTER> adapters_;
    ARRAY<std::shared_ptr<Request>> abandoned_; ///< the library may still write to them
};
