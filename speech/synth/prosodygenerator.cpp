#include "speech/synth/prosodygenerator.h"

#include "speech/synth/moras.h"
#include "speech/synth/phrasecontour.h"
#include "speech/synth/random.h"
#include "speech/synth/result.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cmath>

namespace synth {

namespace {

constexpr int kNoEmphasis = -1;
constexpr int kLongGroup = 30; // moras after which pitch and volume fall no further

bool standsOnItsOwn(char c) {
    return isVowel(c) || c == 'x';
}

/// Reads off the unit that the ear expects: a vowel sounds by what came before it.
class ContextReader {
public:
    explicit ContextReader(char& context) : context_(context) {}

    void apply(AccentPhrase& phrase) {
        for (SymbolPair& mora : phrase.moras) {
            if (standsOnItsOwn(mora[0]))
                mora[0] = context_;
            if (isWhisperedVowel(mora[1]) || mora[1] == 'Q')
                context_ = ';';
            else if (standsOnItsOwn(mora[1]))
                context_ = mora[1];
        }
        if (endsBreathGroup(phrase.following))
            context_ = phrase.following;
        else if (standsOnItsOwn(phrase.following))
            phrase.following = context_;
    }

private:
    char& context_;
};

/// Builds the prosody of one breath group, phrase by phrase.
class GroupProsody {
public:
    GroupProsody(const BreathGroup& group, const VoiceDatabase& voice,
                 const ProsodyFactors& factors, const CEmoParam* emotion, CDataPrs& target)
        : group_(group), voice_(voice), factors_(factors), emotion_(emotion), target_(target) {}

    int16_t add(const AccentPhrase& phrase) {
        const bool last = place_.index + 1 == static_cast<int>(group_.phrases.size());
        place_.moras = static_cast<int>(phrase.moras.size());
        place_.accent = phrase.accent;
        place_.strength = phrase.strength;
        place_.isLast = last;
        place_.mark = group_.mark;
        place_.previousMark = group_.previousMark;
        emphasized_ = drawEmphasis();

        const int32_t start = time_;
        addLabels(phrase);
        if (place_.moras > 0) {
            addMelody(phrase, start);
            addVolume(phrase, start);
        }
        place_.previousAccent = phrase.accent;
        place_.precedingMoras += place_.moras;
        ++place_.index;
        return failed_;
    }

    int16_t close() {
        note(target_.AddLabel(time_, {'P', 'P'}));
        return failed_;
    }

private:
    void note(int16_t result) {
        if (result)
            failed_ = result;
    }

    int drawEmphasis() const {
        if (!emotion_)
            return kNoEmphasis;
        Random random = emphasisRandom.take();
        const bool emphasis = random.draw() < emotion_->emphasisProbability * 327;
        emphasisRandom.putBack(random);
        if (!emphasis)
            return kNoEmphasis;
        return place_.accent > 0 ? place_.accent - 1 : place_.moras - 1;
    }

    /// Value of a field that differs between the first, the middle and the last phrase.
    int slope(const int16_t (&values)[3]) const {
        return values[place_.isFirst() ? 0 : place_.isLast ? 2 : 1];
    }

    int duration(SymbolPair symbol, float factor) const {
        const int samples = static_cast<int>(voice_.durationOf(symbol) * factor);
        return emotion_ ? samples * emotion_->duration / 100 : samples;
    }

    int transition(SymbolPair symbol, float factor) const {
        return symbol[0] == symbol[1] ? 0 : duration(symbol, factor);
    }

    int addLabel(SymbolPair symbol, int length) {
        if (length <= 0)
            return 0;
        note(target_.AddLabel(time_, symbol));
        time_ += length;
        return length;
    }

    void addLabels(const AccentPhrase& phrase) {
        const float factor = phrase.tags.duration * factors_.duration;
        int length = 0;
        if (place_.isFirst() && !phrase.moras.empty()) {
            const SymbolPair leadIn = {';', phrase.moras[0][0]};
            length = addLabel(leadIn, transition(leadIn, factor));
        }
        for (int i = 0; i < place_.moras; ++i) {
            const SymbolPair mora = phrase.moras[i];
            const bool last = i + 1 == place_.moras;
            const char next = last ? phrase.following : phrase.moras[i + 1][0];

            int held = duration(mora, factor);
            if (next == '!' || next == ',' || next == '.' || next == ';')
                held = held * 3 / 2;
            if (i == emphasized_)
                held = std::max(held + emotion_->emphasisLength, held / 4);
            length += addLabel(mora, held);

            const bool open = next == '?' || next == '!';
            const SymbolPair link = {mora[1], open ? '.' : next};
            int linked = transition(link, factor);
            if (next == '?')
                linked *= 4;
            else if (last)
                linked = linked * 3 / 2;
            length += addLabel(link, linked);

            moraLengths_[i] = length;
            length = 0;
        }
    }

    int32_t timeAt(int32_t start, float moras) const {
        const int whole = std::clamp(static_cast<int>(moras), 0, place_.moras);
        for (int i = 0; i < whole; ++i)
            start += moraLengths_[i];
        if (whole < place_.moras)
            start += static_cast<int32_t>((moras - whole) * moraLengths_[whole]);
        return start;
    }

    float phraseBase() const {
        float base =
            voice_.basePitch() -
            voice_.declination() *
                (place_.precedingMoras >= kLongGroup ? 11.7f : place_.precedingMoras * 0.39f);
        if (place_.isFirst() && place_.previousMark == '.')
            base *= 1.05f;
        if (!place_.isFirst() && place_.isLast && place_.mark == '.')
            base *= 0.85f;
        if (place_.strength > 1)
            base *= 1 - (place_.strength - 1) * 0.1f;
        return base;
    }

    float fallPerMora(float base) const {
        float fall = place_.moras > 7 ? base * -0.24f / place_.moras : base * -0.03f;
        if (place_.moras >= 2 && place_.moras <= 4)
            fall *= std::array{2.0f, 1.8f, 1.5f}[place_.moras - 2];
        if (place_.isLast && place_.mark != '!')
            fall *= 1.75f;
        return fall;
    }

    float accentHeight() const {
        float height = factors_.accent * place_.strength;
        if (emotion_)
            height *= emotion_->accent / 100.0f;
        height *= place_.isFirst() ? 1.1f : place_.index > 4 ? 0.52f : 1 - place_.index * 0.12f;
        if (!place_.isFirst() && place_.isLast)
            height *= place_.mark == '.' ? 0.7f : place_.mark == ',' ? 0.75f : 1;
        return height;
    }

    void addMelody(const AccentPhrase& phrase, int32_t start) {
        const float base = phraseBase(), fall = fallPerMora(base);
        float range = voice_.pitchRange(), factor = factors_.pitch * phrase.tags.pitch;
        if (emotion_) {
            factor *= emotion_->pitch / 100.0f;
            if (emphasized_ != kNoEmphasis)
                range += emotion_->emphasisPitchRange;
        }
        const float height = range * accentHeight() * 1.15f;
        for (const Target& target : melodyOf(place_)) {
            float pitch = base + target.moras * fall + height * target.value;
            if (emotion_)
                pitch += std::trunc(target.moras * slope(emotion_->pitchSlope));
            pitch = std::max(pitch, 0.8f * voice_.lowestPitch());
            const float period = kSampleRate / pitch / factor;
            note(target_.AddPitch(timeAt(start, target.moras),
                                  static_cast<int16_t>(std::clamp(period, 1.0f, 32767.0f))));
        }
    }

    void addVolume(const AccentPhrase& phrase, int32_t start) {
        for (const Target& target : volumeOf(place_, phrase.tags.volume)) {
            int percent = static_cast<int>(target.value * 100);
            if (emotion_) {
                const int mora = static_cast<int>(target.moras);
                percent = percent * emotion_->volume / 100;
                if (mora == emphasized_)
                    percent += emotion_->emphasisVolume;
                percent = std::clamp(percent + mora * slope(emotion_->volumeSlope), 20, 200);
            }
            note(target_.AddVolume(timeAt(start, target.moras), static_cast<int16_t>(percent)));
        }
    }

    const BreathGroup& group_;
    const VoiceDatabase& voice_;
    const ProsodyFactors& factors_;
    const CEmoParam* emotion_; // null: the voice speaks without one
    CDataPrs& target_;
    PhrasePlace place_;
    int32_t time_ = 0;
    int emphasized_ = kNoEmphasis;
    std::array<int, kMostMorasInPhrase> moraLengths_{};
    int16_t failed_ = Ok;
};

} // namespace

int16_t ProsodyGenerator::generate(const BreathGroup& group, const VoiceDatabase& voice,
                                   CDataPrs& target) {
    target.Clear();
    GroupProsody prosody(group, voice, factors, emotionSwitch == 0 ? &emotion : nullptr, target);
    ContextReader context(context_);
    for (AccentPhrase phrase : group.phrases) {
        context.apply(phrase);
        if (const int16_t result = prosody.add(phrase))
            return result;
    }
    return prosody.close();
}

} // namespace synth
