#include "control/machines/audiointrans.h"

#include <algorithm>
#include <vector>

#include "audio/pcm/conversion.h"
#include "protocol/link/link_settings.h"
#include "protocol/link/robot_commands.h"

namespace AUDIOINTRANS1 {

namespace {
using lumex::kMicrophoneFormat, lumex::kMicrophoneOff, lumex::kMicrophoneOn;
} // namespace

AUDIOINTRANS::AUDIOINTRANS() : LinkTrans(this, STATES) {
    constexpr auto failed = &AUDIOINTRANS::report<kKovaSoundInFailed>;
    constexpr auto ended = &AUDIOINTRANS::report<kKovaSoundInEnded>;
    constexpr auto done = &AUDIOINTRANS::done;
    constexpr auto checkResult = &AUDIOINTRANS::checkResult;
    constexpr auto awaitAnswer =
        &AUDIOINTRANS::awaitService<kMicrophoneNetService, EV_DONE, EV_FAILED>;
    constexpr auto awaitAnyAnswer =
        &AUDIOINTRANS::awaitService<kMicrophoneNetService, EV_DONE, EV_DONE>;
    machine_.AddRows(DISABLED, {{EV_ENABLE, CLOSED}});
    machine_.AddRows(
        CLOSED,
        {{EV_DISABLE, DISABLED}, {EV_START, OPENING, &AUDIOINTRANS::open}, {EV_RESET, DISABLED}});
    machine_.AddRows(OPENING, {{EV_LINK, OPENING, awaitAnswer},
                               {EV_FAILED, CLOSED, failed},
                               {EV_DISABLE, OPENING_LOST},
                               {EV_DONE, OPEN, &AUDIOINTRANS::goOn},
                               {EV_RESET, DISABLED, failed}});
    machine_.AddRows(OPENING_LOST, {{EV_LINK, OPENING_LOST, awaitAnyAnswer},
                                    {EV_DONE, DISABLED, failed},
                                    {EV_RESET, DISABLED, failed}});
    machine_.AddRows(OPEN, {{EV_DISABLE, DISABLED},
                            {EV_START, SETTING_FORMAT, &AUDIOINTRANS::sendFormat},
                            {EV_RESET, DISABLED}});
    machine_.AddRows(SETTING_FORMAT, {{EV_RESULT, SETTING_FORMAT, checkResult},
                                      {EV_FAILED, OPEN, failed},
                                      {EV_DISABLE, SETTING_FORMAT_LOST},
                                      {EV_DONE, STARTING, &AUDIOINTRANS::sendStart},
                                      {EV_RESET, DISABLED, failed}});
    machine_.AddRows(SETTING_FORMAT_LOST, {{EV_RESULT, SETTING_FORMAT_LOST, done},
                                           {EV_DONE, DISABLED, failed},
                                           {EV_RESET, DISABLED, failed}});
    machine_.AddRows(STARTING, {{EV_RESULT, STARTING, checkResult},
                                {EV_FAILED, OPEN, failed},
                                {EV_DISABLE, STARTING_LOST},
                                {EV_DONE, RUNNING, &AUDIOINTRANS::report<kKovaSoundInRunning>},
                                {EV_RESET, DISABLED, failed}});
    machine_.AddRows(RUNNING, {{EV_DISABLE, STOPPING_LOST, &AUDIOINTRANS::stopRunning},
                               {EV_STOP, STOPPING, &AUDIOINTRANS::sendStop},
                               {EV_RESET, DISABLED, ended}});
    machine_.AddRows(STOPPING, {{EV_RESULT, STOPPING, done},
                                {EV_DISABLE, STOPPING_LOST, &AUDIOINTRANS::markStopped},
                                {EV_DONE, OPEN, ended},
                                {EV_RESET, DISABLED, ended}});
    machine_.AddRows(STARTING_LOST, {{EV_RESULT, STARTING_LOST, done},
                                     {EV_DONE, STOPPING_LOST, &AUDIOINTRANS::stopStarting},
                                     {EV_RESET, DISABLED, failed}});
    machine_.AddRows(STOPPING_LOST, {{EV_RESULT, STOPPING_LOST, done},
                                     {EV_DONE, DISABLED, &AUDIOINTRANS::reportEnd},
                                     {EV_RESET, DISABLED, ended}});
}

// --- starting ----------------------------------------------------------------------------------

bool AUDIOINTRANS::Start(int format, int outputRate) {
    if (!soundFormat(format) || outputRate <= 0)
        return false;
    return postStart({format, outputRate});
}

/// The wish travels with the event: a refused one must not touch a stream that runs.
bool AUDIOINTRANS::postStart(const Wish& wish) {
    KOVA_LINK_EVENT event;
    event.values = {wish.format, wish.rate};
    return machine_.PostRequest(EV_START, event, &AUDIOINTRANS::answerLateStart);
}

/// One that came while the stream was being started for another has its answer with that.
void AUDIOINTRANS::answerLateStart() {
    if (state() == RUNNING)
        report(kKovaSoundInRunning);
    else if (state() == DISABLED || state() == STOPPING)
        report(kKovaSoundInFailed);
}

void AUDIOINTRANS::takeWish() {
    const auto& values = machine_.GetData().values;
    wish_ = {values[0], values[1]};
    format_ = soundFormat(wish_.format);
    for (RESAMPLER_CHANNEL& converter : converters_)
        converter.Init(uint32_t(format_->rate), uint32_t(wish_.rate));
}

void AUDIOINTRANS::open() {
    takeWish();
    int transport = 0;
    if (!openTransport(&transport)) {
        machine_.PostEvent(EV_FAILED);
        return;
    }
    if (transport != kAudioOpen)
        machine_.PostEvent(EV_DONE);
    else if (!core_->RequestNetService(kMicrophoneNetService))
        machine_.PostEvent(EV_FAILED);
}

bool AUDIOINTRANS::openTransport(int* transport) {
    if (!core_->GetStateAudioTP(transport))
        return false;
    if (*transport == kAudioClosed && !core_->AudioInit())
        return false;
    core_->GetStateAudioTP(transport);
    const bool closed = *transport == kAudioClosed || *transport == kAudioInitialised;
    if (closed && !core_->AudioGetOpen(format_->robotCode))
        return false;
    return core_->GetStateAudioTP(transport);
}

void AUDIOINTRANS::goOn() {
    postStart(wish_);
}

void AUDIOINTRANS::sendFormat() {
    takeWish();
    if (!send(kMicrophoneFormat, format_->robotCode))
        machine_.PostEvent(EV_FAILED);
}

void AUDIOINTRANS::sendStart() {
    if (!send(kMicrophoneOn))
        machine_.PostEvent(EV_FAILED);
}

void AUDIOINTRANS::OnCommandDone(bool ok) {
    commandOk_ = ok;
    machine_.PostEvent(EV_RESULT);
}

void AUDIOINTRANS::checkResult() {
    machine_.PostEvent(commandOk_ ? EV_DONE : EV_FAILED);
}

void AUDIOINTRANS::done() {
    machine_.PostEvent(EV_DONE);
}

bool AUDIOINTRANS::send(int command, int p1) {
    return sink_->SendCommand(KOVACTRLUNIT1::kMicrophoneRequest, command, p1, 0, 0, 0);
}

// --- stopping ----------------------------------------------------------------------------------

void AUDIOINTRANS::sendStop() {
    if (!send(kMicrophoneOff))
        done();
}

void AUDIOINTRANS::stopRunning() {
    markStopped();
    sendStop();
}

void AUDIOINTRANS::stopStarting() {
    ending_ = kKovaSoundInFailed;
    sendStop();
}

void AUDIOINTRANS::markStopped() {
    ending_ = kKovaSoundInEnded;
}

void AUDIOINTRANS::reportEnd() {
    report(ending_);
}

// --- sound -------------------------------------------------------------------------------------

void AUDIOINTRANS::OnAudioData(int byteCount) {
    constexpr int kMost = int(lumex::sizeOf(lumex::SlotBlock::AudioReceive));
    if (!IsRunning() || byteCount <= 0 || byteCount > kMost)
        return;
    // Each block has its own memory: the next one comes while the host still works on this one,
    // when it asks the robot for something.
    std::vector<uint8_t> raw(static_cast<size_t>(byteCount));
    if (!core_->AudioGetData(raw.data(), byteCount))
        return;
    const int frames = byteCount / format_->frameSize();
    std::vector<float> samples[2];
    for (auto& channel : samples)
        channel.resize(size_t(frames));
    float *left = samples[0].data(), *right = samples[1].data();
    const auto* words = reinterpret_cast<const int16_t*>(raw.data());
    if (format_->channels == 1 && format_->bits == 8)
        U8ToFloat(left, raw.data(), frames);
    else if (format_->channels == 1)
        S16ToFloat(left, words, frames);
    else if (format_->bits == 8)
        StereoU8ToFloat(left, right, raw.data(), frames);
    else
        StereoS16ToFloat(left, right, words, frames);

    int count = 0;
    for (int i = 0; i < format_->channels; ++i) {
        converters_[i].PushSamples(samples[i].data(), frames);
        count = converters_[i].AvailableOutput();
        samples[i].resize(std::max(samples[i].size(), size_t(count)));
        converters_[i].PullSamples(samples[i].data(), count);
    }
    if (count == 0)
        return;
    const AUDIO_IN_BLOCK block = {count,
                                  format_->channels,
                                  samples[0].data(),
                                  format_->channels > 1 ? samples[1].data() : nullptr,
                                  raw.data(),
                                  byteCount};
    report(kKovaSoundInBlock, -1, 0, reinterpret_cast<intptr_t>(&block));
}

} // namespace AUDIOINTRANS1
