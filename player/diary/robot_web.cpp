#include "player/diary/robot_web.h"

#include "base/folders.h"
#include "base/program.h"
#include "components/picctrl/imagefile.h"
#include "platform/text/unicode.h"
#include "player/library/player_settings.h"
#include "player/paths/limits.h"
#include "protocol/link/camera_picture.h"
#include "protocol/link/link_settings.h"

using platform::toUtf8;

RobotWeb RobotWeb::of(const PLAYER_SETTINGS& settings) {
    RobotWeb web;
    WSTRING host;
    if (settings.connection.GetSelectedAddress(&host) && !host.IsEmpty())
        web.address = lumex::robotWebAddress(toUtf8(host.view()));
    settings.GetWebLogin(&web.user, &web.password);
    return web;
}

void RobotWeb::useTestAddress() {
    WSTRING text;
    if (text.LoadTextFile(JoinPath(GetProgramFolder(), u"TestIp.txt")))
        address = "http://" + toUtf8(text.view());
}

RobotWeb::Result RobotWeb::fetch(const WSTRING& path, std::string& bytes,
                                 platform::HttpProgress& progress, uint64_t sizeLimit) const {
    constexpr int kUnauthorized = 401, kNotImplemented = 501;
    const platform::HttpRequest request{.address = address + toUtf8(path.view()),
                                        .agent = toUtf8(GetDiaryHttpUserAgent()),
                                        .user = toUtf8(user.view()),
                                        .password = toUtf8(password.view()),
                                        .route = platform::HttpRoute::Direct,
                                        .sizeLimit = sizeLimit};
    const platform::HttpAnswer answer = platform::fetchToMemory(request, bytes, &progress);
    if (progress.cancel)
        return Result::Cancelled;
    if (answer.error == platform::HttpError::None)
        return Result::Fetched;
    return answer.status == kUnauthorized     ? Result::LoginRefused
           : answer.status == kNotImplemented ? Result::NotImplemented
                                              : Result::Failed;
}

RobotWeb::Result RobotWeb::ReadAlbumPage(OwnerThumbnails& names,
                                         platform::HttpProgress& progress) const {
    std::string page;
    if (const Result result = fetch(u"/ALBUM/ALBUM.FRM", page, progress); result != Result::Fetched)
        return result;
    const auto parsed = ParseAlbumPage(page);
    if (!parsed)
        return Result::Failed;
    names = *parsed;
    return Result::Fetched;
}

ui::Image decodeRobotPhoto(std::string_view bytes) {
    return ui::Image::adopt(
        DecodeJpegImage(bytes.data(), int(bytes.size()), lumex::kLongestPictureSide));
}
