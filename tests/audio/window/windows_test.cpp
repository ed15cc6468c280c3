// The windows of the sound part: ruler, waveforms, choice of a plug-in.
#include "audio/playback/directsoundhost.h"
#include "audio/plugin/audiopluginhost.h"
#include "audio/wavestream/wavestreamwriter.h"
#include "audio/window/wavestreamwnd.h"
#include "base/program.h"
#include "platform/core/clock.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"

#include <gmock/gmock.h>

#include <cmath>
#include <filesystem>
#include <thread>
#include <unistd.h>

namespace {

constexpr uint32_t kChild = WS_CHILD | WS_VISIBLE;
constexpr COLORREF kGreen = RGB(100, 255, 100);

class Parent : public XS_WNDCTRL_wndctrl1 {
public:
    Parent() {
        RegisterClass(nullptr, u"SoundParent");
        Create(0, u"", WS_POPUP | WS_VISIBLE, 50, 50, 500, 400, {}, 0, 0);
    }
};

void mouse(HWND window, uint32_t message, int x, int y) {
    SendMessage(window, message, 0, MAKELPARAM(x, y));
}

COLORREF pixel(const platform::Raster& picture, int x, int y) {
    const uint32_t color = picture.row(y)[x];
    return RGB(color >> 16, color >> 8, color);
}

/// First and last row in which a column has the colour; -1 when it has none.
std::pair<int, int> extent(const platform::Raster& picture, int x, COLORREF color) {
    std::pair<int, int> result{-1, -1};
    for (int y = 0; y < picture.height(); ++y)
        if (pixel(picture, x, y) == color) {
            result.first = result.first < 0 ? y : result.first;
            result.second = y;
        }
    return result;
}

struct Ruler : XS_MEASUREWND_measurewnd2 {
    Ruler() {
        AddCallback(kPress, &Ruler::note);
        AddCallback(kDrag, &Ruler::note);
        AddCallback(kRelease, &Ruler::note);
    }
    void note() { picked.push_back(GetPickedValue()); }
    using XS_MEASUREWND_measurewnd2::FormatLabel;
    std::vector<int64_t> picked;
};

} // namespace

TEST(MeasureWindow, PicksValuesAndScrollsBeyondItsEnds) {
    Parent parent;
    Ruler ruler;
    ruler.Register(nullptr, false, 1);
    for (const int unit : {441, 4410, 44100})
        ruler.AddUnit(unit);
    ruler.SetScale(0.01, false);
    ruler.SetOrigin(1000, false);
    ASSERT_TRUE(ruler.Create(0, kChild, 0, 0, 441, 20, &parent, 5));
    EXPECT_EQ(ruler.ValueToPixel(45100), 441);
    EXPECT_EQ(ruler.PixelToValue(10), 2000);
    EXPECT_EQ(ruler.FormatLabel(3.0), u"3");
    EXPECT_EQ(ruler.FormatLabel(2.5), u"2.50");

    // Ticks every 44 pixels, dark beside light; labels stand at the 441st alone.
    const platform::Raster picture = GrabWindow(ruler.GetHwnd());
    const int tick = int(ruler.ValueToPixel(8820));
    EXPECT_EQ(pixel(picture, tick, 17), RGB(0, 0, 0));
    EXPECT_EQ(pixel(picture, tick + 1, 17), RGB(255, 255, 255));
    EXPECT_EQ(pixel(picture, tick, 8), GetSysColor(COLOR_BTNFACE));

    const HWND window = ruler.GetHwnd();
    mouse(window, WM_MOUSEMOVE, 5, 5);
    mouse(window, WM_LBUTTONDOWN, 100, 5);
    mouse(window, WM_MOUSEMOVE, 500, 5);
    EXPECT_EQ(ruler.GetAutoScrollDirection(), 1);
    mouse(window, WM_MOUSEMOVE, -3, 5);
    EXPECT_EQ(ruler.GetAutoScrollDirection(), 0);
    mouse(window, WM_MOUSEMOVE, 50, 5);
    EXPECT_EQ(ruler.GetAutoScrollDirection(), -1);
    mouse(window, WM_LBUTTONUP, 60, 5);
    EXPECT_THAT(ruler.picked, testing::ElementsAre(11000, 51000, 700, 6000, 7000));
    ruler.ScrollBy(-1000);
    EXPECT_EQ(ruler.PixelToValue(0), 0) << "not before the start";
}

class Waveforms : public testing::Test, protected INTERFACE_wavestreamctrlwnd1 {
protected:
    static constexpr int kWidth = 441, kHeight = 200, kRuler = 15;

    void SetUp() override {
        std::filesystem::create_directory(folder_);
        window_.Register(nullptr, 1'000'000, this);
        ASSERT_TRUE(window_.Create(0, kChild, 0, 0, kWidth, kHeight + kRuler, &parent_, 5));
    }
    void TearDown() override { std::filesystem::remove_all(folder_); }
    void OnScroll(double origin) override { asked_ = {origin, 0}; }
    void OnZoom(double origin, double scale) override { asked_ = {origin, scale}; }

    /// Channel c swings between 0.5 and -0.25 (c + 1).
    WSTRING record(const char* name, uint32_t channels, uint32_t frames = 44100) {
        const WSTRING path = platform::toWide((folder_ / name).string());
        std::vector<std::vector<float>> sound(channels, std::vector<float>(frames, 0.5f));
        std::vector<const float*> pointers;
        for (uint32_t c = 0; c < channels; ++c) {
            for (uint32_t i = 0; i < frames; i += 2)
                sound[c][i] = -0.25f * float(c + 1);
            pointers.push_back(sound[c].data());
        }
        WAVESTREAMCTRLFILEWRITER writer;
        EXPECT_TRUE(writer.Create(path, 44100, channels, frames, 10) &&
                    writer.WriteFrames(int(frames), pointers.data()) && writer.Finish());
        return path;
    }
    platform::Raster picture() { return GrabWindow(window_.GetHwnd()); }

    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("waves-" + std::to_string(getpid()));
    Parent parent_;
    XS_WAVESTREAMWND_wavestreamwnd1 window_;
    std::pair<double, double> asked_;
};

TEST_F(Waveforms, ShowPeaksSamplesAndTheCursor) {
    int width = 0, height = 0;
    window_.GetViewSize(&width, &height);
    EXPECT_EQ(std::pair(width, height), std::pair(kWidth, kHeight));
    EXPECT_FALSE(window_.OpenFile(u"/none.raw", true, kGreen));
    EXPECT_EQ(extent(picture(), 100, RGB(255, 100, 100)).first, -1) << "no lanes yet";

    ASSERT_TRUE(window_.OpenFile(record("two.raw", 2), true, kGreen));
    for (const double scale : {0.01, 0.1, 0.5}) { // the middle level, the finest, single samples
        SCOPED_TRACE(scale);
        window_.SetScale(scale);
        window_.Refresh();
        // Two lanes of 100 pixels: the first from 0.5 to -0.25, the second to -0.5.
        const auto [top, bottom] = extent(picture(), 301, kGreen);
        EXPECT_NEAR(top, kRuler + 25, 1);
        EXPECT_NEAR(bottom, kRuler + 100 + 75, 1);
        EXPECT_NE(pixel(picture(), 301, kRuler + 70), kGreen);
    }
    window_.SetScale(20);
    window_.Refresh();
    EXPECT_NEAR(extent(picture(), 110, kGreen).first, kRuler + 25, 1) << "a step for each sample";
    EXPECT_NEAR(extent(picture(), 130, kGreen).first, kRuler + 62, 1);

    const COLORREF cursor = RGB(0, 100, 255);
    window_.SetCursor(5);
    window_.Refresh();
    EXPECT_EQ(extent(picture(), 100, cursor), std::pair(kRuler, kRuler + kHeight - 1));
    window_.SetCursor(6);
    window_.Refresh();
    EXPECT_EQ(extent(picture(), 100, cursor).first, -1);
    EXPECT_EQ(extent(picture(), 120, cursor).first, kRuler);
    parent_.Show(false);
    parent_.Show(true);
    UpdateWindow(window_.GetHwnd());
    EXPECT_EQ(extent(picture(), 120, cursor).first, kRuler) << "also after the system asks";
    window_.SetCursor(1000);
    window_.Refresh();
    EXPECT_EQ(extent(picture(), 120, cursor).first, -1);

    ASSERT_TRUE(window_.AddFile(record("one.raw", 1), true, RGB(1, 2, 250)));
    EXPECT_NEAR(extent(picture(), 130, RGB(1, 2, 250)).first, kRuler + 62, 1)
        << "one channel beside two stays in the first lane";

    window_.SetBusy(true, 0.5, true);
    EXPECT_EQ(pixel(picture(), 100, kRuler + 20), RGB(100, 200, 100));
    EXPECT_EQ(pixel(picture(), 300, kRuler + 20), RGB(0, 0, 0));
}

TEST_F(Waveforms, SurviveADamagedRecording) {
    const WSTRING path = platform::toWide((folder_ / "damaged.raw").string());
    std::vector<float> sound(5000, 1e30f);
    sound[2000] = NAN;
    const float* const channels[] = {sound.data()};
    WAVESTREAMCTRLFILEWRITER writer;
    ASSERT_TRUE(writer.Create(path, 0, 1, 5000, 10) && writer.WriteFrames(5000, channels) &&
                writer.Finish());
    ASSERT_TRUE(window_.OpenFile(path, true, kGreen));
    for (const double scale : {0.1, 2.0}) {
        window_.SetOrigin(1900);
        window_.SetScale(scale);
        window_.Refresh();
    }
    EXPECT_EQ(extent(picture(), 100, RGB(255, 100, 255)).first, -1) << "without a rate, no time";
}

TEST_F(Waveforms, AskTheirOwnerToMoveAndZoom) {
    window_.SetScale(0.5);
    window_.SetOrigin(1000);
    window_.Refresh();
    const HWND waves = GetDlgItem(window_.GetHwnd(), 100);
    mouse(waves, WM_LBUTTONDOWN, 200, 50);
    mouse(waves, WM_MOUSEMOVE, 210, 50);
    mouse(waves, WM_LBUTTONUP, 210, 50);
    EXPECT_EQ(asked_, std::pair(900.0, 0.0));
    mouse(waves, WM_RBUTTONDOWN, 200, 50);
    mouse(waves, WM_MOUSEMOVE, 200, 60);
    mouse(waves, WM_RBUTTONUP, 200, 60);
    EXPECT_DOUBLE_EQ(asked_.second, 0.5 * std::pow(1.01, 10));
    EXPECT_NEAR(asked_.first + 200 / asked_.second, 1000 + 200 / 0.5, 1e-6) << "stays in place";
    mouse(waves, WM_RBUTTONDOWN, 200, 50);
    mouse(waves, WM_MOUSEMOVE, 200, 1050);
    mouse(waves, WM_RBUTTONUP, 200, 1050);
    EXPECT_EQ(asked_.second, 100);
}

TEST(AudioPlugins, OfferTheSoundOfTheSystem) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    platform::ManualClock time;
    platform::setClock(&time);
    Parent parent;
    const WSTRING folder = GetProgramFolder().Concat(u"audioplugin");
    AUDIOPLUGINHOST none;
    none.Init(folder, 1, u"Another program", true);
    EXPECT_EQ(none.GetPluginCount(), 0);
    EXPECT_EQ(none.GetPropertyWindowSize(), (SIZE{340, 320}));

    AUDIOPLUGINHOST host;
    host.Init(folder, 1, nullptr, false);
    ASSERT_EQ(host.GetPluginCount(), 1);
    AUDIO_DEVICE_CONFIG config;
    config.inputDelay = 11;
    EXPECT_FALSE(host.CreateDevice(0, &config, 0, 0, 0)) << "no plug-in is chosen";
    host.CreatePropertyWindow(nullptr, 0, 0, parent.GetHwnd(), config);
    const HWND window = GetDlgItem(parent.GetHwnd(), 100), choice = GetDlgItem(window, 100);
    const auto choose = [&](HWND combo, int id, int index) {
        SendMessage(combo, CB_SETCURSEL, WPARAM(index), 0);
        SendMessage(window, WM_COMMAND, WPARAM(id | CBN_SELCHANGE << 16), LPARAM(combo));
    };
    EXPECT_EQ(GetDlgItem(window, 200), 0u) << "no panel";
    choose(choice, 100, 1);
    const HWND rate = GetDlgItem(window, 200);
    ASSERT_NE(rate, 0u);
    choose(rate, 200, 1);
    host.DestroyPropertyWindow(&config);
    EXPECT_EQ(config.output.sampleRate, 48000u);
    EXPECT_EQ(config.inputDelay, 2u) << "as the plug-in has it";

    static std::atomic<int> calls = 0;
    const AUDIO_CALLBACK callback = [](float**, float**, int, void*) { ++calls; };
    ASSERT_TRUE(host.CreateDevice(parent.GetHwnd(), &config,
                                  reinterpret_cast<audioplugin::Value>(callback), 0, 0));
    ASSERT_TRUE(host.Play());
    time.advance(22); // more than one block of 1024
    while (calls == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    host.Release(); // with the device still playing
    platform::setClock(nullptr);
}
