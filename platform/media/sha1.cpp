#include "platform/media/sha1.h"

#include <memory>
#include <new>

extern "C" {
#include <libavutil/mem.h>
#include <libavutil/sha.h>
}

namespace platform {

std::string sha1(std::string_view bytes) {
    constexpr int kBits = 160;
    const std::unique_ptr<AVSHA, decltype(&av_free)> state(av_sha_alloc(), av_free);
    if (!state)
        throw std::bad_alloc();
    av_sha_init(state.get(), kBits);
    if (!bytes.empty())
        av_sha_update(state.get(), reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size());
    std::string digest(kBits / 8, '\0');
    av_sha_final(state.get(), reinterpret_cast<uint8_t*>(digest.data()));
    return digest;
}

} // namespace platform
