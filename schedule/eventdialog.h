#pragma once

#include "platform/text/datetime.h"
#include "platform/window/controls.h"
#include "schedule/records.h"
#include "ui/window/wnddlg1.h"

#include <optional>

/// Edits a copy of one event. What makes no sense is refused with a beep, and the focus goes there.
class CQZEventDialog : public XS_WNDDIALOG_wnddlg1 {
public:
    /// `action` is the text of the one that the event has. `day` is the one that is selected; a
    /// recurrence that is turned on starts out from it.
    CQZEventDialog(IQZScheduleSite& site, const QZS_EVENT& event,
                   std::optional<std::u16string> action, int day);
    ~CQZEventDialog() override;

    /// True for OK.
    bool DoModal(HWND owner);
    const QZS_EVENT& event() const { return event_; }
    /// As `IQZScheduleSite::Modify` takes it.
    int32_t action() const { return action_; }

private:
    struct ActionEntry {
        std::u16string text;
        int32_t value; ///< kQzsKeepAction for the one that the event has
    };
    enum class Choose { Current, Newest };

    void onInit();
    void showEvent();
    void updateEnabling();
    void onOk();
    void onCancel() { End(IDCANCEL); }
    schedule::Event readEvent() const;

    void fillActions(Choose choice);
    void onBrowse();
    void drawAction();

    LRESULT send(int id, uint32_t message, WPARAM wParam, const void* record) const;
    void showTime(int id, uint64_t utc);
    platform::CalendarTime timeIn(int id) const;

    IQZScheduleSite& site_; ///< with a reference
    schedule::Event event_;
    const std::optional<std::u16string> currentAction_;
    const int day_;
    std::vector<ActionEntry> actions_;
    int32_t action_ = kQzsKeepAction;
    HIMAGELIST icons_ = 0;
};
