#include "speech/dict/wordattr.h"

#include "speech/dict/bigendian.h"
#include "speech/dict/masks.h"
#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

std::string symbolsOf(const std::string& kana) {
    char symbols[1024];
    EXPECT_EQ(KjxMkHat(kana.c_str(), symbols, sizeof symbols), 1);
    return symbols;
}

struct Dictionaries {
    explicit Dictionaries(const std::string& folder = tinyDictionary()) {
        if (KjxAdLoad((folder + "/attr.dic").c_str(), &attributes, &attributeBody, header, 10))
            KjxPdLoad((folder + "/pos.dic").c_str(), attributes, &parts, &partBody, header, 10);
    }
    ~Dictionaries() {
        KjxPdUnload(parts, partBody);
        KjxAdUnload(attributes, attributeBody);
    }

    int code(const char* name) const {
        return KjxPdGetPosCodeFromSym(parts, attributes, sjis(name).c_str());
    }

    KJX_ATTR_DIC* attributes = nullptr;
    KJX_POS_DIC* parts = nullptr;
    void *attributeBody = nullptr, *partBody = nullptr;
    char header[10] = "";
};

void overwrite(const std::string& path, size_t at, uint32_t value) {
    char bytes[4];
    speech::putBe32(bytes, value);
    std::fstream(path, std::ios::binary | std::ios::in | std::ios::out)
        .seekp(long(at))
        .write(bytes, 4);
}

} // namespace

TEST(PronunciationSymbols, FollowTheKana) {
    const struct {
        const char *kana, *symbols;
    } cases[] = {
        {"キタ", "k#ita"},        {"キタA", "kita"},     {"きって", "k#iQte"},
        {"ききたい", "k#ikitai"}, {"ティーム", "ti-mu"}, {"ヴェ", "ve"},
        {"カヾ", "kanga"},        {"サヾ", "saza"},      {"シヾ", "shiji"},
        {"ナヽ", "nana"},         {"ヽア", "a"},         {"ーア", "-a"},
        {"漢ヽ", "onaji"},        {"モ栞カ", "moka"},    {"", ""},
    };
    for (const auto& [kana, symbols] : cases)
        EXPECT_EQ(symbolsOf(sjis(kana)), symbols) << kana;
}

TEST(PronunciationSymbols, StopAtTheBuffersEnd) {
    std::string kana;
    for (int i = 0; i < 511; ++i)
        kana += sjis("シ");
    EXPECT_EQ(symbolsOf(kana).size(), 1022u);
    char symbols[8];
    KjxMkHat(kana.c_str(), symbols, sizeof symbols);
    EXPECT_STREQ(symbols, "sh#ishi"); // whole moras only
    KjxMkHat(kana.c_str(), symbols, 1);
    EXPECT_EQ(std::string(symbols, 4), std::string("\0h#i", 4));
}

TEST(PartsOfSpeech, HaveNamesAndCodes) {
    const Dictionaries files;
    ASSERT_TRUE(files.parts);
    EXPECT_EQ(std::string(files.header, 10), "VELT KJX2 ");
    const int code = files.code("名詞:一般名詞:普通名詞::::");
    EXPECT_EQ(files.code("名詞:一般名詞:普通名詞"), code);
    EXPECT_EQ(files.code("名詞"), kKjxNoPos);

    char name[64];
    ASSERT_TRUE(KjxPdGetSym(files.parts, files.attributes, code, name, sizeof name));
    EXPECT_EQ(name, sjis("名詞:一般名詞:普通名詞::::"));
    // Pieces that do not fit are left out, later ones are still tried.
    ASSERT_TRUE(KjxPdGetSym(files.parts, files.attributes, code, name, 12));
    EXPECT_EQ(name, sjis("名詞::::::"));
    EXPECT_FALSE(
        KjxPdGetSym(files.parts, files.attributes, KjxPdGetEntryNum(files.parts), name, 9));
    EXPECT_EQ(name, sjis("名詞::::::"));
    EXPECT_STREQ(KjxAdGetAttrName(files.attributes, -1), "");
    EXPECT_EQ(KjxAdGetAttrNo(files.attributes, "?"), -1);
}

TEST(PartsOfSpeech, PlainFilesLoadLikeMaskedOnes) {
    const std::string folder = copyOfTinyDictionary("plain");
    const std::pair<const char*, size_t> files[] = {{"/attr.dic", 160}, {"/pos.dic", 144}};
    for (const auto& [name, flag] : files) {
        std::ifstream in(folder + name, std::ios::binary);
        std::string image{std::istreambuf_iterator(in), {}};
        speech::applyMask(&image[1024], image.size() - 1024, speech::kWordAttributeMask);
        speech::putBe32(&image[flag], 0);
        std::ofstream(folder + name, std::ios::binary) << image;
    }
    const Dictionaries plain(folder), masked;
    ASSERT_TRUE(plain.parts);
    EXPECT_EQ(plain.code("助詞:係助詞::係助詞は"), masked.code("助詞:係助詞::係助詞は"));
    EXPECT_NE(plain.code("助詞:係助詞::係助詞は"), kKjxNoPos);
}

TEST(PartsOfSpeech, DamagedFilesAreRefused) {
    for (const char* name : {"attr.dic", "pos.dic"})
        for (size_t at = 128; at < 160; at += 4) {
            if (std::string(name) == "pos.dic" && (at == 136 || at >= 144))
                continue; // read by nobody, or whether the file is masked
            if (at == 148 || at == 156)
                continue;
            const std::string folder = copyOfTinyDictionary(name + std::to_string(at));
            overwrite(folder + "/" + name, at, 0xFFFFFFF0);
            EXPECT_FALSE(Dictionaries(folder).parts) << name << " " << at;
        }
    const std::string folder = copyOfTinyDictionary("short");
    std::filesystem::resize_file(folder + "/attr.dic", 1000);
    EXPECT_FALSE(Dictionaries(folder).attributes);
    EXPECT_FALSE(Dictionaries(folder + "/none").attributes);
}
