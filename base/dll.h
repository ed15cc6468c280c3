#pragma once

#include "base/wstring.h"

/// Holds one loaded library; base of every loader. Paths carry a plug-in's own name
/// ("KovaControl.dll"), not that of its file. Libraries are only loaded from beside the program.
class XS_DLL_dllcontrol1 {
public:
    XS_DLL_dllcontrol1() = default;
    virtual ~XS_DLL_dllcontrol1() { Unload(); }
    XS_DLL_dllcontrol1(const XS_DLL_dllcontrol1&) = delete;
    XS_DLL_dllcontrol1& operator=(const XS_DLL_dllcontrol1&) = delete;

    /// Frees what it holds first.
    bool Load(const char16_t* path);
    void Unload();
    bool IsLoaded() const { return module_ != nullptr; }
    /// Null when there is no such export.
    void* GetProc(const char16_t* name) const;
    /// The same, as the function that it is: `GetProc<int (*)(int)>(u"Name")`.
    template <class Function>
    Function GetProc(const char16_t* name) const {
        return reinterpret_cast<Function>(GetProc(name));
    }

private:
    void* module_ = nullptr;
    WSTRING path_;
};
