#include "platform/media/sound_input.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <string_view>

#include "platform/files/files.h"

namespace platform {
namespace {

/// What a file may be, whatever its name says. Playlists are not among it.
constexpr char kFileFormats[] = "wav,mp3,asf";
constexpr char kStreamFormats[] = "wav,mp3,asf,aac,ogg,rtsp";

constexpr char kWeb[] = "http,https,httpproxy,tcp,tls";
constexpr std::string_view kFile = "file:";

/// FFmpeg does without a tag, such as a picture, that needs more at once.
constexpr size_t kLargestBlock = 64 << 20;

struct Options {
    AVDictionary* all = nullptr;

    Options() = default;
    Options(const Options&) = delete;
    ~Options() { av_dict_free(&all); }
    void set(const char* name, const char* value) { av_dict_set(&all, name, value, 0); }
};

/// A look at what a file holds decodes some of it. Of a cover that can take seconds and gigabytes.
const std::string& soundDecoders() {
    static const std::string names = [] {
        std::string all;
        void* place = nullptr;
        while (const AVCodec* codec = av_codec_iterate(&place))
            if (codec->type == AVMEDIA_TYPE_AUDIO && av_codec_is_decoder(codec))
                all += (all.empty() ? "" : ",") + std::string(codec->name);
        return all;
    }();
    return names;
}

/// Of all at the beginning. FFmpeg would unpack the first megabyte of them in one go, which can
/// make a gigabyte.
std::string sizeOfTags(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string head(kTagHeadSize, '\0');
    size_t all = 0;
    while (file.seekg(std::streamoff(all)).read(head.data(), kTagHeadSize)) {
        const std::optional<size_t> size = sizeOfTag(head);
        if (!size)
            break;
        all += kTagHeadSize + *size;
    }
    return std::to_string(all);
}

} // namespace

std::optional<size_t> sizeOfTag(std::string_view head) {
    if (head.size() < kTagHeadSize || !head.starts_with("ID3"))
        return std::nullopt;
    size_t size = 0;
    for (const char part : head.substr(6, 4))
        size = size << 7 | (part & 0x7F);
    const bool hasFooter = head[5] & 0x10;
    return hasFooter ? size + kTagHeadSize : size;
}

SoundPlace placeOfFile(const std::string& path) {
    return {std::string(kFile) + path, kFileFormats, "file", false};
}

std::vector<SoundPlace> placesOf(const std::string& name) {
    const size_t colon = name.find("://");
    if (colon == name.npos) {
        SoundPlace file = placeOfFile(name);
        file.skipsTags = true;
        return {file};
    }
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
    // A pipe or a device may keep its reader waiting for good.
    if (!place.isStream && !isFile(place.address.substr(kFile.size())))
        return nullptr;

    Options options;
    options.set("format_whitelist", place.formats);
    options.set("protocol_whitelist", place.protocols);
    options.set("codec_whitelist", soundDecoders().c_str());
    if (place.isStream) {
        options.set("user_agent", "Quillon");
        options.set("tls_verify", "1");
        if (const char* trusted = getenv("SSL_CERT_FILE"); trusted && *trusted)
            options.set("ca_file", trusted);
        // A station sends no faster than it plays: what is looked at has to be waited for.
        options.set("formatprobesize", "8192");
        options.set("analyzeduration", "300000"); // microseconds
    }

    if (place.skipsTags)
        options.set("skip_initial_bytes", sizeOfTags(place.address.substr(kFile.size())).c_str());

    av_max_alloc(kLargestBlock);
    AVFormatContext* context = avformat_alloc_context();
    context->interrupt_callback = interrupt;
    const int result = avformat_open_input(&context, place.address.c_str(), nullptr, &options.all);
    return AvInput(result < 0 ? nullptr : context); // a failure has freed it
}

} // namespace platform
