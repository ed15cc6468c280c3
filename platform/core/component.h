#pragma once
// What components of the system use to meet each other: results, interface ids and the counted
// interface that every one of them starts with.

#include <cstdint>

using HRESULT = int32_t;

constexpr HRESULT makeResult(uint32_t bits) {
    return HRESULT(bits);
}

constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_NOTIMPL = makeResult(0x80004001);
constexpr HRESULT E_NOINTERFACE = makeResult(0x80004002);
constexpr HRESULT E_POINTER = makeResult(0x80004003);
constexpr HRESULT E_FAIL = makeResult(0x80004005);
constexpr HRESULT E_UNEXPECTED = makeResult(0x8000FFFF);
constexpr HRESULT E_OUTOFMEMORY = makeResult(0x8007000E);
constexpr HRESULT E_INVALIDARG = makeResult(0x80070057);

constexpr bool FAILED(HRESULT result) {
    return result < 0;
}
constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}

struct GUID {
    uint32_t data1 = 0;
    uint16_t data2 = 0, data3 = 0;
    uint8_t data4[8] = {};
    bool operator==(const GUID&) const = default;
};
using IID = GUID;

constexpr IID IID_IUnknown = {0, 0, 0, {0xC0, 0, 0, 0, 0, 0, 0, 0x46}};

class IUnknown {
public:
    virtual HRESULT QueryInterface(const IID& id, void** out) = 0;
    virtual uint32_t AddRef() = 0;
    virtual uint32_t Release() = 0;

protected:
    ~IUnknown() = default;
};

/// A text that one component makes and another frees. It ends with a zero; null is an empty text.
using BSTR = char16_t*;
/// Null for null.
BSTR SysAllocString(const char16_t* text);
/// Takes null too.
void SysFreeString(BSTR text);
uint32_t SysStringLen(const char16_t* text);
