#pragma once
// What a descriptor that a thread waits for stands for.

#include <cstdint>
#include <sys/epoll.h>

namespace platform {

enum class Source : uint32_t { WakeUp, Listener, Line, Watch };

inline uint64_t tag(Source source, uint32_t number) {
    return uint64_t(source) << 32 | number;
}

inline void control(int epoll, int operation, int descriptor, uint32_t events, uint64_t data) {
    epoll_event event = {};
    event.events = events;
    event.data.u64 = data;
    epoll_ctl(epoll, operation, descriptor, &event);
}

} // namespace platform
