#include "speech/kjx/target.h"

#include "speech/dict/kanacodes.h"
#include "speech/kjx/context.h"
#include "speech/kjx/morphcell.h"
#include "speech/kjx/text.h"

#include <algorithm>
#include <map>

KJX_TARGET::~KJX_TARGET() = default;

void KJX_TARGET::clearResult() {
    candidates.clear();
    sequences.clear();
    morphs.clear();
    end = kjx::kNone;
    candidate = phrase = sequence = morph = -1;
    for (kjx::Position& position : positions) {
        position.morphs = position.lastMorph = position.phrases = position.states = kjx::kNone;
        if (const kjx::Annotation* note = position.find(kjx::Annotation::Nested))
            note->target->clearResult();
    }
}

namespace kjx {

namespace {

class TargetBuilder {
public:
    TargetBuilder(KJX_CONTEXT& ctx, const AnalysisOptions& options)
        : ctx_(ctx),
          options_(options),
          sentence_(std::string_view(ctx.source).substr(ctx.sentenceStart, ctx.sentenceLength)) {
        // Every target ends with a terminator; nested ones take at least two bytes of brackets.
        ctx.texts.clear();
        ctx.texts.reserve(sentence_.size() * 4 + 16);
    }

    /// The text from byte `at` to its end or to the closing bracket; `at` then stands behind it.
    std::unique_ptr<KJX_TARGET> build(size_t& at, std::string_view closing) {
        auto target = std::make_unique<KJX_TARGET>();
        std::string text;
        const size_t from = at;
        target->positions.reserve(sentence_.size() - at + 1);
        target->positions.emplace_back();
        while (at < sentence_.size()) {
            if (isDropped(at)) {
                at += charSize(sentence_, at);
                continue;
            }
            Position& position = target->positions.back();
            if (position.sourceOffset < 0)
                position.sourceOffset = int(ctx_.sentenceStart + at);
            if (!closing.empty() && sentence_.compare(at, closing.size(), closing) == 0) {
                if (at == from)
                    return nullptr;
                break;
            }
            if (takeOption(at, position) || takeReading(at, position))
                continue;
            if (takeNested(at, position)) {
                append(text, kPlaceholder);
            } else {
                size_t used;
                append(text, fullWidth(sentence_, at, used));
                at += used;
            }
            target->positions.emplace_back();
        }
        target->positions.back().sourceOffset = int(ctx_.sentenceStart + at);
        at = std::min(at + (at < sentence_.size() ? closing.size() : 0), sentence_.size());

        const size_t begin = ctx_.texts.size();
        ctx_.texts += text;
        ctx_.texts.append(2, '\0');
        target->text = std::string_view(ctx_.texts).substr(begin, text.size());
        return target;
    }

private:
    bool isDropped(size_t at) const {
        const char c = sentence_[at];
        if (ctx_.mode.dropLineBreaks && (c == '\r' || c == '\n'))
            return true;
        return ctx_.mode.dropBlanks &&
               (c == ' ' || (charSize(sentence_, at) == 2 && codeAt(sentence_, at) == kBlank));
    }

    static void annotate(Position& position, Annotation annotation) {
        position.annotations.insert(position.annotations.begin(), std::move(annotation));
    }

    bool takeOption(size_t& at, Position& position) {
        const int mark = options_.optionTexts ? ctx_.settings.embedIn.matchAt(sentence_, at) : -1;
        if (mark < 0)
            return false;
        const std::string_view out = ctx_.settings.embedOut[mark];
        const size_t inner = at + ctx_.settings.embedIn[mark].size();
        const size_t end = findMark(sentence_, out, inner);
        if (end == std::string_view::npos)
            return false;
        const std::string_view text = sentence_.substr(at, end + out.size() - at);
        annotate(position, {Annotation::Option, std::string(text), nullptr});
        at += text.size();
        return true;
    }

    bool takeReading(size_t& at, Position& position) {
        const int mark =
            options_.readingSpecs ? ctx_.settings.readingIn.matchAt(sentence_, at) : -1;
        if (mark < 0)
            return false;
        const std::string_view out = ctx_.settings.readingOut[mark];
        const size_t inner = at + ctx_.settings.readingIn[mark].size();
        const size_t end = findMark(sentence_, out, inner);
        if (end == std::string_view::npos)
            return false;
        const std::string_view reading = sentence_.substr(inner, end - inner);
        for (size_t i = 0; i < reading.size(); i += 2)
            if (charSize(reading, i) != 2 || codeAt(reading, i) > 0x83FF)
                return false;
        annotate(position, {Annotation::Reading, std::string(reading), nullptr});
        position.sourceOffset = -1;
        at = end + out.size();
        return true;
    }

    bool takeNested(size_t& at, Position& position) {
        const int mark =
            options_.nestedBrackets ? ctx_.settings.bracketIn.matchAt(sentence_, at) : -1;
        if (mark < 0 || depth_ >= kMaxDepth)
            return false;
        const std::string_view opening = ctx_.settings.bracketIn[mark];
        const std::string_view closing = ctx_.settings.bracketOut[mark];
        size_t end = at + opening.size();
        ++depth_;
        auto nested = end < sentence_.size() ? build(end, closing) : nullptr;
        --depth_;
        if (!nested)
            return false;
        nested->opening = opening;
        nested->closing = closing;
        annotate(position, {Annotation::Nested, {}, std::move(nested)});
        at = end;
        return true;
    }

    static constexpr int kMaxDepth = 32;

    KJX_CONTEXT& ctx_;
    const AnalysisOptions& options_;
    const std::string_view sentence_;
    int depth_ = 0;
};

// Brackets have 薔薇（バラ） and ＮＨＫ（エヌエイチケー）, the dictionary has ばら and
// えぬえいちけい.
std::string inDictionaryKana(std::string_view reading) {
    constexpr std::string_view kEndInE = "えけせてねへめれげぜでべぺ";
    std::string kana;
    for (size_t at = 0; at + 1 < reading.size(); at += 2) {
        const std::string_view character = reading.substr(at, 2);
        if (character == "ー" && !kana.empty() && contains(kEndInE, codeAt(kana, kana.size() - 2)))
            kana += "い";
        else if (const uint8_t code = speech::kanaCode(codeAt(reading, at)))
            kana += speech::kanaText(code);
        else
            kana += character;
    }
    return kana;
}

// Keeps, of the words that end at a position, those whose readings add up to the given one.
class ReadingMatcher {
public:
    ReadingMatcher(KJX_CONTEXT& ctx, KJX_TARGET& target) : ctx_(ctx), target_(target) {}

    bool match(int end, std::string_view reading) {
        // Repeated kana can be cut in countless ways; each part is looked at once.
        const auto [known, isNew] = results_.try_emplace({end, reading.size()}, false);
        if (isNew)
            known->second = prune(end, reading);
        return known->second;
    }

    void startOver() { results_.clear(); }

private:
    bool prune(int end, std::string_view reading) {
        bool kept = false;
        for (int start = std::max(0, end - int(reading.size() / 2)); start < end; ++start) {
            Position& position = target_.positions[size_t(start)];
            uint16_t last = kNone;
            for (uint16_t cell = position.morphs; cell != kNone;) {
                const auto& morph = ctx_.cells.at<KJX_MC_ENTRY>(cell);
                const uint16_t next = morph.next;
                if (start + morph.length != end || fits(cell, start, reading)) {
                    kept |= start + morph.length == end;
                    last = cell;
                } else {
                    (last == kNone ? position.morphs : ctx_.cells.at<KJX_MC_ENTRY>(last).next) =
                        next;
                }
                cell = next;
            }
            position.lastMorph = last;
        }
        return kept;
    }

    bool fits(uint16_t cell, int start, std::string_view reading) {
        const MorphReader morph(ctx_, cell);
        std::string own = inDictionaryKana(morph.readingText());
        if (own.empty()) // an unknown word reads as it is written
            own = inDictionaryKana(morph.surfaceText());
        if (own.size() == reading.size())
            return own == reading;
        return own.size() < reading.size() && reading.ends_with(own) &&
               match(start, reading.substr(0, reading.size() - own.size()));
    }

    KJX_CONTEXT& ctx_;
    KJX_TARGET& target_;
    std::map<std::pair<int, size_t>, bool> results_; // by end and length of the reading
};

} // namespace

std::unique_ptr<KJX_TARGET> buildTarget(KJX_CONTEXT& ctx, const AnalysisOptions& options) {
    size_t at = 0;
    return TargetBuilder(ctx, options).build(at, {});
}

bool applyReadingSpecs(KJX_CONTEXT& ctx, KJX_TARGET& target) {
    const auto isReading = [](const Annotation& a) { return a.kind == Annotation::Reading; };
    ReadingMatcher matcher(ctx, target);
    for (int i = 0; i <= target.length(); ++i) {
        auto& notes = target.positions[size_t(i)].annotations;
        const auto note = std::find_if(notes.begin(), notes.end(), isReading);
        matcher.startOver();
        if (note == notes.end() || matcher.match(i, inDictionaryKana(note->text)))
            continue;
        // A word that goes on in kana has them in its reading: try it with the next character.
        const uint16_t next = i < target.length() ? codeAt(target.text, size_t(i) * 2) : 0;
        if (next < 0x8140 || next > 0x83FF)
            return ctx.fail(kKjxNoMatchingReading);
        Annotation moved = std::move(*note);
        notes.erase(note);
        append(moved.text, next);
        auto& after = target.positions[size_t(i) + 1].annotations;
        after.insert(after.begin(), std::move(moved));
    }
    return true;
}

} // namespace kjx
