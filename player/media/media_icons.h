#pragma once
// The pictures of tree, list and folder box. Their numbers are part of their names.

#include "base/program.h"

#include <string>

/// Of a kind there are two in a row; this is the one at rest, and the chosen one comes before it.
enum TreeIcon {
    kTreeIconLibrary = 1,
    kTreeIconRadio = 3,
    kTreeIconFeeds = 5,
    kTreeIconMotions = 7,
    kTreeIconSpeechTexts = 9,
    kTreeIconSpeechTextsInBox = 11,
    kTreeIconPlaylists = 13,
    kTreeIconDrive = 15,
    kTreeIconFolder = 17,
    kTreeIconCollection = 19,
    kTreeIconFile = 21,
    kTreeIconRadioFolder = 23,
    kTreeIconStation = 25,
    kTreeIconMotionGroup = 27,
    kTreeIconMotion = 29,
    kTreeIconSpeechText = 31,
    kTreeIconPlaylist = 35,
    kTreeIconTrack = 37,
    kTreeIconFeed = 39,
    // These stand alone.
    kTreeIconFailed = 40,
    kTreeIconLoading = 41,
    kTreeIconCount,
};

constexpr int chosenIcon(TreeIcon icon) {
    return icon >= kTreeIconFailed ? icon : icon - 1;
}

enum ListIcon {
    kListIconFolder = 15,
    kListIconFile = 17,
    kListIconRadioFolder = 19,
    kListIconStation = 21,
    kListIconMotionGroup = 23,
    kListIconMotion = 25,
    kListIconSpeechText = 27,
    kListIconPlaylist = 31,
    kListIconTrack = 33,
    kListIconFeed = 35,
    kListIconFailed = 36,
    kListIconLoading = 37,
    kListIconUnavailable = 38,
    kListIconCount,
};

/// Gives the control the pictures "ICON_0_<window>" and on.
template <class Control>
void addIcons(Control& control, const std::string& window, int count) {
    for (int i = 0; i < count; ++i)
        control.AddIcon(
            GetLanguageModule(),
            WSTRING::ConstructFromAnsi(("ICON_" + std::to_string(i) + "_" + window).c_str()));
}
