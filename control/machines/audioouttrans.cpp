#include "control/machines/audioouttrans.h"

#include <algorithm>
#include <utility>

#include "audio/pcm/conversion.h"
#include "protocol/link/link_settings.h"

namespace AUDIOOUTTRANS1 {

namespace {

constexpr int kRetryMs = 300;
constexpr int kSilenceBytes = 4096, kSilenceBlocks = 8;

/// While the robot is in one of these it plays nothing.
bool isQuiet(int status) {
    return status >= 8 && status <= 10;
}

} // namespace

AUDIOOUTTRANS::AUDIOOUTTRANS() : LinkTrans(this, STATES) {
    constexpr auto failed = &AUDIOOUTTRANS::report<kKovaSoundOutFailed>;
    constexpr auto awaitAnswer =
        &AUDIOOUTTRANS::awaitService<kSpeakerNetService, EV_GO_ON, EV_FAILED>;
    constexpr auto awaitAnyAnswer =
        &AUDIOOUTTRANS::awaitService<kSpeakerNetService, EV_GO_ON, EV_GO_ON>;
    machine_.AddRows(OFFLINE, {{EV_ENABLE, READY}});
    machine_.AddRows(READY, {{EV_DISABLE, OFFLINE},
                             {EV_START, REQUESTING, &AUDIOOUTTRANS::bringUp},
                             {EV_RESET, OFFLINE}});
    machine_.AddRows(REQUESTING, {{EV_LINK, REQUESTING, awaitAnswer},
                                  {EV_DISABLE, REQUESTING_LOST},
                                  {EV_GO_ON, GRANTED, &AUDIOOUTTRANS::startPlaying},
                                  {EV_FAILED, READY, failed},
                                  {EV_RESET, OFFLINE, failed}});
    machine_.AddRows(REQUESTING_LOST, {{EV_LINK, REQUESTING_LOST, awaitAnyAnswer},
                                       {EV_GO_ON, OFFLINE, failed},
                                       {EV_FAILED, OFFLINE, failed},
                                       {EV_RESET, OFFLINE, failed}});
    machine_.AddRows(
        GRANTED,
        {{EV_DISABLE, OFFLINE}, {EV_START, PLAYING, &AUDIOOUTTRANS::play}, {EV_RESET, OFFLINE}});
    machine_.AddRows(PLAYING, {{EV_STOP, GRANTED, &AUDIOOUTTRANS::stop},
                               {EV_FAILED, GRANTED, &AUDIOOUTTRANS::stop},
                               {EV_DISABLE, OFFLINE, &AUDIOOUTTRANS::stop},
                               {EV_RESET, OFFLINE, &AUDIOOUTTRANS::endHere},
                               {EV_SEND_FAILED, RETRYING, &AUDIOOUTTRANS::startRetrying},
                               {EV_LOOP, PLAYING, &AUDIOOUTTRANS::applyLoop}});
    machine_.AddRows(RETRYING, {{EV_TICK, RETRYING, &AUDIOOUTTRANS::retry},
                                {EV_GO_ON, PLAYING, &AUDIOOUTTRANS::stopRetrying},
                                {EV_DISABLE, OFFLINE, &AUDIOOUTTRANS::endRetrying},
                                {EV_RESET, OFFLINE, &AUDIOOUTTRANS::endRetrying},
                                {EV_STOP, GRANTED, &AUDIOOUTTRANS::stopWhileRetrying}});
}

void AUDIOOUTTRANS::Init(HINSTANCE module) {
    const auto onSendFailed = [](void* self) { static_cast<AUDIOOUTTRANS*>(self)->onSendFailed(); };
    const auto onTick = [](void* self) {
        static_cast<AUDIOOUTTRANS*>(self)->machine_.PostEvent(EV_TICK);
    };
    postWindow_.Register(module, onSendFailed, this);
    postWindow_.Create();
    retryTimer_.Register(module, kRetryMs, onTick, this, false);
    retryTimer_.Create();
}

bool AUDIOOUTTRANS::Start(int format, bool loop, int inputRate) {
    const RobotSoundFormat* wanted = soundFormat(format);
    if ((state() != READY && state() != GRANTED) || !wanted || inputRate <= 0)
        return false;
    {
        const std::scoped_lock lock(mutex_);
        if (playing_) // the host is just being told so
            return false;
        format_ = wanted;
        for (RESAMPLER_CHANNEL& converter : converters_)
            converter.Init(uint32_t(inputRate), uint32_t(wanted->rate));
    }
    loop_ = loop;
    return machine_.PostRequest(EV_START, {}, &AUDIOOUTTRANS::answerLateStart);
}

/// One that came while the speaker was being opened for another has its answer with that.
void AUDIOOUTTRANS::answerLateStart() {
    if (state() == OFFLINE || state() == RETRYING)
        report(kKovaSoundOutFailed);
}

void AUDIOOUTTRANS::SetLoop(bool loop) {
    if (loop == loop_)
        return;
    loop_ = loop;
    machine_.PostEvent(EV_LOOP);
}

void AUDIOOUTTRANS::OnRobotStatus(int status) {
    const std::scoped_lock lock(mutex_);
    status_ = status;
}

// --- the way up --------------------------------------------------------------------------------

void AUDIOOUTTRANS::bringUp() {
    int transport = 0;
    if (!openTransport(&transport)) {
        machine_.PostEvent(EV_FAILED);
        return;
    }
    switch (transport) {
    case kAudioRunning:
    case kAudioStopped:
    case kAudioPlaying: // still, from before remote control was lost
        machine_.PostEvent(EV_GO_ON);
        return;
    case kAudioOpen:
        if (core_->RequestNetService(kSpeakerNetService))
            return; // the robot's answer follows
    }
    machine_.PostEvent(EV_FAILED);
}

bool AUDIOOUTTRANS::openTransport(int* transport) {
    if (!core_->GetStateNetAudio(transport))
        return false;
    if (*transport == kAudioClosed && !core_->AudioInit())
        return false;
    core_->GetStateNetAudio(transport);
    const bool closed = *transport == kAudioClosed || *transport == kAudioInitialised;
    if (closed && !core_->AudioSendOpen(format_->robotCode))
        return false;
    return core_->GetStateNetAudio(transport);
}

void AUDIOOUTTRANS::startPlaying() {
    machine_.PostRequest(EV_START, {}, &AUDIOOUTTRANS::answerLateStart);
}

void AUDIOOUTTRANS::play() {
    if (!setFormat() || !core_->AudioSendPlay(loop_)) {
        machine_.PostEvent(EV_FAILED);
        return;
    }
    {
        const std::scoped_lock lock(mutex_);
        sendFailed_ = false;
        playing_ = flush_ = true;
        ++run_;
    }
    report(kKovaSoundOutPlaying);
}

/// A robot that still plays takes no format.
bool AUDIOOUTTRANS::setFormat() {
    if (core_->AudioSendSetMode(format_->robotCode))
        return true;
    core_->AudioSendPlay(false);
    core_->AudioSendStop();
    return core_->AudioSendSetMode(format_->robotCode);
}

// --- the way down ------------------------------------------------------------------------------

/// False when it has not begun: the robot had refused to play, and the end came before that news.
bool AUDIOOUTTRANS::silence() {
    const std::scoped_lock lock(mutex_);
    return std::exchange(playing_, false);
}

void AUDIOOUTTRANS::stop() {
    const bool hasPlayed = silence();
    core_->AudioSendStop();
    report(hasPlayed ? kKovaSoundOutEnded : kKovaSoundOutFailed);
}

void AUDIOOUTTRANS::endHere() {
    report(silence() ? kKovaSoundOutEnded : kKovaSoundOutFailed);
}

void AUDIOOUTTRANS::applyLoop() {
    if (!silence())
        return;
    core_->AudioSendStop();
    core_->AudioSendPlay(loop_);
    const std::scoped_lock lock(mutex_);
    playing_ = true;
    ++run_;
}

// --- after a failure ---------------------------------------------------------------------------

void AUDIOOUTTRANS::onSendFailed() {
    {
        const std::scoped_lock lock(mutex_);
        if (!sendFailed_)
            return; // it plays anew already
    }
    machine_.PostEvent(EV_SEND_FAILED);
}

void AUDIOOUTTRANS::startRetrying() {
    retryTimer_.Start();
}

void AUDIOOUTTRANS::retry() {
    if (isQuiet(status_) || !setFormat() || !core_->AudioSendPlay(loop_))
        return;
    {
        const std::scoped_lock lock(mutex_);
        sendFailed_ = false;
        ++run_;
    }
    machine_.PostEvent(EV_GO_ON);
}

void AUDIOOUTTRANS::stopRetrying() {
    retryTimer_.Stop();
}

void AUDIOOUTTRANS::endRetrying() {
    retryTimer_.Stop();
    endHere();
}

void AUDIOOUTTRANS::stopWhileRetrying() {
    retryTimer_.Stop();
    stop();
}

// --- sound -------------------------------------------------------------------------------------

void AUDIOOUTTRANS::Flush() {
    const std::scoped_lock lock(mutex_);
    flush_ = true;
}

void AUDIOOUTTRANS::SetMute(bool on) {
    const std::scoped_lock lock(mutex_);
    mute_ = on;
}

void AUDIOOUTTRANS::SendData(int channels, const float* const* samples, int count) {
    if (count <= 0 || channels <= 0)
        return;
    // The link server takes its time, and the thread that it waits for may want the lock: nothing
    // is sent under it.
    std::vector<uint8_t> sound, pause;
    int run = 0;
    {
        const std::scoped_lock lock(mutex_);
        if (mute_ || isQuiet(status_) || !playing_ || sendFailed_)
            return;
        if (std::exchange(flush_, false))
            pause.assign(kSilenceBytes, format_->bits == 8 ? 0x80 : 0);
        sound = convert(channels, samples, count);
        run = run_;
    }
    for (int i = 0; i < kSilenceBlocks && !pause.empty(); ++i)
        send(pause);
    if (send(sound))
        return;
    const std::scoped_lock lock(mutex_);
    if (run != run_ || !playing_)
        return;
    sendFailed_ = true;
    postWindow_.Post();
}

std::vector<uint8_t> AUDIOOUTTRANS::convert(int channels, const float* const* samples, int count) {
    converters_[0].PushSamples(samples[0], count);
    converters_[1].PushSamples(samples[channels > 1 ? 1 : 0], count);
    const int frames = converters_[0].AvailableOutput();
    std::vector<float> left(static_cast<size_t>(frames)), right(left.size());
    converters_[0].PullSamples(left.data(), frames);
    converters_[1].PullSamples(right.data(), frames);

    std::vector<uint8_t> out(left.size() * size_t(format_->frameSize()));
    auto* words = reinterpret_cast<int16_t*>(out.data());
    if (format_->channels == 1) {
        StereoToMonoFloat(left.data(), left.data(), right.data(), frames);
        if (format_->bits == 8)
            FloatToU8Clip(out.data(), left.data(), frames);
        else
            FloatToS16Clip(words, left.data(), frames);
    } else if (format_->bits == 8) {
        FloatToStereoU8Clip(out.data(), left.data(), right.data(), frames);
    } else {
        FloatToStereoS16Clip(words, left.data(), right.data(), frames);
    }
    return out;
}

/// In pieces that the link client's memory holds.
bool AUDIOOUTTRANS::send(std::vector<uint8_t>& sound) {
    constexpr size_t kMost = lumex::sizeOf(lumex::SlotBlock::AudioSend);
    static_assert(kMost % 4 == 0, "frames stay whole");
    for (size_t at = 0; at < sound.size(); at += kMost) {
        const size_t size = std::min(kMost, sound.size() - at);
        if (!core_->AudioSendData(&sound[at], int(size)))
            return false;
    }
    return true;
}

} // namespace AUDIOOUTTRANS1
