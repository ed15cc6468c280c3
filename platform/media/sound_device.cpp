#include "platform/media/sound_device.h"

#include <SDL.h>
#include <dlfcn.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdarg>
#include <cstring>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>

#include "platform/core/clock.h"

namespace platform {
namespace {

constexpr int kStepsPerSecond = 100; // how often a device takes or brings sound, about
/// Each look tries all sound servers and cards, so the looks become rare when they bring nothing.
constexpr std::chrono::seconds kLookForLostDevice(1), kLookRarely(10);
constexpr int kQuickLooks = 60;

/// SDL's table of open devices has no lock of its own.
std::mutex devicesMutex;
int openDevices = 0;
std::atomic<int> lostDevices = 0;

/// False when the user has asked for no sound. The library's own stand-in keeps bad time; ours is
/// better.
bool startSound() {
    static const bool isWanted = [] {
        // Else a program with sound survives Ctrl+C and the end of the session.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_InitSubSystem(SDL_INIT_AUDIO);
        const char* driver = SDL_GetCurrentAudioDriver();
        return !driver || strcmp(driver, "dummy") != 0;
    }();
    return isWanted;
}

/// SDL keeps to the driver that it found at its start, and would miss a sound server that has come
/// since. Choosing anew closes all devices.
void chooseDriverAgain() {
    const std::scoped_lock lock(devicesMutex);
    if (openDevices > 0)
        return;
    SDL_AudioQuit();
    SDL_AudioInit(nullptr);
}

/// For this thread. ALSA prints eight lines whenever it finds no device; once is enough.
void silenceAlsa() {
    using Handler = void (*)(const char*, int, const char*, int, const char*, va_list);
    if (void* setHandler = dlsym(RTLD_DEFAULT, "snd_lib_error_set_local"))
        reinterpret_cast<Handler (*)(Handler)>(setHandler)([](auto...) {});
}

bool isKnown(const SoundFormat& format) {
    return (format.bits == 8 || format.bits == 16) && format.channels >= 1 &&
           format.channels <= 2 && format.rate >= 4000 && format.rate <= 192000;
}

size_t framesOfStep(int rate, size_t ringFrames, SoundReserve reserve) {
    constexpr size_t kAmpleMs = 80;
    size_t frames = 64;
    while (frames * kStepsPerSecond < size_t(rate))
        frames *= 2;
    if (reserve == SoundReserve::Short)
        return frames;
    return std::max(frames, std::min(size_t(rate) * kAmpleMs / 1000, ringFrames / 4));
}

/// The ring is shared with the device's thread, which must not wait for a lock. Its bytes are
/// exchanged one by one: where both sides meet, which they should not, a crackle is the worst.
void copyIn(uint8_t* ring, const uint8_t* bytes, size_t count) {
    for (size_t i = 0; i < count; ++i)
        std::atomic_ref(ring[i]).store(bytes[i], std::memory_order_relaxed);
}
void copyOut(uint8_t* ring, uint8_t* bytes, size_t count) {
    for (size_t i = 0; i < count; ++i)
        bytes[i] = std::atomic_ref(ring[i]).load(std::memory_order_relaxed);
}

} // namespace

std::vector<std::string> soundDevices(SoundDirection direction) {
    const std::scoped_lock lock(devicesMutex);
    std::vector<std::string> names;
    const int capture = direction == SoundDirection::Capture;
    for (int i = 0; startSound() && i < SDL_GetNumAudioDevices(capture); ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, capture))
            names.push_back(name);
    return names;
}

bool isSoundDeviceLost() {
    return lostDevices > 0;
}

struct SoundLoop::State {
    SoundDirection direction;
    SoundFormat format;
    std::string deviceName;
    SDL_AudioSpec wanted{};

    std::mutex mutex; ///< between the keeper and the others; never held to open or close a device
    SDL_AudioDeviceID device = 0; ///< 0 while the silent one stands in
    std::atomic<bool> running = false;
    std::jthread keeper;

    std::vector<uint8_t> ring;
    struct Place {
        uint32_t taken = 0;    ///< offset up to which the device has taken or brought sound
        uint32_t lastStep = 0; ///< bytes of its last step
    };
    std::atomic<Place> place;
    std::atomic<int> writes = 0; ///< counts them, so that the device sees what it plays

    int64_t began = 0; ///< of a silent device

    ~State() {
        keeper = {};
        closeDevice(device);
    }

    SDL_AudioDeviceID openDevice() const {
        const std::scoped_lock lock(devicesMutex);
        const SDL_AudioDeviceID opened =
            SDL_OpenAudioDevice(deviceName.empty() ? nullptr : deviceName.c_str(),
                                direction == SoundDirection::Capture, &wanted, nullptr, 0);
        openDevices += opened != 0;
        return opened;
    }
    static void closeDevice(SDL_AudioDeviceID opened) {
        if (!opened)
            return;
        const std::scoped_lock lock(devicesMutex);
        SDL_CloseAudioDevice(opened);
        --openDevices;
    }

    /// A device that was lost goes on taking its steps, unheard, until there is one to take over.
    void keepDevice(std::stop_token stop) {
        silenceAlsa();
        std::condition_variable_any never;
        bool isCounted = false;
        int looks = 0; ///< in vain
        const auto countAsLost = [&](bool isLost) {
            if (direction == SoundDirection::Play && std::exchange(isCounted, isLost) != isLost)
                lostDevices += isLost ? 1 : -1;
        };
        std::unique_lock lock(mutex);
        while (!never.wait_for(lock, stop, looks < kQuickLooks ? kLookForLostDevice : kLookRarely,
                               [&] { return stop.stop_requested(); })) {
            if (device && SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED)
                continue;
            ++looks;
            lock.unlock();
            chooseDriverAgain();
            const SDL_AudioDeviceID next = openDevice();
            countAsLost(next == 0);
            if (next) {
                closeDevice(changeTo(next));
                looks = 0;
            }
            lock.lock();
        }
        countAsLost(false);
    }

    /// It goes on where the one before has stopped, which is returned.
    SDL_AudioDeviceID changeTo(SDL_AudioDeviceID next) {
        const std::scoped_lock lock(mutex);
        if (device)
            SDL_PauseAudioDevice(device, 1);
        else
            place = Place{.taken = uint32_t(silentCursor())};
        SDL_PauseAudioDevice(next, !running);
        return std::exchange(device, next);
    }

    static void onDevice(void* self, uint8_t* bytes, int size) {
        static_cast<State*>(self)->step(bytes, size_t(size));
    }
    void step(uint8_t* bytes, size_t size) {
        writes.load(std::memory_order_acquire);
        size_t taken = place.load(std::memory_order_relaxed).taken;
        for (size_t done = 0; done < size;) {
            const size_t part = std::min(size - done, ring.size() - taken);
            if (direction == SoundDirection::Play)
                copyOut(&ring[taken], bytes + done, part);
            else
                copyIn(&ring[taken], bytes + done, part);
            done += part;
            taken = (taken + part) % ring.size();
        }
        place.store({uint32_t(taken), uint32_t(std::min(size, ring.size()))},
                    std::memory_order_release);
    }

    Place placeNow() {
        const std::scoped_lock lock(mutex);
        return device ? place.load(std::memory_order_acquire)
                      : Place{.taken = uint32_t(silentCursor())};
    }
    size_t silentCursor() const {
        const int64_t micros = running ? clock().steadyMicros() - began : 0;
        const uint64_t frames = uint64_t(micros) * uint64_t(format.rate) / 1'000'000;
        return size_t(frames * format.frameSize() % ring.size());
    }
};

SoundLoop::SoundLoop() = default;

SoundLoop::~SoundLoop() {
    close();
}

bool SoundLoop::open(SoundDirection direction, const std::string& device, const SoundFormat& format,
                     size_t size, SoundReserve reserve) {
    close();
    if (!isKnown(format) || size == 0)
        return false;
    auto state = std::make_unique<State>();
    state->direction = direction;
    state->format = format;
    const size_t frames = (size + format.frameSize() - 1) / format.frameSize();
    state->ring.assign(frames * format.frameSize(), format.bits == 8 ? 0x80 : 0);

    state->deviceName = device;
    SDL_AudioSpec& wanted = state->wanted;
    wanted.freq = format.rate;
    wanted.format = format.bits == 8 ? AUDIO_U8 : AUDIO_S16LSB;
    wanted.channels = uint8_t(format.channels);
    wanted.samples = uint16_t(framesOfStep(format.rate, frames, reserve));
    wanted.callback = State::onDevice;
    wanted.userdata = state.get();
    if (startSound()) {
        state->device = state->openDevice();
        state->keeper = std::jthread(std::bind_front(&State::keepDevice, state.get()));
    }
    state_ = std::move(state);
    return true;
}

void SoundLoop::close() {
    state_.reset();
}

bool SoundLoop::isOpen() const {
    return state_ != nullptr;
}

bool SoundLoop::isSilent() const {
    if (!state_)
        return true;
    const std::scoped_lock lock(state_->mutex);
    return !state_->device;
}

size_t SoundLoop::size() const {
    return state_ ? state_->ring.size() : 0;
}

void SoundLoop::start() {
    if (!state_ || state_->running)
        return;
    const std::scoped_lock lock(state_->mutex);
    state_->running = true;
    state_->began = clock().steadyMicros();
    state_->place = State::Place();
    if (state_->device)
        SDL_PauseAudioDevice(state_->device, 0);
}

void SoundLoop::stop() {
    if (!state_ || !state_->running)
        return;
    const std::scoped_lock lock(state_->mutex);
    if (state_->device)
        SDL_PauseAudioDevice(state_->device, 1);
    state_->running = false;
}

bool SoundLoop::isRunning() const {
    return state_ && state_->running;
}

size_t SoundLoop::cursor() const {
    if (!state_)
        return 0;
    const State::Place place = state_->placeNow();
    if (state_->direction == SoundDirection::Capture)
        return place.taken;
    return (place.taken + state_->ring.size() - place.lastStep) % state_->ring.size();
}

size_t SoundLoop::safeCursor() const {
    return state_ ? state_->placeNow().taken : 0;
}

void SoundLoop::write(size_t offset, std::span<const uint8_t> bytes) {
    if (!state_)
        return;
    std::vector<uint8_t>& ring = state_->ring;
    const size_t size = std::min(bytes.size(), ring.size());
    const size_t at = offset % ring.size();
    const size_t first = std::min(size, ring.size() - at);
    copyIn(&ring[at], bytes.data(), first);
    copyIn(ring.data(), bytes.data() + first, size - first);
    state_->writes.fetch_add(1, std::memory_order_release);
}

void SoundLoop::read(size_t offset, std::span<uint8_t> bytes) const {
    if (!state_)
        return;
    std::vector<uint8_t>& ring = state_->ring;
    const size_t size = std::min(bytes.size(), ring.size());
    const size_t at = offset % ring.size();
    const size_t first = std::min(size, ring.size() - at);
    copyOut(&ring[at], bytes.data(), first);
    copyOut(ring.data(), bytes.data() + first, size - first);
}

} // namespace platform
