#pragma once
// Plays and records sound of this computer in the robot's own sound modes, for programs that pass
// it on to the robot or play what the robot hears.

#include <cstdint>
#include <memory>

#include "platform/core/types.h"

struct tWAVEFORMATEX {
    uint16_t wFormatTag;
    uint16_t nChannels;
    uint32_t nSamplesPerSec;
    uint32_t nAvgBytesPerSec;
    uint16_t nBlockAlign;
    uint16_t wBitsPerSample;
    uint16_t cbSize;
};

/// Results are 1 for success and 0 for failure.
class CATPDirectSound {
public:
    /// One block of recorded sound; `last` with the final one. Called on a thread of its own, which
    /// it must not hold up for long.
    using CaptureProc = int (*)(void* data, unsigned long size, int last, void* context);

    CATPDirectSound();
    ~CATPDirectSound();
    /// Copies share the devices; these are closed with the last copy.
    CATPDirectSound(const CATPDirectSound&);
    CATPDirectSound& operator=(const CATPDirectSound&);

    int Init(HWND window);
    /// Modes 0 to 15; others count as 15.
    void MakeWaveFomat(int mode, tWAVEFORMATEX* out);

    int StartPlay(int mode);
    /// Sound for up to a second ahead. 0 when it would touch what is being played: try again later.
    int PlayWaveData(char* data, int length);
    int EndPlay();

    int StartCapture(int mode, CaptureProc callback, void* context);
    int EndCapture();
    int GetCaptureFlag();

private:
    struct State;
    std::shared_ptr<State> state_;
};
