// What the main window adds to a tick, a sensor packet and a camera picture. The link client is
// played, so that nothing waits. program_bench.py measures the program as a whole.

#include "bench/ratio.h"
#include "linkclient/lumex.h"
#include "platform/media/jpeg.h"
#include "player/main/first_copy.h"
#include "player/main/mainwnd.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "player/robot/dllcontrol.h"
#include "tests/control/fake_link.h"
#include "tests/support/own_folders.h"

#include <QApplication>

namespace {

constexpr int kSoundPanelId = 101, kImagePanelId = 100, kCameraId = 103;
constexpr int kTimer = 1; ///< of either window
FakeLink& played = FakeLink::instance();
int rounds;
HWND bareObserver;

class PaintCounter : public QObject {
public:
    PaintCounter() { qApp->installEventFilter(this); }
    /// The gauges that move by themselves may add to it, now and then.
    int after(const std::function<void()>& work) {
        platform::pumpWaiting();
        count_ = 0;
        work();
        platform::pumpWaiting();
        return count_;
    }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        count_ += event->type() == QEvent::Paint;
        return false;
    }
    int count_ = 0;
};

void compareRepeated(const char* what, int times, const std::function<void()>& ours,
                     const std::function<void()>& theirs) {
    const auto repeated = [times](const std::function<void()>& work) {
        return [&work, times] {
            for (int i = 0; i < times; ++i)
                work();
        };
    };
    bench::compare(what, rounds, repeated(ours), repeated(theirs));
    int least = INT_MAX;
    for (int i = 0; i < rounds; ++i)
        least = std::min(least, PaintCounter().after(ours));
    bench::report("%56s %8d repaints each\n", "", least);
}

void measure(HWND main, HWND plain) {
    const HWND panel = GetDlgItem(GetDlgItem(main, MAINWND::kSoundWindowId), kSoundPanelId);
    compareRepeated(
        "10000 idle ticks of the sound panel / empty messages", 10'000,
        [&] { SendMessage(panel, WM_TIMER, kTimer, 0); },
        [&] { SendMessage(plain, WM_TIMER, 0, 0); });

    SensorRec packet[kSensorRecords]{};
    for (uint32_t kind = 0; SensorRec & record : packet)
        record.kind = kind++;
    const auto sendPacket = [&](HWND observer) {
        SendMessage(observer, kLinkSensorData, WPARAM(FakeLink::kSlot) << 16 | kSensorRecords,
                    reinterpret_cast<LPARAM>(packet));
    };
    compareRepeated(
        "1000 sensor packets through all panels / the component", 1000,
        [&] { sendPacket(played.observer); }, [&] { sendPacket(bareObserver); });

    constexpr int kWidth = 208, kHeight = 160;
    std::vector<uint8_t> pixels(kWidth * kHeight * 3);
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = uint8_t(i * i / 977 + i / 60);
    const HWND camera =
        GetDlgItem(GetDlgItem(GetDlgItem(main, MAINWND::kRobotWindowId), kImagePanelId), kCameraId);
    played.picture = platform::encodeJpeg(pixels, kWidth, kHeight, 80);
    compareRepeated(
        "100 camera pictures on the screen / decoded alone", 100,
        [&] {
            played.notify(kLinkImageUpdate, 0, LPARAM(played.picture.size()));
            SendMessage(camera, WM_TIMER, kTimer, 0);
            platform::pumpWaiting();
        },
        [&] { platform::decodeJpeg(played.picture, pixels); });
}

/// Plays the robot, and measures once the program has connected to it.
LRESULT playRobot(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    static bool hasBegun = false;
    if (message != WM_TIMER || wParam == 0)
        return DefWindowProc(window, message, wParam, lParam);
    played.answer();
    const HWND main = XS_WNDMAIN_wndmain1::GetMainWindowHandle();
    if (played.imageState == kImageRunning && IsWindowEnabled(main) &&
        !std::exchange(hasBegun, true)) {
        measure(main, window);
        PostMessage(main, WM_CLOSE, 0, 0);
    }
    return 0;
}

void saveAddress() {
    StreamHandle stream;
    DATACTRL2::DataCtrlHandle database;
    database->BuildLibrary(nullptr);
    PLAYER_SETTINGS settings;
    settings.connection.SetAll(true, -1, {127, 0, 0, 1});
    database->SetPlayerSettings(settings);
    DataFile(stream, database).SaveDataFile();
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    setenv("HOME", folder.c_str(), 1);
    rounds = bench::isBrief(argc, argv) ? 1 : 21;
    XS_DLL_dllcontrol1 plugin;
    if (!LoadKovaControlDll(PathControlDll()) || !LoadKovaCommonCtrl(PathButtonComponentDll()) ||
        !plugin.Load(PathControlDll()))
        return 1;
    LoadAllMotionTables();
    saveAddress();

    auto* bare = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
    bare->Initialize(
        0, [](int, int, int, intptr_t, const int32_t*, const int32_t*, void*) {}, nullptr);
    bare->Connect(1, u"robot", u"", u"", nullptr);
    platform::pumpUntil([] { return played.answer(), played.sensorState == kSensorTransferring; },
                        10'000);
    bareObserver = played.observer;

    RegisterClass({.name = u"PlayedRobot", .proc = playRobot});
    SetTimer(
        CreateWindowEx(0, u"PlayedRobot", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr), 1,
        50);
    FirstCopy firstCopy;
    const int code = std::make_unique<MAINWND>()->Run(nullptr, firstCopy);
    plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(bare);
    std::filesystem::remove_all(folder);
    return code;
}
