#pragma once

#include "player/diary/diary_record.h"

class USAGE_LOG;

namespace DIARYPARSER1 {

/// What the rules may ask beyond the figures of their own day. The two questions about earlier days
/// go to the robot; once the run is cancelled they get no answer, and the generator, which asks
/// `IsCancelled` after each rule, gives up.
class INTERFACE_diaryparser1 {
public:
    struct Totals {
        int64_t ball = 0, bone = 0, walk = 0;
    };
    enum class RobotImage { Station, Connect };

    virtual bool IsCancelled() const = 0;

    /// Of the latest listed day before `date`; null when there is none, or it cannot be had.
    virtual const DIARYSRC_RECORD* GetPreviousSource(int date) = 0;
    /// Over the listed days, both ends included; none when one of them cannot be had.
    virtual std::optional<Totals> GetTotals(int from, int to) = 0;

    /// `owner` is below `kDiaryOwnerCount`.
    virtual WSTRING GetOwnerName(size_t owner) const = 0;
    /// Month x 100 + day; 0 when it is not known.
    virtual int GetOwnerBirthday(size_t owner) const = 0;
    virtual WSTRING GetRobotName() const = 0;

    /// By ascending date.
    virtual const ARRAY<DIARY_FILE_ENTRY>& GetFileList() const = 0;
    virtual const PhotoLists& GetPhotoLists() const = 0;
    virtual const USAGE_LOG& GetUsageLog() const = 0;
    /// Whether the program took that picture through the robot's camera on that day.
    virtual bool HasRobotImage(int date, RobotImage which) const = 0;

protected:
    ~INTERFACE_diaryparser1() = default;
};

} // namespace DIARYPARSER1
