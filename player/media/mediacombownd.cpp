#include "player/media/mediacombownd.h"

#include "base/inifile.h"
#include "base/program.h"
#include "platform/window/accessible.h"
#include "player/media/top_folders.h"

namespace MEDIATREEWND1 {
namespace {
constexpr char16_t kIniKey[] = u"Select";
constexpr int kTextName = 160017;
} // namespace

XS_MEDIACOMBOWND::XS_MEDIACOMBOWND() {
    AddCallback(WM_CREATE, &XS_MEDIACOMBOWND::onCreate);
    AddCallback(WM_DESTROY, &XS_MEDIACOMBOWND::onDestroy);
}

void XS_MEDIACOMBOWND::Setup(HINSTANCE instance, const char16_t* iniSection,
                             DATACTRL2::DataCtrlHandle& database) {
    database_.Attach(database);
    iniSection_.SetText(iniSection);
    Register(instance, kTreeIconCount);
    addIcons(*this, "MEDIATREEWND1", kTreeIconCount);
}

void XS_MEDIACOMBOWND::onCreate() {
    SetAccessible(GetHwnd(), {.text = GetMessageText(kTextName).GetText()});
    folders_.clear();
    for (const TopFolder& folder : topFoldersOf(*database_)) {
        const TreeIcon icon =
            folder.icon == kTreeIconSpeechTexts ? kTreeIconSpeechTextsInBox : folder.icon;
        AddItem(folder.text, icon, chosenIcon(icon));
        folders_.push_back(folder.id);
    }
    const int kept = iniSection_.IsEmpty() ? 0 : GetIniInt(iniSection_, kIniKey);
    SetCurSel(size_t(kept) < folders_.size() ? kept : 0);
    RememberSelection();
}

void XS_MEDIACOMBOWND::onDestroy() {
    if (!iniSection_.IsEmpty())
        SetIniInt(iniSection_, kIniKey, remembered_);
}

int XS_MEDIACOMBOWND::GetSelectedFolder() const {
    const size_t index = size_t(GetCurSel());
    return index < folders_.size() ? folders_[index] : kNoItem;
}

} // namespace MEDIATREEWND1
