#include "platform/modules/component.h"

#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"

#include <dlfcn.h>

namespace platform {
namespace {

bool cutEnding(std::string& name, std::string_view ending) {
    if (name.size() <= ending.size() ||
        !equalsNoCase(std::string_view(name).substr(name.size() - ending.size()), ending))
        return false;
    name.resize(name.size() - ending.size());
    return true;
}

} // namespace

std::string componentFile(const std::string& path) {
    const bool isBareName = path.find('/') == path.npos;
    const std::string full = isBareName ? shippedFolder() + path : besideProgram(path);
    if (path.empty() || !full.starts_with(shippedFolder()) || full.find("/../") != full.npos)
        return {};
    std::string name = full.substr(full.rfind('/') + 1);
    if (cutEnding(name, ".dll"))
        name = "lib" + name + ".so";
    else
        cutEnding(name, ".exe");
    return joinPath(parentFolder(full), name);
}

void* loadComponent(const std::string& path) {
    const std::string file = componentFile(path);
    void* component = file.empty() ? nullptr : dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!component)
        logLine("modules", "%s: %s", path.c_str(), file.empty() ? "not ours" : dlerror());
    return component;
}

void* findExport(void* component, const char* name) {
    return component ? dlsym(component, name) : nullptr;
}

void freeComponent(void* component) {
    if (component)
        dlclose(component);
}

} // namespace platform
