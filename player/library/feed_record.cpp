#include "player/library/feed_record.h"

#include "base/program.h"
#include "base/record.h"
#include "player/library/feed.h"

namespace {

constexpr uint32_t kVersion = 2;
constexpr uint32_t kVersionWithoutSite = 1;

constexpr int kTextFirstFeedCategory = 300600;
constexpr int kTextAfterFeedDate = 300605;

} // namespace

uint32_t RSS_FEED_RECORD::GetFlagBits() const {
    uint32_t bits = 0;
    for (int field = 0; field < kFieldCount; ++field)
        bits = bits << 1 | isOn(Field(field));
    return bits;
}

void RSS_FEED_RECORD::SetFlagBits(int32_t bits) {
    for (int field = 0; field < kFieldCount; ++field)
        itemFields[field] = bits >> (kFieldCount - 1 - field) & 1;
}

bool RSS_FEED_RECORD::speaks(Field field, const RSS_FEED_ITEM& item) const {
    return isOn(field) && !(field == speakDescription && isOn(speakContent) &&
                            item.contentBeginsWithDescription());
}

bool RSS_FEED_RECORD::NoItemField() const {
    return !isOn(speakTitle) && !isOn(speakDescription) && !isOn(speakContent) && !isOn(speakDate);
}

void RSS_FEED_RECORD::Clamp() {
    askEvery = std::clamp(askEvery, kMinAskEvery, kMaxAskEvery);
    renewMinutes = std::clamp(renewMinutes, kMinRenewMinutes, kMaxRenewMinutes);
}

WSTRING RSS_FEED_RECORD::ComposeItemText(int index, const RSS_FEED& feed) const {
    WSTRING text;
    if (index < 0 || index >= feed.GetItemCount())
        return text;
    const RSS_FEED_ITEM& item = feed.items[index];
    const auto speak = [&](Field field, const WSTRING& part) {
        if (!part.IsEmpty() && speaks(field, item))
            text.Append(part.Concat(u" . "));
    };
    speak(speakTitle, item.title);
    speak(speakDescription, item.description);
    speak(speakContent, item.content);
    if (!item.dateText.IsEmpty())
        speak(speakDate, item.dateText.Concat(u" . ").Concat(GetMessageText(kTextAfterFeedDate)));
    return text;
}

WSTRING RSS_FEED_RECORD::writtenItemText(int index, const RSS_FEED& feed) const {
    const RSS_FEED_ITEM& item = feed.items[index];
    WSTRING text;
    for (const auto& [field, part] : {std::pair(speakTitle, item.title),
                                      {speakDescription, item.description},
                                      {speakContent, item.content},
                                      {speakDate, item.dateText}})
        if (!part.IsEmpty() && speaks(field, item))
            text.Append(text.IsEmpty() ? part : WSTRING(u"\n").Concat(part));
    return text;
}

bool RSS_FEED_RECORD::Write(FILEWRITER& writer) const {
    return writeFields(writer, kVersion, xmlUrl, siteUrl, itemFields, renew, renewMinutes,
                       askToContinue, askEvery, engine);
}

bool RSS_FEED_RECORD::Read(FILEREADER& reader) {
    RSS_FEED_RECORD read;
    const uint32_t version = readVersion(reader, kVersionWithoutSite, kVersion);
    if (!version || !read.xmlUrl.Read(reader) ||
        (version != kVersionWithoutSite && !read.siteUrl.Read(reader)) ||
        !readFields(reader, read.itemFields, read.renew, read.renewMinutes, read.askToContinue,
                    read.askEvery, read.engine))
        return false;
    *this = read;
    return true;
}

WSTRING GetFeedSortKeyText(int index) {
    return index >= 0 && index < GetFeedSortKeyCount()
               ? GetMessageText(kTextFirstFeedCategory + index)
               : WSTRING();
}
