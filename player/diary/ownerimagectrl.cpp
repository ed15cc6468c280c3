#include "player/diary/ownerimagectrl.h"

#include "base/folders.h"
#include "base/program.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/diary/diary_texts.h"
#include "player/paths/paths.h"

namespace OWNERIMAGECTRL1 {

IMAGE_WORKER::~IMAGE_WORKER() {
    stop();
}

void IMAGE_WORKER::stop() {
    transfer_.cancel = true;
    Wait();
}

bool IMAGE_WORKER::Start(const RobotWeb& web) {
    if (web == web_)
        return true;
    stop();
    web_ = web;
    transfer_.cancel = false;
    pictures_.reset();
    return THREAD_thread1::Start();
}

void IMAGE_WORKER::Run() {
    OwnerThumbnails names;
    if (web_.ReadAlbumPage(names, transfer_) != RobotWeb::Result::Fetched)
        return;
    Pictures pictures;
    for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
        if (!names[owner].IsEmpty() &&
            web_.fetch(WSTRING(u"/ALBUM/PHOTO/").Concat(names[owner]), pictures[owner].emplace(),
                       transfer_, RobotWeb::kLargestPhoto) != RobotWeb::Result::Fetched)
            return;
    }
    pictures_ = std::move(pictures);
}

OWNERIMAGECTRL::OWNERIMAGECTRL() {
    constexpr int kTickMs = 500;
    timer_->Register(
        GetInstanceHandle(), kTickMs,
        [](void* self) { static_cast<OWNERIMAGECTRL*>(self)->OnTimer(); }, this, false);
    timer_->Create();
}

bool OWNERIMAGECTRL::Start(const RobotWeb& web) {
    if (!worker_.Start(web))
        return false;
    timer_->Start();
    return true;
}

WSTRING OWNERIMAGECTRL::GetImagePath(size_t owner) {
    return JoinPath(PathOwnerImagesFolder(),
                    WSTRING(u"owner").Concat(decimalText(int64_t(owner))).Concat(u".jpg"));
}

ui::Image OWNERIMAGECTRL::GetImage(size_t owner) {
    const auto bytes = platform::readFile(platform::nativePath(GetImagePath(owner).view()));
    return bytes ? decodeRobotPhoto(*bytes) : ui::Image();
}

void OWNERIMAGECTRL::OnTimer() {
    if (!worker_.IsFinished())
        return;
    timer_->Stop();
    if (worker_.pictures() && CreateFolderTree(PathOwnerImagesFolder())) {
        for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
            const WSTRING path = GetImagePath(owner);
            if (const auto& picture = (*worker_.pictures())[owner])
                platform::saveFile(platform::nativePath(path.view()), *picture);
            else
                RemoveFile(path);
        }
    }
    callbacks.CallAll(0, 0, 0);
}

} // namespace OWNERIMAGECTRL1
