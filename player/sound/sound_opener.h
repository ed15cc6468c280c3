#pragma once

#include <functional>

#include "base/aside.h"
#include "base/thread.h"
#include "player/sound/sound_graph.h"

/// Opens one sound on a worker: a silent server holds its caller for 15 s, a stuck drive for 10,
/// and a file on a share that is out of reach for good.
class SoundOpener : private THREAD_thread1 {
public:
    using Open = std::function<bool(SOUND_GRAPH&)>;

    /// Begins at once.
    explicit SoundOpener(Open open);
    /// Waits for the worker: see Unawaited.
    ~SoundOpener() override;

    bool IsDone() const { return IsFinished(); }
    /// Ends the wait for a server; it reaches neither a drive nor a file.
    void Cancel();
    /// When it is done: the sound, null when it could not be opened.
    Unawaited<SOUND_GRAPH> Take();

private:
    void Run() override { isOpen_ = open_(*graph_); }

    Unawaited<SOUND_GRAPH> graph_;
    Open open_;
    bool isOpen_ = false;
};
