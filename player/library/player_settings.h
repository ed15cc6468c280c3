#pragma once

#include "player/library/blog_account.h"
#include "player/library/connect_info.h"

/// One of the people that the robot knows.
struct OWNER_ENTRY {
    WSTRING name;
    uint32_t value1 = 0, value2 = 0; ///< month and day of the birthday

    OWNER_ENTRY() { ResetName(); }
    /// To the word for an owner in the user's language.
    void ResetName();

    bool Write(FILEWRITER& writer) const;
    bool Read(FILEREADER& reader);

    bool operator==(const OWNER_ENTRY&) const = default;
};

/// What the settings sheet edits. A plain value; a new one holds the defaults.
struct PLAYER_SETTINGS {
    static constexpr int kOwnerCount = 3;
    using Color = std::array<uint8_t, 3>;

    // The robot. Its login serves the connection and its web pages; never log it.
    bool webLoginOn = false;
    WSTRING webUser, webPassword;
    KOVA_CONNECT_INFO connection;
    bool connectCheck = true; ///< connect when the program starts
    bool reconnect = true;    ///< try again after the link was lost

    // Options.
    int32_t soundOutMode = 7;          ///< format of the sound to the robot
    int32_t micMode = 0;               ///< and of its microphone
    int32_t sensorSkipRate = 5;        ///< the higher, the less often
    int32_t imageMode = 1;             ///< 0 large, 1 medium, 2 small
    int32_t soundDelayMs = 1000;       ///< of the computer's own sound
    bool soundOutFlag = false;         ///< the robot's speaker stays open between sounds
    bool optionFlag1 = true;           ///< react to cards
    bool postureCheck = true;          ///< react to voice commands
    bool voiceCommandFlag = true;      ///< take the robot under remote control for both
    bool lowBatteryAction = false;     ///< go to the station when the battery is low
    int32_t remoteLimitMs = 7'200'000; ///< without input until the robot is set free; 0 for never

    // The 3D view.
    WSTRING view3dText1;                     ///< path of the background picture
    WSTRING view3dText2;                     ///< and of the floor's
    Color view3dColor1 = {0xFF, 0xFF, 0xFF}; ///< first light
    Color view3dColor2 = {0xFF, 0xFF, 0xFF}; ///< second light
    Color view3dColor3 = {0xFF, 0xFF, 0xFF}; ///< ambient light

    // Recording.
    int32_t recWithSound = 1; ///< the type of file
    bool recFlag = true;      ///< with sound
    int32_t recValue1 = 0;    ///< by triggers instead of all the time
    int32_t recValue2 = 10;   ///< the interval
    bool autoRec1On = true;   ///< the first trigger
    int32_t autoRec1Value = 1;
    bool autoRec2On = true; ///< the second trigger
    int32_t autoRec2Value = 1;
    bool recLimitOn = true; ///< the robot may ask for a recording
    int32_t recSegmentMinutes = 5;
    WSTRING recFolder;
    bool recMarker = true;

    BLOG_ACCOUNT_LIST blog;
    std::array<OWNER_ENTRY, kOwnerCount> owners;
    WSTRING robotName;

    PLAYER_SETTINGS();

    /// False, with empty texts, while the login is switched off.
    bool GetWebLogin(WSTRING* user, WSTRING* password) const;

    bool Write(FILEWRITER& writer) const;
    /// False, with nothing changed, when the record is damaged.
    bool Read(FILEREADER& reader);

    bool operator==(const PLAYER_SETTINGS&) const = default;
};
