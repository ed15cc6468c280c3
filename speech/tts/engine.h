#pragma once
// The one engine of the process: its dictionaries and the conversions in progress.

#include "speech/tts/sentence.h"
#include "speech/tts/symbols.h"
#include "speech/tts/tags.h"
#include "speech/tts/templates.h"

#include <array>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

namespace tts {

/// A text that is converted sentence by sentence.
struct TTS_CONTEXT_ROW {
    TagWriter tags{{}};
    std::vector<ReadingOverride> overrides;
    std::vector<int> boundaries;
};

/// Tells the analyser how to cut and analyse.
void setAnalysisMode();

enum class Templates { Use, Skip };

class Engine {
public:
    static Engine& instance();

    /// Held by every exported function.
    std::recursive_mutex mutex;

    int loadRules(const std::string& arule, const std::string& frule);
    void freeRules();
    bool loadTemplates(const std::string& path) { return templates_.load(path); }
    void freeTemplates() { templates_.clear(); }

    /// Another context; what was known about its parts of speech goes with the old one.
    void setContext(KJX_CONTEXT* context);
    void setDictionaryPath(const std::string& path);
    void setEmotion(int number, int strength) { emotion_ = number, strength_ = strength; }

    enum Step { Done = 0, More = 1, Cut = 2 };

    /// One step of a text. `slot` is 0 for a new conversion. After `Cut`, `consumed` bytes of the
    /// text are done and the rest is a text of its own. Failures are negative.
    int step(int& slot, int flags, std::string_view text, Templates use,
             std::vector<SymbolRecord>& records, size_t& consumed);

    /// The symbols of one sentence, cut at its split marks, without the tags of its text.
    std::vector<SymbolRecord> cutSymbols(std::string_view symbols) const;

private:
    struct NextMarkup {
        size_t at = 0;       // where the text has to be cut; its length when there is no markup
        size_t end = 0;      // of the markup, when it begins the text
        std::string symbols; // of that markup
        bool malformed = false;
    };
    NextMarkup findMarkup(std::string_view text, Templates use) const;

    int begin(TTS_CONTEXT_ROW& conversion, int flags, std::string_view text);
    bool txt2symb(TTS_CONTEXT_ROW& conversion, std::string& symbols);
    int convertUpToCut(int flags, std::string_view text, std::vector<SymbolRecord>& records);

    RuleFile wordRules_, phraseRules_;
    ProsodyTemplates templates_;
    Suffixes suffixes_;
    std::optional<SentenceReader> reader_;
    WordChain words_;
    std::vector<int> lastBoundaries_;
    int emotion_ = 0, strength_ = 8;

    std::array<TTS_CONTEXT_ROW, 256> conversions_; // number 0 is never used
    int newest_ = 0;
};

} // namespace tts
