#include "player/settings/projectsetdlg1.h"

#include "base/program.h"
#include "base/record.h"
#include "player/camera/recodesetpage.h"
#include "player/diary/ownersetpage.h"
#include "player/model/kova3dsetpage.h"
#include "player/settings/keywordsetpage.h"
#include "player/settings/kovasetpage.h"
#include "player/settings/optionpage.h"
#include "player/settings/ttssetpage.h"
#include "player/weblog/blogsetpage.h"

using Sheet = XS_PROJECTSETDLG1_projectsetdlg1;

struct Sheet::Pages {
    XS_KOVASETPAGE_kovasetpage1 robot;
    OPTIONPAGE1::XS_OPTIONPAGE options;
    OWNERSETPAGE1::XS_OWNERSETPAGE owners;
    BLOGSETPAGE1::XS_BLOGSETPAGE weblog;
    TTSSETPAGE1::XS_TTSSETPAGE speech;
    KEYWORDSETPAGE1::XS_KEYWORDSETPAGE keywords;
    KOVA3DSETPAGE1::XS_KOVA3DSETPAGE model;
    RECODESETPAGE1::XS_RECODESETPAGE recording;

    std::vector<XS_WNDPROPERTYPAGE_wndpropertypage1*> inTabOrder() {
        return {&robot, &options, &owners, &weblog, &speech, &keywords, &model, &recording};
    }
};

Sheet::XS_PROJECTSETDLG1_projectsetdlg1() : pages_(std::make_unique<Pages>()) {}
Sheet::~XS_PROJECTSETDLG1_projectsetdlg1() = default;

void Sheet::SetData(const KOVACTRLMANAGER1::CK_KOVA& robot, StreamHandle& sound,
                    const KEYWORD_TABLE& keywords, const PLAYER_SETTINGS& settings, bool videoBusy,
                    bool connected) {
    settings_ = settings;
    pages_->robot.SetData(settings);
    pages_->options.SetData(robot, settings, videoBusy, connected);
    pages_->owners.SetData(settings);
    pages_->weblog.SetData(settings);
    pages_->speech.SetData(sound);
    pages_->keywords.SetData(keywords);
    pages_->model.SetData(settings);
    pages_->recording.LoadFrom(settings, videoBusy);
}

bool Sheet::DoModal(const WndParent& parent, const char16_t* caption, int startPage,
                    int* lastPage) {
    static bool isAnyRunning = false;
    if (isAnyRunning)
        return false;
    int tab = 0;
    for (XS_WNDPROPERTYPAGE_wndpropertypage1* page : pages_->inTabOrder()) {
        page->SetOwnerInterface(tab++, this);
        AddPage(page->CreatePage(GetInstanceHandle(), GetLanguageModule()));
    }
    isAnyRunning = true;
    const bool isConfirmed =
        XS_PROPERTYDLG_propertyseetdlg1::DoModal(GetInstanceHandle(), parent, caption, startPage);
    isAnyRunning = false;
    setOut(lastPage, lastPage_);
    return isConfirmed;
}

SettingsResults Sheet::GetResults() const {
    SettingsResults results{settings_, pages_->speech.GetData(), pages_->keywords.GetData(),
                            pages_->options.GetChosenVolume(), pages_->robot.HasConnectRequest()};
    pages_->robot.GetData(results.settings);
    pages_->options.GetData(results.settings);
    pages_->owners.GetData(results.settings);
    pages_->weblog.GetData(results.settings);
    pages_->model.GetData(&results.settings);
    pages_->recording.SaveTo(results.settings);
    return results;
}

void Sheet::OnPageActive(int page, int active) {
    if (active)
        lastPage_ = page;
}
