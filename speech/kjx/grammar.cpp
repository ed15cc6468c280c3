#include "speech/kjx/grammar.h"

#include "speech/kjx/context.h"

namespace kjx {

namespace {

/// All value symbols of an attribute.
std::vector<std::string> symbolsOf(const KJX_ATTR_DIC* table, const char* name) {
    std::vector<std::string> symbols;
    const int attribute = KjxAdGetAttrNo(table, name);
    const int count = attribute < 0 ? 0 : KjxAdGetAttrValNum(table, attribute);
    for (int i = 0; i < count; ++i)
        symbols.push_back(KjxAdGetAttrValSym(table, attribute, i));
    return symbols;
}

unsigned indexOf(const std::vector<std::string>& symbols, const std::string& symbol) {
    for (size_t i = 0; i < symbols.size(); ++i)
        if (symbols[i] == symbol)
            return unsigned(i);
    return 0;
}

const char* symbolAt(const std::vector<std::string>& symbols, unsigned i) {
    return i < symbols.size() ? symbols[i].c_str() : "";
}

} // namespace

bool Grammar::update(KJX_CONTEXT& ctx) {
    const auto* attributes = ctx.dics.get<AttributeDictionary>();
    const auto* pos = ctx.dics.get<PosDictionary>();
    matrix_ = ctx.dics.get<ConnectionMatrix>();
    rules_ = ctx.dics.get<RuleDictionary>();
    phraseClasses_ = ctx.dics.get<PhraseClasses>();
    if (!attributes || !pos || !matrix_ || !rules_)
        return false;
    if (version_ == ctx.dics.version())
        return true;
    version_ = ctx.dics.version();

    // Value indexes of both attributes have 8 bits.
    receivingSymbols_ = symbolsOf(attributes->table, "文節受け属性");
    modifyingSymbols_ = symbolsOf(attributes->table, "文節係り属性");
    receivingSymbols_.resize(std::min<size_t>(receivingSymbols_.size(), 256));
    modifyingSymbols_.resize(std::min<size_t>(modifyingSymbols_.size(), 256));
    modifyingCount_ = std::max(unsigned(modifyingSymbols_.size()), 1u);
    classes_.clear();
    for (unsigned u = 0; u < receivingSymbols_.size(); ++u)
        for (unsigned k = 0; k < modifyingCount_; ++k)
            classes_.push_back(phraseClasses_ ? PhraseClassInfo{phraseClasses_->rowOf(u, k),
                                                                phraseClasses_->columnOf(u, k)}
                                              : PhraseClassInfo{});
    rowsAfter_.clear();
    for (const std::string& symbol : modifyingSymbols_)
        rowsAfter_.push_back(kjx::contextRowsAfter(symbol));
    rowsAtHead_ = kjx::contextRowsAfter("");

    const int count = std::min(KjxPdGetEntryNum(pos->table), 0xFFFF);
    pos_.assign(size_t(count), {});
    contextRows_.assign(size_t(count), {});
    for (int code = 0; code < count; ++code) {
        pos_[size_t(code)] = {
            uint16_t(KjxPdGetCost(pos->table, code)), uint8_t(KjxPdGetDepU(pos->table, code)),
            uint8_t(KjxPdGetDepK(pos->table, code)),  matrix_->rowOf(unsigned(code)),
            matrix_->columnOf(unsigned(code)),        rules_->columnOf(unsigned(code))};
        contextRows_[size_t(code)] = contextRowsOf(posName(ctx, code));
    }

    Settings& s = ctx.settings;
    for (PosSetting* setting :
         {&s.numerals.pos, &s.latin.pos, &s.katakana.pos, &s.symbols.pos, &s.hiragana.pos,
          &s.kanji.pos, &s.blanks.pos, &s.others.pos, &s.phraseHead, &s.phraseEnd, &s.epsilon}) {
        setting->code =
            uint16_t(KjxPdGetPosCodeFromSym(pos->table, attributes->table, setting->name.c_str()));
        if (setting->code == kKjxNoPos)
            ctx.log("unknown part of speech in the configuration: " + setting->name);
    }
    for (PhraseClassSetting* setting : {&s.sentenceHead, &s.sentenceEnd, &s.unknownPhrase})
        setting->code = phraseClass(indexOf(receivingSymbols_, setting->receiving),
                                    indexOf(modifyingSymbols_, setting->modifying));
    return true;
}

const char* Grammar::receivingSymbol(uint16_t phraseClass) const {
    return symbolAt(receivingSymbols_, receivingOf(phraseClass));
}

const char* Grammar::modifyingSymbol(uint16_t phraseClass) const {
    return symbolAt(modifyingSymbols_, modifyingOf(phraseClass));
}

} // namespace kjx
