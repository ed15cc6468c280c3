#pragma once

#include "platform/net/http.h"
#include "player/diary/diary_readers.h"
#include "ui/graphics/image_store.h"

struct PLAYER_SETTINGS;

/// The robot's web server, and how to be let in.
struct RobotWeb {
    enum class Result { Fetched, Cancelled, Failed, LoginRefused, NotImplemented };
    /// In bytes. The list of ten years of days is less than half as long.
    static constexpr uint64_t kLargestText = 1 << 20, kLargestPhoto = 4 << 20;

    /// The chosen robot of the settings; `address` is empty when none is chosen.
    static RobotWeb of(const PLAYER_SETTINGS& settings);
    /// For developers: the text of "TestIp.txt" in the data folder, as it is, takes the place of
    /// the robot's address.
    void useTestAddress();

    /// These block, until the answer is there or `progress.cancel` is set.
    Result fetch(const WSTRING& path, std::string& bytes, platform::HttpProgress& progress,
                 uint64_t sizeLimit = kLargestText) const;
    Result ReadAlbumPage(OwnerThumbnails& names, platform::HttpProgress& progress) const;

    bool operator==(const RobotWeb&) const = default;

    std::string address; ///< "http://192.168.0.20"
    WSTRING user, password;
};

/// Empty for all but a JPEG of a size that the robot's camera can have.
ui::Image decodeRobotPhoto(std::string_view bytes);
