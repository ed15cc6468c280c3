#include "audio/playback/audiofile_graph.h"

#include "audio/disc/streamcdfilter.h"
#include "audio/playback/normalfilter.h"
#include "platform/files/paths.h"
#include "platform/media/sound_file.h"
#include "platform/text/unicode.h"

#include <cmath>

bool AUDIOFILE_GRAPH::Open(const char16_t* pathOrAddress, Filter passThrough) {
    Release();
    std::string name = platform::toUtf8(pathOrAddress);
    if (name.find("://") == name.npos)
        name = platform::findForReading(platform::nativePath(name));
    if (name.empty())
        return false;

    auto file = std::make_unique<platform::SoundFile>(int(sampleRate_));
    {
        const std::lock_guard lock(cancelling_);
        if (isCancelled_)
            return false;
        opening_ = file.get();
    }
    const bool isOpen = file->open(name);
    {
        const std::lock_guard lock(cancelling_);
        opening_ = nullptr;
    }
    if (isOpen)
        build(std::move(file), std::move(passThrough));
    return isOpen;
}

bool AUDIOFILE_GRAPH::OpenCd(const CD_DRIVE_INFO& drive, int track, Filter passThrough) {
    Release();
    if (track < 0)
        return false;
    auto disc = std::make_unique<STREAMCDFILTER1::STREAMCD_streamcdfilter1>();
    disc->SelectTrack(drive, track);
    build(std::move(disc), std::move(passThrough));
    return true;
}

void AUDIOFILE_GRAPH::build(std::unique_ptr<platform::SoundSource> source, Filter passThrough) {
    auto render = std::make_unique<AUDIOMEIDACTRL_RENDER>(sampleRate_, blockSize_);
    filter_ = passThrough ? std::move(passThrough) : std::make_shared<NORMALFILTER>();
    filter_->SetOutput(render.get());
    filter_->SetBlockSize(blockSize_);
    filter_->SetSampleRate(sampleRate_);
    pump_ = std::make_unique<platform::SoundPump>(std::move(source), int(sampleRate_), *filter_);
    const std::lock_guard lock(reading_);
    render_ = std::move(render);
}

void AUDIOFILE_GRAPH::Cancel() {
    const std::lock_guard lock(cancelling_);
    isCancelled_ = true;
    if (opening_)
        opening_->interrupt(true);
}

void AUDIOFILE_GRAPH::Release() {
    Stop();
    pump_.reset();
    filter_.reset();
    wasStopped_ = false;
    const std::lock_guard lock(reading_);
    render_.reset();
}

bool AUDIOFILE_GRAPH::Run() {
    if (!pump_)
        return false;
    if (isRunning_)
        return true;
    if (wasStopped_ && CanSeek())
        pump_->seek(render_->GetReadPosition());
    filter_->Run();
    render_->Run();
    pump_->run();
    isRunning_ = true;
    return true;
}

void AUDIOFILE_GRAPH::Stop() {
    if (!isRunning_)
        return;
    filter_->Hold();
    render_->Stop(); // whoever waits there goes on, else the pump could not stop
    pump_->hold();
    isRunning_ = false;
    wasStopped_ = true;
}

void AUDIOFILE_GRAPH::Read(float* const channels[2], int frames) {
    const std::lock_guard lock(reading_);
    if (render_)
        render_->ReadSamples(channels, frames);
    else
        for (int i = 0; i < 2; ++i)
            std::fill_n(channels[i], std::max(frames, 0), 0.0f);
}

bool AUDIOFILE_GRAPH::IsDrained() const {
    const std::lock_guard lock(reading_);
    return !render_ || render_->IsFinished();
}

bool AUDIOFILE_GRAPH::GetDurationMs(int64_t* ms) const {
    const double seconds = pump_ ? pump_->source().duration() : 0;
    if (seconds <= 0)
        return false;
    *ms = int64_t(seconds * 1000);
    return true;
}

bool AUDIOFILE_GRAPH::GetPositionMs(int64_t* ms) const {
    const std::lock_guard lock(reading_);
    if (!render_)
        return false;
    *ms = int64_t(render_->GetPosition() * 1000);
    return true;
}

bool AUDIOFILE_GRAPH::SeekFraction(double fraction) {
    int64_t duration = 0;
    if (!CanSeek() || !GetDurationMs(&duration))
        return false;
    const double target = std::isnan(fraction) ? 0 : std::clamp(fraction, 0.0, 1.0);
    pump_->seek(double(duration) * target / 1000);
    return true;
}

bool AUDIOFILE_GRAPH::CanSeek() const {
    return pump_ && pump_->source().canSeek();
}
