#include "audio/plugin/audiodll.h"

bool AUDIODLL::Load(const char16_t* path) {
    if (!XS_DLL_dllcontrol1::Load(path))
        return false;
    const auto bind = [this](auto& function, const char16_t* name) {
        function = GetProc<std::remove_reference_t<decltype(function)>>(name);
        return function != nullptr;
    };
    bind(application_, u"GetApplication");
    bind(setMode_, u"SetMode");
    bind(inputDelay_, u"GetInputDelay");
    if (bind(GetGuid, u"GetGuid") && bind(GetName, u"GetName") &&
        bind(GetPropertySize, u"GetPropertySize") && bind(CreateProperty, u"CreateProperty") &&
        bind(DestroyProperty, u"DestroyProperty") && bind(CreateDevice, u"CreateDevice") &&
        bind(DestroyDevice, u"DestroyDevice") && bind(Play, u"Play") && bind(Stop, u"Stop") &&
        bind(GetCpuCost, u"GetCpuCost"))
        return true;
    Unload();
    return false;
}
