#include "speech/compilers/wordlist.h"

#include "speech/compilers/misleadingnouns.h"
#include "speech/compilers/tables.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <filesystem>
#include <map>
#include <set>
#include <tuple>

namespace speech {
namespace {

constexpr size_t kKanaBytes = 3; // in UTF-8
constexpr int kMaxCharacters = 100;
constexpr int kUsualCost = 6600; // what costs more is seldom written

std::string joined(const std::string& parts) {
    std::string text;
    for (const std::string& part : split(parts, ':'))
        text += part;
    return text;
}

/// The kana as they are spoken: without the marks of silent vowels, and with every long vowel
/// written as one, which the free dictionary forgets here and there.
std::string spokenKana(const std::string& pronunciation) {
    constexpr std::pair<std::string_view, std::string_view> kChanges[] = {
        {"’", ""}, {"ョウ", "ョー"}, {"ュウ", "ュー"}};
    std::string kana = joined(pronunciation);
    for (const auto& [from, to] : kChanges)
        for (size_t at; (at = kana.find(from)) != std::string::npos;)
            kana.replace(at, from.size(), to);
    return kana;
}

int countMoras(std::string_view kana) {
    int moras = 0;
    for (size_t at = 0; at + kKanaBytes <= kana.size(); at += kKanaBytes)
        moras += std::string_view("ァィゥェォャュョヮぁぃぅぇぉゃゅょゎ")
                     .find(kana.substr(at, kKanaBytes)) == std::string_view::npos;
    return moras;
}

/// "1/3:0/2" as "1/3+0/2", and the empty text for a word without an accent.
std::string accentOf(std::string accent) {
    std::ranges::replace(accent, ':', '+');
    return accent.find_first_of("0123456789") == std::string::npos ? "" : accent;
}

/// "C3" is 3; anything else says nothing about words before it.
int joiningOf(const std::string& joining) {
    return joining.size() == 2 && joining[0] == 'C' ? joining[1] - '0' : -1;
}

/// The ending of the basic form for each group of endings: "く" for カ行五段.
using BasicEndings = std::map<std::string, std::string>;

/// Cuts the ending of the basic form; false for a word that has another one. The accent of a verb
/// or adjective falls at the latest on the last mora of its stem: one behind it means a flat word.
bool toStem(Word& word, const std::string& ending) {
    if (ending.empty() || !word.surface.ends_with(ending))
        return false;
    std::string* texts[] = {&word.surface, &word.reading, &word.spoken};
    for (std::string* text : texts) {
        if (text->size() <= ending.size())
            return false;
        text->resize(text->size() - ending.size());
    }
    const int moras = countMoras(word.spoken);
    int nucleus = 0;
    std::from_chars(word.accent.data(), word.accent.data() + word.accent.size(), nucleus);
    word.accent = std::to_string(nucleus > moras ? 0 : nucleus) + '/' + std::to_string(moras);
    return true;
}

/// Words that the free dictionary gives wrongly or needlessly: surface, reading and, where others
/// are right, part of speech.
class Exclusions {
public:
    Exclusions(const std::string& path, const Grammar& grammar) {
        if (!std::filesystem::exists(path))
            return;
        for (const TableRow& row : readTable(path, 2)) {
            const int code = row.fields.size() > 2 ? grammar.code(row.fields[2]) : kAny;
            if (code == -1)
                row.refuse("no part of speech " + row.fields[2]);
            rows_.emplace(row.fields[0], row.fields[1], code);
        }
    }

    bool contain(const Word& word) const {
        return rows_.contains({word.surface, word.reading, kAny}) ||
               rows_.contains({word.surface, word.reading, word.pos});
    }

private:
    static constexpr int kAny = -2;
    std::set<std::tuple<std::string, std::string, int>> rows_;
};

constexpr uint8_t kFirstKanjiByte = 0xE4; // in UTF-8, where kana begin with 0xE3

/// 話す read ばなす, the second half of verbs such as 立ち話す. The dictionary has those verbs
/// whole; only 出す (だす) joins any verb.
bool isVoicedHalf(const Word& word, const PartOfSpeech& part) {
    constexpr std::string_view kVoiced = "ガギグゲゴザジズゼゾダヂヅデドバビブベボ";
    return part.name.starts_with("補助用言:") && uint8_t(word.surface[0]) >= kFirstKanjiByte &&
           !word.surface.starts_with("出") && !word.surface.starts_with("御") &&
           kVoiced.find(word.reading.substr(0, kKanaBytes)) != std::string_view::npos;
}

/// る人 for 流人, たい話 for 対話: a noun with its first kanji spelled out takes the end of the
/// word before it. Only the few that people do write, such as さ来週, come with a cost of their
/// own.
bool isSpelledOut(const Word& word, const PartOfSpeech& part) {
    constexpr std::string_view kWordEnds =
        "いうくぐすつぬぶむるただてでにをはがのともへなれりしさけんらか";
    std::string_view surface = word.surface;
    if (!part.name.starts_with("名詞:") || word.cost < kUsualCost)
        return false;
    if (surface.starts_with("たい"))
        surface.remove_prefix(kKanaBytes);
    return surface.size() > kKanaBytes && uint8_t(surface[kKanaBytes]) >= kFirstKanjiByte &&
           kWordEnds.find(surface.substr(0, kKanaBytes)) != std::string_view::npos;
}

/// 乱る for 乱れる: without its kana the stem is a bare kanji, which cuts 乱高下 in two. Only a few
/// such verbs have a stem of one mora.
bool lacksItsKana(const Word& stem, const PartOfSpeech& part) {
    constexpr std::string_view kWholeStems = "見出寝着似得居煮来経干射鋳診観看視";
    const std::string_view last =
        std::string_view(stem.surface)
            .substr(stem.surface.size() - std::min(stem.surface.size(), kKanaBytes));
    return part.name.starts_with("動詞:一段語幹:") && uint8_t(last[0]) >= kFirstKanjiByte &&
           kWholeStems.find(last) == std::string_view::npos;
}

bool isOneOf(std::string_view text, std::initializer_list<std::string_view> list) {
    return std::ranges::find(list, text) != list.end();
}

/// Whether `head` and a particle behind it are far more likely than a noun that is spelled so.
bool isWordBeforeParticle(std::string_view head, std::string_view particle, int costOfNoun) {
    const std::string_view last = head.substr(head.size() - kKanaBytes);
    if (uint8_t(last[0]) >= kFirstKanjiByte) // but 冷や and 早死に are written so
        return !isOneOf(std::string(last).append(particle),
                        {"冷や", "坊や", "爺や", "婆や", "姉や", "死に", "茹で", "撫で", "詣で"});
    if (isOneOf(head, {"さん",   "ちゃん", "くん", "さま", "たち", "こと", "もの", "とき",
                       "ところ", "ひと",   "うち", "あと", "いま", "きみ", "ぼく", "これ",
                       "それ",   "ここ",   "そこ", "どこ", "なか", "ほう", "かた", "きょう",
                       "いえ",   "そと",   "よる", "あさ", "ひる", "とり"}))
        return true;
    if (costOfNoun < kUsualCost)
        return false;
    if (head.size() == kKanaBytes) // not は and へ: without their nouns, へや would be "e ya"
        return isOneOf(head, {"が", "を", "に", "の", "と", "も", "で"});
    // Few nouns that end in these are written in kana.
    return isOneOf(particle, {"が", "を", "は", "へ"}) &&
           !isOneOf(std::string(head).append(particle), {"まんが", "えいが", "さすが", "しょうが",
                                                         "みょうが", "れんが", "いろは", "あげは"});
}

/// さんが, 人が (じんが), により: a noun that looks like a word with its particle turns the next
/// word into a suffix, 家 into か. It cannot be made dear enough, as costs have a ceiling.
bool swallowsParticle(const Word& word, const PartOfSpeech& part) {
    constexpr std::string_view kParticles[] = {"が", "を", "に", "は", "の",   "と",
                                               "も", "へ", "で", "や", "より", "から"};
    const std::string_view surface = word.surface;
    const bool name = part.name.starts_with("名詞:一般名詞:固有名詞:");
    if (!name && !part.name.starts_with("名詞:一般名詞:普通名詞:") &&
        !part.name.starts_with("名詞:サ変化名詞:普通名詞:"))
        return false;
    return std::ranges::any_of(kParticles, [&](std::string_view particle) {
        return surface.ends_with(particle) && surface.size() >= particle.size() + kKanaBytes &&
               isWordBeforeParticle(surface.substr(0, surface.size() - particle.size()), particle,
                                    name ? 0 : word.cost);
    });
}

/// 流出す for 流れ出す: such a verb would take 流出した from the noun and する.
void dropVerbsSpelledAsNouns(const Grammar& grammar, std::vector<Word>& words) {
    const int noun = grammar.code("名詞:サ変化名詞:普通名詞");
    const int verb = grammar.code("動詞:五段語幹:一般動詞:::サ行五段");
    std::map<std::string, std::string> readings; // of the nouns
    for (const Word& word : words)
        if (word.pos == noun && word.surface.size() > kKanaBytes &&
            uint8_t(word.surface[word.surface.size() - kKanaBytes]) >= kFirstKanjiByte)
            readings.emplace(word.surface, word.reading);
    std::erase_if(words, [&](const Word& word) {
        const auto same = word.pos == verb ? readings.find(word.surface) : readings.end();
        return same != readings.end() && !same->second.starts_with(word.reading);
    });
}

/// あちい for 暑い, ざちい for 雑い: the free dictionary has what people mumble as an adjective of
/// its own, whose stem would tie with the usual one.
void dropMumbledAdjectives(const Grammar& grammar, std::vector<Word>& words) {
    const int usual = grammar.code("形容詞:形容詞語幹::一般::ク活用");
    const int mumbled = grammar.code("形容詞:形容詞語幹::一般::ク活用:シイ");
    std::set<std::string> spellings;
    for (const Word& word : words)
        if (word.pos == usual)
            spellings.insert(word.surface);
    std::erase_if(words, [&](const Word& word) {
        return word.pos == mumbled && spellings.contains(word.surface);
    });
}

/// Nouns without kana at their end stay: 着 and 得 only look like stems of 着る and 得る.
bool looksLikeVerb(const Word& word, const PartOfSpeech& part, const MisleadingNouns& misleading) {
    const bool noun = part.name.starts_with("名詞:") || part.name.starts_with("形容動詞:");
    return noun && word.surface.size() > kKanaBytes &&
           uint8_t(word.surface[word.surface.size() - kKanaBytes]) < kFirstKanjiByte &&
           misleading.contain(word.surface, word.reading);
}

void addFreeWords(const FreeLexicon& lexicon, const Grammar& grammar, const Exclusions& excluded,
                  const BasicEndings& endings, std::vector<Word>& words) {
    const MisleadingNouns misleading(lexicon);
    lexicon.forEachWord([&](const FreeWord& free) {
        if (free.fields.size() <= FreeWord::kJoining)
            return;
        const int code = grammar.codeOf(free);
        if (code < 0)
            return;
        Word word{std::string(free.surface),
                  joined(free.fields[FreeWord::kReading]),
                  spokenKana(free.fields[FreeWord::kPronunciation]),
                  accentOf(free.fields[FreeWord::kAccent]),
                  code,
                  free.cost,
                  joiningOf(free.fields[FreeWord::kJoining])};
        const PartOfSpeech& part = grammar.parts()[size_t(code)];
        const bool inflected = part.ending == PartOfSpeech::Ending::Needed ||
                               part.ending == PartOfSpeech::Ending::Possible;
        if (excluded.contain(word) || isSpelledOut(word, part) || isVoicedHalf(word, part) ||
            swallowsParticle(word, part) || looksLikeVerb(word, part, misleading))
            return;
        if (inflected) {
            const auto ending = endings.find(part.group);
            if (ending == endings.end() || !toStem(word, ending->second) ||
                lacksItsKana(word, part))
                return;
        }
        words.push_back(std::move(word));
    });
}

BasicEndings addEndings(const std::string& path, const Grammar& grammar, std::vector<Word>& words) {
    BasicEndings basic;
    for (const TableRow& row : readTable(path, 2)) {
        const int code = grammar.code(row.fields[1]);
        if (code < 0)
            row.refuse("no part of speech " + row.fields[1]);
        const std::string& kana = row.fields[0];
        words.push_back({kana, kana, "", "0/" + std::to_string(countMoras(kana)), code, 0, -1});
        const PartOfSpeech& part = grammar.parts()[size_t(code)];
        if (part.name.find(":終止:") != std::string::npos) // the modern one comes first
            basic.emplace(part.group, kana);
    }
    return basic;
}

void addOwnWords(const std::string& path, const Grammar& grammar, std::vector<Word>& words) {
    for (const TableRow& row : readTable(path, 5)) {
        const auto& f = row.fields;
        const int code = grammar.code(f[2]);
        if (code < 0)
            row.refuse("no part of speech " + f[2]);
        int cost = 0;
        if (std::from_chars(f[3].data(), f[3].data() + f[3].size(), cost).ptr !=
            f[3].data() + f[3].size())
            row.refuse("the cost is a number");
        words.push_back({f[0], f[1], f.size() > 5 ? f[5] : "", f[4], code, cost, -1});
    }
}

/// Names are also written with the older forms of 高 and 崎.
void addOldSpellings(const Grammar& grammar, std::vector<Word>& words) {
    constexpr std::pair<std::string_view, std::string_view> kOldForms[] = {{"高", "髙"},
                                                                           {"崎", "﨑"}};
    const size_t count = words.size();
    for (size_t i = 0; i < count; ++i) {
        if (!grammar.parts()[size_t(words[i].pos)].name.starts_with("名詞:一般名詞:固有名詞:名:"))
            continue;
        for (const auto& [common, old] : kOldForms)
            if (const size_t at = words[i].surface.find(common); at != std::string::npos) {
                Word spelling = words[i];
                spelling.surface.replace(at, common.size(), old);
                words.push_back(std::move(spelling));
            }
    }
}

/// Notes for each word by how much it beats all other readings of its spelling. `words` are sorted.
void findLeads(std::vector<Word>& words) {
    for (auto first = words.begin(); first != words.end();) {
        const auto end = std::find_if(first, words.end(),
                                      [&](const Word& w) { return w.surface != first->surface; });
        for (auto word = first; word != end; ++word) {
            int rival = INT_MAX;
            for (auto other = first; other != end; ++other)
                if (other->reading != word->reading)
                    rival = std::min(rival, other->cost);
            word->lead = rival == INT_MAX ? 0 : std::max(rival - word->cost, 0);
        }
        first = end;
    }
}

} // namespace

std::vector<Word> collectWords(const std::string& folder, const FreeLexicon& lexicon,
                               const Grammar& grammar) {
    std::vector<Word> words;
    const BasicEndings endings = addEndings(folder + "/endings.txt", grammar, words);
    addFreeWords(lexicon, grammar, Exclusions(folder + "/excluded-words.txt", grammar), endings,
                 words);
    dropVerbsSpelledAsNouns(grammar, words);
    dropMumbledAdjectives(grammar, words);
    addOwnWords(folder + "/words.txt", grammar, words);
    if (const std::string more = folder + "/accent/words.txt"; std::filesystem::exists(more))
        addOwnWords(more, grammar, words);
    addOldSpellings(grammar, words);

    std::erase_if(words, [](const Word& word) {
        const int characters = countCharacters(word.surface);
        return characters == 0 || characters > kMaxCharacters;
    });
    for (Word& word : words)
        word.cost += kCostOfCharacter * countCharacters(word.surface);

    const auto identity = [](const Word& word) {
        return std::tie(word.surface, word.pos, word.reading, word.spoken);
    };
    std::ranges::sort(words, [&](const Word& a, const Word& b) {
        return std::pair(identity(a), a.cost) < std::pair(identity(b), b.cost);
    });
    const auto repeated = std::ranges::unique(
        words, [&](const Word& a, const Word& b) { return identity(a) == identity(b); });
    words.erase(repeated.begin(), repeated.end());
    findLeads(words);
    return words;
}

} // namespace speech
