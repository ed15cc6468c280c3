#include "player/radio/download_media_path.h"

#include "player/radio/address.h"
#include "player/radio/asx_parse_result.h"

namespace DOWNLOADASX1 {

bool DOWNLOAD_MEDIA_PATH::Start(const char16_t* url, const SHAREDVALUEARRAY& path) {
    if (!IsFinished())
        return false;
    path_ = path;
    result_ = {};
    return startOn(url);
}

Step DOWNLOAD_MEDIA_PATH::work(Transfer& transfer, const WSTRING& url) {
    WSTRING current = url;
    for (const int32_t index : path_) {
        ASX_PARSE_RESULT list;
        if (const Step step = list.Load(transfer, current); step != Step::Done)
            return step;
        if (index < 0 || size_t(index) >= list.entries.size())
            return Step::Failed;
        current = list.entries[size_t(index)].href;
    }
    if (!qzasxparse::isStreamAddress(current.view()))
        return Step::Failed;
    result_ = current;
    return Step::Done;
}

} // namespace DOWNLOADASX1
