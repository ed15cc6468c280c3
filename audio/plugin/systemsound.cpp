// The plug-in for the sound devices of the system: its default loudspeaker and microphone.
//
// `CreateDevice` takes the window that plays, an AUDIO_CALLBACK and its context; the last value is
// not used. An AUDIO_PORT's `param1` is the number of blocks that the device holds.

#include "audio/playback/directsoundhost.h"
#include "audio/plugin/audioplugin.h"
#include "ui/controls/basiccontrols.h"

#include <algorithm>
#include <iterator>
#include <memory>
#include <string>

namespace {

constexpr GUID kId = {0x5B7C1E42, 0x9A60, 0x4D3F, {0x8E, 0x21, 0x4C, 0x07, 0xB3, 0x5A, 0xD9, 0x16}};
constexpr int kInputDelay = 2; ///< blocks by which the microphone is late
constexpr uint32_t kRates[] = {44100, 48000};
constexpr uint32_t kBlockSizes[] = {1024, 2048, 4096, 6144};

/// The user's choices: one row for the rate, one for the length of a block.
struct Panel {
    static constexpr int kWidth = 220, kHeight = 70, kRow = 35;

    template <size_t Count>
    struct Row {
        XS_STATICWND_staticwnd1 label;
        XS_COMBOWND_combownd1 combo;

        void create(HWND parent, int x, int y, const char16_t* text,
                    const uint32_t (&values)[Count], uint32_t selected, int id) {
            constexpr uint32_t kStyle = WS_CHILD | WS_VISIBLE;
            label.RegisterClass(nullptr);
            label.Create(0, kStyle, text, x, y + 4, 110, 20, parent, -1);
            combo.RegisterClass(nullptr);
            combo.Create(0, kStyle | WS_TABSTOP | CBS_DROPDOWNLIST, x + 120, y, 100, 100, parent,
                         id);
            for (const uint32_t value : values)
                combo.AddString(WSTRING::ConstructFromAnsi(std::to_string(value).c_str()));
            const auto* found = std::find(values, std::end(values), selected);
            combo.SetCurSel(found == std::end(values) ? 0 : int(found - values));
        }
        uint32_t value(const uint32_t (&values)[Count]) const {
            return values[size_t(std::max(0, combo.GetCurSel()))];
        }
    };
    Row<std::size(kRates)> rate;
    Row<std::size(kBlockSizes)> block;
};

std::unique_ptr<Panel> panel;
std::unique_ptr<DIRECTSOUNDHOST> device;

} // namespace

extern "C" {

GUID GetGuid() {
    return kId;
}

const char* GetName() {
    return "System";
}

int GetInputDelay() {
    return kInputDelay;
}

void GetPropertySize(int* width, int* height) {
    *width = Panel::kWidth;
    *height = Panel::kHeight;
}

void CreateProperty(HWND parent, int x, int y, AUDIO_DEVICE_CONFIG* config) {
    panel = std::make_unique<Panel>();
    panel->rate.create(parent, x, y, u"Hz", kRates, config->output.sampleRate, 200);
    panel->block.create(parent, x, y + Panel::kRow, u"Samples", kBlockSizes,
                        config->output.blockSize, 201);
}

void DestroyProperty(AUDIO_DEVICE_CONFIG* config) {
    if (!panel)
        return;
    for (AUDIO_PORT* port : {&config->input, &config->output}) {
        port->sampleRate = panel->rate.value(kRates);
        port->blockSize = panel->block.value(kBlockSizes);
    }
    panel.reset();
}

audioplugin::Flag CreateDevice(audioplugin::Value window, AUDIO_DEVICE_CONFIG* config,
                               audioplugin::Value callback, audioplugin::Value context,
                               audioplugin::Value) {
    device = std::make_unique<DIRECTSOUNDHOST>();
    device->SetCallback(reinterpret_cast<AUDIO_CALLBACK>(callback),
                        reinterpret_cast<void*>(context));
    const AUDIO_PORT& port = config->output;
    const bool isOpen = device->Open(HWND(window), 2, 2, int(port.sampleBits), int(port.sampleRate),
                                     int(port.param1), int(port.blockSize));
    if (!isOpen)
        device.reset();
    return isOpen;
}

void DestroyDevice() {
    device.reset();
}

audioplugin::Flag Play() {
    return device && device->Start();
}

void Stop() {
    if (device)
        device->Stop();
}

double GetCpuCost() {
    return device ? device->GetPlayback().GetCpuLoad() : 0;
}

} // extern "C"
