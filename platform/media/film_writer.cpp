#include "platform/media/film_writer.h"

#include "platform/media/ffmpeg_objects.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cmath>
#include <vector>

extern "C" {
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

namespace platform {

namespace {

std::atomic<uint64_t> packetsWritten = 0;

constexpr int64_t kSecond = 10'000'000; ///< 100 ns
constexpr int kLeastSoundRate = 32'000; ///< bits a second that the encoder accepts for any sound
constexpr double kBitsPerPixel = 0.4;   ///< of a WMV2 film; below it edges begin to swim

struct FreeScaler {
    void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};

FilmWriter::Failure failureOf(int result) {
    if (result >= 0)
        return FilmWriter::Failure::None;
    return result == AVERROR(ENOSPC) || result == AVERROR(EFBIG) ? FilmWriter::Failure::DiskFull
                                                                 : FilmWriter::Failure::Other;
}

/// Pictures a second. A whole number is meant when it is one but for the rounding of the frame
/// time.
AVRational frameRate(int64_t frameTime) {
    const double rate = double(kSecond) / double(frameTime);
    if (std::abs(rate - std::round(rate)) < 0.001)
        return {int(std::round(rate)), 1};
    AVRational result;
    av_reduce(&result.num, &result.den, kSecond, frameTime, 65535);
    return result;
}

} // namespace

struct FilmWriter::Data {
    FilmFormat format;
    AVFormatContext* file = nullptr;
    AVStream* pictures = nullptr;
    AVStream* sound = nullptr;
    AVRational pictureTime = {0, 1};
    int64_t pictureCount = 0, soundFrames = 0;
    AvPacketOwner packet{av_packet_alloc()};

    // Only where the streams are encoded here.
    AvCoder pictureCoder, soundCoder;
    AvFrameOwner pictureFrame, soundFrame;
    std::unique_ptr<SwsContext, FreeScaler> scaler;
    AvResampler resampler;

    ~Data() {
        if (!file)
            return;
        avio_closep(&file->pb);
        avformat_free_context(file);
    }

    int addStreams();
    int openPictureCoder(const AVCodec* codec);
    int openSoundCoder(const AVCodec* codec);
    int put(AVStream* stream, AVRational timeBase);
    int encode(AVCodecContext* coder, const AVFrame* frame, AVStream* stream);
    int encodeSound(bool isLast);
};

FilmWriter::FilmWriter() = default;
FilmWriter::~FilmWriter() {
    close();
}

int FilmWriter::Data::openPictureCoder(const AVCodec* codec) {
    pictureCoder.reset(avcodec_alloc_context3(codec));
    AVCodecContext& coder = *pictureCoder;
    coder.width = format.width;
    coder.height = format.height;
    coder.pix_fmt = AV_PIX_FMT_YUV420P;
    coder.time_base = pictureTime;
    coder.framerate = av_inv_q(pictureTime);
    coder.bit_rate =
        int64_t(kBitsPerPixel * format.width * format.height * av_q2d(coder.framerate));
    coder.gop_size = int(std::max(1.0, std::round(5 * av_q2d(coder.framerate))));
    if (const int result = avcodec_open2(&coder, codec, nullptr); result < 0)
        return result;
    scaler.reset(sws_getContext(format.width, format.height, AV_PIX_FMT_BGR24, format.width,
                                format.height, AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr,
                                nullptr));
    pictureFrame.reset(av_frame_alloc());
    pictureFrame->format = coder.pix_fmt;
    pictureFrame->width = format.width;
    pictureFrame->height = format.height;
    return scaler ? av_frame_get_buffer(pictureFrame.get(), 0) : AVERROR(ENOMEM);
}

int FilmWriter::Data::openSoundCoder(const AVCodec* codec) {
    soundCoder.reset(avcodec_alloc_context3(codec));
    AVCodecContext& coder = *soundCoder;
    av_channel_layout_default(&coder.ch_layout, format.channels);
    coder.sample_rate = format.sampleRate;
    coder.sample_fmt = codec->sample_fmts[0];
    coder.time_base = {1, format.sampleRate};
    coder.bit_rate =
        std::max<int64_t>(kLeastSoundRate, int64_t(format.sampleRate) * format.channels * 2);
    if (const int result = avcodec_open2(&coder, codec, nullptr); result < 0)
        return result;

    const AVSampleFormat given = format.sampleBits == 8 ? AV_SAMPLE_FMT_U8 : AV_SAMPLE_FMT_S16;
    SwrContext* made = nullptr;
    swr_alloc_set_opts2(&made, &coder.ch_layout, coder.sample_fmt, coder.sample_rate,
                        &coder.ch_layout, given, coder.sample_rate, 0, nullptr);
    resampler.reset(made);
    soundFrame.reset(av_frame_alloc());
    soundFrame->format = coder.sample_fmt;
    soundFrame->nb_samples = coder.frame_size;
    soundFrame->sample_rate = coder.sample_rate;
    av_channel_layout_copy(&soundFrame->ch_layout, &coder.ch_layout);
    const int result = made ? swr_init(made) : AVERROR(ENOMEM);
    return result < 0 ? result : av_frame_get_buffer(soundFrame.get(), 0);
}

int FilmWriter::Data::addStreams() {
    pictures = avformat_new_stream(file, nullptr);
    sound = avformat_new_stream(file, nullptr);
    if (!pictures || !sound)
        return AVERROR(ENOMEM);
    const AVRational rate = frameRate(format.frameTime);
    pictureTime = av_inv_q(rate);
    pictures->avg_frame_rate = rate;

    if (format.kind == FilmFormat::Kind::Asf) {
        const AVCodec* film = avcodec_find_encoder(AV_CODEC_ID_WMV2);
        const AVCodec* tone = avcodec_find_encoder(AV_CODEC_ID_WMAV2);
        if (!film || !tone)
            return AVERROR_ENCODER_NOT_FOUND;
        int result = openPictureCoder(film);
        if (result >= 0)
            result = openSoundCoder(tone);
        if (result < 0)
            return result;
        avcodec_parameters_from_context(pictures->codecpar, pictureCoder.get());
        avcodec_parameters_from_context(sound->codecpar, soundCoder.get());
    } else {
        AVCodecParameters& film = *pictures->codecpar;
        film.codec_type = AVMEDIA_TYPE_VIDEO;
        film.codec_id = AV_CODEC_ID_MJPEG;
        film.width = format.width;
        film.height = format.height;
        AVCodecParameters& tone = *sound->codecpar;
        tone.codec_type = AVMEDIA_TYPE_AUDIO;
        tone.codec_id = format.sampleBits == 8 ? AV_CODEC_ID_PCM_U8 : AV_CODEC_ID_PCM_S16LE;
        tone.sample_rate = format.sampleRate;
        tone.bits_per_coded_sample = format.sampleBits;
        tone.block_align = format.sampleBits / 8 * format.channels;
        tone.bit_rate = int64_t(tone.block_align) * 8 * format.sampleRate;
        av_channel_layout_default(&tone.ch_layout, format.channels);
    }
    pictures->time_base = pictureTime;
    sound->time_base = {1, format.sampleRate};
    return 0;
}

FilmWriter::Failure FilmWriter::open(const std::string& path, const FilmFormat& format) {
    close();
    av_log_set_level(AV_LOG_QUIET);
    auto data = std::make_unique<Data>();
    data->format = format;
    // Named, because the file may have any name while it is written.
    const char* kind = format.kind == FilmFormat::Kind::Asf ? "asf" : "avi";
    if (avformat_alloc_output_context2(&data->file, nullptr, kind, nullptr) < 0)
        return Failure::NoEncoder;
    if (data->addStreams() < 0)
        return Failure::NoEncoder;
    // Its size on the disk decides when the film is long enough.
    data->file->flush_packets = 1;
    data->file->max_interleave_delta = std::max<int64_t>(format.tolerance / 10, 1);
    int result = avio_open(&data->file->pb, ("file:" + path).c_str(), AVIO_FLAG_WRITE);
    if (result >= 0)
        result = avformat_write_header(data->file, nullptr);
    if (result >= 0)
        data_ = std::move(data);
    return failureOf(result);
}

int FilmWriter::Data::put(AVStream* stream, AVRational timeBase) {
    packet->stream_index = stream->index;
    av_packet_rescale_ts(packet.get(), timeBase, stream->time_base);
    const int result = av_interleaved_write_frame(file, packet.get());
    ++packetsWritten;
    return result < 0 ? result : file->pb->error;
}

int FilmWriter::Data::encode(AVCodecContext* coder, const AVFrame* frame, AVStream* stream) {
    int result = avcodec_send_frame(coder, frame);
    while (result >= 0) {
        result = avcodec_receive_packet(coder, packet.get());
        if (result == AVERROR(EAGAIN) || result == AVERROR_EOF)
            return 0;
        if (result >= 0)
            result = put(stream, coder->time_base);
    }
    return result;
}

uint64_t FilmWriter::written() {
    return packetsWritten;
}

FilmWriter::Failure FilmWriter::writePicture(std::span<const uint8_t> picture) {
    if (!data_)
        return Failure::Other;
    Data& data = *data_;
    const int64_t time = data.pictureCount++;
    if (data.format.kind == FilmFormat::Kind::Avi) {
        if (av_new_packet(data.packet.get(), int(picture.size())) < 0)
            return Failure::Other;
        std::copy(picture.begin(), picture.end(), data.packet->data);
        data.packet->pts = data.packet->dts = time;
        data.packet->duration = 1;
        data.packet->flags |= AV_PKT_FLAG_KEY;
        return failureOf(data.put(data.pictures, data.pictureTime));
    }
    const int row = (data.format.width * 3 + 3) & ~3;
    if (picture.size() < size_t(row) * size_t(data.format.height))
        return Failure::Other;
    if (av_frame_make_writable(data.pictureFrame.get()) < 0)
        return Failure::Other;
    const uint8_t* top[] = {picture.data() + size_t(row) * size_t(data.format.height - 1)};
    const int step[] = {-row};
    sws_scale(data.scaler.get(), top, step, 0, data.format.height, data.pictureFrame->data,
              data.pictureFrame->linesize);
    data.pictureFrame->pts = time;
    return failureOf(data.encode(data.pictureCoder.get(), data.pictureFrame.get(), data.pictures));
}

/// The encoder takes blocks of one length; the rest waits in the converter for what comes next.
int FilmWriter::Data::encodeSound(bool isLast) {
    const int block = soundCoder->frame_size;
    for (;;) {
        const int waiting = int(swr_get_delay(resampler.get(), format.sampleRate));
        if (waiting == 0 || (waiting < block && !isLast))
            return 0;
        int result = av_frame_make_writable(soundFrame.get());
        if (result < 0)
            return result;
        soundFrame->nb_samples = block;
        const int taken = swr_convert(resampler.get(), soundFrame->data, block, nullptr, 0);
        if (taken <= 0)
            return taken;
        if (taken < block)
            av_samples_set_silence(soundFrame->data, taken, block - taken, format.channels,
                                   soundCoder->sample_fmt);
        soundFrame->pts = soundFrames;
        soundFrames += taken;
        result = encode(soundCoder.get(), soundFrame.get(), sound);
        if (result < 0)
            return result;
    }
}

FilmWriter::Failure FilmWriter::writeSound(std::span<const uint8_t> samples) {
    if (!data_)
        return Failure::Other;
    Data& data = *data_;
    const int frameSize = data.format.sampleBits / 8 * data.format.channels;
    const int frames = int(samples.size()) / frameSize;
    if (frames == 0)
        return Failure::None;
    if (data.format.kind == FilmFormat::Kind::Avi) {
        if (av_new_packet(data.packet.get(), frames * frameSize) < 0)
            return Failure::Other;
        std::copy_n(samples.begin(), frames * frameSize, data.packet->data);
        data.packet->pts = data.packet->dts = data.soundFrames;
        data.packet->duration = frames;
        data.packet->flags |= AV_PKT_FLAG_KEY;
        data.soundFrames += frames;
        return failureOf(data.put(data.sound, {1, data.format.sampleRate}));
    }
    const uint8_t* in[] = {samples.data()};
    const int result = swr_convert(data.resampler.get(), nullptr, 0, in, frames);
    return failureOf(result < 0 ? result : data.encodeSound(false));
}

FilmWriter::Failure FilmWriter::close() {
    if (!data_)
        return Failure::None;
    Data& data = *data_;
    int result = 0;
    if (data.format.kind == FilmFormat::Kind::Asf) {
        result = data.encodeSound(true);
        for (const auto& [coder, stream] : {std::pair(data.soundCoder.get(), data.sound),
                                            {data.pictureCoder.get(), data.pictures}})
            result = std::min(result, data.encode(coder, nullptr, stream));
    }
    result = std::min(result, av_write_trailer(data.file));
    if (data.file->pb->error < 0)
        result = data.file->pb->error;
    result = std::min(result, avio_closep(&data.file->pb));
    data_.reset();
    return failureOf(result);
}

} // namespace platform
