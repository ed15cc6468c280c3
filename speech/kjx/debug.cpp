// What a test tool can see of a context: cells, boundaries, dictionary tables and the word lattice.

#include "speech/kjx/graph.h"
#include "speech/kjx/text.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

using namespace kjx;

namespace {

constexpr size_t kMaxLine = 10244;

void print(KJX_CONTEXT* ctx, const char* format, ...) {
    char line[kMaxLine];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    if (ctx->debug.print)
        ctx->debug.print(ctx->debug.user, line);
    else
        std::fputs(line, stdout);
}

const void* pinnedCells(const KJX_CONTEXT* ctx) {
    return ctx && ctx->pins ? ctx->cells.data() : nullptr;
}

bool isCell(const KJX_CONTEXT* ctx, int entry) {
    return ctx && ctx->cells.ready() && entry >= 0 && size_t(entry) < ctx->cells.used();
}

const Position* positionAt(const KJX_TARGET* target, int position) {
    return target && position >= 0 && position <= target->length()
               ? &target->positions[size_t(position)]
               : nullptr;
}

const Annotation* annotation(const KJX_TARGET* target, int position, Annotation::Kind kind) {
    const Position* at = positionAt(target, position);
    return at ? at->find(kind) : nullptr;
}

/// Field `n` of a part-of-speech name.
std::string_view posField(std::string_view name, int n) {
    for (; n > 0; --n) {
        const size_t colon = name.find(':'); // never a trail byte
        if (colon == std::string_view::npos)
            return {};
        name.remove_prefix(colon + 1);
    }
    return name.substr(0, name.find(':'));
}

template <class Dic, class Ask>
int askDic(const KJX_CONTEXT* ctx, Ask ask) {
    const auto* dic = ctx ? ctx->dics.get<Dic>() : nullptr;
    return dic ? ask(*dic) : 0;
}

int askPos(const KJX_CONTEXT* ctx, int posCode, int (*get)(const KJX_POS_DIC*, int)) {
    return askDic<PosDictionary>(ctx, [&](const PosDictionary& dic) {
        return posCode >= 0 && posCode < dic.table->entryCount ? get(dic.table, posCode) : 0;
    });
}

std::string surfaceOf(KJX_CONTEXT& ctx, uint16_t cell) {
    char text[1024];
    MorphReader(ctx, cell).surface(text, sizeof text - 1);
    return text;
}

} // namespace

extern "C" {

int DbgSetDbgOption(KJX_CONTEXT* ctx, const KjxDebug* options) {
    if (!ctx || !options)
        return 0;
    ctx->debug = *options;
    return 1;
}

int DbgGetDbgOption(KJX_CONTEXT* ctx, KjxDebug* options) {
    if (!ctx || !options)
        return 0;
    *options = ctx->debug;
    return 1;
}

int DbgLockBlk(KJX_CONTEXT* ctx) {
    return KjxLock(ctx);
}

int DbgUnlockBlk(KJX_CONTEXT* ctx) {
    return KjxUnlock(ctx);
}

// All kinds of cells lie in one block.
const void* DbgGetMcEntBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}
const void* DbgGetMgStateBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}
const void* DbgGetMgTransBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}
const void* DbgGetMgActiveBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}
const void* DbgGetPcEntBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}
const void* DbgGetPgStateBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}
const void* DbgGetPgTransBlk(KJX_CONTEXT* ctx) {
    return pinnedCells(ctx);
}

int DbgGetCellEntNum(KJX_CONTEXT* ctx) {
    return ctx && ctx->cells.ready() ? int(ctx->cells.used()) : -1;
}

int DbgGetCellMaxUsedNum(KJX_CONTEXT* ctx) {
    return ctx && ctx->cells.ready() ? int(ctx->cells.peak()) : -1;
}

int DbgGetCellMaxNo(KJX_CONTEXT* ctx) {
    return DbgGetCellMaxUsedNum(ctx);
}

KJX_TARGET* DbgGetTarget(KJX_CONTEXT* ctx) {
    return KjxExGetTopTarget(ctx);
}

KJX_TARGET* DbgGetPsTarget(KJX_TARGET* target, int position) {
    const Annotation* note = annotation(target, position, Annotation::Nested);
    return note ? note->target.get() : nullptr;
}

const char* DbgGetPsKana(KJX_TARGET* target, int position) {
    const Annotation* note = annotation(target, position, Annotation::Reading);
    return note ? note->text.c_str() : nullptr;
}

const char* DbgGetPsOption(KJX_TARGET* target, int position) {
    const Annotation* note = annotation(target, position, Annotation::Option);
    return note ? note->text.c_str() : nullptr;
}

int DbgGetPsMcEntNo(KJX_TARGET* target, int position) {
    const Position* at = positionAt(target, position);
    return at ? at->morphs : kNone;
}

int DbgGetPsPcEntNo(KJX_TARGET* target, int position) {
    const Position* at = positionAt(target, position);
    return at ? at->phrases : kNone;
}

int DbgGetMcEntHyouki(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    return isCell(ctx, entry) && MorphReader(*ctx, uint16_t(entry)).surface(buffer, length);
}

int DbgIsUnknownMcEnt(KJX_CONTEXT* ctx, int entry) {
    return isCell(ctx, entry) && MorphReader(*ctx, uint16_t(entry)).isUnknown();
}

int DbgGetMcEntStr(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    if (!isCell(ctx, entry))
        return 0;
    const std::string name = posName(*ctx, MorphReader(*ctx, uint16_t(entry)).posCode());
    std::string text = surfaceOf(*ctx, uint16_t(entry));
    text.append(":").append(posField(name, 1)).append(":").append(posField(name, 5));
    copyText(buffer, length, text);
    return 1;
}

int DbgGetMcEntFullStr(KJX_CONTEXT* ctx, int entry, char* buffer, int length) {
    if (!isCell(ctx, entry))
        return 0;
    const MorphReader morph(*ctx, uint16_t(entry));
    const auto& cell = ctx->cells.at<KJX_MC_ENTRY>(uint16_t(entry));
    const int joinClass = morph.joinClass();
    const std::string text = surfaceOf(*ctx, uint16_t(entry)) + ":" + morph.readingText() + ":" +
                             posName(*ctx, morph.posCode()) + ":" + std::to_string(cell.cost) +
                             "[複合" + (joinClass <= 2 ? "T" : "F") + ":自立" +
                             (joinClass % 2 ? "T" : "F") + "] ref=" + std::to_string(cell.inUse);
    copyText(buffer, length, text);
    return 1;
}

int DbgPdGetEntryNum(KJX_CONTEXT* ctx) {
    return KjxGetEntryNum(ctx);
}
int DbgPdGetCost(KJX_CONTEXT* ctx, int posCode) {
    return askPos(ctx, posCode, KjxPdGetCost);
}
int DbgPdGetDepU(KJX_CONTEXT* ctx, int posCode) {
    return askPos(ctx, posCode, KjxPdGetDepU);
}
int DbgPdGetDepK(KJX_CONTEXT* ctx, int posCode) {
    return askPos(ctx, posCode, KjxPdGetDepK);
}

int DbgGetDepUFromPcClass(KJX_CONTEXT* ctx, int phraseClass) {
    return ctx ? int(ctx->grammar.receivingOf(uint16_t(phraseClass))) : 0;
}
int DbgGetDepKFromPcClass(KJX_CONTEXT* ctx, int phraseClass) {
    return ctx ? int(ctx->grammar.modifyingOf(uint16_t(phraseClass))) : 0;
}

int DbgXdIsConnect(KJX_CONTEXT* ctx, int left, int right) {
    return askDic<ConnectionMatrix>(ctx, [&](const ConnectionMatrix& matrix) {
        return matrix.posConnects(unsigned(left), unsigned(right));
    });
}

int DbgRdGetRuleId(KJX_CONTEXT* ctx, int posCode) {
    return askDic<RuleDictionary>(ctx, [&](const RuleDictionary& rules) {
        return posCode >= 0 && posCode < rules.posCount() ? rules.ruleId(unsigned(posCode)) : 0;
    });
}

int DbgRdGetRuleEntryIdByRuleId(KJX_CONTEXT* ctx, int state, int ruleId, int* first, int* count) {
    *first = -1;
    *count = 0;
    return askDic<RuleDictionary>(ctx, [&](const RuleDictionary& rules) {
        return rules.records(unsigned(state), ruleId, *first, *count);
    });
}

int DbgRdGetRuleEntryId(KJX_CONTEXT* ctx, int state, int posCode, int* first, int* count) {
    return DbgRdGetRuleEntryIdByRuleId(ctx, state, DbgRdGetRuleId(ctx, posCode), first, count);
}

int DbgRdGetRuleEntry(KJX_CONTEXT* ctx, int entry, uint16_t* nextState, uint16_t* cost,
                      uint8_t* receiving, uint8_t* modifying, const char** first,
                      const char** second) {
    return askDic<RuleDictionary>(ctx, [&](const RuleDictionary& rules) {
        const auto* step = rules.entryOfRecord(unsigned(entry), *first, *second);
        if (!step)
            return 0;
        *nextState = step->nextState;
        *cost = step->cost;
        *receiving = step->receiving;
        *modifying = step->modifying;
        return 1;
    });
}

int DbgRdGetPosNum(KJX_CONTEXT* ctx) {
    return askDic<RuleDictionary>(ctx, [](const RuleDictionary& r) { return r.posCount(); });
}
int DbgRdGetEntryNum(KJX_CONTEXT* ctx) {
    return askDic<RuleDictionary>(ctx, [](const RuleDictionary& r) { return r.entryCount(); });
}
int DbgRdGetStateNum(KJX_CONTEXT* ctx) {
    return askDic<RuleDictionary>(ctx, [](const RuleDictionary& r) { return r.stateCount(); });
}
int DbgRdIsPhraseEnd(KJX_CONTEXT* ctx, int state) {
    return askDic<RuleDictionary>(ctx, [&](const RuleDictionary& rules) {
        return state >= 0 && state < rules.stateCount() && rules.endsPhrase(unsigned(state));
    });
}

char* DbgCreatePlCandidateTreeStr(KJX_CONTEXT* ctx, KJX_TARGET* target, int index) {
    if (!ctx || !ctx->cells.ready() || !target || index < 0 ||
        size_t(index) >= target->candidates.size())
        return nullptr;
    std::string text;
    const auto& phrases = target->candidates[size_t(index)].phrases;
    for (const KJX_PHRASE& phrase : phrases) {
        const bool isLast = &phrase == &phrases.back();
        text += isLast ? "└┬[" : "├┬[";
        text += ctx->grammar.receivingSymbol(phrase.phraseClass);
        text += ",";
        text += ctx->grammar.modifyingSymbol(phrase.phraseClass);
        text += "]\n";
        for (uint32_t s = 0; s < phrase.sequenceCount; ++s) {
            const KJX_ML_CANDIDATE& sequence = target->sequences[phrase.firstSequence + s];
            text += isLast ? "　" : "│";
            text += s + 1 == phrase.sequenceCount ? "└─" : "├─";
            for (int m = 0; m < sequence.morphCount; ++m) {
                text += m ? "＋" : "";
                text += surfaceOf(*ctx, target->morphs[sequence.firstMorph + size_t(m)].cell);
            }
            text += " " + std::to_string(sequence.cost) + "\n";
        }
    }
    char* copy = new char[text.size() + 1];
    std::memcpy(copy, text.c_str(), text.size() + 1);
    return copy;
}

int DbgFreePlCandidateTreeStr(KJX_CONTEXT*, char* text) {
    delete[] text;
    return 1;
}

int DbgDumpMorphs(KJX_CONTEXT* ctx) {
    if (!ctx || !ctx->cells.ready())
        return 0;
    if (!ctx->target) {
        print(ctx, "解析済みデータがない");
        return 0;
    }
    print(ctx, "======================= 形態素候補 ====================\n");
    const int done = DbgDumpMorphsByTarget(ctx, ctx->target.get(), 0);
    print(ctx, "entnum = %d\n", DbgGetCellEntNum(ctx));
    return done;
}

int DbgDumpMorphsByTarget(KJX_CONTEXT* ctx, KJX_TARGET* target, int depth) {
    if (!target || !KjxLock(ctx))
        return 0;
    for (int i = 0; i < target->length(); ++i) {
        if (KJX_TARGET* nested = DbgGetPsTarget(target, i)) {
            DbgDumpMorphsByTarget(ctx, nested, depth + 1);
            continue;
        }
        uint16_t cell = target->positions[size_t(i)].morphs;
        if (cell == kNone)
            continue;
        print(ctx, "--------------- %d ---------------------------------------------\n", i);
        for (; cell != kNone; cell = ctx->cells.at<KJX_MC_ENTRY>(cell).next) {
            const MorphReader morph(*ctx, cell);
            print(ctx, "%*s%s:%s:%s:%d\n", depth * 2, "", surfaceOf(*ctx, cell).c_str(),
                  morph.readingText().c_str(), posName(*ctx, morph.posCode()).c_str(),
                  ctx->cells.at<KJX_MC_ENTRY>(cell).cost);
        }
    }
    KjxUnlock(ctx);
    return 1;
}

} // extern "C"
