#pragma once

#include "base/random.h"
#include "player/calendar/qzschedctrl.h"
#include "player/diary/diaryctrl.h"
#include "ui/core/wndctrl1.h"

namespace SCHEDULECTRLWND1 {

/// The calendar's view in the main window. It holds the plug-in's window, keeps that in step with
/// the library and the diary, and shows the dialogs that it asks for. Without the plug-in it stays
/// empty.
class XS_SCHEDULECTRLWND : public XS_WNDCTRL_wndctrl1, private QZSCHEDCTRL1::INTERFACECTRL {
public:
    static constexpr SIZE kSize{575, 310};

    XS_SCHEDULECTRLWND();
    ~XS_SCHEDULECTRLWND() override;

    /// `diary` may be empty.
    void Register(HINSTANCE instance, DATACTRL2::DataCtrlHandle& data, const DiaryHandle& diary);
    bool Create(uint32_t exStyle, uint32_t style, int x, int y, const WndParent& parent,
                int controlId);
    /// A diary page that cannot be saved is from now on a line in the error log, and no message.
    void EndSession();

private:
    std::optional<int> BrowseAction(HWND owner) override;
    bool UploadDiary(int day) override;
    bool DeleteDiaryPhoto(int day) override;

    void onCreate();
    void onShow() { site_.ShowScheduleWindow(GetWParam() != 0); }
    void listenTo(const DiaryHandle& diary);
    int message(int text, const char16_t* caption, uint32_t type) const;

    QZSCHEDCTRL1::QZSCHEDCTRL site_;
    DATACTRL2::CK_DATACTRL data_;
    DiaryHandle diary_;
    int diaryListener_ = -1;
    RandomDraw draw_;
};

} // namespace SCHEDULECTRLWND1
