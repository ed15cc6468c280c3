// The overlay and the recorder against decoding a picture; the album against listing its folder.
#include <malloc.h>

#include <fstream>

#include "base/folders.h"
#include "base/program.h"
#include "bench/ratio.h"
#include "components/picctrl/imagefile.h"
#include "control/robot_activity.h"
#include "platform/media/jpeg.h"
#include "platform/text/unicode.h"
#include "player/album/albumwnd.h"
#include "player/camera/videoctrl.h"
#include "player/paths/paths.h"
#include "player/robot/dllcontrol.h"
#include "standin/robot.h"
#include "tests/support/own_folders.h"

#include <fcntl.h>
#include <sys/stat.h>

namespace {

constexpr SIZE kSize = kCameraSizes[kLargestCameraMode];

/// A stand-in's picture, as it came and as the overlay gets it.
struct Camera : KOVACTRLMANAGER1::CK_KOVA {
    void OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) override {
        if (event == kKovaConnectionSetUp)
            isConnected = true;
        frames += event == kKovaImageFrame;
    }
    bool start(const std::string& address) {
        Register();
        Connect(1, platform::toWide(address).c_str(), u"owner", u"pass", nullptr);
        void* data = nullptr;
        int size = 0, width = 0, height = 0;
        if (!platform::pumpUntil([&] { return isConnected; }, 20'000) ||
            !platform::pumpUntil([&] { return ImageStart(kLargestCameraMode); }, 20'000) ||
            !platform::pumpUntil([&] { return frames > 5; }, 20'000) || !frame.ReadFrom(*this) ||
            !GetReceivedImage(&data, &size, &width, &height))
            return false;
        jpeg.assign(static_cast<uint8_t*>(data), static_cast<uint8_t*>(data) + size);
        decoded.resize(frame.pixels.size());
        return true;
    }
    void decode() { platform::decodeJpeg(jpeg, decoded); }

    bool isConnected = false;
    int frames = 0;
    CameraFrame frame;
    std::vector<uint8_t> jpeg, decoded;
};

void makingOverlays(const CameraFrame& frame) {
    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, kSize.cx, kSize.cy);
    const auto make = [&] {
        INFORENDER1::INFORENDER overlay;
        overlay.SetStyle(kStyleLarge);
        overlay.SetFrame(frame);
        overlay.Draw(surface);
    };
    const double first = bench::seconds(make), second = bench::seconds(make);
    bench::report("%-56s %8.3f times\n", "a second overlay, against the first", second / first);
}

void drawing(Camera& camera, int rounds) {
    CameraFrame frame = camera.frame;
    frame.blocks = {{0.5, 0.6, 1}};
    frame.bitmapSize = {26, 20};
    frame.bitmap.assign(26 * 20, 0);
    std::fill_n(frame.bitmap.begin() + 200, 40, 1);
    frame.object = {kTargetPattern, 1, 3, {0.6, 0.85, 0.85, 0.6}, {0.4, 0.4, 0.7, 0.7}};
    frame.region = {1, 1, {0.1, 0.3}, {0.2, 0.5}};

    INFORENDER1::INFORENDER overlay;
    overlay.SetStyle(kStyleLarge);
    overlay.SetSize(kSize.cx, kSize.cy);
    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, kSize.cx, kSize.cy);
    MEMBUF dib;
    int count = 0;
    const auto draw = [&] {
        overlay.SetFrame(frame);
        if (count++ % 50 == 0) {
            overlay.ShowCliff();
            overlay.ResetCaption();
            overlay.SetCaptionKind(robot_activity::kWatchingTheHouse);
        }
        overlay.Step();
        overlay.Draw(surface);
        surface.CopyToDib24(&dib);
    };
    bench::compare("a frame with every layer, against decoding it", rounds, draw,
                   [&] { camera.decode(); });
}

bool recording(Camera& camera, int rounds) {
    VIDEOCTRL1::VIDEOCTRL video;
    video.Init(camera);
    if (!video.StartPreset(0, kLargestCameraMode, {.recordings = GetProgramFolder()}))
        return false;
    bench::compare(
        "the window thread's share of a film's frame, likewise", rounds,
        [&] { video.OnKovaEvent(kKovaImageFrame, -1, 0, 0, nullptr, nullptr); },
        [&] { camera.decode(); });
    video.Stop();
    video.Finish();
    return true;
}

void photoPage(int count, int rounds) {
    CreateFolderTree(PathAlbumFolder());
    for (int i = 0; i < count; ++i) {
        const std::string path =
            platform::toUtf8(PathAlbumFolder().view()) + "/photo_" + std::to_string(i) + ".jpg";
        std::ofstream{path};
        const timespec taken = {1'100'000'000 + i * 1800, 0}, times[] = {taken, taken};
        utimensat(AT_FDCWD, path.c_str(), times, 0);
    }
    PHOTOWND1::XS_PHOTOWND page;
    page.Init(nullptr, [](bool) {});
    page.Create(0, WS_POPUP, 0, 0, 560, 540, nullptr, 0);
    bench::compare(
        "refreshing the photos, against listing their folder", rounds, [&] { page.Refresh(true); },
        [] { ListFolder(PathAlbumFolder()); });
}

/// Each picture differs, so that the store shares none.
void thumbnails(CameraFrame frame, int count) {
    const std::string path = getenv("QUILLON_HOME") + std::string("/thumbnail.jpg");
    const std::u16string wide = platform::toWide(path);
    const auto bytesOf = [&](const auto& read) {
        const auto used = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
        const double before = used();
        std::vector<ui::Image> kept;
        for (int i = 0; i < count; ++i) {
            std::ranges::rotate(frame.pixels, frame.pixels.begin() + 3 * 40);
            const auto jpeg = platform::encodeJpeg(frame.pixels, kSize.cx, kSize.cy, 75);
            std::ofstream(path).write(reinterpret_cast<const char*>(jpeg.data()), std::ssize(jpeg));
            kept.push_back(read());
            kept.back().raster();
        }
        return used() - before;
    };
    const IMAGEREADCTRL1::IMAGEDATA reader({MovieRow::kPictureWidth, MovieRow::kHeight}, 1);
    const double small = bytesOf([&] { return reader.Read(wide.c_str()); });
    const double whole = bytesOf([&] { return ui::Image::adopt(LoadImageFile(wide.c_str())); });
    bench::report("%-56s %8.3f times (%.1f MB against %.1f MB)\n",
                  "memory of the films' thumbnails, against whole ones", small / whole, small / 1e6,
                  whole / 1e6);
}

bool run(bool isBrief) {
    standin::Options options;
    options.address.clear();
    standin::Robot robot(options);
    Camera camera;
    if (!robot.start() || !LoadKovaControlDll(u"KovaControl.dll") || !camera.start(robot.address()))
        return false;
    makingOverlays(camera.frame);
    drawing(camera, isBrief ? 3 : 300);
    if (!recording(camera, isBrief ? 3 : 300))
        return false;
    camera.Disconnect();
    photoPage(isBrief ? 100 : 10'000, isBrief ? 1 : 9);
    thumbnails(camera.frame, isBrief ? 3 : 400);
    return true;
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool isDone = run(bench::isBrief(argc, argv));
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    return isDone ? 0 : 1;
}
