#include "speech/synth/prosodytext.h"

#include "speech/synth/result.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <limits>
#include <optional>

namespace synth {

namespace {

/// Takes numbers and symbols off the front of one line.
class LineScanner {
public:
    explicit LineScanner(std::string_view line) : rest_(line) {}

    std::optional<int> number() {
        skipBlanks();
        if (!rest_.empty() && rest_.front() == '+')
            rest_.remove_prefix(1);
        int value = 0;
        const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), value);
        if (error != std::errc())
            return {};
        rest_.remove_prefix(end - rest_.data());
        return value;
    }

    std::optional<SymbolPair> symbol() {
        skipBlanks();
        if (rest_.size() < 2)
            return {};
        return SymbolPair{rest_[0], rest_[1]};
    }

private:
    void skipBlanks() {
        rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t"), rest_.size()));
    }

    std::string_view rest_;
};

template <class Number>
std::optional<Number> scaled(int value, double scale) {
    const double product = std::trunc(value * scale);
    if (product < std::numeric_limits<Number>::min() ||
        product > std::numeric_limits<Number>::max())
        return {};
    return static_cast<Number>(product);
}

class Reader {
public:
    Reader(CDataPrs& target, const BaseValues& bases)
        : target_(target),
          pitchReference_(bases.pitch),
          speedReference_(bases.speed),
          volumeReference_(bases.volume),
          bases_(bases) {}

    int16_t readLine(std::string_view line) {
        if (line.starts_with("[LABEL]"))
            return enter(Section::Label);
        if (line.starts_with("[PITCH]"))
            return enter(Section::Pitch);
        if (line.starts_with("[VOLUME]"))
            return enter(Section::Volume);
        if (line.starts_with("[USE_EMO_ATTRIBUTES]")) {
            pitchReference_ = bases_.emotionPitch;
            speedReference_ = bases_.emotionSpeed;
            volumeReference_ = bases_.emotionVolume;
            return Ok;
        }
        if (line.starts_with("[PITCH_BASE]"))
            return readBase(line, pitchScale_, pitchReference_, Ratio::StatedToReference);
        if (line.starts_with("[SPEED_BASE]"))
            return readBase(line, timeScale_, speedReference_, Ratio::StatedToReference);
        if (line.starts_with("[VOLUME_BASE]"))
            return readBase(line, volumeScale_, volumeReference_, Ratio::ReferenceToStated);
        return section_ == Section::None ? int16_t{Ok} : readEntry(line);
    }

private:
    enum class Section { None, Label, Pitch, Volume };
    enum class Ratio { StatedToReference, ReferenceToStated };

    int16_t enter(Section section) {
        section_ = section;
        return Ok;
    }

    static int16_t readBase(std::string_view line, double& scale, int reference, Ratio ratio) {
        const auto stated = LineScanner(line.substr(line.find(']') + 1)).number();
        if (!stated)
            return BadProsodyText;
        const double over = ratio == Ratio::StatedToReference ? *stated : reference;
        const double under = ratio == Ratio::StatedToReference ? reference : *stated;
        if (*stated == 0 || under == 0)
            return BadProsodyText;
        scale = over / under;
        return Ok;
    }

    int16_t readEntry(std::string_view line) {
        LineScanner in(line);
        const auto writtenTime = in.number();
        const auto time = writtenTime ? scaled<int32_t>(*writtenTime, timeScale_) : std::nullopt;
        if (!time)
            return BadProsodyText;
        if (section_ == Section::Label) {
            const auto name = in.symbol();
            if (!name || *time < 0)
                return BadProsodyText;
            return target_.AddLabel(*time, *name);
        }
        const bool isPitch = section_ == Section::Pitch;
        const auto written = in.number();
        const auto value = written ? scaled<int16_t>(*written, isPitch ? pitchScale_ : volumeScale_)
                                   : std::nullopt;
        if (!value)
            return BadProsodyText;
        return isPitch ? target_.AddPitch(*time, *value) : target_.AddVolume(*time, *value);
    }

    CDataPrs& target_;
    Section section_ = Section::None;
    double pitchScale_ = 1, timeScale_ = 1, volumeScale_ = 1;
    int pitchReference_, speedReference_, volumeReference_;
    const BaseValues& bases_;
};

void writeLine(std::string& text, int32_t time, std::string_view value) {
    char number[16];
    text.append(number, std::snprintf(number, sizeof number, "%8d", time));
    text.append("    ").append(value).append("\n");
}

void writePoints(std::string& text, const std::vector<CDataPrs::Point>& points) {
    for (const auto& point : points)
        writeLine(text, point.time, std::to_string(static_cast<uint16_t>(point.value)));
}

} // namespace

int16_t readProsodyText(std::string_view text, CDataPrs& target, const BaseValues& bases) {
    target.Clear();
    Reader reader(target, bases);
    while (!text.empty()) {
        const size_t end = std::min(text.find_first_of("\r\n"), text.size());
        if (const int16_t result = reader.readLine(text.substr(0, end))) {
            target.Clear();
            return result;
        }
        text.remove_prefix(std::min(text.find_first_not_of("\r\n", end), text.size()));
    }
    return Ok;
}

std::string writeProsodyText(const CDataPrs& prosody) {
    std::string text = "[LABEL]\n";
    for (const auto& label : prosody.Labels())
        writeLine(text, label.time, {label.name.data(), 2});
    text += "[PITCH]\n";
    writePoints(text, prosody.PitchPoints());
    text += "[VOLUME]\n";
    writePoints(text, prosody.VolumePoints());
    return text;
}

} // namespace synth
