// Long texts in pieces: each piece ends where a cut is heard least, and the end of its last sound
// is carried over into the next one.

#include "speech/synth/engine.h"
#include "speech/synth/moras.h"
#include "speech/synth/prosodytext.h"
#include "speech/synth/result.h"

#include <algorithm>

namespace {

constexpr int kFinished = 1;

using Labels = std::vector<CDataPrs::Label>;

/// Behind a pause if there is one, else before a vowel, but never in the first half of the room.
int32_t pieceEnd(const Labels& labels, int32_t position, int32_t room) {
    const int32_t limit = position + room;
    if (labels.back().time <= limit)
        return labels.back().time;
    const int32_t earliest = position + std::max(1, room / 2);
    const auto lastBefore = [&](auto&& accepts) {
        for (auto label = labels.rbegin(); label != labels.rend(); ++label)
            if (label->time < limit && label->time >= earliest && accepts(label->name[0]))
                return label->time;
        return 0;
    };
    if (const int32_t pause = lastBefore([](char c) { return c == ',' || c == '.'; }))
        return pause;
    if (const int32_t vowel = lastBefore(synth::isVowel))
        return vowel;
    return limit;
}

/// What still sounds when a symbol is cut in two: its vowel.
SymbolPair heldOn(SymbolPair name) {
    for (const char c : {name[1], name[0]})
        if (synth::isVowel(c) || c == 'x')
            return {c, c};
    return name;
}

CDataPrs pieceOf(const CDataPrs& whole, int32_t from, int32_t to) {
    CDataPrs piece;
    for (const auto& label : whole.Labels()) {
        if (label.time <= from)
            piece.AddLabel(0, label.time == from ? label.name : heldOn(label.name));
        else if (label.time <= to)
            piece.AddLabel(label.time - from, label.name);
    }
    if (piece.Length() < to - from)
        piece.AddLabel(to - from, {'P', 'P'});

    piece.AddPitch(0, static_cast<int16_t>(whole.PitchAt(from)));
    for (const auto& point : whole.PitchPoints())
        if (point.time > from && point.time < to)
            piece.AddPitch(point.time - from, point.value);
    piece.AddPitch(to - from, static_cast<int16_t>(whole.PitchAt(to)));

    piece.AddVolume(0, static_cast<int16_t>(whole.VolumeAt(from)));
    for (const auto& point : whole.VolumePoints())
        if (point.time > from && point.time < to)
            piece.AddVolume(point.time - from, point.value);
    piece.AddVolume(to - from, static_cast<int16_t>(whole.VolumeAt(to)));
    return piece;
}

} // namespace

void CVTRDLL::PrepareSplit(CDataPrs prosody) {
    engine_->split = {true, std::move(prosody), 0, std::vector<int16_t>(Engine::kCarry)};
}

int16_t CVTRDLL::SplitSetKoe(const char* phonemeText) {
    if (!phonemeText)
        return synth::NullArgument;
    CDataPrs prosody;
    const int16_t result = SyntheProsody(phonemeText, prosody);
    PrepareSplit(std::move(prosody));
    return result;
}

int16_t CVTRDLL::SplitSetPrs(const char* prosodyText) {
    if (!prosodyText)
        return synth::NullArgument;
    CDataPrs prosody;
    const int16_t result = ReadProsody(prosodyText, prosody);
    PrepareSplit(std::move(prosody));
    return result;
}

int16_t CVTRDLL::SyntheSplitPrs(const CDataPrs& piece, synth::SampleBuffer buffer) {
    Engine& engine = *engine_;
    std::copy(engine.split.carry.begin(), engine.split.carry.end(), buffer.samples);
    std::fill(buffer.samples + Engine::kCarry, buffer.samples + buffer.count, int16_t{0});
    if (const int16_t result =
            engine.waves.render(piece, *engine.voice, engine.character, buffer, Engine::kCarry / 2))
        return result;
    std::copy_n(buffer.samples + piece.Length(), Engine::kCarry, engine.split.carry.begin());
    return synth::Ok;
}

int16_t CVTRDLL::SplitSynthe(int16_t* samples, long room, long* length) {
    if (!samples || !length)
        return synth::NullArgument;
    Engine::Split& split = engine_->split;
    if (room < Engine::kCarry)
        return synth::RoomTooSmall;
    if (!split.prepared || !engine_->voice)
        return synth::NothingPrepared;
    if (split.position >= split.prosody.Length()) {
        std::copy(split.carry.begin(), split.carry.end(), samples);
        *length = Engine::kCarry;
        split.prepared = false;
        return kFinished;
    }
    if (room == Engine::kCarry)
        return synth::RoomTooSmall;

    const auto pieceRoom = static_cast<int32_t>(
        std::min<long>(room - Engine::kCarry, split.prosody.Length() - split.position));
    const int32_t end = pieceEnd(split.prosody.Labels(), split.position, pieceRoom);
    const CDataPrs piece = pieceOf(split.prosody, split.position, end);
    if (const int16_t result = SyntheSplitPrs(piece, {samples, piece.Length() + Engine::kCarry}))
        return result;
    *length = piece.Length();
    split.position = end;
    return synth::Ok;
}
