#pragma once

#include <string>

#include "base/folders.h"

/// Two wave files in turn, so that a speech never overwrites the one that is still heard.
class SpeechFiles {
public:
    SpeechFiles() = default;
    /// `list` keeps the files of two speakers apart.
    SpeechFiles(const WSTRING& folder, int list) : folder_(folder), list_(list) {}

    /// The one to write next.
    WSTRING path() const {
        const std::string name =
            "tts_" + std::to_string(list_) + "_" + std::to_string(next_) + ".wav";
        return JoinPath(folder_, WSTRING::ConstructFromAnsi(name.c_str()));
    }
    void advance() { next_ = 1 - next_; }

private:
    WSTRING folder_;
    int list_ = 0, next_ = 0;
};
