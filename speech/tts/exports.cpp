// The exported functions: locking, and memory that belongs to the caller.

#include "speech/dict/codepage.h"
#include "speech/tts/engine.h"
#include "speech/tts/songs.h"
#include "speech/tts/velt_tts.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

using namespace tts;

namespace {

auto locked() {
    return std::unique_lock(Engine::instance().mutex);
}

char* copyText(std::string_view text) {
    auto* copy = static_cast<char*>(std::malloc(text.size() + 1));
    if (copy) {
        std::memcpy(copy, text.data(), text.size());
        copy[text.size()] = 0;
    }
    return copy;
}

int handOver(const std::vector<SymbolRecord>& records, int flags, TTS_RESULT** list) {
    TTS_RESULT** end = list;
    *list = nullptr;
    for (const SymbolRecord& record : records) {
        auto* result = static_cast<TTS_RESULT*>(std::malloc(sizeof(TTS_RESULT)));
        if (!result)
            return -1;
        *result = {flags, copyText(record.text), uint32_t(record.position), nullptr};
        *end = result;
        end = &result->next;
    }
    return 0;
}

/// For whoever started the program in a terminal.
void say(std::string_view message) {
    std::fputs(speech::fromCodePage932(message).c_str(), stdout);
}

int convertWhole(const char* text, char* out, int size, Templates use) {
    if (size <= 0)
        return -6;
    const auto lock = locked();
    *out = 0;
    size_t length = 0;
    int slot = 0;
    std::vector<SymbolRecord> records;
    for (std::string_view rest = text;;) {
        size_t consumed = 0;
        const int result =
            Engine::instance().step(slot, kTtsStripTags, rest, use, records, consumed);
        if (result < 0)
            return result;
        for (const SymbolRecord& record : records) {
            if (length + record.text.size() >= size_t(size))
                return -6;
            std::memcpy(out + length, record.text.c_str(), record.text.size() + 1);
            length += record.text.size();
        }
        if (result == Engine::Cut) {
            rest.remove_prefix(consumed);
            slot = 0;
        }
        if (result == Engine::Done || rest.empty())
            return 0;
    }
}

} // namespace

int tts_txt2symb_low(const char* text, char* out, int size) {
    return convertWhole(text, out, size, Templates::Use);
}

int tts_txt2symb_low_koe(const char* text, char* out, int size) {
    return convertWhole(text, out, size, Templates::Skip);
}

int tts_txt2symb(int* slot, TTS_REQUEST* request, TTS_RESULT** list, int mode) {
    const auto lock = locked();
    std::vector<SymbolRecord> records;
    size_t consumed = 0;
    *list = nullptr;
    const int result =
        Engine::instance().step(*slot, request->flags, request->text,
                                mode == 0 ? Templates::Use : Templates::Skip, records, consumed);
    if (result < 0)
        return result;
    if (result == Engine::Cut)
        std::memmove(request->text, request->text + consumed,
                     std::strlen(request->text + consumed) + 1);
    return handOver(records, request->flags, list) ? -1 : result;
}

int tts_free_data(TTS_RESULT** list) {
    while (TTS_RESULT* record = *list) {
        *list = record->next;
        std::free(record->text);
        std::free(record);
    }
    return 0;
}

int out_make(const char* symbols, TTS_RESULT** list, int flags, int) {
    const auto lock = locked();
    return handOver(Engine::instance().cutSymbols(symbols), flags, list);
}

int sing_song(const char* text, char* out, int* start, int* end) {
    std::string symbols;
    const Markup markup = singSong(text, symbols);
    *start = markup.start;
    *end = markup.end;
    const bool fits = symbols.size() < kSymbolLimit;
    std::memcpy(out, symbols.c_str(), fits ? symbols.size() + 1 : 0);
    if (!fits)
        *out = 0;
    return fits ? markup.result : -1;
}

char LS_emotion_set(int number, int strength) {
    const auto lock = locked();
    Engine::instance().setEmotion(number & 0xFF, strength & 0xFF);
    return char(number);
}

// ---- start and end ---------------------------------------------------------------------------

int ac_rule_init(const char* arule, const char* frule) {
    const auto lock = locked();
    return Engine::instance().loadRules(arule, frule);
}

void ac_rule_close() {
    const auto lock = locked();
    Engine::instance().freeRules();
}

int tts_init(const char* arule, const char* frule, const char* config, const char* attr,
             const char* pos, const char* morph, const char* mtx, const char* rule,
             const char* pccls, const char* usr, const char* expand, const char* connect) {
    const auto lock = locked();
    if (ac_rule_init(arule, frule) != 0) {
        say("input dic file open error\n");
        return -1;
    }
    KjxInit();
    SetDicPath(morph);
    if (p_ctx)
        KjxFreeCtx(p_ctx);
    if (!GetKjxCtx(KjxCreateCtx(config))) {
        say("形態素オブジェクト生成エラー\n");
        return -2;
    }
    const struct {
        const char *path, *message;
        int failure;
    } dictionaries[] = {{attr, "", -3},
                        {pos, "", -3},
                        {mtx, "", -3},
                        {rule, "", -3},
                        {morph, "形態素辞書ロードエラー\n", -3},
                        {pccls, "", -3},
                        {usr, "ユーザー辞書ロードエラー\n", -5},
                        {expand, "", 0}, // without it the engine also runs without the next one
                        {connect, "connect辞書ロードエラー\n", -5}};
    for (const auto& dictionary : dictionaries)
        if (!KjxLoadDic(p_ctx, dictionary.path)) {
            say(dictionary.message);
            return dictionary.failure;
        }
    return 0;
}

int tts_close() {
    const auto lock = locked();
    ac_rule_close();
    if (p_ctx)
        KjxFreeCtx(p_ctx);
    GetKjxCtx(nullptr);
    KjxUninit();
    FreeDicPath();
    return 0;
}

int tts_init_low(const char* dictionaryFolder) {
    const auto lock = locked();
    const std::string folder = dictionaryFolder;
    const auto path = [&](const char* name) { return folder + name; };
    const int result =
        tts_init(path("arule.dic").c_str(), path("frule.dic").c_str(), path("veltkjx.def").c_str(),
                 path("attr.dic").c_str(), path("pos.dic").c_str(), path("morph.dic").c_str(),
                 path("mtx.dic").c_str(), path("rule.dic").c_str(), path("pccls.dic").c_str(),
                 path("usr.dic").c_str(), path("expand.dic").c_str(), path("connect.dic").c_str());
    if (result)
        return result;
    return Engine::instance().loadTemplates(path("natural.dic")) ? 0 : -1;
}

int tts_close_low() {
    const auto lock = locked();
    tts_close();
    Engine::instance().freeTemplates();
    return 0;
}

int SetDicPath(const char* path) {
    const auto lock = locked();
    Engine::instance().setDictionaryPath(path);
    return 0;
}

void FreeDicPath() {
    SetDicPath("");
}

KJX_CONTEXT* GetKjxCtx(KJX_CONTEXT* context) {
    const auto lock = locked();
    Engine::instance().setContext(context);
    return context;
}
