#include "player/media/mediatime.h"

#include "base/record.h"

std::optional<int64_t> MEDIATIMELISTCTRL1::MEDIATIME::Read(const char16_t* path) {
    int64_t milliseconds = 0;
    const bool isKnown = graph_.Open(path) && graph_.GetDurationMs(&milliseconds);
    graph_.Release();
    return isKnown ? std::optional(milliseconds) : std::nullopt;
}

bool MEDIATIME_QUEUE::Poll(int* id, double* milliseconds, bool* ok) {
    const auto job = FileQueue::Poll();
    if (!job)
        return false;
    setOut(id, job->key);
    setOut(milliseconds, double(job->result.value_or(0)));
    setOut(ok, job->result.has_value());
    return true;
}
