#pragma once
// Recorded prosody of fixed phrases (natural.dic): a phrase that stands free in a text is spoken as
// it was recorded, not by rule.

#include "speech/tts/songs.h"

#include <map>
#include <string>
#include <vector>

namespace tts {

/// A time and a pitch or volume.
struct ProsodyPoint {
    uint32_t time = 0;
    uint16_t value = 0;
};

struct ProsodyLabel {
    uint32_t time = 0;
    char pair[2] = {};
};

struct ProsodyTemplate {
    std::string phrase; // full-width characters
    int8_t emotion = 0, strength = 0;
    uint8_t pitchBase = 100, speedBase = 100, volumeBase = 100;
    std::vector<ProsodyLabel> labels;
    std::vector<ProsodyPoint> pitch, volume;
};

class ProsodyTemplates {
public:
    /// False when the file cannot be read or its offsets lead out of it; nothing is kept then.
    bool load(const std::string& path);
    void clear() { byFirst_.clear(); }

    /// Writes the block of the first phrase found in the text. Nothing found: result 0.
    Markup convert(std::string_view text, int emotion, int strength, std::string& out) const;

private:
    const ProsodyTemplate* find(std::string_view text, int emotion, int strength,
                                bool& exact) const;

    std::map<uint16_t, std::vector<ProsodyTemplate>>
        byFirst_; // by the first character of the phrase
};

} // namespace tts
