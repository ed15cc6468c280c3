#pragma once

#include "speech/voicebuilder/diphones.h"
#include "speech/voicebuilder/sound.h"

namespace voicebuilder {

/// How a closed mouth opens: with a noise, and then with a voice.
struct Release {
    std::vector<double> burst;
    int voiceTime = 0;
};

/// A diphone as spectra over time. Time 0 is where the second sound begins.
class Recording {
public:
    explicit Recording(const Diphone& diphone);

    int start() const { return -boundary_; }
    int end() const { return length_ - boundary_; }
    /// Beyond the recording its first or last sound goes on.
    Sound at(double time) const;
    Release release() const;

private:
    const Diphone& diphone_;
    int boundary_, length_;
    std::vector<int> times_;
    std::vector<Sound> sounds_;
};

} // namespace voicebuilder
