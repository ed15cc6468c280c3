#include "player/datafile/datafile.h"

#include "base/record.h"
#include "platform/core/clock.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "player/datafile/listimport.h"
#include "player/paths/paths.h"

namespace {

constexpr uint32_t kVersion = 8;
constexpr uint32_t kVersionWithoutFeeds = 7;
constexpr uint32_t kStateVersion = 1;
constexpr uint32_t kTryAgainMs = 30'000;

using Trailer = std::array<char, 9>;
constexpr Trailer kTrailer = {'K', 'O', 'V', 'A', 'D', 'A', 'N', 'C', 'E'};

bool endsInTrailer(FILEREADER& reader) {
    Trailer end;
    return reader.GetSize() >= end.size() && reader.Seek(reader.GetSize() - end.size()) &&
           readFields(reader, end) && end == kTrailer && reader.Seek(0);
}

/// For the owner's eyes alone: the settings hold passwords.
bool saveWhole(const WSTRING& path, const std::function<bool(FILEWRITER&)>& write) {
    FILEWRITER writer;
    if (writer.OpenPrivateFile(path) && write(writer) && writer.Close())
        return true;
    writer.GiveUp(); // else the destructor would put what there is in the old file's place
    return false;
}

void logFailure(const WSTRING& path) {
    platform::logError("datafile", "%s could not be written",
                       platform::nativePath(path.view()).c_str());
}

/// Nobody has changed it since a first start, be it in another language.
bool isShippedTable(const KEYWORD_TABLE& keywords) {
    return std::ranges::any_of(PathAllKeywordTables(), [&](const WSTRING& path) {
        KEYWORD_TABLE shipped;
        return shipped.Load(path) && shipped == keywords;
    });
}

} // namespace

DataFile::DataFile(StreamHandle& stream, DATACTRL2::DataCtrlHandle& database) {
    stream.EnsureCreated();
    stream_ = stream;
    database_.Attach(database);
    database_.Register(
        [](int kind, void* self, int, int) { static_cast<DataFile*>(self)->onDataChanged(kind); },
        this);
}

void DataFile::LoadOrFirstStart() {
    KEYWORD_TABLE shipped;
    shipped.Load(PathKeywordTable());
    setKeywords(shipped);
    if (!LoadDataFile())
        LoadFirstStartDefaults();
    if (const auto& kept = database_->GetKeywordTable(); kept != shipped && isShippedTable(kept))
        setKeywords(shipped);
    savedDigest_ = digest();
    mayHaveChanged_ = false;
}

bool DataFile::LoadDataFile() {
    const WSTRING path = PathPlayerDataFile();
    FILEREADER reader;
    const Loaded loaded = reader.OpenFile(path) ? read(reader) : Loaded::Nothing;
    maySave_ =
        loaded == Loaded::Whole || platform::keepDamagedFile(platform::nativePath(path.view()));
    return loaded != Loaded::Nothing;
}

DataFile::Loaded DataFile::read(FILEREADER& reader) {
    const uint32_t version =
        endsInTrailer(reader) ? readVersion(reader, kVersionWithoutFeeds, kVersion) : 0;
    if (!version || !stream_->Load(reader))
        return Loaded::Nothing;

    bool isWhole = false;
    {
        const DATACTRL2::ChangeBatch batch(*database_, kChangeLoaded);
        isWhole = database_->Load(reader) && reader.GetBytesLeft() == kTrailer.size();
    }
    if (version == kVersionWithoutFeeds)
        ImportFeedList(*database_, PathFeedTable());
    return isWhole ? Loaded::Whole : Loaded::InPart;
}

bool DataFile::SaveDataFile() {
    const auto write = [this](FILEWRITER& writer) {
        return writeFields(writer, kVersion) && stream_->Save(writer) && database_->Save(writer) &&
               writeFields(writer, kTrailer);
    };
    if (maySave_ && saveWhole(PathPlayerDataFile(), write)) {
        savedDigest_ = digest();
        failedAt_.reset();
        return true;
    }
    if (std::exchange(failedAt_, GetTickCount())) // the log has its line
        return false;
    if (maySave_)
        logFailure(PathPlayerDataFile());
    else
        platform::logError("datafile", "not saved: the damaged file would be lost");
    return false;
}

bool DataFile::SaveChanges() {
    if (failedAt_)
        return GetTickCount() - *failedAt_ >= kTryAgainMs && SaveDataFile();
    return !std::exchange(mayHaveChanged_, false) || digest() == savedDigest_ || SaveDataFile();
}

/// The kinds that are left out come all the time while something plays or a folder is shown.
void DataFile::onDataChanged(int kind) {
    mayHaveChanged_ |= kind != kChangeDuration && kind != kChangeCursorCreated &&
                       kind != kChangeCursorMoved && kind != kChangeCursorReleased;
}

/// Items come and go that the file does not keep, such as the copy that a card plays.
size_t DataFile::digest() {
    FILEWRITER writer;
    writer.OpenMemory();
    database_->SaveContents(writer);
    database_->GetPlayerSettings().Write(writer);
    return std::hash<std::string_view>()(
        {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()});
}

void DataFile::setKeywords(const KEYWORD_TABLE& keywords) {
    const DATACTRL2::ChangeBatch batch(*database_, kChangeShippedKeywords);
    database_->SetKeywordTable(keywords);
}

void DataFile::LoadFirstStartDefaults() {
    ImportStationList(*database_, PathRadioTable());
    ImportFeedList(*database_, PathFeedTable());
}

bool SaveStateFile(const std::function<bool(FILEWRITER&)>& writeSection) {
    const bool isSaved = saveWhole(PathPlayerStateFile(), [&](FILEWRITER& writer) {
        return writeFields(writer, kStateVersion) && writeSection(writer);
    });
    if (!isSaved)
        logFailure(PathPlayerStateFile());
    return isSaved;
}

bool LoadStateFile(const std::function<bool(FILEREADER&)>& readSection) {
    FILEREADER reader;
    return reader.OpenFile(PathPlayerStateFile()) && readVersion(reader, kStateVersion) &&
           readSection(reader);
}
