#include "player/library/medialist_file.h"

#include "base/filepath.h"
#include "base/xml.h"
#include "platform/text/codepage.h"
#include "platform/text/unicode.h"
#include "player/library/itemtree.h"
#include "player/motions/motion_table.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"
#include "player/radio/address.h"

#include <cstdio>

using namespace KOVAMEDIA2;

namespace {

/// It is the same wherever the list lies.
bool isNetworkPath(const WSTRING& path) {
    return path.view().starts_with(u"\\\\") || qzasxparse::isStreamAddress(path.view());
}

/// Any other address is a station only when a title stands beside it.
bool endsLikeStation(const WSTRING& source) {
    const WSTRING extension = source.GetExtension().ToUpper();
    return extension == u"ASX" || (extension == u"ASF" && qzasxparse::isUrl(source.view()));
}

WSTRING formatted(const char* format, uint32_t number) {
    char text[32];
    std::snprintf(text, sizeof text, format, number);
    return WSTRING::ConstructFromAnsi(text);
}

// --- writing -----------------------------------------------------------------------------------

class ListWriter {
public:
    ListWriter(const char16_t* path, const WSTRING& title) : path_(path) {
        file_.Create();
        file_.AddProcessingInstruction(-1, u"wpl", u"version=\"1.0\"");
        const int root = file_.AddElement(-1, u"smil");
        file_.AddText(file_.AddElement(file_.AddElement(root, u"head"), u"title"), title);
        sequence_ = file_.AddElement(file_.AddElement(root, u"body"), u"seq");
    }

    void add(const MEDIA& item) {
        addIf<RADIO_FOLDER>(item) || addIf<FILE_MEDIA>(item) || addIf<TTS_MEDIA>(item) ||
            addIf<MOTION_MEDIA>(item) || addIf<CD_MEDIA>(item) || addIf<RSS_MEDIA>(item);
    }
    bool save() const { return file_.Save(path_); }

private:
    template <class Kind>
    bool addIf(const MEDIA& item) {
        const Kind* known = item.as<Kind>();
        if (known)
            write(*known);
        return known;
    }
    void begin(const char16_t* name) { element_ = file_.AddElement(sequence_, name); }
    void set(const char16_t* name, const WSTRING& text) {
        file_.SetAttribute(element_, name, text);
    }
    void set(const char16_t* name, int number) { file_.SetAttributeInt(element_, name, number); }

    void write(const RADIO_FOLDER& station) {
        WSTRING address;
        station.GetInfo(&address);
        begin(u"media");
        set(u"src", address);
        if (!endsLikeStation(address))
            set(u"title", station.GetTitle().IsEmpty() ? address : station.GetTitle());
    }

    void write(const FILE_MEDIA& file) {
        const WSTRING& path = file.GetPath();
        begin(u"media");
        set(u"src",
            isNetworkPath(path) ? path : FILEPATH(path).MakeRelative(FILEPATH(path_)).GetText());
    }

    void write(const TTS_MEDIA& speech) {
        WSTRING text, engine;
        speech.GetInfo(&text, &engine);
        begin(u"tts");
        set(u"str", text);
        set(u"engine", engine);
    }

    void write(const MOTION_MEDIA& motion) {
        uint32_t id = 0;
        uint8_t mw = 0, inf = 0;
        if (!motion.GetMotion(nullptr, &id, &mw, &inf))
            return;
        begin(u"motion");
        set(u"lmscmd", formatted("0x%X", id));
        set(u"mw", mw == 1);
        set(u"inf", inf == 1);
    }

    void write(const CD_MEDIA& cd) {
        int32_t drive = 0, track = 0;
        double milliseconds = 0;
        cd.GetTrack(&drive, &track);
        cd.GetDuration(&milliseconds);
        begin(u"cd");
        set(u"cd", drive);
        set(u"track", track);
        set(u"time", int(milliseconds));
    }

    void write(const RSS_MEDIA& item) {
        const RSS_FEED_RECORD& feed = item.GetFeed();
        begin(u"rss");
        set(u"siteurl", feed.siteUrl);
        set(u"xmlurl", feed.xmlUrl);
        set(u"title", item.GetTitle());
        set(u"renew_ck", feed.renew);
        set(u"renew_ck_interval", feed.renewMinutes);
        set(u"read_ck", feed.askToContinue);
        set(u"read_ck_num", feed.askEvery);
        set(u"engine", feed.engine);
        set(u"contents", int(feed.GetFlagBits()));
    }

    WSTRING path_;
    XMLWRITER file_;
    int sequence_ = -1, element_ = -1;
};

// --- reading: names count in any case ----------------------------------------------------------

bool isNamed(const XMLNODE& node, std::u16string_view name) {
    return platform::equalsNoCase(node.name.view(), name);
}

ARRAY<const XMLNODE*> childrenNamed(const ARRAY<const XMLNODE*>& parents,
                                    std::u16string_view name) {
    ARRAY<const XMLNODE*> found;
    for (const XMLNODE* parent : parents)
        for (const XMLNODE& child : parent->children)
            if (isNamed(child, name))
                found.push_back(&child);
    return found;
}

WSTRING textOf(const XMLNODE& element, std::u16string_view attribute) {
    for (const auto& [name, value] : element.attributes)
        if (platform::equalsNoCase(name.view(), attribute))
            return value;
    return {};
}

int numberOf(const XMLNODE& element, std::u16string_view attribute, int otherwise) {
    textOf(element, attribute).ToInt(&otherwise);
    return otherwise;
}

MediaHandle titled(MEDIA& item, const WSTRING& title) {
    item.SetTitle(title);
    return item.Clone();
}

MediaHandle readMedia(const XMLNODE& element, const FILEPATH& list) {
    const WSTRING source = textOf(element, u"src"), title = textOf(element, u"title");
    if (endsLikeStation(source) || (qzasxparse::isUrl(source.view()) && !title.IsEmpty())) {
        RADIO_FOLDER station;
        station.SetInfo(source, textOf(element, u"author"), textOf(element, u"copyright"),
                        textOf(element, u"abstract"));
        return titled(station, title.IsEmpty() ? source.GetUrlFileName().RemoveExtension() : title);
    }
    if (!hasMediaFileType(source))
        return {};
    FILE_MEDIA file;
    file.SetPath(isNetworkPath(source) ? source : list.Combine(FILEPATH(source)).GetText());
    return titled(file, source.GetFileName().RemoveExtension());
}

MediaHandle readSpeechText(const XMLNODE& element) {
    const WSTRING text =
        platform::withinCodePageLength(textOf(element, u"str").view(), GetMaxSpeechTextLength());
    TTS_MEDIA speech;
    speech.SetInfo(text, textOf(element, u"engine"));
    return titled(speech, text);
}

MediaHandle readMotion(const XMLNODE& element) {
    int id = 0, mw = 0, inf = 0;
    if (!textOf(element, u"lmscmd").ToInt(&id, 16) || !textOf(element, u"mw").ToInt(&mw) ||
        !textOf(element, u"inf").ToInt(&inf))
        return {};
    const MOTION_TABLE& table = GetMotionTable(kMotionTablePlayer);
    const int slot = table.FindMotion(uint32_t(id), mw == 1, inf == 1);
    if (slot == -1)
        return {};
    MOTION_MEDIA motion;
    motion.SetMotion(kMotionTablePlayer, uint32_t(id), mw == 1, inf == 1);
    return titled(motion, table.GetEntryTitle(slot));
}

MediaHandle readTrack(const XMLNODE& element) {
    int drive = 0, track = 0, milliseconds = 0;
    if (!textOf(element, u"cd").ToInt(&drive) || !textOf(element, u"track").ToInt(&track) ||
        !textOf(element, u"time").ToInt(&milliseconds))
        return {};
    CD_MEDIA cd;
    cd.SetTrack(drive, track);
    cd.SetDuration(DurationState::Known, milliseconds);
    return titled(cd, formatted("Track %d", uint32_t(track) + 1));
}

MediaHandle readFeed(const XMLNODE& element) {
    RSS_FEED_RECORD feed;
    feed.xmlUrl = textOf(element, u"xmlurl");
    feed.siteUrl = textOf(element, u"siteurl");
    feed.engine = textOf(element, u"engine");
    feed.renew = numberOf(element, u"renew_ck", feed.renew) != 0;
    feed.renewMinutes = numberOf(element, u"renew_ck_interval", feed.renewMinutes);
    feed.askToContinue = numberOf(element, u"read_ck", feed.askToContinue) != 0;
    feed.askEvery = numberOf(element, u"read_ck_num", feed.askEvery);
    feed.SetFlagBits(numberOf(element, u"contents", int(feed.GetFlagBits())));
    feed.Clamp();
    RSS_MEDIA item;
    item.SetFeed(feed);
    return titled(item, textOf(element, u"title"));
}

MediaHandle readItem(const XMLNODE& element, const FILEPATH& list) {
    return isNamed(element, u"media")    ? readMedia(element, list)
           : isNamed(element, u"tts")    ? readSpeechText(element)
           : isNamed(element, u"motion") ? readMotion(element)
           : isNamed(element, u"cd")     ? readTrack(element)
           : isNamed(element, u"rss")    ? readFeed(element)
                                         : MediaHandle();
}

} // namespace

bool WriteMediaListFile(const char16_t* path, int playlist, const ITEMTREE& tree) {
    if (tree.GetItemKind(playlist) != MediaKind::PlaylistFolder)
        return false;
    ListWriter writer(path, tree.GetItemTitle(playlist));
    for (const int child : tree.GetChildren(playlist))
        writer.add(*tree.peekItemMedia(child));
    return writer.save();
}

bool MEDIALIST_READER::Read(const char16_t* path) {
    *this = {};
    XMLREADER file;
    if (!file.LoadFile(path))
        return false;
    const ARRAY<const XMLNODE*> root = childrenNamed({&file.GetTree()}, u"smil");
    if (root.empty())
        return false;
    for (const XMLNODE* title : childrenNamed(childrenNamed(root, u"head"), u"title"))
        title_ = title->GetChildText();
    if (qzasxparse::trimmed(title_.view()).empty())
        title_ = WSTRING(path).GetFileName().RemoveExtension();
    const FILEPATH list(path);
    for (const XMLNODE* sequence : childrenNamed(childrenNamed(root, u"body"), u"seq"))
        for (const XMLNODE& element : sequence->children)
            if (const MediaHandle item = readItem(element, list))
                items_.push_back(item);
    return true;
}

MediaHandle MEDIALIST_READER::GetItem(int index) const {
    return index >= 0 && index < GetCount() ? items_[size_t(index)]->Clone() : MediaHandle();
}
