#include "platform/media/disc_drive.h"

#include <cdio/cdio.h>
#include <cdio/mmc.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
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

struct CloseDisc {
    void operator()(CdIo_t* disc) const { cdio_destroy(disc); }
};
using Disc = std::unique_ptr<CdIo_t, CloseDisc>;

class RealDrive : public DiscDrive {
public:
    explicit RealDrive(Disc device) : device_(std::move(device)) {}

    bool send(std::span<const uint8_t> command, std::span<uint8_t> answer, int milliseconds,
              uint8_t* status) override {
        mmc_cdb_t block{};
        memcpy(block.field, command.data(), std::min(command.size(), sizeof block.field));
        const std::lock_guard lock(mutex_);
        const int result =
            mmc_run_cmd_len(device_.get(), unsigned(milliseconds), &block, unsigned(command.size()),
                            answer.empty() ? SCSI_MMC_DATA_NONE : SCSI_MMC_DATA_READ,
                            unsigned(answer.size()), answer.data());
        *status = result == DRIVER_OP_SUCCESS ? 0 : kCheckCondition;
        return true;
    }

private:
    std::mutex mutex_; // the library keeps the drive's last words
    Disc device_;
};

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

std::vector<NamedDrive> setDrives;

} // namespace

void setDiscDrives(std::vector<NamedDrive> drives) {
    setDrives = std::move(drives);
}

std::vector<NamedDrive> discDrives() {
    if (!setDrives.empty())
        return setDrives;
    std::vector<NamedDrive> drives;
    std::vector<std::string> known; // several names can lead to one drive
    char** devices = cdio_get_devices(DRIVER_LINUX);
    for (char** device = devices; device && *device; ++device) {
        std::error_code failure;
        const std::string path = std::filesystem::canonical(*device, failure);
        if (failure || std::ranges::count(known, path))
            continue;
        known.push_back(path);
        if (Disc disc{cdio_open(path.c_str(), DRIVER_LINUX)})
            drives.push_back(
                {path.substr(path.rfind('/') + 1), std::make_shared<RealDrive>(std::move(disc))});
    }
    cdio_free_device_list(devices);

    if (const char* sheet = std::getenv("QUILLON_DISC"))
        if (auto image = DiscImage::openCueSheet(sheet))
            drives.push_back({std::filesystem::path(sheet).stem(), std::move(image)});
    return drives;
}

std::shared_ptr<DiscImage> DiscImage::openCueSheet(const std::string& path) {
    struct File {
        std::ifstream bytes;
        int start = 0, end = 0; ///< sectors of the disc
    };
    struct Files {
        std::mutex mutex;
        std::vector<File> list;
    };
    const auto files = std::make_shared<Files>();
    std::vector<DiscTrack> tracks;
    int session = 1, end = 0;

    std::ifstream sheet(path);
    for (std::string line, word, name; std::getline(sheet, line);) {
        std::istringstream words(line);
        words >> word;
        if (word == "FILE" && words >> std::quoted(name)) {
            name = std::filesystem::path(path).parent_path() / name;
            std::error_code failure;
            const auto size = std::filesystem::file_size(name, failure);
            files->list.push_back({std::ifstream(name, std::ios::binary), end, end});
            if (failure || !files->list.back().bytes)
                return nullptr;
            files->list.back().end = end += int(size / kSectorSize);
        } else if (word == "REM" && words >> word && word == "SESSION") {
            words >> session;
        } else if (DiscTrack track; word == "TRACK" && words >> track.number >> word) {
            track.isAudio = word == "AUDIO";
            track.session = session;
            if (!track.isAudio && !word.ends_with("/2352"))
                return nullptr;
            tracks.push_back(track);
        } else if (int index = 0, minutes = 0, seconds = 0, sectors = 0;
                   word == "INDEX" && words >> index && index == 1 && !tracks.empty() &&
                   !files->list.empty()) {
            char colon;
            words >> minutes >> colon >> seconds >> colon >> sectors;
            tracks.back().start =
                files->list.back().start + (minutes * 60 + seconds) * kSectorsPerSecond + sectors;
        }
    }
    for (size_t i = 0; i < tracks.size(); ++i)
        tracks[i].length = (i + 1 < tracks.size() ? tracks[i + 1].start : end) - tracks[i].start;
    if (tracks.empty())
        return nullptr;

    return std::make_shared<DiscImage>(std::move(tracks), [files](int sector, uint8_t* sound) {
        const std::lock_guard lock(files->mutex);
        for (File& file : files->list)
            if (sector >= file.start && sector < file.end) {
                file.bytes.seekg(std::streamoff(sector - file.start) * kSectorSize);
                file.bytes.read(reinterpret_cast<char*>(sound), kSectorSize);
                return file.bytes.good();
            }
        return false;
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
