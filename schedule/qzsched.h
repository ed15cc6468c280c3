#pragma once
// The calendar and diary window of the plug-in `qzsched`, and what its host has to offer it. The
// window keeps no data: every event and every page comes from the host's site and goes back there.
//
// Times are UTC. A day is passed as the time at which it begins locally. Every BSTR in a record
// belongs to the record; the window frees what the site gives out, the site nothing that it is
// given. All calls come on the thread that made the window.

#include "platform/core/component.h"
#include "platform/core/types.h"

#include <string>
#include <vector>

enum QZS_EVENTF : uint32_t {
    QZS_EVENTF_SPEECH = 1, ///< the robot announces it
    QZS_EVENTF_RECURRING = 2,
    QZS_EVENTF_EVERYDAY = 4,    ///< of a recurring one; else on its `daysofweek`
    QZS_EVENTF_TIMELIMITED = 8, ///< of a recurring one: until its `endtime`
};

enum QZS_DAYOFWEEK : uint32_t {
    QZS_DAYOFWEEK_SUN = 1,
    QZS_DAYOFWEEK_MON = 2,
    QZS_DAYOFWEEK_TUE = 4,
    QZS_DAYOFWEEK_WED = 8,
    QZS_DAYOFWEEK_THU = 16,
    QZS_DAYOFWEEK_FRI = 32,
    QZS_DAYOFWEEK_SAT = 64,
    QZS_DAYOFWEEK_ALL = 127,
};

constexpr uint32_t kQzsNoIcon = 0xFFFFFFFF;
/// As the id of an event: a new one.
constexpr uint32_t kQzsNewEvent = 0xFFFFFFFF;
/// As the action of an event; from 0 on it is a place in the history of actions.
constexpr int32_t kQzsKeepAction = -1, kQzsNoAction = -2;

struct QZS_EVENT {
    BSTR name;
    uint32_t flags;
    uint64_t starttime; ///< of a recurring event: its time of day and its first possible day
    uint64_t leading;   ///< how long before the start it is announced, in steps of 100 ns
    uint64_t endtime;
    uint32_t iconid; ///< 0 to 24, or kQzsNoIcon
    uint32_t daysofweek;
};

struct QZS_DIARYINFO {
    BSTR title;
    BSTR kovaname;
    int32_t workingdays;
    int32_t workingtime;      ///< minutes
    int32_t mileage;          ///< metres
    int16_t face, ball, bone; ///< 0 to 5 icons
    bool defaultphoto;        ///< `photo` is an illustration, which cannot be deleted
    int32_t reserved;
    BSTR photo; ///< path
    BSTR kovacomment;
    BSTR usercomment;
};

constexpr IID IID_IQZScheduleWindow = {
    0x4643E257, 0x3329, 0x4C5F, {0xA6, 0xB1, 0x8E, 0xFA, 0xFB, 0x67, 0xD5, 0x2A}};

/// The object lives as long as its window, also when the host has released it.
class IQZScheduleWindow : public IUnknown {
public:
    /// E_FAIL and 0 once the window is gone.
    virtual HRESULT GetWindow(HWND* phwnd) = 0;
    // Colours are 0x00BBGGRR.
    virtual HRESULT SetBackColor(uint32_t rgb) = 0;  ///< of calendar, list and diary page
    virtual HRESULT SetShadeColor(uint32_t rgb) = 0; ///< of the window around them
    virtual HRESULT SetSelectionColor(uint32_t rgb) = 0;
    virtual HRESULT SetHotColor(uint32_t rgb) = 0; ///< under the pointer
    virtual HRESULT SetTextColor(uint32_t rgb) = 0;
    /// Loads everything anew; the host calls it after each change of its data. S_FALSE and nothing
    /// during an import, E_UNEXPECTED once the window is gone.
    virtual HRESULT Update() = 0;
    /// What new and imported events start from; null for an empty record.
    virtual HRESULT SetEventTemplate(const QZS_EVENT* pv) = 0;

protected:
    ~IQZScheduleWindow() = default;
};

constexpr IID IID_IQZScheduleSite = {
    0xDA2C4D97, 0x404A, 0x4C19, {0x92, 0x47, 0xB2, 0x42, 0x66, 0x5B, 0x4F, 0x79}};

class IQZScheduleSite : public IUnknown {
public:
    /// Adds (kQzsNewEvent), changes or deletes (no record) an event; S_FALSE refuses. `multiple`:
    /// one of many, which is refused when it is there already. `peventidnew` may be null.
    virtual HRESULT Modify(uint32_t eventid, const QZS_EVENT* peventnew, int32_t iactionnew,
                           bool multiple, uint32_t* peventidnew) = 0;
    /// The events that occur in a span, both ends included; `useleading` counts them from their
    /// announcement.
    virtual HRESULT Select(uint64_t tstart, uint64_t tend, bool useleading,
                           std::vector<uint32_t>* ids) = 0;
    virtual HRESULT SelectRepeat(QZS_DAYOFWEEK week, std::vector<uint32_t>* ids) = 0;
    /// The record, and the text of its action or null. Either out may be null.
    virtual HRESULT Inspect(uint32_t eventid, QZS_EVENT* pevent, BSTR* ppactiondesc) = 0;
    /// Lets the owner choose an action. With S_OK it is the first of the history.
    virtual HRESULT BrowseAction(HWND hwndowner) = 0;
    virtual HRESULT GetActionHistory(std::vector<std::u16string>* titles) = 0;
    /// Anything but S_OK refuses.
    virtual HRESULT CanAcceptMoreEvents() = 0;
    /// S_OK when the day has a page.
    virtual HRESULT GetDiaryInfo(uint64_t t, QZS_DIARYINFO* pdi) = 0;
    /// After a failure the window keeps the texts and tells the owner.
    virtual HRESULT ModifyDiary(uint64_t t, const char16_t* title, const char16_t* comment) = 0;
    virtual HRESULT UploadDiary(uint64_t t) = 0;
    /// S_OK when it was removed.
    virtual HRESULT DeleteDiaryPhoto(uint64_t t) = 0;

protected:
    ~IQZScheduleSite() = default;
};

extern "C" {
/// Makes the window, a child of `hparent`, and gives its interface with one reference. The window
/// holds the site until it is destroyed.
HRESULT QZScheduleWindowCreate(HWND hparent, const RECT* prc, uint32_t idc, IQZScheduleSite* psite,
                               IQZScheduleWindow** ppv);

// E_POINTER for a null record. Init and Copy overwrite what the record held; Clear frees it.
HRESULT QZSEventInit(QZS_EVENT* pv);
HRESULT QZSEventCopy(QZS_EVENT* pd, const QZS_EVENT* ps);
HRESULT QZSEventClear(QZS_EVENT* pv);
HRESULT QZSDiaryInfoInit(QZS_DIARYINFO* pv);
HRESULT QZSDiaryInfoCopy(QZS_DIARYINFO* pd, const QZS_DIARYINFO* ps);
HRESULT QZSDiaryInfoClear(QZS_DIARYINFO* pv);
}
