#pragma once
// What an audio plug-in and its host agree on. A plug-in is a library in the host's folder that
// offers one sound device with a panel for its settings. All exports have C linkage; those marked
// "optional" may be missing. Texts are UTF-8.

#include "platform/core/component.h"
#include "platform/core/types.h"

/// One end of the device. Its meaning is the plug-in's; the host only keeps it.
struct AUDIO_PORT {
    char16_t name[256] = {};
    uint32_t sampleBits = 16;
    uint8_t data[64] = {};
    uint32_t param1 = 4;
    uint32_t param2 = 0;
    uint32_t blockSize = 1024; ///< frames
    uint32_t sampleRate = 44100;
};
static_assert(sizeof(AUDIO_PORT) == 596);

struct AUDIO_DEVICE_CONFIG {
    static constexpr uint32_t kMaxInputDelay = 10;

    AUDIO_PORT input, output;
    GUID plugin; ///< zero: none
    uint32_t inputDelay = 0;
};
static_assert(sizeof(AUDIO_DEVICE_CONFIG) == 1212);

namespace audioplugin {

/// Zero or not; whatever else the register holds does not count.
using Flag = uint8_t;
/// The host's caller and the plug-in agree on these; wide enough for a pointer.
using Value = uintptr_t;

using GetApplication = const char* (*)(); ///< optional: the only program that it works for, or null
using GetGuid = GUID (*)();
using GetName = const char* (*)();
using SetMode = void (*)(int mode); ///< optional; once, after loading
using GetInputDelay = int (*)();    ///< optional; for hosts that do not let the user choose it
using GetPropertySize = void (*)(int* width, int* height);
/// Puts the panel's controls into the window, from (x, y) on. `config` stays valid until
/// `DestroyProperty`, which stores the settings there.
using CreateProperty = void (*)(HWND parent, int x, int y, AUDIO_DEVICE_CONFIG* config);
using DestroyProperty = void (*)(AUDIO_DEVICE_CONFIG* config);
using CreateDevice = Flag (*)(Value a, AUDIO_DEVICE_CONFIG* config, Value b, Value c, Value d);
using DestroyDevice = void (*)();
using Play = Flag (*)();
using Stop = void (*)();
using GetCpuCost = double (*)(); ///< percent

} // namespace audioplugin
