#include "speech/front/passages.h"

#include "speech/synth/symbolstring.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>

namespace speech {

namespace {

struct Sentence {
    std::string_view symbols;
    std::string_view endMark; // empty where the block ends first
    bool sounds = false;
};

Sentence takeSentence(std::string_view& phonemes) {
    Sentence sentence;
    size_t at = 0;
    while (at < phonemes.size() && sentence.endMark.empty()) {
        const std::string_view unit = phonemes.substr(at, 2);
        if (unit == ".." || unit == "??" || unit == "!!") {
            sentence.endMark = unit;
            ++at;
        } else if (unit[0] == '\\') { // a tag may hold any text
            if (const size_t end = phonemes.find('\\', at + 1); end != phonemes.npos)
                at = end;
        } else if (std::isalpha(static_cast<unsigned char>(unit[0]))) {
            sentence.sounds = true;
        }
        ++at;
    }
    sentence.symbols = phonemes.substr(0, at);
    phonemes.remove_prefix(at);
    return sentence;
}

class Cutter {
public:
    void addPhonemes(std::string_view phonemes) {
        while (!phonemes.empty()) {
            const Sentence sentence = takeSentence(phonemes);
            const bool ended = !endMark_.empty();
            if (!sentence.sounds && (ended || passages_.back().symbols.empty()))
                continue;
            if (ended && !voiceChanged_)
                passages_.push_back({std::string(endMark_), true});
            passages_.back().symbols += sentence.symbols;
            endMark_ = sentence.endMark;
        }
    }

    /// Songs and changes of the voice.
    void addBlocks(std::string_view blocks) {
        if (blocks.empty())
            return;
        passages_.back().symbols += blocks;
        endMark_ = {};
    }

    /// The other voice lasts to the end of the string that names it.
    void changeVoice() { voiceChanged_ = true; }

    std::vector<Passage> finish() { return std::move(passages_); }

private:
    std::vector<Passage> passages_{1};
    std::string_view endMark_;
    bool voiceChanged_ = false;
};

} // namespace

std::vector<Passage> cutIntoPassages(std::string_view symbols) {
    using Kind = synth::SymbolBlock::Kind;
    Cutter cutter;
    const char* taken = symbols.data();
    synth::SymbolReader reader(symbols);
    // A damaged block is handed on with all behind it, for the synthesizer to refuse.
    for (synth::SymbolBlock block; !reader.atEnd() && reader.next(block) == 0;) {
        if (block.kind == Kind::Reload)
            cutter.changeVoice();
        if (block.kind != Kind::Phonemes)
            continue;
        cutter.addBlocks({taken, block.body.data()});
        cutter.addPhonemes(block.body);
        taken = block.body.data() + block.body.size();
    }
    cutter.addBlocks({taken, symbols.data() + symbols.size()});
    return cutter.finish();
}

std::string withSongsAsLoudAsSpeech(std::string symbols, float volumeFactor) {
    // The volume that the levels of a song were written for: the higher, the softer they sound.
    constexpr std::string_view kBase = "\n[VOLUME_BASE] ";
    if (volumeFactor <= 1)
        return symbols;
    for (size_t at = 0; (at = symbols.find(kBase, at)) != symbols.npos;) {
        at += kBase.size();
        int16_t base = 0;
        const char* number = symbols.data() + at;
        const auto [end, error] = std::from_chars(number, symbols.data() + symbols.size(), base);
        if (error == std::errc())
            symbols.replace(
                at, end - number,
                std::to_string(std::min<long>(std::lround(base * volumeFactor), INT16_MAX)));
    }
    return symbols;
}

} // namespace speech
