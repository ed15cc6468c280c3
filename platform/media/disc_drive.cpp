#include "platform/media/disc_drive.h"

#include "platform/media/disc_image.h"

#include <cdio/cdio.h>
#include <cdio/logging.h>
#include <cdio/mmc.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <mutex>

namespace platform {
namespace {

constexpr uint8_t kCheckCondition = 2;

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

std::vector<NamedDrive> setDrives;

} // namespace

void setDiscDrives(std::vector<NamedDrive> drives) {
    setDrives = std::move(drives);
}

std::vector<NamedDrive> discDrives() {
    if (!setDrives.empty())
        return setDrives;
    cdio_loglevel_default = CDIO_LOG_ASSERT; // failures come as results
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

} // namespace platform
