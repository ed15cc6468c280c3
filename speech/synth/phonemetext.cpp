#include "speech/synth/phonemetext.h"

#include "speech/synth/result.h"

#include <algorithm>
#include <array>

namespace synth {

namespace {

// By the digit of the tag or mark. 5 and everything that is no digit mean "as usual".
constexpr std::array<float, 10> kDuration = {1.34f, 1.28f, 1.21f,   1.15f,  1.05f,
                                             1.0f,  0.95f, 0.9025f, 0.857f, 0.814f};
constexpr std::array<float, 10> kPitch = {0.5f, 0.6f, 0.7f, 0.8f, 0.9f,
                                          1.0f, 1.2f, 1.4f, 1.6f, 1.8f};
constexpr std::array<float, 10> kAccent = {0.0f, 0.31f, 0.59f, 0.81f, 0.95f,
                                           1.0f, 1.1f,  1.25f, 1.45f, 1.7f};

bool isDigit(char c) {
    return c >= '0' && c <= '9';
}

float factor(const std::array<float, 10>& table, char digit) {
    return isDigit(digit) ? table[digit - '0'] : 1.0f;
}

std::string withoutNoise(std::string_view text) {
    std::string clean;
    clean.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '\\') {
            // Tags that the text engine hands on; nothing here acts on them.
            const size_t end = text.find('\\', i + 1);
            i = end == text.npos ? i : end;
        } else if (text[i] > 0x20 && text[i] < 0x7F) {
            clean += text[i];
        }
    }
    return clean;
}

class Parser {
public:
    explicit Parser(std::string_view text) : rest_(text) {}

    int16_t read(std::vector<BreathGroup>& groups) {
        char previousMark = '.';
        while (!rest_.empty()) {
            BreathGroup& group = groups.emplace_back();
            group.previousMark = previousMark;
            if (const int16_t result = readGroup(group))
                return result;
            previousMark = group.mark;
        }
        return Ok;
    }

private:
    int16_t readGroup(BreathGroup& group) {
        for (;;) {
            AccentPhrase& phrase = group.phrases.emplace_back();
            SymbolPair closing;
            if (const int16_t result = readPhrase(phrase, closing))
                return result;
            if (closing[0] != '/') {
                group.mark = phrase.following = closing[0];
                group.pause = isDigit(closing[1]) ? (closing[1] - '0') / 10.0f : 1.0f;
                return Ok;
            }
            if (rest_.starts_with('/'))
                return SyntaxError; // nothing between two delimiters
            phrase.following = firstCharacterBehindTags();
        }
    }

    int16_t readPhrase(AccentPhrase& phrase, SymbolPair& closing) {
        while (rest_.starts_with('<'))
            if (const int16_t result = readTag())
                return result;
        phrase.tags = tags_;

        for (;;) {
            if (rest_.size() < 2 || rest_[0] == '<')
                return SyntaxError;
            const SymbolPair unit = {rest_[0], rest_[1]};
            rest_.remove_prefix(2);
            if (unit[0] == '/' || endsBreathGroup(unit[0])) {
                closing = unit;
                break;
            }
            if (unit[0] == '\'') {
                phrase.accent = static_cast<int>(phrase.moras.size());
                phrase.strength = factor(kAccent, unit[1]);
                continue;
            }
            if (phrase.moras.size() == kMostMorasInPhrase)
                return PhraseTooLong;
            phrase.moras.push_back(unit);
        }
        // High to the end sounds like no accent at all.
        if (phrase.accent == static_cast<int>(phrase.moras.size()))
            phrase.accent = 0;
        return Ok;
    }

    int16_t readTag() {
        const size_t end = rest_.find('>');
        if (end == rest_.npos)
            return TagNotClosed;
        const char digit = end > 2 ? rest_[2] : '5';
        switch (end > 1 ? rest_[1] : ' ') {
        case 'S':
            tags_.duration = factor(kDuration, digit);
            break;
        case 'P':
            tags_.pitch = factor(kPitch, digit);
            break;
        case 'V':
            tags_.volume = isDigit(digit) ? (digit - '0') * 20 : 100;
            break;
        case 'R':
            tags_ = {};
            break;
        }
        rest_.remove_prefix(end + 1);
        return Ok;
    }

    char firstCharacterBehindTags() const {
        std::string_view ahead = rest_;
        while (ahead.starts_with('<'))
            ahead.remove_prefix(std::min(ahead.find('>'), ahead.size() - 1) + 1);
        return ahead.empty() ? '.' : ahead.front();
    }

    std::string_view rest_;
    SpeechTags tags_;
};

} // namespace

int16_t readPhonemeText(std::string_view text, std::vector<BreathGroup>& groups) {
    groups.clear();
    const std::string clean = withoutNoise(text);
    return Parser(clean).read(groups);
}

} // namespace synth
