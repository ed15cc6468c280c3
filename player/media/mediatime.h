#pragma once

#include "audio/playback/audiofile_graph.h"
#include "base/filequeue.h"

namespace MEDIATIMELISTCTRL1 {

/// Finds out how long a media file plays, which takes opening it.
class MEDIATIME {
public:
    /// In milliseconds; none for what cannot be played or has no length.
    std::optional<int64_t> Read(const char16_t* path);
    void Cancel() { graph_.Cancel(); }

private:
    AUDIOFILE_GRAPH graph_;
};

} // namespace MEDIATIMELISTCTRL1

/// The play times of a list: `Add(path, id)` for each file, `Clear()` when the list changes, and
/// `Poll` from a timer. Destroying it does not wait for a slow file.
class MEDIATIME_QUEUE : FileQueue<MEDIATIMELISTCTRL1::MEDIATIME> {
public:
    using FileQueue::Add;
    using FileQueue::Clear;

    /// True when a result is handed out: in the order of `Add`, 0 for a file that is not ok. Each
    /// out may be null.
    bool Poll(int* id, double* milliseconds, bool* ok);
};
