#pragma once

#include "platform/net/http.h"
#include "player/diary/diary_readers.h"

struct PLAYER_SETTINGS;

/// The robot's web server, and how to be let in.
struct RobotWeb {
    enum class Result { Fetched, Cancelled, Failed, LoginRefused, NotImplemented };

    /// The chosen robot of the settings; `address` is empty when none is chosen.
    static RobotWeb of(const PLAYER_SETTINGS& settings);
    /// For developers: the text of "TestIp.txt" in the data folder, as it is, takes the place of
    /// the robot's address.
    void useTestAddress();

    /// These block, until the answer is there or `progress.cancel` is set.
    Result fetch(const WSTRING& path, std::string& bytes, platform::HttpProgress& progress) const;
    Result ReadAlbumPage(OwnerThumbnails& names, platform::HttpProgress& progress) const;

    bool operator==(const RobotWeb&) const = default;

    std::string address; ///< "http://192.168.0.20"
    WSTRING user, password;
};
