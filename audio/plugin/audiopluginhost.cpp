#include "audio/plugin/audiopluginhost.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

void AUDIOPLUGINHOST::Init(const char16_t* folder, int mode, const char16_t* application,
                           bool delayChoice) {
    if (isScanned_)
        return;
    isScanned_ = true;
    mode_ = mode;
    delayChoice_ = delayChoice;
    scan(folder, application);
}

void AUDIOPLUGINHOST::scan(const WSTRING& folder, const char16_t* application) {
    const std::string path = platform::nativePath(folder.view());
    for (const platform::FolderEntry& entry : platform::listFolder(path, "*.so")) {
        HANDLE_handle2<AUDIODLL> plugin;
        const std::string file = platform::joinPath(path, entry.name);
        if (entry.isFolder || !plugin->Load(WSTRING::ConstructFromAnsi(file.c_str())))
            continue;
        const char* madeFor = plugin->GetApplication();
        const bool isOurs = application && madeFor
                                ? WSTRING::ConstructFromAnsi(madeFor) == application
                                : !application && !madeFor;
        if (!isOurs)
            continue;
        plugin->SetMode(mode_ != 1);
        plugins_.push_back(plugin);
    }
}

AUDIODLL* AUDIOPLUGINHOST::findPlugin(const GUID& id) {
    for (HANDLE_handle2<AUDIODLL>& plugin : plugins_)
        if (plugin->GetGuid() == id)
            return plugin.Get();
    return nullptr;
}

void AUDIOPLUGINHOST::Release() {
    Stop();
    DestroyDevice();
    window_.reset();
    plugins_.clear();
}

void AUDIOPLUGINHOST::CreatePropertyWindow(HINSTANCE instance, int x, int y, HWND parent,
                                           const AUDIO_DEVICE_CONFIG& config) {
    if (!window_)
        window_ = std::make_unique<XS_PROPERTYWND>();
    window_->Open(instance, x, y, parent, config, &plugins_, delayChoice_, mode_);
}

void AUDIOPLUGINHOST::DestroyPropertyWindow(AUDIO_DEVICE_CONFIG* out) {
    if (!window_)
        return;
    window_->DestroyWindow(); // the panel then stores its settings
    *out = window_->GetConfig();
    window_.reset();
}

bool AUDIOPLUGINHOST::CreateDevice(audioplugin::Value a, AUDIO_DEVICE_CONFIG* config,
                                   audioplugin::Value b, audioplugin::Value c,
                                   audioplugin::Value d) {
    AUDIODLL* plugin = findPlugin(config->plugin);
    if (!plugin || !plugin->CreateDevice(a, config, b, c, d))
        return false;
    if (AUDIODLL* before = findPlugin(config_.plugin); before && before != plugin) {
        before->Stop();
        before->DestroyDevice();
    }
    config_ = *config;
    return true;
}

bool AUDIOPLUGINHOST::Play() {
    AUDIODLL* plugin = findPlugin(config_.plugin);
    return plugin && plugin->Play();
}

void AUDIOPLUGINHOST::Stop() {
    if (AUDIODLL* plugin = findPlugin(config_.plugin))
        plugin->Stop();
}

double AUDIOPLUGINHOST::GetCpuCost() {
    AUDIODLL* plugin = findPlugin(config_.plugin);
    return plugin ? plugin->GetCpuCost() : 0;
}

void AUDIOPLUGINHOST::DestroyDevice() {
    if (AUDIODLL* plugin = findPlugin(config_.plugin))
        plugin->DestroyDevice();
    config_ = {};
}

namespace {

std::unique_ptr<AUDIOPLUGINHOST> host;

} // namespace

void AudioPluginCreate(const char16_t* folder, int mode, const char16_t* application,
                       bool delayChoice) {
    host = std::make_unique<AUDIOPLUGINHOST>();
    host->Init(folder, mode, application, delayChoice);
}

void AudioPluginDestroy() {
    host.reset();
}

SIZE* AudioPluginGetPropertyWindowSize(SIZE* out) {
    *out = host ? host->GetPropertyWindowSize() : SIZE();
    return out;
}

void AudioPluginCreatePropertyWindow(HINSTANCE instance, int x, int y, HWND parent,
                                     const AUDIO_DEVICE_CONFIG* config) {
    if (host)
        host->CreatePropertyWindow(instance, x, y, parent, *config);
}

void AudioPluginDestroyPropertyWindow(AUDIO_DEVICE_CONFIG* out) {
    if (host)
        host->DestroyPropertyWindow(out);
}

bool AudioPluginCreateDevice(audioplugin::Value a, AUDIO_DEVICE_CONFIG* config,
                             audioplugin::Value b, audioplugin::Value c, audioplugin::Value d) {
    return host && host->CreateDevice(a, config, b, c, d);
}

bool AudioPluginPlay() {
    return host && host->Play();
}

void AudioPluginStop() {
    if (host)
        host->Stop();
}

double AudioPluginGetCpuCost() {
    return host ? host->GetCpuCost() : 0;
}

void AudioPluginDestroyDevice() {
    if (host)
        host->DestroyDevice();
}
