#include "player/sound/sound_opener.h"

SOUND_OPENER::SOUND_OPENER(std::unique_ptr<SOUND_GRAPH> graph, Open open)
    : graph_(std::move(graph)), open_(std::move(open)) {
    Start(); // without a thread it is done, and has failed
}

SOUND_OPENER::~SOUND_OPENER() {
    Cancel();
    Wait();
}

void SOUND_OPENER::Cancel() {
    if (graph_)
        graph_->Cancel();
}

std::unique_ptr<SOUND_GRAPH> SOUND_OPENER::Take() {
    return IsDone() && isOpen_ ? std::move(graph_) : nullptr;
}
