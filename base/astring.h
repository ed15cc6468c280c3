#pragma once

#include "base/wstring.h"
#include "platform/text/unicode.h"

#include <string>

/// Narrow text (UTF-8), for the interfaces that demand it.
class ASTRING {
public:
    ASTRING() = default;
    ASTRING(const char* text) { Append(text); }
    static ASTRING ConstructFromWide(const char16_t* text) {
        ASTRING result;
        result.SetWideText(text);
        return result;
    }

    void SetWideText(const char16_t* text) { text_ = text ? platform::toUtf8(text) : ""; }
    void Append(const char* text) { text_ += text ? text : ""; }
    const char* GetText() const { return text_.c_str(); }

private:
    std::string text_;
};
