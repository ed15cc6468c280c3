#include "player/robot/dllcontrol.h"

bool DLLCONTROL::Load(const char16_t* path) {
    create_ = nullptr;
    delete_ = nullptr;
    if (!XS_DLL_dllcontrol1::Load(path))
        return false;
    const auto create = GetProc<KovaCreateInstance>(u"CreateInstance");
    const auto destroy = GetProc<KovaDeleteInstance>(u"DeleteInstance");
    if (!create || !destroy) {
        Unload();
        return false;
    }
    create_ = create;
    delete_ = destroy;
    return true;
}

KOVACONTROL_DLL1::KOVA_INTERFACE* DLLCONTROL::CreateInstance() const {
    return create_ ? create_() : nullptr;
}

bool DLLCONTROL::DeleteInstance(KOVACONTROL_DLL1::KOVA_INTERFACE* instance) const {
    return delete_ && delete_(instance);
}

std::shared_ptr<DLLCONTROL>& kovaControlDll() {
    static auto loader = std::make_shared<DLLCONTROL>();
    return loader;
}

bool LoadKovaControlDll(const char16_t* path) {
    return kovaControlDll()->IsBound() || kovaControlDll()->Load(path);
}
