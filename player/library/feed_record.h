#pragma once

#include "base/wstring.h"

#include <array>
#include <cstdint>

class RSS_FEED;
struct RSS_FEED_ITEM;

/// Which feed an item stands for, and how it is read aloud.
struct RSS_FEED_RECORD {
    /// Indexes of `itemFields`.
    enum Field { announceName, speakTitle, speakDescription, speakContent, speakDate, kFieldCount };

    static constexpr int kMinRenewMinutes = 10, kMaxRenewMinutes = 60;
    static constexpr int kMinAskEvery = 1, kMaxAskEvery = 40;

    WSTRING xmlUrl;
    WSTRING siteUrl;
    std::array<uint8_t, kFieldCount> itemFields = {1, 1, 1, 1, 0}; ///< on when exactly 1
    bool renew = false;                                            ///< fetched again by itself
    int32_t renewMinutes = 30;
    bool askToContinue = false;
    int32_t askEvery = 10; ///< entries between two questions
    WSTRING engine;        ///< the voice

    bool isOn(Field field) const { return itemFields[field] == 1; }
    /// The fields as lists store them: the first is the highest of five bits.
    uint32_t GetFlagBits() const;
    void SetFlagBits(int32_t bits);
    /// Whether this part of the entry is spoken. A summary that only repeats the beginning of the
    /// whole text is not, unless it comes alone.
    bool speaks(Field field, const RSS_FEED_ITEM& item) const;
    /// Nothing of an entry would be spoken.
    bool NoItemField() const;
    /// Brings the two numbers into their ranges.
    void Clamp();

    /// What is spoken for one entry; empty for an index that the feed does not have.
    WSTRING ComposeItemText(int index, const RSS_FEED& feed) const;
    /// The same fields as they were written, each on a line of its own.
    WSTRING writtenItemText(int index, const RSS_FEED& feed) const;

    bool Write(FILEWRITER& writer) const;
    /// False, with nothing changed, when the record is damaged.
    bool Read(FILEREADER& reader);

    bool operator==(const RSS_FEED_RECORD&) const = default;
};

// The categories of feeds: one folder each, in this order, below SpecialFolder::Feeds.

constexpr int GetFeedSortKeyCount() {
    return 5;
}
/// Empty for an index that is none.
WSTRING GetFeedSortKeyText(int index);
/// The category for a number from outside, such as a voice command; the first for an unknown one.
constexpr int MapFeedSortKey(int value) {
    return value >= 0 && value < GetFeedSortKeyCount() ? value : 0;
}
