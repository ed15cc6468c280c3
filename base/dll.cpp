#include "base/dll.h"

#include "platform/files/paths.h"
#include "platform/modules/component.h"
#include "platform/text/unicode.h"

bool XS_DLL_dllcontrol1::Load(const char16_t* path) {
    Unload();
    module_ = platform::loadComponent(platform::nativePath(std::u16string_view(path)));
    if (module_)
        path_ = path;
    return IsLoaded();
}

void XS_DLL_dllcontrol1::Unload() {
    platform::freeComponent(module_);
    module_ = nullptr;
    path_ = {};
}

void* XS_DLL_dllcontrol1::GetProc(const char16_t* name) const {
    return platform::findExport(module_, platform::toUtf8(name).c_str());
}
