#include "speech/kjx/candidates.h"

#include "speech/kjx/morphcell.h"
#include "speech/kjx/text.h"

#include <algorithm>

namespace kjx {

namespace {

constexpr uint16_t code(const char (&character)[3]) {
    return uint16_t(uint8_t(character[0]) << 8 | uint8_t(character[1]));
}

constexpr uint16_t kLongMark = code("ー"), kWave = code("～");
constexpr std::string_view kSmallHiragana = "ぁぃぅぇぉんゃゅょー～っ";
constexpr std::string_view kSmallKatakana = "ァィゥェォャュョンー～ッ";
constexpr std::string_view kNumeralStart =
    "０１２３４５６７８９＋－千百十一二三四五六七八九〇零壱弐参伍拾阡陌";
constexpr std::string_view kNumeralBody =
    "０１２３４５６７８９．，兆億万千百十一二三四五六七八九〇零壱弐参伍拾阡陌";
constexpr std::string_view kNotNumeralEnd = "＋－．，";
constexpr std::string_view kLatinJoiners = "－’‐";
constexpr std::string_view kBoxes = "─│┌┐┘└├┬┤┴┼━┃┏┓┛┗┣┳┫┻╋┠┯┨┷┿┝┰┥┸╂";
constexpr std::string_view kRepeatable = "－＝＊＋＃";
constexpr std::string_view kSingle = "！＃＄％＆’｜＾￥‘＠；＊，．＜＞？＿／＋－";

bool isHiragana(uint16_t c) {
    return (c >= code("ぁ") && c <= code("ん")) || c == kLongMark || c == kWave ||
           c == code("ゝ") || c == code("ゞ");
}
bool isKatakana(uint16_t c) {
    return (c >= code("ァ") && c <= code("ヶ")) || c == kLongMark || c == kWave ||
           c == code("ヽ") || c == code("ヾ");
}
bool isKanji(uint16_t c) {
    return c >= 0x88A0 && c <= 0xEAA4;
}
bool isLatin(uint16_t c) {
    return c >= code("Ａ") && c <= code("ｚ");
}
bool isRomanNumeral(uint16_t c) {
    return (c >= 0x8754 && c <= 0x875D) || (c >= 0xFA40 && c <= 0xFA53);
}
bool isBox(uint16_t c) {
    return c >= 0x849F && c <= 0x84BE && contains(kBoxes, c);
}

class ClassCandidates {
public:
    ClassCandidates(KJX_CONTEXT& ctx, KJX_TARGET& target)
        : ctx_(ctx), target_(target), n_(target.length()) {}

    bool addRuns() {
        for (int p = 0; p < n_;) {
            const Run run = runAt(p);
            if (run.length) {
                auto* morph = addClassMorph(ctx_, target_, p, run.length, *run.characters);
                if (!morph)
                    return false;
                morph->notRegistered = run.characters == &ctx_.settings.numerals;
            }
            p += std::max(run.length, 1);
        }
        return true;
    }

    // A hiragana or kanji that no word covers is a word of its own.
    bool addSingles() {
        int covered = -1;
        for (int p = 0; p < n_; ++p) {
            for (uint16_t cell = target_.positions[size_t(p)].morphs; cell != kNone;) {
                const auto& morph = ctx_.cells.at<KJX_MC_ENTRY>(cell);
                covered = std::max(covered, p + morph.length);
                cell = morph.next;
            }
            if (covered > p)
                continue;
            const uint16_t c = at(p);
            const ClassSetting* characters = isHiragana(c) && !contains(kSmallHiragana, c)
                                                 ? &ctx_.settings.hiragana
                                             : isKanji(c) ? &ctx_.settings.kanji
                                                          : nullptr;
            if (characters && !addClassMorph(ctx_, target_, p, 1, *characters))
                return false;
        }
        return true;
    }

    // Two kanji that are known only one by one may be a word together.
    bool addKanjiPairs() {
        struct Span {
            int shortest, longest; // of the words that begin here; that cover this character
            bool alone;            // a made-up word of one character begins here
        };
        std::vector<Span> spans(size_t(n_), Span{n_, 0, false});
        bool any = false;
        for (int p = 0; p < n_; ++p)
            for (uint16_t cell = target_.positions[size_t(p)].morphs; cell != kNone;) {
                const auto& morph = ctx_.cells.at<KJX_MC_ENTRY>(cell);
                Span& span = spans[size_t(p)];
                span.shortest = std::min<int>(span.shortest, morph.length);
                span.alone |= morph.dictionary == kNoDictionary && morph.length == 1;
                any |= span.alone;
                for (int i = p; i < p + morph.length; ++i)
                    spans[size_t(i)].longest =
                        std::max<int>(spans[size_t(i)].longest, morph.length);
                cell = morph.next;
            }
        if (!any)
            return true;
        const auto knownAlone = [&](int p) {
            return isKanji(at(p)) && spans[size_t(p)].shortest == 1 &&
                   spans[size_t(p)].longest == 1;
        };
        for (int p = 0; p < n_; ++p) {
            if (!spans[size_t(p)].alone || !isKanji(at(p)))
                continue;
            if (p > 0 && knownAlone(p - 1) &&
                !addClassMorph(ctx_, target_, p - 1, 2, ctx_.settings.others))
                return false;
            if (p + 1 < n_ && knownAlone(p + 1) &&
                !addClassMorph(ctx_, target_, p, 2, ctx_.settings.others))
                return false;
        }
        return true;
    }

private:
    struct Run {
        int length = 0;
        const ClassSetting* characters = nullptr;
    };

    uint16_t at(int p) const { return codeAt(target_.text, size_t(p) * 2); }

    template <class Predicate>
    int runLength(int from, Predicate belongs) const {
        int end = from;
        while (end < n_ && belongs(at(end)))
            ++end;
        return end - from;
    }

    // The order decides: the first kind of run that begins here is taken.
    Run runAt(int p) const {
        const uint16_t c = at(p);
        const Settings& s = ctx_.settings;
        if (contains(kSingle, c))
            return {1, &s.symbols};
        if (isKanji(c) && p + 1 < n_ && at(p + 1) == code("々"))
            return {2, &s.symbols};
        if (isHiragana(c)) {
            if (contains(kSmallHiragana, c))
                return {};
            const int run = runLength(p, isHiragana);
            for (int i = p + 1; i < p + run; ++i)
                if (at(i) == code("ゞ"))
                    return {i + 1 - p, &s.symbols};
            return {};
        }
        if (contains(kNumeralStart, c)) {
            int run = 1 + runLength(p + 1, [](uint16_t d) { return contains(kNumeralBody, d); });
            if (contains(kNotNumeralEnd, at(p + run - 1)))
                --run;
            return {run, &s.numerals};
        }
        if (isRomanNumeral(c))
            return {runLength(p, isRomanNumeral), &s.numerals};
        if (isLatin(c)) {
            int run =
                runLength(p, [](uint16_t d) { return isLatin(d) || contains(kLatinJoiners, d); });
            if (contains(kLatinJoiners, at(p + run - 1)))
                --run;
            return {run, &s.latin};
        }
        if (isKatakana(c) && !contains(kSmallKatakana, c))
            return {runLength(p, isKatakana), &s.katakana};
        if (isBox(c)) {
            const int run = runLength(p, isBox);
            return run >= 2 ? Run{run, &s.symbols} : Run{};
        }
        if (contains(kRepeatable, c)) {
            const int run = runLength(p, [&](uint16_t d) { return d == c; });
            return run >= 2 ? Run{run, &s.symbols} : Run{};
        }
        if (c == kBlank)
            return {runLength(p, [](uint16_t d) { return d == kBlank; }), &s.blanks};
        return {};
    }

    KJX_CONTEXT& ctx_;
    KJX_TARGET& target_;
    const int n_;
};

bool addDictionaryWords(KJX_CONTEXT& ctx, KJX_TARGET& target) {
    std::vector<WordMatch> found;
    const auto* expansions = ctx.dics.get<ExpansionTable>();
    const auto& words = ctx.dics.words();
    for (size_t d = 0; d < words.size(); ++d)
        for (int p = 0; p < target.length(); ++p) {
            found.clear();
            words[d]->lookUp(target.text, size_t(p) * 2, found);
            const auto add = [&](const WordMatch& word, uint16_t posCode) {
                auto* morph = addMorph(ctx, target, p, word.length, posCode);
                if (!morph)
                    return false;
                morph->entry = word.entry;
                morph->cost = word.cost;
                morph->dictionary = uint8_t(d);
                morph->joinable = word.joinable;
                morph->counts = word.counts;
                return true;
            };
            for (const WordMatch& word : found) {
                if (!add(word, word.posCode))
                    return false;
                if (expansions && words[d]->type == DicType::Words)
                    for (const uint16_t posCode : expansions->codesFor(word.posCode))
                        if (!add(word, posCode))
                            return false;
            }
        }
    return true;
}

} // namespace

bool addCandidates(KJX_CONTEXT& ctx, KJX_TARGET& target) {
    if (!addDictionaryWords(ctx, target))
        return false;
    ClassCandidates classes(ctx, target);
    if (!classes.addRuns() || !classes.addSingles())
        return false;
    return classes.addKanjiPairs();
}

bool addUnresolved(KJX_CONTEXT& ctx, KJX_TARGET& target) {
    for (const Stretch& stretch : target.unresolved)
        if (!addClassMorph(ctx, target, stretch.start, stretch.length, ctx.settings.others))
            return false;
    return true;
}

} // namespace kjx
