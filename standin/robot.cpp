#include "standin/robot.h"

#include <sys/socket.h>
#include <unistd.h>

#include <list>
#include <utility>

#include "standin/diary.h"
#include "standin/link.h"
#include "standin/search.h"
#include "standin/web.h"

namespace standin {

struct Robot::Parts : Pet {
    using Pet::Pet;

    bool begin(const std::string& address);
    void acceptSession();
    void acceptVisit();
    void hearSpeaker();
    void end();
    void endLink();
    const Seen& seenNow();
    /// From any thread.
    void call(const std::function<void(Parts&)>& work) {
        loop.call([&] { work(*this); });
    }

    int session = -1, web = -1, speaker = -1;
    double awayUntil = 0; ///< an age
    std::list<std::unique_ptr<WebVisit>> visits;
    std::optional<SearchResponder> search;
};

void Robot::Parts::endLink() {
    if (!link)
        return;
    link.reset();
    senses.endReports();
    setRemote(false);
    if (std::exchange(seen.connected, false))
        note("disconnected");
}

void Robot::Parts::acceptSession() {
    const int descriptor = acceptFrom(session);
    if (descriptor < 0)
        return;
    if (age() < awayUntil) {
        close(descriptor);
        return;
    }
    endLink(); // one server at a time; the newest has the say
    link = std::make_unique<Link>(*this, descriptor);
    link->onClosed = [this] { endLink(); };
}

void Robot::Parts::acceptVisit() {
    const int descriptor = acceptFrom(web);
    if (descriptor < 0)
        return;
    visits.push_back(std::make_unique<WebVisit>(*this, descriptor));
    visits.back()->onClosed = [this, visit = std::prev(visits.end())] { visits.erase(visit); };
}

void Robot::Parts::hearSpeaker() {
    uint8_t buffer[65536];
    const ssize_t got = recv(speaker, buffer, sizeof buffer, 0);
    if (got <= 0)
        return;
    const Bytes said(buffer, size_t(got));
    if (options.keepsRecord) {
        seen.sound.insert(seen.sound.end(), said.begin(), said.end());
        seen.soundPackets.push_back(said.size());
    }
    if (link)
        link->say(said);
}

bool Robot::Parts::begin(const std::string& address) {
    session = listenOn(address, kSessionPort);
    if (session < 0) // before the speaker's port is taken from the stand-in that has the address
        return false;
    web = listenOn(address, options.webPort);
    speaker = bindDatagrams(address, kSpeakerPort);
    if (web >= 0 && speaker >= 0) {
        options.address = address;
        return true;
    }
    end();
    return false;
}

void Robot::Parts::end() {
    endLink();
    visits.clear();
    search.reset();
    for (int* descriptor : {&session, &web, &speaker})
        if (*descriptor >= 0) {
            loop.unwatch(*descriptor);
            close(std::exchange(*descriptor, -1));
        }
}

const Robot::Seen& Robot::Parts::seenNow() {
    seen.place = body.place();
    seen.posture = body.posture();
    seen.pose = body.limbs.pose();
    seen.headPan = seen.pose.joints[partinfo::kHeadPan];
    seen.headTilt = degrees(body.sight().tilt);
    seen.walking = body.isWalking();
    seen.busy = body.isBusy();
    seen.remote = isRemote();
    seen.holding = mind.holdsBone();
    seen.volume = volume;
    seen.battery = mind.battery();
    seen.room = room;
    return seen;
}

// --- the robot as a whole ----------------------------------------------------------------------

Robot::Robot(Options options) {
    constexpr int kSixWeeks = 42;
    if (!options.startDay)
        options.startDay = dateAfter(options.today ? options.today : calendarToday(), -kSixWeeks);
    parts_ = std::make_unique<Parts>(std::move(options));
}

Robot::~Robot() {
    stop();
}

bool Robot::start() {
    Parts& p = *parts_;
    bool found = !p.options.address.empty() && p.begin(p.options.address);
    // Each program begins elsewhere: whoever still calls at the address of a robot that has gone
    // would take the link away from its successor.
    constexpr int kAddresses = 254;
    for (int i = 0; p.options.address.empty() && i < kAddresses; ++i)
        found = p.begin("127.0.1." + std::to_string(1 + (getpid() + i) % kAddresses));
    if (found && p.options.answersSearch)
        found = p.search.emplace(p, webPort()).isListening();
    if (!found) {
        p.end();
        return false;
    }
    p.loop.watch(p.session, POLLIN, [&p](short) { p.acceptSession(); });
    p.loop.watch(p.web, POLLIN, [&p](short) { p.acceptVisit(); });
    p.loop.watch(p.speaker, POLLIN, [&p](short) { p.hearSpeaker(); });
    p.wake();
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

Script Robot::script() const {
    Script copy;
    parts_->call([&](Parts& p) { copy = p.script; });
    return copy;
}

void Robot::setScript(const Script& script) {
    parts_->call([&](Parts& p) {
        p.script = script;
        for (const auto& visit : p.visits)
            visit->scriptChanged();
    });
}

void Robot::dropConnection() {
    parts_->call([](Parts& p) { p.endLink(); });
}

void Robot::dropMessages() {
    parts_->call([](Parts& p) {
        if (p.link)
            p.link->dropMessages();
    });
}

void Robot::restart(double secondsAway) {
    parts_->call([&](Parts& p) {
        p.note("restart");
        p.report(kActivity, {kRestarting});
        p.awayUntil = p.age() + 1 + secondsAway;
        p.postAt(p.age() + 1, [&p] { p.endLink(); });
    });
}

void Robot::setToday(int date) {
    parts_->call([&](Parts& p) { p.options.today = date; });
}

Robot::Seen Robot::seen() const {
    Seen copy;
    parts_->call([&](Parts& p) { copy = p.seenNow(); });
    return copy;
}

bool Robot::waitFor(const std::function<bool(const Seen&)>& expected, int limitMs) const {
    const Time end = std::chrono::steady_clock::now() + Milliseconds(limitMs);
    for (;;) {
        bool met = false;
        parts_->call([&](Parts& p) { met = expected(p.seenNow()); });
        if (met || std::chrono::steady_clock::now() >= end)
            return met;
        std::this_thread::sleep_for(Milliseconds(5));
    }
}

// --- what happens to it ------------------------------------------------------------------------

void Robot::touch(int sensorId, bool on) {
    parts_->call([&](Parts& p) {
        if (!on)
            p.touched.erase(sensorId);
        else if (p.touched.insert(sensorId).second)
            p.mind.feelPat();
    });
}

void Robot::pat(const std::vector<int>& sensorIds) {
    parts_->call([&](Parts& p) {
        for (const int id : sensorIds)
            touch(id, true);
        p.postAt(p.age() + 0.5, [&p, sensorIds] {
            for (const int id : sensorIds)
                p.touched.erase(id);
        });
    });
}

void Robot::hear(int code, int degreesToTheLeft) {
    constexpr int kAhead = 180;
    parts_->call([&](Parts& p) {
        p.sound.makeNoise(p.age(), 0.3);
        p.report(kVoice, {code, (degreesToTheLeft % 360 + 360 + kAhead) % 360});
    });
}

void Robot::hearNoise(int level) {
    parts_->call([&](Parts& p) {
        p.sound.makeNoise(p.age(), level / 5.0);
        p.report(kNoise, {}, kBegins, level);
    });
}

void Robot::seeMovement(int level) {
    report(kMovement, {}, kBegins, level);
}

void Robot::showCard(int design) {
    parts_->call([&](Parts& p) {
        p.room.card = design;
        p.room.things[Thing::Card].isThere = design != 0;
        p.senses.look();
    });
}

void Robot::setThere(Thing::Kind thing, bool isThere) {
    parts_->call([&](Parts& p) {
        if (thing == Thing::Bone)
            p.mind.holdBone(false);
        p.room.things[thing].isThere = isThere;
        p.senses.look();
    });
}

void Robot::setBattery(int level) {
    parts_->call([&](Parts& p) { p.mind.setBattery(level); });
}

void Robot::lift() {
    setPosture(Lifted);
}

void Robot::fall() {
    setPosture(Fallen);
    report(kMishap, {});
}

void Robot::putDown() {
    setPosture(Standing);
}

void Robot::setPosture(Posture posture) {
    parts_->call([&](Parts& p) {
        p.mind.interrupt();
        if (p.link)
            p.link->endFunction(false);
        if (posture == OnStation)
            p.body.setPlace(kDock);
        p.body.setPosture(posture);
    });
}

void Robot::setPlace(Place place) {
    parts_->call([&](Parts& p) { p.body.setPlace(place); });
}

void Robot::seeCliff() {
    report(kCliff, {});
}

void Robot::bump() {
    parts_->call([](Parts& p) { p.bumped(); });
}

void Robot::holdBone(bool holds) {
    parts_->call([&](Parts& p) { p.mind.holdBone(holds); });
}

void Robot::setMood(int mood) {
    parts_->call([&](Parts& p) { p.mind.setMood(mood); });
}

void Robot::setActivity(int kind, int pastime) {
    parts_->call([&](Parts& p) { p.mind.setActivity(kind, pastime); });
}

void Robot::askForRecording(int movement, int sound) {
    report(kActivity, {kRecordingWanted, movement + 1, sound + 1});
}

void Robot::endRecording() {
    report(kActivity, {kRecordingOver});
}

void Robot::pauseMedia(bool paused) {
    report(kMediaRun, {}, paused ? kEnds : kBegins);
}

// --- raw reports -------------------------------------------------------------------------------

void Robot::report(uint16_t code, std::array<int32_t, 4> values, int flag, int level) {
    parts_->call([&](Parts& p) { p.report(Report(code), values, flag, level); });
}

void Robot::sendMessage(uint32_t code, uint32_t w1, uint32_t w2, uint32_t w3, uint32_t w4) {
    parts_->call([&](Parts& p) { p.message(code, w1, w2, w3, w4); });
}

void Robot::sendSession(const std::vector<uint8_t>& bytes) {
    parts_->call([&](Parts& p) {
        if (p.link)
            p.link->sendRaw(bytes);
    });
}

void Robot::note(const std::string& line) {
    parts_->call([&](Parts& p) { p.note(line); });
}

} // namespace standin
