#include "speech/synth/engine.h"
#include "speech/synth/prosodytext.h"
#include "speech/synth/result.h"
#include "speech/synth/symbolstring.h"

#include <algorithm>
#include <filesystem>
#include <utility>

double gainOfVoice(std::string_view fileName) {
    return fileName == "ZEST3_VOICE.phd7" ? 3 : 1;
}

CVtrKP::CVtrKP() = default;
CVtrKP::~CVtrKP() = default;
CVtrKP& CVtrKP::operator=(const CVtrKP& other) = default;

int16_t CVtrKP::InitDataSS(const char* path) {
    path_ = std::string_view(path ? path : "").substr(0, kLongestPath);
    return CVTRDLL::InitDataSS(path_.c_str());
}

/// The name comes out of the spoken text, so only its last part counts, and only a voice that lies
/// beside the loaded one is opened.
int16_t CVtrKP::SwitchVoice(std::string_view name) {
    const std::filesystem::path file(name.substr(name.find_last_of("/\\") + 1));
    if (!file.has_filename() || file == "." || file == "..")
        return synth::FileNotReadable;
    const std::filesystem::path own(path_);
    engine_->waves.setLevel(level_ * static_cast<float>(gainOfVoice(file.native()) /
                                                        gainOfVoice(own.filename().native())));
    return CVTRDLL::InitDataSS((own.parent_path() / file).c_str());
}

void CVtrKP::SetLevel(float factor) {
    level_ = factor;
    engine_->waves.setLevel(factor);
}

int16_t CVtrKP::SynthePhoneme(std::string_view phonemeText, synth::SampleBuffer buffer,
                              long* length) {
    return GetLenAndSynthe(phonemeText, buffer, length);
}

int16_t CVtrKP::SyntheProsody(std::string_view prosodyText, synth::SampleBuffer buffer,
                              long* length) {
    CDataPrs prosody;
    if (const int16_t result = ReadProsody(prosodyText, prosody))
        return result;
    return SyntheFromProsody(prosody, buffer, length);
}

int16_t CVtrKP::Synthe(const char* symbolString, int16_t* samples, long* length) {
    if (!symbolString || !length)
        return synth::NullArgument;
    const long room = samples ? std::max(0L, *length) : 0;
    if (samples)
        std::fill_n(samples, room, int16_t{0});
    const auto bufferFrom = [&](long start) {
        return samples ? synth::SampleBuffer{samples + std::min(start, room),
                                             std::max(0L, room - start)}
                       : synth::SampleBuffer{};
    };

    const auto voice = engine_->voice;
    const CCharacter character = engine_->character;
    long start = 0, end = 0; // of the last block
    int16_t result = synth::Ok;
    synth::SymbolReader reader(symbolString);
    while (!result && !reader.atEnd()) {
        synth::SymbolBlock block;
        result = reader.next(block);
        if (result)
            break;
        using Kind = synth::SymbolBlock::Kind;
        if (block.kind == Kind::Reload) {
            result = SwitchVoice(block.body);
            continue;
        }
        if (block.kind != Kind::MixedProsody)
            start = end;
        long spoken = 0;
        result = block.kind == Kind::Phonemes
                     ? SynthePhoneme(block.body, bufferFrom(start), &spoken)
                     : SyntheProsody(block.body, bufferFrom(start), &spoken);
        if (!result)
            end = std::max(end, start + spoken);
    }
    if (engine_->voice != voice) {
        engine_->voice = voice;
        engine_->character = character;
    }
    engine_->waves.setLevel(level_);
    if (!result)
        *length = samples ? std::min(end, room) : end;
    return result;
}

int16_t CVtrKP::KoePrsToPrsBin(std::string_view symbolString, CDataPrs& prosody) {
    prosody.Clear();
    synth::SymbolReader reader(symbolString);
    while (!reader.atEnd()) {
        synth::SymbolBlock block;
        if (const int16_t result = reader.next(block))
            return result;
        if (block.kind == synth::SymbolBlock::Kind::Reload)
            continue;
        CDataPrs part;
        if (const int16_t result = block.kind == synth::SymbolBlock::Kind::Phonemes
                                       ? CVTRDLL::SyntheProsody(block.body, part)
                                       : ReadProsody(block.body, part))
            return result;
        if (const int16_t result = prosody.Append(part))
            return result;
    }
    return synth::Ok;
}

int16_t CVtrKP::SplitSetKP(const char* symbolString) {
    if (!symbolString)
        return synth::NullArgument;
    CDataPrs prosody;
    const int16_t result = KoePrsToPrsBin(symbolString, prosody);
    PrepareSplit(std::move(prosody));
    return result;
}
