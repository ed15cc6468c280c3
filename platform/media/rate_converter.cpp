#include "platform/media/rate_converter.h"

#include <algorithm>

extern "C" {
#include <libavutil/channel_layout.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
}

namespace platform {

struct RateConverter::Context {
    SwrContext* swr = nullptr;

    ~Context() { swr_free(&swr); }
};

RateConverter::RateConverter(int fromRate, int toRate, int channels) : channels_(channels) {
    if (fromRate <= 0 || toRate <= 0 || channels <= 0)
        return;
    auto context = std::make_unique<Context>();
    AVChannelLayout layout;
    av_channel_layout_default(&layout, channels);
    if (swr_alloc_set_opts2(&context->swr, &layout, AV_SAMPLE_FMT_S16, toRate, &layout,
                            AV_SAMPLE_FMT_S16, fromRate, 0, nullptr) < 0)
        return;
    // Leaves the top of the band alone up to where it would fold back.
    av_opt_set_int(context->swr, "filter_size", 64, 0);
    av_opt_set_double(context->swr, "cutoff", 0.95, 0);
    if (swr_init(context->swr) >= 0)
        context_ = std::move(context);
}

RateConverter::~RateConverter() = default;
RateConverter::RateConverter(RateConverter&&) noexcept = default;
RateConverter& RateConverter::operator=(RateConverter&&) noexcept = default;

std::vector<int16_t> RateConverter::convert(const int16_t* samples, int count) {
    if (!context_)
        return {};
    const int room = std::max(0, swr_get_out_samples(context_->swr, count));
    std::vector<int16_t> out(size_t(room) * size_t(channels_));
    auto* to = reinterpret_cast<uint8_t*>(out.data());
    const auto* from = reinterpret_cast<const uint8_t*>(samples);
    const int written = swr_convert(context_->swr, &to, room, samples ? &from : nullptr, count);
    out.resize(size_t(std::max(0, written)) * size_t(channels_));
    return out;
}

std::vector<int16_t> RateConverter::add(std::span<const int16_t> samples) {
    if (samples.empty())
        return {};
    return convert(samples.data(), static_cast<int>(samples.size()) / channels_);
}

std::vector<int16_t> RateConverter::finish() {
    return convert(nullptr, 0);
}

} // namespace platform
