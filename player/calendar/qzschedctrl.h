#pragma once

#include "player/library/datactrl.h"
#include "schedule/qzsched.h"
#include "ui/services/comunknown1.h"

#include <optional>

namespace QZSCHEDCTRL1 {

/// The requests of the calendar that need a dialog. A day is the number yyyymmdd.
class INTERFACECTRL {
public:
    /// The item that the owner has chosen, if any.
    virtual std::optional<int> BrowseAction(HWND owner) = 0;
    /// True when the page was posted.
    virtual bool UploadDiary(int day) = 0;
    /// True when the photo is gone.
    virtual bool DeleteDiaryPhoto(int day) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// Makes the plug-in's window and serves it: events are the library's timed entries, pages the
/// diary's day folders. It never deletes itself, so its owner destroys that window first.
class QZSCHEDCTRL : public UNKNOWN_comunknown1, public IQZScheduleSite {
public:
    QZSCHEDCTRL() : UNKNOWN_comunknown1(true) {}
    ~QZSCHEDCTRL() override { releaseWindow(); }

    /// `host` may be null.
    void Init(INTERFACECTRL* host, DATACTRL2::DataCtrlHandle& data);
    /// False without the plug-in; the next two then do nothing.
    bool CreateScheduleWindow(HWND parent, const RECT& place, uint32_t controlId);
    void ShowScheduleWindow(bool show);
    void UpdateScheduleWindow();

    HRESULT QueryInterface(const IID& id, void** out) override {
        return UNKNOWN_comunknown1::QueryInterface(id, out);
    }
    uint32_t AddRef() override { return UNKNOWN_comunknown1::AddRef(); }
    uint32_t Release() override { return UNKNOWN_comunknown1::Release(); }

    HRESULT Modify(uint32_t eventid, const QZS_EVENT* peventnew, int32_t iactionnew, bool multiple,
                   uint32_t* peventidnew) override;
    HRESULT Select(uint64_t tstart, uint64_t tend, bool useleading,
                   std::vector<uint32_t>* ids) override;
    HRESULT SelectRepeat(QZS_DAYOFWEEK week, std::vector<uint32_t>* ids) override;
    HRESULT Inspect(uint32_t eventid, QZS_EVENT* pevent, BSTR* ppactiondesc) override;
    HRESULT BrowseAction(HWND hwndowner) override;
    HRESULT GetActionHistory(std::vector<std::u16string>* titles) override;
    HRESULT CanAcceptMoreEvents() override;
    HRESULT GetDiaryInfo(uint64_t t, QZS_DIARYINFO* pdi) override;
    HRESULT ModifyDiary(uint64_t t, const char16_t* title, const char16_t* comment) override;
    HRESULT UploadDiary(uint64_t t) override;
    HRESULT DeleteDiaryPhoto(uint64_t t) override;

private:
    HRESULT QueryOwnInterface(const IID& id, void** out) override;
    /// The id of the entry, kNoEntry when the library refuses.
    int changeEntry(uint32_t eventid, const QZS_EVENT* event, int32_t action, bool refuseDuplicate);
    void releaseWindow();

    IQZScheduleWindow* window_ = nullptr; ///< with a reference
    INTERFACECTRL* host_ = nullptr;
    DATACTRL2::CK_DATACTRL data_;
};

} // namespace QZSCHEDCTRL1
