#include "player/radio/download_asx.h"

#include "player/paths/paths.h"
#include "player/radio/address.h"
#include "player/radio/asx_parse_result.h"

namespace DOWNLOADASX1 {
namespace {

constexpr size_t kMaxDepth = 3; ///< the top list is level 0
constexpr int kMostDocuments = 100;
constexpr size_t kMostEntries = 1000;

WSTRING titleOr(const WSTRING& title, const WSTRING& address) {
    if (!title.IsEmpty())
        return title;
    const WSTRING document = address.view().substr(0, address.view().find_first_of(u"?#"));
    // The folder of a bare host is the whole of it.
    const bool isBare = document == qzasxparse::baseFolderOf(document.view());
    const WSTRING file = isBare ? WSTRING() : document.GetUrlFileName();
    return file.IsEmpty() ? WSTRING(qzasxparse::hostOf(address.view())) : file.RemoveExtension();
}

/// One download: goes through the nested lists, depth first.
class PlaylistWalk {
public:
    explicit PlaylistWalk(Transfer& transfer) : transfer_(transfer) {}

    Step ResolvePlaylist(const WSTRING& url);
    PLAYLIST_RECORD record;

private:
    enum class Reference { Playlist, Media, Unknown };

    Step take(const ASX_PARSE_ENTRY& entry);
    Reference ClassifyReference(const WSTRING& href);

    Transfer& transfer_;
    STRINGLIST above_; ///< the lists that lead to the present one
    SHAREDVALUEARRAY path_;
    int documents_ = 0, failedTrials_ = 0;
};

Step PlaylistWalk::ResolvePlaylist(const WSTRING& url) {
    if (above_.size() > kMaxDepth || documents_ == kMostDocuments ||
        std::ranges::count(above_, url) > 0)
        return Step::Done;
    ++documents_;
    ASX_PARSE_RESULT list;
    Step step = list.Load(transfer_, url);
    if (step != Step::Done)
        return step;
    if (above_.empty()) {
        record.sourceUrl = url;
        record.header = list.header;
        record.header.title = titleOr(list.header.title, url);
    }

    above_.push_back(url);
    for (size_t i = 0; i < list.entries.size() && step == Step::Done; ++i) {
        path_.push_back(int32_t(i));
        step = take(list.entries[i]);
        path_.pop_back();
    }
    above_.pop_back();
    return step;
}

Step PlaylistWalk::take(const ASX_PARSE_ENTRY& entry) {
    if (record.entries.size() == kMostEntries || !qzasxparse::isStreamAddress(entry.href.view()))
        return Step::Done;
    const Reference kind = entry.isRef ? Reference::Playlist : ClassifyReference(entry.href);
    if (transfer_.isCancelled())
        return Step::Cancelled;
    if (kind == Reference::Playlist) {
        const Step step = ResolvePlaylist(entry.href);
        return step == Step::Failed ? Step::Done : step;
    }
    if (kind == Reference::Media) {
        DOWNLOAD_ENTRY& station = record.entries.emplace_back(entry);
        station.title = titleOr(entry.title, entry.href);
        station.path = path_;
    }
    return Step::Done;
}

PlaylistWalk::Reference PlaylistWalk::ClassifyReference(const WSTRING& href) {
    const WSTRING extension = href.GetExtension().ToUpper();
    if (extension == u"ASX" || extension == u"WVX" || extension == u"WAX")
        return Reference::Playlist;
    if (hasMediaFileType(href))
        return Reference::Media;

    // A trial that gives no sound has cost as much as a document.
    if (failedTrials_ == kMostDocuments)
        return Reference::Unknown;
    if (transfer_.givesSound(href))
        return Reference::Media;
    ++failedTrials_;
    return Reference::Playlist;
}

} // namespace

Step downloadPlaylist(Transfer& transfer, const WSTRING& url, PLAYLIST_RECORD* out) {
    PlaylistWalk walk(transfer);
    const Step step = walk.ResolvePlaylist(url);
    if (step == Step::Done)
        *out = std::move(walk.record);
    return step;
}

Step DOWNLOAD_ASX::work(Transfer& transfer, const WSTRING& url) {
    result_ = {};
    return downloadPlaylist(transfer, url, &result_);
}

} // namespace DOWNLOADASX1
