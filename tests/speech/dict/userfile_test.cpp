#include "speech/dict/bigendian.h"
#include "tests/speech/dict/userdictionary.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <random>

#include <sys/file.h>
#include <sys/resource.h>

namespace fs = std::filesystem;

namespace {

std::string read(const std::string& path) {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator(in), {}};
}

void write(const std::string& path, const std::string& content) {
    std::ofstream(path, std::ios::binary) << content;
}

} // namespace

class UserFile : public UserDictionary {
protected:
    int load(const std::string& path) {
        char version[64];
        return UdLoad(ctx.get(), path.c_str(), version, sizeof version) ? 0 : error();
    }
    int save(const std::string& path, int mode = kUdSaveBinary) {
        return UdSave(ctx.get(), path.c_str(), mode) ? 0 : error();
    }
};

TEST_F(UserFile, EmptyDictionaryIsABareHeader) {
    const std::string path = file("empty.dic");
    ASSERT_EQ(save(path), 0);
    const std::string image = read(path);
    ASSERT_EQ(image.size(), 1024u);
    for (const size_t at : {392, 404, 412})
        EXPECT_EQ(speech::be32(&image[at]), 1024u);
    EXPECT_EQ(speech::be32(&image[388]), 0u);
    EXPECT_EQ(load(path), 0);
    EXPECT_EQ(add("あ"), 1);
}

TEST_F(UserFile, WordsComeBackFromTheBinaryFile) {
    const int number = add("東京", "とうきょう");
    UdOpenEntry(ctx.get(), number);
    UdSetHyouki(ctx.get(), number, sjis("京都").c_str());
    UdSetKana(ctx.get(), number, sjis("きょうと").c_str());
    UdSetPosCode(ctx.get(), number, pos());
    UdSetCost(ctx.get(), number, 300);
    UdSetPrevAT(ctx.get(), number, 1);
    ASSERT_TRUE(UdCloseEntry(ctx.get(), number));
    const std::string path = file("words.DIC");
    ASSERT_EQ(save(path), 0);
    EXPECT_FALSE(UdIsModified(ctx.get()));

    ASSERT_EQ(load(path), 0);
    EXPECT_EQ(words(), "京都 ");
    EXPECT_EQ(text(UdGetKana, 0), "きょうと");
    EXPECT_EQ(UdGetCost(ctx.get(), 0), 300 % 256); // the file has one byte for it
    EXPECT_EQ(UdGetPrevAT(ctx.get(), 0), 1);
}

TEST_F(UserFile, BucketsSplitByTheNextCharacter) {
    // 250 words with one first character: a map block below the bucket, more below full records.
    const std::string kana[] = {"か", "き", "く", "け", "こ", "さ", "し"};
    for (int i = 0; i < 250; ++i)
        ASSERT_GT(add("あ" + kana[i % 2] + kana[i / 2 % 7] + kana[i / 14 % 7] + kana[i / 98]), 0);
    const std::string path = file("many.dic");
    ASSERT_EQ(save(path), 0);
    const std::string image = read(path);
    const size_t bucket = 1024 + 8 * (192 + 0xA0 - 0x40); // あ is 0x82A0
    EXPECT_EQ(speech::be16(&image[bucket + 4]), 250);
    EXPECT_EQ((speech::be32(&image[392]) - 70144) % (19 * 208), 0u);
    EXPECT_GT(speech::be32(&image[392]), 70144u);
    const std::string before = words();
    ASSERT_EQ(load(path), 0);
    UdSortByHyouki(ctx.get());
    EXPECT_EQ(words(), before);
}

TEST_F(UserFile, AForeignFileCannotMakeSavesEndless) {
    for (int i = 0; i < 110; ++i) // a bucket of more than the usual ones has
        add("あ" + std::string(i % 2 ? "い" : "う") + std::string(i / 2 % 2 ? "え" : "お"));
    const std::string path = file("foreign.dic");
    ASSERT_EQ(save(path), 0);
    std::string image = read(path);
    const size_t usual = image.size();
    speech::putBe16(&image[420], 1);
    speech::putBe16(&image[422], 65535);
    write(path, image);
    ASSERT_EQ(load(path), 0);
    EXPECT_EQ(UdGetWordCount(ctx.get()), 110);
    ASSERT_EQ(save(path), 0);
    EXPECT_EQ(fs::file_size(path), usual);
}

TEST_F(UserFile, AFailedSaveKeepsTheOldFile) {
    const std::string path = file("kept.dic");
    add("あ");
    ASSERT_EQ(save(path), 0);
    const std::string before = read(path);
    add("い");

    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit old{}, small{};
    getrlimit(RLIMIT_FSIZE, &old);
    small = {4096, old.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const int result = save(path);
    setrlimit(RLIMIT_FSIZE, &old);
    std::signal(SIGXFSZ, handler);

    EXPECT_EQ(result, 13);
    EXPECT_EQ(read(path), before);
    EXPECT_TRUE(UdIsModified(ctx.get()));
    EXPECT_EQ(std::distance(fs::directory_iterator(file("")), {}),
              std::count_if(fs::directory_iterator(file("")), fs::directory_iterator(),
                            [](const auto& entry) {
                                return entry.path().filename().string().find("kept.dic.") ==
                                       std::string::npos;
                            })); // no draft is left behind
}

TEST_F(UserFile, ChangesOfOthersAreNoticed) {
    const std::string path = file("shared.dic");
    add("あ");
    ASSERT_EQ(save(path), 0);
    fs::last_write_time(path, fs::last_write_time(path) + std::chrono::seconds(5));
    EXPECT_FALSE(UdCheckFileDate(ctx.get()));
    EXPECT_EQ(save(path, kUdSaveChecked), 37);
    EXPECT_EQ(save(path), 0);
    EXPECT_TRUE(UdSave(ctx.get(), nullptr, kUdSaveChecked));

    const int other = open(path.c_str(), O_RDONLY);
    ASSERT_EQ(flock(other, LOCK_EX), 0); // as while it saves
    EXPECT_EQ(save(path), 7);
    EXPECT_EQ(load(path), 0);
    close(other);
}

TEST_F(UserFile, RefusesWhatItCannotRead) {
    EXPECT_EQ(load(""), 1);
    EXPECT_EQ(load(std::string(261, 'a')), 2);
    EXPECT_EQ(load(file("none.dic")), 3);
    write(file("noextension"), "");
    EXPECT_EQ(load(file("noextension")), 9);
    write(file("short.dic"), std::string(1023, 0));
    EXPECT_EQ(load(file("short.dic")), 9);

    add("あ");
    const std::string path = file("versions.dic");
    ASSERT_EQ(save(path), 0);
    const std::string image = read(path);
    const std::pair<size_t, int> versions[] = {{128, 38}, {192, 39}, {320, 40}};
    for (const auto& [at, code] : versions) {
        std::string other = image;
        other[at] = '?';
        write(path, other);
        EXPECT_EQ(load(path), code);
        EXPECT_EQ(UdGetWordCount(ctx.get()), 0);
    }
}

TEST_F(UserFile, DamagedFilesDoNoHarm) {
    for (const char* word : {"あ", "いう", "えお"})
        add(word);
    const std::string path = file("damaged.dic");
    ASSERT_EQ(save(path), 0);
    const std::string image = read(path);
    std::mt19937 random(1);
    for (int round = 0; round < 300; ++round) {
        std::string damaged = image;
        const size_t from = round % 2 ? 384 : 70144; // offsets, or records
        for (int i = 0; i < 3; ++i)
            damaged[from + random() % (round % 2 ? 40 : damaged.size() - from)] = char(random());
        write(path, damaged);
        if (load(path) == 0)
            words();
        else
            EXPECT_EQ(UdGetWordCount(ctx.get()), 0);
        if (UdLoadDamaged(ctx.get(), path.c_str()))
            words();
    }
}

TEST_F(UserFile, ListingsAreExchanged) {
    UdSetHankauMode(ctx.get(), 1);
    add("say \"a(b)\"", "せい");
    UdSetHankauMode(ctx.get(), 0);
    add("東京", "とうきょう");
    const std::string path = file("words.txt");
    ASSERT_EQ(save(path, kUdSaveText), 0);
    EXPECT_NE(read(path).find(sjis("\t(仮名表記 \"とうきょう\")\r\n")), std::string::npos);

    write(path, read(path) + sjis("(\r\n\t(表記 \"大阪\")\r\n\t(仮名表記 \"おおさか\")\r\n)\r\n") +
                    sjis("(\t(表記　京都)(仮名表記 きょうと)(文法情報 名詞:普通名詞)(コスト 高))"));
    UD_CONTEXT* ud = ctx.get();
    ASSERT_TRUE(UdAdd(ud, path.c_str()));
    EXPECT_EQ(words(), "say \"a(b)\" 東京 ｓａｙ　”ａ（ｂ）” 東京 京都 ");
    EXPECT_EQ(UdGetCost(ud, 5), 50);
    // 大阪 has no part of speech, so it stands in the log.
    EXPECT_EQ(UdGetTextReadErrorCount(ud), 1);
    EXPECT_EQ(UdGetTextReadErrorFileName(ud), file("words.log"));
    EXPECT_NE(read(file("words.log")).find(sjis("大阪")), std::string::npos);

    ASSERT_EQ(load(path), 0);
    EXPECT_EQ(UdGetWordCount(ud), 3);
    EXPECT_EQ(UdSave(ud, nullptr, kUdSaveBinary), 0);
    EXPECT_EQ(error(), 45); // a listing is not remembered
}

TEST_F(UserFile, FlagDefinitionsComeFromAFile) {
    const std::string good = "; flags\n[system]\nver = Test 1\nflagbytes=1\nflags=1\n"
                             "[1]\nname=F\nbytepos=1\nbitpos=3\npatterns=2\n0=no\n1=yes\n";
    const auto loadFlags = [&](const std::string& text) {
        write(file("flags.ini"), text);
        return UdLoadFlagText(ctx.get(), file("flags.ini").c_str()) ? 0 : error();
    };
    const auto with = [&](const std::string& from, const std::string& to) {
        return std::string(good).replace(good.find(from), from.size(), to);
    };
    add("あ");
    EXPECT_EQ(loadFlags(with("ver", "version")), 15);
    EXPECT_EQ(loadFlags(with("flagbytes", "bytes")), 16);
    EXPECT_EQ(loadFlags(with("flags=1", "")), 17);
    EXPECT_EQ(loadFlags(with("patterns=2", "patterns=3")), 18);
    EXPECT_EQ(loadFlags(with("bitpos=3", "bitpos=0")), 19); // the reading's place
    EXPECT_EQ(load(file("any.dic")), 33);
    EXPECT_EQ(loadFlags(good), 0);
    EXPECT_EQ(UdGetWordCount(ctx.get()), 0);
    EXPECT_EQ(UdGetCodeFromPattern(ctx.get(), 0, "yes"), 1);
    EXPECT_STREQ(UdGetFlagName(ctx.get(), 0), "F");
}

TEST_F(UserFile, UseFlagsAndShortNamesComeFromFiles) {
    UD_CONTEXT* ud = ctx.get();
    const std::string suffix = sjis("接尾AT");
    EXPECT_FALSE(UdKjxCheckFlag(ud, pos(), suffix.c_str()));
    write(file("use.ini"), sjis("[USEFLAG]\npos_count=1\npos1=名詞\nflag1=接尾AT \n"));
    EXPECT_TRUE(UdLoadUseFlag(ud, file("use.ini").c_str()));
    EXPECT_TRUE(UdKjxCheckFlag(ud, pos(), suffix.c_str()));
    EXPECT_FALSE(UdLoadUseFlag(ud, file("none.ini").c_str()));
    EXPECT_EQ(error(), 35);
    EXPECT_TRUE(UdKjxCheckFlag(ud, pos(), "any")); // without a table everything goes

    EXPECT_EQ(UdUdpGetCount(ud), 24);
    write(file("pos.txt"), sjis("version V2\nclass 甲\n　item 乙 名詞:一般名詞:普通名詞::::\nend"));
    EXPECT_TRUE(UdReadUserPosDic(ud, file("pos.txt").c_str()));
    EXPECT_EQ(speech::fromCodePage932(UdUdpGetUsrposFromLoc(ud, 0)), "甲:乙");
    EXPECT_EQ(UdUdpGetCount(ud), 1);
    EXPECT_FALSE(UdReadUserPosDic(ud, ""));
    EXPECT_EQ(UdUdpGetCount(ud), 1);
}
