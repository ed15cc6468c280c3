#include "linkclient/robot_sound_io.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <thread>
#include <vector>

#include "platform/media/sound_device.h"

namespace {

constexpr size_t kBlock = 4096;
constexpr auto kPoll = std::chrono::milliseconds(10);

platform::SoundFormat formatOf(int mode) {
    const int known = mode < 0 || mode > 15 ? 15 : mode;
    return {known & 4 ? 8000 : 16000, known & 8 ? 8 : 16, known & 3 ? 1 : 2};
}

} // namespace

struct CATPDirectSound::State {
    platform::SoundLoop play, capture;
    size_t writeOffset = 0, readOffset = 0;
    std::thread thread;
    std::atomic<bool> capturing{false};
    CaptureProc callback = nullptr;
    void* context = nullptr;

    ~State() { endCapture(); }

    void run() {
        while (capturing) {
            std::this_thread::sleep_for(kPoll);
            deliver(false);
        }
        deliver(true);
    }

    /// All whole blocks that stand between the last one and the cursor.
    void deliver(bool ending) {
        const size_t size = capture.size();
        size_t ready = (capture.cursor() + size - readOffset) % size / kBlock;
        std::vector<uint8_t> block(kBlock);
        for (; ready > 0; --ready) {
            capture.read(readOffset, block);
            readOffset = (readOffset + kBlock) % size;
            if (callback)
                callback(block.data(), kBlock, ending && ready == 1, context);
        }
    }

    int endCapture() {
        if (!thread.joinable())
            return 0;
        capturing = false;
        thread.join();
        capture.close();
        return 1;
    }
};

CATPDirectSound::CATPDirectSound() : state_(std::make_shared<State>()) {}
CATPDirectSound::~CATPDirectSound() = default;
CATPDirectSound::CATPDirectSound(const CATPDirectSound&) = default;
CATPDirectSound& CATPDirectSound::operator=(const CATPDirectSound&) = default;

int CATPDirectSound::Init(HWND) {
    return 1; // a missing device is replaced by a silent one
}

void CATPDirectSound::MakeWaveFomat(int mode, tWAVEFORMATEX* out) {
    constexpr uint16_t kPcm = 1;
    if (!out)
        return;
    const platform::SoundFormat format = formatOf(mode);
    *out = {kPcm,
            uint16_t(format.channels),
            uint32_t(format.rate),
            uint32_t(format.bytesPerSecond()),
            uint16_t(format.frameSize()),
            uint16_t(format.bits),
            0};
}

int CATPDirectSound::StartPlay(int mode) {
    const platform::SoundFormat format = formatOf(mode);
    state_->writeOffset = 0;
    return state_->play.open(platform::SoundDirection::Play, "", format, format.bytesPerSecond());
}

int CATPDirectSound::PlayWaveData(char* data, int length) {
    platform::SoundLoop& loop = state_->play;
    if (!loop.isOpen() || length <= 0 || size_t(length) > loop.size())
        return 0;
    // Both counted from the byte that is played now; what the device has taken already is lost.
    const size_t size = loop.size(), now = loop.cursor();
    const size_t taken = (loop.safeCursor() + size - now) % size;
    const size_t start = (state_->writeOffset + size - now) % size;
    if (loop.isRunning() && (start < taken || start + size_t(length) > size))
        return 0;
    loop.write(state_->writeOffset, {reinterpret_cast<const uint8_t*>(data), size_t(length)});
    state_->writeOffset = (state_->writeOffset + size_t(length)) % size;
    loop.start();
    return 1;
}

int CATPDirectSound::EndPlay() {
    if (!state_->play.isOpen())
        return 0;
    state_->play.close();
    return 1;
}

int CATPDirectSound::StartCapture(int mode, CaptureProc callback, void* context) {
    state_->endCapture();
    const platform::SoundFormat format = formatOf(mode);
    const size_t blocks = (format.bytesPerSecond() - 1) / kBlock + 1;
    if (!state_->capture.open(platform::SoundDirection::Capture, "", format, blocks * kBlock))
        return 0;
    state_->callback = callback;
    state_->context = context;
    state_->readOffset = 0;
    state_->capturing = true;
    state_->capture.start();
    state_->thread = std::thread([state = state_.get()] { state->run(); });
    return 1;
}

int CATPDirectSound::EndCapture() {
    return state_->endCapture();
}

int CATPDirectSound::GetCaptureFlag() {
    return state_->capturing;
}
