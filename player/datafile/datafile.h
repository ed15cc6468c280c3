#pragma once

#include "player/library/datactrl.h"
#include "player/sound/streamctrl.h"

#include <functional>
#include <optional>

/// "Quillon.dat": the voices and volumes of the stream control, and the whole database. One object
/// serves the run, from the load at its start to the last save.
class DataFile {
public:
    DataFile(StreamHandle& stream, DATACTRL2::DataCtrlHandle& database);

    /// All that follows `BuildLibrary` at the start: the shipped keywords, the file, and without a
    /// usable file the shipped stations and feeds.
    void LoadOrFirstStart();

    /// False when nothing of the file was of use. One that did not load whole is first copied to
    /// "Quillon.dat.damaged".
    bool LoadDataFile();
    /// False, with the old file as it was and a line in the error log, when it could not be
    /// written; and for the whole run when a damaged file could not be copied.
    bool SaveDataFile();
    /// For a timer: saves when the database differs from what was loaded or saved last. False as
    /// long as a change could not be saved; that is tried again now and then.
    bool SaveChanges();

private:
    enum class Loaded { Nothing, InPart, Whole };

    void onDataChanged(int kind);
    size_t digest();
    Loaded read(FILEREADER& reader);
    void setKeywords(const KEYWORD_TABLE& keywords);
    void LoadFirstStartDefaults();

    StreamHandle stream_;
    DATACTRL2::CK_DATACTRL database_;
    bool maySave_ = true;
    size_t savedDigest_ = 0;
    bool mayHaveChanged_ = false;      ///< spares a large library the digest
    std::optional<uint32_t> failedAt_; ///< of the last save, in ticks
};

// "QuillonState.dat": how the media panel was left. Its window writes and reads the section.

bool SaveStateFile(const std::function<bool(FILEWRITER&)>& writeSection);
/// The section is not asked for when the file is missing or of another version.
bool LoadStateFile(const std::function<bool(FILEREADER&)>& readSection);
