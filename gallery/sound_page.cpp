// Waveforms of a recording, and the choice of a sound device.
#include "gallery/pages.h"

#include "audio/plugin/audiopluginhost.h"
#include "audio/wavestream/wavestreamwriter.h"
#include "audio/window/wavestreamwnd.h"
#include "base/program.h"
#include "platform/files/files.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

namespace gallery {
namespace {

constexpr int kRate = 44100, kSeconds = 10, kFrames = kRate * kSeconds;
constexpr double kFirstScale = 0.0007;

class Sound : public Page, INTERFACE_wavestreamctrlwnd1 {
public:
    Sound() : Page(Ground::Light) { AddCallback(WM_DESTROY, &Sound::onDestroy); }
    ~Sound() override {
        for (const WSTRING& path :
             {recording_, PeakHeader::pathOf(recording_), PeakHeader::levelPath(recording_, 0),
              PeakHeader::levelPath(recording_, 1)})
            std::remove(platform::toUtf8(path.view()).c_str());
    }

private:
    void build() override {
        caption(24, 20,
                words(u"Drag with the left button to move, with the right one to zoom",
                      u"左ドラッグで移動、右ドラッグで拡大"));
        record();
        waves_.Register(nullptr, 1'000'000, this);
        waves_.Create(0, kChild, 24, 42, 310, 280, this, 900);
        waves_.OpenFile(recording_, false, RGB(100, 255, 100));
        waves_.SetAmplitudeGrid(2);
        waves_.SetCursor(2 * kRate);
        OnZoom(0, kFirstScale);

        plugins_.Init(GetProgramFolder().Concat(u"audioplugin"), 1, nullptr, true);
        plugins_.CreatePropertyWindow(nullptr, 350, 42, GetHwnd(), {});
    }

    /// Plucked strings.
    void record() {
        recording_ = platform::toWide(platform::makeTemporaryFile("gallery", ".raw"));
        std::vector<float> left(kFrames), right(kFrames);
        for (int i = 0; i < kFrames; ++i) {
            const double t = double(i) / kRate, turn = 2 * std::numbers::pi * t;
            left[size_t(i)] = float(0.9 * std::sin(220 * turn) * std::exp(-4 * std::fmod(t, 1)));
            right[size_t(i)] = float(0.7 * std::sin(165 * turn) * std::exp(-2 * std::fmod(t, 2.5)));
        }
        const float* const channels[] = {left.data(), right.data()};
        WAVESTREAMCTRLFILEWRITER writer;
        if (writer.Create(recording_, kRate, 2, kFrames, 100) &&
            writer.WriteFrames(kFrames, channels))
            writer.Finish();
    }

    void OnScroll(double origin) override { OnZoom(origin, scale_); }
    void OnZoom(double origin, double scale) override {
        scale_ = scale;
        waves_.SetOrigin(std::clamp(origin, 0.0, double(kFrames)));
        waves_.SetScale(scale);
        waves_.Refresh();
    }
    void onDestroy() {
        AUDIO_DEVICE_CONFIG config;
        plugins_.DestroyPropertyWindow(&config);
    }

    WSTRING recording_;
    XS_WAVESTREAMWND_wavestreamwnd1 waves_;
    double scale_ = kFirstScale;
    AUDIOPLUGINHOST plugins_;
};

} // namespace

std::unique_ptr<Page> makeSoundPage() {
    return std::make_unique<Sound>();
}

} // namespace gallery
