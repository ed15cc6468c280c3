#include "player/robot/kova_callback.h"

#include <algorithm>

#include "player/robot/dllcontrol.h"

namespace KOVACTRLMANAGER1 {

static void KovaHostCallback(int event, int code, int value, intptr_t data, const int32_t* values,
                             const int32_t* extra, void* user) {
    if (user)
        static_cast<KOVA_CALLBACK*>(user)->Dispatch(event, code, value, data, values, extra);
}

KOVA_CALLBACK::KOVA_CALLBACK()
    : library_(kovaControlDll()), interface_(library_->CreateInstance()) {
    if (interface_)
        interface_->Initialize(kPatternModelCount, KovaHostCallback, this);
}

KOVA_CALLBACK::~KOVA_CALLBACK() {
    if (interface_)
        library_->DeleteInstance(interface_);
}

int KOVA_CALLBACK::Register(KOVA_HOST_CALLBACK callback, void* context) {
    auto place = std::ranges::find(entries_, nullptr, &Entry::callback);
    if (place == entries_.end())
        place = entries_.emplace(place);
    *place = {callback, context};
    return int(place - entries_.begin());
}

void KOVA_CALLBACK::Unregister(int id) {
    if (size_t(id) >= entries_.size())
        return;
    entries_[size_t(id)] = {};
    std::erase_if(automatic_, [id](int code) { return receiverOf(code) == id; });
    while (!entries_.empty() && !entries_.back().callback)
        entries_.pop_back();
}

bool KOVA_CALLBACK::IsOtherAutomaticPending(int code) const {
    return isUnderControl_ && std::ranges::any_of(automatic_, [&](int each) {
               return each != code &&
                      (interface_->IsMotionPending(each) || interface_->IsWalkPending(each));
           });
}

bool KOVA_CALLBACK::IsOwnersWalkPending() const {
    if (!isUnderControl_)
        return false;
    const auto own = std::ranges::find_if(
        automatic_, [this](int each) { return interface_->IsWalkPending(each); });
    return interface_->IsOtherWalkPending(own == automatic_.end() ? -1 : *own);
}

bool KOVA_CALLBACK::TakesMotionAtOnce() const {
    return !isUnderControl_ || std::ranges::none_of(automatic_, [this](int each) {
        return interface_->IsMotionPending(each) && interface_->IsOtherMotionPending(each);
    });
}

void KOVA_CALLBACK::Notify(int id, int event, int code, int value, intptr_t data,
                           const int32_t* values, const int32_t* extra) {
    if (id == kEverybody) {
        // By number: any receiver may change the table.
        for (size_t each = 0; each < entries_.size(); ++each)
            Notify(int(each), event, code, value, data, values, extra);
        return;
    }
    if (size_t(id) >= entries_.size())
        return;
    if (const Entry entry = entries_[size_t(id)]; entry.callback)
        entry.callback(event, code, value, data, values, extra, entry.context);
}

void KOVA_CALLBACK::Dispatch(int event, int code, int value, intptr_t data, const int32_t* values,
                             const int32_t* extra) {
    if (event == kKovaRemoteOn || event == kKovaRemoteOff)
        isUnderControl_ = event == kKovaRemoteOn;
    if (event == kKovaConnectFailed && value != 0)
        code = -1; // a failed login concerns all who would try it again
    if (code < 0)
        Notify(kEverybody, event, code, value, data, values, extra);
    else
        Notify(receiverOf(code), event, code & 0xFFFF, value, data, values, extra);
}

} // namespace KOVACTRLMANAGER1
