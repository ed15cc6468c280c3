#include "player/feeds/feedlist.h"

#include "base/xml.h"
#include "player/radio/address.h"

using KOVAMEDIA2::RSS_MEDIA;

namespace {

constexpr char16_t kOutline[] = u"outline";
constexpr char16_t kText[] = u"text", kTitle[] = u"title", kType[] = u"type", kFeedType[] = u"rss";
constexpr char16_t kFeedAddress[] = u"xmlUrl", kSiteAddress[] = u"htmlUrl";
constexpr char16_t kFields[] = u"zvk_item", kVoice[] = u"zvk_tts";
constexpr char16_t kRenew[] = u"zvk_autoflg", kRenewMinutes[] = u"zvk_automin";
constexpr char16_t kAsk[] = u"zvk_askflg", kAskEvery[] = u"zvk_asknum";

int addFolder(XMLWRITER& xml, int parent, const WSTRING& title) {
    const int outline = xml.AddElement(parent, kOutline);
    xml.SetAttribute(outline, kText, title);
    xml.SetAttribute(outline, kTitle, title);
    return outline;
}

void addFeed(XMLWRITER& xml, int parent, const RSS_MEDIA& item) {
    const RSS_FEED_RECORD& feed = item.GetFeed();
    const int outline = xml.AddElement(parent, kOutline);
    xml.SetAttribute(outline, kSiteAddress, feed.siteUrl);
    xml.SetAttribute(outline, kText, item.GetTitle());
    xml.SetAttribute(outline, kTitle, item.GetTitle());
    xml.SetAttribute(outline, kType, kFeedType);
    xml.SetAttribute(outline, kFeedAddress, feed.xmlUrl);
    xml.SetAttributeInt(outline, kFields, int(feed.GetFlagBits()));
    xml.SetAttributeInt(outline, kRenew, feed.renew);
    xml.SetAttributeInt(outline, kRenewMinutes, feed.renewMinutes);
    xml.SetAttributeInt(outline, kAsk, feed.askToContinue);
    xml.SetAttributeInt(outline, kAskEvery, feed.askEvery);
    xml.SetAttribute(outline, kVoice, feed.engine);
}

void addContents(XMLWRITER& xml, int parent, const ITEMTREE& tree, int folder) {
    for (const int child : tree.GetChildren(folder)) {
        const KOVAMEDIA2::MEDIA& media = *tree.peekItemMedia(child);
        if (media.GetKind() == MediaKind::SystemFolder)
            addContents(xml, addFolder(xml, parent, media.GetTitle()), tree, child);
        else if (const auto* feed = media.as<RSS_MEDIA>())
            addFeed(xml, parent, *feed);
    }
}

WSTRING titleOf(const XMLNODE& outline) {
    const WSTRING title = outline.GetAttributeText(kTitle);
    return title.IsEmpty() ? outline.GetAttributeText(kText) : title;
}

WSTRING addressOf(const XMLNODE& outline) {
    return qzasxparse::trimmed(outline.GetAttributeText(kFeedAddress).view());
}

/// Many readers write no type at all.
bool isFeed(const XMLNODE& outline) {
    return !addressOf(outline).IsEmpty() &&
           (!outline.FindAttribute(kType) || outline.GetAttributeText(kType) == kFeedType);
}

MediaHandle makeFeed(const XMLNODE& outline) {
    RSS_FEED_RECORD feed;
    feed.xmlUrl = addressOf(outline);
    feed.siteUrl = outline.GetAttributeText(kSiteAddress);
    feed.engine = outline.GetAttributeText(kVoice);
    int number = 0;
    if (outline.GetAttributeInt(kFields, &number))
        feed.SetFlagBits(number);
    feed.renew = outline.GetAttributeInt(kRenew, &number) && number != 0;
    feed.askToContinue = outline.GetAttributeInt(kAsk, &number) && number != 0;
    outline.GetAttributeInt(kRenewMinutes, &feed.renewMinutes);
    outline.GetAttributeInt(kAskEvery, &feed.askEvery);
    feed.Clamp();

    auto item = std::make_unique<RSS_MEDIA>();
    item->SetFeed(feed);
    item->SetTitle(titleOf(outline));
    if (item->GetTitle().IsEmpty())
        item->SetTitle(feed.xmlUrl);
    return item;
}

} // namespace

bool WriteFeedListFile(const char16_t* path, int itemId, DATACTRL2::DataCtrlHandle& database) {
    const ITEMTREE& tree = *database;
    XMLWRITER xml;
    if (!tree.IsValidItem(itemId) || !xml.Create())
        return false;

    xml.AddProcessingInstruction(-1, u"xml", u"version=\"1.0\" encoding=\"UTF-8\"");
    const int root = xml.AddElement(-1, u"opml");
    xml.SetAttribute(root, u"version", u"1.0");
    xml.AddText(xml.AddElement(xml.AddElement(root, u"head"), kTitle), u"Quillon RSS feeds");

    int parent = xml.AddElement(root, u"body");
    if (tree.GetItemKind(itemId) == MediaKind::SystemFolder && tree.GetParent(itemId) != kNoItem)
        parent = addFolder(xml, parent, tree.GetItemTitle(itemId));
    addContents(xml, parent, tree, itemId);
    return xml.Save(path);
}

bool FEEDLIST_READER::Load(const char16_t* path) {
    XMLREADER reader;
    if (!reader.LoadFile(path))
        return false;
    const XMLNODE* root = reader.GetTree().FindChild(u"opml");
    if (!root)
        return false;
    for (const XMLNODE& part : root->children) {
        if (part.name == u"body")
            readOutlines(part, {});
    }
    return true;
}

void FEEDLIST_READER::readOutlines(const XMLNODE& parent, const WSTRING& folderName) {
    for (const XMLNODE& outline : parent.children) {
        if (outline.name != kOutline)
            continue;
        if (isFeed(outline))
            entries_.push_back({folderName, makeFeed(outline)});
        else
            readOutlines(outline, titleOf(outline));
    }
}

void FEEDLIST_READER::TakeEntries(const char16_t* folderName, ARRAY<MediaHandle>* items) {
    const auto isWanted = [folderName](const FEEDLIST_ENTRY& entry) {
        return !folderName || entry.folderName == folderName;
    };
    items->clear();
    for (const FEEDLIST_ENTRY& entry : entries_) {
        if (isWanted(entry))
            items->push_back(entry.media);
    }
    std::erase_if(entries_, isWanted);
}
