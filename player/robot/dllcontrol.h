#pragma once

#include <memory>

#include "base/dll.h"
#include "control/kovacontrol.h"

/// The robot control component and its two exports.
class DLLCONTROL : public XS_DLL_dllcontrol1 {
public:
    DLLCONTROL() = default;
    /// For a component that is linked in, as the scripted one of a test is.
    DLLCONTROL(KovaCreateInstance create, KovaDeleteInstance destroy)
        : create_(create), delete_(destroy) {}

    /// False, and nothing stays loaded, when the library or one of the exports is missing.
    bool Load(const char16_t* path);
    bool IsBound() const { return create_ != nullptr; }
    /// Null while nothing is bound.
    KOVACONTROL_DLL1::KOVA_INTERFACE* CreateInstance() const;
    bool DeleteInstance(KOVACONTROL_DLL1::KOVA_INTERFACE* instance) const;

private:
    KovaCreateInstance create_ = nullptr;
    KovaDeleteInstance delete_ = nullptr;
};

/// The program's one loader, never null. Whoever makes an instance keeps a share in it, so that the
/// library outlives the instance.
std::shared_ptr<DLLCONTROL>& kovaControlDll();

/// Before the first robot handle is used. True at once when the component is there already.
bool LoadKovaControlDll(const char16_t* path);
