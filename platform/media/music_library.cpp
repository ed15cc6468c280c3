#include "platform/media/music_library.h"

#include "platform/files/files.h"
#include "platform/files/log.h"
#include "platform/files/safe_file.h"
#include "platform/media/sound_input.h"
#include "platform/text/unicode.h"

#include <unicode/normalizer2.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <optional>
#include <set>
#include <sys/stat.h>
#include <thread>
#include <tuple>

namespace fs = std::filesystem;

namespace platform {

namespace {

/// What the player plays; of a film its sound.
constexpr const char* kExtensions[] = {".mp3", ".wma", ".wav", ".asf", ".wmv"};
constexpr char kSeparator = '\t';
/// Size, time, disc, number, title, album, artist, album artist, path.
constexpr size_t kFields = 9;

struct Known {
    uint64_t size = 0;
    int64_t time = 0;
    MusicTrack track;
};

bool isMusic(const fs::path& path) {
    std::string extension = path.extension();
    std::ranges::transform(extension, extension.begin(),
                           [](unsigned char c) { return tolower(c); });
    return std::ranges::find(kExtensions, extension) != std::end(kExtensions);
}

/// Control characters would break the remembered lines, and no list could show them.
std::string plain(std::string text) {
    for (char& c : text)
        if (static_cast<unsigned char>(c) < ' ')
            c = ' ';
    return text;
}

/// Names that look the same are the same: no blanks at the ends, and "ö" as one letter.
std::string tidied(const std::string& tag) {
    icu::UnicodeString text = icu::UnicodeString::fromUTF8(tag).trim();
    UErrorCode error = U_ZERO_ERROR;
    if (const icu::Normalizer2* composer = icu::Normalizer2::getNFCInstance(error))
        text = composer->normalize(text, error);
    std::string result;
    return U_SUCCESS(error) ? text.toUTF8String(result) : tag;
}

/// None when the bytes mean nothing in code page 932.
std::optional<std::string> fromJapanese(std::string_view bytes) {
    constexpr size_t kOldField = 30; // it is cut there, be it in the middle of a letter
    std::u16string text = fromCodePage(CodePage::Japanese, bytes);
    if (bytes.size() == kOldField && text.ends_with(u'\uFFFD'))
        text.pop_back();
    const auto isNoLetter = [](char16_t unit) {
        return unit == u'\uFFFD' || (unit >= 0x80 && unit < 0xA0) ||
               (unit >= 0xE000 && unit < 0xF900);
    };
    return std::ranges::any_of(text, isNoLetter) ? std::nullopt : std::optional(toUtf8(text));
}

/// Whether the tag at the head of the file has them as they are, one byte for each letter.
bool headHolds(const std::string& path, std::string_view bytes) {
    constexpr size_t kLargestTag = 16 << 20;
    std::ifstream file(path, std::ios::binary);
    std::string head(kTagHeadSize, '\0');
    file.read(head.data(), kTagHeadSize);
    const std::optional<size_t> size = sizeOfTag(head);
    if (!size)
        return false;
    head.resize(std::min(*size, kLargestTag));
    file.read(head.data(), std::streamsize(head.size()));
    return head.find(bytes) != head.npos;
}

/// Old tags are in the code page of whoever wrote them. FFmpeg hands on those of ID3v1 and WAVE as
/// they are, and takes those of ID3v2 for Latin-1.
std::string tagOf(const AVFormatContext& file, const char* name, const std::string& path,
                  CodePage page) {
    const AVDictionaryEntry* entry = av_dict_get(file.metadata, name, nullptr, 0);
    const std::string given = entry ? entry->value : "";
    const bool isJapanese = page == CodePage::Japanese;
    if (!isValidUtf8(given)) {
        const auto japanese = isJapanese ? fromJapanese(given) : std::nullopt;
        return plain(japanese.value_or(toUtf8(fromCodePage(CodePage::Western, given))));
    }
    const std::u16string units = toWide(given);
    const std::string bytes(units.begin(), units.end());
    if (isJapanese && bytes != given && std::ranges::max(units) <= 0xFF)
        if (const auto japanese = fromJapanese(bytes); japanese && headHolds(path, bytes))
            return plain(*japanese);
    return plain(given);
}

/// The player keeps paths as text, in which a backslash parts folders.
bool canBeNamed(const std::string& path) {
    return isValidUtf8(path) && std::ranges::none_of(path, [](unsigned char c) {
               return c == '\\' || (c < ' ' && c != '\t');
           });
}

bool hasSound(const AVFormatContext& file) {
    return std::any_of(file.streams, file.streams + file.nb_streams, [](const AVStream* stream) {
        return stream->codecpar->codec_type == AVMEDIA_TYPE_AUDIO;
    });
}

template <class Number>
bool readNumber(std::string_view text, Number& value) {
    return std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
}

/// What cannot be played stays without a title.
void readTags(MusicTrack& track, CodePage page) {
    const AvInput file = canBeNamed(track.path) ? openSoundInput(placeOfFile(track.path)) : nullptr;
    if (!file || !hasSound(*file)) {
        logError("music", "%s is left out: %s", plain(toUtf8(toWide(track.path))).c_str(),
                 canBeNamed(track.path) ? "it is no sound" : "the player cannot take its name");
        return;
    }
    const auto tag = [&](const char* name) { return tidied(tagOf(*file, name, track.path, page)); };
    track.title = tag("title");
    if (track.title.empty())
        track.title = plain(fs::path(track.path).stem());
    track.album = tag("album");
    track.artist = tag("artist");
    track.albumArtist = tag("album_artist");
    readNumber(tag("disc"), track.disc);
    readNumber(tag("track"), track.number);
}

/// The first line of what is remembered: other rules, or another code page, give other tags.
std::string headingFor(CodePage page) {
    return "tags 3 " + std::to_string(int(page)) + '\n';
}

const std::string& pathOf(const Known& known) {
    return known.track.path;
}

/// Sorted by path, as it was saved.
std::vector<Known> readMemory(const std::string& path, const std::string& heading) {
    std::vector<Known> result;
    const std::string text = readFile(path).value_or("");
    if (!text.starts_with(heading))
        return result;
    for (size_t start = heading.size(), end; start < text.size(); start = end + 1) {
        end = std::min(text.find('\n', start), text.size());
        std::string_view line(text.data() + start, end - start);
        std::array<std::string_view, kFields> fields;
        // A path may hold anything, so it comes last and takes the rest.
        for (std::string_view& field : fields) {
            field = &field == &fields.back() ? line : line.substr(0, line.find(kSeparator));
            line.remove_prefix(std::min(field.size() + 1, line.size()));
        }
        Known known;
        if (fields.back().empty() || !readNumber(fields[0], known.size) ||
            !readNumber(fields[1], known.time) || !readNumber(fields[2], known.track.disc) ||
            !readNumber(fields[3], known.track.number))
            continue;
        known.track.title = fields[4];
        known.track.album = fields[5];
        known.track.artist = fields[6];
        known.track.albumArtist = fields[7];
        known.track.path = fields[8];
        result.push_back(std::move(known));
    }
    if (!std::ranges::is_sorted(result, {}, pathOf))
        result.clear(); // not written by us
    return result;
}

void saveMemory(const std::string& path, const std::string& heading,
                const std::vector<Known>& tracks) {
    std::string text = heading;
    for (const auto& [size, time, track] : tracks) {
        if (track.path.find('\n') != std::string::npos)
            continue;
        for (const std::string& field : {std::to_string(size), std::to_string(time),
                                         std::to_string(track.disc), std::to_string(track.number),
                                         track.title, track.album, track.artist, track.albumArtist})
            text += field + kSeparator;
        text += track.path + '\n';
    }
    saveFile(path, text);
}

/// Goes through each folder once, however many links lead to it.
class FileSearch {
public:
    std::vector<Known> run(const std::string& top) {
        // Links wait for their turn, so that a folder of the tree itself keeps its own path.
        for (links_ = {top}; !links_.empty();)
            search(links_.extract(links_.begin()).value());
        return std::move(found_);
    }

private:
    void search(const fs::path& folder) {
        struct stat info;
        if (stat(folder.c_str(), &info) != 0 || !seen_.emplace(info.st_dev, info.st_ino).second)
            return;
        std::error_code error, ignored;
        for (fs::directory_iterator entry(folder, error); !error && entry != fs::end(entry);
             entry.increment(error)) {
            if (!entry->is_directory(ignored))
                take(entry->path());
            else if (entry->is_symlink(ignored))
                links_.insert(entry->path());
            else
                search(entry->path());
        }
    }

    void take(const fs::path& file) {
        struct stat info;
        if (!isMusic(file) || stat(file.c_str(), &info) != 0 || !S_ISREG(info.st_mode))
            return;
        const int64_t time = int64_t(info.st_mtim.tv_sec) * 1'000'000'000 + info.st_mtim.tv_nsec;
        found_.push_back({uint64_t(info.st_size), time, {.path = file}});
    }

    std::set<fs::path> links_;
    std::set<std::pair<dev_t, ino_t>> seen_;
    std::vector<Known> found_;
};

using Place = std::pair<int, int>; ///< disc and number
using Places = std::set<Place>;
/// The places that are taken under each name: of an album artist, or of a folder.
using Parts = std::map<std::string_view, Places>;

std::string_view folderOf(const MusicTrack& track) {
    return std::string_view(track.path).substr(0, track.path.rfind('/'));
}

/// A single number is given twice by mistake; from two on it is another album.
bool areTwoAlbums(const Places& one, const Places& other) {
    const auto common =
        std::ranges::count_if(one, [&](Place each) { return other.contains(each); });
    return common > 0 && size_t(common) >= std::min({one.size(), other.size(), size_t(2)});
}

bool holdSeveralAlbums(const Parts& folders) {
    for (auto one = folders.begin(); one != folders.end(); ++one)
        if (one->second.size() > 1 && std::any_of(folders.begin(), one, [&](const auto& other) {
                return other.second.size() > 1 && areTwoAlbums(one->second, other.second);
            }))
            return true;
    return false;
}

/// Tells the albums of one name apart. Often only some tracks of an album name its artist, and the
/// files of a sampler are spread over the folders of its artists.
class Namesakes {
public:
    void add(const MusicTrack& track) {
        Places& places =
            track.albumArtist.empty() ? folders_[folderOf(track)] : artists_[track.albumArtist];
        if (track.number > 0)
            places.emplace(track.disc, track.number);
    }

    void tellApart() {
        const bool areSeveral = holdSeveralAlbums(folders_);
        Places all;
        for (const auto& [folder, places] : folders_)
            all.insert(places.begin(), places.end());
        for (const auto& [folder, places] : folders_)
            owners_[folder] = areSeveral ? ownerOf(places, folder) : ownerOf(all, {});
    }

    /// What the tracks of one album have in common.
    std::string_view ownerOf(const MusicTrack& track) const {
        return track.albumArtist.empty() ? owners_.at(folderOf(track)) : track.albumArtist;
    }

private:
    std::string_view ownerOf(const Places& places, std::string_view otherwise) const {
        const auto artist = std::ranges::find_if(
            artists_, [&](const auto& each) { return !areTwoAlbums(places, each.second); });
        return artist == artists_.end() ? otherwise : artist->first;
    }

    Parts artists_, folders_;
    std::map<std::string_view, std::string_view> owners_; ///< by folder
};

} // namespace

std::string musicFolder() {
    if (const char* named = getenv("QUILLON_MUSIC"); named && *named)
        return named;
    // The desktop keeps it in a settings file, and names the home folder when there is none.
    const auto variable = [](const char* name) {
        const char* value = getenv(name);
        return std::string(value ? value : "");
    };
    const std::string home = variable("HOME"), config = variable("XDG_CONFIG_HOME");
    constexpr std::string_view kKey = "XDG_MUSIC_DIR=\"", kHome = "$HOME";
    std::string folder = home + "/Music";
    std::ifstream settings((config.empty() ? home + "/.config" : config) + "/user-dirs.dirs");
    for (std::string line; std::getline(settings, line);) {
        if (!line.starts_with(kKey))
            continue;
        folder = line.substr(kKey.size(), line.rfind('"') - kKey.size());
        if (folder.starts_with(kHome))
            folder.replace(0, kHome.size(), home);
    }
    while (folder.ends_with('/'))
        folder.pop_back();
    return folder == home ? "" : folder;
}

std::vector<MusicTrack> readMusic(const std::string& folder, const std::string& memory,
                                  CodePage page) {
    av_log_set_level(AV_LOG_QUIET);
    std::vector<Known> found = FileSearch().run(folder);
    std::ranges::sort(found, {}, pathOf);
    std::vector<Known> remembered = readMemory(memory, headingFor(page));
    std::vector<MusicTrack*> unread;
    auto known = remembered.begin();
    for (Known& each : found) {
        known = std::find_if(known, remembered.end(),
                             [&](const Known& old) { return pathOf(old) >= pathOf(each); });
        if (known != remembered.end() && pathOf(*known) == pathOf(each) &&
            known->size == each.size && known->time == each.time)
            each.track = known->track;
        else
            unread.push_back(&each.track);
    }

    std::atomic<size_t> next = 0;
    const auto work = [&] {
        for (size_t i; (i = next++) < unread.size();)
            readTags(*unread[i], page);
    };
    std::vector<std::jthread> helpers;
    for (size_t i = 1; i < std::min<size_t>(std::thread::hardware_concurrency(), unread.size());
         ++i)
        helpers.emplace_back(work);
    work();
    helpers.clear();

    if (!unread.empty() || found.size() != remembered.size())
        saveMemory(memory, headingFor(page), found);
    std::vector<MusicTrack> result;
    for (Known& each : found)
        if (!each.track.title.empty())
            result.push_back(std::move(each.track));
    return result;
}

std::vector<MusicGroup> groupMusic(const std::vector<MusicTrack>& tracks,
                                   std::string MusicTrack::*by) {
    // Capitals do not come first, as they would by their codes.
    const auto folded = [](std::string_view name) {
        std::u16string key = toWide(name);
        std::ranges::transform(key, key.begin(), foldCase);
        return key;
    };
    std::map<std::pair<std::u16string, std::string_view>, MusicGroup> groups;
    for (const MusicTrack& track : tracks) {
        if ((track.*by).empty())
            continue;
        MusicGroup& group = groups[{folded(track.*by), track.*by}];
        group.name = track.*by;
        group.tracks.push_back(&track);
    }
    std::map<std::string_view, Namesakes> albums;
    for (const MusicTrack& track : tracks)
        albums[track.album].add(track);
    for (auto& [name, namesakes] : albums)
        namesakes.tellApart();
    const auto placeOf = [&](const MusicTrack* track) {
        const std::string_view album = track->album;
        return std::tuple(album, albums.at(album).ownerOf(*track), track->disc, track->number);
    };
    std::vector<MusicGroup> result;
    for (auto& [name, group] : groups) {
        std::ranges::stable_sort(group.tracks, {}, placeOf);
        result.push_back(std::move(group));
    }
    return result;
}

} // namespace platform
