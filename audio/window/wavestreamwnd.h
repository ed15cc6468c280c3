#pragma once

#include "audio/window/wavestreamctrlwnd.h"
#include "audio/window/wavestreammeasurewnd.h"

/// Waveforms under a ruler. The user drags with the left button to move, with the right one to
/// zoom; its owner hears what is asked for, and sets it.
class XS_WAVESTREAMWND_wavestreamwnd1 : public XS_WNDCTRL_wndctrl1,
                                        private INTERFACE_wavestreamctrlwnd1 {
public:
    XS_WAVESTREAMWND_wavestreamwnd1();

    void Register(HINSTANCE instance, size_t memoryLimit, INTERFACE_wavestreamctrlwnd1* listener);

    bool OpenFile(const char16_t* path, bool redraw, COLORREF color) {
        return waves_->OpenFile(path, color, redraw);
    }
    bool AddFile(const char16_t* path, bool redraw, COLORREF color) {
        return waves_->AddFile(path, color, redraw);
    }
    void SetBusy(bool isBusy, double progress, bool redraw) {
        waves_->SetBusy(isBusy, progress, redraw);
    }
    void SetOrigin(double frame);
    void SetScale(double pixelsPerFrame);
    void SetCursor(uint32_t frame) { waves_->SetCursor(frame); }
    void SetGridPerMinute(double lines) { waves_->SetGridPerMinute(lines); }
    void SetAmplitudeGrid(int divisions) { waves_->SetAmplitudeGrid(divisions); }
    void Refresh();
    void GetViewSize(int* width, int* height) const;

private:
    void onCreate();
    void onSize();
    void OnScroll(double newOrigin) override;
    void OnZoom(double newOrigin, double newScale) override;

    WndRefTo<XS_WAVESTREAMCTRLWND_wavestreamctrlwnd1> waves_;
    WndRefTo<XS_WAVESTREAMMEASUREWND_wavestreammeasurewnd1> ruler_;
    INTERFACE_wavestreamctrlwnd1* listener_ = nullptr;
};
