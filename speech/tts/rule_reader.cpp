// The layout of arule.dic and frule.dic. Offsets count from the start of the file; its words are
// little-endian, those inside lists and rule code big-endian.

#include "speech/dict/masks.h"
#include "speech/tts/rule_header.h"
#include "speech/tts/rules.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace tts {
namespace {

constexpr size_t kPlainBytes = 1024;
constexpr char kVersion[] = "2.2";

constexpr size_t kFilterSize = 512;

// Which tests a word has, in the order in which they follow.
enum : uint8_t {
    kClassTest = 0x10,
    kFormTest = 0x08,
    kSurfaceTest = 0x80,
    kKanaTest = 0x40,
    kPartOfSpeechTest = 0x20,
    kPatternTest = 0x04,
    kMoraTest = 0x02,
    kAccentTest = 0x01
};
constexpr uint8_t kRestart = 0x80, kWordByWord = 0x40;
constexpr uint16_t kMoreFollow = 0x8000, kIsPattern = 0x4000;

struct Damaged : std::runtime_error {
    Damaged() : runtime_error("damaged rule file") {}
};

} // namespace

class RuleReader {
public:
    RuleReader(std::string image, RuleFile& file) : image_(std::move(image)), file_(file) {}

    void read();

private:
    uint8_t byte(size_t at) const {
        if (at >= image_.size())
            throw Damaged();
        return static_cast<uint8_t>(image_[at]);
    }
    uint32_t little(size_t at) const {
        return byte(at) | byte(at + 1) << 8 | byte(at + 2) << 16 | uint32_t(byte(at + 3)) << 24;
    }
    uint16_t big(size_t at) const { return uint16_t(byte(at) << 8 | byte(at + 1)); }
    uint16_t nextWord() {
        at_ += 2;
        return big(at_ - 2);
    }
    std::string nextText() {
        std::string text;
        while (const uint8_t c = byte(at_++))
            text += char(c);
        return text;
    }

    Rule readRule(uint32_t word);
    void readTest(WordTest& test, uint8_t mask);
    void readClasses(WordTest& test);
    void readNames(std::vector<std::string>& names, int first);
    void addList(ClassSet& classes, int number) const;
    static void addPattern(ClassSet& classes, std::vector<std::string>& patterns,
                           std::string pattern);
    void readGroups();
    void readFilter(RuleFile::Group& group, size_t at);
    void indexRules();
    void readPhraseIndex();

    std::string image_;
    RuleFile& file_;
    size_t at_ = 0;
};

void RuleReader::addPattern(ClassSet& classes, std::vector<std::string>& patterns,
                            std::string pattern) {
    for (int i = 0; i < kUnknownClass; ++i)
        if (matches(kClassNames[i], pattern))
            classes.set(i);
    patterns.push_back(std::move(pattern));
}

void RuleReader::addList(ClassSet& classes, int number) const {
    const size_t index = little(kListIndexAt) + size_t(number) * 2;
    for (size_t at = little(kListsAt) + (byte(index) | byte(index + 1) << 8); big(at) != 0xFFFF;
         at += 2)
        if (big(at) < kUnknownClass)
            classes.set(big(at));
}

void RuleReader::readClasses(WordTest& test) {
    test.testsClass = true;
    uint16_t item;
    do {
        item = nextWord();
        if (!(item & kIsPattern)) {
            const int number = item & 0x7FFF;
            if (number < kUnknownClass)
                test.classes.set(number);
        } else if ((item & 0xFF) == 'G')
            addList(test.classes, nextWord());
        else {
            --at_; // the second byte begins the pattern
            addPattern(test.classes, test.classPatterns, nextText());
        }
    } while (item & kMoreFollow);
}

/// Names of the shared table or patterns of their own.
void RuleReader::readNames(std::vector<std::string>& names, int first) {
    const bool forms = first == 0;
    uint16_t item;
    do {
        item = nextWord();
        const size_t number = item & 0x3FFF;
        if (item & kIsPattern) {
            at_ -= forms; // the pattern of a form begins in the second byte
            names.push_back(nextText());
        } else if (number < (forms ? kForms.size() : kPartOfSpeechNames.size()))
            names.push_back(forms ? kForms[number] : kPartOfSpeechNames[number]);
        else
            throw Damaged();
    } while (item & kMoreFollow);
}

void RuleReader::readTest(WordTest& test, uint8_t mask) {
    if (mask & kClassTest)
        readClasses(test);
    if (mask & kFormTest)
        readNames(test.forms, 0);
    if (mask & kSurfaceTest)
        test.surface = nextText();
    if (mask & kKanaTest)
        test.kana = nextText();
    if (mask & kPartOfSpeechTest)
        readNames(test.partsOfSpeech, kFirstPartOfSpeech);
    if (mask & kPatternTest) {
        uint16_t item;
        do {
            item = nextWord();
            test.atPatterns.push_back(item & 0x7FFF);
        } while (item & kMoreFollow);
    }
    if (mask & kMoraTest)
        test.moras = nextText();
    if (mask & kAccentTest)
        test.accentCondition = byte(at_++);
}

Rule RuleReader::readRule(uint32_t word) {
    const uint32_t width = word >> 30;
    at_ = little(kCodeAt) + (word & 0x3FFFFFFF);
    uint8_t masks[4] = {}; // the word after next has none and only has to be there
    for (uint32_t i = 0; i < std::min(width + 1, 3u); ++i)
        masks[i] = byte(at_++);
    const uint8_t flags = byte(at_++);
    Rule rule;
    rule.wordByWord = flags & kWordByWord;
    rule.restart = (flags & kRestart) && !rule.wordByWord;
    rule.tests.resize(width + 1);
    for (uint32_t i = 0; i <= width; ++i)
        readTest(rule.tests[i], masks[i]);
    rule.assignedClass = nextWord();
    rule.action = nextWord();
    if (rule.assignedClass >= int(kAssignableClasses.size()) || rule.action >= int(kActions.size()))
        throw Damaged();
    return rule;
}

void RuleReader::readFilter(RuleFile::Group& group, size_t at) {
    byte(at + kFilterSize - 1); // the row is whole
    for (at_ = at; big(at_) != 0xFFFF;) {
        if (byte(at_) != '@') {
            const uint16_t number = nextWord();
            if (number < kUnknownClass)
                group.classes.set(number);
        } else if (byte(at_ + 1) == 'G') {
            at_ += 2;
            addList(group.classes, nextWord());
            ++at_; // its terminator
        } else {
            ++at_;
            addPattern(group.classes, group.classPatterns, nextText());
        }
    }
}

void RuleReader::readGroups() {
    const size_t filters = little(kFiltersAt);
    for (int g = 0; g < kRuleGroups; ++g) {
        const uint32_t first = little(kGroupsAt + 4 * g);
        if (first >= file_.rules_.size())
            break;
        if (!file_.groups_.empty()) {
            if (int(first) < file_.groups_.back().begin)
                throw Damaged();
            file_.groups_.back().end = int(first);
        }
        auto& group = file_.groups_.emplace_back();
        group.begin = int(first);
        group.end = int(file_.rules_.size());
        readFilter(group, filters + size_t(g + 1) * kFilterSize);
    }
}

void RuleReader::indexRules() {
    for (auto& group : file_.groups_) {
        group.rulesFor.resize(kUnknownClass + 1);
        for (int r = group.begin; r < group.end; ++r) {
            const WordTest& own = file_.rules_[r].own();
            for (int c = 0; c < kUnknownClass; ++c)
                if (!own.testsClass || own.classes[c])
                    group.rulesFor[c].push_back(r);
            if (!own.testsClass || !own.classPatterns.empty())
                group.rulesFor[kUnknownClass].push_back(r);
        }
    }
}

void RuleReader::readPhraseIndex() {
    file_.highestLevel_ = std::min(int(byte(kHighestLevelAt)), kPhraseLevels - 1);
    size_t at = little(kPhraseIndexAt);
    file_.phraseIndex_.resize(kClassNames.size());
    for (auto& row : file_.phraseIndex_)
        for (int& entry : row) {
            entry = int32_t(little(at));
            at += 4;
        }
}

void RuleReader::read() {
    const size_t rules = little(kRulesAt), code = little(kCodeAt);
    if (rules < kPlainBytes || code < rules || code > image_.size())
        throw Damaged();
    for (size_t at = rules; at + 4 <= code; at += 4)
        file_.rules_.push_back(readRule(little(at)));
    if (little(kFiltersAt)) {
        readGroups();
        indexRules();
    }
    if (little(kPhraseIndexAt))
        readPhraseIndex();
}

int RuleFile::ReadRuleFile(const std::string& path) {
    *this = {};
    std::ifstream file(path, std::ios::binary);
    if (!file)
        return -1;
    std::string image{std::istreambuf_iterator<char>(file), {}};
    if (file.bad())
        return -3;
    for (size_t i = kPlainBytes; i < image.size(); ++i)
        image[i] = char(image[i] ^ speech::kRuleMask);
    if (image.compare(std::min(kVersionAt, image.size()), sizeof kVersion, kVersion,
                      sizeof kVersion) != 0)
        return -4;
    try {
        RuleReader(std::move(image), *this).read();
    } catch (const Damaged&) {
        *this = {};
        return -3;
    }
    return 0;
}

} // namespace tts
