#include "player/library/media.h"

#include "base/record.h"
#include "platform/core/random_bytes.h"
#include "player/motions/motion_table.h"

using namespace KOVAMEDIA2;

namespace {

constexpr uint32_t kEnvelopeVersion = 1;
constexpr uint32_t kItemVersion = 1;

// Each kind's body has a version of its own.
constexpr uint32_t kPlainFolderVersion = 1;
constexpr uint32_t kRadioFolderVersion = 2;
constexpr uint32_t kFileVersion = 3;
constexpr uint32_t kRadioVersion = 2;
constexpr uint32_t kTtsVersion = 2, kTtsVersionWithoutId = 1;
constexpr uint32_t kMotionVersion = 1;
constexpr uint32_t kCdVersion = 2;
constexpr uint32_t kRssVersion = 2, kRssVersionWithoutDate = 1;

template <class... Kinds>
std::shared_ptr<MEDIA> createOneOf(MediaKind kind) {
    std::shared_ptr<MEDIA> media;
    ((kind == Kinds::kKind ? void(media = std::make_shared<Kinds>()) : void()), ...);
    return media;
}

} // namespace

MediaHandle CreateMedia(MediaKind kind) {
    return createOneOf<RADIO_FOLDER, FILE_FOLDER, SYSTEM_FOLDER, FILE_MEDIA, RADIO_MEDIA, TTS_MEDIA,
                       MOTION_MEDIA, CD_MEDIA, PLAYLIST_FOLDER, RSS_MEDIA>(kind);
}

bool WriteMediaRecord(FILEWRITER& writer, const MEDIA& media) {
    return writeFields(writer, kEnvelopeVersion, media.GetKind()) && media.Save(writer);
}

bool ReadMediaRecord(FILEREADER& reader, MediaHandle* out) {
    MediaKind kind{};
    if (!readVersion(reader, kEnvelopeVersion) || !readFields(reader, kind))
        return false;
    MediaHandle media = CreateMedia(kind);
    if (!media || !media->Load(reader))
        return false;
    *out = std::move(media);
    return true;
}

namespace KOVAMEDIA2 {

void MEDIA::SetTitle(const WSTRING& title) {
    title_ = title;
    title_.RemoveChar(u"\n");
    title_.RemoveChar(u"\r");
}

void MEDIA::SetTitle(const char16_t* title) {
    if (title)
        SetTitle(WSTRING(title));
}

DurationState MEDIA::GetDuration(double* milliseconds) const {
    setOut(milliseconds, 0);
    return DurationState::None;
}

bool MEDIA::Save(FILEWRITER& writer) const {
    return writeFields(writer, kItemVersion, GetKind(), title_) && WriteBody(writer);
}

bool MEDIA::Load(FILEREADER& reader) {
    MediaKind kind{};
    WSTRING title;
    if (!readVersion(reader, kItemVersion) || !readFields(reader, kind, title) || kind != GetKind())
        return false;
    SetTitle(title);
    return ReadBody(reader);
}

bool MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kPlainFolderVersion);
}

bool MEDIA::ReadBody(FILEREADER& reader) {
    return readVersion(reader, kPlainFolderVersion);
}

DurationState TimedMedia::GetDuration(double* milliseconds) const {
    setOut(milliseconds, duration_);
    return durationState_;
}

void TimedMedia::SetDuration(DurationState state, double milliseconds) {
    durationState_ = state;
    duration_ = milliseconds;
}

void RADIO_FOLDER::SetInfo(const char16_t* address, const char16_t* author,
                           const char16_t* copyright, const char16_t* abstract) {
    address_.SetText(address);
    author_.SetText(author);
    copyright_.SetText(copyright);
    abstract_.SetText(abstract);
}

void RADIO_FOLDER::GetInfo(WSTRING* address, WSTRING* author, WSTRING* copyright,
                           WSTRING* abstract) const {
    setOut(address, address_);
    setOut(author, author_);
    setOut(copyright, copyright_);
    setOut(abstract, abstract_);
}

bool RADIO_FOLDER::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kRadioFolderVersion, address_, copyright_, abstract_, author_);
}

bool RADIO_FOLDER::ReadBody(FILEREADER& reader) {
    return readVersion(reader, kRadioFolderVersion) &&
           readFields(reader, address_, copyright_, abstract_, author_);
}

bool FILE_MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kFileVersion, path_);
}

bool FILE_MEDIA::ReadBody(FILEREADER& reader) {
    return readVersion(reader, kFileVersion) && readFields(reader, path_);
}

void RADIO_MEDIA::SetInfo(const char16_t* href, const char16_t* author, const char16_t* copyright,
                          const char16_t* abstract, const char16_t* moreInfo,
                          const char16_t* playlist, const INT_LIST* entryNumbers) {
    href_.SetText(href);
    author_.SetText(author);
    copyright_.SetText(copyright);
    abstract_.SetText(abstract);
    moreInfo_.SetText(moreInfo);
    playlist_.SetText(playlist);
    if (entryNumbers)
        entryNumbers_ = *entryNumbers;
}

void RADIO_MEDIA::GetInfo(WSTRING* href, WSTRING* author, WSTRING* copyright, WSTRING* abstract,
                          WSTRING* moreInfo, WSTRING* playlist, INT_LIST* entryNumbers) const {
    setOut(href, href_);
    setOut(author, author_);
    setOut(copyright, copyright_);
    setOut(abstract, abstract_);
    setOut(moreInfo, moreInfo_);
    setOut(playlist, playlist_);
    setOut(entryNumbers, entryNumbers_);
}

bool RADIO_MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kRadioVersion, href_, author_, copyright_, abstract_, moreInfo_);
}

bool RADIO_MEDIA::ReadBody(FILEREADER& reader) {
    return readVersion(reader, kRadioVersion) &&
           readFields(reader, href_, author_, copyright_, abstract_, moreInfo_);
}

TTS_MEDIA::TTS_MEDIA() : id_(platform::newGuid()) {}

void TTS_MEDIA::SetInfo(const char16_t* text, const char16_t* engine, const GUID* id) {
    text_.SetText(text);
    engine_.SetText(engine);
    if (id)
        id_ = *id;
}

void TTS_MEDIA::GetInfo(WSTRING* text, WSTRING* engine, GUID* id) const {
    setOut(text, text_);
    setOut(engine, engine_);
    setOut(id, id_);
}

bool TTS_MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kTtsVersion, text_, engine_, id_);
}

bool TTS_MEDIA::ReadBody(FILEREADER& reader) {
    const uint32_t version = readVersion(reader, kTtsVersionWithoutId, kTtsVersion);
    if (version == kTtsVersionWithoutId)
        id_ = platform::newGuid();
    return version && readFields(reader, text_, engine_) &&
           (version == kTtsVersionWithoutId || readFields(reader, id_));
}

void MOTION_MEDIA::SetMotion(uint32_t table, uint32_t motionId, uint8_t mw, uint8_t inf) {
    table_ = table;
    motionId_ = motionId;
    mw_ = mw;
    inf_ = inf;
    lookUp();
}

void MOTION_MEDIA::lookUp() {
    valid_ = GetMotionTable(int(table_)).FindMotion(motionId_, mw_, inf_) != -1;
}

bool MOTION_MEDIA::GetMotion(uint32_t* table, uint32_t* motionId, uint8_t* mw, uint8_t* inf) const {
    if (!valid_)
        return false;
    setOut(table, table_);
    setOut(motionId, motionId_);
    setOut(mw, mw_);
    setOut(inf, inf_);
    return true;
}

bool MOTION_MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kMotionVersion, table_, motionId_, mw_, inf_);
}

bool MOTION_MEDIA::ReadBody(FILEREADER& reader) {
    if (!readVersion(reader, kMotionVersion) || !readFields(reader, table_, motionId_, mw_, inf_))
        return false;
    lookUp();
    return true;
}

void CD_MEDIA::SetTrack(int32_t drive, int32_t track) {
    drive_ = drive;
    track_ = track;
}

void CD_MEDIA::GetTrack(int32_t* drive, int32_t* track) const {
    setOut(drive, drive_);
    setOut(track, track_);
}

bool CD_MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kCdVersion, drive_, track_, duration_, durationState_);
}

bool CD_MEDIA::ReadBody(FILEREADER& reader) {
    return readVersion(reader, kCdVersion) &&
           readFields(reader, drive_, track_, duration_, durationState_);
}

bool RSS_MEDIA::WriteBody(FILEWRITER& writer) const {
    return writeFields(writer, kRssVersion, feed_, readDate_);
}

bool RSS_MEDIA::ReadBody(FILEREADER& reader) {
    const uint32_t version = readVersion(reader, kRssVersionWithoutDate, kRssVersion);
    readDate_ = 0;
    return version && readFields(reader, feed_) &&
           (version == kRssVersionWithoutDate || readFields(reader, readDate_));
}

} // namespace KOVAMEDIA2
