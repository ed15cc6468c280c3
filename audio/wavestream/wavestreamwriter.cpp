#include "audio/wavestream/wavestreamwriter.h"

#include <algorithm>

bool WAVESTREAMCTRLFILEWRITER::Create(const char16_t* path, uint32_t rate, uint32_t channels,
                                      uint32_t frames, uint32_t ratio) {
    Finish();
    if (frames != RAWSTREAMWRITER::kUnknownFrames && raw_.Open(path, rate, channels, frames) &&
        tables_.Create(path, {ratio, channels, frames}))
        return true;
    Finish();
    return false;
}

bool WAVESTREAMCTRLFILEWRITER::WriteFrames(int count, const float* const* channels) {
    return raw_.WriteFrames(count, channels) &&
           tables_.AddFrames(raw_.GetWritten().data(), size_t(count));
}

bool WAVESTREAMCTRLFILEWRITER::Finish() {
    if (raw_.Finish())
        return tables_.Finish();
    tables_.GiveUp();
    return false;
}

bool WAVESTREAMTABLEBUILDER::Create(const char16_t* path, uint32_t ratio) {
    Finish();
    uint32_t rate = 0;
    if (!raw_.Open(path))
        return false;
    raw_.GetInfo(&rate, &channels_, &frames_);
    position_ = 0;
    return tables_.Create(path, {ratio, channels_, frames_});
}

bool WAVESTREAMTABLEBUILDER::Step(double* progress, bool* done, uint32_t framesPerStep) {
    *progress = 0;
    *done = false;
    if (frames_ == 0)
        return false;
    const uint32_t count = std::min(framesPerStep, frames_ - position_);
    const float* samples = raw_.ReadInterleaved(position_, count);
    const bool isGood = samples && tables_.AddFrames(samples, count);
    if (isGood)
        position_ += count;
    *progress = double(position_) / frames_;
    *done = position_ == frames_;
    if (isGood && !*done)
        return true;
    return Finish() && isGood;
}

bool WAVESTREAMTABLEBUILDER::Finish() {
    raw_.Close();
    if (frames_ > 0 && position_ == frames_) {
        frames_ = 0;
        return tables_.Finish();
    }
    frames_ = 0;
    tables_.GiveUp();
    return false;
}

using BuildThread = RAW_TO_WAVESTREAMCTRLFILE_THREAD_wavestreamctrlfile1;

BuildThread::~RAW_TO_WAVESTREAMCTRLFILE_THREAD_wavestreamctrlfile1() {
    timer_.DestroyWindow();
    Stop();
}

void BuildThread::Init(HINSTANCE instance, int intervalMs, uint32_t framesPerStep, uint32_t ratio,
                       TABLE_PROGRESS_CALLBACK callback, void* context) {
    framesPerStep_ = framesPerStep ? framesPerStep : kFramesPerStep;
    ratio_ = ratio;
    callback_ = callback;
    context_ = context;
    timer_.Register(
        instance, intervalMs, [](void* self) { static_cast<BuildThread*>(self)->onTimer(); }, this,
        false);
    timer_.Create();
}

void BuildThread::Start(const char16_t* path) {
    Stop();
    path_ = path;
    stop_ = false;
    progress_ = 0;
    THREAD_thread1::Start();
    timer_.Start();
}

void BuildThread::Stop() {
    stop_ = true;
    Wait();
}

void BuildThread::Run() {
    WAVESTREAMTABLEBUILDER builder;
    double progress = 0;
    bool done = !builder.Create(path_, ratio_);
    while (!done && !stop_ && builder.Step(&progress, &done, framesPerStep_))
        progress_ = progress;
    builder.Finish();
}

void BuildThread::onTimer() {
    const bool hasEnded = IsFinished();
    if (hasEnded)
        timer_.Stop();
    if (!callback_)
        return;
    if (hasEnded)
        callback_(1, path_, 0, context_);
    else
        callback_(0, nullptr, progress_, context_);
}
