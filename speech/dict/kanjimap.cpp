#include "speech/dict/kanjimap.h"

#include "speech/dict/hat.h"
#include "speech/dict/kanjireadings.h"
#include "speech/dict/sjis.h"

#include <algorithm>
#include <cstring>
#include <memory>

using namespace speech;

namespace {

constexpr size_t kCharBytes = 2;
constexpr std::string_view kIterationMark = "々";
constexpr std::string_view kSmallKana = "ぁぃぅぇぉゃゅょァィゥェォャュョ";
constexpr std::string_view kVoicedAfterWord = "かきくけこさしすせそたちつてとはひふへほ";
constexpr std::string_view kVoicedWhenRepeated = "きくけこさしすせそたちつてとひふへほ";
constexpr char kPosName[] = "名詞:サ変形動化名詞:普通名詞::::";

enum class CharClass { Hiragana, Katakana, Kanji, Outside, Other };

bool belongsTo(uint16_t code, CharClass kind) {
    const uint8_t lead = code >> 8;
    const bool longVowel = code == 0x815B;
    const bool kanji = (code >= 0x889F && code <= 0xEAA4) || lead == 0xED || lead == 0xEE ||
                       lead >= 0xFA || code == 0x8158;
    switch (kind) {
    case CharClass::Hiragana:
        return longVowel || (code >= 0x829F && code <= 0x82F1);
    case CharClass::Katakana:
        return longVowel || (code >= 0x8340 && code <= 0x8396);
    case CharClass::Kanji:
        return kanji;
    case CharClass::Outside:
        return code > 0xEAA4 && !kanji;
    case CharClass::Other:
        break;
    }
    return false;
}

CharClass classOf(uint16_t code) {
    for (const CharClass kind :
         {CharClass::Hiragana, CharClass::Katakana, CharClass::Kanji, CharClass::Outside})
        if (belongsTo(code, kind))
            return kind;
    return CharClass::Other;
}

bool contains(std::string_view list, std::string_view character) {
    for (size_t at = 0; at < list.size(); at += kCharBytes)
        if (list.substr(at, kCharBytes) == character)
            return true;
    return false;
}

void voiceFirstKana(std::string& reading, std::string_view which) {
    if (contains(which, std::string_view(reading).substr(0, kCharBytes)))
        ++reading[1];
}

const KanjiReadings* readingsOf(std::string_view kanji) {
    const uint16_t code = uint16_t(uint8_t(kanji[0]) << 8 | uint8_t(kanji[1]));
    const auto end = kKanjiReadings + kKanjiReadingCount;
    const auto found =
        std::lower_bound(kKanjiReadings, end, code, [](const KanjiReadings& row, uint16_t value) {
            return row.kanji < value;
        });
    return found != end && found->kanji == code ? found : nullptr;
}

class Reader {
public:
    explicit Reader(const char* text) { morphs_.push_back({text, {}}); }

    bool read() {
        splitAfterIterationMarks();
        splitAffixes();
        splitClasses();
        for (UnknownMorph& morph : morphs_)
            if (morph.needsReading && !readKanji(morph))
                return false;
        for (UnknownMorph& morph : morphs_)
            if (morph.voiced)
                voiceFirstKana(morph.reading[0], kVoicedAfterWord);
        if (morphs_.size() > 1 || morphs_[0].surface.size() > kCharBytes)
            changeSounds(morphs_);
        return true;
    }

    std::vector<UnknownMorph> take() { return std::move(morphs_); }

private:
    /// Cuts [start, end) out of a morph and leaves the rest around it; empty parts vanish. The part
    /// cut out keeps its flags.
    void cut(size_t index, size_t start, size_t end) {
        const UnknownMorph whole = morphs_[index];
        std::vector<UnknownMorph> parts;
        for (const auto& [from, to] :
             {std::pair(size_t(0), start), {start, end}, {end, whole.surface.size()}})
            if (from < to)
                parts.push_back({whole.surface.substr(from, to - from), {}});
        morphs_.erase(morphs_.begin() + std::ptrdiff_t(index));
        morphs_.insert(morphs_.begin() + std::ptrdiff_t(index), parts.begin(), parts.end());
    }

    void splitAfterIterationMarks() {
        for (size_t i = 0; i < morphs_.size(); ++i) {
            const std::string& text = morphs_[i].surface;
            for (size_t at = 0; at + kCharBytes < text.size(); at += kCharBytes)
                if (text.compare(at, kCharBytes, kIterationMark) == 0) {
                    cut(i, 0, at + kCharBytes);
                    break;
                }
        }
    }

    void splitAffixes() {
        for (size_t i = 0; i < morphs_.size();)
            i = splitAffix(i) ? 0 : i + 1;
    }

    bool splitAffix(size_t index) {
        const UnknownMorph& morph = morphs_[index];
        if (!morph.needsSplit && morph.surface.size() <= kCharBytes)
            return false;
        for (size_t row = 0; row < kAffixCount; ++row) {
            const Affix& affix = kAffixes[row];
            const int length = int(std::strlen(affix.text)), least = affix.leastBefore * 2;
            const int most = int(morph.surface.size()) - affix.leastAfter * 2 - length;
            const bool fromEnd = affix.search == AffixSearch::FromEnd;
            for (int at = fromEnd ? most : least; at >= least && at <= most;
                 at += fromEnd ? -length : length) {
                if (morph.surface.compare(size_t(at), size_t(length), affix.text) != 0)
                    continue;
                cut(index, size_t(at), size_t(at + length));
                morphs_[index + (at > 0)] = {
                    affix.text, {affix.reading}, affix.voiced, false, false};
                return true;
            }
        }
        return false;
    }

    void splitClasses() {
        for (size_t i = 0; i < morphs_.size(); ++i) {
            if (!morphs_[i].needsSplit || morphs_[i].surface.empty())
                continue;
            const std::string& text = morphs_[i].surface;
            const CharClass kind = classOf(charCode(text.c_str()));
            size_t end = kCharBytes;
            while (end < text.size() && belongsTo(charCode(text.c_str() + end), kind))
                end += kCharBytes;
            if (kind == CharClass::Kanji)
                end = std::min(end, 2 * kCharBytes); // longer runs are read in pairs
            cut(i, 0, end);
            UnknownMorph& run = morphs_[i];
            run.needsSplit = false;
            run.needsReading = kind == CharClass::Kanji || kind == CharClass::Other;
            if (!run.needsReading)
                run.reading = {kind == CharClass::Outside ? "がいじ" : run.surface};
        }
    }

    static bool readKanji(UnknownMorph& morph) {
        const std::string_view text = morph.surface;
        if (text == kIterationMark) {
            morph.reading = {"のま"};
            return true;
        }
        const KanjiReadings* first = text.size() < kCharBytes ? nullptr : readingsOf(text);
        if (!first)
            return false;
        if (text.size() == kCharBytes) {
            morph.reading = {first->alone};
        } else if (text.substr(kCharBytes) == kIterationMark) {
            const std::string reading = *first->on ? first->on : first->kun;
            morph.reading = {reading, reading};
            voiceFirstKana(morph.reading[1], kVoicedWhenRepeated);
        } else if (const KanjiReadings* second = readingsOf(text.substr(kCharBytes))) {
            readPair(*first, *second, morph.reading);
        }
        return !morph.reading.empty() && std::ranges::none_of(morph.reading, &std::string::empty);
    }

    std::vector<UnknownMorph> morphs_;
};

int copyOut(const std::string& text, char* buffer, int length) {
    if (length < 0 || text.size() >= size_t(length))
        return 0;
    std::memcpy(buffer, text.c_str(), text.size() + 1);
    return 1;
}

struct ReadMorph {
    std::string surface, reading, accent;
};

} // namespace

struct UW_RESULT {
    std::vector<ReadMorph> morphs;

    const ReadMorph* at(int index) const {
        return index >= 0 && size_t(index) < morphs.size() ? &morphs[size_t(index)] : nullptr;
    }
};

extern "C" {

UW_RESULT* UwAnalyze(const char* text) {
    for (const char* p = text; *p; p += kCharBytes)
        if (charLength(p) != kCharBytes)
            return nullptr;
    Reader reader(text);
    if (!reader.read())
        return nullptr;

    auto result = std::make_unique<UW_RESULT>();
    for (const UnknownMorph& morph : reader.take()) {
        std::string reading;
        for (const std::string& part : morph.reading)
            reading += part;
        int moras = 0;
        for (size_t at = 0; at < reading.size(); at += kCharBytes)
            moras += !contains(kSmallKana, std::string_view(reading).substr(at, kCharBytes));
        if (moras == 0)
            return nullptr;
        result->morphs.push_back({morph.surface, reading, "0/" + std::to_string(moras)});
    }
    return result.release();
}

int UwFree(UW_RESULT* result) {
    delete result;
    return 1;
}

int UwGetMorphNum(const UW_RESULT* result) {
    return int(result->morphs.size());
}

int UwGetHyouki(const UW_RESULT* result, int morph, char* buffer, int length) {
    const ReadMorph* found = result->at(morph);
    return found ? copyOut(found->surface, buffer, length) : 0;
}

int UwGetKana(const UW_RESULT* result, int morph, char* buffer, int length) {
    const ReadMorph* found = result->at(morph);
    return found ? copyOut(found->reading, buffer, length) : 0;
}

int UwGetHat(const UW_RESULT* result, int morph, char* buffer, int length) {
    const ReadMorph* found = result->at(morph);
    std::string symbols;
    return found && kanaToSymbols(found->reading, symbols) ? copyOut(symbols, buffer, length) : 0;
}

int UwGetAcc(const UW_RESULT* result, int morph, char* buffer, int length) {
    const ReadMorph* found = result->at(morph);
    return found ? copyOut(found->accent, buffer, length) : 0;
}

int UwGetPosCodeStr(const UW_RESULT* result, int morph, char* buffer, int length) {
    return result->at(morph) ? copyOut(kPosName, buffer, length) : 0;
}

int UwGetAT(const UW_RESULT* result, int morph, const char* attribute, char* buffer, int length) {
    if (!result->at(morph) || std::strcmp(attribute, "語幹AT") || length < 0)
        return 0;
    if (length > 0)
        buffer[0] = 0;
    return 1;
}

} // extern "C"
