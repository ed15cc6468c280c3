// A long number is not spoken as one phrase: 三百五十万二千 falls into groups with accents of their
// own, and how strongly they are set apart depends on the digits around each unit.
//
// Each rule stands with a number that would sound otherwise without it. In brackets: one that
// it applies to, but for which other rules come to the same. ' follows the mora behind which the
// pitch falls; a new part follows a blank or the sign of its pitch: _ lowest, < low, = normal,
// > high, ^ high behind a pause.

#include "speech/tts/numbers.h"

#include <algorithm>
#include <initializer_list>

namespace tts {
namespace {

using Characters = std::initializer_list<uint16_t>;

constexpr uint16_t code(const char* character) {
    return uint16_t(uint8_t(character[0]) << 8 | uint8_t(character[1]));
}

constexpr uint16_t kOne = code("一"), kTwo = code("二"), kThree = code("三"), kFour = code("四"),
                   kFive = code("五"), kSix = code("六"), kSeven = code("七"), kEight = code("八"),
                   kNine = code("九"), kTen = code("十"), kHundred = code("百"),
                   kThousand = code("千"), kMan = code("万"), kOku = code("億"), kCho = code("兆"),
                   kKei = code("京"), kPoint = code("．");

// Accents, counted in moras from the start of a character.
constexpr int kFlat = 0, kFirstMora = 1, kSecondMora = 2, kNextDigit = 3;

bool isOneOf(uint16_t character, Characters set) {
    return std::find(set.begin(), set.end(), character) != set.end();
}

bool isMyriad(uint16_t character) {
    return isOneOf(character, {kMan, kOku, kCho, kKei});
}
bool isAboveMan(uint16_t character) {
    return isOneOf(character, {kOku, kCho, kKei});
}
/// ni'ju-, but goju'-.
bool carriesAccentOfTen(uint16_t digit) {
    return isOneOf(digit, {kTwo, kThree, kFour, kSeven, kNine});
}
/// sa'Nbyaku, but nihyaku'.
bool carriesAccentOfHundred(uint16_t digit) {
    return isOneOf(digit, {kThree, kFour, kSeven, kNine});
}

/// What ends with 万, 億, 兆, 京 or the point.
struct Group {
    int end = 0; // position after its last character
    Boundary after = Boundary::Plain;
};

/// Positions count the characters of the number. The rules of a position apply in their order, and
/// a later one overrides an earlier one.
class NumberAccents {
public:
    NumberAccents(std::vector<NumberCharacter> characters, int digitRun)
        : characters_(std::move(characters)),
          count_(int(characters_.size())),
          runStart_(digitRun) {}

    void write(KanjiNumber& number);

private:
    bool exists(int at) const { return at >= 0 && at < count_; }
    /// 0 outside the number.
    uint16_t character(int at) const { return exists(at) ? characters_[at].code : 0; }
    bool isLast(int at, Characters set) const {
        return at + 1 == count_ && isOneOf(character(at), set);
    }
    bool isLastDigitOfTwoMoras(int at) const {
        return isLast(at, {kOne, kThree, kFour, kSix, kSeven, kEight, kNine});
    }
    bool staysInGroup(int at) const { return exists(at) && !isGroupUnit(character(at)); }
    int& accent(int at) { return characters_[at].accent; }
    void openPart(int at, std::optional<Boundary> boundary) {
        if (exists(at))
            characters_[at].opens = boundary;
    }

    void pairDigits();
    std::vector<Group> cutIntoGroups() const;
    Boundary boundaryAfter(int unit) const;
    void place(int at);
    void placeTen(int at);
    void placeHundred(int at);
    void placeThousand(int at);
    void placeManOrPoint(int at);
    void placeAboveMan(int at);
    void assemble(int begin, int end, int morasBefore, KanjiNumber& number) const;

    std::vector<NumberCharacter> characters_;
    int count_;
    int runStart_; // from here on figures are read one by one
    bool passedMan_ = false;
};

/// Digits that are read one by one fall into pairs, each with its accent on the second digit.
void NumberAccents::pairDigits() {
    int start = 0;
    bool passedPoint = false;
    for (int at = 0; at < count_; ++at) {
        const bool goesOn = exists(at + 1);
        const bool innerUnit = isGroupUnit(character(at)) && goesOn;
        if (character(at) == kPoint && goesOn) {
            start = at + 1;
            passedPoint = true;
            continue;
        }
        const bool inRun = at >= runStart_ && (isKanjiDigit(character(at)) || innerUnit);
        if (!inRun && !(passedPoint && innerUnit))
            continue;
        if ((at - start) % 2)
            accent(at) = kFlat; // 一九 ichikyu'-
        else if (goesOn)
            accent(at) = kNextDigit; // 一九 ichikyu'-
    }
}

Boundary NumberAccents::boundaryAfter(int unit) const {
    const uint16_t next = character(unit + 1), second = character(unit + 2);
    if (character(unit) == kPoint)
        return Boundary::Low; // 一．一 i'QteN<ichi'

    if (isAboveMan(character(unit)) || unit >= 2) {
        int nextUnit = unit + 1, lastUnit = unit - 1;
        while (exists(nextUnit) && !isMyriad(character(nextUnit)))
            ++nextUnit;
        while (exists(lastUnit) && !isMyriad(character(lastUnit)))
            --lastUnit;
        const int following = nextUnit - unit - 1, preceding = unit - lastUnit - 1;
        // Only two long groups have a pause between them.
        if (following <= 2 || (following == 3 && second == kTen) || preceding <= 2)
            return Boundary::Normal; // 一億五 ichi'oku=go'
        return Boundary::PauseHigh;  // 九十一兆九千九 kyu'-ju- i'Qcho-^kyu-se'N kyu'-
    }

    // Behind 万 with a single digit.
    if (exists(unit + 2) && next != kThousand && second != kThousand) {
        const int hundred = next == kHundred ? unit + 1 : second == kHundred ? unit + 2 : -1;
        if (hundred > 0 && !carriesAccentOfHundred(next) &&
            carriesAccentOfTen(character(hundred + 1)) && character(hundred + 2) == kTen &&
            exists(hundred + 3) && !isAboveMan(character(hundred + 3)))
            return Boundary::Low; // 一万百九十一 ichima'N<hyakukyu'-ju-_ichi'
        return Boundary::High;    // 一万九十 ichima'N>kyu'-ju-
    }
    if (isLast(unit + 1, {kHundred, kThousand}) || isLast(unit + 2, {kHundred, kThousand}))
        return Boundary::High; // 一万千 ichima'N>se'N
    return Boundary::Low;      // 一万一 ichima'N<ichi'
}

std::vector<Group> NumberAccents::cutIntoGroups() const {
    std::vector<Group> groups;
    for (int at = 0; at + 1 < count_ && at < runStart_; ++at) {
        if (!isGroupUnit(character(at)))
            continue;
        groups.push_back({at + 1, boundaryAfter(at)});
        if (character(at) == kPoint)
            break;
    }
    groups.push_back({count_});
    return groups;
}

void NumberAccents::placeTen(int at) {
    const uint16_t digit = character(at - 1), next = character(at + 1), second = character(at + 2);
    const bool digitCarries = carriesAccentOfTen(digit);
    const bool digitYields = isOneOf(digit, {kOne, kFive, kSix, kEight});
    if (digitCarries) {
        accent(at) = kFlat; // 九十五 kyu'-ju- go'
        if (digit == kSeven)
            accent(at - 1) = kSecondMora; // 七十 nana'ju-
        else if (digit == kThree)
            accent(at - 1) = kFirstMora; // 三十 sa'Nju-
        if (staysInGroup(at + 1) && passedMan_ && !isMyriad(second))
            openPart(at + 1, Boundary::Lowest); // 一万九十一 ichima'N>kyu'-ju-_ichi'
        else if (staysInGroup(at + 1))
            openPart(at + 1, Boundary::Plain); // 九十三 kyu'-ju- saN
    } else if (digitYields) {
        accent(at - 1) = kFlat; // 五十 goju'-
        if (staysInGroup(at + 1))
            openPart(at + 1, Boundary::Plain); // (五十一 goju-ichi')
        if (exists(at + 1))
            accent(at) = kFlat; // 五十五 goju-go'
    }

    // The third accent in a row.
    if (digitCarries && character(at - 2) == kHundred &&
        isOneOf(character(at - 3), {kThree, kFour, kNine})) {
        if (isAboveMan(next))
            openPart(at + 1, std::nullopt); // (九百九十億 kyu'-hyaku<kyu-ju'-oku)
        else if (passedMan_)
            openPart(at + 1, Boundary::Plain); // 一万九百九十一 ichima'N>kyu'-hyaku<kyu'-ju- ichi'
        else
            openPart(at + 1, Boundary::Lowest); // 九百九十一 kyu'-hyaku<kyu'-ju-_ichi'
    }

    const bool nextLetsItStand = isOneOf(next, {kThree, kFive, kOku, kCho, kKei, kPoint}) &&
                                 !isOneOf(second, {kMan, kKei, kPoint}) &&
                                 (!isOneOf(second, {kOku, kCho}) || next == kFive);
    if ((digitCarries || digitYields || !exists(at + 1)) && !nextLetsItStand)
        accent(at) = kFlat; // 千十 se'N ju-
    if (digit == kHundred && next == kFive && second == kOku &&
        (at == 1 || isOneOf(character(at - 2), {kThousand, kMan, kCho})))
        accent(at) = kFlat; // 百十五億 hyakuju-go'oku
    if (next == kPoint)
        accent(at) = kFirstMora; // (十．五 ju'QteN<go')
}

void NumberAccents::placeHundred(int at) {
    const uint16_t digit = character(at - 1), next = character(at + 1), second = character(at + 2);
    const bool digitCarries = carriesAccentOfHundred(digit);
    if (exists(at + 1)) {
        if (staysInGroup(at + 1))
            openPart(at + 1, Boundary::Low); // 九百一億 kyu'-hyaku<ichi'oku
        if (!isMyriad(next) && (!exists(at + 2) || second == kPoint))
            openPart(at + 1, Boundary::Plain); // 九百一 kyu'-hyaku ichi'
        if (passedMan_) {
            if (digitCarries)
                openPart(at + 1, Boundary::Low); // 一万九百一 ichima'N>kyu'-hyaku<ichi'
        } else if (next == kTen || second == kTen) {
            const bool opensNumber = !isMyriad(character(at - 2)) && character(at - 2) != kThousand;
            if (opensNumber && digitCarries && !carriesAccentOfTen(next))
                openPart(at + 1, Boundary::Plain); // 三百十 sa'Nbyaku ju-
            else
                openPart(at + 1, Boundary::Low); // 千九百十 se'N<kyu'-hyaku<ju-
        }
        accent(at) = kFlat; // 百一 hyakuichi'
    }
    if (digitCarries) {
        accent(at - 1) = digit == kSeven ? kSecondMora : kFirstMora; // 三百 sa'Nbyaku
        accent(at) = kFlat;                                          // 九百 kyu'-hyaku
    } else if (isOneOf(digit, {kOne, kTwo, kFive, kSix, kEight}))
        accent(at - 1) = kFlat; // 五百 gohyaku'
    if (next == kPoint)
        accent(at) = kFirstMora; // (百．五 hya'kuteN<go')
}

void NumberAccents::placeThousand(int at) {
    if (at > 0)
        accent(at - 1) = kFlat; // 九千 kyu-se'N
    if (!staysInGroup(at + 1))
        return;
    const bool endsInFlatHundred =
        isLast(at + 1, {kHundred}) ||
        (isLast(at + 2, {kHundred}) && isOneOf(character(at + 1), {kTwo, kFive, kSix, kEight}));
    if (isLastDigitOfTwoMoras(at + 1))
        openPart(at + 1, Boundary::Plain); // 千三 se'N saN
    else if (passedMan_ && endsInFlatHundred)
        openPart(at + 1, Boundary::Plain); // 一万千五百 ichima'N<se'N gohyaku'
    else if (!passedMan_ && character(at + 2) == kTen)
        openPart(at + 1, Boundary::High); // 千九十 se'N>kyu'-ju-
    else if (!passedMan_ && isLast(at + 1, {kTen}))
        openPart(at + 1, Boundary::Plain); // 千十 se'N ju-
    else
        openPart(at + 1, Boundary::Low); // 千五 se'N<go'
}

void NumberAccents::placeManOrPoint(int at) {
    if (isLastDigitOfTwoMoras(at + 1))
        openPart(at + 1, Boundary::Plain); // (一万三 ichima'N<saN)
    if (character(at) == kMan)
        accent(at - 1) = kFlat; // 一万 ichima'N
    if (isOneOf(character(at - 1), {kTen, kHundred})) {
        if (at >= 2 && character(at - 2) != kThousand)
            accent(at - 2) = kFlat; // 九十万 kyu-ju-ma'N
    } else if (isOneOf(character(at - 2), {kTen, kHundred}) &&
               carriesAccentOfTen(character(at - 3)))
        openPart(at - 1, Boundary::Plain); // 九百一万 kyu'-hyaku ichima'N
}

/// 億, 兆 and 京 have no accent; it lies on what they count.
void NumberAccents::placeAboveMan(int at) {
    const bool oku = character(at) == kOku;
    const uint16_t last = character(at - 1), beforeLast = character(at - 2);
    if (isLastDigitOfTwoMoras(at + 1))
        openPart(at + 1, Boundary::Plain); // (一億三 ichi'oku=saN)
    accent(at) = kFlat;                    // 一億 ichi'oku
    if (last == kThree || (!oku && isOneOf(last, {kOne, kEight})))
        accent(at - 1) = kFirstMora; // 一京 i'Qkei
    else if (isOneOf(last, {kSeven, kHundred}))
        accent(at - 1) = kSecondMora; // 七億 nana'oku
    if (at < 2)
        return;
    const bool opensGroup = beforeLast == kKei || (oku && beforeLast == kCho);
    if (last == kTen) {
        accent(at - 1) = kFirstMora; // 九十億 kyu-ju'-oku
        accent(at - 2) = kFlat;      // 九十億 kyu-ju'-oku
    } else if (last == kHundred && beforeLast != kThousand && !opensGroup)
        accent(at - 2) = kFlat; // 九百億 kyu-hyaku'oku
    else if (last == kThousand && !opensGroup)
        accent(at - 1) = accent(at - 2) = kFlat; // 九千億 kyu-seNoku
}

void NumberAccents::place(int at) {
    const uint16_t current = character(at), next = character(at + 1);
    passedMan_ |= current == kMan;
    if (runStart_ < count_ && at > 0 && accent(at - 1) == kFlat &&
        (!exists(at + 1) || isOneOf(next, {kTen, kHundred, kThousand}) || isMyriad(next)))
        openPart(at, Boundary::Plain); // 三三三 saNsa'N saN
    if (current == kFive && character(at - 1) == kTen && accent(at - 1) != kFlat)
        accent(at) = kFlat; // 十五 ju'-go

    if (current == kTen)
        placeTen(at);
    else if (current == kHundred)
        placeHundred(at);
    else if (current == kThousand)
        placeThousand(at);
    else if (at > 0 && (current == kMan || current == kPoint))
        placeManOrPoint(at);
    else if (at > 0 && isAboveMan(current))
        placeAboveMan(at);

    if (current == kPoint && at % 2)
        accent(at - 1) = kFirstMora; // 一八零．五 ichiha'chi ze'roteN go'
    if (next == kPoint && at < runStart_)
        accent(at) = kFirstMora; // 十一．五 ju'- i'QteN<go'
}

/// A part has one accent: behind it, the next accent or boundary begins a new part.
void NumberAccents::assemble(int begin, int end, int morasBefore, KanjiNumber& number) const {
    std::vector<int> accents; // of the parts
    int moras = 0, partStart = 0;
    for (int at = begin; at < end; moras += characters_[at++].moras) {
        const NumberCharacter& current = characters_[at];
        if (accents.empty()) {
            if (current.accent)
                accents.push_back(moras + current.accent);
        } else if ((current.accent || current.opens) && accents.back() != kFlat) {
            partStart = moras;
            number.parts.push_back({morasBefore + moras, current.opens.value_or(Boundary::Plain)});
            accents.push_back(current.accent);
        } else if (current.accent)
            accents.back() = current.accent + moras - partStart;
    }
    if (accents.empty())
        accents.push_back(kFlat);
    number.accentMarks.insert(number.accentMarks.end(), accents.begin(), accents.end());
}

void NumberAccents::write(KanjiNumber& number) {
    pairDigits();
    number.accentMarks.clear();
    number.parts.clear();
    int begin = 0, moras = 0;
    for (const Group& group : cutIntoGroups()) {
        for (int at = begin; at < group.end; ++at)
            place(at);
        assemble(begin, group.end, moras, number);
        for (; begin < group.end; ++begin)
            moras += characters_[begin].moras;
        if (begin < count_)
            number.parts.push_back({moras, group.after});
    }
}

} // namespace

bool isKanjiDigit(uint16_t character) {
    return isOneOf(character, {kOne, kTwo, kThree, kFour, kFive, kSix, kSeven, kEight, kNine,
                               code("〇"), code("零")}) ||
           (character >= code("０") && character <= code("９"));
}

bool isGroupUnit(uint16_t character) {
    return isMyriad(character) || character == kPoint;
}

void makeNumberAccents(std::vector<NumberCharacter> characters, size_t digitRun,
                       KanjiNumber& number) {
    NumberAccents(std::move(characters), int(digitRun)).write(number);
}

} // namespace tts
