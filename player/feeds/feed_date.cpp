#include "player/feeds/feed_date.h"

#include "platform/text/unicode.h"

#include <algorithm>
#include <cctype>

namespace qzfeed {
namespace {

using platform::CalendarTime;

constexpr std::string_view kMonths[] = {"january",   "february", "march",    "april",
                                        "may",       "june",     "july",     "august",
                                        "september", "october",  "november", "december"};

struct NamedZone {
    std::string_view name;
    int hours;
};
constexpr NamedZone kZones[] = {{"Z", 0},    {"UT", 0},   {"UTC", 0},  {"GMT", 0},  {"EST", -5},
                                {"EDT", -4}, {"CST", -6}, {"CDT", -5}, {"MST", -7}, {"MDT", -6},
                                {"PST", -8}, {"PDT", -7}, {"CET", 1},  {"CEST", 2}, {"JST", 9}};

/// Takes a text from its front. What was demanded and is missing makes `isAtGoodEnd` false.
class Scanner {
public:
    explicit Scanner(std::string_view text) : rest_(text) {}

    bool isAtGoodEnd() const { return ok_ && rest_.empty(); }
    void demand(bool condition) { ok_ = ok_ && condition; }

    bool take(char wanted) {
        const bool isThere = rest_.starts_with(wanted);
        rest_.remove_prefix(isThere);
        return isThere;
    }
    void skipBlanks() { cut(run(isspace)); }
    void skipDigits() { cut(digitsAhead()); }
    std::string_view word() { return cut(run(isalpha)); }
    size_t digitsAhead() const { return run(isdigit); }

    int number(size_t fewest, size_t most) {
        demand(digitsAhead() >= fewest);
        int value = 0;
        for (const char digit : cut(std::min(digitsAhead(), most)))
            value = value * 10 + (digit - '0');
        return value;
    }

private:
    size_t run(int (*belongs)(int)) const {
        size_t length = 0;
        while (length < rest_.size() && belongs(uint8_t(rest_[length])))
            ++length;
        return length;
    }
    std::string_view cut(size_t length) {
        const std::string_view front = rest_.substr(0, length);
        rest_.remove_prefix(length);
        return front;
    }

    std::string_view rest_;
    bool ok_ = true;
};

void readClock(Scanner& in, CalendarTime& time) {
    time.hour = in.number(1, 2);
    in.take(':');
    time.minute = in.number(2, 2);
    if (in.take(':') || in.digitsAhead())
        time.second = in.number(2, 2);
    if (in.take('.') || in.take(','))
        in.skipDigits();
    in.demand(time.hour < 24 && time.minute < 60 && time.second <= 60);
    time.second = std::min(time.second, 59); // a leap second
}

/// Minutes ahead of UTC: a name, an offset, or both ("GMT+0900").
int readZone(Scanner& in) {
    in.skipBlanks();
    int minutes = 0;
    if (const std::string_view name = in.word(); !name.empty()) {
        const auto* zone = std::ranges::find_if(
            kZones, [&](const NamedZone& z) { return platform::equalsNoCase(z.name, name); });
        const bool isKnown = zone != std::end(kZones);
        in.demand(isKnown);
        minutes = isKnown ? zone->hours * 60 : 0;
    }
    const int sign = in.take('+') ? 1 : in.take('-') ? -1 : 0;
    if (sign == 0)
        return minutes;
    const int hours = in.number(1, in.digitsAhead() == 3 ? 1 : 2);
    const int rest = in.take(':') || in.digitsAhead() ? in.number(2, 2) : 0;
    in.demand(hours < 24 && rest < 60);
    return minutes + sign * (hours * 60 + rest);
}

/// The day may be missing, and the month too.
CalendarTime readIso8601(Scanner& in) {
    CalendarTime time{.year = in.number(4, 4), .month = 1, .day = 1};
    for (int* field : {&time.month, &time.day}) {
        if (in.take('-') || in.digitsAhead())
            *field = in.number(2, 2);
    }
    if (in.take('T') || in.take('t') || in.take(' '))
        readClock(in, time);
    return time;
}

/// 1 to 12, from the name or at least three letters of it; 0 for none.
int monthOf(std::string_view name) {
    for (int i = 0; i < 12 && name.size() >= 3; ++i) {
        if (platform::equalsNoCase(name, kMonths[i].substr(0, name.size())))
            return i + 1;
    }
    return 0;
}

CalendarTime readRfc822(Scanner& in) {
    in.word(); // the weekday says nothing new
    in.take(',');
    in.skipBlanks();
    CalendarTime time{.day = in.number(1, 2)};
    in.skipBlanks();
    time.month = monthOf(in.word());
    in.skipBlanks();
    const bool isShortYear = in.digitsAhead() == 2;
    time.year = in.number(2, 4);
    if (isShortYear)
        time.year += time.year < 50 ? 2000 : 1900;
    in.skipBlanks();
    if (in.digitsAhead())
        readClock(in, time);
    return time;
}

} // namespace

std::optional<platform::FileTime> parseFeedDate(std::string_view text) {
    Scanner in(text);
    in.skipBlanks();
    const CalendarTime time = in.digitsAhead() >= 4 ? readIso8601(in) : readRfc822(in);
    const int64_t ahead = int64_t(readZone(in)) * 60 * int64_t(platform::kFileTimeSecond);
    in.skipBlanks();

    const auto written = int64_t(in.isAtGoodEnd() ? platform::toFileTime(time) : 0);
    if (written == 0 || written <= ahead)
        return {};
    return platform::FileTime(written - ahead);
}

} // namespace qzfeed
