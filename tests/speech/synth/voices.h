#pragma once

#include "speech/synth/vtrkp.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

/// The voices that were built along with the tests.
inline const std::string kVoiceFolder = VOICE_FOLDER;
inline const std::string kDefaultVoice = kVoiceFolder + "/ZEST3_VOICE.phd7";
inline const std::string kOtherVoice = kVoiceFolder + "/ZEST4_VOICE.phd7";

/// Asks the length, then speaks, as the speech front does.
inline std::vector<int16_t> speak(CVtrKP& voice, const std::string& symbols) {
    long length = 0;
    EXPECT_EQ(voice.Synthe(symbols.c_str(), nullptr, &length), 0) << symbols;
    std::vector<int16_t> samples(length);
    EXPECT_EQ(voice.Synthe(symbols.c_str(), samples.data(), &length), 0) << symbols;
    EXPECT_EQ(length, static_cast<long>(samples.size())) << symbols;
    return samples;
}
