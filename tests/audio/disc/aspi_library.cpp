// The library that ASPI programs load, with one disc drive on it: the one that the tests have put
// in place.

#include "audio/disc/aspi_requests.h"
#include "platform/media/disc_drive.h"

#include <algorithm>
#include <cstring>
#include <sys/eventfd.h>

namespace {

constexpr int kTarget = 2;
constexpr int kSilentSector = 500'000; ///< a read from here on never ends by itself

void inquire(SRB_ExecSCSICmd& request) {
    uint8_t answer[128] = {5, 0x80, 2, 0, 31};
    memcpy(answer + 8, "MAKER   DISC PLAYER 3000", 24);
    std::copy_n(answer, std::min<size_t>(sizeof answer, request.SRB_BufLen),
                request.SRB_BufPointer);
}

void end(SRB_ExecSCSICmd& request, uint8_t status) {
    request.SRB_Status = status;
    eventfd_write(request.SRB_PostProc, 1);
}

} // namespace

extern "C" uint32_t GetASPI32SupportInfo() {
    return SS_COMP << 8 | 1;
}

extern "C" uint32_t SendASPI32Command(SRB_Header* header) {
    if (header->SRB_Cmd == SC_HA_INQUIRY) {
        auto& inquiry = *static_cast<SRB_HAInquiry*>(header);
        inquiry.HA_SCSI_ID = 7;
        memcpy(inquiry.HA_ManagerId, "TEST ADAPTER", 12);
        return inquiry.SRB_Status = SS_COMP;
    }
    if (header->SRB_Cmd == SC_ABORT_SRB) {
        end(*static_cast<SRB_ExecSCSICmd*>(static_cast<SRB_Abort*>(header)->SRB_ToAbort),
            SS_ABORTED);
        return header->SRB_Status = SS_COMP;
    }
    auto& request = *static_cast<SRB_ExecSCSICmd*>(header);
    const auto drives = platform::discDrives();
    if (drives.empty() || request.SRB_Target != kTarget || request.SRB_Lun != 0)
        return request.SRB_Status = SS_ERR;
    const uint8_t* command = request.CDBByte;
    if (command[0] == 0xBE && (command[3] << 16 | command[4] << 8 | command[5]) >= kSilentSector)
        return SS_PENDING;
    if (command[0] == 0x12)
        inquire(request);
    else
        drives[0].drive->send({command, request.SRB_CDBLen},
                              {request.SRB_BufPointer, request.SRB_BufLen}, 0,
                              &request.SRB_TargStat);
    end(request, SS_COMP);
    return SS_PENDING;
}
