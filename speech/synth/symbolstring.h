#pragma once

#include <string>
#include <string_view>

/// The symbol string: what the text engine writes and the synthesizer speaks.
namespace synth {

struct SymbolBlock {
    enum class Kind { Phonemes, Prosody, MixedProsody, Reload };

    Kind kind;
    std::string_view body; // phoneme text, prosody text, or the voice that a reload names
};

/// Cuts a symbol string into its blocks.
class SymbolReader {
public:
    explicit SymbolReader(std::string_view text) : rest_(text) {}

    bool atEnd() const { return rest_.empty(); }
    /// 0, or SyntaxError for a prosody block without an end.
    int16_t next(SymbolBlock& block);

private:
    std::string_view rest_;
};

constexpr size_t kLongestLine = 1023;
constexpr int kMixFlag = 2;

bool IsProsodyData(std::string_view text);
bool IsReloadBlock(std::string_view text);
/// `kMixFlag` when the header of a prosody block asks to be mixed with the block before it, else 0.
int GetProsodyAtributeFlag(std::string_view header);
/// Takes one line off the front of `text`: at most `limit` characters, line feed included. What
/// remains of a longer line is the next one.
std::string_view Sgets(std::string_view& text, size_t limit);

} // namespace synth
