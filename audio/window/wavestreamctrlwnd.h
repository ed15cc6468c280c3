#pragma once

#include "audio/wavestream/wavestreamctrlfile.h"
#include "base/maths.h"
#include "ui/skin/dragscrollwnd.h"

/// What the user asks for by dragging. Whoever hears it sets the view, or does not.
class INTERFACE_wavestreamctrlwnd1 {
public:
    virtual void OnScroll(double newOrigin) = 0;
    virtual void OnZoom(double newOrigin, double newScale) = 0;

protected:
    ~INTERFACE_wavestreamctrlwnd1() = default;
};

/// Waveforms of one or more recordings over each other, one lane a channel. Values are frames. What
/// is set is shown at the next `Refresh`.
class XS_WAVESTREAMCTRLWND_wavestreamctrlwnd1 : public XS_DRAGSCROLLWND_wndtype1base2 {
public:
    XS_WAVESTREAMCTRLWND_wavestreamctrlwnd1();

    /// Peak tables up to `memoryLimit` bytes stay in memory.
    void Register(HINSTANCE instance, size_t memoryLimit, INTERFACE_wavestreamctrlwnd1* listener);
    /// In place of all others, or beside them. False when it cannot be read.
    bool OpenFile(const char16_t* path, COLORREF color, bool redraw);
    bool AddFile(const char16_t* path, COLORREF color, bool redraw);
    /// Progress, from 0 to 1, in place of the waveforms.
    void SetBusy(bool isBusy, double progress, bool redraw);

    bool SetOrigin(double frame);
    bool SetScale(double pixelsPerFrame);
    void SetCursor(uint32_t frame) { cursor_ = frame; }
    void SetGridPerMinute(double lines);
    void SetAmplitudeGrid(int divisions);
    void Refresh();

    using XS_DRAGSCROLLWND_wndtype1base2::Redraw;
    void RedrawClipped(const REGIONOBJ& region) override;
    void Redraw() override;

private:
    struct WAVETRACK {
        PENOBJ pen;
        WAVESTREAMCTRLFILE file;
        uint32_t rate = 44100, channels = 1, frames = 0, ratio = 0, levels = 0;
    };

    void onSize();
    void onScroll();
    void onZoom();

    void paint();
    void paintProgress();
    void paintTimeGrid(const WAVETRACK& track);
    void paintAmplitudeGrid(const WAVETRACK& track);
    void paintPeaks(WAVETRACK& track);
    void paintSamples(WAVETRACK& track, int64_t first, int64_t last);
    void showCursor();
    void showAll();
    int valueToY(uint32_t lane, double value) const;

    size_t memoryLimit_ = 1'000'000;
    std::vector<std::unique_ptr<WAVETRACK>> tracks_;
    uint32_t lanes_ = 0;
    INTERFACE_wavestreamctrlwnd1* listener_ = nullptr;
    VALUE_MAP map_;
    SIZE size_;
    uint32_t cursor_ = 0;
    int cursorX_ = -1; ///< as it is shown
    bool isBusy_ = false, isDirty_ = true;
    double progress_ = 0, linesPerMinute_ = 120;
    int divisions_ = 0;
};
