#pragma once

#include <memory>
#include <vector>

#include "control/kovacontrol.h"

class DLLCONTROL;

namespace KOVACTRLMANAGER1 {

/// A request code travels with the id of its receiver in the upper half.
constexpr int packRequestCode(int id, int code) {
    return int(uint32_t(id) << 16 | uint32_t(code & 0xFFFF));
}
constexpr int receiverOf(int packedCode) {
    return packedCode >> 16;
}

/// Owns the one instance of the control component and hands its events to those who registered.
/// A receiver may register and unregister receivers while it is called, itself included.
class KOVA_CALLBACK {
public:
    static constexpr int kEverybody = -1;
    static constexpr int kPatternModelCount = 20;

    KOVA_CALLBACK();
    ~KOVA_CALLBACK();
    KOVA_CALLBACK(const KOVA_CALLBACK&) = delete;
    KOVA_CALLBACK& operator=(const KOVA_CALLBACK&) = delete;

    /// Returns the lowest free id.
    int Register(KOVA_HOST_CALLBACK callback, void* context);
    void Unregister(int id);

    /// To one receiver, or to all in the order of their ids.
    void Notify(int id, int event, int code, int value, intptr_t data, const int32_t* values,
                const int32_t* extra);
    /// An answer goes to the one who asked, with its own code; a negative code goes to all.
    void Dispatch(int event, int code, int value, intptr_t data, const int32_t* values,
                  const int32_t* extra);

    /// Codes of requests by which the program moves the robot on its own account.
    void MarkAsAutomatic(int code) { automatic_.push_back(code); }
    /// Without remote control nothing is under way, though the component may still keep it.
    bool IsOtherAutomaticPending(int code) const;
    bool IsOwnersWalkPending() const;
    bool TakesMotionAtOnce() const;

    void NoteWalk() { ++walks_; }
    int GetWalkCount() const { return walks_; }

    /// Null when the component is not loaded or gave no instance.
    KOVACONTROL_DLL1::KOVA_INTERFACE* GetInterface() const { return interface_; }

private:
    struct Entry {
        KOVA_HOST_CALLBACK callback = nullptr; ///< null in a free place
        void* context = nullptr;
    };

    std::vector<Entry> entries_;
    std::vector<int> automatic_;
    int walks_ = 0;
    bool isUnderControl_ = false;
    std::shared_ptr<DLLCONTROL> library_;
    KOVACONTROL_DLL1::KOVA_INTERFACE* interface_;
};

} // namespace KOVACTRLMANAGER1
