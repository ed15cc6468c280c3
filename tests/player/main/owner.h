#pragma once
// The whole main window in this process, with the real link server and the stand-in, on a clock
// that its owner moves. The owner is a second thread.

#include "platform/core/clock.h"
#include "platform/window/dialogs.h"
#include "player/camera/subid_table.h"
#include "player/main/first_copy.h"
#include "player/main/mainwnd.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "player/robot/dllcontrol.h"
#include "standin/robot.h"

#include <filesystem>
#include <future>
#include <thread>

class Owner {
public:
    using Condition = std::function<bool()>;

    Owner() {
        setenv("HOME", getenv("QUILLON_HOME"), 1); // no music
        robot.start();
        setenv("QUILLON_ROBOT_WEB_PORT", std::to_string(robot.webPort()).c_str(), 1);
        LoadKovaControlDll(PathControlDll());
        LoadKovaCommonCtrl(PathButtonComponentDll());
        LoadAllMotionTables();
        KOVA_CONNECT_INFO::Address numbers{};
        sscanf(robot.address().c_str(), "%u.%u.%u.%u", &numbers[0], &numbers[1], &numbers[2],
               &numbers[3]);
        settings.connection.SetAll(true, -1, numbers);
        settings.webLoginOn = true;
        settings.webUser = u"owner";
        settings.webPassword = u"pass";
    }

    /// Runs the program with `settings`; it is closed when the story has ended.
    int run(const std::function<void()>& story) {
        saveSettings();
        platform::setClock(&clock_);
        errands_.Register(
            nullptr, [](void* self) { static_cast<Owner*>(self)->errand_(); }, this);
        errands_.Create();
        std::atomic<bool> hasEnded = false;
        std::jthread owner([&] {
            story();
            command(MAINWND::kCmdClose);
            waitUntil([&] { return hasEnded.load(); }, kFast);
        });
        FirstCopy firstCopy;
        const int code = std::make_unique<MAINWND>()->Run(nullptr, firstCopy);
        hasEnded = true;
        owner.join();
        errands_.DestroyWindow();
        platform::setClock(nullptr);
        return code;
    }

    static constexpr int kNormal = 1, kFast = 30;
    /// The program's time runs `speed` times as fast meanwhile. The limit is real time.
    bool waitUntil(const Condition& done, int speed = kNormal) {
        constexpr int kStepMs = 10, kLimitSeconds = 100;
        const int64_t limit = platform::machineMicros() + kLimitSeconds * 1'000'000;
        while (!done()) {
            if (platform::machineMicros() > limit)
                return false;
            std::this_thread::sleep_for(std::chrono::milliseconds(kStepMs));
            clock_.advance(kStepMs * speed);
        }
        return true;
    }
    /// Every timer that is due by then has run once.
    void jump(int seconds) {
        clock_.advance(seconds * 1000);
        onWindowThread([] { return true; });
        const uint32_t start = GetTickCount();
        waitUntil([&] { return GetTickCount() - start > 200; });
    }

    bool onWindowThread(const Condition& question) {
        std::packaged_task<bool()> task(question);
        std::future<bool> answer = task.get_future();
        errand_ = [&] { task(); };
        errands_.Post();
        const Condition isAnswered = [&] {
            return answer.wait_for(std::chrono::milliseconds(2)) == std::future_status::ready;
        };
        if (!waitUntil(isAnswered))
            std::abort(); // it hangs, and the errand would outlive its task
        return answer.get();
    }
    static HWND window() { return XS_WNDMAIN_wndmain1::GetMainWindowHandle(); }
    /// The first of that class within the window. For the window's thread.
    template <class Panel>
    static Panel* find(HWND within = window()) {
        auto* found = dynamic_cast<Panel*>(XS_WNDBASE_wndbase2::FromHandle(within));
        for (const HWND child : GetChildWindows(within))
            found = found ? found : find<Panel>(child);
        return found;
    }
    /// As its key would.
    void command(int id) {
        onWindowThread([id] { return PostMessage(window(), WM_COMMAND, WPARAM(id), 0); });
    }
    bool isChecked(MAINWND::Control button) {
        return onWindowThread([button] {
            auto* object = XS_WNDBASE_wndbase2::FromHandle(GetDlgItem(window(), button));
            return object && static_cast<XS_IMAGEBUTTON_imagebutton3*>(object)->GetCheck();
        });
    }
    bool isFreeOfDialogs() {
        return onWindowThread([] { return IsWindowEnabled(window()); });
    }
    int count(const std::string& logLine) const {
        return int(std::ranges::count_if(
            robot.seen().log, [&](const std::string& line) { return line.starts_with(logLine); }));
    }
    bool waitUntilDriving() {
        return waitUntil([&] { return count("camera on") > 0 && isFreeOfDialogs(); });
    }

    standin::Robot robot{{.address = "", .userId = "owner", .password = "pass", .pace = 10}};
    PLAYER_SETTINGS settings;

private:
    void saveSettings() {
        StreamHandle stream;
        DATACTRL2::DataCtrlHandle database;
        database->BuildLibrary(nullptr);
        database->SetPlayerSettings(settings);
        DataFile(stream, database).SaveDataFile();
    }

    platform::ManualClock clock_;
    XS_POSTMESSAGEWND_postmessagewnd1 errands_;
    std::function<void()> errand_;
};
