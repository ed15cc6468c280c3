// Context, settings, errors, and the dictionaries of wordattr that a context uses.

#include "speech/dict/hat.h"
#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cstring>
#include <new>

using namespace speech;

namespace {

constexpr size_t kMaxVersionBytes = 63;
constexpr int kHeaderTextBytes = 63;

constexpr const char* kMessages[] = {
    "正常",
    "辞書ファイル名が空です",
    "辞書ファイル名が長すぎます",
    "辞書ファイルがありません",
    "辞書ファイルが開きません",
    "辞書ファイルが閉じません",
    "同名の辞書ファイルがあります",
    "辞書ファイルが共有違反です",
    "辞書ファイルの日付が取得できません",
    "辞書が読み込めません",
    "INIファイルが開きません",
    "初期値が見つかりません",
    "INIファイルが閉じません",
    "辞書が書き込めません",
    "フラグ列挙ファイルが開きません",
    "フラグ列挙ファイルのバージョンが誤りです",
    "フラグ列挙ファイルのバイト数が誤りです",
    "フラグ列挙ファイルのフラグ数が誤りです",
    "フラグ列挙ファイルのフラグが誤りです",
    "フラグ列挙ファイルからフラグがセットできません",
    "すでにオープンされています",
    "新規作成に失敗しました",
    "必須情報が不足しています",
    "情報の整合が取れていません",
    "エントリー番号が範囲外です",
    "エントリーがオープンされていません",
    "エントリーが登録できません",
    "エントリーが変更できません",
    "別のエントリーがオープンされています",
    "フラグ名が間違っています",
    "フラグ値が間違っています",
    "属性辞書が読み込めません",
    "品詞情報辞書が読み込めません",
    "フラグ情報が読み込まれていません",
    "フラグ正当性ファイルのパラメータが間違っています",
    "フラグ正当性ファイルがオープンできません",
    "ユーザ指定品詞ファイルがオープンできません",
    "辞書を読み込んだ時刻と異なります",
    "辞書と品詞情報辞書のバージョンが異なります",
    "辞書と属性辞書のバージョンが異なります",
    "辞書とフラグ定義ファイルのバージョンが異なります",
    "辞書とユーザ指定品詞ファイルのバージョンが異なります",
    "検索結果を格納する配列が足りません",
    "フラグ正当性の既定値がセットできません",
    "ユーザ指定品詞の既定値がセットできません",
    "上書きファイル名がありません",
    "エラーログファイルが開けません",
    "エラーログファイルに書けません",
    "辞書に無いエントリ番号です",
};

void unloadPos(UD_CONTEXT& ctx) {
    KjxPdUnload(ctx.pos, ctx.posBody);
    ctx.pos = nullptr;
    ctx.posBody = nullptr;
    ctx.posHeader.clear();
}

void unloadAttributes(UD_CONTEXT& ctx) {
    KjxAdUnload(ctx.attributes, ctx.attributeBody);
    ctx.attributes = nullptr;
    ctx.attributeBody = nullptr;
    ctx.attributeHeader.clear();
}

/// The text at the head of a dictionary file, up to its line end.
std::string headerLine(const char* text) {
    const std::string header(text, strnlen(text, kHeaderTextBytes));
    return header.substr(0, header.find_first_of("\r\n"));
}

} // namespace

int UD_CONTEXT::fail(int code) {
    if (errorCode == kUdOk)
        errorCode = code >= 0 && code < int(std::size(kMessages)) ? code : kUdOtherError;
    return 0;
}

extern "C" {

UD_CONTEXT* UdCreateCtx(int mode) {
    auto* ctx = new (std::nothrow) UD_CONTEXT;
    if (!ctx)
        return nullptr;
    ctx->open = ctx->emptyEntry();
    if (mode != -1)
        ctx->mode = mode;
    return ctx;
}

int UdFreeCtx(UD_CONTEXT* ctx, int force) {
    if (ctx->modified && !force)
        return 0;
    unloadPos(*ctx);
    unloadAttributes(*ctx);
    delete ctx;
    return 1;
}

int UdIsModified(const UD_CONTEXT* ctx) {
    return ctx->modified;
}

int UdGetMode(const UD_CONTEXT* ctx) {
    return ctx->mode;
}

int UdSetMode(UD_CONTEXT* ctx, int mode) {
    ctx->mode = mode;
    return 1;
}

int UdSetCostDefault(UD_CONTEXT* ctx, uint16_t standard, uint16_t high, uint16_t middle,
                     uint16_t low) {
    ctx->defaultCost = standard;
    ctx->highCost = high;
    ctx->middleCost = middle;
    ctx->lowCost = low;
    return 1;
}

int UdGetCostDefault(const UD_CONTEXT* ctx, uint16_t* standard, uint16_t* high, uint16_t* middle,
                     uint16_t* low) {
    *standard = ctx->defaultCost;
    *high = ctx->highCost;
    *middle = ctx->middleCost;
    *low = ctx->lowCost;
    return 1;
}

int UdSetHankauMode(UD_CONTEXT* ctx, int mode) {
    ctx->halfWidthMode = mode;
    return 1;
}

int UdGetHankauMode(const UD_CONTEXT* ctx) {
    return ctx->halfWidthMode;
}

int UdSetMapParameter(UD_CONTEXT* ctx, uint16_t threshold, uint16_t width) {
    ctx->mapThreshold = threshold;
    ctx->mapWidth = width;
    return 1;
}

int UdGetMapParameter(const UD_CONTEXT* ctx, uint16_t* threshold, uint16_t* width) {
    *threshold = ctx->mapThreshold;
    *width = ctx->mapWidth;
    return 1;
}

int UdSetDicVersion(UD_CONTEXT* ctx, const char* version) {
    const std::string_view text(version);
    if (text.size() > kMaxVersionBytes)
        return 0;
    ctx->version = text;
    return 1;
}

const char* UdGetErrorMessage(const UD_CONTEXT* ctx) {
    return ctx->errorCode == kUdOtherError ? "その他のエラー" : kMessages[ctx->errorCode];
}

int UdGetErrorCode(const UD_CONTEXT* ctx, int* code) {
    if (ctx->errorCode == kUdOk)
        return 0;
    *code = ctx->errorCode;
    return 1;
}

int UdGetUserCost(const UD_CONTEXT* ctx, int cost) {
    if (cost < (ctx->highCost + ctx->middleCost) / 2)
        return ctx->highCost;
    if (cost > (ctx->middleCost + ctx->lowCost) / 2)
        return ctx->lowCost;
    return ctx->middleCost;
}

int UdLoadWordAttrDic(UD_CONTEXT* ctx, const char* posPath, const char* attrPath) {
    ctx->clearError();
    char header[kHeaderTextBytes];
    unloadAttributes(*ctx);
    if (!KjxAdLoad(attrPath, &ctx->attributes, &ctx->attributeBody, header, sizeof header)) {
        unloadPos(*ctx); // its names came from the dictionary that is gone
        return ctx->fail(kUdNoAttrDic);
    }
    ctx->attributeHeader = headerLine(header);
    unloadPos(*ctx);
    if (!KjxPdLoad(posPath, ctx->attributes, &ctx->pos, &ctx->posBody, header, sizeof header))
        return ctx->fail(kUdNoPosDic);
    ctx->posHeader = headerLine(header);
    return 1;
}

const char* UdGetPosStringFromCode(UD_CONTEXT* ctx, int code) {
    if (!ctx->pos || !ctx->attributes)
        return nullptr;
    char name[1000];
    if (!KjxPdGetSym(ctx->pos, ctx->attributes, code, name, sizeof name))
        return nullptr;
    ctx->posName = name;
    return ctx->posName.c_str();
}

int UdGetPosCodeFromString(UD_CONTEXT* ctx, const char* name) {
    if (!ctx->pos || !ctx->attributes || !name || !*name)
        return -1;
    return KjxPdGetPosCodeFromSym(ctx->pos, ctx->attributes, name);
}

int UdGetPosEntryCount(const UD_CONTEXT* ctx) {
    return ctx->pos && ctx->attributes ? KjxPdGetEntryNum(ctx->pos) : -1;
}

int UdGetWordAttrNo(const UD_CONTEXT* ctx) {
    return ctx->attributes ? KjxAdGetAttrNo(ctx->attributes, "POS属性") : -1;
}

int UdGetWordAttrNum(const UD_CONTEXT* ctx, int attribute) {
    return ctx->attributes ? KjxAdGetAttrValNum(ctx->attributes, attribute) : 0;
}

const char* UdGetWordAttrSym(const UD_CONTEXT* ctx, int attribute, int value) {
    return ctx->attributes ? KjxAdGetAttrValSym(ctx->attributes, attribute, value) : "";
}

const char* UdKjxMkHat(UD_CONTEXT* ctx, const char* kana) {
    if (!kana)
        return nullptr;
    char symbols[1024];
    KjxMkHat(kana, symbols, sizeof symbols);
    ctx->made = symbols;
    return ctx->made.c_str();
}

int UdKjxCheckHat(UD_CONTEXT*, const char* symbols) {
    return symbols ? KjxCheckHat(symbols) : 0;
}

} // extern "C"
