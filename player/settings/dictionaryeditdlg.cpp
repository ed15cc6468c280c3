#include "player/settings/dictionaryeditdlg.h"

#include "base/program.h"
#include "player/settings/list_rows.h"
#include "player/settings/settings_page.h"

namespace DICTIONARYEDITDLG1 {
namespace {

enum Text {
    kTextFace = 171600,
    kTextWord,
    kTextReading,
    kTextPart,
    kTextFirstPart, // of the installed voices
    kTextNotAdded = 171609,
    kTextNotDeleted,
};

constexpr struct {
    int title, width;
} kColumns[] = {{kTextWord, 150}, {kTextReading, 150}, {kTextPart, 100}};

} // namespace

XS_DICTIONARYEDITDLG::XS_DICTIONARYEDITDLG(E_LUMEXTTS_LEXICON lexicon) : lexicon_(lexicon) {
    AddCallback(WM_INITDIALOG, &XS_DICTIONARYEDITDLG::onInit);
    AddCallback(WM_NOTIFY, &XS_DICTIONARYEDITDLG::enableButtons);
    AddCommandCallback(kWordId, EN_CHANGE, &XS_DICTIONARYEDITDLG::enableButtons);
    AddCommandCallback(kReadingId, EN_CHANGE, &XS_DICTIONARYEDITDLG::enableButtons);
    AddCommandCallback(kAddWordId, BN_CLICKED, &XS_DICTIONARYEDITDLG::onAdd);
    AddCommandCallback(kDeleteWordId, BN_CLICKED, &XS_DICTIONARYEDITDLG::onDelete);
    AddCommandCallback(IDCANCEL, BN_CLICKED, &XS_DICTIONARYEDITDLG::onClose);
}

void XS_DICTIONARYEDITDLG::DoModal(const WndParent& parent) {
    XS_WNDDIALOG_wnddlg1::DoModal(GetLanguageModule(), u"IDD_DICTIONARYEDITDLG1", parent);
}

void XS_DICTIONARYEDITDLG::onInit() {
    createList();
    fillParts();
    fillList();
}

void XS_DICTIONARYEDITDLG::createList() {
    list_.RegisterClass(GetInstanceHandle());
    list_.SetFont(listFont(kTextFace));
    list_.Create(WS_EX_CLIENTEDGE, kReportListStyle, DialogUnitsX(10), DialogUnitsY(15),
                 DialogUnitsX(280), DialogUnitsY(105), this, kWordListId);
    list_.SetWindowPos(HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); // first for the Tab key
    int column = 0;
    for (const auto& [title, width] : kColumns)
        list_.InsertColumn(GetMessageText(title), column++, width);
}

void XS_DICTIONARYEDITDLG::fillParts() {
    const bool isNative = lexicon_ == kTtsLexiconNative;
    firstPart_ = isNative ? kTtsPartFirstNative : kTtsPartNoun;
    const int lastPart = isNative ? kTtsPartLastNative : kTtsPartInterjection;
    for (int line = 0; line <= lastPart - firstPart_; ++line)
        AddComboString(kPartId, isNative ? WSTRING::ConstructFromAnsi(strVeltTTSParts[line])
                                         : GetMessageText(kTextFirstPart + line));
    SetComboSel(kPartId, 0);
}

void XS_DICTIONARYEDITDLG::fillList() {
    wordOfRow_.clear();
    ListRows rows(list_);
    const int count = engine_.GetWordCount(lexicon_);
    for (int index = 0; index < count; ++index) {
        WSTRING word, reading, part;
        if (!engine_.GetWord(lexicon_, index, &word))
            continue;
        if (!engine_.GetReading(lexicon_, index, &reading))
            reading = kNoText;
        if (!engine_.GetPart(lexicon_, index, &part))
            part = kNoText;
        wordOfRow_.push_back(index);
        rows.add({word, reading, part});
    }
    enableButtons();
}

void XS_DICTIONARYEDITDLG::enableButtons() {
    EnableItem(kAddWordId, !GetItemText(kWordId).IsEmpty() && !GetItemText(kReadingId).IsEmpty());
    EnableItem(kDeleteWordId, list_.GetSelectedIndex() != kNoRow);
}

void XS_DICTIONARYEDITDLG::onAdd() {
    const bool isAdded = engine_.AddWord(lexicon_, GetItemText(kWordId), GetItemText(kReadingId),
                                         firstPart_ + GetComboSel(kPartId));
    fillList();
    if (!isAdded)
        showSettingsNotice(*this, kTextNotAdded);
}

void XS_DICTIONARYEDITDLG::onDelete() {
    const int row = list_.GetSelectedIndex();
    if (row < 0 || row >= std::ssize(wordOfRow_))
        return;
    const bool isDeleted = engine_.DeleteWord(lexicon_, wordOfRow_[row]);
    fillList();
    if (!isDeleted)
        showSettingsNotice(*this, kTextNotDeleted);
}

} // namespace DICTIONARYEDITDLG1
