#pragma once

#include "platform/core/messages.h"
#include "schedule/controlids.h"
#include "schedule/guiform.h"
#include "schedule/records.h"

#include <optional>

/// The calendar and diary window. `schedulewindow.cpp` has its life and its commands,
/// `schedulewindow_display.cpp` what it loads, shows and saves. Days are numbers as in
/// `base/days.h`.
///
/// A reload can happen inside every call of the site and behind every dialog, and it rebuilds
/// `days_`: whoever makes such a call works on copies.
class CQZScheduleWindow final : public IQZScheduleWindow {
public:
    /// With one reference for the caller; null when the window cannot be made.
    static CQZScheduleWindow* create(HWND parent, const RECT& place, uint32_t controlId,
                                     IQZScheduleSite& site);

    HRESULT QueryInterface(const IID& id, void** out) override;
    uint32_t AddRef() override { return ++references_; }
    uint32_t Release() override;

    HRESULT GetWindow(HWND* phwnd) override;
    HRESULT SetBackColor(uint32_t rgb) override;
    HRESULT SetShadeColor(uint32_t rgb) override;
    HRESULT SetSelectionColor(uint32_t rgb) override;
    HRESULT SetHotColor(uint32_t rgb) override;
    HRESULT SetTextColor(uint32_t rgb) override;
    HRESULT Update() override;
    HRESULT SetEventTemplate(const QZS_EVENT* pv) override;

private:
    struct QZS_DAYENTRY {
        uint32_t id = kQzsNewEvent;
        schedule::Event event;
        std::optional<std::u16string> action; ///< none when the site named none
        int secondOfDay = 0;                  ///< of its start, local

        std::u16string actionText() const;
    };
    struct Day {
        std::vector<QZS_DAYENTRY> entries; ///< by their time of day
        std::optional<schedule::DiaryInfo> page;
    };
    /// What has become of an edit of the diary page that the site could not save.
    enum class Refusal { None, ToBeTold, Told };
    /// Posted to itself.
    static constexpr uint32_t kTellRefusal = WM_APP;

    CQZScheduleWindow() = default;
    ~CQZScheduleWindow() = default;

    static LRESULT windowProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam);
    void initialise();
    void onDestroy();
    void onCalendarNotice(NMHDR& notice);
    void onListNotice(const NMHDR& notice);
    void onCommand(int controlId, int code);

    HWND control(ScheduleControl id) const;
    LRESULT send(ScheduleControl id, uint32_t message, WPARAM wParam = 0, LPARAM lParam = 0) const;
    HRESULT setColor(int ofCalendar, std::optional<int> ofList, uint32_t rgb);

    // Commands.
    void newEvent();
    void editEvent();
    void deleteEvent();
    void runEventDialog(QZS_DAYENTRY entry, uint64_t time);
    void selectChangedEvent(uint32_t id, const QZS_EVENT& event, uint64_t time);
    void importEvents();
    void upload();
    void deletePhoto();

    // Loading and showing.
    void reload();
    Day loadDay(int day) const;
    const Day& loaded(int day) const;
    void showSelectedDay();
    void showEntries(const Day& day);
    void showPage(const Day& day);
    void showOwnTexts(const Day& day);
    void updateButtons();
    void answerDayQuery(struct QZS_NMDAYINFO& query) const;
    void followToday();

    int calendarDay(uint32_t question) const;
    int selectedDay() const;
    void selectDay(int day);
    std::optional<uint32_t> selectedId() const;
    std::optional<QZS_DAYENTRY> selectedEntry() const;
    bool selectRowOf(uint32_t id);

    // The owner's title and comment.
    bool isEdited() const;
    void markEdited(bool edited);
    bool saveDiaryIfEdited();
    void tellRefusal(HWND owner);

    uint32_t references_ = 1;
    CGUIForm form_;
    HWND window_ = 0;
    WNDPROC formProc_ = nullptr;
    IQZScheduleSite* site_ = nullptr; ///< with a reference, until the window is destroyed
    schedule::Event template_;

    std::map<int, Day> days_; ///< those in view
    int today_ = 0;
    int shownDay_ = 0; ///< whose texts are in the fields
    Refusal refusal_ = Refusal::None;
    bool isSaving_ = false;
    bool isImporting_ = false;
};
