#include "player/feeds/feedparser.h"

#include "platform/files/files.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "platform/xml/tree.h"
#include "player/feeds/feed_date.h"
#include "player/feeds/htmltextcnv.h"
#include "player/radio/address.h"

#include <algorithm>

namespace qzfeed {
namespace {

using platform::XmlNode;

// What the style sheet says about a field, in the attribute "dt:dt".
constexpr std::u16string_view kHtml = u"string";
constexpr std::u16string_view kDate = u"dateTime";

constexpr size_t kLongestTitle = 1000; ///< it is put into a text box, and becomes a name

/// Many weblogs send an empty line before the declaration, which XML forbids.
std::string_view withoutLeadingSpace(std::string_view bytes) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (bytes.starts_with(kByteOrderMark))
        bytes.remove_prefix(kByteOrderMark.size());
    return bytes.substr(std::min(bytes.find_first_not_of(" \t\r\n"), bytes.size()));
}

struct Field {
    std::u16string_view text, type;
};

Field fieldOf(const XmlNode& parent, std::u16string_view name) {
    const auto element = std::ranges::find(parent.children, name, &XmlNode::name);
    if (element == parent.children.end() || element->children.empty())
        return {};
    Field field{element->children.front().text};
    for (const auto& [attribute, value] : element->attributes) {
        if (attribute == u"dt:dt")
            field.type = value;
    }
    return field;
}

std::optional<WSTRING> textOf(const XmlNode& parent, std::u16string_view name) {
    const Field field = fieldOf(parent, name);
    if (field.type != kHtml)
        return field.text;
    return HTMLTextCnv::Convert(field.text);
}

WSTRING FormatFeedDate(platform::FileTime local) {
    const platform::CalendarTime time = platform::toCalendar(local);
    return platform::formatTime(platform::DatePicture::Long, time) + u' ' +
           platform::formatTime(platform::DatePicture::TimeNoSeconds, time);
}

/// The channel and an item have the same fields. False when the HTML of one is refused.
template <class Record>
bool readFields(const XmlNode& element, const WSTRING& address, Record& record) {
    const auto title = textOf(element, u"title"), description = textOf(element, u"description"),
               content = textOf(element, u"content");
    if (!title || !description || !content)
        return false;
    record.title = title->view().substr(0, kLongestTitle);
    record.description = *description;
    record.content = *content;
    if (const Field link = fieldOf(element, u"link"); !link.text.empty())
        record.link = qzasxparse::resolveReference(address, link.text);

    const Field date = fieldOf(element, u"date");
    const auto utc = date.type == kDate ? parseFeedDate(platform::toUtf8(date.text)) : std::nullopt;
    record.date = utc ? platform::toLocal(*utc) : 0;
    record.dateText = utc ? FormatFeedDate(record.date) : WSTRING(date.text);
    return true;
}

} // namespace

FeedParser::FeedParser() {
    const auto bytes =
        platform::readFile(platform::findForReading(platform::dataFolder() + "system/feed.xsl"));
    if (!bytes || !sheet_.load(*bytes, &error_))
        platform::logError("feeds", "feed.xsl is missing or damaged %s", error_.c_str());
}

HRESULT FeedParser::Load(const WSTRING& url) {
    std::string bytes;
    const platform::HttpAnswer answer = platform::fetchToMemory(
        {.address = platform::toUtf8(url.view()), .sizeLimit = kSizeLimit}, bytes, &progress_);
    if (answer.error != platform::HttpError::None || answer.status / 100 != 2)
        return fail("transfer error " + std::to_string(int(answer.error)) + ", status " +
                    std::to_string(answer.status));
    return LoadData(bytes, platform::toWide(answer.address), answer.charset());
}

HRESULT FeedParser::LoadData(std::string_view bytes, const WSTRING& address,
                             const std::string& charset) {
    if (!sheet_.isLoaded())
        return fail("no style sheet", E_UNEXPECTED);

    const platform::XmlCancel cancel(progress_.cancel);
    std::string why;
    auto layout = sheet_.transform(withoutLeadingSpace(bytes), &why, charset);
    const auto document = layout ? platform::parseXml(*layout, &why) : std::nullopt;
    if (!document)
        return fail(why);
    layout.reset();

    RSS_FEED feed;
    for (const XmlNode& element : document->children.front().children) {
        if (progress_.cancel)
            return fail("aborted");
        if ((element.name == u"channel" && !readFields(element, address, feed)) ||
            (element.name == u"item" && !readFields(element, address, feed.items.emplace_back())))
            return fail("the HTML of a text is refused");
        if (feed.items.size() > kMostItems)
            return fail("too many items");
    }
    feed_ = std::move(feed);
    error_.clear();
    return S_OK;
}

void FeedParser::Fill(RSS_FEED* feed) const {
    if (!feed)
        return;
    const WSTRING address = feed->address;
    *feed = feed_;
    feed->address = address;
}

HRESULT FeedParser::fail(std::string why, HRESULT result) {
    error_ = std::move(why);
    platform::logLine("feeds", "feed not read: %s", error_.c_str());
    return result;
}

} // namespace qzfeed
