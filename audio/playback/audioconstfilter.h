#pragma once

#include "audio/pcm/float_buffer.h"
#include "platform/media/sound_pump.h"

#include <array>
#include <vector>

namespace AUDIOCONSTFILTER1 {

/// Base of what works on the sound of a file or disc on its way to the player. A derived filter
/// gets it as two float channels, and sends it on in blocks of one fixed length.
class FILTER : public platform::SoundInput {
public:
    void SetSampleRate(uint32_t hz) { sampleRate_ = hz; }
    /// Frames of every block that goes out.
    void SetBlockSize(uint32_t frames);
    /// Who gets the blocks; it has to outlive the use of the filter.
    void SetOutput(platform::SoundInput* output) { output_ = output; }

    /// Before the sound begins to come, and before it is held. `Hold` may interrupt a delivery.
    void Run() { OnRun(); }
    void Hold() { OnHold(); }

    void setChunkSize(int frames) final;
    void newSegment(double start) final;
    void receive(const int16_t* frames, int count) final;
    void endOfStream() final;
    void beginFlush() final;

protected:
    virtual void OnBlockSize(uint32_t frames) = 0;
    virtual void OnInputChunk(uint32_t frames) = 0; ///< the most that one `ProcessStereo` brings
    virtual void OnRun() = 0;
    virtual void OnHold() = 0;
    virtual void OnNewSegment() = 0;
    virtual void ProcessStereo(float* const channels[2], int frames) = 0;
    virtual void OnEndOfStream() = 0;

    uint32_t GetSampleRate() const { return sampleRate_; }
    /// One block of the set length. Waits while the player has enough.
    void DeliverStereo(const float* const channels[2]);

private:
    uint32_t blockSize_ = 1024, sampleRate_ = 44100;
    std::array<FLOAT_BUFFER, 2> received_;
    std::vector<int16_t> block_;
    platform::SoundInput* output_ = nullptr;
};

} // namespace AUDIOCONSTFILTER1
