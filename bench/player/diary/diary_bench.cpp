// The diary against the bare work that it cannot do without.

#include "base/csvtable.h"
#include "base/folders.h"
#include "bench/ratio.h"
#include "components/picctrl/jpegctrlmanager1.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/diary/diary_worker.h"
#include "player/paths/paths.h"
#include "standin/web.h"
#include "tests/support/http_server.h"
#include "tests/support/own_folders.h"

#include <filesystem>
#include <utility>

namespace {

constexpr int kStartDay = 20240101;
constexpr int kSmallFilesOfADay = 5; // text, figures, name, totals, state

/// The stand-in's pages, each made once: drawing its photos is not our work.
class Pages {
public:
    explicit Pages(int today) : options_{.startDay = kStartDay, .today = today} {}

    std::string address() const { return server_.address(""); }
    std::vector<std::string> takeRequests() {
        const std::scoped_lock lock(mutex_);
        return std::exchange(requests_, {});
    }

private:
    std::string answer(const std::string& path) {
        const std::scoped_lock lock(mutex_);
        requests_.push_back(path);
        if (!made_.contains(path))
            made_[path] = HttpServer::answer(standin::pageOf(path, options_));
        return made_[path];
    }

    standin::Options options_;
    std::mutex mutex_;
    std::map<std::string, std::string> made_;
    std::vector<std::string> requests_;
    HttpServer server_{
        [this](const HttpServer::Request& request) { return answer(request.path()); }};
};

/// Each file once. A day has its photo, or else an illustration, which is decoded and coded.
void bareDownload(const std::string& address, const std::vector<std::string>& paths,
                  const std::string& folder) {
    const std::string illustration = *platform::readFile(
        platform::findForReading(platform::nativePath(PathPoseIllustration(0).view())));
    std::string bytes, photo;
    for (size_t i = 0; i < paths.size(); ++i) {
        platform::fetchToMemory({address + paths[i]}, bytes);
        if (!paths[i].starts_with("/DIARY/2"))
            continue;
        photo = illustration;
        if (i + 1 < paths.size() && paths[i + 1].starts_with("/PHOTO/"))
            platform::fetchToMemory({address + paths[++i]}, photo);
        MEMBUF pixels, coded;
        SIZE size;
        DecodeJpegBuffer(photo.data(), int(photo.size()), &pixels, &size);
        EncodeJpegBuffer(&coded, pixels.GetData(), size.cx, size.cy, 100);

        const std::string day = folder + "/" + std::to_string(i);
        platform::createFolders(day);
        platform::saveFile(day + "/picture",
                           {reinterpret_cast<const char*>(coded.GetData()), coded.GetSize()});
        for (int file = 0; file < kSmallFilesOfADay; ++file)
            platform::saveFile(day + "/" + std::to_string(file), bytes.substr(0, 400));
    }
}

} // namespace

int main(int argc, char** argv) {
    const std::string ownFolder = moveToOwnFolders(argv);
    const bool isBrief = bench::isBrief(argc, argv);
    const std::string diary = platform::nativePath(PathDiaryFolder().view());
    Pages pages(isBrief ? 20240110 : 20241231);

    std::optional<DIARYWORKER1::DIARY_WORKER> worker;
    const auto run = [&] {
        worker->Start({.web = {pages.address()}});
        worker->Wait();
    };
    int homes = 0;
    const auto firstRun = [&] {
        std::error_code missing;
        std::filesystem::rename(diary, diary + std::to_string(++homes), missing);
        worker.emplace(RandomDraw(1));
        worker->SetFolder();
        run();
    };
    firstRun();
    const std::vector<std::string> paths = pages.takeRequests();
    const bool hasWritten = worker->GetProgress().processed > 0;

    bench::compare("a first download of a year", isBrief ? 1 : 5, firstRun,
                   [&] { bareDownload(pages.address(), paths, diary + std::to_string(++homes)); });
    bench::compare("a run with nothing new", isBrief ? 1 : 51, run, [&] {
        std::string bytes;
        for (size_t list = 0; list < 3; ++list)
            platform::fetchToMemory({pages.address() + paths[list]}, bytes);
    });

    STRINGLIST texts;
    for (const auto path :
         {PathDiaryCodeTable, PathDiarySentenceTable, PathDiaryImageTable, PathDiaryScribbleTable})
        texts.push_back(DiaryTables::unscramble(path()));
    bench::compare("loading the four tables", isBrief ? 1 : 101, DiaryTables::load, [&] {
        for (const WSTRING& text : texts)
            CSVTABLE().ParseText(text);
    });

    std::filesystem::remove_all(ownFolder);
    return hasWritten ? 0 : 1;
}
