#pragma once

#include "platform/core/component.h"

#include <atomic>

/// An object that components hand to each other. It is born with no reference; the last `Release`
/// deletes it, unless it is a member of something that lives on.
class UNKNOWN_comunknown1 : public IUnknown {
public:
    explicit UNKNOWN_comunknown1(bool noDelete = false) : noDelete_(noDelete) {}
    UNKNOWN_comunknown1(const UNKNOWN_comunknown1&) = delete;
    UNKNOWN_comunknown1& operator=(const UNKNOWN_comunknown1&) = delete;

    HRESULT QueryInterface(const IID& id, void** out) override {
        HRESULT result = QueryOwnInterface(id, out);
        if (FAILED(result)) {
            const bool isKnown = id == IID_IUnknown;
            *out = isKnown ? static_cast<IUnknown*>(this) : nullptr;
            result = isKnown ? S_OK : E_NOINTERFACE;
        }
        if (SUCCEEDED(result))
            AddRef();
        return result;
    }
    uint32_t AddRef() override { return ++references_; }
    uint32_t Release() override {
        const uint32_t left = --references_;
        if (left == 0 && !noDelete_)
            delete this;
        return left;
    }
    virtual ~UNKNOWN_comunknown1() = default;

    /// The interfaces of the derived class, without counting the reference.
    virtual HRESULT QueryOwnInterface(const IID&, void** out) {
        *out = nullptr;
        return E_NOINTERFACE;
    }

private:
    std::atomic<uint32_t> references_ = 0;
    const bool noDelete_;
};
