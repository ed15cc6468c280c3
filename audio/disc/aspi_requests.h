#pragma once
// Requests to the library "WNASPI32.DLL", which reaches devices for systems that do not. It lives
// in the same process, so pointers have their natural width.

#include <cstdint>

enum AspiCommand : uint8_t { SC_HA_INQUIRY = 0, SC_EXEC_SCSI_CMD = 2, SC_ABORT_SRB = 3 };
enum AspiStatus : uint8_t { SS_PENDING = 0, SS_COMP = 1, SS_ABORTED = 2, SS_ERR = 4 };
enum AspiFlag : uint8_t { SRB_DIR_IN = 0x08, SRB_EVENT_NOTIFY = 0x40 };

struct SRB_Header {
    uint8_t SRB_Cmd = 0;
    uint8_t SRB_Status = 0; ///< set by the library, before it signals the event
    uint8_t SRB_HaId = 0;
    uint8_t SRB_Flags = 0;
    uint32_t SRB_Hdr_Rsvd = 0;
};

struct SRB_ExecSCSICmd : SRB_Header {
    uint8_t SRB_Target = 0, SRB_Lun = 0;
    uint8_t SRB_Rsvd1[2] = {};
    uint32_t SRB_BufLen = 0;
    uint8_t* SRB_BufPointer = nullptr;
    uint8_t SRB_SenseLen = 0, SRB_CDBLen = 0;
    uint8_t SRB_HaStat = 0, SRB_TargStat = 0;
    int SRB_PostProc = -1; ///< an event descriptor (eventfd); 1 is added when the request has ended
    uint8_t SRB_Rsvd2[20] = {};
    uint8_t CDBByte[16] = {};
    uint8_t SenseArea[16] = {};
};

struct SRB_HAInquiry : SRB_Header {
    uint8_t HA_Count = 0, HA_SCSI_ID = 0;
    uint8_t HA_ManagerId[16] = {}, HA_Identifier[16] = {};
    uint8_t HA_Unique[16] = {}; ///< [3]: how many targets there can be
    uint16_t HA_Rsvd1 = 0;
};

struct SRB_Abort : SRB_Header {
    SRB_Header* SRB_ToAbort = nullptr;
};

/// Exports: number of adapters in bits 0 to 7, status in bits 8 to 15; and the status of a request.
using GetASPI32SupportInfo_t = uint32_t (*)();
using SendASPI32Command_t = uint32_t (*)(SRB_Header* request);
