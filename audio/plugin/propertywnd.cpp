#include "audio/plugin/propertywnd.h"

#include "base/program.h"

#include <algorithm>

namespace {

enum Text { kPluginLabel = 201, kDelayLabel, kNoPlugin }; ///< of the language module
enum Control { kPluginComboId = 100, kDelayComboId, kLabelId = -1 };

constexpr SIZE kLeastPanel = {300, 200};
constexpr int kSideMargin = 20, kEndMargin = 60; ///< around the panel
constexpr int kWindowId = 100;

const FONTOBJ_fontsys1 kFont(12, DefaultFace::Dialogs);

WSTRING text(Text id) {
    return WSTRING::ConstructFromResource(GetLanguageModule(), id);
}

} // namespace

XS_PROPERTYWND::XS_PROPERTYWND() {
    AddCallback(WM_CREATE, &XS_PROPERTYWND::onCreate);
    AddCallback(WM_SIZE, &XS_PROPERTYWND::onSize);
    AddCallback(WM_DESTROY, &XS_PROPERTYWND::onDestroy);
    AddCommandCallback(kPluginComboId, CBN_SELCHANGE, &XS_PROPERTYWND::onPluginChosen);
    AddCommandCallback(kDelayComboId, CBN_SELCHANGE, &XS_PROPERTYWND::onDelayChosen);
}

SIZE XS_PROPERTYWND::GetSizeFor(AudioDllList& plugins) {
    SIZE panel = kLeastPanel;
    for (HANDLE_handle2<AUDIODLL>& plugin : plugins) {
        int width = 0, height = 0;
        plugin->GetPropertySize(&width, &height);
        panel.cx = std::max(panel.cx, width);
        panel.cy = std::max(panel.cy, height);
    }
    return {panel.cx + 2 * kSideMargin, panel.cy + 2 * kEndMargin};
}

bool XS_PROPERTYWND::Open(HINSTANCE instance, int x, int y, HWND parent,
                          const AUDIO_DEVICE_CONFIG& config, AudioDllList* plugins,
                          bool delayChoice, int mode) {
    if (IsCreated())
        return false;
    config_ = config;
    if (config_.inputDelay > AUDIO_DEVICE_CONFIG::kMaxInputDelay)
        config_.inputDelay = 0;
    plugins_ = plugins;
    delayChoice_ = delayChoice;
    mode_ = mode;

    RegisterClass(instance, u"PropertyWnd_audio1", 0, 0, IDC_ARROW, nullptr, COLOR_BTNFACE + 1,
                  true);
    for (XS_STATICWND_staticwnd1* label : {&*pluginLabel_, &*delayLabel_, &*emptyLabel_}) {
        label->RegisterClass(instance);
        label->SetFont(kFont);
    }
    for (XS_COMBOWND_combownd1* combo : {&*pluginCombo_, &*delayCombo_}) {
        combo->RegisterClass(instance);
        combo->SetFont(kFont);
    }
    frame_->RegisterClass(instance);
    const SIZE size = GetSizeFor(*plugins);
    return Create(0, WS_CHILD | WS_VISIBLE | WS_TABSTOP, x, y, size.cx, size.cy, parent, kWindowId);
}

AUDIODLL* XS_PROPERTYWND::findPlugin() const {
    for (HANDLE_handle2<AUDIODLL>& plugin : *plugins_)
        if (plugin->GetGuid() == config_.plugin)
            return plugin.Get();
    return nullptr;
}

void XS_PROPERTYWND::onCreate() {
    constexpr uint32_t kLabel = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
    constexpr uint32_t kCombo = kLabel | WS_VSCROLL | CBS_DROPDOWNLIST;
    pluginLabel_->Create(0, kLabel, text(kPluginLabel), 0, 0, 0, 0, this, kLabelId);
    pluginCombo_->Create(0, kCombo, 0, 0, 0, 0, this, kPluginComboId);
    pluginCombo_->AddString(u"--");
    int selected = 0;
    for (size_t i = 0; i < plugins_->size(); ++i) {
        AUDIODLL& plugin = *(*plugins_)[i];
        pluginCombo_->AddString(WSTRING::ConstructFromAnsi(plugin.GetName()));
        if (plugin.GetGuid() == config_.plugin)
            selected = int(i) + 1;
    }
    pluginCombo_->SetCurSel(selected);
    if (delayChoice_) {
        delayLabel_->Create(0, kLabel, text(kDelayLabel), 0, 0, 0, 0, this, kLabelId);
        delayCombo_->Create(0, kCombo, 0, 0, 0, 0, this, kDelayComboId);
        for (uint32_t i = 0; i <= AUDIO_DEVICE_CONFIG::kMaxInputDelay; ++i)
            delayCombo_->AddString(WSTRING::ConstructFromAnsi(std::to_string(i).c_str()));
        delayCombo_->SetCurSel(int(config_.inputDelay));
        delayLabel_->Show(mode_ == 1);
        delayCombo_->Show(mode_ == 1);
    }
    emptyLabel_->Create(0, kLabel | SS_CENTER, text(kNoPlugin), 0, 0, 0, 0, this, kLabelId);
    frame_->Create(0, WS_CHILD | WS_VISIBLE | BS_GROUPBOX, u"", 0, 0, 0, 0, this, kLabelId);
    openPanel();
    showWhatFits();
}

void XS_PROPERTYWND::onSize() {
    SIZE size, combo;
    GetClientSize(&size);
    pluginCombo_->GetWindowSize(&combo);
    const int top = int(0.8 * (kEndMargin - combo.cy));
    const int left = (size.cx - 290) / 2, bottomLeft = (size.cx - 260) / 2;
    pluginLabel_->Move(left + 20, 4 + top, 100, 20);
    pluginCombo_->Move(left + 120, top, 150, 100);
    if (delayChoice_) {
        delayLabel_->Move(bottomLeft + 20, size.cy - 46, 120, 20);
        delayCombo_->Move(bottomLeft + 140, size.cy - 50, 100, 100);
    }
    emptyLabel_->Move(kSideMargin, (size.cy - 140) / 2 + kEndMargin, size.cx - 2 * kSideMargin, 20);
    frame_->Move(kSideMargin, kEndMargin, size.cx - 2 * kSideMargin, size.cy - 2 * kEndMargin);
}

void XS_PROPERTYWND::openPanel() {
    takeInputDelay();
    AUDIODLL* plugin = findPlugin();
    if (!plugin)
        return;
    SIZE size;
    int width = 0, height = 0;
    GetClientSize(&size);
    plugin->GetPropertySize(&width, &height);
    plugin->CreateProperty(GetHwnd(), (size.cx - width - 2 * kSideMargin) / 2 + kSideMargin,
                           (size.cy - height - 2 * kEndMargin) / 2 + kEndMargin, &config_);
}

void XS_PROPERTYWND::closePanel() {
    if (AUDIODLL* plugin = findPlugin())
        plugin->DestroyProperty(&config_);
    takeInputDelay();
}

void XS_PROPERTYWND::takeInputDelay() {
    if (delayChoice_)
        return;
    const AUDIODLL* plugin = findPlugin();
    config_.inputDelay = plugin ? uint32_t(plugin->GetInputDelay()) : 0;
}

void XS_PROPERTYWND::showWhatFits() {
    const bool isEmpty = !findPlugin();
    emptyLabel_->Show(isEmpty);
    frame_->Show(isEmpty);
}

void XS_PROPERTYWND::onPluginChosen() {
    const int choice = pluginCombo_->GetCurSel() - 1;
    const GUID chosen = choice >= 0 && size_t(choice) < plugins_->size()
                            ? (*plugins_)[size_t(choice)]->GetGuid()
                            : GUID();
    if (chosen == config_.plugin)
        return;
    closePanel();
    config_.plugin = chosen;
    openPanel();
    showWhatFits();
}

void XS_PROPERTYWND::onDelayChosen() {
    if (delayChoice_)
        config_.inputDelay = uint32_t(std::max(0, delayCombo_->GetCurSel()));
}

void XS_PROPERTYWND::onDestroy() {
    closePanel();
}
