#include "standin/link.h"

#include <arpa/inet.h>
#include <unistd.h>

#include <cmath>
#include <cstring>
#include <numbers>
#include <random>
#include <utility>

#include "protocol/wire/login_digest.h"
#include "standin/camera.h"
#include "standin/services.h"

namespace standin {
namespace {

constexpr Milliseconds kKeepAlivePeriod{10'000}, kSurroundingsPeriod{1000};
constexpr uint32_t kLoginOk = 0, kWrongLogin = 3;

uint32_t statusFor(const std::map<uint32_t, uint32_t>& wanted, const SERVICE_ID& id) {
    const auto found = wanted.find(id.kind);
    return found == wanted.end() ? 0 : found->second;
}

} // namespace

void Common::send(int descriptor, uint32_t address, uint16_t port, Bytes bytes) {
    ++datagrams;
    if (script.pacing.mute || (script.loseEvery && datagrams % script.loseEvery == 0))
        return;
    sendDatagram(descriptor, address, port, bytes);
    if (script.doubleEvery && datagrams % script.doubleEvery == 0)
        sendDatagram(descriptor, address, port, bytes);
}

Link::Link(Common& common, int session)
    : common_(common),
      session_(common.loop, session, common.script.pacing),
      datagrams_(bindDatagrams(common.options.address, 0)) {
    session_.onBytes = [this](Bytes bytes) { return frame(bytes); };
    session_.onClosed = [this] {
        const auto closed = onClosed; // which deletes this object
        closed();
    };
    session_.send(ByteWriter().tag("RQOI").u32(0).data());
    later(kKeepAlivePeriod, &Link::keepAlive);
}

Link::~Link() {
    endSaying();
    close(datagrams_);
}

void Link::later(Milliseconds delay, void (Link::*work)()) {
    common_.loop.post(
        [this, work, alive = std::weak_ptr(alive_)] {
            if (alive.lock())
                (this->*work)();
        },
        delay);
}

// --- the session -------------------------------------------------------------------------------

size_t Link::frame(Bytes bytes) {
    ByteReader in(bytes);
    const auto header = in.value<SESSION_FRAME_HEADER>();
    if (!in.ok())
        return 0;
    size_t payload = 0;
    if (header.tag == tagOf("OINF") || header.tag == tagOf("ATRP"))
        payload = header.count;
    else if (header.tag == tagOf("LUSV"))
        payload = header.count * sizeof(SERVICE_ID);
    else if (header.tag == tagOf("OPSV") || header.tag == tagOf("CLSV"))
        payload = header.count * kServiceOpenSent;
    const Bytes body = in.bytes(payload);
    if (!in.ok())
        return 0;

    if (header.tag == tagOf("KPAL"))
        ++common_.seen.keepAlives;
    else if (header.tag == tagOf("OINF"))
        challenge(body);
    else if (header.tag == tagOf("ATRP"))
        judge(body);
    else if (header.tag == tagOf("LUSV"))
        answerQuery(ByteReader(body), header.count);
    else if (header.tag == tagOf("OPSV"))
        answerOpen(ByteReader(body), header.count);
    return sizeof header + payload;
}

void Link::keepAlive() {
    if (common_.script.keepsAlive)
        session_.send(ByteWriter().tag("KAST").u32(0).data());
    later(kKeepAlivePeriod, &Link::keepAlive);
}

void Link::challenge(Bytes userId) {
    const std::string& owner = common_.options.userId;
    std::random_device random;
    for (uint8_t& byte : challenge_)
        byte = uint8_t(random());
    memset(challenge_.data(), 0, 8);
    if (owner.empty())
        memcpy(challenge_.data(), userId.data(), std::min<size_t>(userId.size(), 8));
    else
        memcpy(challenge_.data(), owner.data(), std::min<size_t>(owner.size(), 8));
    ByteWriter out;
    out.tag("ATCH").u32(12 + uint32_t(challenge_.size()));
    out.u32(1).u16(0).u16(1).u16(0).u16(uint32_t(challenge_.size())).bytes(challenge_);
    session_.send(out.data());
}

void Link::judge(Bytes answer) {
    ByteReader in(answer);
    in.u32();
    const uint32_t result = in.u32();
    const Bytes digest = in.bytes(16);
    uint8_t key[8] = {}, expected[16];
    const std::string& password = common_.options.password;
    memcpy(key, password.data(), std::min<size_t>(password.size(), sizeof key));
    LoginDigest(common_.options.values, key, sizeof key, challenge_.data(), int(challenge_.size()),
                expected);
    // Without a password of its own the robot cannot judge one.
    bool known = in.ok() && result == 0;
    if (known && !password.empty())
        known = memcmp(digest.data(), expected, sizeof expected) == 0;

    uint32_t verdict = known ? kLoginOk : kWrongLogin;
    if (common_.script.loginResult >= 0)
        verdict = uint32_t(common_.script.loginResult);
    session_.send(ByteWriter().tag("ATRS").u32(verdict).data());
    if (verdict != kLoginOk)
        return;
    ++common_.seen.logins;
    ByteWriter info;
    info.tag("PINF").u32(33).field("QTX-4 stand-in", 16).field("02:4B:4F:56:41:01", 17);
    session_.send(info.data());
}

void Link::answerQuery(ByteReader in, uint32_t count) {
    ByteWriter out;
    out.tag("SVST").u32(count).u32(0);
    for (uint32_t i = 0; i < count; ++i) {
        const auto id = in.value<SERVICE_ID>();
        out.put(id).u32(statusFor(common_.script.queryStatus, id));
    }
    session_.send(out.data());
}

void Link::answerOpen(ByteReader in, uint32_t count) {
    ByteWriter out;
    out.tag("SVRR").u32(count);
    std::vector<SERVICE_OPEN_RECORD> opened;
    for (uint32_t i = 0; i < count; ++i) {
        SERVICE_OPEN_RECORD service{};
        memcpy(&service, in.bytes(kServiceOpenSent).data(), kServiceOpenSent);
        service.status = statusFor(common_.script.openStatus, service.id);
        out.put(service);
        if (service.status == 0 || service.status == 3)
            opened.push_back(service);
    }
    session_.send(out.data());
    for (const auto& service : opened)
        openService(service);
}

void Link::openService(const SERVICE_OPEN_RECORD& service) {
    if (service.id == kImageService) {
        camera_ = service;
        return;
    }
    if (service.id == kMicrophoneService) {
        microphone_ = service;
        return;
    }
    if (service.id == kSpeakerService)
        return;
    const int descriptor = connectFrom(common_.options.address, service.address, service.port);
    if (descriptor < 0)
        return;
    if (service.id == kCommandService) {
        commands_ = std::make_unique<Stream>(common_.loop, descriptor, common_.script.pacing);
        commands_->onBytes = [this](Bytes bytes) { return command(bytes); };
        commands_->send(ByteWriter().tag("RDY ").u32(1).data());
    } else if (service.id == kMessageService) {
        messages_ = std::make_unique<ReportChannel<MESSAGE_RECORD>>(common_, "MSGP", descriptor);
    } else if (service.id == kSemanticsInService) {
        semantics_ = std::make_unique<ReportChannel<SEMANTICS_RECORD>>(common_, "SEMP", descriptor);
    } else if (service.id == kSensorService) {
        sensors_ = std::make_unique<SensorStream>(common_, descriptor);
    } else if (service.id == kUploadService) {
        upload_ = std::make_unique<UploadStream>(common_, descriptor);
    } else {
        close(descriptor);
    }
    if (!up_ && commands_ && messages_ && semantics_)
        baseOpened();
}

void Link::baseOpened() {
    up_ = true;
    common_.seen.connected = true;
    reportStatus();
    message(kRobotUp);
    reportBattery();
}

// --- reports -----------------------------------------------------------------------------------

void Link::message(uint32_t code, uint32_t w1, uint32_t w2, uint32_t w3, uint32_t w4) {
    if (messages_)
        messages_->report({code, {w1, w2, w3, w4}});
}

void Link::semantics(const SEMANTICS_RECORD& record) {
    if (semantics_)
        semantics_->report(record);
}

void Link::completed(uint32_t number) {
    if (common_.script.completes)
        message(kCommandCompleted, number, uint32_t(common_.script.completionStatus));
}

void Link::reportStatus() {
    constexpr uint32_t kAwake = 1;
    message(kRobotStatus, uint32_t(-1), uint32_t(common_.body.posture()) << 16 | kAwake);
}

void Link::reportBattery() {
    message(kBatteryLevel, uint32_t(-1), uint32_t(common_.battery));
}

void Link::reportSurroundings() {
    constexpr uint16_t kCodes[] = {6145, 6146, 6151, 0, 6147}; // by kind of thing
    const Place place = common_.body.place();
    for (const Thing& thing : things()) {
        const uint16_t code = kCodes[thing.kind];
        if (!code)
            continue;
        const double dx = thing.x - place.x, dy = thing.y - place.y;
        const double turn =
            std::remainder(std::atan2(dy, dx) - place.heading, 2 * std::numbers::pi);
        const std::array<uint32_t, 2> where = {uint32_t(int32_t(turn * 1800 / std::numbers::pi)),
                                               uint32_t(int32_t(std::hypot(dx, dy)))};
        if (std::exchange(surroundings_[code], where) == where)
            continue;
        SEMANTICS_RECORD report{};
        report.one4 = 1;
        report.flag = 1; // seen
        report.code = code;
        report.values[0] = where[0];
        report.values[1] = where[1];
        report.values[3] = 80; // how sure it is
        semantics(report);
    }
    later(kSurroundingsPeriod, &Link::reportSurroundings);
}

// --- commands ----------------------------------------------------------------------------------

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
        common_.seen.commands.push_back(record);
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
        common_.body.play(record);
    } else { // play or reload uploaded contents
        completed(record.number);
    }
}

/// True when it takes care of the completion itself.
bool Link::obeySystem(const ROBOT_COMMAND_RECORD& record) {
    const uint32_t* p = record.parameters;
    switch (record.code) {
    case 0xC0004:
    case 0xC0003:
        obeyControl(record);
        return true;
    case 0xC0002:
        if (common_.options.reportsSurroundings)
            later(kSurroundingsPeriod, &Link::reportSurroundings);
        break;
    case 0xC0001:
        completed(record.number);
        answerQuestion(p[0]);
        return true;
    case 0xC0006:
        volume_ = int(p[0]);
        break;
    case 0xC0007:
        completed(record.number);
        answerQuestion(3605);
        return true;
    case 0x60002:
    case 0x60005:
        (record.code == 0x60002 ? cameraOn_ : cameraMode_) = true;
        camera_.address = p[0];
        camera_.port = uint16_t(p[1]);
        if (cameraOn_ && cameraMode_ && !std::exchange(cameraRuns_, true))
            later(Milliseconds(0), &Link::nextPicture);
        break;
    case 0x60003:
        cameraOn_ = false;
        break;
    case 0x70010:
        microphoneOn_ = microphone_.port != 0;
        if (microphoneOn_ && !std::exchange(microphoneRuns_, true))
            later(Milliseconds(0), &Link::nextSound);
        break;
    case 0x70011:
        microphoneOn_ = false;
        break;
    case 0x70012:
        hearing_.format = SoundFormat::fromObjectCode(p[0]);
        break;
    case 0x70018:
        voice_ = SoundFormat::fromObjectCode(p[0]);
        break;
    }
    return false;
}

void Link::answerQuestion(uint32_t semanticsCode) {
    SEMANTICS_RECORD answer{};
    answer.one4 = 1;
    answer.flag = 1;
    answer.code = uint16_t(semanticsCode);
    if (semanticsCode == 2052)
        answer.values[1] = uint32_t(common_.battery);
    else if (semanticsCode == 3605)
        answer.values[0] = uint32_t(volume_);
    else if (semanticsCode != 3608)
        return;
    semantics(answer);
}

void Link::setRemote(bool on) {
    remote_ = on;
    message(kControlMode, uint32_t(-1), on);
}

void Link::obeyControl(const ROBOT_COMMAND_RECORD& record) {
    constexpr uint32_t kStopFunction = 65535;
    const bool take = record.code == 0xC0004;
    if (function_)
        endFunction();
    completed(record.number);
    if (remote_ != take)
        setRemote(take);
    if (take && record.parameters[0] != kStopFunction) {
        function_ = record.number;
        const double pace = common_.options.pace;
        common_.loop.post(
            [this, number = record.number, alive = std::weak_ptr(alive_)] {
                if (!alive.lock() || function_ != number)
                    return;
                common_.body.setPosture(OnStation);
                endFunction();
            },
            Milliseconds(int64_t(3000 / pace)));
    }
}

void Link::endFunction() {
    message(kFunctionCompleted, *std::exchange(function_, {}), 1);
}

// --- speaker, camera, microphone ---------------------------------------------------------------

void Link::obeySpeaker(const ROBOT_COMMAND_RECORD& record) {
    constexpr uint8_t kLoop = 4, kOnce = 2;
    endSaying();
    if (record.pattern == kLoop || record.pattern == kOnce) {
        saying_ = record.number;
        sayingOnce_ = record.pattern == kOnce;
        lastSaid_ = {};
        if (sayingOnce_)
            listenForSilence();
    }
    completed(record.number);
}

void Link::say(Bytes sound) {
    if (!saying_)
        return;
    said_.insert(said_.end(), sound.begin(), sound.end());
    lastSaid_ = std::chrono::steady_clock::now();
}

/// What is played once ends by itself when no more sound comes.
void Link::listenForSilence() {
    constexpr Milliseconds kSilence{2000}, kStep{250};
    if (!saying_ || !sayingOnce_)
        return;
    if (lastSaid_ != Time{} && std::chrono::steady_clock::now() - lastSaid_ > kSilence)
        endSaying();
    else
        later(kStep, &Link::listenForSilence);
}

void Link::endSaying() {
    constexpr uint32_t kEnded = 2;
    if (!saying_)
        return;
    message(kCommandCompleted, *std::exchange(saying_, {}), kEnded);
    if (!common_.options.speakerFile.empty() && !said_.empty())
        saveSound(common_.options.speakerFile, voice_, said_);
    said_.clear();
}

void Link::nextPicture() {
    constexpr size_t kFragment = 1400;
    if (!cameraOn_) {
        cameraRuns_ = false;
        return;
    }
    const auto& body = common_.body;
    const uint32_t number = uint32_t(++common_.seen.pictures);
    const auto frame = takeFrame({body.place(), body.headPan(), body.headTilt()}, number);
    const size_t fragments = (frame.size() + kFragment - 1) / kFragment;
    for (size_t i = 0; i < fragments; ++i) {
        const Bytes part =
            Bytes(frame).subspan(i * kFragment, std::min(kFragment, frame.size() - i * kFragment));
        ByteWriter out;
        out.u32(0).u32(htonl(number)).u32(0).u32(htonl(uint32_t(kImageHeaderSize + part.size())));
        out.u32(0).u32(0).u16(htons(uint16_t(fragments))).u16(htons(uint16_t(i))).u32(0);
        out.bytes(part);
        common_.send(datagrams_, camera_.address, camera_.port, out.data());
    }
    later(Milliseconds(1000 / common_.options.picturesPerSecond), &Link::nextPicture);
}

void Link::nextSound() {
    if (!microphoneOn_) {
        microphoneRuns_ = false;
        return;
    }
    common_.send(datagrams_, microphone_.address, microphone_.port, hearing_.next());
    later(Milliseconds(Hearing::kPacketMs), &Link::nextSound);
}

} // namespace standin
