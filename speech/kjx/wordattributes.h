#pragma once
// attr.dic and pos.dic, read by wordattr.

#include "speech/dict/wordattr.h"
#include "speech/kjx/dictionary.h"

namespace kjx {

struct AttributeDictionary final : KJX_DIC {
    static constexpr DicType kType = DicType::Attributes;
    AttributeDictionary() : KJX_DIC(kType) {}
    ~AttributeDictionary() override { KjxAdUnload(table, body); }
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    KJX_ATTR_DIC* table = nullptr;
    void* body = nullptr;
};

struct PosDictionary final : KJX_DIC {
    static constexpr DicType kType = DicType::PartsOfSpeech;
    PosDictionary() : KJX_DIC(kType) {}
    ~PosDictionary() override { KjxPdUnload(table, body); }
    static std::unique_ptr<KJX_DIC> load(const KJX_CONTEXT& ctx, const char* path);

    KJX_POS_DIC* table = nullptr;
    void* body = nullptr;
};

} // namespace kjx
