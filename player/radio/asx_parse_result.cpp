#include "player/radio/asx_parse_result.h"

#include "player/radio/address.h"
#include "player/radio/asxparse.h"

namespace DOWNLOADASX1 {
namespace {

DOWNLOAD_ENTRY flatEntry(const qzasxparse::AsxEntry& entry, const WSTRING& href) {
    return {.title = entry.title,
            .author = entry.author,
            .copyright = entry.copyright,
            .href = qzasxparse::trimmed(href.view()),
            .abstract = entry.abstract,
            .moreInfo = entry.moreInfo};
}

} // namespace

bool ASX_PARSE_RESULT::Parse(const WSTRING& url, std::string_view bytes) {
    *this = {};
    qzasxparse::AsxPlaylist list;
    if (!qzasxparse::ParseAsx(list, bytes, url))
        return false;
    header = flatEntry(list.header, list.header.refs.empty() ? WSTRING() : list.header.refs.back());
    for (const qzasxparse::AsxEntry& entry : list.entries)
        for (const WSTRING& href : entry.refs)
            entries.push_back({flatEntry(entry, href), entry.isEntryRef});
    return true;
}

Step ASX_PARSE_RESULT::Load(Transfer& transfer, const WSTRING& url) {
    Document document;
    if (const Step step = transfer.DownloadToMemory(url, kSizeLimit, &document); step != Step::Done)
        return step;
    return Parse(document.address, document.bytes) ? Step::Done : Step::Failed;
}

} // namespace DOWNLOADASX1
