#include "speech/tts/templates.h"

#include "speech/tts/kana.h"

#include <algorithm>
#include <fstream>
#include <iterator>

namespace tts {
namespace {

constexpr size_t kHeaderSize = 144, kKeySize = 12, kEntrySize = 16, kRowSize = 6;
constexpr size_t kLongestSearch = 511; // characters of a text that are looked through

/// Reads the image; a read beyond its end marks the file as damaged.
class Image {
public:
    explicit Image(std::string bytes) : bytes_(std::move(bytes)) {}

    uint8_t byte(size_t at) {
        if (at < bytes_.size())
            return static_cast<uint8_t>(bytes_[at]);
        damaged_ = true;
        return 0;
    }
    uint32_t little(size_t at) {
        return byte(at) | byte(at + 1) << 8 | byte(at + 2) << 16 | uint32_t(byte(at + 3)) << 24;
    }
    uint32_t big(size_t at) {
        return uint32_t(byte(at)) << 24 | byte(at + 1) << 16 | byte(at + 2) << 8 | byte(at + 3);
    }
    std::string text(size_t at) {
        std::string result;
        while (const uint8_t c = byte(at++))
            result += char(c);
        return result;
    }
    bool damaged() const { return damaged_; }

private:
    std::string bytes_;
    bool damaged_ = false;
};

template <class Row>
void readRows(Image& image, size_t& at, std::vector<Row>& rows, auto&& read) {
    for (; !image.damaged() && image.big(at) != 0xFFFFFFFF; at += kRowSize)
        rows.push_back(read(at));
    at += 4;
}

ProsodyTemplate readTemplate(Image& image, size_t entry, size_t pool) {
    ProsodyTemplate t;
    t.emotion = int8_t(image.byte(entry));
    t.strength = int8_t(image.byte(entry + 1));
    t.pitchBase = image.byte(entry + 2);
    t.speedBase = image.byte(entry + 3);
    t.volumeBase = image.byte(entry + 4);
    t.phrase = image.text(pool + image.little(entry + 8));
    size_t at = pool + image.little(entry + 12);
    const auto point = [&](size_t row) {
        return ProsodyPoint{image.big(row),
                            uint16_t(image.byte(row + 4) << 8 | image.byte(row + 5))};
    };
    readRows(image, at, t.labels, [&](size_t row) {
        return ProsodyLabel{image.big(row), {char(image.byte(row + 4)), char(image.byte(row + 5))}};
    });
    readRows(image, at, t.pitch, point);
    readRows(image, at, t.volume, point);
    return t;
}

/// Kana and kanji continue a word; symbols, figures and letters do not.
bool endsWord(uint16_t character) {
    return character < 0x829F;
}

void writeBlock(std::string& out, const ProsodyTemplate& t, bool exact) {
    const auto number = [](auto n) { return std::to_string(int64_t(n)); };
    out = "$PROSODY\r\n";
    if (!exact)
        out += "[USE_EMO_ATTRIBUTES]\r\n";
    out += "[PITCH_BASE] " + number(t.pitchBase) + "\r\n[SPEED_BASE] " + number(t.speedBase) +
           "\r\n[VOLUME_BASE] " + number(t.volumeBase) + "\r\n[LABEL]\r\n";
    for (const ProsodyLabel& label : t.labels)
        out += number(label.time) + "  " + std::string(label.pair, 2) + "\r\n";
    out += "[PITCH]\r\n";
    for (const ProsodyPoint& point : t.pitch)
        out += number(point.time) + "  " + number(point.value) + "\r\n";
    out += "[VOLUME]\r\n";
    for (const ProsodyPoint& point : t.volume)
        out += number(point.time) + "  " + number(point.value) + "\r\n";
    out += "$END\r\n";
}

} // namespace

bool ProsodyTemplates::load(const std::string& path) {
    clear();
    std::ifstream file(path, std::ios::binary);
    if (!file)
        return false;
    Image image(std::string{std::istreambuf_iterator<char>(file), {}});
    const size_t keys = image.little(132), entries = image.little(136), pool = image.little(140);
    if (keys < kHeaderSize)
        return false;
    std::map<uint16_t, std::vector<ProsodyTemplate>> read;
    for (size_t key = keys; !image.damaged() && image.byte(key + 8); key += kKeySize) {
        const uint16_t first = uint16_t(image.byte(key + 8) << 8 | image.byte(key + 9));
        const size_t begin = image.little(key), count = image.little(key + 4);
        for (size_t i = begin; i < begin + count && !image.damaged(); ++i)
            read[first].push_back(readTemplate(image, entries + i * kEntrySize, pool));
    }
    if (image.damaged())
        return false;
    byFirst_ = std::move(read);
    return true;
}

/// The phrase that the text begins with: best one for this emotion and strength, then one that has
/// either, then any.
const ProsodyTemplate* ProsodyTemplates::find(std::string_view text, int emotion, int strength,
                                              bool& exact) const {
    const auto group = byFirst_.find(codeAt(text, 0));
    if (group == byFirst_.end())
        return nullptr;
    const auto rest = text.substr(2);
    for (const int pass : {2, 1, 0}) {
        exact = pass > 0;
        for (const ProsodyTemplate& t : group->second)
            if ((t.emotion == emotion) + (t.strength == strength) >= pass &&
                rest.starts_with(t.phrase) && endsWord(codeAt(rest, t.phrase.size())))
                return &t;
    }
    return nullptr;
}

Markup ProsodyTemplates::convert(std::string_view text, int emotion, int strength,
                                 std::string& out) const {
    out.clear();
    if (byFirst_.empty())
        return {};
    std::vector<size_t> sources;
    const std::string wide = ToFullWidth(text.substr(0, kLongestSearch * 2), &sources);
    size_t character = 0;
    for (size_t at = 0; at < wide.size() && character < kLongestSearch; ++character) {
        const size_t length = characterAt(wide, at);
        const bool free =
            at == 0 || endsWord(codeAt(wide, lastCharacter(std::string_view(wide).substr(0, at))));
        bool exact = false;
        const auto* found = length == 2 && free ? find(std::string_view(wide).substr(at),
                                                       int8_t(emotion), int8_t(strength), exact)
                                                : nullptr;
        if (found) {
            writeBlock(out, *found, exact);
            const size_t end = character + 1 + found->phrase.size() / 2;
            Markup markup{0, int(sources[character]),
                          int(sources[std::min(end, sources.size() - 1)])};
            markup.result = markup.end - markup.start;
            return markup;
        }
        at += length;
    }
    return {};
}

} // namespace tts
