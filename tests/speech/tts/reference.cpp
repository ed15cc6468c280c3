#include "tests/speech/tts/reference.h"

#include "speech/dict/codepage.h"
#include "speech/tts/kana.h"
#include "speech/tts/symbols.h"

#include <algorithm>
#include <cctype>
#include <fstream>
#include <sstream>

namespace reference {
namespace {

class Listener {
public:
    void mora(char consonant, char vowel) {
        if (consonant == 'v')
            consonant = 'g';
        if (std::string_view("AIUEO").find(vowel) != std::string_view::npos)
            vowel = char(std::tolower(vowel));
        // ei is spoken as a long e.
        if (consonant == 'i' && vowel == 'i' && !heard_.moras.empty() &&
            heard_.moras.back()[1] == 'e')
            consonant = vowel = 'e';
        heard_.moras.push_back({consonant, vowel});
    }
    void accent() { fall_ = heard_.moras.size(); }
    void endPhrase() {
        if (fall_ && fall_ != heard_.moras.size())
            heard_.falls.push_back(fall_);
        fall_ = 0;
    }
    Heard result() {
        endPhrase();
        return std::move(heard_);
    }

private:
    Heard heard_;
    size_t fall_ = 0;
};

} // namespace

Heard hearSymbols(const std::string& symbols) {
    Listener listener;
    std::string text = symbols;
    std::erase_if(text, [](char c) { return c == '|' || c == '\r' || c == '\n'; });
    for (size_t at = 0; at + 1 < text.size(); at += 2) {
        if (text[at] == '\'')
            listener.accent();
        else if (std::string_view("/.,;?!").find(text[at]) != std::string_view::npos)
            listener.endPhrase();
        else
            listener.mora(text[at], text[at + 1]);
    }
    return listener.result();
}

Heard hearNotation(const std::string& notation) {
    Listener listener;
    std::istringstream phrases(notation);
    for (std::string phrase; phrases >> phrase;) {
        tts::TTS_WORD word;
        const size_t accent = phrase.find('\''); // no trail byte is an apostrophe
        word.surface = phrase.substr(0, accent);
        const size_t before = word.surface.size();
        if (accent != phrase.npos)
            word.surface += phrase.substr(accent + 1);
        const auto symbolsOf = [&](const std::string& kana) {
            tts::WordChain words;
            word.surface = kana;
            words.append(word);
            words.close();
            tts::ReadKanaWord(words, 1);
            return tts::ToMoraSymbols(words[1].pronunciation, 0);
        };
        const std::string all = symbolsOf(word.surface);
        const size_t fall = accent == phrase.npos ? 0 : symbolsOf(phrase.substr(0, before)).size();
        for (size_t at = 0; at < all.size(); at += 2) {
            listener.mora(all[at], all[at + 1]);
            if (at + 2 == fall)
                listener.accent();
        }
        listener.endPhrase();
    }
    return listener.result();
}

std::string describe(const Heard& heard) {
    std::string text;
    for (size_t i = 0; i < heard.moras.size(); ++i) {
        text += heard.moras[i];
        if (std::find(heard.falls.begin(), heard.falls.end(), i + 1) != heard.falls.end())
            text += '\'';
    }
    return text;
}

std::vector<Line> readList(const std::string& path) {
    std::vector<Line> lines;
    std::ifstream file(path);
    for (std::string text; std::getline(file, text);) {
        if (text.empty() || text[0] == '#')
            continue;
        std::istringstream columns(text);
        Line line;
        std::getline(columns, line.text, '|');
        for (std::string expected; std::getline(columns, expected, '|');)
            line.expected.push_back(expected);
        line.unseen = lines.size() % 3 == 2;
        lines.push_back(std::move(line));
    }
    return lines;
}

Match compare(const Heard& heard, const Line& line) {
    Match best = Match::None;
    for (const std::string& expected : line.expected) {
        const Heard wanted = hearNotation(speech::toCodePage932(expected));
        if (heard == wanted)
            return Match::All;
        if (heard.moras == wanted.moras)
            best = Match::Reading;
    }
    return best;
}

} // namespace reference
