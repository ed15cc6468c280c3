#pragma once
// The entries of the library. Each is a plain value, which can stand on the stack:
//
//     KOVAMEDIA2::FILE_MEDIA file;
//     file.SetTitle(title);
//     file.SetPath(path);
//     database->AddItem(folder, file);
//
// A null text given to a setter leaves that field alone; a null out of a getter is skipped.

#include "base/array.h"
#include "base/handle.h"
#include "platform/core/component.h"
#include "player/library/feed_record.h"

/// The numbers are saved.
enum class MediaKind : uint32_t {
    RadioFolder,
    FileFolder,
    SystemFolder,
    File,
    Radio,
    Tts,
    Motion,
    Cd,
    PlaylistFolder,
    Rss,
};

/// Playing steps through these and never stops on them.
constexpr bool isFolderKind(MediaKind kind) {
    return kind == MediaKind::RadioFolder || kind == MediaKind::FileFolder ||
           kind == MediaKind::SystemFolder || kind == MediaKind::PlaylistFolder;
}

enum class DurationState : uint32_t {
    None, ///< this kind has no duration
    NotMeasured,
    Failed,
    Known,
};

namespace KOVAMEDIA2 {
class MEDIA;
}
/// Copies share one item; `Clone` makes another.
using MediaHandle = HEAPHANDLE_handle2<KOVAMEDIA2::MEDIA>;

/// Empty for a kind that is none.
MediaHandle CreateMedia(MediaKind kind);
bool WriteMediaRecord(FILEWRITER& writer, const KOVAMEDIA2::MEDIA& media);
/// False, with `out` as it was, when the record is damaged.
bool ReadMediaRecord(FILEREADER& reader, MediaHandle* out);

namespace KOVAMEDIA2 {

class MEDIA {
public:
    virtual ~MEDIA() = default;

    virtual MediaKind GetKind() const = 0;
    /// Null unless it is of that class: `if (const auto* file = media->as<FILE_MEDIA>())`.
    template <class Kind>
    Kind* as() {
        return GetKind() == Kind::kKind ? static_cast<Kind*>(this) : nullptr;
    }
    template <class Kind>
    const Kind* as() const {
        return GetKind() == Kind::kKind ? static_cast<const Kind*>(this) : nullptr;
    }

    const WSTRING& GetTitle() const { return title_; }
    /// Line ends are removed.
    void SetTitle(const WSTRING& title);
    void SetTitle(const char16_t* title);

    /// Its children are fetched when they are wanted.
    bool HasGeneratedChildren() const { return GetKind() == MediaKind::RadioFolder; }
    /// Its children are saved.
    bool KeepsChildren() const { return !HasGeneratedChildren() && GetKind() != MediaKind::Rss; }

    virtual DurationState GetDuration(double* milliseconds) const;
    virtual void SetDuration(DurationState, double /*milliseconds*/) {}

    virtual MediaHandle Clone() const = 0;
    /// Does nothing for a source of another kind.
    virtual void Assign(const MEDIA& source) = 0;

    bool Save(FILEWRITER& writer) const;
    /// After a failure the item holds anything.
    bool Load(FILEREADER& reader);

protected:
    MEDIA() = default;
    MEDIA(const MEDIA&) = default;
    MEDIA& operator=(const MEDIA&) = default;

private:
    // As they stand here, for a kind without fields.
    virtual bool WriteBody(FILEWRITER& writer) const;
    virtual bool ReadBody(FILEREADER& reader);

    WSTRING title_;
};

/// What has a length in time.
class TimedMedia : public MEDIA {
public:
    DurationState GetDuration(double* milliseconds) const override;
    void SetDuration(DurationState state, double milliseconds) override;

protected:
    DurationState durationState_ = DurationState::NotMeasured;
    double duration_ = 0;
};

/// Gives a class its kind, and copying by its own fields.
template <class Self, MediaKind Kind, class Base = MEDIA>
class MediaOfKind : public Base {
public:
    static constexpr MediaKind kKind = Kind;

    MediaKind GetKind() const final { return Kind; }
    MediaHandle Clone() const final {
        return std::shared_ptr<MEDIA>(std::make_shared<Self>(static_cast<const Self&>(*this)));
    }
    void Assign(const MEDIA& source) final {
        if (const Self* same = source.as<Self>())
            static_cast<Self&>(*this) = *same;
    }
};

/// Of the owner's files.
class FILE_FOLDER : public MediaOfKind<FILE_FOLDER, MediaKind::FileFolder> {};
/// Made by the program.
class SYSTEM_FOLDER : public MediaOfKind<SYSTEM_FOLDER, MediaKind::SystemFolder> {};
class PLAYLIST_FOLDER : public MediaOfKind<PLAYLIST_FOLDER, MediaKind::PlaylistFolder> {};

/// Its children are the stations of the playlist at its address.
class RADIO_FOLDER : public MediaOfKind<RADIO_FOLDER, MediaKind::RadioFolder> {
public:
    void SetInfo(const char16_t* address, const char16_t* author, const char16_t* copyright,
                 const char16_t* abstract);
    void GetInfo(WSTRING* address, WSTRING* author = nullptr, WSTRING* copyright = nullptr,
                 WSTRING* abstract = nullptr) const;

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;

    WSTRING address_, author_, copyright_, abstract_;
};

/// Its duration is not saved.
class FILE_MEDIA : public MediaOfKind<FILE_MEDIA, MediaKind::File, TimedMedia> {
public:
    void SetPath(const WSTRING& path) { path_ = path; }
    void SetPath(const char16_t* path) { path_.SetText(path); }
    const WSTRING& GetPath() const { return path_; }

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;

    WSTRING path_;
};

/// A station: one entry of a playlist. `playlist` is the address of that list and `entryNumbers`
/// the way to the entry in it; these two are not saved.
class RADIO_MEDIA : public MediaOfKind<RADIO_MEDIA, MediaKind::Radio> {
public:
    void SetInfo(const char16_t* href, const char16_t* author, const char16_t* copyright,
                 const char16_t* abstract, const char16_t* moreInfo, const char16_t* playlist,
                 const INT_LIST* entryNumbers);
    void GetInfo(WSTRING* href, WSTRING* author, WSTRING* copyright, WSTRING* abstract,
                 WSTRING* moreInfo = nullptr, WSTRING* playlist = nullptr,
                 INT_LIST* entryNumbers = nullptr) const;

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;

    WSTRING href_, author_, copyright_, abstract_, moreInfo_, playlist_;
    INT_LIST entryNumbers_;
};

/// A text to be spoken. All copies of one carry the same id, by which an edit finds them.
class TTS_MEDIA : public MediaOfKind<TTS_MEDIA, MediaKind::Tts> {
public:
    TTS_MEDIA();

    void SetInfo(const char16_t* text, const char16_t* engine, const GUID* id = nullptr);
    void GetInfo(WSTRING* text, WSTRING* engine, GUID* id = nullptr) const;

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;

    WSTRING text_, engine_;
    GUID id_;
};

class MOTION_MEDIA : public MediaOfKind<MOTION_MEDIA, MediaKind::Motion> {
public:
    void SetMotion(uint32_t table, uint32_t motionId, uint8_t mw, uint8_t inf);
    /// False, with the outs untouched, for a motion that its table does not have.
    bool GetMotion(uint32_t* table, uint32_t* motionId, uint8_t* mw, uint8_t* inf) const;

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;
    void lookUp();

    uint32_t table_ = UINT32_MAX, motionId_ = 0;
    uint8_t mw_ = 0, inf_ = 0;
    bool valid_ = false;
};

/// Drives and tracks are counted from 0.
class CD_MEDIA : public MediaOfKind<CD_MEDIA, MediaKind::Cd, TimedMedia> {
public:
    void SetTrack(int32_t drive, int32_t track);
    void GetTrack(int32_t* drive, int32_t* track) const;

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;

    int32_t drive_ = -1, track_ = 0;
};

class RSS_MEDIA : public MediaOfKind<RSS_MEDIA, MediaKind::Rss> {
public:
    void SetFeed(const RSS_FEED_RECORD& feed) { feed_ = feed; }
    const RSS_FEED_RECORD& GetFeed() const { return feed_; }
    /// The date of the newest entry that has been read aloud.
    void SetReadDate(uint64_t date) { readDate_ = date; }
    uint64_t GetReadDate() const { return readDate_; }

private:
    bool WriteBody(FILEWRITER& writer) const override;
    bool ReadBody(FILEREADER& reader) override;

    RSS_FEED_RECORD feed_;
    uint64_t readDate_ = 0;
};

} // namespace KOVAMEDIA2
