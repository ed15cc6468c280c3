// The commands of a link server, and the pictures and sound that they start.

#include <arpa/inet.h>

#include <utility>

#include "standin/link.h"

namespace standin {
namespace {

enum SystemCommand : uint32_t {
    kCameraOn = 0x60002,
    kCameraOff = 0x60003,
    kCameraSize = 0x60005,
    kMicrophoneOn = 0x70010,
    kMicrophoneOff = 0x70011,
    kMicrophoneFormat = 0x70012,
    kSpeakerFormat = 0x70018,
    kAsk = 0xC0001,
    kBeginReports = 0xC0002,
    kControlBack = 0xC0003,
    kControlTaken = 0xC0004,
    kSetVolume = 0xC0006,
    kAskVolume = 0xC0007,
    kTeachCard = 0x120003,
    kForgetCard = 0x120004,
    kAskCard = 0x12000C,
};

constexpr uint32_t kSucceeded = 1, kCutShort = 2, kFailed = 3;
constexpr double kCatchUp = 0.5; // seconds by which a stream may be late before it skips

} // namespace

size_t Link::command(Bytes bytes) {
    ByteReader in(bytes);
    const auto header = in.value<SESSION_FRAME_HEADER>();
    std::vector<ROBOT_COMMAND_RECORD> records;
    for (uint32_t i = 0; in.ok() && i < header.count; ++i)
        records.push_back(in.value<ROBOT_COMMAND_RECORD>());
    if (!in.ok())
        return 0;
    commands_->send(ByteWriter().tag("RDY ").u32(1).data());
    for (const auto& record : records) {
        if (pet_.options.keepsRecord)
            pet_.seen.commands.push_back(record);
        obey(record);
    }
    return sizeof header + records.size() * sizeof(ROBOT_COMMAND_RECORD);
}

void Link::obey(const ROBOT_COMMAND_RECORD& record) {
    constexpr uint32_t kNoCode = 0xFFFF0000;
    constexpr uint32_t kSpeakerWord = 0x1501;
    if (record.kind == 2) {
        if (!obeySystem(record))
            completed(record.number);
    } else if (record.word84 == kSpeakerWord && record.type == 3) {
        obeySpeaker(record);
    } else if (record.code == kNoCode) {
        pet_.play(record);
    } else { // play or reload uploaded contents
        completed(record.number);
    }
}

/// True when it takes care of the completion itself.
bool Link::obeySystem(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t* p = record.parameters;
    switch (record.code) {
    case kControlTaken:
    case kControlBack:
        obeyControl(record);
        return true;
    case kAsk:
    case kAskVolume:
    case kAskCard:
        completed(record.number);
        answerQuestion(record);
        return true;
    case kTeachCard:
        teachCard(record);
        return true;
    case kForgetCard:
        pet_.note("card forgotten " + std::to_string(p[1]));
        pet_.senses.forgetCard(p[1]);
        break;
    case kBeginReports:
        pet_.senses.beginReports();
        if (pet_.options.lives)
            pet_.mind.reportActivity();
        break;
    case kSetVolume:
        pet_.volume = int(p[0]);
        pet_.note("volume " + std::to_string(pet_.volume));
        break;
    case kCameraOn:
    case kCameraOff:
    case kCameraSize:
        obeyCamera(record);
        break;
    case kMicrophoneOn:
        microphoneOn_ = microphone_.port != 0;
        pet_.note("microphone on " + hearing_.text());
        if (microphoneOn_ && !std::exchange(microphoneRuns_, true))
            at((heardUntil_ = pet_.age()) + RoomSound::kPacketSeconds, &Link::nextSound);
        break;
    case kMicrophoneOff:
        if (std::exchange(microphoneOn_, false))
            pet_.note("microphone off");
        break;
    case kMicrophoneFormat:
        hearing_ = SoundFormat::fromObjectCode(p[0]);
        break;
    case kSpeakerFormat:
        voice_ = SoundFormat::fromObjectCode(p[0]);
        break;
    }
    return false;
}

void Link::answerQuestion(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t* p = record.parameters;
    if (!pet_.script.answersQuestions)
        return;
    if (record.code == kAskCard)
        pet_.senses.reportCardSlot(p[1]);
    else if (record.code == kAskVolume || p[0] == kVolume)
        pet_.report(kVolume, {pet_.volume});
    else if (p[0] == kBattery)
        pet_.report(kBattery, {0, pet_.mind.battery()});
    else if (p[0] == kMood)
        pet_.mind.reportMood();
    else if (p[0] == kMediaRun)
        pet_.report(kMediaRun);
}

void Link::teachCard(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t slot = record.parameters[1];
    const bool learnt = pet_.senses.teachCard(slot, uint16_t(record.parameters[2]));
    pet_.note((learnt ? "card learnt " : "card missed ") + std::to_string(slot));
    if (learnt)
        completed(record.number);
    else
        pet_.message(kCommandCompleted, record.number, kFailed);
}

void Link::obeyControl(const ROBOT_COMMAND_RECORD& record) {
    enum Function : uint32_t { GoToStation = 0, HoldToy = 1 };
    const bool take = record.code == kControlTaken;
    const uint32_t function = record.parameters[0];
    if (function_) {
        pet_.mind.interrupt();
        endFunction(false);
    }
    completed(record.number);
    pet_.setRemote(take);
    if (!take || function > HoldToy)
        return;
    pet_.note(function == GoToStation ? "function station" : "function hold");
    function_ = record.number;
    pet_.body.stop();
    // The errand ends with the connection, so this is there when it is done.
    const auto done = [this](bool succeeded) { endFunction(succeeded); };
    if (function == GoToStation)
        pet_.mind.goHome(done);
    else
        pet_.mind.fetchBone(done);
}

void Link::endFunction(bool succeeded) {
    if (!function_)
        return;
    pet_.note(succeeded ? "function done" : "function given up");
    pet_.message(kFunctionCompleted, *std::exchange(function_, {}),
                 succeeded ? kSucceeded : kCutShort);
}

// --- speaker -----------------------------------------------------------------------------------

void Link::obeySpeaker(const ROBOT_COMMAND_RECORD& record) {
    constexpr uint8_t kLoop = 4, kOnce = 2;
    endSaying();
    if (record.pattern == kLoop || record.pattern == kOnce) {
        pet_.note("speaker on " + voice_.text());
        saying_ = record.number;
        sayingOnce_ = record.pattern == kOnce;
        lastSaid_.reset();
        listenForSilence();
    }
    completed(record.number);
}

void Link::say(Bytes sound) {
    if (!saying_)
        return;
    pet_.speakerFile.add(voice_, sound);
    lastSaid_ = pet_.age();
}

/// What is played once ends by itself when no more sound comes.
void Link::listenForSilence() {
    constexpr double kSilence = 2, kStep = 0.25;
    if (!saying_ || !sayingOnce_)
        return;
    if (lastSaid_ && pet_.age() - *lastSaid_ > kSilence)
        endSaying();
    else
        at(pet_.age() + kStep, &Link::listenForSilence);
}

void Link::endSaying() {
    if (!saying_)
        return;
    pet_.note("speaker off");
    message({kCommandCompleted, {*std::exchange(saying_, {}), kCutShort, 0, 0}});
}

// --- camera and microphone ---------------------------------------------------------------------

void Link::obeyCamera(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t* p = record.parameters;
    if (record.code == kCameraOff) {
        if (std::exchange(cameraOn_, false))
            pet_.note("camera off");
        return;
    }
    if (record.code == kCameraOn)
        cameraOn_ = true;
    else
        pictureSize_ = p[3] == SmallPicture || p[3] == MediumPicture ? SizeCode(p[3]) : FullPicture;
    screen_.address = p[0];
    screen_.port = uint16_t(p[1]);
    if (!cameraOn_ || !pictureSize_)
        return;
    const PictureSize size = sizeOf(*pictureSize_);
    pet_.note("camera on " + std::to_string(size.width) + "x" + std::to_string(size.height));
    if (!std::exchange(cameraRuns_, true))
        at(pictureDue_ = pet_.age(), &Link::nextPicture);
}

void Link::nextPicture() {
    constexpr size_t kFragment = 1400;
    cameraRuns_ = cameraOn_;
    if (!cameraOn_)
        return;
    const uint32_t number = uint32_t(++pet_.seen.pictures);
    const auto frame = camera_.takeFrame(pet_.senses.shot(*pictureSize_), number);
    const size_t fragments = (frame.size() + kFragment - 1) / kFragment;
    for (size_t i = 0; i < fragments; ++i) {
        const Bytes part =
            Bytes(frame).subspan(i * kFragment, std::min(kFragment, frame.size() - i * kFragment));
        ByteWriter out;
        out.u32(0).u32(htonl(number)).u32(0).u32(htonl(uint32_t(kImageHeaderSize + part.size())));
        out.u32(0).u32(0).u16(htons(uint16_t(fragments))).u16(htons(uint16_t(i))).u32(0);
        out.bytes(part);
        pet_.send(datagrams_, screen_.address, screen_.port, out.data());
    }
    pictureDue_ = std::max(pictureDue_ + 1.0 / pet_.options.picturesPerSecond, pet_.age());
    at(pictureDue_, &Link::nextPicture);
}

/// The sound goes by the robot's age, like the lamp, and so the two stay together.
void Link::nextSound() {
    microphoneRuns_ = microphoneOn_;
    if (!microphoneOn_)
        return;
    heardUntil_ = std::max(heardUntil_, pet_.age() - kCatchUp);
    pet_.send(datagrams_, microphone_.address, microphone_.port,
              pet_.sound.packet(heardUntil_, hearing_));
    heardUntil_ += RoomSound::kPacketSeconds;
    at(heardUntil_ + RoomSound::kPacketSeconds, &Link::nextSound);
}

} // namespace standin
