// Shows how the analyser reads text, to judge dictionaries by: "showwords DICTIONARY_FOLDER" takes
// UTF-8 lines and prints phrases and words, or with --symbols one line of pronunciation symbols
// each.

#include "speech/dict/codepage.h"
#include "speech/kjx/veltkjx.h"

#include <cstring>
#include <iostream>
#include <string>

namespace {

using Getter = int (*)(KJX_CONTEXT*, KJX_TARGET*, char*, int);

std::string text(Getter getter, KJX_CONTEXT* ctx, KJX_TARGET* target) {
    char buffer[1024] = "";
    getter(ctx, target, buffer, sizeof buffer - 1);
    return speech::fromCodePage932(buffer);
}

void show(KJX_CONTEXT* ctx, bool symbols) {
    KjxLock(ctx);
    KJX_TARGET* target = KjxExGetTopTarget(ctx);
    KjxExSetCurPlCandidate(ctx, target, 0);
    for (int phrase = 0; KjxExSetCurPhrase(ctx, target, phrase); ++phrase) {
        KjxExSetCurMlCandidate(ctx, target, 0);
        if (!symbols)
            std::cout << "--\n";
        for (int morph = 0; KjxExSetCurMorph(ctx, target, morph); ++morph) {
            std::string hat = text(KjxExGetHat, ctx, target);
            if (hat.empty())
                hat = "<" + text(KjxExGetHyouki, ctx, target) + ">";
            if (symbols) {
                std::cout << hat << ' ';
                continue;
            }
            char pos[512] = "";
            KjxGetPosSym(ctx, KjxExGetPosCode(ctx, target), pos, sizeof pos);
            std::cout << text(KjxExGetHyouki, ctx, target) << '\t'
                      << text(KjxExGetKana, ctx, target) << '\t' << hat << '\t'
                      << text(KjxExGetAcc, ctx, target) << '\t' << speech::fromCodePage932(pos)
                      << '\n';
        }
    }
    KjxUnlock(ctx);
}

} // namespace

int main(int argc, char** argv) {
    const bool symbols = argc == 3 && !std::strcmp(argv[2], "--symbols");
    KJX_CONTEXT* ctx =
        argc > 1 ? KjxCreateCtx((std::string(argv[1]) + "/veltkjx.def").c_str()) : nullptr;
    if (!ctx || !KjxLoadDicDir(ctx, argv[1])) {
        std::cerr << "showwords DICTIONARY_FOLDER [--symbols] < TEXT\n";
        return 1;
    }
    KJX_MODE mode{};
    KjxGetMode(ctx, &mode);
    mode.phraseLevel = 1;
    KjxSetMode(ctx, &mode);

    for (std::string line; std::getline(std::cin, line);) {
        const std::string source = speech::toCodePage932(line);
        int more = 0;
        if (!source.empty() && KjxAnalyzeFirst(ctx, source.c_str(), &more)) {
            show(ctx, symbols);
            while (KjxIsContinue(ctx) && KjxAnalyzeNext(ctx, &more))
                show(ctx, symbols);
        }
        std::cout << (symbols ? "\n" : "EOS\n");
    }
    KjxFreeCtx(ctx);
    return 0;
}
