#include "tests/speech/kjx/tinydictionary.h"

#include "speech/compilers/dictionaryimage.h"
#include "speech/compilers/dictionarywriter.h"
#include "speech/compilers/smallfiles.h"
#include "speech/compilers/tables.h"
#include "speech/compilers/wordlist.h"
#include "speech/dict/dictlib.h"
#include "speech/kjx/pronunciation.h"

#include <cstdlib>
#include <filesystem>

namespace {

constexpr const char* kDependencyClasses = R"(
受け 文頭 x
受け 文末 x
受け 名 x
受け 動 x
係り 文頭 x
係り 文末 x
係り 無 x
係り ヘ x
係り ヲ x
係り 動 x
)";

constexpr const char* kPartsOfSpeech = R"(
特別品詞:文節頭 - - - - x
特別品詞:文節末 - - - - x
特別品詞:ε - - - - x
名詞:一般名詞:普通名詞 名 無 - - x
名詞:サ変形動化名詞:普通名詞 名 無 - - x
名詞:一般名詞:数詞 名 無 - - x
名詞:一般名詞:固有名詞:名:姓 名 無 - - x
接尾辞:名詞生成接尾辞::固名接続 - 無 - - x
助詞:格助詞::格助詞へ - ヘ - - x
助詞:格助詞::格助詞を - ヲ - - x
助詞:係助詞::係助詞は - 無 - - x
動詞:特殊語幹::::イク 動 - +イク - x
動詞:五段語幹:一般動詞:::ワ行五段 動 - +ワ行五段 - x
語尾:イク語尾::一般:終止 - 動 =イク - x
語尾:イク語尾::促音便:連用::タ接続 - - =イク - x
語尾:ワ行五段語尾::一般:終止 - 動 =ワ行五段 - x
語尾:ワ行五段語尾::促音便:連用::タ接続 - - =ワ行五段 - x
助動詞:特別活用助動詞::助動詞た - 動 - - x
文記号:句点 - 動 - - x
文記号:読点 - 動 - - x
文記号:空白 名 無 - - x
)";

constexpr const char* kEndings = R"(
く 語尾:イク語尾::一般:終止
っ 語尾:イク語尾::促音便:連用::タ接続
う 語尾:ワ行五段語尾::一般:終止
っ 語尾:ワ行五段語尾::促音便:連用::タ接続
)";

constexpr const char* kWords = R"(
東京 とうきょう 名詞:一般名詞:普通名詞 0 0/4
東京都 とうきょうと 名詞:一般名詞:普通名詞 -3000 3/5
東 ひがし 名詞:一般名詞:普通名詞 5000 0/3
大学 だいがく 名詞:一般名詞:普通名詞 0 0/4
今日 きょう 名詞:一般名詞:普通名詞 0 1/2
今日 こんにち 名詞:一般名詞:普通名詞 1000 1/4
人 ひと 名詞:一般名詞:普通名詞 3000 0/2
食べ たべ 名詞:一般名詞:普通名詞 0 2/2
田中 たなか 名詞:一般名詞:固有名詞:名:姓 0 0/3
さん さん 接尾辞:名詞生成接尾辞::固名接続 -2000 0/2
へ へ 助詞:格助詞::格助詞へ 1000 0/1 エ
を を 助詞:格助詞::格助詞を 1000 0/1
は は 助詞:係助詞::係助詞は 1000 0/1 ワ
行 い 動詞:特殊語幹::::イク 3000 0/1
行 おこな 動詞:五段語幹:一般動詞:::ワ行五段 3000 0/3
た た 助動詞:特別活用助動詞::助動詞た 1000 0/1
。 。 文記号:句点 1000 0/0
、 、 文記号:読点 1000 0/0
)";

/// Numbers of 2 or 4 bytes, as {value, bytes}.
std::string record(std::initializer_list<std::pair<uint32_t, int>> fields) {
    std::string bytes;
    for (const auto& [value, size] : fields)
        speech::appendBe(bytes, value, size);
    return bytes;
}

void addTable(speech::DictionaryImage& image, size_t headerByte, uint32_t count,
              const std::string& records) {
    image.addSection(headerByte, records);
    image.setWord(headerByte + 4, count);
}

std::string newFolder(const std::string& name) {
    const std::string folder = std::string(std::getenv("QUILLON_HOME")) + "/" + name;
    std::filesystem::create_directories(folder);
    return folder;
}

std::string makeDictionary() {
    const std::string tables = newFolder("tables"), out = newFolder("dictionary");
    speech::writeFile(tables + "/dependency-classes.txt", kDependencyClasses);
    speech::writeFile(tables + "/parts-of-speech.txt", kPartsOfSpeech);
    speech::writeFile(tables + "/endings.txt", kEndings);
    speech::writeFile(tables + "/words.txt", kWords);
    speech::writeFile(tables + "/settings.txt", "出力.最大形態素候補数 5\n");

    const speech::FreeLexicon none;
    const speech::Grammar grammar(tables, none);
    const auto words = speech::collectWords(tables, none, grammar);
    const speech::Costs costs(grammar, none, words);
    speech::writeAttributes(grammar, out + "/attr.dic");
    speech::writePartsOfSpeech(grammar, costs, out + "/pos.dic");
    speech::writeConnections(grammar, costs, out + "/mtx.dic");
    speech::writeRules(grammar, costs, out + "/rule.dic");
    speech::writePhraseClasses(grammar, costs, out + "/pccls.dic");
    speech::writeWords(words, costs, kjx::kanaToHat, out + "/morph.dic");
    speech::writeSettings(tables + "/settings.txt", out + "/veltkjx.def");
    speech::writeEmptyExpansions(out + "/expand.dic");
    speech::writeEmptyConnectionRules(out + "/connect.dic");

    UD_CONTEXT* userWords = UdCreateCtx(0);
    UdLoadWordAttrDic(userWords, (out + "/pos.dic").c_str(), (out + "/attr.dic").c_str());
    UdSave(userWords, (out + "/usr.dic").c_str(), kUdSaveBinary);
    UdFreeCtx(userWords, 1);
    return out;
}

} // namespace

const std::string& tinyDictionary() {
    static const std::string folder = makeDictionary();
    return folder;
}

std::string copyOfTinyDictionary(const std::string& name) {
    const std::string folder = newFolder(name);
    std::filesystem::copy(tinyDictionary(), folder, std::filesystem::copy_options::recursive);
    return folder;
}

void writeRankingRules(const std::string& folder) {
    const Context ctx = openContext(folder);
    const auto code = [&](const char* name) {
        return uint32_t(KjxGetPosCodeFromSym(ctx.get(), sjis(name).c_str()));
    };
    const uint32_t noun = code("名詞:一般名詞:普通名詞"), topic = code("助詞:係助詞::係助詞は");

    // 今日, read きょう, costs three times as much before は.
    speech::DictionaryImage words("VELT KJX2 MHEURISTICS DIC");
    std::string index;
    for (uint32_t pos = 0; pos <= noun; ++pos)
        index += record({{0, 4}, {pos == noun, 2}, {0, 2}});
    addTable(words, 128, noun + 1, index);
    addTable(words, 136, 1, record({{0, 4}, {1, 4}, {1, 2}, {300, 2}, {0, 4}}));
    addTable(words, 144, 2,
             record({{0, 4}, {4, 2}, {0, 2}, {4, 4}, {6, 2}, {0, 2}, {noun, 2}, {0, 2}}) +
                 record({{0, 4}, {0, 4}, {0, 4}, {0, 4}, {topic, 2}, {0, 2}}));
    addTable(words, 152, 10, sjis("今日きょう"));
    words.save(folder + "/mheuristics.dic");

    // A phrase that ends in へ costs twice as much before one that begins with 行.
    speech::DictionaryImage phrases("VELT KJX2 PHEURISTICS DIC");
    addTable(phrases, 128, 1, record({{0, 4}, {1, 2}, {0, 2}}));
    addTable(phrases, 136, 1, record({{0, 4}, {1, 4}, {1, 2}, {200, 2}, {0, 4}}));
    addTable(phrases, 144, 2,
             record({{0, 2}, {2 << 8, 2}, {0, 4}, {2, 2}, {0, 2}}) +
                 record({{0, 2}, {1 << 8, 2}, {2, 4}, {2, 2}, {0, 2}}));
    addTable(phrases, 152, 4, sjis("へ行"));
    phrases.save(folder + "/pheuristics.dic");

    // Before を every word costs half as much more.
    speech::DictionaryImage neighbours("VELT KJX2 CONNECT DIC");
    addTable(neighbours, 128, 1,
             record({{1, 2}, {7, 2}, {2, 2}, {100, 2}, {100, 2}, {150, 2}, {0, 4}}));
    addTable(neighbours, 136, 1, record({{0, 4}, {0, 4}, {0xFFFF, 2}, {0, 2}}));
    neighbours.addSection(144, sjis("を") + '\0');
    neighbours.addSection(148, std::string("*") + '\0');
    neighbours.save(folder + "/connect.dic");

    // A noun also stands for a family name.
    speech::DictionaryImage expansion("VELT KJX2 EXPAND DIC");
    addTable(expansion, 128, 1, record({{1, 4}, {0, 4}, {noun, 2}, {0, 2}}));
    addTable(expansion, 136, 1, record({{code("名詞:一般名詞:固有名詞:名:姓"), 2}}));
    expansion.save(folder + "/expand.dic");

    speech::DictionaryImage dependencies("VELT KJX2 DEPEND DIC");
    dependencies.addSection(128, record({{0, 2}, {0, 2}}));
    dependencies.setHalf(136, 1);
    dependencies.setHalf(138, 2);
    dependencies.save(folder + "/depend.dic");
}

Context openContext(const std::string& folder) {
    Context ctx(KjxCreateCtx((folder + "/veltkjx.def").c_str()));
    if (ctx && !KjxLoadDicDir(ctx.get(), folder.c_str()))
        ctx.reset();
    if (ctx) {
        KJX_MODE mode;
        mode.phraseLevel = mode.spanBlanks = 1;
        KjxSetMode(ctx.get(), &mode);
    }
    return ctx;
}

std::string resultOf(KJX_CONTEXT* ctx, KJX_TARGET* target) {
    std::string text;
    if (!KjxLock(ctx))
        return "nothing";
    if (!target)
        target = KjxExGetTopTarget(ctx);
    KjxExSetCurPlCandidate(ctx, target, 0);
    for (int p = 0; KjxExSetCurPhrase(ctx, target, p); ++p) {
        text += p ? "|" : "";
        KjxExSetCurMlCandidate(ctx, target, 0);
        for (int m = 0; KjxExSetCurMorph(ctx, target, m); ++m) {
            char surface[256], reading[256];
            KjxExGetHyouki(ctx, target, surface, sizeof surface - 1);
            KjxExGetKana(ctx, target, reading, sizeof reading - 1);
            text += speech::fromCodePage932(surface) + "(" + speech::fromCodePage932(reading) + ")";
        }
    }
    KjxUnlock(ctx);
    return text;
}

std::string analyze(KJX_CONTEXT* ctx, std::string_view text) {
    std::string result;
    int more = 0;
    int ok = KjxAnalyzeFirst(ctx, sjis(text).c_str(), &more);
    for (; ok; ok = KjxAnalyzeNext(ctx, &more)) {
        result += resultOf(ctx) + "\n";
        if (!more)
            return result;
    }
    return result + "failed";
}
