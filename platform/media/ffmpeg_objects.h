#pragma once
// Owners of FFmpeg's objects, for the files of this folder.

#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

namespace platform {

template <auto Free>
struct FreeObject {
    template <class T>
    void operator()(T* object) const {
        Free(&object);
    }
};

using AvInput = std::unique_ptr<AVFormatContext, FreeObject<avformat_close_input>>;
using AvCoder = std::unique_ptr<AVCodecContext, FreeObject<avcodec_free_context>>;
using AvFrameOwner = std::unique_ptr<AVFrame, FreeObject<av_frame_free>>;
using AvPacketOwner = std::unique_ptr<AVPacket, FreeObject<av_packet_free>>;
using AvResampler = std::unique_ptr<SwrContext, FreeObject<swr_free>>;

} // namespace platform
