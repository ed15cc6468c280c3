#pragma once

#include "base/thread.h"
#include "player/diary/diary_textgen.h"
#include "player/diary/robot_web.h"
#include "player/diary/usage_log.h"

#include <map>

enum DIARY_RESULT : int {
    kDiaryEnded = 0, ///< also when it was cancelled, or single days failed
    kDiaryLoginRefused = 1,
    kDiaryNotImplemented = 2, ///< the robot answered 501
    kDiaryNoDayList = 3,      ///< or no album page
    kDiaryBadDayList = 4,
    kDiaryNoPhotoList = 5,
    kDiaryRunning = 6,
};

/// All that a run needs from the rest of the program, as copies.
struct DiaryJob {
    struct Owner {
        WSTRING name;
        int birthday = 0; ///< month x 100 + day; 0 when it is not known
    };

    RobotWeb web;
    std::array<Owner, kDiaryOwnerCount> owners;
    WSTRING robotName;
    USAGE_LOG usageLog;
};

namespace DIARYWORKER1 {

/// Fetches the robot's past days that have no page yet, and writes their folders. A day that fails
/// is tried again in the next run.
class DIARY_WORKER : public THREAD_thread1, private DIARYPARSER1::INTERFACE_diaryparser1 {
public:
    struct Progress {
        int processed; ///< days written in this run
        int newDays;   ///< days to write; -1 until that is known
    };

    explicit DIARY_WORKER(RandomDraw draw = RandomDraw()) : draw_(draw) {}
    ~DIARY_WORKER() override;

    /// Makes the diary's folder and loads the tables. Before the first run.
    void SetFolder();
    /// False while a run goes on.
    bool Start(DiaryJob job);
    void Cancel() { transfer_.cancel = true; }
    Progress GetProgress() const { return {processed_, newDays_}; }
    DIARY_RESULT GetResult() const { return result_; }

private:
    void Run() override;
    void onOutOfMemory() override { result_ = kDiaryBadDayList; }
    DIARY_RESULT fetchLists();
    bool ProcessDay(const DIARY_FILE_ENTRY& day);
    void writePicture(int date, const DiaryEntry& entry);
    std::optional<std::string> photoOf(int date, const DiaryEntry& entry);
    const DIARYSRC_RECORD* recordOf(const DIARY_FILE_ENTRY& day);

    bool IsCancelled() const override { return transfer_.cancel; }
    const DIARYSRC_RECORD* GetPreviousSource(int date) override;
    std::optional<Totals> GetTotals(int from, int to) override;
    WSTRING GetOwnerName(size_t owner) const override { return job_.owners[owner].name; }
    int GetOwnerBirthday(size_t owner) const override { return job_.owners[owner].birthday; }
    WSTRING GetRobotName() const override { return job_.robotName; }
    const ARRAY<DIARY_FILE_ENTRY>& GetFileList() const override { return files_; }
    const PhotoLists& GetPhotoLists() const override { return photos_; }
    const USAGE_LOG& GetUsageLog() const override { return job_.usageLog; }
    bool HasRobotImage(int date, RobotImage which) const override;

    // Shared with the thread of the owner.
    platform::HttpProgress transfer_;
    std::atomic<int> processed_ = 0, newDays_ = -1;
    std::atomic<DIARY_RESULT> result_ = kDiaryEnded;

    // The worker's alone while it runs.
    RandomDraw draw_;
    DIARY_TEXTGEN generator_{draw_};
    DiaryJob job_;
    ARRAY<DIARY_FILE_ENTRY> files_, unwritten_;
    PhotoLists photos_;
    /// The day files of this run by name, also those that failed: the rules ask for them often.
    std::map<WSTRING, std::optional<DIARYSRC_RECORD>> records_;
};

} // namespace DIARYWORKER1
