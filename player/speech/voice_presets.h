#pragma once

#include <vector>

#include "base/wstring.h"

/// How a voice speaks, each from 0 to 1.
struct VOICE_PARAMS {
    enum Field { kSpeed, kPitch, kAccent, kVolume, kFieldCount };

    double speed = 0, pitch = 0, accent = 0, volume = 0;

    static constexpr VOICE_PARAMS defaults() { return {0.5, 0.5, 0.5, 1.0}; }
    void Clear() { *this = {}; }
    double Get(int field) const;       ///< 0 for what is no Field
    void Set(int field, double value); ///< clamped

    bool Write(FILEWRITER& writer) const;
    /// All or nothing. A value that is out of range takes its default.
    bool Read(FILEREADER& reader);

    bool operator==(const VOICE_PARAMS&) const = default;
};

struct VOICE_PRESET {
    WSTRING name; ///< of the voice
    VOICE_PARAMS params;

    bool operator==(const VOICE_PRESET&) const = default;
};

/// The settings of each voice, and which voice speaks unless another is named.
class VOICE_PRESET_LIST {
public:
    void Clear() { *this = {}; }
    void Assign(const VOICE_PRESET_LIST& other) { *this = other; }
    void Resize(int count) { presets_.resize(size_t(std::max(count, 0))); }
    void Add(const char16_t* name, const VOICE_PARAMS& params);

    int GetCount() const { return int(presets_.size()); }
    int Find(const char16_t* name) const; ///< -1 when there is none
    /// Each out may be null.
    bool Get(int index, WSTRING* name, VOICE_PARAMS* params) const;
    /// Returns the index, -1 when no preset has that name.
    int SetParams(const char16_t* name, const VOICE_PARAMS& params);

    /// False when no preset has that name.
    bool SelectDefault(const char16_t* name);
    /// Any name, or none.
    void SetDefaultName(const WSTRING& name) { defaultName_ = name; }
    WSTRING GetDefaultName() const { return defaultName_; }

    bool Write(FILEWRITER& writer) const;
    /// All or nothing.
    bool Read(FILEREADER& reader);

    auto begin() const { return presets_.begin(); }
    auto end() const { return presets_.end(); }
    bool operator==(const VOICE_PRESET_LIST&) const = default;

private:
    std::vector<VOICE_PRESET> presets_;
    WSTRING defaultName_;
};
