// Contexts, dictionaries, analysis and search: the functions that a caller drives the analyser
// with.

#include "speech/kjx/analysis.h"
#include "speech/kjx/heuristics.h"
#include "speech/kjx/morphcell.h"
#include "speech/kjx/text.h"
#include "speech/kjx/userdictionary.h"

#include <algorithm>
#include <iterator>

using namespace kjx;

void KJX_CONTEXT::log(const std::string& message) {
    copyText(debug.message, int(sizeof debug.message) - 1, message);
}

namespace kjx {

std::string posName(const KJX_CONTEXT& ctx, int posCode) {
    const auto* pos = ctx.dics.get<PosDictionary>();
    const auto* attributes = ctx.dics.get<AttributeDictionary>();
    char name[512] = {};
    if (pos && attributes)
        KjxPdGetSym(pos->table, attributes->table, posCode, name, sizeof name);
    return name;
}

} // namespace kjx

namespace {

constexpr const char* kRequired[] = {"attr.dic", "pos.dic", "morph.dic", "rule.dic", "mtx.dic"};
constexpr const char* kOptional[] = {"mheuristics.dic", "pheuristics.dic", "pccls.dic",
                                     "depend.dic",      "expand.dic",      "connect.dic",
                                     "usr.dic"};

const KJX_ATTR_DIC* attributeTable(const KJX_CONTEXT* ctx) {
    const auto* dic = ctx ? ctx->dics.get<AttributeDictionary>() : nullptr;
    return dic ? dic->table : nullptr;
}

const KJX_POS_DIC* posTable(const KJX_CONTEXT* ctx) {
    const auto* dic = ctx ? ctx->dics.get<PosDictionary>() : nullptr;
    return dic ? dic->table : nullptr;
}

bool isAttribute(const KJX_ATTR_DIC* table, int attribute) {
    return table && attribute >= 0 && attribute < KjxAdGetAttrNum(table);
}

bool isPosColumn(const KJX_POS_DIC* table, int posCode, int column) {
    return table && posCode >= 0 && posCode < table->entryCount && column >= 0 &&
           column < table->columnCount;
}

/// The user dictionary meant: the given one, or the first for null.
UserDictionary* userDictionary(const KJX_CONTEXT* ctx, const KJX_DIC* dic) {
    if (ctx)
        for (const auto& words : ctx->dics.words())
            if (words->type == DicType::UserWords && (!dic || words.get() == dic))
                return static_cast<UserDictionary*>(words.get());
    return nullptr;
}

/// Asks a result of the last search; `failure` when there is no such result.
template <class Result, class Ask>
Result askSearch(KJX_CONTEXT* ctx, int entry, Result failure, Ask ask) {
    return ctx && entry >= 0 && entry < ctx->searchCount ? ask(MorphReader(*ctx, uint16_t(entry)))
                                                         : failure;
}

KJX_DIC* load(KJX_CONTEXT* ctx, const std::string& path) {
    auto dic = loadDictionary(*ctx, path.c_str());
    if (!dic)
        return nullptr;
    clearResults(*ctx); // they may refer to a dictionary that goes now
    KJX_DIC* loaded = dic.get();
    if (!loaded->hasWords()) // it takes the place of the one before it
        std::erase_if(ctx->folderDics,
                      [&](const KJX_DIC* other) { return other->type == loaded->type; });
    return ctx->dics.attach(std::move(dic)) ? loaded : nullptr;
}

} // namespace

extern "C" {

int KjxInit() {
    return 1;
}

int KjxUninit() {
    return 1;
}

KJX_CONTEXT* KjxCreateCtx(const char* configPath) {
    auto settings = Settings::read(configPath);
    if (!settings)
        return nullptr;
    auto ctx = std::make_unique<KJX_CONTEXT>();
    ctx->settings = std::move(*settings);
    return ctx.release();
}

KJX_CONTEXT* KjxCopyCtx(KJX_CONTEXT* ctx) {
    if (!ctx)
        return nullptr;
    auto copy = std::make_unique<KJX_CONTEXT>();
    copy->mode = ctx->mode;
    copy->settings = ctx->settings;
    copy->dics = ctx->dics;
    copy->folder = ctx->folder;
    copy->folderDics = ctx->folderDics;
    copy->debug = ctx->debug;
    return copy.release();
}

int KjxFreeCtx(KJX_CONTEXT* ctx) {
    if (!ctx)
        return 0;
    ctx->dics.detachAll();
    delete ctx;
    return 1;
}

int KjxGetMode(KJX_CONTEXT* ctx, KJX_MODE* mode) {
    if (!ctx || !mode)
        return 0;
    *mode = ctx->mode;
    return 1;
}

int KjxSetMode(KJX_CONTEXT* ctx, const KJX_MODE* mode) {
    if (!ctx || !mode)
        return 0;
    ctx->mode = *mode;
    return 1;
}

int KjxGetErrCode(KJX_CONTEXT* ctx) {
    return ctx ? ctx->error : 0;
}

const char* KjxGetErrMsg(KJX_CONTEXT* ctx) {
    switch (KjxGetErrCode(ctx)) {
    case kKjxNoMatchingReading:
        return "読み仮名指定にマッチする形態素がありません";
    case kKjxNoConfiguration:
        return "設定ファイルが読み込めません";
    default:
        return "";
    }
}

const char* KjxGetDbgMsg(KJX_CONTEXT* ctx) {
    return ctx ? ctx->debug.message : "";
}

// ---- dictionaries --------------------------------------------------------------------------

KJX_DIC* KjxLoadDic(KJX_CONTEXT* ctx, const char* path) {
    return ctx && path ? load(ctx, path) : nullptr;
}

int KjxLoadDicDir(KJX_CONTEXT* ctx, const char* folder) {
    if (!ctx || !folder)
        return 0;
    ctx->folder = folder;
    ctx->folderDics.clear();
    const auto add = [&](const char* name) {
        KJX_DIC* dic = load(ctx, ctx->folder + "/" + name);
        if (dic)
            ctx->folderDics.push_back(dic);
        return dic != nullptr;
    };
    if (!std::all_of(std::begin(kRequired), std::end(kRequired), add))
        return 0;
    std::for_each(std::begin(kOptional), std::end(kOptional), add);
    return 1;
}

KJX_DIC* KjxGetDicNo(KJX_CONTEXT* ctx, const char* name) {
    if (ctx && name)
        for (KJX_DIC* dic : ctx->folderDics)
            if (dic->path == name || dic->path == ctx->folder + "/" + name)
                return dic;
    return nullptr;
}

int KjxUnloadDic(KJX_CONTEXT* ctx, KJX_DIC* dic) {
    if (!ctx)
        return 0;
    // Results may refer to its words.
    clearResults(*ctx);
    std::erase(ctx->folderDics, dic);
    ctx->dics.detach(dic);
    return 1;
}

int KjxGetAttrNum(KJX_CONTEXT* ctx) {
    const auto* table = attributeTable(ctx);
    return table ? KjxAdGetAttrNum(table) : 0;
}

int KjxGetAttrNo(KJX_CONTEXT* ctx, const char* name) {
    const auto* table = attributeTable(ctx);
    return table && name ? KjxAdGetAttrNo(table, name) : -1;
}

const char* KjxGetAttrName(KJX_CONTEXT* ctx, int attribute) {
    const auto* table = attributeTable(ctx);
    return table ? KjxAdGetAttrName(table, attribute) : "";
}

int KjxGetAttrType(KJX_CONTEXT* ctx, int attribute) {
    const auto* table = attributeTable(ctx);
    return isAttribute(table, attribute) ? KjxAdGetAttrType(table, attribute) : 0;
}

int KjxGetAttrValNum(KJX_CONTEXT* ctx, int attribute) {
    const auto* table = attributeTable(ctx);
    return isAttribute(table, attribute) ? KjxAdGetAttrValNum(table, attribute) : 0;
}

const char* KjxGetAttrValSym(KJX_CONTEXT* ctx, int attribute, int value) {
    return value >= 0 && value < KjxGetAttrValNum(ctx, attribute)
               ? KjxAdGetAttrValSym(attributeTable(ctx), attribute, value)
               : "";
}

int KjxGetAttrValVal(KJX_CONTEXT* ctx, int attribute, const char* symbol) {
    const auto* table = attributeTable(ctx);
    return isAttribute(table, attribute) && symbol ? KjxAdGetAttrValVal(table, attribute, symbol)
                                                   : -1;
}

int KjxGetPosSym(KJX_CONTEXT* ctx, int posCode, char* buffer, int length) {
    const auto* table = posTable(ctx);
    return table ? KjxPdGetSym(table, attributeTable(ctx), posCode, buffer, length) : 0;
}

int KjxGetPosCodeFromSym(KJX_CONTEXT* ctx, const char* name) {
    const auto* table = posTable(ctx);
    return table && name ? KjxPdGetPosCodeFromSym(table, attributeTable(ctx), name)
                         : int(kKjxNoPos);
}

int KjxGetWordAttrVal(KJX_CONTEXT* ctx, int posCode, int column) {
    const auto* table = posTable(ctx);
    return isPosColumn(table, posCode, column) ? KjxPdGetWordAttrVal(table, posCode, column) : 0;
}

const char* KjxGetWordAttrSym(KJX_CONTEXT* ctx, int posCode, int column) {
    const auto* table = posTable(ctx);
    return isPosColumn(table, posCode, column)
               ? KjxPdGetWordAttrSym(table, attributeTable(ctx), posCode, column)
               : "";
}

int KjxGetEntryNum(KJX_CONTEXT* ctx) {
    const auto* table = posTable(ctx);
    return table ? KjxPdGetEntryNum(table) : 0;
}

// ---- analysis ------------------------------------------------------------------------------

int KjxAnalyze(KJX_CONTEXT* ctx, const char* text) {
    return ctx && analyzeWhole(*ctx, text);
}

int KjxAnalyzeFirst(KJX_CONTEXT* ctx, const char* text, int* more) {
    return ctx && analyzeFirst(*ctx, text, more);
}

int KjxAnalyzeNext(KJX_CONTEXT* ctx, int* more) {
    return ctx && analyzeNext(*ctx, more);
}

int KjxIsContinue(KJX_CONTEXT* ctx) {
    return ctx && ctx->hasSource && ctx->source.size() > ctx->sentenceStart + ctx->sentenceLength;
}

int KjxLock(KJX_CONTEXT* ctx) {
    if (!ctx || !ctx->cells.ready())
        return 0;
    ++ctx->pins;
    return 1;
}

int KjxUnlock(KJX_CONTEXT* ctx) {
    if (!ctx || !ctx->cells.ready())
        return 0;
    ctx->pins = std::max(ctx->pins - 1, 0);
    return 1;
}

// ---- search --------------------------------------------------------------------------------

int KjxSearchDic(KJX_CONTEXT* ctx, const char* text, const char* posPattern, int capacity,
                 int mode) {
    return ctx && text && posPattern
               ? searchDictionaries(*ctx, text, posPattern, capacity, mode == 1)
               : -1;
}

int KjxSearchGetHyouki(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    return askSearch(ctx, entry, 0,
                     [&](const MorphReader& m) { return m.surface(buffer, length); });
}

int KjxSearchGetKana(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    return askSearch(ctx, entry, 0,
                     [&](const MorphReader& m) { return m.reading(buffer, length); });
}

int KjxSearchGetHat(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    return askSearch(ctx, entry, 0,
                     [&](const MorphReader& m) { return m.pronunciation(buffer, length); });
}

int KjxSearchGetAcc(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    return askSearch(ctx, entry, 0, [&](const MorphReader& m) { return m.accent(buffer, length); });
}

int KjxSearchGetAccType(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    return askSearch(ctx, entry, 0,
                     [&](const MorphReader& m) { return m.accentClass(buffer, length); });
}

int KjxSearchGetPosCode(KJX_CONTEXT* ctx, int entry) {
    return askSearch(ctx, entry, int(kKjxNoPos), [](const MorphReader& m) { return m.posCode(); });
}

const char* KjxSearchGetDicClassName(KJX_CONTEXT* ctx, int entry) {
    return askSearch(ctx, entry, "", [](const MorphReader& m) { return m.dic()->className(); });
}

const char* KjxSearchGetDicFileName(KJX_CONTEXT* ctx, int entry) {
    return askSearch(ctx, entry, "", [](const MorphReader& m) { return m.dic()->path.c_str(); });
}

int KjxClearSearchOut(KJX_CONTEXT* ctx) {
    if (ctx && ctx->searchCount >= 0)
        clearResults(*ctx);
    return 0;
}

// ---- user dictionary, heuristics, pronunciation symbols ------------------------------------

int KjxUdAddEntry(KJX_CONTEXT* ctx, KJX_DIC* dic, const char* surface, const char* reading,
                  int posCode) {
    return KjxUdAddEntryEx(ctx, dic, surface, reading, posCode, nullptr, nullptr);
}

int KjxUdAddEntryEx(KJX_CONTEXT* ctx, KJX_DIC* dic, const char* surface, const char* reading,
                    int posCode, const char* pronunciation, const char* accent) {
    UserDictionary* words = userDictionary(ctx, dic);
    return words ? words->add(surface, reading, posCode, pronunciation, accent) : -1;
}

int KjxUdDeleteEntry(KJX_CONTEXT* ctx, KJX_DIC* dic, int entry) {
    UserDictionary* words = userDictionary(ctx, dic);
    return words ? words->remove(entry) : ctx ? -1 : 0;
}

int KjxUdSave(KJX_CONTEXT* ctx, KJX_DIC* dic, const char* path) {
    UserDictionary* words = userDictionary(ctx, dic);
    return words && words->save(path);
}

int KjxReloadUsrDic() {
    return 0;
}

int KjxUdAddEntForSAPI() {
    return 0;
}

int KjxAddHeuristics(KJX_CONTEXT* ctx, const KjxHeuristicWord* words, int count, int percent) {
    auto* heuristics = ctx ? ctx->dics.get<MorphHeuristics>() : nullptr;
    return heuristics && heuristics->add(words, count, percent);
}

int KjxMakeHat(const char* kana, char* buffer, int length) {
    return KjxMkHat(kana, buffer, length);
}

int KjxCkHat(const char* symbols) {
    return KjxCheckHat(symbols);
}

} // extern "C"
