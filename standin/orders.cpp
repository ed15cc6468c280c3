#include "standin/orders.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <sstream>

#include "control/robot_activity.h"
#include "standin/diary.h"
#include "standin/pet.h"

namespace standin {
namespace {

using robot_activity::Name;

constexpr Name kSensors[] = {{"head", kHead},       {"chin", kChin},         {"back", kBackMiddle},
                             {"front", kBackFront}, {"middle", kBackMiddle}, {"rear", kBackRear}};
constexpr Name kSpoken[] = {
    {"music", 88},      {"disc", 89},        {"radio", 90},  {"play", 91},     {"plans", 92},
    {"news", 565},      {"diary", 519},      {"yes", 107},   {"no", 108},      {"next", 525},
    {"headlines", 518}, {"technology", 520}, {"sport", 522}, {"culture", 521}, {"other", 523}};
constexpr Name kThings[] = {{"ball", Thing::Ball}, {"bone", Thing::Bone}, {"face", Thing::Face}};
constexpr Name kSwitch[] = {{"on", 1}, {"off", 0}};
constexpr Name kServices[] = {{"upload", kUploadService.kind},
                              {"camera", kImageService.kind},
                              {"sound", kSpeakerService.kind},
                              {"sensors", kSensorService.kind},
                              {"link", kCommandService.kind}};
/// By the class that the main program knows them as.
constexpr uint16_t kStatusClasses[] = {1, 2, 3, 4, 5, 6, 7, 256, 0x1000, 0x2000, 0x3000, 99, 100};

struct WrongOrder {};

/// What follows an order's first word. Whatever is missing or wrong throws `WrongOrder`.
class Words {
public:
    explicit Words(const std::string& line) {
        std::istringstream in(line);
        for (std::string word; in >> word;)
            words_.push_back(word);
    }

    bool isAtEnd() const { return next_ == words_.size(); }
    bool skip(std::string_view word) { return !isAtEnd() && words_[next_] == word && ++next_; }
    std::string word() { return isAtEnd() ? throw WrongOrder{} : words_[next_++]; }

    std::optional<int> nameIn(std::span<const Name> names) {
        for (const Name& name : names)
            if (skip(name.word))
                return name.number;
        return {};
    }
    int oneOf(std::span<const Name> names) {
        const auto number = nameIn(names);
        return number ? *number : throw WrongOrder{};
    }
    int number(int low, int high, std::optional<int> ifAbsent = {}) {
        if (isAtEnd() && ifAbsent)
            return *ifAbsent;
        const std::string text = word();
        int value = 0;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        if (error != std::errc{} || *end || value < low || value > high)
            throw WrongOrder{};
        return value;
    }
    int nameOrNumber(std::span<const Name> names, int high) {
        const auto named = nameIn(names);
        return named ? *named : number(0, high);
    }

    std::string answer;

private:
    std::vector<std::string> words_;
    size_t next_ = 0;
};

std::vector<int> sensorsIn(Words& words) {
    std::vector<int> ids;
    while (!words.isAtEnd())
        ids.push_back(words.nameOrNumber(kSensors, int(partinfo::sensors().size()) - 1));
    return ids.empty() ? std::vector<int>{kHead} : ids;
}

void touch(Robot& robot, Words& words, bool on) {
    for (const int id : sensorsIn(words))
        robot.touch(id, on);
}

void hear(Robot& robot, Words& words) {
    const int code = words.nameOrNumber(kSpoken, 0xFFFF);
    robot.hear(code, words.number(-180, 180, 0));
}

void put(Robot& robot, Words& words) {
    if (words.skip("down") || words.isAtEnd())
        return robot.putDown();
    const Place place{double(words.number(-9999, 9999)), double(words.number(-9999, 9999)),
                      radians(words.number(-360, 360, 0))};
    if (!isFree(place, 130))
        throw WrongOrder{};
    robot.setPlace(place);
}

void activity(Robot& robot, Words& words) {
    using namespace robot_activity;
    if (const auto pastime = words.nameIn(kPastimes))
        robot.setActivity(kOnItsOwn, *pastime);
    else
        robot.setActivity(words.oneOf(kKinds), kNothing);
}

void record(Robot& robot, Words& words) {
    if (words.skip("off"))
        return robot.endRecording();
    const int movement = words.number(0, 3, 0);
    robot.askForRecording(movement, words.number(0, 3, 0));
}

void report(Robot& robot, Words& words) {
    const auto code = uint16_t(words.number(0, 0xFFFF));
    std::array<int32_t, 4> values;
    for (int32_t& value : values)
        value = words.number(INT32_MIN, INT32_MAX, 0);
    const int flag = words.number(0, 0xFFFF, 1);
    robot.report(code, values, flag, words.number(0, 0xFFFF, 0));
}

void today(Robot& robot, Words& words) {
    const int date = words.number(0, INT32_MAX);
    if (!isDate(date))
        throw WrongOrder{};
    robot.setToday(date);
}

void state(Robot& robot, Words& words) {
    const Robot::Seen now = robot.seen();
    words.answer = "state posture=" + std::string(nameOf(now.posture).word);
    const std::pair<const char*, double> figures[] = {{"x", now.place.x},
                                                      {"y", now.place.y},
                                                      {"heading", degrees(now.place.heading)},
                                                      {"pan", now.headPan},
                                                      {"tilt", now.headTilt},
                                                      {"connected", now.connected},
                                                      {"remote", now.remote},
                                                      {"walking", now.walking},
                                                      {"busy", now.busy},
                                                      {"holding", now.holding},
                                                      {"volume", now.volume},
                                                      {"battery", now.battery},
                                                      {"pictures", now.pictures},
                                                      {"logins", now.logins}};
    for (const auto& [name, value] : figures)
        words.answer += std::string(" ") + name + "=" + whole(value);
    robot.note(words.answer);
}

void misbehave(Robot& robot, Words& words) {
    constexpr uint32_t kRefused = 1;
    Script script = robot.script();
    if (words.skip("none")) {
        script = {};
    } else if (words.skip("silent")) {
        script.pacing.mute = true;
    } else if (words.skip("slow")) {
        script.pacing.delay = Milliseconds(words.number(0, 600'000));
    } else if (words.skip("lossy")) {
        script.loseEvery = words.number(0, 1000);
    } else if (words.skip("login")) {
        script.loginResult = words.number(0, 255, 3);
    } else if (words.skip("refuse")) {
        const auto kind = uint32_t(words.oneOf(kServices));
        script.queryStatus[kind] = script.openStatus[kind] = kRefused;
    } else if (words.skip("commands")) {
        script.completes = false;
    } else if (words.skip("motions")) {
        script.completesMotions = false;
    } else if (words.skip("questions")) {
        script.answersQuestions = false;
    } else if (words.skip("page")) {
        PageFault& fault = script.pages[words.word()];
        fault = {0, words.skip("cut"), words.skip("held"), {}};
        if (!fault.cut && !fault.held)
            fault.status = words.number(200, 599);
    } else {
        throw WrongOrder{};
    }
    robot.setScript(script);
}

void help(Robot&, Words& words);

struct Order {
    std::string_view word, form, meaning;
    void (*run)(Robot&, Words&);
    std::span<const Name> names = {};
};

// clang-format off
constexpr Order kOrders[] = {
    {"pat", "[PLACE...]", "for half a second", [](Robot& r, Words& w) { r.pat(sensorsIn(w)); }, kSensors},
    {"touch", "[PLACE...]", "the same, until release", [](Robot& r, Words& w) { touch(r, w, true); }},
    {"release", "[PLACE...]", "let go", [](Robot& r, Words& w) { touch(r, w, false); }},
    {"hear", "WORD [DEGREES]", "a spoken command, from so far to its left", hear, kSpoken},
    {"card", "[1-99|off]", "show a card",
     [](Robot& r, Words& w) { r.showCard(w.skip("off") ? 0 : w.number(1, 99, 1)); }},
    {"hide", "THING", "take it out of the room",
     [](Robot& r, Words& w) { r.setThere(Thing::Kind(w.oneOf(kThings)), false); }, kThings},
    {"show", "THING", "bring it back",
     [](Robot& r, Words& w) { r.setThere(Thing::Kind(w.oneOf(kThings)), true); }, kThings},
    {"bone", "on|off", "into its mouth, or out", [](Robot& r, Words& w) { r.holdBone(w.oneOf(kSwitch)); }},
    {"battery", "0-100", "per cent", [](Robot& r, Words& w) { r.setBattery(w.number(0, 100)); }},
    {"lift", "", "pick it up", [](Robot& r, Words&) { r.lift(); }},
    {"fall", "", "push it over", [](Robot& r, Words&) { r.fall(); }},
    {"put", "down|X Y [DEGREES]", "on its feet, or to a free place (millimetres)", put},
    {"status", "0-12", "0 stands, 1 sits, 2 lies, 3 crouches, 4 is on the station",
     [](Robot& r, Words& w) { r.setPosture(Posture(kStatusClasses[w.number(0, 12)])); }},
    {"movement", "[1-5]", "something stirs", [](Robot& r, Words& w) { r.seeMovement(w.number(1, 5, 5)); }},
    {"noise", "[1-5]", "something bangs", [](Robot& r, Words& w) { r.hearNoise(w.number(1, 5, 5)); }},
    {"cliff", "", "it sees an edge", [](Robot& r, Words&) { r.seeCliff(); }},
    {"bump", "", "it runs into something", [](Robot& r, Words&) { r.bump(); }},
    {"mood", "WORD", "how it feels",
     [](Robot& r, Words& w) { r.setMood(w.oneOf(robot_activity::kMoods)); }, robot_activity::kMoods},
    {"activity", "WORD", "what it says it does; also home, charge, watch, dance", activity,
     robot_activity::kPastimes},
    {"record", "[0-3 0-3|off]", "it asks for a recording, by movement and by sound", record},
    {"pause", "on|off", "its camera and sound rest", [](Robot& r, Words& w) { r.pauseMedia(w.oneOf(kSwitch)); }},
    {"restart", "[SECONDS]", "it announces it, and stays away so long",
     [](Robot& r, Words& w) { r.restart(w.number(0, 86400, 20)); }},
    {"drop", "", "the connection breaks", [](Robot& r, Words&) { r.dropConnection(); }},
    {"report", "CODE [V1 V2 V3 V4 FLAG LEVEL]", "any report", report},
    {"today", "YYYYMMDD", "the last day of its diary", today},
    {"fault", "KIND", "none, silent, slow MS, lossy N, login [CODE], refuse camera|sound|sensors|upload|link, "
     "commands|motions|questions (unanswered), page PATH|* STATUS|cut|held", misbehave},
    {"state", "", "where and how it is", state},
    {"help", "", "this list", help},
};
// clang-format on

std::string lineOf(const Order& order) {
    constexpr size_t kColumn = 26;
    std::string line = std::string(order.word) + " " + std::string(order.form);
    line.resize(std::max(line.size() + 2, kColumn), ' ');
    line += order.meaning;
    for (const Name& name : order.names) {
        line += (&name == order.names.data() ? ": " : ", ") + std::string(name.word);
        if (order.names.data() == kSpoken || order.names.data() == kSensors)
            line += " (" + std::to_string(name.number) + ")";
    }
    return line;
}

void help(Robot&, Words& words) {
    for (const Order& order : kOrders)
        words.answer += (words.answer.empty() ? "" : "\n") + lineOf(order);
}

} // namespace

std::string obey(Robot& robot, const std::string& line) {
    Words words(line);
    if (words.isAtEnd())
        return {};
    const std::string verb = words.word();
    const auto order = std::ranges::find(kOrders, verb, &Order::word);
    try {
        if (order == std::end(kOrders))
            throw WrongOrder{};
        order->run(robot, words);
    } catch (WrongOrder) {
        robot.note("wrong order " + line);
        return order == std::end(kOrders) ? "No such order; \"help\" lists them." : lineOf(*order);
    }
    robot.note("order " + line);
    return words.answer;
}

} // namespace standin
