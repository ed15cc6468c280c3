#include "platform/media/disc_image.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <mutex>
#include <sstream>

namespace platform {
namespace {

constexpr uint8_t kCheckCondition = 2;
constexpr int kLeadOut = 0xAA;
constexpr int kControlData = 4;
constexpr int kSectorsPerSecond = 75, kAddressOffset = 150; ///< the disc's own time starts earlier

void put(std::vector<uint8_t>& to, std::initializer_list<int> bytes) {
    to.insert(to.end(), bytes.begin(), bytes.end());
}

void putNumber(std::vector<uint8_t>& to, uint32_t value, int bytes) {
    while (bytes-- > 0)
        to.push_back(uint8_t(value >> (8 * bytes)));
}

/// A table starts with its length and two numbers.
std::vector<uint8_t> withHeader(const std::vector<uint8_t>& entries, int first, int last) {
    std::vector<uint8_t> table;
    putNumber(table, uint32_t(entries.size() + 2), 2);
    put(table, {first, last});
    table.insert(table.end(), entries.begin(), entries.end());
    return table;
}

int controlOf(const DiscTrack& track) {
    return 0x10 | (track.isAudio ? 0 : kControlData);
}

/// Reads a cue sheet line by line.
class CueSheet {
public:
    explicit CueSheet(const std::string& path)
        : folder_(std::filesystem::path(path).parent_path()) {
        std::ifstream sheet(path);
        for (std::string line; isGood_ && std::getline(sheet, line);)
            readLine(line);
        for (size_t i = 0; i < tracks.size(); ++i)
            tracks[i].length =
                (i + 1 < tracks.size() ? tracks[i + 1].start : end_) - tracks[i].start;
    }
    bool isGood() const { return isGood_ && !tracks.empty(); }

    std::vector<DiscTrack> tracks;

    bool readSector(int sector, uint8_t* sound) {
        const std::lock_guard lock(mutex_);
        for (File& file : files_)
            if (sector >= file.start && sector < file.end) {
                file.bytes.seekg(std::streamoff(sector - file.start) * kSectorSize);
                file.bytes.read(reinterpret_cast<char*>(sound), kSectorSize);
                return file.bytes.good();
            }
        return false;
    }

private:
    struct File {
        std::ifstream bytes;
        int start = 0, end = 0; ///< sectors of the disc
    };

    void readLine(const std::string& line) {
        std::istringstream words(line);
        std::string kind, name;
        words >> kind;
        if (kind == "FILE") {
            words >> std::quoted(name);
            addFile(folder_ / name);
        } else if (kind == "TRACK") {
            DiscTrack track;
            words >> track.number >> name;
            track.isAudio = name == "AUDIO";
            track.session = session_;
            isGood_ = track.isAudio || name.ends_with("/2352"); // other sectors are shorter
            tracks.push_back(track);
        } else if (kind == "INDEX" && !tracks.empty() && !files_.empty()) {
            int index = 0, minutes = 0, seconds = 0, sectors = 0;
            char colon = 0;
            words >> index >> minutes >> colon >> seconds >> colon >> sectors;
            if (index == 1) // 0 is the pause before it
                tracks.back().start =
                    files_.back().start + (minutes * 60 + seconds) * kSectorsPerSecond + sectors;
        } else if (kind == "REM" && words >> kind && kind == "SESSION") {
            words >> session_;
        }
    }
    void addFile(const std::filesystem::path& path) {
        std::error_code failure;
        const auto size = std::filesystem::file_size(path, failure);
        File file{std::ifstream(path, std::ios::binary), end_, end_};
        isGood_ = !failure && file.bytes;
        if (isGood_)
            file.end = end_ += int(size / kSectorSize);
        files_.push_back(std::move(file));
    }

    std::filesystem::path folder_;
    std::vector<File> files_;
    std::mutex mutex_; // guards the files
    int session_ = 1, end_ = 0;
    bool isGood_ = true;
};

} // namespace

std::shared_ptr<DiscImage> DiscImage::openCueSheet(const std::string& path) {
    const auto sheet = std::make_shared<CueSheet>(path);
    if (!sheet->isGood())
        return nullptr;
    return std::make_shared<DiscImage>(sheet->tracks, [sheet](int sector, uint8_t* sound) {
        return sheet->readSector(sector, sound);
    });
}

int DiscImage::endOf(int session) const {
    int end = 0;
    for (const DiscTrack& track : tracks_)
        if (track.session == session)
            end = std::max(end, track.start + track.length);
    return end;
}

std::vector<uint8_t> DiscImage::tracksByAddress() const {
    std::vector<uint8_t> entries;
    for (const DiscTrack& track : tracks_) {
        put(entries, {0, controlOf(track), track.number, 0});
        putNumber(entries, uint32_t(track.start), 4);
    }
    put(entries, {0, 0x10, kLeadOut, 0});
    putNumber(entries, uint32_t(endOf(tracks_.back().session)), 4);
    return withHeader(entries, tracks_.front().number, tracks_.back().number);
}

std::vector<uint8_t> DiscImage::sessions() const {
    const DiscTrack& last =
        *std::ranges::find(tracks_, tracks_.back().session, &DiscTrack::session);
    std::vector<uint8_t> entries;
    put(entries, {0, controlOf(last), last.number, 0});
    putNumber(entries, uint32_t(last.start), 4);
    return withHeader(entries, tracks_.front().session, tracks_.back().session);
}

std::vector<uint8_t> DiscImage::tracksOfSession(int wanted) const {
    std::vector<uint8_t> entries;
    const auto add = [&](int session, int control, int point, int sector) {
        const int time = sector + kAddressOffset;
        put(entries, {session, control, 0, point, 0, 0, 0, 0, time / kSectorsPerSecond / 60,
                      time / kSectorsPerSecond % 60, time % kSectorsPerSecond});
    };
    for (const DiscTrack& track : tracks_) {
        if (track.session < wanted)
            continue;
        if (entries.empty() || entries[entries.size() - 11] != track.session)
            add(track.session, controlOf(track), 0xA2, endOf(track.session));
        add(track.session, controlOf(track), track.number, track.start);
    }
    return withHeader(entries, tracks_.front().session, tracks_.back().session);
}

/// Empty where a sector holds no sound or cannot be read.
std::vector<uint8_t> DiscImage::sound(int first, int count) const {
    std::vector<uint8_t> sectors(size_t(count) * kSectorSize);
    for (int i = 0; i < count; ++i) {
        const bool isData = std::ranges::any_of(tracks_, [&](const DiscTrack& track) {
            return !track.isAudio && first + i >= track.start &&
                   first + i < track.start + track.length;
        });
        if (isData || !read_(first + i, &sectors[size_t(i) * kSectorSize]))
            return {};
    }
    return sectors;
}

bool DiscImage::send(std::span<const uint8_t> command, std::span<uint8_t> answer, int,
                     uint8_t* status) {
    std::vector<uint8_t> found;
    const auto byte = [&](size_t i) { return i < command.size() ? int(command[i]) : 0; };
    bool isKnown = !tracks_.empty();
    switch (byte(0)) {
    case 0x00: // test unit ready
        break;
    case 0x43: // read table of contents, in one of three forms
        found = byte(9) == 0x80   ? tracksOfSession(byte(6))
                : byte(9) == 0x40 ? sessions()
                                  : tracksByAddress();
        break;
    case 0xBE: // read disc
        found = sound(byte(2) << 24 | byte(3) << 16 | byte(4) << 8 | byte(5),
                      byte(6) << 16 | byte(7) << 8 | byte(8));
        isKnown = !found.empty();
        break;
    default:
        isKnown = false;
    }
    *status = isKnown ? 0 : kCheckCondition;
    if (isKnown)
        std::copy_n(found.begin(), std::min(found.size(), answer.size()), answer.begin());
    return true;
}

} // namespace platform
