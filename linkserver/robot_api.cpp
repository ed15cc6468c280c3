#include "linkserver/robot_api.h"

#include <algorithm>
#include <utility>

#include "partinfo/part_info.h"
#include "partinfo/part_table.h"
#include "platform/core/clock.h"

using lumex::SlotBlock;

CRobotAPI::CRobotAPI(ServerContext& server, int slot)
    : server_(server), slot_(slot), manager_(server, slot) {}

int CRobotAPI::Contents(uint32_t code, bool wait) {
    if (code == kPlaySpeakerLoop || code == kPlaySpeakerOnce)
        speakerLoops_ = code == kPlaySpeakerLoop;
    return manager_.SendCommandRecord(contentsRecord(code, speakerLoops_), wait);
}

int CRobotAPI::NetService(int service) {
    constexpr ServiceClass kByNumber[] = {kUpload, kSensors, kImage, kMicrophone, kSpeaker};
    if (service < 0 || service >= int(std::size(kByNumber)))
        return 0;
    return manager_.OpenService(kByNumber[service]);
}

// --- sensors -----------------------------------------------------------------------------------

int CRobotAPI::SensorStart() {
    return record().sensorOpen ? manager_.EnableSensors() : kNoSensorService;
}

int CRobotAPI::SensorStop() {
    const CPartInfo parts(partinfo::kRobotDesign);
    std::vector<int> ids(size_t(parts.GetSensorIDs(nullptr)));
    parts.GetSensorIDs(ids.data());
    for (const int id : ids)
        if (const int result = manager_.DisableSensor(id))
            return result;
    return 0;
}

// --- camera ------------------------------------------------------------------------------------

int CRobotAPI::ImageInit() {
    if (record().imageOpen && image_ && image_->isOpen())
        return 0;
    image_ = std::make_unique<CITPChannel>();
    image_->onFrame = [this](const CITPChannel::Frame& frame) { deliverPicture(frame); };
    return 0;
}

int CRobotAPI::ImageOpen() {
    if (!image_)
        return kNoImageChannel;
    if (record().imageOpen && image_->isOpen())
        return 0;
    const platform::Endpoint at{manager_.local().address, uint16_t(server_.ports.image + slot_)};
    if (!manager_.isConnected() || image_->open(at, manager_.robotAddress()) != 0)
        return kImageNotOpened;
    manager_.setImagePort(image_->port());
    return 0;
}

int CRobotAPI::ImageClose() {
    if (record().windowCount > 1)
        return 0;
    if (!image_)
        return kNoImageChannel;
    image_->close();
    return 0;
}

void CRobotAPI::deliverPicture(const CITPChannel::Frame& frame) {
    record().frameLength = uint32_t(frame.picture.size());
    if (record().mediaHold)
        return;
    server_.state.store(slot_, SlotBlock::Image, frame.picture);
    server_.state.store(slot_, SlotBlock::Recognition, frame.recognition);
    server_.notifier.sendPicture(slot_, frame.secondForm ? kLinkImageUpdate2 : kLinkImageUpdate,
                                 slotWord() | (frame.secondForm ? 1 : 0),
                                 LPARAM(frame.picture.size()));
}

// --- sound -------------------------------------------------------------------------------------

int CRobotAPI::AudioInit() {
    if (record().audioCreated && audio_)
        return 0;
    audio_ = std::make_unique<CATPChannel>();
    audio_->onSound = [this](Bytes block) { deliverSound(block); };
    record().audioCreated = 1;
    return 0;
}

int CRobotAPI::MicrophoneOpen() {
    if (!audio_)
        return kNoAudioChannel;
    if (record().microphoneOpen && audio_->isMicrophoneOpen())
        return 0;
    const platform::Endpoint at{manager_.local().address,
                                uint16_t(server_.ports.microphone + slot_)};
    if (!manager_.isConnected() || audio_->openMicrophone(at, manager_.robotAddress()) != 0)
        return kAudioNotOpened;
    manager_.setMicrophonePort(audio_->microphonePort());
    return 0;
}

int CRobotAPI::SpeakerOpen() {
    if (!audio_)
        return kNoAudioChannel;
    if (record().speakerOpen && audio_->isSpeakerOpen())
        return 0;
    const platform::Endpoint at{manager_.local().address, uint16_t(kSpeakerPort + slot_)};
    const platform::Endpoint robot{manager_.robotAddress(), kSpeakerPort};
    if (!manager_.isConnected() || audio_->openSpeaker(at, robot) != 0)
        return kAudioNotOpened;
    return 0;
}

int CRobotAPI::AudioClose() {
    if (record().windowCount > 1)
        return 0;
    if (!audio_)
        return kNoAudioChannel;
    audio_->close();
    return 0;
}

int CRobotAPI::SpeakerData(Bytes sound) {
    if (!audio_)
        return kNoAudioChannel;
    return audio_->send(sound) ? 0 : kSpeakerClosed;
}

int CRobotAPI::PlayFile(const std::string& path) {
    constexpr int kNoFile = -1;
    if (!audio_ || !audio_->isSpeakerOpen())
        return audio_ ? kSpeakerClosed : kNoAudioChannel;
    auto sound = lumex::readRobotSound(path);
    if (!sound) {
        server_.dialogs->showError("Can't Play SoundFormat");
        return kNoFile;
    }
    if (sound->mode != 3) // the robot takes signed 8-bit samples
        for (char& sample : sound->samples)
            sample = char(uint8_t(sample) ^ 0x80);
    file_ = std::move(sound);
    fileSent_ = 0;
    fileBegan_ = platform::clock().steadyMicros();
    return 0;
}

/// As many pieces as have become due, so that a late timer costs nothing.
bool CRobotAPI::playOn() {
    if (!file_)
        return false;
    const int64_t elapsedMs = (platform::clock().steadyMicros() - fileBegan_) / 1000;
    const size_t due = size_t(elapsedMs / file_->chunkMs()) * file_->kChunk;
    while (fileSent_ < std::min(due, file_->samples.size())) {
        const size_t size = std::min<size_t>(file_->kChunk, file_->samples.size() - fileSent_);
        SpeakerData({reinterpret_cast<const uint8_t*>(&file_->samples[fileSent_]), size});
        fileSent_ += size;
    }
    if (fileSent_ == file_->samples.size())
        file_.reset();
    return file_.has_value();
}

void CRobotAPI::deliverSound(Bytes block) {
    if (record().mediaHold)
        return;
    server_.state.store(slot_, SlotBlock::AudioReceive, block);
    server_.notifier.send(slot_, kLinkAudioUpdate, slotWord(), LPARAM(block.size()), IfHung::Drop);
}

void CRobotAPI::closeMedia() {
    // Only closed: the call that led here may come from one of them.
    if (image_)
        image_->close();
    if (audio_)
        audio_->close();
    file_.reset();
}
