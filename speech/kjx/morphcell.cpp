#include "speech/kjx/morphcell.h"

#include "speech/kjx/text.h"

namespace kjx {

namespace {

constexpr int kTextBuffer = 1024;

} // namespace

KJX_MC_ENTRY* addMorph(KJX_CONTEXT& ctx, KJX_TARGET& target, int start, int length,
                       uint16_t posCode) {
    uint16_t cell;
    auto* morph = ctx.cells.take<KJX_MC_ENTRY>(cell);
    if (!morph) {
        ctx.fail(kKjxCellsFull);
        return nullptr;
    }
    morph->length = uint16_t(length);
    morph->posCode = posCode;
    Position& position = target.positions[size_t(start)];
    if (position.morphs == kNone)
        position.morphs = cell;
    else
        ctx.cells.at<KJX_MC_ENTRY>(position.lastMorph).next = cell;
    position.lastMorph = cell;
    return morph;
}

KJX_MC_ENTRY* addClassMorph(KJX_CONTEXT& ctx, KJX_TARGET& target, int start, int length,
                            const ClassSetting& characters) {
    auto* morph = addMorph(ctx, target, start, length, characters.pos.code);
    if (morph) {
        morph->entry = uint32_t(target.text.data() - ctx.texts.data()) + uint32_t(start) * 2;
        morph->cost = characters.cost;
    }
    return morph;
}

int MorphReader::surface(char* buffer, int length) const {
    if (dic_)
        return dic_->surface(morph_.entry, buffer, length);
    copyText(buffer, length, surfaceText());
    return 1;
}

int MorphReader::reading(char* buffer, int length) const {
    if (dic_)
        return dic_->reading(morph_.entry, buffer, length);
    const UnknownWord* word = unknownWord();
    copyText(buffer, length, word ? std::string_view(word->reading) : std::string_view());
    return 1;
}

int MorphReader::pronunciation(char* buffer, int length) const {
    if (dic_)
        return dic_->pronunciation(morph_.entry, buffer, length);
    const UnknownWord* word = unknownWord();
    copyText(buffer, length, word ? std::string_view(word->pronunciation) : std::string_view());
    return word != nullptr;
}

int MorphReader::accent(char* buffer, int length) const {
    if (dic_)
        return dic_->accent(morph_.entry, buffer, length);
    copyText(buffer, length, {});
    return 0;
}

int MorphReader::accentClass(char* buffer, int length) const {
    copyText(buffer, length, dic_ ? "" : "ACデフォルト");
    return dic_ != nullptr;
}

int MorphReader::accentAttribute(int attribute) const {
    return dic_ ? dic_->accentAttribute(morph_.entry, attribute) : -1;
}

bool MorphReader::isNested() const {
    return !dic_ && morph_.length == 1 && codeAt(ctx_.texts, morph_.entry) == kPlaceholder;
}

std::string_view MorphReader::surfaceText() const {
    return std::string_view(ctx_.texts).substr(morph_.entry, size_t(morph_.length) * 2);
}

std::string MorphReader::readingText() const {
    std::string text(kTextBuffer, '\0');
    reading(text.data(), kTextBuffer - 1);
    text.resize(text.find('\0'));
    return text;
}

bool mayFollow(KJX_CONTEXT& ctx, uint16_t previous, uint16_t next) {
    const auto& a = ctx.cells.at<KJX_MC_ENTRY>(previous);
    const auto& b = ctx.cells.at<KJX_MC_ENTRY>(next);
    return a.dictionary != b.dictionary || a.dictionary >= ctx.dics.words().size() ||
           ctx.dics.words()[a.dictionary]->mayFollow(a.entry, b.entry);
}

} // namespace kjx
