#pragma once
// The registered messages of the robot link. The names are the contract; the numbers hold for one
// session.

#include "platform/core/messages.h"

// Between link server, link clients and their observer windows.
inline const uint32_t WM_LUMEX_CONNECT = RegisterWindowMessage("VeltYrtLUMEXConnect");
inline const uint32_t WM_LUMEX_DISCONNECT = RegisterWindowMessage("VeltYrtLUMEXDisconnect");
inline const uint32_t WM_LUMEX_SEMANTICS = RegisterWindowMessage("VeltYrtLUMEXSemantics");
inline const uint32_t WM_LUMEX_INPUTSEMANTICS = RegisterWindowMessage("VeltYrtLUMEXInputSemantics");
inline const uint32_t WM_LUMEX_SENSORDATA = RegisterWindowMessage("VeltYrtLUMEXSensorData");
inline const uint32_t WM_LUMEX_SENSORENABLE = RegisterWindowMessage("VeltYrtLUMEXSensorEnable");
inline const uint32_t WM_LUMEX_SENSORDISABLE = RegisterWindowMessage("VeltYrtLUMEXSensorDisable");
inline const uint32_t WM_LUMEX_SERVERLOCK = RegisterWindowMessage("VeltYrtLUMEXServerLock");
inline const uint32_t WM_LUMEX_CLIENTUPDATE = RegisterWindowMessage("VeltYrtLUMEXClientUpdate");
inline const uint32_t WM_MMFTP_SENDING = RegisterWindowMessage("VeltYrtMMFTPSending");
inline const uint32_t WM_IMAGETP_UPDATE = RegisterWindowMessage("VeltYrtImageTPUpdate");
inline const uint32_t WM_IMAGETP_UPDATE2 = RegisterWindowMessage("VeltYrtImageTPUpdate2");
inline const uint32_t WM_IMAGETP_CHANGE = RegisterWindowMessage("VeltYrtImageTPChange");
inline const uint32_t WM_AUDIOTP_UPDATE = RegisterWindowMessage("VeltYrtAudioTPUpdate");
inline const uint32_t WM_LUMEX_PRODUCTID = RegisterWindowMessage("VeltYrtLUMEXProductID");
inline const uint32_t WM_LUMEX_BATTERYLEVEL = RegisterWindowMessage("VeltYrtLUMEXBatteryLevel");
inline const uint32_t WM_LUMEX_REMOTENOTIFY = RegisterWindowMessage("VeltYrtLUMEXRemoteNotify");

/// lParam of WM_LUMEX_DISCONNECT.
enum DisconnectReason : LPARAM {
    kLinkEnded = 0,
    kLoginFailed = 1, ///< the robot has refused it, or the user has cancelled it
};

// Between link server and link clients only.
inline const uint32_t WM_LUMEX_HELLO = RegisterWindowMessage("VeltYrtLUMEXHello");
inline const uint32_t WM_LUMEX_GOODBYE = RegisterWindowMessage("VeltYrtLUMEXGoodbye");
inline const uint32_t WM_LUMEX_KEEPALIVEREQUEST =
    RegisterWindowMessage("VeltYrtLUMEXKeepAliveRequest");
inline const uint32_t WM_LUMEX_KEEPALIVENOTIFY =
    RegisterWindowMessage("VeltYrtLUMEXKeepAliveNotify");
