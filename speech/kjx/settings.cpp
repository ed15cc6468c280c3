#include "speech/kjx/settings.h"

#include "speech/dict/masks.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>

namespace kjx {

namespace {

constexpr size_t kMaxLine = 511;
constexpr size_t kMaxMark = 31;
constexpr size_t kMaxMarkList = 512;

class Values {
public:
    explicit Values(std::string_view file) {
        while (!file.empty()) {
            const std::string_view line = file.substr(0, file.find('\n'));
            file.remove_prefix(std::min(line.size() + 1, file.size()));
            std::string_view rest = line.substr(0, std::min(line.find('\r'), kMaxLine));
            const std::string key(token(rest)), value(token(rest));
            if (!value.empty())
                values_.try_emplace(key, value); // the first line of a key counts
        }
    }

    std::string text(const char* key, const char* standard) const {
        const auto at = values_.find(key);
        return at == values_.end() ? standard : at->second;
    }
    int number(const char* key, int standard) const {
        const auto at = values_.find(key);
        return at == values_.end() ? standard : std::atoi(at->second.c_str());
    }
    MarkList marks(const char* key, const char* standard, size_t maxBytes) const {
        const std::string value = text(key, standard);
        std::string kept(std::min(value.size(), maxBytes) + 1, '\0');
        copyText(kept.data(), int(kept.size() - 1), value);
        return MarkList(kept.c_str());
    }
    ClassSetting characters(const char* posKey, const char* pos, const char* costKey,
                            int cost) const {
        return {{text(posKey, pos)}, uint16_t(number(costKey, cost))};
    }

private:
    static std::string_view token(std::string_view& rest) {
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t"), rest.size()));
        const std::string_view token = rest.substr(0, rest.find_first_of(" \t"));
        rest.remove_prefix(token.size());
        return token;
    }

    std::map<std::string, std::string, std::less<>> values_;
};

} // namespace

std::optional<Settings> Settings::read(const char* path) {
    std::error_code error;
    if (!path || !std::filesystem::is_regular_file(path, error))
        return std::nullopt;
    std::ifstream in(path, std::ios::binary);
    std::string file((std::istreambuf_iterator<char>(in)), {});
    if (!in)
        return std::nullopt;
    speech::applyMask(file.data(), file.size(), speech::kAnalyserMask);
    const Values v(file);

    constexpr const char* kNoun = "名詞:一般名詞:普通名詞";
    constexpr const char* kVerbalNoun = "名詞:サ変形動化名詞:普通名詞";
    Settings s;
    s.cellBytes = v.number("セル管理.最大データサイズ", 820000);
    s.cellCount = v.number("セル管理.エントリ最大数", 30000);
    s.embedIn = v.marks("解析対象文.埋め込み記号IN", "[", kMaxMark);
    s.embedOut = v.marks("解析対象文.埋め込み記号OUT", "]", kMaxMark);
    s.readingIn = v.marks("解析対象文.読み説明記号IN", "（", kMaxMark);
    s.readingOut = v.marks("解析対象文.読み説明記号OUT", "）", kMaxMark);
    s.bracketIn = v.marks("解析対象文.括弧開始", "“,《,「,『,【,〝", kMaxMarkList);
    s.bracketOut = v.marks("解析対象文.括弧終了", "”,》,」,』,】,〟", kMaxMarkList);

    s.numerals = v.characters("形態素候補生成.数字列品詞情報", "名詞:一般名詞:数詞",
                              "形態素候補生成.数字列相対コスト", 110);
    s.latin = v.characters("形態素候補生成.英字列品詞情報", kVerbalNoun,
                           "形態素候補生成.英字列相対コスト", 110);
    s.katakana = v.characters("形態素候補生成.カタカナ列品詞情報", kVerbalNoun,
                              "形態素候補生成.カタカナ列相対コスト", 110);
    s.symbols = v.characters("形態素候補生成.記号列品詞情報", kNoun,
                             "形態素候補生成.記号列相対コスト", 110);
    s.hiragana = v.characters("形態素候補生成.ひらがな品詞情報", kNoun,
                              "形態素候補生成.ひらがな相対コスト", 250);
    s.kanji =
        v.characters("形態素候補生成.漢字品詞情報", kNoun, "形態素候補生成.漢字相対コスト", 250);
    s.blanks = v.characters("形態素候補生成.スペース品詞情報", "文記号:空白",
                            "形態素候補生成.スペースコスト", 100);
    s.others = v.characters("形態素候補生成.その他の文字列品詞情報", kNoun,
                            "形態素候補生成.その他の文字列相対コスト", 110);

    s.phraseHead.name = v.text("形態素グラフ生成.文節先頭品詞情報", "特別品詞:文節頭");
    s.phraseEnd.name = v.text("形態素グラフ生成.文節末品詞情報", "特別品詞:文節末");
    s.epsilon.name = v.text("形態素グラフ生成.ε遷移", "特別品詞:ε");
    s.unknownCharacterCost = v.number("文節グラフ生成.未知語文字コスト", 1000);
    s.sentenceHead = {v.text("文節グラフ生成.文頭文節受け属性", "文頭"),
                      v.text("文節グラフ生成.文頭文節係り属性", "文頭")};
    s.sentenceEnd = {v.text("文節グラフ生成.文末文節受け属性", "文末"),
                     v.text("文節グラフ生成.文末文節係り属性", "文末")};
    s.unknownPhrase = {v.text("文節グラフ生成.未知語文節受け属性", "名"),
                       v.text("文節グラフ生成.未知語文節係り属性", "無")};
    s.phrasePaths = v.number("文節グラフ生成.NBEST探索N", 5);
    s.morphPaths = v.number("形態素グラフ生成.NBEST探索N", 20);
    s.maxMorphSequences = v.number("出力.最大形態素候補数", 20);
    s.morphPruning = {v.number("形態素レベル枝刈り.最大リンク数", 20),
                      v.number("形態素レベル枝刈り.最大相対コスト幅", 300),
                      v.number("形態素レベル枝刈り.最小絶対コスト幅", 5000)};
    s.phrasePruning = {v.number("文節レベル枝刈り.最大リンク数", 10),
                       v.number("文節レベル枝刈り.最大相対コスト幅", 300),
                       v.number("文節レベル枝刈り.最小絶対コスト幅", 10000)};
    s.maxSentenceBytes = v.number("入力.最大文長", 256);
    s.authoring = v.text("オーサリング.オーサリング適用", "FALSE") == "TRUE";
    s.authoringMaxRules = v.number("オーサリング.オーサリング最大パス数", 100);
    return s;
}

} // namespace kjx
