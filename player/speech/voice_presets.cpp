#include "player/speech/voice_presets.h"

#include "base/record.h"

namespace {

constexpr uint32_t kVersion = 1; // of the list, and of the parameters
constexpr double VOICE_PARAMS::*kFields[] = {&VOICE_PARAMS::speed, &VOICE_PARAMS::pitch,
                                             &VOICE_PARAMS::accent, &VOICE_PARAMS::volume};

bool isField(int field) {
    return field >= 0 && field < VOICE_PARAMS::kFieldCount;
}

} // namespace

double VOICE_PARAMS::Get(int field) const {
    return isField(field) ? this->*kFields[field] : 0;
}

void VOICE_PARAMS::Set(int field, double value) {
    if (isField(field))
        this->*kFields[field] = value > 0 ? std::min(value, 1.0) : 0;
}

bool VOICE_PARAMS::Write(FILEWRITER& writer) const {
    return writeFields(writer, kVersion, speed, pitch, accent, volume);
}

bool VOICE_PARAMS::Read(FILEREADER& reader) {
    double values[kFieldCount];
    if (!readVersion(reader, kVersion) || !readFields(reader, values))
        return false;
    for (int field = 0; field < kFieldCount; ++field) {
        const double value = values[field];
        Set(field, value >= 0 && value <= 1 ? value : defaults().Get(field));
    }
    return true;
}

void VOICE_PRESET_LIST::Add(const char16_t* name, const VOICE_PARAMS& params) {
    presets_.push_back({name, params});
}

int VOICE_PRESET_LIST::Find(const char16_t* name) const {
    for (size_t index = 0; name && index < presets_.size(); ++index)
        if (presets_[index].name == name)
            return int(index);
    return -1;
}

bool VOICE_PRESET_LIST::Get(int index, WSTRING* name, VOICE_PARAMS* params) const {
    if (index < 0 || index >= GetCount())
        return false;
    setOut(name, presets_[size_t(index)].name);
    setOut(params, presets_[size_t(index)].params);
    return true;
}

int VOICE_PRESET_LIST::SetParams(const char16_t* name, const VOICE_PARAMS& params) {
    const int index = Find(name);
    if (index >= 0)
        presets_[size_t(index)].params = params;
    return index;
}

bool VOICE_PRESET_LIST::SelectDefault(const char16_t* name) {
    if (Find(name) < 0)
        return false;
    defaultName_ = name;
    return true;
}

bool VOICE_PRESET_LIST::Write(FILEWRITER& writer) const {
    return writeFields(writer, kVersion, defaultName_, uint32_t(presets_.size())) &&
           std::ranges::all_of(presets_, [&](const VOICE_PRESET& preset) {
               return writeFields(writer, preset.name, preset.params);
           });
}

bool VOICE_PRESET_LIST::Read(FILEREADER& reader) {
    VOICE_PRESET_LIST list;
    uint32_t count = 0;
    if (!readVersion(reader, kVersion) || !readFields(reader, list.defaultName_, count))
        return false;
    // Grows with what is really there, whatever the count says.
    for (; count > 0; --count) {
        VOICE_PRESET& preset = list.presets_.emplace_back();
        if (!readFields(reader, preset.name, preset.params))
            return false;
    }
    *this = std::move(list);
    return true;
}
