#pragma once
// The stand-in's own small event loop, sockets and timers on one thread. It shares nothing with
// the programs that it is there to test.

#include <poll.h>

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace standin {

using Time = std::chrono::steady_clock::time_point;
using Milliseconds = std::chrono::milliseconds;

class Loop {
public:
    Loop();
    ~Loop();

    void start();
    /// Ends the thread; what was waiting is dropped.
    void stop();
    /// Runs it on the loop's thread, soon or after a time. From any thread.
    void post(std::function<void()> work, Milliseconds delay = Milliseconds(0));
    /// Runs it on the loop's thread and returns when it is done; directly when that thread calls,
    /// or none runs.
    void call(const std::function<void()>& work);

    // On the loop's thread only.
    using Ready = std::function<void(short events)>;
    void watch(int descriptor, short events, Ready ready);
    void unwatch(int descriptor);

private:
    struct Watch {
        short events;
        Ready ready;
    };
    void run();
    int runDue();
    void wake();

    std::thread thread_;
    std::map<int, Watch> watches_;
    std::mutex mutex_; // guards what follows
    std::multimap<Time, std::function<void()>> due_;
    bool stopping_ = false;
    int wake_ = -1;
};

/// How bytes leave the robot, for tests of the other side's patience.
struct Pacing {
    Milliseconds delay{0};    ///< before each send
    bool singleBytes = false; ///< one byte a packet
    bool mute = false;        ///< nothing leaves; what is said meanwhile does when it is over
};

/// One TCP connection. Its owner may delete it inside its callbacks.
class Stream {
public:
    /// Takes over a connected or connecting descriptor.
    Stream(Loop& loop, int descriptor, const Pacing& pacing);
    ~Stream();
    Stream(const Stream&) = delete;
    Stream& operator=(const Stream&) = delete;

    /// Called with all that has gathered; answers how much of it is used up. 0: wait for more.
    std::function<size_t(std::span<const uint8_t>)> onBytes;
    std::function<void()> onClosed;

    void send(std::span<const uint8_t> bytes);
    void send(std::string_view text);
    /// Closes once all is sent.
    void finish();

private:
    void ready(short events);
    void release(size_t bytes);
    void awaitVoice();
    void flush();

    Loop& loop_;
    int descriptor_;
    const Pacing& pacing_;
    std::vector<uint8_t> in_, out_;
    size_t released_ = 0; ///< bytes of `out_` whose delay is over
    size_t heldBack_ = 0; ///< likewise, while the robot is mute
    bool finishing_ = false;
    bool ended_ = false;            ///< by the other side
    std::shared_ptr<Stream*> self_; ///< emptied by the destructor, for timers and callbacks
};

/// -1 when the address or port cannot be had. Port 0 lets the system choose.
int listenOn(const std::string& address, uint16_t port);
int acceptFrom(int listener);
int bindDatagrams(const std::string& address, uint16_t port);
/// Begins to connect, from our own address.
int connectFrom(const std::string& ownAddress, uint32_t address, uint16_t port);
uint16_t portOf(int descriptor);
void sendDatagram(int descriptor, uint32_t address, uint16_t port, std::span<const uint8_t> bytes);

} // namespace standin
