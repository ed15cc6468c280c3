#include "standin/diary.h"

#include <algorithm>
#include <chrono>
#include <ctime>

#include "standin/camera.h"

namespace standin {
namespace {

namespace chrono = std::chrono;

constexpr char kXmlHead[] = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";

/// How many days of a hundred see a deed. The rare ones have a day in each year besides.
struct Deeds {
    double often;
    std::string_view names;
};
constexpr Deeds kDeeds[] = {
    {40, "WALK BALL_KICK V_PAT V_NAME SHORT_SLEEP SELF_CHARGE"},
    {12, "DANCE CATCH_BONE RELESE_BONE CONVERSATION SLEEPY SCRATCH WAKE_UP_TOUCH V_SHAKE_HANDS "
         "BALL_HEAD LISTEN_OWNER LONG_SLEEP CONTACT_OBSTACLE"},
    {4, "VOICE_SELF_CHARGE WANDER_SELF_CHARGE LOUD ADVENTURE DEPENS SLEEP_WITH_OWNER BONE_DANCE "
        "BONE_THROW BONE_PILLOW SLEEP_FAVORITE_PLACE POSE WATCH_TV FALL_DOWN KICK_TO_OWNER "
        "LICK_HAND CALL_OWNER WANDER_BALL WANDER_BONE WAKE_UP_VOICE FIND_FAVORITES MASTER_TOUCH "
        "RHYTHM TAKE_PHOTO V_QTX4 FIND_FAVORITE_PLACE"},
    {1, "KOVA_COMMUNICATION BALL_ON_POLE BALL_TRICK_KICK BONE_ON_NOSE BONE_PUTTER BONE_KARATE "
        "BONE_BOWLING LOST_STATION SULKY_SLEEP CALL_FAVORITE GO_FOR_IT STACK DIZZY CONCEALMENT "
        "IRRITATION FAIL_FAVAORITE_PLACE MECHLOAD CLINIC RECODE_VOICE PLAY_VOICE SPACIAL_DANCE "
        "HOUSE_SITTING_OK CLIFF V_HIT"},
};

struct PhotoKind {
    std::string_view list;
    std::string_view digits;
    double often; ///< days of a hundred, for each digit
};
constexpr PhotoKind kPhotoKinds[] = {
    {"PHOTO", "0", 9},      {"HOUSE_SITTING", "1", 6},  {"OWNER", "345", 4},
    {"FAVORITE", "678", 3}, {"FAVORITE_PLACE", "9", 6}, {"AUTONOMY", "2", 25},
};
constexpr char kFirstOwner = '3', kFirstFavourite = '6';

chrono::year_month_day calendarOf(int date) {
    return chrono::year(date / 10000) / (date / 100 % 100) / (date % 100);
}

int daysBetween(int from, int to) {
    return int((chrono::sys_days(calendarOf(to)) - chrono::sys_days(calendarOf(from))).count());
}

std::string element(std::string_view name, const std::string& contents) {
    return "<" + std::string(name) + ">" + contents + "</" + std::string(name) + ">";
}

std::string figure(std::string_view name, int value) {
    return element(name, std::to_string(value));
}

std::string entry(const std::string& file, int date, int time) {
    return element("ENTRY",
                   element("FILENAME", file) + figure("DATE", date) + figure("TIME", time)) +
           "\n";
}

bool isOwner(char kind) {
    return kind >= kFirstOwner && kind < kFirstFavourite;
}

/// From a distance and a side, with the point in the middle of the picture.
Sight sightOf(Place target, double height, double distance, double side) {
    target.heading = side;
    Place from = target.ahead(-distance);
    for (int turn = 0; turn < 20 && !isFree(from, 130); ++turn) {
        target.heading += 0.3;
        from = target.ahead(-distance);
    }
    return {from, std::atan2(height - Sight().height, distance)};
}

} // namespace

int calendarToday() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    return (local.tm_year + 1900) * 10000 + (local.tm_mon + 1) * 100 + local.tm_mday;
}

int dateAfter(int date, int days) {
    const chrono::year_month_day day = chrono::sys_days(calendarOf(date)) + chrono::days(days);
    return int(day.year()) * 10000 + int(unsigned(day.month()) * 100 + unsigned(day.day()));
}

bool isDate(int date) {
    return date >= 19000101 && date <= 29991231 && calendarOf(date).ok();
}

Diary::Diary(uint32_t seed, int startDay, int owners, int today)
    : seed_(seed), startDay_(startDay), owners_(owners), lastDay_(daysBetween(startDay, today)) {}

// --- chance ------------------------------------------------------------------------------------

/// 0 to 1, and always the same for the same question.
double Diary::draw(int day, std::string_view what) const {
    uint64_t state = uint64_t(seed_) << 32 | uint32_t(day);
    for (const char letter : "<" + std::string(what) + "/>") {
        state = (state ^ uint8_t(letter)) * 0x9E3779B97F4A7C15;
        state ^= state >> 29;
    }
    return double(state >> 11) / double(uint64_t(1) << 53);
}

int Diary::between(int day, std::string_view what, int low, int high) const {
    return low + int(draw(day, what) * (high - low + 1));
}

/// Ten days on end, once in a quarter of a year but never in the first weeks.
bool Diary::isAwayWeek(int day, std::string_view what) const {
    const int first = between(day / 90, what, 45, 79);
    return day % 90 >= first && day % 90 < first + 10;
}

bool Diary::wasOn(int day) const {
    if (day < 0 || day > lastDay_)
        return false;
    const int longWeekend = between(day / 60, "weekend", 20, 55);
    const bool away = (day % 60 >= longWeekend && day % 60 < longWeekend + 3) ||
                      (day / 90 % 2 == 1 && isAwayWeek(day, "holiday"));
    return day < 7 || (!away && draw(day, "off") > 0.04);
}

/// About 1 on an ordinary day.
double Diary::liveliness(int day) const {
    const chrono::weekday weekday{chrono::sys_days(calendarOf(dateAfter(startDay_, day)))};
    if (draw(day, "lazy") < 0.1)
        return 0.2;
    return (weekday.iso_encoding() >= 6 ? 1.3 : 0.6) + draw(day, "lively") * 0.6;
}

int Diary::timeOf(int day, std::string_view what) const {
    const int second = between(day, what, 8 * 3600, 21 * 3600);
    return second / 3600 * 10000 + second / 60 % 60 * 100 + second % 60;
}

// --- days --------------------------------------------------------------------------------------

std::string Diary::dayList() const {
    std::string list = "\n";
    for (int day = 0; day <= lastDay_; ++day)
        if (const int date = dateAfter(startDay_, day); wasOn(day))
            list += entry(std::to_string(date) + ".XML", date, 213000 + between(day, "end", 0, 59));
    return kXmlHead + element("FILELIST", list) + "\n";
}

std::string Diary::behaviours(int day) const {
    std::string out;
    for (auto [often, names] : kDeeds)
        while (!names.empty()) {
            const std::string name(names.substr(0, names.find(' ')));
            names.remove_prefix(std::min(names.size(), name.size() + 1));
            const double liking = 0.4 + 1.2 * draw(-1, name); // every robot has its favourites
            const bool itsDay = day % 365 / 2 == between(day / 365, name + " day", 5, 180);
            const bool done = itsDay || draw(day, name) * 100 < often * liking * liveliness(day);
            const int most = 1 + int(often / 5 * liveliness(day));
            out += figure(name, done ? between(day, name + " times", 1, most) : 0);
        }
    return out;
}

std::string Diary::recognitions(int day) const {
    const auto count = [&](std::string_view name, int most, bool happens = true) {
        const double share =
            std::min(1.0, draw(day, std::string(name) + " seen") * liveliness(day));
        return figure(name, happens ? int(most * share) : 0);
    };
    const auto seldom = [&](std::string_view name) {
        return count(name, 10, draw(day, std::string(name) + " at all") < 0.2);
    };
    std::string out = count("FACE", 90) + count("VOICE", 80) +
                      count("BALL", 400, !isAwayWeek(day, "ball lost")) +
                      count("BONE", 600, !isAwayWeek(day, "bone lost")) + count("TOUCH_ON", 80) +
                      seldom("ECARD") + seldom("COLLISION") + seldom("CLIFF");
    for (int owner = 1; owner <= 3; ++owner)
        out += count("FACE_OWNER" + std::to_string(owner), 50 - 10 * owner, owner <= owners_);
    return out;
}

std::string Diary::dayFile(int date) const {
    if (!isDate(date) || !wasOn(daysBetween(startDay_, date)))
        return {};
    const int day = daysBetween(startDay_, date);
    const auto skill = [&](std::string_view name, int fewestDays) {
        return figure(name,
                      std::min(100, day * 100 / between(-2, name, fewestDays, fewestDays + 40)));
    };
    std::string registered;
    for (int owner = 1; owner <= 3; ++owner)
        registered += figure("OWNER" + std::to_string(owner), day == 0 && owner <= owners_);
    const double lively = liveliness(day);
    const std::pair<std::string_view, std::string> sections[] = {
        {"COMMON", figure("DATE", date)},
        {"CHARACTER", figure("TYPE", 1)},
        {"REGISTRATION", registered + figure("KOVANAME", day == 1)},
        {"SKILL", skill("BALL", 150) + skill("BONE", 240) + skill("WALK", 70) +
                      figure("BABY", std::min(day, 100)) + figure("RESET", 0)},
        {"PASSAGE", figure("START_DAY", startDay_)},
        {"BEHAVIOR", behaviours(day)},
        {"RECOGNITION", recognitions(day)},
        {"STATISTICS",
         figure("WALK_DISTANCE", int(lively * between(day, "way", 30, 210))) +
             figure("OPERATION_TIME", 3600 + int(lively * between(day, "awake", 9000, 24000)))},
    };
    std::string text = "\n";
    for (const auto& [name, contents] : sections)
        text += element(name, contents) + "\n";
    return kXmlHead + element("DIARYSRC", text) + "\n";
}

// --- photos ------------------------------------------------------------------------------------

std::string Diary::Photo::name() const {
    return "IMG" + (kind + std::to_string(10000 + (day + 1) % 10000).substr(1)) + ".JPG";
}

std::vector<Diary::Photo> Diary::photos() const {
    std::vector<Photo> all;
    for (const PhotoKind& list : kPhotoKinds)
        for (const char kind : list.digits) {
            // Each kind has a first photo early on: the owners' on the start day.
            const int first = isOwner(kind) ? 0 : 2 + (kind - '0') % 5;
            if (isOwner(kind) && kind - kFirstOwner >= owners_)
                continue;
            for (int day = first; day <= lastDay_; ++day)
                if (wasOn(day) && (day == first || draw(day, {&kind, 1}) * 100 < list.often))
                    all.push_back({kind, day});
        }
    return all;
}

std::string Diary::photoList() const {
    const auto all = photos();
    std::string text = "\n";
    for (const PhotoKind& list : kPhotoKinds) {
        text += "<PHOTO ID=\"" + std::string(list.list) + "\">\n";
        for (const Photo& photo : all)
            if (list.digits.find(photo.kind) != list.digits.npos)
                text += entry(photo.name(), dateAfter(startDay_, photo.day),
                              timeOf(photo.day, photo.name()));
        text += "</PHOTO>\n";
    }
    return kXmlHead + element("PHOTOLIST", text) + "\n";
}

std::string Diary::albumPage() const {
    std::string pictures;
    for (int owner = 0; owner < owners_; ++owner)
        pictures += "<img alt=\"Owner\" src=\"/ALBUM/PHOTO/THM" +
                    Photo{char(kFirstOwner + owner), 0}.name().substr(3) + "\">\n";
    return "<!DOCTYPE html>\n<html><head><title>Album</title></head><body>\n" + pictures +
           "</body></html>\n";
}

std::string Diary::picture(const std::string& name) const {
    const bool thumbnail = name.starts_with("THM");
    const auto all = photos();
    const auto found =
        std::ranges::find(all, thumbnail ? "IMG" + name.substr(3) : name, &Photo::name);
    if (found == all.end())
        return {};
    const auto [kind, day] = *found;
    const auto any = [&](std::string_view what, double low, double high) {
        return std::lerp(low, high, draw(found->day, found->kind + std::string(what)));
    };
    Room room;
    auto& [ball, bone, face, card, station] = room.things;
    room.owner = isOwner(kind) ? kind - kFirstOwner : int(any("who", 0, std::max(owners_, 1)));
    room.lampLit = any("lamp", 0, 1) < 0.4;
    face.isThere = isOwner(kind) || (kind != '1' && any("home", 0, 1) < 0.7);
    card.isThere = false;
    ball.place = {any("ball x", 0, 1400), any("ball y", -500, 700)};
    bone.place = {any("bone x", 0, 1400), any("bone y", -500, 700), any("bone", 0, 3)};

    const double side = any("side", -3.14, 3.14);
    const Place views[] = {kShelf.middle(), kCabinet.middle(), kSofa.middle(),     kDock,
                           kPlant.middle(), face.place,        {kWalls.back, -850}};
    const Place view = views[int(any("view", 0, std::size(views)))];
    Sight sight = sightOf(view, any("tilt", 350, 650), any("far", 1500, 2300),
                          Place{600, 0}.bearingOf(view) + side / 8);
    if (isOwner(kind))
        sight = sightOf(face.place, face.height - 40, day ? any("far", 700, 1300) : 520,
                        0.3 + side / 8);
    else if (kind == kFirstFavourite)
        sight = sightOf(ball.place, 110, any("far", 400, 700), side);
    else if (kind == kFirstFavourite + 1)
        sight = sightOf(bone.place, 80, any("far", 350, 550), side);
    else if (kind == kFirstFavourite + 2)
        sight = sightOf(kPlant.middle(), 600, any("far", 1200, 1700), 0.1 + side / 20);
    else if (kind == '9')
        sight = sightOf(kSofa.middle(), 450, any("far", 1400, 2200), -0.5 + side / 12);
    sight.roll = any("roll", -0.05, 0.05);
    const auto jpeg = takePhoto(sight, room, thumbnail ? PictureSize{104, 80} : kFullSize);
    return {jpeg.begin(), jpeg.end()};
}

} // namespace standin
