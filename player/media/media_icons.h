#pragma once
// The pictures of tree, list and folder box. Their numbers are part of their names.

#include "base/program.h"

#include <string>

/// Of a kind there are two in a row; this is the one at rest, and the chosen one comes before it.
enum TreeIcon {
    TREE_ICON_LIBRARY = 1,
    TREE_ICON_RADIO = 3,
    TREE_ICON_FEEDS = 5,
    TREE_ICON_MOTIONS = 7,
    TREE_ICON_SPEECH_TEXTS = 9,
    TREE_ICON_SPEECH_TEXTS_IN_BOX = 11,
    TREE_ICON_PLAYLISTS = 13,
    TREE_ICON_DRIVE = 15,
    TREE_ICON_FOLDER = 17,
    TREE_ICON_COLLECTION = 19,
    TREE_ICON_FILE = 21,
    TREE_ICON_RADIO_FOLDER = 23,
    TREE_ICON_STATION = 25,
    TREE_ICON_MOTION_GROUP = 27,
    TREE_ICON_MOTION = 29,
    TREE_ICON_SPEECH_TEXT = 31,
    TREE_ICON_PLAYLIST = 35,
    TREE_ICON_TRACK = 37,
    TREE_ICON_FEED = 39,
    // These stand alone.
    TREE_ICON_FAILED = 40,
    TREE_ICON_LOADING = 41,
    TREE_ICON_COUNT,
};

constexpr int chosenIcon(TreeIcon icon) {
    return icon >= TREE_ICON_FAILED ? icon : icon - 1;
}

enum ListIcon {
    LIST_ICON_FOLDER = 15,
    LIST_ICON_FILE = 17,
    LIST_ICON_RADIO_FOLDER = 19,
    LIST_ICON_STATION = 21,
    LIST_ICON_MOTION_GROUP = 23,
    LIST_ICON_MOTION = 25,
    LIST_ICON_SPEECH_TEXT = 27,
    LIST_ICON_PLAYLIST = 31,
    LIST_ICON_TRACK = 33,
    LIST_ICON_FEED = 35,
    LIST_ICON_FAILED = 36,
    LIST_ICON_LOADING = 37,
    LIST_ICON_UNAVAILABLE = 38,
    LIST_ICON_COUNT,
};

/// Gives the control the pictures "ICON_0_<window>" and on.
template <class Control>
void addIcons(Control& control, const std::string& window, int count) {
    for (int i = 0; i < count; ++i)
        control.AddIcon(
            GetLanguageModule(),
            WSTRING::ConstructFromAnsi(("ICON_" + std::to_string(i) + "_" + window).c_str()));
}
