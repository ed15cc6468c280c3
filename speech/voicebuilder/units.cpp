#include "speech/voicebuilder/units.h"

#include "speech/synth/moras.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace voicebuilder {

namespace {

// Two of these make a mora: 150 ms, so about six and a half a second.
constexpr int kOpening = ms(95);       // consonant and vowel
constexpr int kClosing = ms(55);       // from the vowel to the middle of the next consonant
constexpr int kShortestVowel = ms(50); // of the opening
constexpr int kMora = kOpening + kClosing;
constexpr int kWhispered = ms(70);
constexpr int kHeldConsonant = ms(60);
constexpr int kAfterHeld = ms(90);
constexpr int kEnd = ms(60);

constexpr const char* kRounded = "w";   // made from a u
constexpr const char* kVelar = "nasal"; // has another name in each voice
constexpr const char* kLateral = "l";   // the nearest to a Japanese r

constexpr int kVowelJoint = ms(25); // where a vowel turns into the one that all units share

bool isMark(char c) {
    return std::string_view(".,;?!").find(c) != std::string_view::npos;
}
bool isSilentBefore(char c) {
    return isMark(c) || c == 'Q' || synth::isWhisperedVowel(c);
}
bool isVoice(char c) {
    return synth::isVowel(c) || c == 'x';
}

int frames(int length) {
    return std::max(1, (length + kFrameStep / 2) / kFrameStep);
}

void shorten(std::vector<double>& burst, int length) {
    if (static_cast<int>(burst.size()) <= length)
        return;
    burst.resize(length);
    for (int i = 0; i < length / 2; ++i)
        burst[length - 1 - i] *= (i + 0.5) / (length / 2);
}

/// Bends one end of a track towards a sound, so that units which meet there fit together.
void pull(std::vector<VoicedFrame>& track, const Sound& target, int reach, bool atEnd) {
    const int count = std::min<int>(frames(reach), static_cast<int>(track.size()));
    for (int i = 0; i < count; ++i) {
        Sound& sound = track[atEnd ? track.size() - 1 - i : i].voice;
        sound = between(sound, target, 1 - double(i) / count);
    }
}

} // namespace

struct UnitMaker::Consonant {
    enum class Kind {
        Stop,
        Affricate,
        Fricative,
        Hum, // a voice behind a closed or hissing mouth
        Open,
    };

    char letter;
    Kind kind;
    const char* phone;       // whose way into a vowel it has
    const char* burst;       // whose noise opens the mouth
    char noise;              // 0 for none, 'h' takes the colour of the vowel
    double closing, opening; // ms before and behind its middle
    double level;            // of a voiced one, dB below the vowel

    bool isPalatal() const {
        return std::string_view("KGNHBPMRVDLScjJ").find(letter) != std::string_view::npos;
    }
    bool isVoicedStop() const { return kind == Kind::Hum && *burst; }
    bool isVoiced() const { return kind == Kind::Hum || kind == Kind::Open; }
};

const UnitMaker::Consonant* UnitMaker::consonantOf(char letter) {
    using enum Consonant::Kind;
    static const std::vector<Consonant> consonants = [] {
        std::vector<Consonant> all = {
            {'k', Stop, "k", "k", 0, 35, 12, 0},        {'t', Stop, "t", "t", 0, 40, 12, 0},
            {'p', Stop, "p", "p", 0, 42, 15, 0},        {'c', Affricate, "j", "t", 'c', 35, 50, 0},
            {'T', Affricate, "s", "t", 's', 35, 42, 0}, {'s', Fricative, "s", "", 's', 37, 47, 0},
            {'S', Fricative, "j", "", 'S', 37, 47, 0},  {'h', Fricative, "h", "", 'h', 25, 32, 0},
            {'f', Fricative, "f", "", 'f', 28, 32, 0},  {'F', Fricative, "f", "", 'f', 28, 32, 0},
            {'g', Hum, "g", "k", 0, 28, 30, -15},       {'d', Hum, "d", "t", 0, 28, 30, -15},
            {'b', Hum, "b", "p", 0, 30, 32, -15},       {'z', Hum, "s", "", 's', 25, 32, -8},
            {'j', Hum, "j", "", 'S', 25, 35, -8},       {'v', Open, kVelar, "", 0, 25, 25, -3},
            {'n', Open, "n", "", 0, 28, 32, -3},        {'m', Open, "m", "", 0, 30, 34, -3},
            {'r', Open, kLateral, "", 0, 14, 12, -11},  {'y', Open, "j", "", 0, 25, 32, -1},
            {'w', Open, kRounded, "", 0, 28, 32, -4},
        };
        // The others differ from these in the way to the vowel only.
        for (const std::string_view pair :
             {"Kk", "Gg", "Nn", "Hh", "Bb", "Pp", "Mm", "Rr", "Vv", "Dd", "Lt", "Jj"}) {
            Consonant palatal = *std::find_if(all.begin(), all.end(), [&](const Consonant& plain) {
                return plain.letter == pair[1];
            });
            palatal.letter = pair[0];
            all.push_back(palatal);
        }
        return all;
    }();
    const auto found = std::find_if(consonants.begin(), consonants.end(),
                                    [&](const Consonant& one) { return one.letter == letter; });
    return found == consonants.end() ? nullptr : &*found;
}

UnitMaker::UnitMaker(const VoiceSpec& spec)
    : spec_(spec), voice_(spec.recordings), noises_(spec.noises) {
    const auto average5 = [&](const DiphoneVoice& voice, const std::string& phone, double time) {
        std::vector<Sound> sounds;
        for (const char* v : {"a", "i", "u", "e", "o"})
            if (const Diphone* diphone = voice.find(phone, v))
                sounds.push_back(Recording(*diphone).at(time));
        if (sounds.empty())
            throw std::runtime_error("no recording of " + phone);
        return average(sounds);
    };
    hisses_['s'] = average5(voice_, "s", -ms(35));
    hisses_['S'] = average5(noises_, spec.sh, -ms(35));
    hisses_['c'] = average5(noises_, spec.ch, -ms(30));
    hisses_['f'] = average5(voice_, "f", -ms(30));
    hisses_['C'] = between(hisses_['S'], vowel('i'), 0.35); // of "hi"
    for (const char v : std::string_view("aiueo"))
        hisses_[static_cast<char>(v - 'a' + 'A')] = vowel(v); // whispered vowels
}

const std::string& UnitMaker::noiseNames() {
    static const std::string names = "sScfCAIUEO";
    return names;
}

std::vector<double> UnitMaker::noisePower(char name) const {
    std::vector<double> power = hisses_.at(name).power(spec_.stretch);
    double sum = 0;
    for (int i = 0; i < kBins; ++i) {
        // Breath lacks the fall of the voice.
        const double frequency = 11025.0 * i / (kBins - 1);
        if (synth::isWhisperedVowel(name))
            power[i] *= std::pow(std::max(frequency, 100.0) / 1000, frequency < 1000 ? 6 : 1.5);
        else if (frequency < 400)
            power[i] *= std::pow(std::max(frequency, 50.0) / 400, 3);
        sum += power[i] / (kBins - 1);
    }
    for (double& value : power)
        value /= sum;
    return power;
}

double UnitMaker::noiseLevel(char name) const {
    switch (name) {
    case 's':
    case 'S':
    case 'c':
        return spec_.level - spec_.hissing;
    case 'f':
        return spec_.level - 19;
    default:
        return spec_.level - 15;
    }
}

char UnitMaker::noiseOf(const Consonant& consonant, char v) const {
    if (consonant.noise != 'h')
        return consonant.noise;
    if (consonant.isPalatal())
        return 'C';
    const char whispered = synth::isVowel(v) ? static_cast<char>(v - 'a' + 'A') : 'U';
    return whispered == 'I' ? 'C' : whispered;
}

const std::vector<Ingredient>& UnitMaker::ingredients(char vowel) const {
    switch (vowel) {
    case 'a':
        return spec_.a;
    case 'i':
        return spec_.i;
    case 'u':
        return spec_.u;
    case 'e':
        return spec_.e;
    case 'o':
        return spec_.o;
    default:
        return spec_.nasal;
    }
}

double UnitMaker::vowelLevel(char vowel) const {
    const double below = vowel == 'i' || vowel == 'u' ? -2.5
                         : vowel == 'x'               ? -5
                         : vowel == 'a'               ? 0
                                                      : -0.7;
    return spec_.level + below;
}

const Recording& UnitMaker::recording(const std::string& from, const std::string& to) {
    const auto own = [&](const std::string& phone) {
        return phone == kVelar ? spec_.nasal.front().phone : phone;
    };
    return recordedStep(own(from), own(to));
}

const Recording& UnitMaker::recordedStep(const std::string& from, const std::string& to) {
    auto& known = recordings_[from + "-" + to];
    if (!known) {
        const Diphone* diphone = voice_.find(from, to);
        if (!diphone)
            diphone = voice_.find(from + ":", to);
        if (!diphone)
            diphone = voice_.find(from, to + ":");
        if (!diphone)
            throw std::runtime_error("no recording of " + from + "-" + to);
        known = std::make_unique<Recording>(*diphone);
    }
    return *known;
}

namespace {

/// Line frequencies and levels of all ingredients, by their shares.
template <class SoundOf>
Sound mixture(const std::vector<Ingredient>& ingredients, SoundOf&& soundOf) {
    Sound mixed;
    double total = 0;
    for (const auto& [phone, share] : ingredients) {
        total += share;
        const Sound sound = soundOf(phone);
        mixed = total == share ? sound : between(mixed, sound, share / total);
    }
    return mixed;
}

} // namespace

Sound UnitMaker::middleOf(const std::string& vowelPhone, bool opens) {
    std::vector<Sound> middles;
    for (const char* consonant : {"k", "t", "p", "s", "n", "m", "d", "l"}) {
        if (opens) {
            const Recording& opening = recording(consonant, vowelPhone);
            middles.push_back(opening.at(opening.end()));
        }
        const Recording& closing = recording(vowelPhone, consonant);
        middles.push_back(closing.at(closing.start()));
    }
    return average(middles);
}

/// The middle of a vowel, the same for all units that begin or end in it.
Sound UnitMaker::vowel(char v) {
    auto& known = vowels_[v];
    if (known.level < 0) {
        known = mixture(ingredients(v),
                        [&](const std::string& phone) { return middleOf(phone, v != 'x'); });
        known.level = vowelLevel(v);
    }
    return known;
}

/// Between the lips of a w and a vowel; few languages have such recordings.
Sound UnitMaker::rounded(char v, double time) {
    auto& known = vowels_['w'];
    if (known.level < 0) {
        // Lips are a little further apart than for the recorded u.
        known = between(middleOf("o", true), middleOf("u", true), 0.75);
        known.level = spec_.level + consonantOf('w')->level;
    }
    const double way = std::clamp((time + ms(18)) / ms(60), 0.0, 1.0);
    return between(known, vowel(v), way * way * (3 - 2 * way));
}

Sound UnitMaker::opening(const std::string& phone, char v, double time) {
    if (phone == kRounded)
        return rounded(v, time);
    return mixture(ingredients(v), [&](const std::string& vowelPhone) {
        const Recording& source = recording(phone, vowelPhone);
        Sound sound = source.at(time);
        sound.level += vowelLevel(v) - source.at(source.end()).level;
        return sound;
    });
}

Sound UnitMaker::closing(char v, const std::string& phone, double time) {
    if (phone == kRounded)
        return rounded(v, -time);
    return mixture(ingredients(v), [&](const std::string& vowelPhone) {
        const Recording& source = recording(vowelPhone, phone);
        Sound sound = source.at(time);
        sound.level += vowelLevel(v) - source.at(source.start()).level;
        return sound;
    });
}

/// The middle of a voiced consonant. Beside i and e it sounds a little different than elsewhere.
Sound UnitMaker::centre(const Consonant& consonant, char v) {
    const bool hum = consonant.kind == Consonant::Kind::Hum;
    const bool front = !hum && (consonant.isPalatal() || v == 'i' || v == 'e');
    const char plain = static_cast<char>(std::tolower(consonant.letter));
    auto& known = centres_[{hum ? 'b' : plain, front ? 'i' : 'a'}];
    if (known.level < 0) {
        const std::string phone = hum ? "b" : consonant.phone;
        std::vector<Sound> middles;
        for (const char near : std::string_view(front ? "ie" : "auo"))
            middles.push_back(opening(phone, near, -ms(phone == kLateral ? 20 : 25)));
        known = average(middles);
        known.level = 0;
    }
    Sound sound = known;
    sound.level = spec_.level + consonant.level;
    return sound;
}

Release UnitMaker::release(const std::string& phone, char v) {
    const std::string& vowelPhone = ingredients(v).front().phone;
    const Recording& source = recording(phone, vowelPhone);
    Release release = source.release();
    const double gain = std::pow(10, (vowelLevel(v) - source.at(source.end()).level) / 20);
    for (double& sample : release.burst)
        sample *= gain;
    return release;
}

void UnitMaker::addConsonantNoise(UnitSound& unit, const Consonant& consonant, char v, int start,
                                  int length, bool fadesIn, bool fadesOut) const {
    const char name = noiseOf(consonant, v);
    unit.noiseStart = start;
    unit.noiseLength = length;
    const int count = std::max(2, length / ms(8));
    for (int i = 0; i < count; ++i) {
        double below = 0;
        if (fadesIn && i < 2)
            below = i ? 4 : 11;
        if (fadesOut && count - 1 - i < 2)
            below = std::max(below, i == count - 1 ? 8.0 : 3.0);
        unit.noise.push_back({name, noiseLevel(name) - below});
    }
}

UnitSound UnitMaker::openMora(const Consonant& consonant, char v) {
    using enum Consonant::Kind;
    UnitSound unit;
    unit.length = kOpening;
    const bool palatal = consonant.isPalatal();
    const std::string phone = palatal ? "j" : consonant.phone;
    const int before = ms(consonant.opening);
    const char burstVowel = palatal ? 'i' : v;

    switch (consonant.kind) {
    case Stop:
        unit.burstStart = before;
        unit.burst = release(consonant.burst, burstVowel).burst;
        unit.voicedStart = before + static_cast<int>(unit.burst.size());
        break;
    case Affricate:
        addConsonantNoise(unit, consonant, v, ms(12), before, false, true);
        unit.voicedStart = ms(12) + before;
        break;
    case Fricative:
        addConsonantNoise(unit, consonant, v, 0, before, false, true);
        unit.voicedStart = before - ms(4);
        break;
    case Hum:
        if (consonant.isVoicedStop()) {
            unit.burst = release(consonant.burst, burstVowel).burst;
            shorten(unit.burst, ms(12));
            unit.burstStart = before - ms(4);
        }
        for (int i = 0; i < frames(before); ++i) {
            VoicedFrame frame{centre(consonant, v)};
            frame.hiss = consonant.noise;
            frame.hissLevel = consonant.noise ? noiseLevel(consonant.noise) - 5 : 0;
            unit.voiced.push_back(frame);
        }
        break;
    case Open:
        if (palatal)
            unit.voiced.assign(frames(before), {centre(consonant, v)});
        break;
    }
    unit.length = std::max(unit.length, unit.voicedStart + kShortestVowel);
    unit.voicedLength = unit.length - unit.voicedStart;

    // Other languages take their time from a j to the vowel.
    const double speed = palatal ? 2 : 1;
    double time = palatal                    ? -ms(5)
                  : consonant.kind == Open   ? -before
                  : consonant.letter == 'h'  ? ms(5)
                  : consonant.isVoicedStop() ? -ms(3) // its voice never stopped
                                             : release(consonant.phone, v).voiceTime;
    for (int i = static_cast<int>(unit.voiced.size()); i < frames(unit.voicedLength); ++i) {
        unit.voiced.push_back({opening(phone, v, time)});
        time += kFrameStep * speed;
    }
    if (consonant.kind == Open && !palatal)
        pull(unit.voiced, centre(consonant, v), before, false);
    pull(unit.voiced, vowel(v), palatal ? ms(35) : kVowelJoint, true);
    return unit;
}

UnitSound UnitMaker::whisperedMora(const Consonant& consonant, char v) {
    UnitSound unit;
    unit.length = kWhispered;
    int start = 0;
    if (consonant.kind == Consonant::Kind::Stop) {
        unit.burstStart = ms(consonant.opening);
        unit.burst = release(consonant.burst, v).burst;
        start = unit.burstStart + static_cast<int>(unit.burst.size());
    } else if (consonant.kind == Consonant::Kind::Affricate) {
        start = ms(12);
    }
    const int length = unit.length - start;
    addConsonantNoise(unit, consonant, v, start, length, false, true);
    if (!consonant.noise) {
        const char breath = v == 'i' ? 'C' : static_cast<char>(v - 'a' + 'A');
        for (NoiseFrame& frame : unit.noise)
            frame = {breath, frame.level - noiseLevel(frame.name) + noiseLevel(breath)};
    }
    // Breath runs out slowly, most of all at the end of a sentence.
    const size_t half = unit.noise.size() / 2;
    for (size_t i = half; i < unit.noise.size(); ++i)
        unit.noise[i].level -= 8.0 * static_cast<double>(i - half) / static_cast<double>(half);
    return unit;
}

UnitSound UnitMaker::closeVowel(char v, const Consonant& consonant) {
    using enum Consonant::Kind;
    UnitSound unit;
    unit.length = kClosing;
    unit.spreads = true;
    const int behind = ms(consonant.closing);
    const bool voiced = consonant.isVoiced();
    unit.voicedLength = voiced ? unit.length : unit.length - behind;
    const std::string phone = consonant.phone;
    const int count = frames(unit.voicedLength);
    for (int i = 0; i < count; ++i) {
        const double time = behind - unit.length + i * kFrameStep;
        // Nasals before consonants have no recordings of their own in every voice.
        VoicedFrame frame{v == 'x' ? vowel('x') : closing(v, phone, time)};
        if (voiced && consonant.noise && time > 0) {
            frame.hiss = consonant.noise;
            frame.hissLevel = noiseLevel(consonant.noise) - 6;
        }
        unit.voiced.push_back(frame);
    }
    pull(unit.voiced, vowel(v), kVowelJoint, false);
    if (voiced)
        pull(unit.voiced, centre(consonant, v), behind, true);
    else
        unit.voiced.back().voice.level -= 7;
    if (consonant.kind == Fricative)
        addConsonantNoise(unit, consonant, v, unit.length - behind - ms(4), behind + ms(4), true,
                          false);
    return unit;
}

/// From silence, or from a consonant that was held or whispered, to the middle of the next one.
UnitSound UnitMaker::leadIn(const Consonant& consonant, char before) {
    using enum Consonant::Kind;
    UnitSound unit;
    const bool fromSilence = isMark(before);
    unit.length = fromSilence ? ms(consonant.closing) : before == 'Q' ? kAfterHeld : kClosing;
    if (consonant.kind == Fricative)
        addConsonantNoise(unit, consonant, 'u', 0, unit.length, fromSilence, false);
    if (!consonant.isVoiced())
        return unit;
    unit.voicedStart = unit.length - ms(consonant.closing);
    unit.voicedLength = ms(consonant.closing);
    const int count = frames(unit.voicedLength);
    for (int i = 0; i < count; ++i) {
        VoicedFrame frame{centre(consonant, 'a')};
        frame.voice.level -= 14.0 * (count - 1 - i) / count;
        if (consonant.noise) {
            frame.hiss = consonant.noise;
            frame.hissLevel = noiseLevel(consonant.noise) - 6;
        }
        unit.voiced.push_back(frame);
    }
    return unit;
}

UnitSound UnitMaker::hold(char v) {
    UnitSound unit;
    unit.length = unit.voicedLength = kMora;
    unit.spreads = true;
    unit.voiced.assign(1, {vowel(v)});
    return unit;
}

UnitSound UnitMaker::onset(char v) {
    UnitSound unit = hold(v);
    unit.length = unit.voicedLength = kOpening;
    unit.spreads = false;
    unit.voiced.assign(frames(unit.length), {vowel(v)});
    constexpr double kRise[] = {-13, -6, -2.5, -1};
    for (size_t i = 0; i < std::size(kRise); ++i)
        unit.voiced[i].voice.level += kRise[i];
    return unit;
}

UnitSound UnitMaker::end(char v) {
    UnitSound unit = hold(v);
    unit.length = unit.voicedLength = kEnd;
    const int count = frames(unit.length);
    unit.voiced.assign(count, {vowel(v)});
    for (int i = 0; i < count; ++i)
        unit.voiced[i].voice.level -= 24 * std::pow(double(i) / (count - 1), 3);
    return unit;
}

UnitSound UnitMaker::change(char from, char to) {
    UnitSound unit = hold(to);
    unit.spreads = false;
    unit.voiced.clear();
    constexpr double kStart = ms(10), kGlide = ms(65);
    for (int i = 0; i < frames(unit.length); ++i) {
        const double way = std::clamp((i * kFrameStep - kStart) / kGlide, 0.0, 1.0);
        unit.voiced.push_back({between(vowel(from), vowel(to), way * way * (3 - 2 * way))});
    }
    return unit;
}

std::optional<UnitSound> UnitMaker::make(char first, char second) {
    const Consonant* before = consonantOf(first);
    const Consonant* behind = consonantOf(second);
    if (first == 'Q' && second == 'Q') {
        UnitSound silence;
        silence.length = kHeldConsonant;
        return silence;
    }
    if (isVoice(first) && first == second)
        return hold(first);
    if (before && synth::isVowel(second))
        return openMora(*before, second);
    if (before && synth::isWhisperedVowel(second))
        return whisperedMora(*before, static_cast<char>(std::tolower(second)));
    if (isMark(first) && isVoice(second))
        return onset(second);
    if (isVoice(first) && isVoice(second))
        return change(first, second);
    if (isVoice(first) && behind)
        return closeVowel(first, *behind);
    if (isVoice(first) && second == 'Q')
        return closeVowel(first, *consonantOf('t'));
    if (isVoice(first) && isMark(second))
        return end(first);
    if (isSilentBefore(first) && behind) {
        UnitSound unit = leadIn(*behind, first);
        if (isMark(first) && unit.noise.empty() && unit.voiced.empty())
            return {}; // a stop begins with silence anyway
        return unit;
    }
    return {};
}

} // namespace voicebuilder
