#include "speech/kjx/dictionary.h"

#include "speech/kjx/connection.h"
#include "speech/kjx/context.h"
#include "speech/kjx/expansion.h"
#include "speech/kjx/heuristics.h"
#include "speech/kjx/morphdictionary.h"
#include "speech/kjx/phraseclasses.h"
#include "speech/kjx/ruledictionary.h"
#include "speech/kjx/userdictionary.h"
#include "speech/kjx/wordattributes.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace kjx {

namespace {

using Loader = std::unique_ptr<KJX_DIC> (*)(const KJX_CONTEXT&, const char* path);

struct KJX_DIC_TYPE {
    std::string_view text; // at the start of the file
    Loader load;
};

constexpr KJX_DIC_TYPE kTypes[kDicTypeCount] = {
    {"VELT KJX2 ATTR DIC\n", AttributeDictionary::load},
    {"VELT KJX2 POS DIC\n", PosDictionary::load},
    {"VELT KJX2 MTX DIC\n", ConnectionMatrix::load},
    {"VELT KJX2 RULE DIC\n", RuleDictionary::load},
    {"VELT KJX2 MORPH DIC\n", MorphDictionary::load},
    {"VELT KJX2 PHEURISTICS DIC\n", PhraseHeuristics::load},
    {"VELT KJX2 MHEURISTICS DIC\n", MorphHeuristics::load},
    {"VELT KJX2 PHRASE CLASS DIC\n", PhraseClasses::load},
    {"VELT KJX2 DEPEND DIC\n", DependencyTable::load},
    {"VELT KJX2 EXPAND DIC\n", ExpansionTable::load},
    {"VELT KJX2 CONNECT DIC\n", ConnectionRules::load},
    {kUdVersion, UserDictionary::load},
};

constexpr size_t kTypeTextSize = 64;

std::string readTypeText(const char* path) {
    std::string text(kTypeTextSize, '\0');
    std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path, "rb"), std::fclose);
    if (!file || std::fread(text.data(), 1, text.size(), file.get()) != text.size())
        return {};
    text.resize(strnlen(text.data(), text.size()));
    return text;
}

} // namespace

std::unique_ptr<KJX_DIC> loadDictionary(const KJX_CONTEXT& ctx, const char* path) {
    if (!path)
        return nullptr;
    const std::string text = readTypeText(path);
    const auto row = std::find_if(std::begin(kTypes), std::end(kTypes),
                                  [&](const KJX_DIC_TYPE& t) { return t.text == text; });
    if (row == std::end(kTypes))
        return nullptr;
    auto dic = row->load(ctx, path);
    if (dic)
        dic->path = path;
    return dic;
}

bool Dictionaries::attach(std::unique_ptr<KJX_DIC> dic) {
    const bool hasWords = dic->hasWords();
    if (hasWords && words_.size() >= kMaxWordDictionaries)
        return false;
    ++version_;
    if (hasWords) {
        words_.emplace_back(static_cast<KJX_WORDDIC_OPS*>(dic.release()));
    } else {
        auto& slot = slots_[size_t(dic->type)];
        slot = DicRef<KJX_DIC>(dic.release());
    }
    return true;
}

void Dictionaries::detach(const KJX_DIC* dic) {
    const auto word =
        std::find_if(words_.begin(), words_.end(), [&](const auto& w) { return w.get() == dic; });
    const auto slot = std::find_if(slots_.begin(), slots_.end(),
                                   [&](const auto& s) { return s && s.get() == dic; });
    if (word != words_.end()) {
        word->get()->detached();
        words_.erase(word);
    } else if (slot != slots_.end()) {
        *slot = {};
    } else {
        return;
    }
    ++version_;
}

void Dictionaries::detachAll() {
    while (!words_.empty())
        detach(words_.back().get());
    slots_ = {};
    ++version_;
}

std::unique_ptr<KJX_DIC> AttributeDictionary::load(const KJX_CONTEXT&, const char* path) {
    auto dic = std::make_unique<AttributeDictionary>();
    char header[kTypeTextSize];
    if (!KjxAdLoad(path, &dic->table, &dic->body, header, sizeof header))
        return nullptr;
    return dic;
}

std::unique_ptr<KJX_DIC> PosDictionary::load(const KJX_CONTEXT& ctx, const char* path) {
    const auto* attributes = ctx.dics.get<AttributeDictionary>();
    auto dic = std::make_unique<PosDictionary>();
    char header[kTypeTextSize];
    if (!attributes ||
        !KjxPdLoad(path, attributes->table, &dic->table, &dic->body, header, sizeof header))
        return nullptr;
    return dic;
}

} // namespace kjx
