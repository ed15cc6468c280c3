#include "speech/synth/emoparam.h"

#include <array>
#include <cstring>

namespace {

using Fields = std::array<int16_t, 14>;

constexpr Fields kNeutral = {100, 100, 100, 100, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};

Fields presetOf(int16_t emotion) {
    switch (emotion) {
    case 0:
        return {123, 166, 189, 82, 10, 4, -2, 19, -3, -2, 39, 18, 18, -464};
    case 1:
        return {100, 84, 109, 105, -4, -2, -6, -6, -1, -10, 52, -3, -1, 361};
    case 2:
        return {94, 62, 90, 106, 0, 0, 0, 0, 0, 0, 0, 1, 1, 22};
    case 4:
        return {125, 142, 142, 87, 3, -2, 12, 13, 0, -3, 100, 15, 10, 31};
    default:
        return kNeutral;
    }
}

Fields fieldsOf(const CEmoParam& record) {
    Fields fields;
    std::memcpy(fields.data(), static_cast<const void*>(&record), sizeof fields);
    return fields;
}

void setFields(CEmoParam& record, const Fields& fields) {
    std::memcpy(static_cast<void*>(&record), fields.data(), sizeof fields);
}

} // namespace

CEmoParam& CEmoParam::operator=(const CEmoParam& other) = default;

void CEmoParam::ResetParam() {
    setFields(*this, kNeutral);
}

void CEmoParam::SetParam(const CEmoParam* source) {
    if (source)
        *this = *source;
}

void CEmoParam::SetDefaultEmotion(int16_t emotion) {
    setFields(*this, presetOf(emotion));
}

void CEmoParam::SetDefaultEmotion(int16_t emotion, int16_t strength) {
    if (strength < 0)
        return ResetParam();
    SetDefaultEmotion(emotion);
    if (strength < 100)
        HokenEmoParam(strength, CEmoParam());
}

void CEmoParam::HokenEmoParam(int16_t ratio, const CEmoParam& other) {
    Fields mixed = fieldsOf(*this);
    const Fields rest = fieldsOf(other);
    for (size_t i = 0; i < mixed.size(); ++i)
        mixed[i] = static_cast<int16_t>(ratio * mixed[i] / 100 + (100 - ratio) * rest[i] / 100);
    setFields(*this, mixed);
}
