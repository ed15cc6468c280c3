#pragma once
// A user dictionary in a test, with the parts of speech of the tiny dictionary.

#include "speech/dict/dictlib.h"
#include "tests/speech/kjx/tinydictionary.h"

#include <gtest/gtest.h>

#include <cstdlib>

class UserDictionary : public testing::Test {
protected:
    using Context = std::unique_ptr<UD_CONTEXT, void (*)(UD_CONTEXT*)>;

    static Context newContext(int mode = 0) {
        Context ctx(UdCreateCtx(mode), [](UD_CONTEXT* old) { UdFreeCtx(old, 1); });
        EXPECT_TRUE(UdLoadWordAttrDic(ctx.get(), (tinyDictionary() + "/pos.dic").c_str(),
                                      (tinyDictionary() + "/attr.dic").c_str()));
        return ctx;
    }

    static std::string file(const std::string& name) {
        return std::getenv("QUILLON_HOME") + ("/" + name);
    }

    int error(const Context& other) const {
        int code = 0;
        UdGetErrorCode(other.get(), &code);
        return code;
    }
    int error() const { return error(ctx); }

    int pos(const char* name = "名詞:一般名詞:普通名詞") {
        return UdGetPosCodeFromString(ctx.get(), sjis(name).c_str());
    }

    /// The number of the new word, or minus the error.
    int add(const std::string& surface, const std::string& reading = "") {
        const int number = UdOpenEntry(ctx.get(), -1);
        UdSetHyouki(ctx.get(), number, sjis(surface).c_str());
        if (!reading.empty())
            UdSetKana(ctx.get(), number, sjis(reading).c_str());
        UdSetPosCode(ctx.get(), number, pos());
        if (UdCloseEntry(ctx.get(), number))
            return number;
        const int code = error();
        UdDeleteEntry(ctx.get(), number);
        return -code;
    }

    template <class Getter>
    std::string text(Getter getter, int number, int length = 256) {
        char buffer[256] = "?";
        getter(ctx.get(), number, buffer, length);
        return speech::fromCodePage932(buffer);
    }

    /// Surfaces in store order.
    std::string words() {
        std::string all;
        for (int i = 0; i < UdGetWordCount(ctx.get()); ++i)
            all += text(UdGetHyouki, UdGetEntNoFromIndex(ctx.get(), i)) + " ";
        return all;
    }

    Context ctx = newContext();
};
