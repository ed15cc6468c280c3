#include "speech/tts/engine.h"

#include "speech/tts/songs.h"
#include "speech/tts/velt_tts.h"

#include <algorithm>

KJX_CONTEXT* p_ctx = nullptr;
KJX_MODE kjx_mode;
int offpt = 0;
int chkpt = 0;

namespace tts {
namespace {

constexpr int kNoText = -1, kAnalysisFailed = -4, kTooLong = -6, kMalformed = -7;

/// A sentence ends at a line break but not at a blank.
constexpr KJX_MODE kAnalysisMode = {.optionTexts = 1,
                                    .readingSpecs = 1,
                                    .nestedBrackets = 0,
                                    .mapDictionary = 1,
                                    .phraseLevel = 1,
                                    .retryWhenFull = 1,
                                    .spanLines = 0,
                                    .spanBlanks = 1,
                                    .dropLineBreaks = 1,
                                    .dropBlanks = 0,
                                    .wholeSentence = 0};

/// The text goes on behind the cut, so the sentence does not end here for the listener.
void endAtCut(std::string& symbols, std::string_view text) {
    if (text.ends_with("。") || text.ends_with("．")) {
        symbols += "\r\n";
        return;
    }
    if (symbols.size() >= 2 && symbols[symbols.size() - 2] == '?')
        replaceEnd(symbols, 1, "5\r\n");
    else
        replaceEnd(symbols, symbols.ends_with('|') ? 0 : 2, ",,\r\n");
}

} // namespace

void setAnalysisMode() {
    kjx_mode = kAnalysisMode;
    KjxSetMode(p_ctx, &kjx_mode);
}

Engine& Engine::instance() {
    static Engine engine;
    return engine;
}

int Engine::loadRules(const std::string& arule, const std::string& frule) {
    const int result = wordRules_.ReadRuleFile(arule);
    return result ? result : phraseRules_.ReadRuleFile(frule);
}

void Engine::freeRules() {
    wordRules_ = phraseRules_ = {};
}

void Engine::setContext(KJX_CONTEXT* context) {
    p_ctx = context;
    reader_.reset();
    if (context)
        reader_.emplace(context, suffixes_);
}

void Engine::setDictionaryPath(const std::string& path) {
    const size_t separator = path.find_last_of("/\\");
    suffixes_ = path.empty() ? Suffixes() : loadSuffixes(path.substr(0, separator + 1));
}

/// The markup that comes first counts: a recorded phrase or a song.
Engine::NextMarkup Engine::findMarkup(std::string_view text, Templates use) const {
    NextMarkup next;
    const Markup song = singSong(text, next.symbols);
    next.malformed = song.result < 0;
    next.at = song.result || song.start ? size_t(song.start) : text.size();
    next.end = size_t(song.end);
    if (use == Templates::Skip)
        return next;
    std::string symbols;
    // Lyrics are no phrases, so the search ends where the song begins.
    const Markup phrase = templates_.convert(text.substr(0, next.at), emotion_, strength_, symbols);
    if (phrase.result)
        next = {size_t(phrase.start), size_t(phrase.end), std::move(symbols)};
    return next;
}

int Engine::begin(TTS_CONTEXT_ROW& conversion, int flags, std::string_view text) {
    TaggedText tagged;
    if (flags & (kTtsStripTags | kTtsTagsOnly))
        tagged = parseTags(text);
    else
        tagged.plain = text;
    conversion = {TagWriter(std::move(tagged.tags)), std::move(tagged.overrides), {}};
    if (flags & kTtsTagsOnly)
        return 0;
    if (tagged.plain.empty())
        return kNoText;
    setAnalysisMode();
    int more = 0;
    return KjxAnalyzeFirst(p_ctx, tagged.plain.c_str(), &more) ? 0 : kAnalysisFailed;
}

/// Writes the sentence that was analysed last. One without a phrase has no symbols.
bool Engine::txt2symb(TTS_CONTEXT_ROW& conversion, std::string& symbols) {
    symbols.clear();
    const bool read = reader_->read(words_, conversion.boundaries);
    lastBoundaries_ = conversion.boundaries;
    offpt = int(conversion.boundaries.size());
    if (!read)
        return false;
    prepareWords(words_);
    symbols = BuildAndWrite(words_, wordRules_, phraseRules_, conversion.overrides);
    return true;
}

std::vector<SymbolRecord> Engine::cutSymbols(std::string_view symbols) const {
    const auto& words = lastBoundaries_;
    return TagWriter({}).write(symbols, words.empty() ? std::vector<int>{0} : words, true);
}

/// All sentences of a text that ends at markup.
int Engine::convertUpToCut(int flags, std::string_view text, std::vector<SymbolRecord>& records) {
    TTS_CONTEXT_ROW conversion;
    const int result = begin(conversion, flags, text);
    if (result == kNoText) // nothing but tags before the markup
        return Cut;
    if (result < 0)
        return result;
    std::string symbols;
    for (bool more = true; more;) {
        txt2symb(conversion, symbols);
        more = KjxIsContinue(p_ctx);
        if (!more)
            endAtCut(symbols, text);
        auto sentence = conversion.tags.write(symbols, conversion.boundaries, !more);
        std::move(sentence.begin(), sentence.end(), std::back_inserter(records));
        int left = 0;
        if (more && !KjxAnalyzeNext(p_ctx, &left))
            return kAnalysisFailed;
    }
    return Cut;
}

int Engine::step(int& slot, int flags, std::string_view text, Templates use,
                 std::vector<SymbolRecord>& records, size_t& consumed) {
    records.clear();
    consumed = 0;
    if (!p_ctx || !reader_)
        return kAnalysisFailed;
    int result = 0;
    if (slot == 0) {
        const bool tagsOnly = flags & kTtsTagsOnly;
        NextMarkup markup = findMarkup(text, use);
        if (markup.malformed)
            return kMalformed;
        consumed = markup.at == 0 ? markup.end : markup.at;
        if (markup.at == 0 && markup.end > 0) {
            if (markup.symbols.size() > kSymbolLimit)
                return kTooLong;
            records.push_back({std::move(markup.symbols), 0});
            return Cut;
        }
        if (markup.at > 0 && markup.at < text.size() && !tagsOnly)
            return convertUpToCut(flags, text.substr(0, markup.at), records);
        newest_ = newest_ == 255 ? 1 : newest_ + 1;
        slot = newest_;
        result = begin(conversions_[slot], flags, text);
        if (tagsOnly) {
            records.push_back(conversions_[slot].tags.rest());
            return Done;
        }
    } else {
        int more = 0;
        result = slot > 0 && slot < int(conversions_.size()) && KjxAnalyzeNext(p_ctx, &more)
                     ? 0
                     : kAnalysisFailed;
    }
    if (result < 0)
        return result;
    std::string symbols;
    TTS_CONTEXT_ROW& conversion = conversions_[slot];
    txt2symb(conversion, symbols);
    const bool more = KjxIsContinue(p_ctx);
    records = conversion.tags.write(symbols, conversion.boundaries, !more);
    return more ? More : Done;
}

} // namespace tts
