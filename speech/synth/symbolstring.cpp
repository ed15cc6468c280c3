#include "speech/synth/symbolstring.h"

#include "speech/synth/result.h"

#include <algorithm>

namespace synth {

bool IsProsodyData(std::string_view text) {
    return text.starts_with("$PROSODY");
}

bool IsReloadBlock(std::string_view text) {
    return text.starts_with("$RELOAD");
}

int GetProsodyAtributeFlag(std::string_view header) {
    return header.find("MIX") == header.npos ? 0 : kMixFlag;
}

std::string_view Sgets(std::string_view& text, size_t limit) {
    const size_t feed = text.find('\n');
    const size_t length =
        std::min({feed == text.npos ? text.size() : feed + 1, text.size(), limit});
    const std::string_view line = text.substr(0, length);
    text.remove_prefix(length);
    return line;
}

int16_t SymbolReader::next(SymbolBlock& block) {
    if (IsProsodyData(rest_)) {
        const std::string_view header = Sgets(rest_, kLongestLine);
        const size_t end = rest_.find('$');
        if (end == rest_.npos)
            return SyntaxError;
        block.kind = GetProsodyAtributeFlag(header) == kMixFlag ? SymbolBlock::Kind::MixedProsody
                                                                : SymbolBlock::Kind::Prosody;
        block.body = rest_.substr(0, end);
        rest_.remove_prefix(end);
        Sgets(rest_, rest_.size());
        return Ok;
    }
    if (IsReloadBlock(rest_)) {
        Sgets(rest_, kLongestLine);
        std::string_view path = Sgets(rest_, kLongestLine);
        path = path.substr(0, path.find_last_not_of("\r\n") + 1);
        block = {SymbolBlock::Kind::Reload, path};
        Sgets(rest_, rest_.size());
        return Ok;
    }
    // A stray '$' belongs to the phonemes, which then fail as such.
    const size_t end = std::min(rest_.find('$', 1), rest_.size());
    block = {SymbolBlock::Kind::Phonemes, rest_.substr(0, end)};
    rest_.remove_prefix(end);
    return Ok;
}

} // namespace synth
