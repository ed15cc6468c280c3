#include "platform/media/music_library.h"

#include "platform/files/files.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sys/stat.h>
#include <thread>

extern "C" {
#include <libavformat/avformat.h>
}

namespace fs = std::filesystem;

namespace platform {

namespace {

/// What the player plays and holds sound alone.
constexpr const char* kExtensions[] = {".mp3", ".wma", ".wav", ".asf"};
constexpr char kSeparator = '\t';
constexpr size_t kFields = 7; ///< size, time, number, title, album, artist, path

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

std::string tagOf(const AVFormatContext& file, const char* name) {
    const AVDictionaryEntry* entry = av_dict_get(file.metadata, name, nullptr, 0);
    return entry ? plain(entry->value) : "";
}

void readTags(MusicTrack& track) {
    track.title = plain(fs::path(track.path).stem());
    AVFormatContext* file = nullptr;
    if (avformat_open_input(&file, ("file:" + track.path).c_str(), nullptr, nullptr) != 0)
        return;
    if (const std::string title = tagOf(*file, "title"); !title.empty())
        track.title = title;
    track.album = tagOf(*file, "album");
    track.artist = tagOf(*file, "artist");
    const std::string number = tagOf(*file, "track");
    std::from_chars(number.data(), number.data() + number.size(), track.number);
    avformat_close_input(&file);
}

const std::string& pathOf(const Known& known) {
    return known.track.path;
}

template <class Number>
bool readNumber(std::string_view text, Number& value) {
    return std::from_chars(text.data(), text.data() + text.size(), value).ec == std::errc();
}

/// Sorted by path, as it was saved.
std::vector<Known> readMemory(const std::string& path) {
    std::vector<Known> result;
    const std::string text = readFile(path).value_or("");
    for (size_t start = 0, end; start < text.size(); start = end + 1) {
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
            !readNumber(fields[1], known.time) || !readNumber(fields[2], known.track.number))
            continue;
        known.track.title = fields[3];
        known.track.album = fields[4];
        known.track.artist = fields[5];
        known.track.path = fields[6];
        result.push_back(std::move(known));
    }
    if (!std::ranges::is_sorted(result, {}, pathOf))
        result.clear(); // not written by us
    return result;
}

void saveMemory(const std::string& path, const std::vector<Known>& tracks) {
    std::string text;
    for (const auto& [size, time, track] : tracks) {
        if (track.path.find('\n') != std::string::npos)
            continue;
        for (const std::string& field :
             {std::to_string(size), std::to_string(time), std::to_string(track.number), track.title,
              track.album, track.artist})
            text += field + kSeparator;
        text += track.path + '\n';
    }
    saveFile(path, text);
}

std::vector<Known> findFiles(const std::string& folder) {
    std::vector<Known> result;
    std::error_code error;
    // Links to folders are not followed, so that one back into the tree does no harm.
    for (fs::recursive_directory_iterator entry(
             folder, fs::directory_options::skip_permission_denied, error);
         !error && entry != fs::end(entry); entry.increment(error)) {
        struct stat info;
        if (!isMusic(entry->path()) || stat(entry->path().c_str(), &info) != 0 ||
            !S_ISREG(info.st_mode))
            continue;
        const int64_t time = int64_t(info.st_mtim.tv_sec) * 1'000'000'000 + info.st_mtim.tv_nsec;
        result.push_back({uint64_t(info.st_size), time, {.path = entry->path()}});
    }
    return result;
}

} // namespace

std::string musicFolder() {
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

std::vector<MusicTrack> readMusic(const std::string& folder, const std::string& memory) {
    av_log_set_level(AV_LOG_QUIET);
    std::vector<Known> found = findFiles(folder);
    std::ranges::sort(found, {}, pathOf);
    std::vector<Known> remembered = readMemory(memory);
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
            readTags(*unread[i]);
    };
    std::vector<std::jthread> helpers;
    for (size_t i = 1; i < std::min<size_t>(std::thread::hardware_concurrency(), unread.size());
         ++i)
        helpers.emplace_back(work);
    work();
    helpers.clear();

    if (!unread.empty() || found.size() != remembered.size())
        saveMemory(memory, found);
    std::vector<MusicTrack> result;
    for (Known& each : found)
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
    std::vector<MusicGroup> result;
    for (auto& [name, group] : groups) {
        std::ranges::stable_sort(group.tracks, {}, [](const MusicTrack* track) {
            return std::pair(std::string_view(track->album), track->number);
        });
        result.push_back(std::move(group));
    }
    return result;
}

} // namespace platform
