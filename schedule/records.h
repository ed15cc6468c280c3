#pragma once
// The records of `qzsched.h` as values that look after their texts.

#include "schedule/qzsched.h"

#include <string_view>
#include <utility>

namespace schedule {

constexpr uint64_t kMinute = 600'000'000;
constexpr size_t kLongestSubject = 255;

template <class Record, HRESULT (*init)(Record*), HRESULT (*copy)(Record*, const Record*),
          HRESULT (*clear)(Record*)>
struct Owned : Record {
    Owned() { init(this); }
    explicit Owned(const Record& other) { copy(this, &other); }
    Owned(const Owned& other) { copy(this, &other); }
    Owned(Owned&& other) noexcept : Record(other) { init(&other); }
    Owned& operator=(Owned other) noexcept {
        std::swap<Record>(*this, other);
        return *this;
    }
    ~Owned() { clear(this); }
};

using Event = Owned<QZS_EVENT, QZSEventInit, QZSEventCopy, QZSEventClear>;
using DiaryInfo = Owned<QZS_DIARYINFO, QZSDiaryInfoInit, QZSDiaryInfoCopy, QZSDiaryInfoClear>;

inline const char16_t* orEmpty(const char16_t* text) {
    return text ? text : u"";
}

inline void setText(BSTR& field, const char16_t* text) {
    SysFreeString(std::exchange(field, SysAllocString(text)));
}

} // namespace schedule
