#include "platform/media/sound_input.h"

#include <algorithm>
#include <cstdlib>

namespace platform {
namespace {

/// What a file may be, whatever its name says. Playlists are not among it.
constexpr char kFileFormats[] = "wav,mp3,asf";
constexpr char kStreamFormats[] = "wav,mp3,asf,aac,ogg,rtsp";

constexpr char kWeb[] = "http,https,httpproxy,tcp,tls";

} // namespace

SoundPlace placeOfFile(const std::string& path) {
    return {"file:" + path, kFileFormats, "file", false};
}

std::vector<SoundPlace> placesOf(const std::string& name) {
    const size_t colon = name.find("://");
    if (colon == name.npos)
        return {placeOfFile(name)};
    std::string kind = name.substr(0, colon);
    std::ranges::transform(kind, kind.begin(), [](unsigned char c) { return std::tolower(c); });
    const std::string rest = name.substr(colon);
    if (kind == "http")
        return {{kind + rest, kStreamFormats, kWeb}};
    if (kind == "https")
        return {{kind + rest, kStreamFormats, kWeb}};
    if (kind == "rtsp")
        return {{kind + rest, kStreamFormats, "rtp,udp,tcp"}};
    if (kind == "mms")
        return {{"mmsh" + rest, kStreamFormats, "mmsh,http,httpproxy,tcp"},
                {"mmst" + rest, kStreamFormats, "mmst,tcp"}};
    return {};
}

AvInput openSoundInput(const SoundPlace& place, AVIOInterruptCB interrupt) {
    AVFormatContext* context = avformat_alloc_context();
    context->interrupt_callback = interrupt;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "format_whitelist", place.formats, 0);
    av_dict_set(&options, "protocol_whitelist", place.protocols, 0);
    if (place.isStream) {
        av_dict_set(&options, "user_agent", "Quillon", 0);
        av_dict_set(&options, "tls_verify", "1", 0);
        if (const char* trusted = getenv("SSL_CERT_FILE"); trusted && *trusted)
            av_dict_set(&options, "ca_file", trusted, 0);
        // A station sends no faster than it plays: what is looked at has to be waited for.
        av_dict_set(&options, "formatprobesize", "8192", 0);
        av_dict_set(&options, "analyzeduration", "300000", 0); // microseconds
    }
    const int result = avformat_open_input(&context, place.address.c_str(), nullptr, &options);
    av_dict_free(&options);
    return AvInput(result < 0 ? nullptr : context); // a failure has freed it
}

} // namespace platform
