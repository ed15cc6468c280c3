#pragma once
// Limits, fixed numbers and fixed texts that more than one window uses.

#include "platform/core/types.h"

// How much the library takes.

/// Files taken from one scanned folder, and the tracks of one album.
constexpr int GetMaxFileItems() {
    return 300;
}
/// Files are added to a folder only while it has fewer children.
constexpr int GetMaxFolderFiles() {
    return 500;
}
constexpr int GetMaxSpeechTexts() {
    return 300;
}
/// In 16-bit units.
constexpr int GetMaxSpeechTextLength() {
    return 255;
}
constexpr int GetMaxPlaylists() {
    return 100;
}
constexpr int GetMaxPlaylistItems() {
    return 300;
}
constexpr int GetMaxRadioFolders() {
    return 100;
}
constexpr int GetMaxFeeds() {
    return 300;
}
constexpr int GetMaxVoiceItems() {
    return 300;
}
/// Artists taken from the media lister.
constexpr int GetLibraryImportLimitA() {
    return 500;
}
/// Albums taken from the media lister.
constexpr int GetLibraryImportLimitB() {
    return 500;
}
constexpr int GetMaxTimedEntries() {
    return 10000;
}
/// Timed entries that may wait for their turn.
constexpr int GetDueQueueSize() {
    return 3;
}
constexpr int GetMaxMovies() {
    return 400;
}

// The robot.

constexpr const char16_t* GetDefaultRobotName() {
    return u"KOVA";
}
constexpr int GetSubIdCount() {
    return 20;
}
constexpr int GetReconnectIntervalMs() {
    return 60000;
}
struct BatteryThresholds {
    double arm;   ///< above it, a later fall counts
    double start; ///< below it, the robot goes to its station
};
constexpr BatteryThresholds GetBatteryThresholds() {
    return {0.36, 0.35};
}
/// Units of text that lie at least between two gestures.
constexpr int GetKeywordMatchLimit() {
    return 15;
}

// Sound and pictures.

constexpr int GetStreamBufferSeconds() {
    return 20;
}
/// In milliseconds.
constexpr int GetSoundDelayMax() {
    return 3000;
}
constexpr int GetSoundPanelDefault() {
    return 3000;
}
constexpr float GetFileOpenFactor() {
    return 1.3f;
}
constexpr SIZE GetPhotoSize() {
    return {412, 318};
}
struct RecorderConstants {
    int framesPerSecond;
    int64_t duration; ///< in steps of 100 ns
    int intervalMs;
};
constexpr RecorderConstants GetRecorderConstants() {
    return {15, 30'000'000, 1000};
}

// Windows.

/// How buttons fade.
struct PanelTimerDefaults {
    int intervalMs;
    int steps;
};
constexpr PanelTimerDefaults GetPanelTimerDefaults() {
    return {30, 5};
}
constexpr int GetNeckPanelLimit() {
    return 200;
}
constexpr int Get3dPageArgument() {
    return 1;
}

// The diary and the weblog.

constexpr SIZE GetDiaryImageSize() {
    return {212, 165};
}
constexpr int GetDiaryDaysBack() {
    return 40;
}
constexpr int GetPoseIllustrationCount() {
    return 20;
}
constexpr const char16_t* GetBlogHttpUserAgent() {
    return u"Quillon/2.0";
}
constexpr const char16_t* GetDiaryHttpUserAgent() {
    return GetBlogHttpUserAgent();
}

// Kinds of files. The filters have the form that `ShowFileDialog` takes.

constexpr const char16_t* GetMediaFileFilter() {
    return u"MediaFile(*.wav,*.mp3,*.wma,*.wmv,*.asf)\0*.wav;*.mp3;*.wma;*.wmv;*.asf\0";
}
constexpr const char16_t* GetTextureFileFilter() {
    return u"TextureFile(*.bmp)\0*.bmp\0";
}
constexpr int GetMediaFileTypeCount() {
    return 5;
}
/// An extension without its dot; `index` is below the count.
constexpr const char16_t* GetMediaFileType(int index) {
    constexpr const char16_t* kTypes[GetMediaFileTypeCount()] = {u"wav", u"mp3", u"wma", u"wmv",
                                                                 u"asf"};
    return kTypes[index];
}
