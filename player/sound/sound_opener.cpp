#include "player/sound/sound_opener.h"

SoundOpener::SoundOpener(std::unique_ptr<SOUND_GRAPH> graph, Open open)
    : graph_(std::move(graph)), open_(std::move(open)) {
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

std::unique_ptr<SOUND_GRAPH> SoundOpener::Take() {
    return IsDone() && isOpen_ ? std::move(graph_) : nullptr;
}
