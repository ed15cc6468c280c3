#include "speech/tts/songs.h"
#include "speech/tts/velt_tts.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace tts;

namespace {

std::string phonemesOf(const char* lyric) {
    std::vector<SONG_NOTE> notes(1);
    notes[0].name = "C4";
    notes[0].length = "4";
    notes[0].lyric = lyric;
    completeNotes(notes);
    return notes[0].phonemes;
}

SONG_NOTE note(const char* name, const char* length, const char* lyric) {
    SONG_NOTE n;
    n.name = name;
    n.length = length;
    n.lyric = lyric;
    return n;
}

/// The lines of a section of the prosody text, joined by '|'.
std::string section(const std::string& text, const std::string& name) {
    std::istringstream lines(text);
    std::string found;
    bool inside = false;
    for (std::string line; std::getline(lines, line);) {
        line.pop_back();
        if (line[0] == '[' || line[0] == '$')
            inside = line == "[" + name + "]";
        else if (inside)
            found += (found.empty() ? "" : "|") + line;
    }
    return found;
}

std::string sing(const std::string& elements) {
    std::string out;
    EXPECT_GT(singSong("\\song\\" + elements + "\\\\song\\", out).result, 0) << elements;
    return out;
}

} // namespace

TEST(Lyrics, BecomeMoras) {
    EXPECT_EQ(phonemesOf("カー"), "ka--");
    EXPECT_EQ(phonemesOf("キャー"), "Ka--");
    EXPECT_EQ(phonemesOf("【カ"), "kA");
    const std::pair<const char*, const char*> repeated[] = {
        {"たゝ", "tata"}, {"カヾ", "kava"}, {"たゞ", "tada"}, {"ほゞ", "hobo"},
        {"しゞ", "Siji"}, {"すゞ", "suzu"}, {"ちゞ", "ciji"}, {"つゞ", "Tuzu"}};
    for (const auto& [lyric, phonemes] : repeated)
        EXPECT_EQ(phonemesOf(lyric), phonemes) << lyric;
    EXPECT_EQ(phonemesOf("ソ"), "so"); // its second byte is a backslash
    std::string out;
    EXPECT_EQ(SongKanaToPhonemes("カa", out, 14), -1);
    EXPECT_EQ(SongKanaToPhonemes("カキク", out, 4), -1);
    EXPECT_EQ(out, "kaki");
}

TEST(Notes, HavePitchAndTime) {
    std::vector<SONG_NOTE> notes = {note("C4", "4", "ら"), note("A5", "4+8", "ら"),
                                    note("C#3", "64", "ら"), note("PP", "t1000000", "")};
    completeNotes(notes);
    EXPECT_FLOAT_EQ(notes[0].frequency, 261.626f);
    EXPECT_FLOAT_EQ(notes[1].frequency, 880);
    EXPECT_FLOAT_EQ(notes[2].frequency, 138);
    const auto duration = [](const SONG_NOTE& n) { return n.lead + n.body + n.tail; };
    EXPECT_EQ(duration(notes[0]), 11025);
    EXPECT_EQ(duration(notes[1]), 16539);
    EXPECT_EQ(duration(notes[2]), 691);
    EXPECT_EQ(duration(notes[3]), 22061);
}

TEST(Notes, GiveTimeToTheConsonantBehindThem) {
    std::vector<SONG_NOTE> notes = {note("C4", "t317300", "ら"), note("C4", "4", "さ")};
    completeNotes(notes);
    EXPECT_EQ(notes[0].lead + notes[0].body + notes[0].tail + notes[1].lead + notes[1].body +
                  notes[1].tail,
              6999 + 11025);
    EXPECT_EQ(notes[1].lead, 3000);
    EXPECT_EQ(notes[0].tail, 2500);
}

TEST(Song, OfOneNote) {
    const std::string song = sing("\r\n\\C4,4\\ら\r\n");
    EXPECT_TRUE(song.starts_with(
        "$PROSODY\r\n[VOLUME_BASE] 100\r\n[PITCH_BASE] 100\r\n[SPEED_BASE] 100\r\n"));
    EXPECT_TRUE(song.ends_with("$END\r\n"));
    EXPECT_EQ(section(song, "LABEL"), "0 .r|1000 ra|2000 ra|10025 a.");
    EXPECT_EQ(section(sing("\\C4,2\\らー"), "LABEL"), section(sing("\\C4,2\\らあ"), "LABEL"));
    EXPECT_TRUE(section(song, "PITCH").starts_with("0 84|")) << section(song, "PITCH");
    EXPECT_TRUE(section(song, "VOLUME").starts_with("0 100|")) << section(song, "VOLUME");
}

TEST(Song, FollowsItsControls) {
    EXPECT_TRUE(section(sing("\\dyna mf\\\\C4,4\\ら"), "VOLUME").starts_with("0 87|"));
    EXPECT_TRUE(section(sing("\\dyna 250\\\\C4,4\\ら"), "VOLUME").starts_with("0 100|"));
    EXPECT_TRUE(section(sing("\\fine -1200\\\\C4,4\\ら"), "PITCH").starts_with("0 169|"));
    EXPECT_NE(
        section(sing("\\pitch_s 12\\\\C4,4\\ら\\tpitch 8192 200000\\"), "PITCH").find("|4412 42"),
        std::string::npos);
    // Nothing that a text can say stops the engine.
    for (const char* wild : {"\\speed 0\\", "\\speed 99999999\\", "\\vibrato rat=-5\\",
                             "\\vibrato rat=0\\", "\\pitch_s -1\\\\tpitch -8192 0\\"})
        sing(std::string(wild) + "\\C4,1\\ら");
}

TEST(Song, IsFoundInItsText) {
    std::string out;
    EXPECT_EQ(singSong("歌です。", out).result, 0);
    Markup markup = singSong("歌。\\song\\\\C4,4\\ら\\\\song\\\r\nはい", out);
    EXPECT_EQ(markup.start, 4);
    EXPECT_EQ(markup.end, 4 + 6 + 8 + 7 + 2);
    markup = singSong("歌。\\mixing\\", out);
    EXPECT_EQ(markup.start, 4);
    EXPECT_EQ(markup.result, 0);
    EXPECT_EQ(singSong("\\song\\\\C4,4\\ら", out).result, -1);
    EXPECT_EQ(singSong("\\song\\\\C4,4,toolongalength\\ら\\\\song\\", out).result, -1);
}

TEST(Mixing, SingsTogetherAndTakesVoicesFromTheirFolderOnly) {
    std::string out;
    const std::string song = "\\song\\\\C4,4\\ら\\\\song\\\r\n";
    const auto mix = [&](const std::string& voice) {
        return singSong("\\mixing\\\r\n" + voice + song + song + song + "\\\\mixing\\", out)
                   .result > 0;
    };
    ASSERT_TRUE(mix("\\voice=\"C:\\表\\..\\second.phd7\"\\"));
    EXPECT_TRUE(out.starts_with(
        "$RELOAD\r\nsecond.phd7\r\n$END\r\n$PROSODY\r\n[VOLUME_BASE] 172\r\n[LABEL]"));
    EXPECT_NE(out.find("$END\r\n$PROSODY MIX\r\n"), std::string::npos);
    for (const char* voice : {"\\voice=\"..\"\\", "\\voice=\"a\r\n$END\"\\", "\\voice=\"\"\\"}) {
        ASSERT_TRUE(mix(voice));
        EXPECT_TRUE(out.starts_with("$PROSODY")) << voice;
    }
}

TEST(SongCheck, NamesTheFaultyElement) {
    const struct {
        const char* text;
        int result;
    } cases[] = {{"歌です。", 0},
                 {"\\\\song\\", 1},
                 {"\\song\\\\C4,4\\らソ\\\\song\\", 0},
                 {"\\song\\\\C8,4\\ら\\\\song\\", 2},
                 {"\\song\\\\PP,4\\x\\\\song\\", 0},
                 {"\\song\\\\C4,4\\ラー\\\\song\\", 2},
                 {"\\song\\\\dyna 400\\\\C4,4\\ら\\\\song\\", 3},
                 {"\\song\\\\C4,4\\ら", -1}};
    for (const auto& c : cases) {
        int start = 0, end = 0;
        EXPECT_EQ(sing_song_data_chk(c.text, &start, &end), c.result) << c.text;
    }
}

TEST(ProsodyText, IsScaled) {
    const char text[] = "[LABEL]\r\n0 ka\r\n[PITCH]\r\n0 50\r\n[VOLUME]\r\n0 80\r\n700 40\r\n";
    char out[200];
    const float one = 1, wide = 110;
    pitch_conv(out, text, &one, &wide, 100);
    EXPECT_STREQ(out, "[LABEL]\n0 ka\n[PITCH]\n0 100\n[VOLUME]\n0 80\n700 40\n");
    gain_conv(out, text, &one, 100);
    EXPECT_STREQ(out, "[LABEL]\n0 ka\n[PITCH]\n0 50\n[VOLUME]\n0 133\n700 66\n");
}
