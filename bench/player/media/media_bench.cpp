// What a change of a full library costs in its windows, and the import of a large music folder.
#include "bench/ratio.h"
#include "platform/core/process.h"
#include "platform/files/paths.h"
#include "platform/modules/component.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "player/media/mediapanel.h"
#include "tests/support/own_folders.h"

#include <malloc.h>

namespace fs = std::filesystem;
using namespace KOVAMEDIA2;
using MEDIAPANEL1::XS_MEDIAPANEL;

namespace {

constexpr int kRows = 300;

void require(bool fact) {
    if (!fact)
        exit(1);
}

void run(const std::string& program, const std::vector<std::string>& arguments = {}) {
    platform::Process process;
    require(process.start(program, arguments) && process.waitForEnd() && process.exitCode() == 0);
}

WSTRING numbered(const char* text, int number) {
    return platform::toWide(text + std::to_string(number));
}

void compareChange(const char* what, int filesInClosedFolders, int rounds) {
    DATACTRL2::DataCtrlHandle database;
    database->BuildLibrary(nullptr, MEDIALISTER1::HelperRun::None);
    for (int i = 0; i < 500; ++i) {
        FILE_FOLDER folder;
        folder.SetTitle(numbered("Folder ", i));
        const int id =
            database->AddItem(database->GetSpecialFolder(SpecialFolder::MyLibrary), folder);
        for (int row = 0; row < (i == 0 ? kRows : filesInClosedFolders); ++row) {
            FILE_MEDIA file;
            file.SetTitle(numbered("Song ", row));
            file.SetPath(u"/music/song.mp3");
            file.SetDuration(DurationState::Known, 1000.0 * row);
            database->AddItem(id, file);
        }
    }

    XS_WNDCTRL_wndctrl1 frame;
    frame.RegisterClass(nullptr, u"BenchFrame");
    frame.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, 800, 320, nullptr, 0);
    const KOVACTRLMANAGER1::SilentKova robot;
    StreamHandle stream;
    XS_MEDIAPANEL panel;
    panel.Setup(nullptr, database, robot, stream, nullptr);
    panel.Create(0, WS_CHILD | WS_VISIBLE, 0, 0, &frame, 1);
    HWND window = panel.GetHwnd();
    for (const int id : {+XS_MEDIAPANEL::kDividerId, +XS_MEDIAPANEL::kTreeId,
                         +MEDIATREEWND1::XS_MEDIATREEWND::kTreeId})
        window = GetDlgItem(window, id);
    auto& tree =
        dynamic_cast<XS_TREEVIEWWND_treeviewwnd3&>(*XS_WNDBASE_wndbase2::FromHandle(window));
    tree.Select(
        tree.GetChild(tree.GetChild(tree.GetChild(TVI_ROOT, 0), int(SpecialFolder::MyLibrary)), 0));
    int shown = -1;
    panel.GetSelection(&shown, nullptr, nullptr, nullptr);
    require(database->GetChildCount(shown) == kRows);

    XS_LISTVIEWWND_listviewwnd1 bare;
    bare.RegisterClass(nullptr);
    bare.Create(0, WS_CHILD | WS_VISIBLE, 500, 0, 250, 250, &frame, 2);
    for (const int column : {0, 1, 2})
        bare.InsertColumn(u"Column", column, 80);
    platform::pumpWaiting();

    int round = 0;
    bench::compare(
        what, rounds,
        [&] {
            {
                const DATACTRL2::ChangeBatch batch(*database, kChangeItemsEdited);
                database->SetItemTitle(database->GetChild(shown, 0), numbered("Renamed ", ++round));
            }
            platform::pumpWaiting();
        },
        [&] {
            bare.DeleteAllItems();
            for (int row = 0; row < kRows; ++row) {
                bare.AppendItem(numbered("Song ", row));
                bare.SetItemText(u"03:00", 1, row);
                bare.SetItemText(u"MP3", 2, row);
            }
            platform::pumpWaiting();
        });
}

size_t heapInUse() {
    const auto heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

void compareImport(int tracks, int rounds) {
    const std::string home = platform::dataFolder(), music = home + "Music/";
    setenv("HOME", home.c_str(), 1);
    setenv("XDG_CONFIG_HOME", home.c_str(), 1);
    fs::create_directory(music);
    run("/usr/bin/ffmpeg", {"-v", "quiet", "-f", "lavfi", "-i", "sine=duration=0.2", "-metadata",
                            "album=Album", "-metadata", "artist=Artist", music + "0.mp3"});
    for (int i = 1; i < tracks; ++i)
        fs::copy_file(music + "0.mp3", music + std::to_string(i) + ".mp3");
    const auto import = [&] {
        require(MEDIALISTER1::PLAYER_LIBRARY(nullptr).GetMediaCount(0, 0) == tracks);
    };
    import(); // from here on the tracks are known

    const size_t before = heapInUse();
    bench::compare("The import of known tracks against medialister", rounds, import,
                   [] { run(platform::componentFile("medialister.exe")); });
    bench::report("Memory that it keeps: %td bytes\n", ptrdiff_t(heapInUse() - before));
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool isBrief = bench::isBrief(argc, argv);
    compareChange("One change of 500 x 300 files against filling 300 rows", kRows,
                  isBrief ? 1 : 21);
    compareChange("The same with 30 files in the closed folders", kRows / 10, isBrief ? 1 : 21);
    compareImport(isBrief ? 200 : 20'000, isBrief ? 1 : 7);
    fs::remove_all(folder);
}
