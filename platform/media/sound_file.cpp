#include "platform/media/sound_file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <optional>
#include <thread>
#include <unistd.h>
#include <vector>

#include "platform/core/clock.h"
#include "platform/files/log.h"
#include "platform/media/sound_input.h"
#include "platform/net/http.h"

extern "C" {
#include <libavutil/channel_layout.h>
}

namespace platform {
namespace {

constexpr int kChannels = 2;
constexpr int64_t kPatienceMicros = 15'000'000; ///< with a server that says nothing
constexpr int kBadPackets = 200;                ///< in a row; then it is no sound at all
/// So much more may the program use while a sound is opened. Songs and streams can pack gigabytes
/// into their tags, which FFmpeg unpacks without a bound; the pictures of real ones take 20 MB and
/// more.
constexpr int64_t kMostMemory = 200 << 20;
constexpr int64_t kMemoryPatienceMicros = 5'000'000; ///< with more than that
/// A decoder needs some sound before the place from which it is right.
constexpr double kLeadIn = 0.2;

/// So much of a station is collected before it sounds, as its packets come unevenly.
constexpr double kInHand = 1.0;

/// Of the whole program, since FFmpeg keeps no account.
int64_t memoryInUse() {
    int64_t all = 0, resident = 0, shared = 0;
    std::ifstream("/proc/self/statm") >> all >> resident >> shared;
    return (resident - shared) * sysconf(_SC_PAGESIZE);
}

} // namespace

struct SoundFile::Data {
    HttpProgress reaching; ///< its `cancel` breaks off everything
    int64_t giveUpAt = 0;
    bool hasGivenUp = false; ///< for good: what is still at hand must not begin the wait anew
    bool isCollecting = false;

    int64_t memoryLimit = 0; ///< only while it is opened
    AvInput input;
    AvCoder decoder;
    AvResampler resampler;
    struct Shape {
        int rate = 0, format = 0, channels = 0;
        bool operator==(const Shape&) const = default;
    } shape; ///< of the frames that the resampler takes
    AvPacketOwner packet{av_packet_alloc()};
    AvFrameOwner frame{av_frame_alloc()};
    int rate = 0, stream = -1;
    double duration = 0;
    bool canSeek = false;

    std::vector<int16_t> ready; ///< decoded, waiting to be read
    size_t given = 0;           ///< values of it that were read or dropped
    std::optional<double> firstTime;
    double soughtTime = 0; ///< sound before it is dropped
    int64_t toDrop = 0;    ///< frames

    static int hasToStop(void* self) {
        auto& data = *static_cast<Data*>(self);
        data.hasGivenUp =
            data.hasGivenUp || machineMicros() > data.giveUpAt || data.needsTooMuchMemory();
        return data.reaching.cancel || data.hasGivenUp;
    }
    void waitFromNow() { giveUpAt = machineMicros() + kPatienceMicros; }
    bool needsTooMuchMemory() const;

    bool open(const SoundPlace& place);
    bool openStream();
    bool makeResampler(const AVFrame& like);
    bool decodeMore();
    bool decodePacket();
    void collect();
    double timeOf(const AVFrame& sound);
    bool take(const AVFrame* sound);
};

bool SoundFile::Data::open(const SoundPlace& place) {
    // A name look-up of the media library cannot be broken off; this one can, and leaves the answer
    // with the system's resolver.
    if (place.isStream && lookUpHost(place.address, &reaching) != HttpError::None)
        return false;

    hasGivenUp = false;
    waitFromNow();
    memoryLimit = memoryInUse() + kMostMemory;
    input = openSoundInput(place, {hasToStop, this});
    const bool isOpen = input && openStream();
    memoryLimit = 0;
    isCollecting = isOpen && place.isStream && !canSeek;
    return isOpen;
}

/// What a large photo takes meanwhile is soon free again.
bool SoundFile::Data::needsTooMuchMemory() const {
    const int64_t end = machineMicros() + kMemoryPatienceMicros;
    while (memoryLimit > 0 && memoryInUse() > memoryLimit && !reaching.cancel) {
        if (machineMicros() > end)
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return false;
}

bool SoundFile::Data::openStream() {
    waitFromNow();
    if (avformat_find_stream_info(input.get(), nullptr) < 0)
        return false;
    const AVCodec* codec = nullptr;
    stream = av_find_best_stream(input.get(), AVMEDIA_TYPE_AUDIO, -1, -1, &codec, 0);
    if (stream < 0 || !codec)
        return false;
    for (unsigned i = 0; i < input->nb_streams; ++i)
        if (int(i) != stream)
            input->streams[i]->discard = AVDISCARD_ALL;

    decoder.reset(avcodec_alloc_context3(codec));
    if (avcodec_parameters_to_context(decoder.get(), input->streams[stream]->codecpar) < 0)
        return false;
    decoder->pkt_timebase = input->streams[stream]->time_base;
    if (avcodec_open2(decoder.get(), codec, nullptr) < 0)
        return false;

    if (input->duration != AV_NOPTS_VALUE)
        duration = double(input->duration) / AV_TIME_BASE;
    canSeek = duration > 0 && (!input->pb || input->pb->seekable & AVIO_SEEKABLE_NORMAL);
    return decodeMore(); // at least some of it has to sound
}

bool SoundFile::Data::makeResampler(const AVFrame& like) {
    AVChannelLayout from{}, to = AV_CHANNEL_LAYOUT_STEREO;
    if (like.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
        av_channel_layout_default(&from, like.ch_layout.nb_channels);
    else
        av_channel_layout_copy(&from, &like.ch_layout);
    SwrContext* made = nullptr;
    int result = swr_alloc_set_opts2(&made, &to, AV_SAMPLE_FMT_S16, rate, &from,
                                     AVSampleFormat(like.format), like.sample_rate, 0, nullptr);
    resampler.reset(made);
    // By itself the converter would share a single channel out, 3 dB quieter on each side.
    constexpr double kOnBothSides[] = {1, 1};
    if (result >= 0 && from.nb_channels == 1)
        result = swr_set_matrix(made, kOnBothSides, 1);
    av_channel_layout_uninit(&from);
    return result >= 0 && swr_init(made) >= 0;
}

/// Seconds from the first sound on. The decoders of some formats swallow the first frames, so that
/// is not always where the file begins.
double SoundFile::Data::timeOf(const AVFrame& sound) {
    if (sound.pts == AV_NOPTS_VALUE)
        return soughtTime;
    const double time = double(sound.pts) * av_q2d(decoder->pkt_timebase);
    if (!firstTime)
        firstTime = time;
    return time - *firstTime;
}

/// Converts a decoded frame into `ready`; null brings what the converter still holds. False when
/// nothing came out.
bool SoundFile::Data::take(const AVFrame* sound) {
    // A station, or a file of several parts, may change in the middle.
    const Shape next =
        sound ? Shape{sound->sample_rate, sound->format, sound->ch_layout.nb_channels} : shape;
    if (!resampler || next != shape) {
        shape = next;
        if (!sound || !makeResampler(*sound))
            return false;
        toDrop = std::max<int64_t>(0, std::llround((soughtTime - timeOf(*sound)) * rate));
    }
    const int count = sound ? sound->nb_samples : 0;
    const int room = std::max(0, swr_get_out_samples(resampler.get(), count));
    ready.resize(size_t(room) * kChannels);
    auto* out = reinterpret_cast<uint8_t*>(ready.data());
    const int made =
        swr_convert(resampler.get(), &out, room,
                    sound ? const_cast<const uint8_t**>(sound->extended_data) : nullptr, count);
    ready.resize(size_t(std::max(0, made)) * kChannels);
    const int64_t dropped = std::min<int64_t>(toDrop, made);
    toDrop -= dropped;
    given = size_t(dropped) * kChannels;
    return given < ready.size();
}

/// Decodes until something is ready; false at the end.
bool SoundFile::Data::decodeMore() {
    for (int bad = 0; bad < kBadPackets && !reaching.cancel;) {
        const int result = avcodec_receive_frame(decoder.get(), frame.get());
        if (result >= 0) {
            if (take(frame.get()))
                return true;
        } else if (result == AVERROR_EOF) {
            return take(nullptr);
        } else if (result != AVERROR(EAGAIN) || !decodePacket()) {
            ++bad;
        }
    }
    return false;
}

void SoundFile::Data::collect() {
    std::vector<int16_t> all(ready.begin() + ptrdiff_t(given), ready.end());
    while (double(all.size()) < kInHand * rate * kChannels && decodeMore())
        all.insert(all.end(), ready.begin() + ptrdiff_t(given), ready.end());
    ready = std::move(all);
    given = 0;
    isCollecting = false;
}

/// False for a damaged packet.
bool SoundFile::Data::decodePacket() {
    waitFromNow();
    if (AVIOContext* bytes = input->pb; bytes && bytes->error == AVERROR_EXIT)
        bytes->error = bytes->eof_reached = 0; // it was only interrupted
    if (av_read_frame(input.get(), packet.get()) < 0) {
        // A file that was cut off plays as far as it goes.
        return !reaching.cancel && avcodec_send_packet(decoder.get(), nullptr) >= 0;
    }
    const bool isGood =
        packet->stream_index != stream || avcodec_send_packet(decoder.get(), packet.get()) >= 0;
    av_packet_unref(packet.get());
    return isGood;
}

SoundFile::SoundFile(int rate) : rate_(rate), data_(std::make_unique<Data>()) {
    av_log_set_level(AV_LOG_QUIET); // failures come as results
    data_->rate = rate;
}

SoundFile::~SoundFile() = default;

bool SoundFile::open(const std::string& pathOrAddress) {
    for (const SoundPlace& place : placesOf(pathOrAddress)) {
        if (data_->open(place))
            return true;
        data_->resampler.reset();
        data_->decoder.reset();
        data_->input.reset();
    }
    logLine("sound", "cannot be played: %s", pathOrAddress.c_str());
    return false;
}

int SoundFile::read(int16_t* frames, int max) {
    if (!data_->input || max <= 0)
        return 0;
    if (data_->isCollecting)
        data_->collect();
    if (data_->given == data_->ready.size() && !data_->decodeMore())
        return 0;
    const size_t count = std::min(size_t(max) * kChannels, data_->ready.size() - data_->given);
    memcpy(frames, &data_->ready[data_->given], count * sizeof *frames);
    data_->given += count;
    return int(count / kChannels);
}

bool SoundFile::seek(double seconds) {
    if (!canSeek())
        return false;
    Data& data = *data_;
    const int64_t start = data.input->start_time == AV_NOPTS_VALUE ? 0 : data.input->start_time;
    const auto target = int64_t(std::max(0.0, seconds - kLeadIn) * AV_TIME_BASE) + start;
    data.hasGivenUp = false;
    data.waitFromNow();
    if (avformat_seek_file(data.input.get(), -1, INT64_MIN, target, target, 0) < 0)
        return false;
    avcodec_flush_buffers(data.decoder.get());
    data.resampler.reset();
    data.ready.clear();
    data.given = 0;
    data.soughtTime = seconds;
    return true;
}

void SoundFile::interrupt(bool isSet) {
    data_->reaching.cancel = isSet;
}

double SoundFile::duration() const {
    return data_->duration;
}

bool SoundFile::canSeek() const {
    return data_->canSeek;
}

} // namespace platform
