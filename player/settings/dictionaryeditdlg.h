#pragma once

#include "player/speech/speech_engine.h"
#include "ui/controls/listviewwnd1.h"
#include "ui/window/wnddlg1.h"

namespace DICTIONARYEDITDLG1 {

/// The words that the owner has taught the voices. Every change is saved at once, so there is
/// nothing to confirm and nothing to hand back.
class XS_DICTIONARYEDITDLG : public XS_WNDDIALOG_wnddlg1 {
public:
    enum Control {
        kWordListId = 100,
        kDeleteWordId = 1068,
        kWordId = 1071,
        kReadingId,
        kPartId,
        kAddWordId
    };

    explicit XS_DICTIONARYEDITDLG(E_LUMEXTTS_LEXICON lexicon);

    void DoModal(const WndParent& parent);

private:
    void onInit();
    void onAdd();
    void onDelete();
    void onClose() { End(0); }

    void createList();
    void fillParts();
    void fillList();
    void enableButtons();

    const E_LUMEXTTS_LEXICON lexicon_;
    SPEECH_ENGINE engine_;
    XS_LISTVIEWWND_listviewwnd1 list_;
    INT_LIST wordOfRow_; ///< a word that cannot be read has no row
    int firstPart_ = 0;  ///< the code of the first line of the box
};

} // namespace DICTIONARYEDITDLG1
