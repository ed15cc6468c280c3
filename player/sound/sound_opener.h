#pragma once

#include <functional>

#include "base/thread.h"
#include "player/sound/sound_graph.h"

/// Opens one sound on a worker: a silent server holds its caller for 15 s, a stuck drive for 10.
class SoundOpener : private THREAD_thread1 {
public:
    using Open = std::function<bool(SOUND_GRAPH&)>;

    /// Begins at once.
    SoundOpener(std::unique_ptr<SOUND_GRAPH> graph, Open open);
    /// Waits for the worker: whoever must not wait keeps the object until it `IsDone`.
    ~SoundOpener() override;

    bool IsDone() const { return IsFinished(); }
    /// Ends the wait for a server; it does not reach a drive.
    void Cancel();
    /// When it is done: the sound, null when it could not be opened.
    std::unique_ptr<SOUND_GRAPH> Take();

private:
    void Run() override { isOpen_ = open_(*graph_); }

    std::unique_ptr<SOUND_GRAPH> graph_;
    Open open_;
    bool isOpen_ = false;
};
