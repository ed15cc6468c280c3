#pragma once

#include "audio/plugin/audiodll.h"
#include "base/array.h"
#include "base/handle.h"
#include "ui/controls/basiccontrols.h"

using AudioDllList = ARRAY<HANDLE_handle2<AUDIODLL>>;

/// Lets the user choose a plug-in, and holds its panel.
class XS_PROPERTYWND : public XS_WNDCTRL_wndctrl1 {
public:
    XS_PROPERTYWND();

    /// Large enough for the panel of each of the plug-ins.
    static SIZE GetSizeFor(AudioDllList& plugins);
    /// `plugins` has to outlive the window. With `delayChoice` the user sets the input delay, which
    /// shows in mode 1 alone; else the plug-in does.
    bool Open(HINSTANCE instance, int x, int y, HWND parent, const AUDIO_DEVICE_CONFIG& config,
              AudioDllList* plugins, bool delayChoice, int mode);
    /// As the user has left it; complete once the window is gone.
    const AUDIO_DEVICE_CONFIG& GetConfig() const { return config_; }

private:
    void onCreate();
    void onSize();
    void onPluginChosen();
    void onDelayChosen();
    void onDestroy();

    AUDIODLL* findPlugin() const;
    void openPanel();
    void closePanel();
    /// From the plug-in, where the user does not choose it.
    void takeInputDelay();
    void showWhatFits();

    WndRefTo<XS_STATICWND_staticwnd1> pluginLabel_, delayLabel_, emptyLabel_;
    WndRefTo<XS_COMBOWND_combownd1> pluginCombo_, delayCombo_;
    WndRefTo<XS_BUTTONWND_buttonwnd1> frame_;
    bool delayChoice_ = true;
    int mode_ = 1;
    AUDIO_DEVICE_CONFIG config_;
    AudioDllList* plugins_ = nullptr;
};
