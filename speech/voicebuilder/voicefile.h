#pragma once

#include "speech/voicebuilder/codebook.h"

#include <cstdint>
#include <map>
#include <string>

namespace voicebuilder {

/// Writes the voice file that the synthesizer loads. `notice` goes into its header.
/// Throws std::runtime_error when the voice does not fit the format.
void writeVoice(const VoiceSpec& spec, const std::string& notice, const std::string& path);

} // namespace voicebuilder
