#include "standin/robot.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <list>
#include <utility>

#include "standin/link.h"
#include "standin/web.h"

namespace standin {

struct Robot::Parts : Common {
    using Common::Common;

    bool begin(const std::string& address);
    void acceptSession();
    void acceptVisit();
    void hearSpeaker();
    void end();
    void endLink();

    int session = -1, web = -1, speaker = -1;
    std::unique_ptr<Link> link;
    std::list<std::unique_ptr<WebVisit>> visits;
};

void Robot::Parts::endLink() {
    link.reset();
    seen.connected = false;
    body.stop();
}

void Robot::Parts::acceptSession() {
    const int descriptor = acceptFrom(session);
    if (descriptor < 0)
        return;
    endLink(); // one server at a time; the newest has the say
    link = std::make_unique<Link>(*this, descriptor);
    link->onClosed = [this] { endLink(); };
}

void Robot::Parts::acceptVisit() {
    const int descriptor = acceptFrom(web);
    if (descriptor < 0)
        return;
    visits.push_back(std::make_unique<WebVisit>(loop, descriptor, script.pacing, options.name));
    visits.back()->onClosed = [this, visit = std::prev(visits.end())] { visits.erase(visit); };
}

void Robot::Parts::hearSpeaker() {
    uint8_t buffer[65536];
    const ssize_t got = recv(speaker, buffer, sizeof buffer, 0);
    if (got <= 0)
        return;
    const Bytes sound(buffer, size_t(got));
    seen.sound.insert(seen.sound.end(), sound.begin(), sound.end());
    seen.soundPackets.push_back(sound.size());
    if (link)
        link->say(sound);
}

void Robot::Parts::end() {
    link.reset();
    visits.clear();
    for (int* descriptor : {&session, &web, &speaker})
        if (*descriptor >= 0) {
            loop.unwatch(*descriptor);
            close(std::exchange(*descriptor, -1));
        }
}

Robot::Robot(Options options) : parts_(std::make_unique<Parts>(std::move(options))) {
    Parts& p = *parts_;
    p.body.completed = [&p](uint32_t number) {
        if (p.link)
            p.link->completed(number);
    };
    p.body.postureChanged = [&p](Posture) {
        if (p.link)
            p.link->reportStatus();
    };
}

Robot::~Robot() {
    stop();
}

bool Robot::Parts::begin(const std::string& address) {
    session = listenOn(address, kSessionPort);
    web = listenOn(address, options.webPort);
    speaker = bindDatagrams(address, kSpeakerPort);
    if (session >= 0 && web >= 0 && speaker >= 0) {
        options.address = address;
        return true;
    }
    end();
    return false;
}

bool Robot::start() {
    Parts& p = *parts_;
    bool found = !p.options.address.empty() && p.begin(p.options.address);
    for (int i = 1; p.options.address.empty() && i < 255; ++i)
        found = p.begin("127.0.1." + std::to_string(i));
    if (!found)
        return false;
    p.loop.watch(p.session, POLLIN, [&p](short) { p.acceptSession(); });
    p.loop.watch(p.web, POLLIN, [&p](short) { p.acceptVisit(); });
    p.loop.watch(p.speaker, POLLIN, [&p](short) { p.hearSpeaker(); });
    p.loop.start();
    return true;
}

void Robot::stop() {
    parts_->loop.stop();
    parts_->end();
}

const std::string& Robot::address() const {
    return parts_->options.address;
}

uint16_t Robot::webPort() const {
    return parts_->web < 0 ? 0 : portOf(parts_->web);
}

void Robot::setScript(const Script& script) {
    parts_->loop.call([&] { parts_->script = script; });
}

void Robot::dropConnection() {
    parts_->loop.call([&] { parts_->endLink(); });
}

void Robot::touch(int sensorId, bool on) {
    parts_->loop.call([&] { parts_->touched[sensorId] = on; });
}

void Robot::setBattery(int level) {
    parts_->loop.call([&] {
        parts_->battery = level;
        if (parts_->link)
            parts_->link->reportBattery();
    });
}

void Robot::sendMessage(uint32_t code, uint32_t w1, uint32_t w2, uint32_t w3, uint32_t w4) {
    parts_->loop.call([&] {
        if (parts_->link)
            parts_->link->message(code, w1, w2, w3, w4);
    });
}

void Robot::sendSemantics(const SEMANTICS_RECORD& record) {
    parts_->loop.call([&] {
        if (parts_->link)
            parts_->link->semantics(record);
    });
}

void Robot::sendSession(const std::vector<uint8_t>& bytes) {
    parts_->loop.call([&] {
        if (parts_->link)
            parts_->link->sendRaw(bytes);
    });
}

Robot::Seen Robot::seen() const {
    Seen copy;
    parts_->loop.call([&] { copy = parts_->seen; });
    return copy;
}

bool Robot::waitFor(const std::function<bool(const Seen&)>& expected, int limitMs) const {
    const Time end = std::chrono::steady_clock::now() + Milliseconds(limitMs);
    for (;;) {
        bool met = false;
        parts_->loop.call([&] { met = expected(parts_->seen); });
        if (met || std::chrono::steady_clock::now() >= end)
            return met;
        std::this_thread::sleep_for(Milliseconds(5));
    }
}

} // namespace standin
