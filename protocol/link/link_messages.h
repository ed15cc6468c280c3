#pragma once
// The registered messages of the robot link. The names are the contract; the numbers hold for one
// session.

#include "platform/core/messages.h"

// Between link server, link clients and their observer windows.
inline const uint32_t kLinkConnect = RegisterWindowMessage("VeltYrtLUMEXConnect");
inline const uint32_t kLinkDisconnect = RegisterWindowMessage("VeltYrtLUMEXDisconnect");
inline const uint32_t kLinkSemantics = RegisterWindowMessage("VeltYrtLUMEXSemantics");
inline const uint32_t kLinkInputSemantics = RegisterWindowMessage("VeltYrtLUMEXInputSemantics");
inline const uint32_t kLinkSensorData = RegisterWindowMessage("VeltYrtLUMEXSensorData");
inline const uint32_t kLinkSensorEnable = RegisterWindowMessage("VeltYrtLUMEXSensorEnable");
inline const uint32_t kLinkSensorDisable = RegisterWindowMessage("VeltYrtLUMEXSensorDisable");
inline const uint32_t kLinkServerLock = RegisterWindowMessage("VeltYrtLUMEXServerLock");
inline const uint32_t kLinkClientUpdate = RegisterWindowMessage("VeltYrtLUMEXClientUpdate");
inline const uint32_t kLinkUploading = RegisterWindowMessage("VeltYrtMMFTPSending");
inline const uint32_t kLinkImageUpdate = RegisterWindowMessage("VeltYrtImageTPUpdate");
inline const uint32_t kLinkImageUpdate2 = RegisterWindowMessage("VeltYrtImageTPUpdate2");
inline const uint32_t kLinkImageChange = RegisterWindowMessage("VeltYrtImageTPChange");
inline const uint32_t kLinkAudioUpdate = RegisterWindowMessage("VeltYrtAudioTPUpdate");
inline const uint32_t kLinkProductId = RegisterWindowMessage("VeltYrtLUMEXProductID");
inline const uint32_t kLinkBatteryLevel = RegisterWindowMessage("VeltYrtLUMEXBatteryLevel");
inline const uint32_t kLinkRemoteNotify = RegisterWindowMessage("VeltYrtLUMEXRemoteNotify");

/// lParam of kLinkDisconnect.
enum DisconnectReason : LPARAM {
    kLinkEnded = 0,
    kLoginFailed = 1, ///< the robot has refused it, or the user has cancelled it
};

// Between link server and link clients only.
inline const uint32_t kLinkHello = RegisterWindowMessage("VeltYrtLUMEXHello");
inline const uint32_t kLinkGoodbye = RegisterWindowMessage("VeltYrtLUMEXGoodbye");
inline const uint32_t kLinkKeepAliveRequest = RegisterWindowMessage("VeltYrtLUMEXKeepAliveRequest");
inline const uint32_t kLinkKeepAliveNotify = RegisterWindowMessage("VeltYrtLUMEXKeepAliveNotify");
