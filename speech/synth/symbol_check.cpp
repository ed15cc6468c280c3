#include "speech/synth/symbol_check.h"

#include "speech/synth/moras.h"
#include "speech/synth/phonemetext.h"
#include "speech/synth/prosodytext.h"
#include "speech/synth/result.h"
#include "speech/synth/symbolstring.h"

namespace synth {

namespace {

constexpr size_t kShownCharacters = 200;

void noteUnknownMoras(const std::vector<BreathGroup>& groups, std::string& unknown) {
    for (const auto& group : groups)
        for (const auto& phrase : group.phrases)
            for (const auto& mora : phrase.moras)
                if (!isKnownMora(mora[0], mora[1]))
                    unknown.append(mora.data(), 2).append(" ");
}

} // namespace

SymbolFault checkSymbolString(std::string_view text) {
    SymbolFault fault;
    SymbolReader reader(text);
    while (!reader.atEnd()) {
        SymbolBlock block;
        fault.code = reader.next(block);
        if (!fault && block.kind == SymbolBlock::Kind::Phonemes) {
            std::vector<BreathGroup> groups;
            fault.code = readPhonemeText(block.body, groups);
            noteUnknownMoras(groups, fault.unknown);
        } else if (!fault && block.kind != SymbolBlock::Kind::Reload) {
            CDataPrs prosody;
            fault.code = readProsodyText(block.body, prosody, {});
        }
        if (fault) {
            fault.where = block.body.substr(0, kShownCharacters);
            break;
        }
    }
    return fault;
}

} // namespace synth
