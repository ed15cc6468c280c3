#include "player/sound/sound_opener.h"

#include "player/sound/streamctrl.h"

SoundOpener::SoundOpener(Open open)
    : graph_(STREAMCTRL1::STREAMCTRL::NewGraph()), open_(std::move(open)) {
    Start(); // without a thread it is done, and has failed
}

SoundOpener::~SoundOpener() {
    Cancel();
    Wait();
}

void SoundOpener::Cancel() {
    if (graph_)
        graph_->Cancel();
}

Unawaited<SOUND_GRAPH> SoundOpener::Take() {
    return IsDone() && isOpen_ ? std::move(graph_) : nullptr;
}
