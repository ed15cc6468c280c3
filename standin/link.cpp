#include "standin/link.h"

#include <unistd.h>

#include <cstring>
#include <random>

#include "protocol/wire/login_digest.h"
#include "standin/services.h"

namespace standin {
namespace {

constexpr double kKeepAlivePeriod = 10; // seconds
constexpr uint32_t kLoginOk = 0, kWrongLogin = 3;

uint32_t statusFor(const std::map<uint32_t, uint32_t>& wanted, const SERVICE_ID& id) {
    const auto found = wanted.find(id.kind);
    return found == wanted.end() ? 0 : found->second;
}

} // namespace

Link::Link(Pet& pet, int session)
    : pet_(pet),
      session_(pet.loop, session, pet.script.pacing),
      datagrams_(bindDatagrams(pet.options.address, 0)) {
    session_.onBytes = [this](Bytes bytes) { return frame(bytes); };
    session_.onClosed = [this] {
        const auto closed = onClosed; // which deletes this object
        closed();
    };
    session_.send(ByteWriter().tag("RQOI").u32(0).data());
    at(pet_.age() + kKeepAlivePeriod, &Link::keepAlive);
}

Link::~Link() {
    endSaying();
    close(datagrams_);
}

void Link::at(double age, void (Link::*work)()) {
    pet_.postAt(age, [this, work, alive = std::weak_ptr(alive_)] {
        if (alive.lock())
            (this->*work)();
    });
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
        ++pet_.seen.keepAlives;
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
    if (pet_.script.keepsAlive)
        session_.send(ByteWriter().tag("KAST").u32(0).data());
    at(pet_.age() + kKeepAlivePeriod, &Link::keepAlive);
}

void Link::challenge(Bytes userId) {
    const std::string& owner = pet_.options.userId;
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
    const std::string& password = pet_.options.password;
    memcpy(key, password.data(), std::min<size_t>(password.size(), sizeof key));
    LoginDigest(pet_.options.values, key, sizeof key, challenge_.data(), int(challenge_.size()),
                expected);
    // Without a password of its own the robot cannot judge one.
    bool known = in.ok() && result == 0;
    if (known && !password.empty())
        known = memcmp(digest.data(), expected, sizeof expected) == 0;

    uint32_t verdict = known ? kLoginOk : kWrongLogin;
    if (pet_.script.loginResult >= 0)
        verdict = uint32_t(pet_.script.loginResult);
    session_.send(ByteWriter().tag("ATRS").u32(verdict).data());
    pet_.note(verdict == kLoginOk ? "login accepted" : "login refused");
    if (verdict != kLoginOk)
        return;
    ++pet_.seen.logins;
    ByteWriter info;
    info.tag("PINF").u32(33).field("QTX-4 stand-in", 16).field("02:4B:4F:56:41:01", 17);
    session_.send(info.data());
}

void Link::answerQuery(ByteReader in, uint32_t count) {
    ByteWriter out;
    out.tag("SVST").u32(count).u32(0);
    for (uint32_t i = 0; i < count; ++i) {
        const auto id = in.value<SERVICE_ID>();
        out.put(id).u32(statusFor(pet_.script.queryStatus, id));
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
        service.status = statusFor(pet_.script.openStatus, service.id);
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
        screen_ = service;
        return;
    }
    if (service.id == kMicrophoneService) {
        microphone_ = service;
        return;
    }
    if (service.id == kSpeakerService)
        return;
    const int descriptor = connectFrom(pet_.options.address, service.address, service.port);
    if (descriptor < 0)
        return;
    if (service.id == kCommandService) {
        commands_ = std::make_unique<Stream>(pet_.loop, descriptor, pet_.script.pacing);
        commands_->onBytes = [this](Bytes bytes) { return command(bytes); };
        commands_->send(ByteWriter().tag("RDY ").u32(1).data());
    } else if (service.id == kMessageService) {
        messages_ = std::make_unique<ReportChannel<MESSAGE_RECORD>>(pet_, "MSGP", descriptor);
    } else if (service.id == kSemanticsInService) {
        semantics_ = std::make_unique<ReportChannel<SEMANTICS_RECORD>>(pet_, "SEMP", descriptor);
    } else if (service.id == kSensorService) {
        sensors_ = std::make_unique<SensorStream>(pet_, descriptor);
    } else if (service.id == kUploadService) {
        upload_ = std::make_unique<UploadStream>(pet_, descriptor);
    } else {
        close(descriptor);
    }
    if (!up_ && commands_ && messages_ && semantics_)
        baseOpened();
}

void Link::baseOpened() {
    up_ = true;
    pet_.seen.connected = true;
    pet_.note("connected");
    pet_.reportStatus();
    pet_.message(kRobotUp);
    pet_.reportBattery();
}

// --- reports -----------------------------------------------------------------------------------

void Link::message(const MESSAGE_RECORD& record) {
    if (messages_)
        messages_->report(record);
}

void Link::semantics(const SEMANTICS_RECORD& record) {
    if (semantics_)
        semantics_->report(record);
}

void Link::completed(uint32_t number) {
    if (pet_.script.completes)
        pet_.message(kCommandCompleted, number, uint32_t(pet_.script.completionStatus));
}

} // namespace standin
