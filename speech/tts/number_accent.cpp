// A long number is not spoken as one phrase: 三百五十万二千 falls into groups with accents of their
// own, and how strongly they are set apart depends on the digits around each unit.

#include "speech/tts/numbers.h"

#include <algorithm>
#include <initializer_list>

namespace tts {
namespace {

constexpr uint16_t code(const char* c) {
    return uint16_t(static_cast<unsigned char>(c[0]) << 8 | static_cast<unsigned char>(c[1]));
}

constexpr uint16_t k1 = code("一"), k2 = code("二"), k3 = code("三"), k4 = code("四"),
                   k5 = code("五"), k6 = code("六"), k7 = code("七"), k8 = code("八"),
                   k9 = code("九"), k10 = code("十"), k100 = code("百"), k1000 = code("千"),
                   kMan = code("万"), kOku = code("億"), kCho = code("兆"), kKei = code("京"),
                   kPoint = code("．");

bool in(uint16_t c, std::initializer_list<uint16_t> set) {
    return std::find(set.begin(), set.end(), c) != set.end();
}

bool isMyriad(uint16_t c) {
    return in(c, {kMan, kOku, kCho, kKei});
}
bool isLarge(uint16_t c) {
    return in(c, {kOku, kCho, kKei});
}
bool carriesInTens(uint16_t c) {
    return in(c, {k2, k3, k4, k7, k9});
}

struct Unit {
    int end = 0; // position after its last character
    Boundary after = Boundary::Plain;
};

class NumberAccents {
public:
    NumberAccents(std::vector<NumberCharacter> characters, int digitRun)
        : n_(std::move(characters)), count_(int(n_.size())), run_(digitRun) {}

    void write(KanjiNumber& number);

private:
    uint16_t c(int k) const { return k >= 0 && k < count_ ? n_[k].code : 0; }
    bool exists(int k) const { return k >= 0 && k < count_; }
    bool hasRun() const { return run_ < count_; }
    /// True when exactly one character follows k and it is one of the set.
    bool endsWith(int k, std::initializer_list<uint16_t> set) const {
        return k + 2 == count_ && in(c(k + 1), set);
    }
    int& accent(int k) { return n_[k].accent; }
    void mark(int k, int value) {
        if (exists(k))
            n_[k].mark = value;
    }

    void spreadDigits();
    std::vector<Unit> cut() const;
    Boundary boundaryAfter(int k) const;
    void place(int k);
    void placeTen(int k);
    void placeHundred(int k);
    void placeThousand(int k);
    void placeLarge(int k);
    void assemble(int begin, int end, int base, KanjiNumber& number) const;

    std::vector<NumberCharacter> n_;
    int count_;
    int run_;
    bool passedMan_ = false;
};

/// Digits that are read one by one fall into pairs, each with its accent on the second digit.
void NumberAccents::spreadDigits() {
    int start = 0;
    bool point = false;
    for (int k = 0; k < count_; ++k) {
        const bool follows = exists(k + 1);
        const bool unit = isGroupUnit(c(k)) && follows;
        if (c(k) == kPoint && follows) {
            start = k + 1;
            point = true;
            continue;
        }
        if (!(k >= run_ && (isKanjiDigit(c(k)) || unit)) && !(point && unit))
            continue;
        if ((k - start) % 2)
            accent(k) = 0;
        else if (follows)
            accent(k) = 3;
    }
}

Boundary NumberAccents::boundaryAfter(int k) const {
    Boundary kind = Boundary::Low;
    const auto restIs = [&](int from, uint16_t only) {
        return from + 1 == count_ && c(from) == only;
    };
    for (const int from : {k + 1, k + 2})
        if (restIs(from, k100) || restIs(from, k1000))
            kind = Boundary::High;
    if (exists(k + 2) && c(k + 1) != k1000 && c(k + 2) != k1000) {
        kind = Boundary::High;
        const int h = c(k + 1) == k100 ? k + 1 : c(k + 2) == k100 ? k + 2 : -1;
        if (h > 0 && !in(c(k + 1), {k3, k4, k7, k9}) && carriesInTens(c(h + 1)) &&
            c(h + 2) == k10 && exists(h + 3) && !isLarge(c(h + 3)))
            kind = Boundary::Low;
    }
    if (isLarge(c(k)) || (c(k) == kMan && k >= 2)) {
        kind = Boundary::PauseHigh;
        int next = k + 1, before = k - 1;
        while (exists(next) && !isMyriad(c(next)))
            ++next;
        while (exists(before) && !isMyriad(c(before)))
            --before;
        const int following = next - k - 1, preceding = k - before - 1;
        if (following <= 2 || (following == 3 && c(k + 2) == k10) || preceding <= 2)
            kind = Boundary::Normal;
    }
    return c(k) == kPoint ? Boundary::Low : kind;
}

std::vector<Unit> NumberAccents::cut() const {
    std::vector<Unit> units;
    for (int k = 0; k + 1 < count_ && k < run_; ++k) {
        if (!isGroupUnit(c(k)))
            continue;
        units.push_back({k + 1, boundaryAfter(k)});
        if (c(k) == kPoint)
            break;
    }
    units.push_back({count_});
    return units;
}

void NumberAccents::placeTen(int k) {
    const bool carries = k > 0 && carriesInTens(c(k - 1));
    const bool gives = k > 0 && in(c(k - 1), {k1, k5, k6, k8});
    if (carries) {
        accent(k) = 0;
        if (c(k - 1) == k7)
            accent(k - 1) = 2;
        else if (c(k - 1) == k3)
            accent(k - 1) = 1;
        if (exists(k + 1) && !isGroupUnit(c(k + 1)))
            mark(k + 1, isMyriad(c(k + 2)) || !passedMan_ ? 1 : 5);
    } else if (gives) {
        accent(k - 1) = 0;
        if (exists(k + 1)) {
            if (!isGroupUnit(c(k + 1)))
                mark(k + 1, 1);
            accent(k) = 0;
        }
    }
    if (k >= 3 && in(c(k - 3), {k3, k4, k9}) && c(k - 2) == k100 && carries)
        mark(k + 1, isLarge(c(k + 1)) ? 0 : passedMan_ ? 1 : 5);
    const uint16_t next = c(k + 1), second = c(k + 2);
    if (carries || gives || !exists(k + 1)) {
        const bool flat = second == kPoint || !in(next, {k3, k5, kOku, kCho, kKei, kPoint}) ||
                          in(second, {kMan, kKei}) || (in(second, {kOku, kCho}) && next != k5);
        if (flat)
            accent(k) = 0;
    }
    if (k >= 1 && c(k - 1) == k100 && next == k5 && second == kOku &&
        (k == 1 || in(c(k - 2), {k1000, kMan, kCho})))
        accent(k) = 0;
    if (next == kPoint)
        accent(k) = 1;
}

void NumberAccents::placeHundred(int k) {
    if (exists(k + 1)) {
        if (!isGroupUnit(c(k + 1)))
            mark(k + 1, 2);
        if (!isMyriad(c(k + 1)) && (!exists(k + 2) || c(k + 2) == kPoint))
            mark(k + 1, 1);
        const bool stressed = k > 0 && in(c(k - 1), {k3, k4, k7, k9});
        if (passedMan_) {
            if (stressed)
                mark(k + 1, 2);
        } else if (c(k + 1) == k10 || c(k + 2) == k10) {
            const bool inner = k >= 2 && (isMyriad(c(k - 2)) || c(k - 2) == k1000);
            mark(k + 1, !inner && stressed && !carriesInTens(c(k + 1)) ? 1 : 2);
        }
        accent(k) = 0;
    }
    if (k > 0 && in(c(k - 1), {k3, k4, k9, k7})) {
        accent(k - 1) = c(k - 1) == k7 ? 2 : 1;
        accent(k) = 0;
    } else if (k > 0 && in(c(k - 1), {k1, k2, k5, k6, k8}))
        accent(k - 1) = 0;
    if (c(k + 1) == kPoint)
        accent(k) = 1;
}

void NumberAccents::placeThousand(int k) {
    if (exists(k + 1) && !isGroupUnit(c(k + 1))) {
        int value = 2;
        if (!exists(k + 2) && c(k + 1) == k10)
            value = 1;
        if (c(k + 2) == k10)
            value = 3;
        if (passedMan_) {
            const bool hundred = endsWith(k, {k100}) || (k + 3 == count_ && c(k + 2) == k100 &&
                                                         in(c(k + 1), {k2, k5, k6, k8}));
            value = hundred ? 1 : 2;
        }
        if (endsWith(k, {k1, k3, k4, k6, k7, k8, k9}))
            value = 1;
        mark(k + 1, value);
    }
    if (k > 0)
        accent(k - 1) = 0;
}

/// 億, 兆 and 京.
void NumberAccents::placeLarge(int k) {
    const bool oku = c(k) == kOku;
    if (endsWith(k, {k1, k3, k4, k6, k7, k8, k9}))
        mark(k + 1, 1);
    accent(k) = 0;
    if (c(k - 1) == k3 || (!oku && in(c(k - 1), {k1, k8})))
        accent(k - 1) = 1;
    else if (in(c(k - 1), {k7, k100}))
        accent(k - 1) = 2;
    if (k < 2)
        return;
    if (c(k - 1) == k10) {
        accent(k - 1) = 1;
        accent(k - 2) = 0;
    } else if (c(k - 1) == k100) {
        if (!in(c(k - 2), {k1000, kKei}) && !(oku && c(k - 2) == kCho))
            accent(k - 2) = 0;
    } else if (c(k - 1) == k1000 && c(k - 2) != kKei && !(oku && c(k - 2) == kCho)) {
        accent(k - 1) = 0;
        accent(k - 2) = 0;
    }
}

void NumberAccents::place(int k) {
    mark(k + 1, 0);
    const uint16_t current = c(k), before = c(k - 1), next = c(k + 1);
    if (hasRun() && k > 0 && accent(k - 1) == 0 &&
        (!exists(k + 1) || in(next, {k10, k100, k1000}) || isMyriad(next)))
        mark(k, 1);
    if (current == k5 && before == k10 && accent(k - 1) != 0)
        accent(k) = 0;
    if (current == k10)
        placeTen(k);
    else if (current == k100)
        placeHundred(k);
    else if (current == k1000)
        placeThousand(k);
    else if (current == kMan || current == kPoint) {
        passedMan_ |= current == kMan;
        if (k > 0) {
            if (endsWith(k, {k1, k3, k4, k6, k7, k8, k9}))
                mark(k + 1, 1);
            if (current == kMan)
                accent(k - 1) = 0;
            if (in(before, {k10, k100})) {
                if (k >= 2 && c(k - 2) != k1000)
                    accent(k - 2) = 0;
            } else if (k >= 3 && in(c(k - 2), {k10, k100}) && carriesInTens(c(k - 3)))
                mark(k - 1, 1);
        }
    } else if (isLarge(current) && k > 0)
        placeLarge(k);
    if (current == kPoint && k % 2)
        accent(k - 1) = 1;
    if (next == kPoint && k < run_)
        accent(k) = 1;
}

void NumberAccents::assemble(int begin, int end, int base, KanjiNumber& number) const {
    static constexpr Boundary kinds[] = {Boundary::Plain, Boundary::Plain, Boundary::Low,
                                         Boundary::High,  Boundary::Plain, Boundary::Lowest};
    std::vector<int> marks;
    int moras = 0, partStart = 0;
    for (int k = begin; k < end; moras += n_[k++].moras) {
        const auto& character = n_[k];
        if (marks.empty()) {
            if (character.accent)
                marks.push_back(moras + character.accent);
        } else if ((character.accent || character.mark) && marks.back() != 0) {
            partStart = moras;
            number.parts.push_back({base + moras, kinds[character.mark]});
            marks.push_back(character.accent);
        } else if (character.accent)
            marks.back() = character.accent + moras - partStart;
    }
    if (marks.empty())
        marks.push_back(0);
    number.accentMarks.insert(number.accentMarks.end(), marks.begin(), marks.end());
}

void NumberAccents::write(KanjiNumber& number) {
    spreadDigits();
    number.accentMarks.clear();
    number.parts.clear();
    int begin = 0, base = 0;
    for (const Unit& unit : cut()) {
        for (int k = begin; k < unit.end; ++k)
            place(k);
        assemble(begin, unit.end, base, number);
        for (; begin < unit.end; ++begin)
            base += n_[begin].moras;
        if (begin < count_)
            number.parts.push_back({base, unit.after});
    }
}

} // namespace

bool isKanjiDigit(uint16_t c) {
    return in(c, {k1, k2, k3, k4, k5, k6, k7, k8, k9, code("〇"), code("零")}) ||
           (c >= code("０") && c <= code("９"));
}

bool isGroupUnit(uint16_t c) {
    return isMyriad(c) || c == kPoint;
}

void makeNumberAccents(std::vector<NumberCharacter> characters, size_t digitRun,
                       KanjiNumber& number) {
    NumberAccents(std::move(characters), int(digitRun)).write(number);
}

} // namespace tts
