#pragma once

#include "player/settings/keywordlistwnd.h"
#include "player/settings/motionselectcombownd.h"
#include "player/settings/settings_page.h"

namespace KEYWORDSETPAGE1 {

/// Which word makes the speaking robot play which gesture.
class XS_KEYWORDSETPAGE : public SettingsPage, private KEYWORDLISTWND1::INTERFACECTRL {
public:
    enum Control {
        kMotionId = 100,
        kKeywordListId = 101,
        kDeleteKeywordId = 1056,
        kKeywordId = 1057,
        kAddKeywordId = 1059,
        kMotionPlaceId = 1060,
        kKeywordListPlaceId = 1061,
    };

    XS_KEYWORDSETPAGE();

    void SetData(const KEYWORD_TABLE& keywords) { keywords_ = keywords; }
    const KEYWORD_TABLE& GetData() const { return keywords_; }

private:
    void onInit() override;
    void onApply() override { keywords_ = list_.GetKeywords(); }
    void OnListChange(int controlId) override;
    void onAdd();
    void onDelete();

    void createInPlaceOf(int placeId, XS_WNDCTRL_wndctrl1& window, uint32_t style, int id);
    void enableButtons();

    KEYWORD_TABLE keywords_;
    MOTIONSELECTCOMBOWND1::XS_MOTIONSELECTCOMBOWND motions_;
    KEYWORDLISTWND1::XS_KEYWORDLISTWND list_;
};

} // namespace KEYWORDSETPAGE1
