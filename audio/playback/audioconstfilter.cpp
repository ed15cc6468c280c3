#include "audio/playback/audioconstfilter.h"

#include "audio/pcm/conversion.h"

namespace AUDIOCONSTFILTER1 {

void FILTER::SetBlockSize(uint32_t frames) {
    blockSize_ = frames;
    block_.resize(size_t(frames) * 2);
    OnBlockSize(frames);
}

void FILTER::setChunkSize(int frames) {
    for (FLOAT_BUFFER& channel : received_)
        channel.resize(size_t(frames));
    OnInputChunk(uint32_t(frames));
    output_->setChunkSize(int(blockSize_));
}

void FILTER::newSegment(double start) {
    OnNewSegment();
    output_->newSegment(start);
}

void FILTER::receive(const int16_t* frames, int count) {
    float* const channels[] = {received_[0].data(), received_[1].data()};
    StereoS16ToFloat(channels[0], channels[1], frames, count);
    ProcessStereo(channels, count);
}

void FILTER::endOfStream() {
    OnEndOfStream();
    output_->endOfStream();
}

void FILTER::beginFlush() {
    output_->beginFlush();
}

void FILTER::DeliverStereo(const float* const channels[2]) {
    FloatToStereoS16Clip(block_.data(), channels[0], channels[1], int(blockSize_));
    output_->receive(block_.data(), int(blockSize_));
}

} // namespace AUDIOCONSTFILTER1
