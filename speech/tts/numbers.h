#pragma once
// Numbers: from figures to kanji numerals, from those to sounds, accents and parts; what a number
// and its counter do to each other; written dates, times, prices and telephone numbers.

#include "speech/tts/word.h"

#include <optional>
#include <string>
#include <vector>

namespace tts {

struct NumberReading {
    const char* text;
    const char* reading;
    int accent;
};

extern const std::array<NumberReading, 46> kDigitReadings;
extern const std::array<NumberReading, 10> kNativeReadings;  // hito, huta, mi ...
extern const std::array<NumberReading, 12> kEnglishReadings; // waN, tu-, suri- ...
extern const std::array<const char*, 18> kEnglishNumberNeighbours;
extern const std::array<const char*, 21>
    kSpokenNumberPatterns; // numbers that are written as they sound
extern const std::array<TextPair, 122> kCounterAccents;
extern const std::array<const char*, 25> kUnchangedCounters;
extern const std::array<const char*, 40> kTelephonePatterns;

/// 一万二千三百 for １２３００; figure by figure on demand and for very long numbers.
std::string DigitsToKanji(std::string_view numeral, bool digitByDigit);

struct KanjiNumber {
    std::string reading;
    std::vector<int> accentMarks;
    std::vector<Part> parts;
};

struct NumberContext {
    std::string_view previous, next; // surfaces of the neighbours
    std::string_view written;        // the number as it stood in the text
    int nativeCount = 0;             // numbers up to this one have their native reading
};

KanjiNumber ReadKanjiNumber(std::string_view numeral, const NumberContext& context);

/// One character of a number while its accent is worked out.
struct NumberCharacter {
    uint16_t code = 0;
    int moras = 0;
    int accent = 0;                // the mora of its own reading that carries the accent
    std::optional<Boundary> opens; // a new part may begin with it
};

bool isKanjiDigit(uint16_t code);
bool isGroupUnit(uint16_t code); // 万 億 兆 京 ．

/// Cuts a number into accent units and parts. `digitRun` is where it turns into single digits (its
/// length when it does not).
void makeNumberAccents(std::vector<NumberCharacter> characters, size_t digitRun,
                       KanjiNumber& number);

/// Reads a numeral word and fits it and the counter behind it to each other.
void ReadNumberWord(WordChain& words, int index, bool digitByDigit);

/// True for a number that is written as it sounds (ワン, サン); it keeps its own reading.
bool isSpokenNumber(std::string_view surface);

// Passes over the words of a sentence.
void JoinNumerals(WordChain& words); // 二 十 五 is one number
void RewriteKanjiDigitWords(WordChain& words);
void SplitLongNumbers(WordChain& words, int characters);

// ---- counters ------------------------------------------------------------------------------

/// Ends the number's reading in a geminate where the counter calls for it (roku, hoN: roQ).
void GeminateBeforeCounter(std::string& number, std::string_view counter);

/// Sound changes of both before a counter (saN boN, roQ poN).
void changeCounterSounds(TTS_WORD& number, TTS_WORD& counter, std::string& reading);

/// Gives the number the accent that it has together with the counter behind it.
void CounterAccent(WordChain& words, int counterIndex);

// ---- written formats -----------------------------------------------------------------------

enum class DateOrder { YearMonthDay, MonthDayYear, DayMonthYear };

/// True when the surface is a number of figures up to the bound (0: any); a leading zero goes.
bool ParseFigures(TTS_WORD& word, int upperBound);

void CurrencyAsCounter(WordChain& words);
void ReadDateFormat(WordChain& words, DateOrder order);
void ReadTimeFormat(WordChain& words);
void ReadNumberPatterns(WordChain& words);
/// －５ is mainasu go.
void ReadSigns(WordChain& words);

} // namespace tts
