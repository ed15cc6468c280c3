#pragma once
// Discs made of numbers: every sample says where it lies.

#include "platform/media/disc_image.h"

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

inline int16_t sampleAt(int sector, int index) {
    return int16_t(sector * 1176 + index);
}

inline bool readSector(int sector, uint8_t* sound) {
    auto* samples = reinterpret_cast<int16_t*>(sound);
    for (int i = 0; i < 1176; ++i)
        samples[i] = sampleAt(sector, i);
    return true;
}

/// A drive that has its moods.
struct MoodyDrive : platform::DiscDrive {
    explicit MoodyDrive(std::vector<platform::DiscTrack> tracks) { insert(std::move(tracks)); }
    void insert(std::vector<platform::DiscTrack> tracks) {
        const std::lock_guard lock(mutex_);
        disc_ = std::make_shared<platform::DiscImage>(std::move(tracks), readSector);
    }

    std::atomic<int> complaints = 0; ///< commands that it refuses, from now on
    std::chrono::milliseconds delay{0};
    bool isLying = false;              ///< about the length of its tables
    std::atomic<bool> isStuck = false; ///< it answers nothing, and its time runs out
    std::atomic<bool> isHeld = false;  ///< it answers only when it is let go
    std::atomic<int> commands = 0;

    bool send(std::span<const uint8_t> command, std::span<uint8_t> answer, int milliseconds,
              uint8_t* status) override {
        ++commands;
        if (complaints > 0) {
            --complaints;
            *status = 2;
            return true;
        }
        std::this_thread::sleep_for(delay);
        while (isHeld)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (isStuck)
            return false;
        std::unique_lock lock(mutex_);
        const auto disc = disc_;
        lock.unlock();
        const bool result = disc->send(command, answer, milliseconds, status);
        if (isLying && command[0] == 0x43)
            answer[0] = answer[1] = answer[3] = 0xFF;
        return result;
    }

private:
    std::mutex mutex_;
    std::shared_ptr<platform::DiscImage> disc_;
};

/// Puts the drive into the computer for as long as it lives.
class DriveInPlace {
public:
    explicit DriveInPlace(std::vector<platform::DiscTrack> tracks)
        : drive(std::make_shared<MoodyDrive>(std::move(tracks))) {
        platform::setDiscDrives({{"test", drive}});
    }
    ~DriveInPlace() { platform::setDiscDrives({}); }
    MoodyDrive* operator->() const { return drive.get(); }

private:
    std::shared_ptr<MoodyDrive> drive;
};
