#include "platform/core/component.h"

#include <algorithm>
#include <string>

BSTR SysAllocString(const char16_t* text) {
    if (!text)
        return nullptr;
    const size_t size = SysStringLen(text) + 1;
    const BSTR copy = new char16_t[size];
    std::copy_n(text, size, copy);
    return copy;
}

void SysFreeString(BSTR text) {
    delete[] text;
}

uint32_t SysStringLen(const char16_t* text) {
    return text ? uint32_t(std::char_traits<char16_t>::length(text)) : 0;
}
