#pragma once

#include "base/array.h"

namespace MEDIALISTER1 {

class READ_INTERFACE {
public:
    /// With 0 before the helper starts, then with 1, 2, ... every 300 ms while it is waited for.
    virtual void OnProgress(int counter) = 0;

protected:
    ~READ_INTERFACE() = default;
};

/// How long the helper is waited for. After that it runs on alone, and the export of its last run
/// is read.
enum class HelperRun {
    ToItsEnd,
    OneSecond, ///< at the start of the program, which a large music folder must not hold up
    None,      ///< it is not started: the export is read as it stands
};

/// The music of this computer by album and by artist. The constructor does all the work: it runs
/// the helper `medialister` and reads its export. Without a sound export both groups are empty.
class PLAYER_LIBRARY {
public:
    enum Group { kAlbums, kArtists };

    explicit PLAYER_LIBRARY(READ_INTERFACE* progress, HelperRun run = HelperRun::ToItsEnd);

    /// Process id of the helper when it was still running as the wait ended, else 0.
    uint32_t GetRunningHelper() const { return runningHelper_; }

    // 0, an empty text or false for an index that names nothing.
    int GetListCount(int group) const;
    WSTRING GetListName(int group, int list) const;
    int GetMediaCount(int group, int list) const;
    bool GetMedia(int group, int list, int index, WSTRING* fileName, WSTRING* filePath) const;

private:
    struct MediaEntry {
        WSTRING fileName, filePath;
    };
    struct MediaList {
        WSTRING name;
        ARRAY<MediaEntry> entries;
    };

    class ExportReader;

    void RunHelper(READ_INTERFACE* progress, HelperRun run);
    void ReadFile();
    const MediaList* find(int group, int list) const;

    ARRAY<MediaList> groups_[2];
    uint32_t runningHelper_ = 0;
};

} // namespace MEDIALISTER1
