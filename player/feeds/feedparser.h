#pragma once

#include "platform/core/component.h"
#include "platform/net/http.h"
#include "platform/xml/xslt.h"
#include "player/library/feed.h"

namespace qzfeed {

/// Turns a news feed into texts and times. It knows no dialect itself: the style sheet
/// "system/feed.xsl" brings them all into one layout, which is read here.
///
/// One thread at a time uses it; `Abort` may come from any.
class FeedParser {
public:
    /// Of a feed as it is unpacked, in bytes.
    static constexpr uint64_t kSizeLimit = 24 << 20;
    static constexpr size_t kMostItems = 10'000;

    FeedParser();

    /// Fetches the feed, over http or https alone, and reads it. E_UNEXPECTED without the style
    /// sheet, E_FAIL for every other failure; the feed before it is then still there.
    HRESULT Load(const WSTRING& url);
    /// The same for a feed that is at hand; relative links count from `address`. `charset`
    /// is the server's, and counts for a feed that cannot be read without it.
    HRESULT LoadData(std::string_view bytes, const WSTRING& address,
                     const std::string& charset = {});
    /// Replaces all that the record holds, but for its address, by the last feed that was read.
    void Fill(RSS_FEED* feed) const;
    /// Why the last load failed; for the log.
    const std::string& GetError() const { return error_; }

    /// Makes the running load fail, and every later one until `ClearAbort`.
    void Abort() { progress_.cancel = true; }
    void ClearAbort() { progress_.cancel = false; }

private:
    HRESULT fail(std::string why, HRESULT result = E_FAIL);

    platform::StyleSheet sheet_;
    platform::HttpProgress progress_;
    RSS_FEED feed_;
    std::string error_;
};

} // namespace qzfeed
