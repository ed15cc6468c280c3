#include "speech/voicebuilder/voicespec.h"

namespace voicebuilder {

namespace {

const std::string kFestival = "/usr/share/festival/voices/";
const std::string kFinnishWoman = kFestival + "finnish/suo_fi_lj_diphone/group/ljlpc.group";
const std::string kCzechBoy = kFestival + "czech/czech_krb/group/krb.group";

// The loudest syllables stay just below the full scale at the highest volume, which doubles them.
constexpr double kUsualLevel = 69.5;
// The speech front plays ZEST3 three times as loud as the others.
constexpr double kThird = -9.54;

} // namespace

const std::vector<VoiceSpec>& voiceSpecs() {
    static const std::vector<VoiceSpec> specs = {
        {
            .name = "ZEST3_VOICE",
            .recordings = kFinnishWoman,
            .noises = kCzechBoy, // Finnish has neither sh nor ch
            .a = {{"a", 0.85}, {"@", 0.15}},
            .i = {{"i", 1}},
            .u = {{"u", 0.45}, {"y", 0.55}},
            .e = {{"e", 0.85}, {"@", 0.15}},
            .o = {{"o", 1}},
            .nasal = {{"N", 1}},
            .sh = "s~",
            .ch = "c~",
            .basePitch = 200,
            .pitchRange = 60,
            .stretch = 1.06,
            .level = kUsualLevel + kThird,
            .hissing = 8,
        },
        {
            .name = "ZEST4_VOICE",
            .recordings = kCzechBoy,
            .noises = kCzechBoy,
            .a = {{"a", 1}},
            .i = {{"i:", 0.5}, {"i", 0.5}},
            .u = {{"u", 0.6}, {"i", 0.4}},
            .e = {{"e", 0.75}, {"i", 0.25}},
            .o = {{"o", 1}},
            .nasal = {{"n", 1}},
            .sh = "s~",
            .ch = "c~",
            .basePitch = 235,
            .pitchRange = 66,
            .stretch = 1,
            .level = kUsualLevel,
            .hissing = 12,
        },
    };
    return specs;
}

} // namespace voicebuilder
