// The optional connections with the robot: sensor stream and upload.

#include <algorithm>
#include <utility>

#include "linkserver/link_manager.h"
#include "partinfo/part_info.h"
#include "partinfo/part_table.h"
#include "protocol/link/robot_commands.h"

// --- sensors -----------------------------------------------------------------------------------

int CLinkManager::EnableSensors() {
    if (!sensors_) {
        sensorsWanted_ = true; // the robot has granted the service but not connected yet
        return 0;
    }
    const CPartInfo parts(robotDesign_);
    std::vector<int> kinds(size_t(parts.GetSensorIDs(nullptr)));
    parts.GetSensorIDs(kinds.data());
    std::erase_if(kinds, [this](int kind) { // those run already, for another client
        return std::ranges::find(sensorKinds_, kind) != sensorKinds_.end();
    });
    for (size_t first = 0; first < kinds.size(); first += kMostRecords) {
        std::vector<std::string> locators;
        for (size_t i = first; i < std::min<size_t>(first + kMostRecords, kinds.size()); ++i) {
            char locator[kSensorLocatorSize];
            parts.GetPrimitiveLocator(kinds[i], locator);
            locators.push_back(locator);
            sensorKinds_.push_back(kinds[i]);
        }
        if (sensors_->SendConnect(locators) == 0)
            ++sensorAnswersDue_;
    }
    return 0;
}

int CLinkManager::DisableSensor(int kind) {
    constexpr int kNamesLimitMs = 5'000;
    sensorsWanted_ = false;
    // Stopped right after the start: only what has a name can be switched off.
    if (!platform::pumpUntil([this] { return sensorAnswersDue_ == 0; }, kNamesLimitMs))
        sensorAnswersDue_ = 0;
    const auto found = std::ranges::find(sensorKinds_, kind);
    const size_t place = size_t(found - sensorKinds_.begin());
    if (found == sensorKinds_.end() || place >= sensorIds_.size())
        return 0;
    const uint32_t id = sensorIds_[place];
    sensorKinds_.erase(found);
    sensorIds_.erase(sensorIds_.begin() + ptrdiff_t(place));
    if (!sensors_)
        return 0;
    sensorStopping_ = true;
    sensors_->SendDisconnect({id});
    const bool stopped = platform::pumpUntil([this] { return !sensorStopping_ || !sensors_; },
                                             lumex::kAnswerLimitMs);
    return stopped ? 0 : kNoAnswer;
}

void CLinkManager::OnSensorReport(uint32_t mode, const std::vector<uint32_t>& ids) {
    constexpr uint32_t kSwitchedOn = 1;
    if (mode == kSwitchedOn) {
        sensorIds_.insert(sensorIds_.end(), ids.begin(), ids.end());
        sensorAnswersDue_ = std::max(sensorAnswersDue_ - 1, 0);
    } else {
        sensorStopping_ = false;
    }
    if (sensorIds_.size() > sensorKinds_.size()) // more than was asked for
        sensorIds_.resize(sensorKinds_.size());
    const LINK_NOTICE notice{slot_, int32_t(ids.size()), int32_t(mode), {}, {}, {}};
    tellSensors([this, notice] { server_.notifier.notice(slot_, kSensorNotice, notice); },
                mode == kSwitchedOn);
}

/// Not from inside the channel's own call: a client that stops the sensors meanwhile waits for what
/// comes on it.
void CLinkManager::tellSensors(std::function<void()> tell, bool wantsMore) {
    server_.later([this, tell = std::move(tell), wantsMore, connection = connection_] {
        if (!standsSince(connection))
            return;
        tell();
        if (wantsMore && sensors_)
            sensors_->SendReady(uint32_t(record().sensorSkipRate));
    });
}

void CLinkManager::OnSensorData(const std::vector<SENSOR_DATA_RECORD>& records) {
    const size_t count = std::min<size_t>(records.size(), kSensorArea);
    for (size_t i = 0; i < count; ++i) {
        const SENSOR_DATA_RECORD& from = records[i];
        SensorAreaRecord& to = record().sensors[i];
        const auto found = std::ranges::find(sensorIds_, from.id);
        if (found != sensorIds_.end())
            to.kind = uint32_t(sensorKinds_[size_t(found - sensorIds_.begin())]);
        to.value = from.value;
        if (to.kind == uint32_t(partinfo::kSoundDirection)) {
            to.extra1 = uint32_t(from.b) << 16 | from.a;
            to.extra2 = from.c;
        }
    }
    const auto tell = [this, count] {
        server_.notifier.send(slot_, kLinkSensorData, slotWord() | count, 0, IfHung::Drop);
    };
    tellSensors(tell, true);
}

void CLinkManager::OnStructure(const std::vector<int>& words) {
    const int design = CPartInfo::GetRobotDesign(words.data(), int(words.size()));
    record().robotDesign = design;
    if (design) // for an unknown one the usual sensors are worth a try
        robotDesign_ = design;
}

void CLinkManager::closeSensors() {
    if (const auto closed = std::exchange(sensors_, nullptr))
        closed->close();
    sensorKinds_.clear();
    sensorIds_.clear();
    sensorAnswersDue_ = 0;
    sensorsWanted_ = false;
}

void CLinkManager::OnSensorError(int error) {
    closeSensors();
}

void CLinkManager::OnSensorSocketClosed() {
    closeAll();
}

// --- upload ------------------------------------------------------------------------------------

void CLinkManager::OnUploadGreeting() {
    upload_->Login(server_.values.uploadAccount, uploadMode_);
}

void CLinkManager::OnUploadLoggedIn() {
    uploadReady_ = true;
}

void CLinkManager::closeUpload() {
    uploadReady_ = false;
    if (const auto closed = std::exchange(upload_, nullptr))
        closed->close();
}

void CLinkManager::OnTransferResult(int code) {
    constexpr int32_t kDone = 6;
    const uint32_t connection = connection_;
    const auto session = upload_;
    if (code == platform::kConnectionReset) {
        server_.notifier.post(slot_, kLinkUploading, slotWord(), -1);
        if (uploadReady_)
            session->Quit();
        closeUpload();
        return;
    }
    const LINK_NOTICE notice{slot_, kUploadReport, code == 0 ? kDone : code << 16 | kDone, {}, {},
                             {}};
    if (code != 0 || uploadReady_)
        server_.notifier.notice(slot_, kReportNotice, notice);
    if (code != 0 && standsSince(connection) && upload_ == session)
        closeUpload();
}

void CLinkManager::OnProgress(int bytes) {
    server_.notifier.post(slot_, kLinkUploading, slotWord(), bytes);
}

void CLinkManager::OnUploadGoodbye() {
    closeAll();
}

void CLinkManager::OnUploadLost() {
    closeUpload();
}

int CLinkManager::store(const std::string& path, const std::string& folder) {
    const size_t separator = path.find_last_of("/\\");
    if (separator == path.npos)
        return kNoFolderName;
    const int result = upload_->Store(folder + "/" + path.substr(separator + 1), path);
    if (result <= 0) // the file or its name is at fault, not the connection
        return result;
    closeUpload();
    return kNoSession;
}

int CLinkManager::SendPlayFile(const std::string& path) {
    return SendFileToFolder(path, "VT_NETARPLAY", CMMFTPClient::PlainFtp);
}

int CLinkManager::SendFileToFolder(const std::string& path, const std::string& folder, int except) {
    if (!upload_ || !uploadReady_ || uploadMode_ == except)
        return kNoSession;
    return store(path, folder);
}

int CLinkManager::UploadExtract(const std::string& name) {
    return upload_ ? upload_->Extract(name) : kNoSession;
}

int CLinkManager::UploadMakeDir(const std::string& name) {
    return upload_ ? upload_->MakeFolder(name) : kNoSession;
}

int CLinkManager::UploadReplaceOn() {
    return upload_ ? upload_->ReplaceOn() : kNoSession;
}
