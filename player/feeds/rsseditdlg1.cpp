#include "player/feeds/rsseditdlg1.h"

#include "base/program.h"
#include "base/record.h"
#include "platform/text/unicode.h"
#include "player/feeds/rssloaddlg1.h"
#include "player/radio/address.h"

#include <algorithm>
#include <utility>

namespace RSSEDITDLG1 {
namespace {

enum Control {
    kList = 100,
    kAddress = 1068,
    kFetch = 1069,
    kTitle = 1070,
    kDescription = 1071,
    kListLabel = 1072,
    kReadName = 1074,
    kReadTitles = 1076,
    kReadDescriptions = 1077,
    kReadContents = 1078,
    kReadDates = 1079,
    kCategory = 1080,
    kRenew = 1081,
    kRenewMinutes = 1082,
    kAsk = 1083,
    kAskEvery = 1084,
    kAskSpin = 1086,
    kListen = 1087,
    kVoice = 1089,
};
/// In the order of `RSS_FEED_RECORD::itemFields`.
constexpr Control kFieldBoxes[] = {kReadName, kReadTitles, kReadDescriptions, kReadContents,
                                   kReadDates};

enum Text {
    kTextCaption = 300500,
    kTextFetchFailed = 300501,
    kTextFirstColumn = 300502,
    kTextListen = 300506,
    kTextStop = 300507,
};

/// The parts of an article, as the list has them and as they are read.
struct Part {
    WSTRING RSS_FEED_ITEM::*text;
    RSS_FEED_RECORD::Field field;
};
constexpr Part kParts[] = {{&RSS_FEED_ITEM::title, RSS_FEED_RECORD::speakTitle},
                           {&RSS_FEED_ITEM::description, RSS_FEED_RECORD::speakDescription},
                           {&RSS_FEED_ITEM::content, RSS_FEED_RECORD::speakContent},
                           {&RSS_FEED_ITEM::dateText, RSS_FEED_RECORD::speakDate}};

constexpr int kIntervals[] = {10, 15, 20, 30, 40, 60}; ///< minutes
constexpr RECT kListPlace{5, 130, 270, 200};           ///< dialog units
constexpr int kListInset = 4; ///< pixels; brings it to the margin of the form
constexpr int kColumnWidth = 100;
constexpr size_t kCellLength = 260;
constexpr uintptr_t kCaptionTimer = 1;
constexpr uint32_t kCaptionTimerMs = 500;

WSTRING numberText(int number) {
    return platform::toWide(std::to_string(number));
}

/// A cell shows a few words, and an article can have megabytes.
WSTRING cellText(const WSTRING& text) {
    return WSTRING(text.view().substr(0, kCellLength)).Replace(u"\n", u" ");
}

} // namespace

XS_RSSEDITDLG::XS_RSSEDITDLG() {
    AddCallback(WM_INITDIALOG, &XS_RSSEDITDLG::onInit);
    AddCallback(WM_DESTROY, &XS_RSSEDITDLG::onDestroy);
    AddCallback(WM_TIMER, &XS_RSSEDITDLG::updateListenCaption);
    AddCallback(WM_DRAWITEM, &XS_RSSEDITDLG::onDrawItem);
    AddCommandCallback(IDOK, kAnyCode, &XS_RSSEDITDLG::onOk);
    AddCommandCallback(IDCANCEL, kAnyCode, &XS_RSSEDITDLG::onCancel);
    AddCommandCallback(kFetch, BN_CLICKED, &XS_RSSEDITDLG::onFetch);
    AddCommandCallback(kListen, BN_CLICKED, &XS_RSSEDITDLG::onListen);
    AddCommandCallback(kAskEvery, EN_KILLFOCUS, &XS_RSSEDITDLG::takeAskCount);
    AddCommandCallback(kAddress, EN_CHANGE, &XS_RSSEDITDLG::onAddress);
    AddCommandCallback(kTitle, EN_CHANGE, &XS_RSSEDITDLG::updateEnabling);
    for (const Control box : {kRenew, kAsk})
        AddCommandCallback(box, BN_CLICKED, &XS_RSSEDITDLG::updateEnabling);
}

void XS_RSSEDITDLG::SetData(StreamHandle& stream, const RSS_FEED_RECORD& record, int category,
                            const WSTRING& title) {
    record_ = record;
    category_ = category;
    title_ = title;
    stream.EnsureCreated();
    stream_ = stream;
    stream_->GetVoicePresets(&voices_);
}

bool XS_RSSEDITDLG::DoModal(const WndParent& parent) {
    const HWND focus = GetFocus();
    const int result =
        XS_WNDDIALOG_wnddlg1::DoModal(GetLanguageModule(), u"IDD_RSSEDITDLG1", parent);
    ::SetFocus(focus);
    return result == IDOK;
}

void XS_RSSEDITDLG::GetData(RSS_FEED_RECORD* record, int* category, WSTRING* title) const {
    setOut(record, record_);
    setOut(category, category_);
    setOut(title, title_);
}

// --- opening -------------------------------------------------------------------------------------

void XS_RSSEDITDLG::onInit() {
    createList();
    DROPTGTHELPER::Register(this);

    feed_ = {.address = qzasxparse::trimmed(record_.xmlUrl.view()),
             .title = title_,
             .link = record_.siteUrl};

    WSTRING copied;
    if (!record_.xmlUrl.IsEmpty())
        SetItemText(kAddress, record_.xmlUrl);
    else if (ReadClipboardText(this, &copied) && copied.view().starts_with(u"http://"))
        SetItemText(kAddress, WSTRING(qzasxparse::trimmed(copied.view())));

    fillChoices();
    showRecord();
    updateListenCaption();
    updateEnabling();
    SetTimer(GetHwnd(), kCaptionTimer, kCaptionTimerMs);
}

void XS_RSSEDITDLG::createList() {
    list_->RegisterClass(GetInstanceHandle());
    list_->CreateWnd(
        WS_EX_CLIENTEDGE,
        WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS,
        DialogUnitsX(kListPlace.left) + kListInset, DialogUnitsY(kListPlace.top),
        DialogUnitsX(kListPlace.width()), DialogUnitsY(kListPlace.height()), this, kList);
    list_->SetWindowPos(GetDlgItem(GetHwnd(), kListLabel), 0, 0, 0, 0,
                        SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE); // its turn for the Tab key
    for (int column = 0; column < int(std::size(kParts)); ++column)
        list_->InsertColumn(GetMessageText(kTextFirstColumn + column), column, kColumnWidth);
}

void XS_RSSEDITDLG::fillChoices() {
    for (const int minutes : kIntervals)
        AddComboString(kRenewMinutes, numberText(minutes));
    SetSpinRange(kAskSpin, RSS_FEED_RECORD::kMinAskEvery, RSS_FEED_RECORD::kMaxAskEvery);
    for (const VOICE_PRESET& voice : voices_)
        AddComboString(kVoice, voice.name);
    for (int i = 0; i < GetFeedSortKeyCount(); ++i)
        AddComboString(kCategory, GetFeedSortKeyText(i));
}

void XS_RSSEDITDLG::showRecord() {
    SetItemText(kTitle, title_);
    SetComboSel(kCategory, std::clamp(category_, 0, GetFeedSortKeyCount() - 1));
    for (size_t i = 0; i < std::size(kFieldBoxes); ++i)
        SetCheck(kFieldBoxes[i], record_.isOn(RSS_FEED_RECORD::Field(i)));
    SetCheck(kRenew, record_.renew);
    SetComboSel(kRenewMinutes,
                std::max(0, FindComboString(kRenewMinutes, numberText(record_.renewMinutes))));
    SetCheck(kAsk, record_.askToContinue);
    SetItemText(kAskEvery, numberText(record_.askEvery));

    int voice = voices_.Find(record_.engine);
    if (voice < 0)
        voice = voices_.Find(voices_.GetDefaultName());
    SetComboSel(kVoice, voice);
    EnableItem(kVoice, voice >= 0);
}

void XS_RSSEDITDLG::updateEnabling() {
    const bool hasAddress = !address().IsEmpty();
    EnableItem(kFetch, hasAddress);
    EnableItem(IDOK, hasAddress && !GetItemText(kTitle).IsEmpty());
    EnableItem(kRenewMinutes, IsItemChecked(kRenew));
    EnableItem(kAskEvery, IsItemChecked(kAsk));
    EnableItem(kAskSpin, IsItemChecked(kAsk));
    EnableItem(kListen, IsItemEnabled(kVoice) && list_->GetItemCount() > 0);
}

// --- closing -------------------------------------------------------------------------------------

WSTRING XS_RSSEDITDLG::address() const {
    return qzasxparse::trimmed(GetItemText(kAddress).view());
}

WSTRING XS_RSSEDITDLG::chosenVoice() const {
    return GetComboString(kVoice, GetComboSel(kVoice));
}

void XS_RSSEDITDLG::takeFields(RSS_FEED_RECORD& record) const {
    for (size_t i = 0; i < std::size(kFieldBoxes); ++i)
        record.itemFields[i] = IsItemChecked(kFieldBoxes[i]);
}

void XS_RSSEDITDLG::takeAskCount() {
    GetItemText(kAskEvery).ToInt(&record_.askEvery);
    record_.askEvery =
        std::clamp(record_.askEvery, RSS_FEED_RECORD::kMinAskEvery, RSS_FEED_RECORD::kMaxAskEvery);
    SetItemText(kAskEvery, numberText(record_.askEvery));
}

void XS_RSSEDITDLG::onOk() {
    record_.xmlUrl = address();
    record_.siteUrl = isFeedShown_ ? feed_.link : WSTRING();
    takeFields(record_);
    record_.renew = IsItemChecked(kRenew);
    record_.renewMinutes = kIntervals[std::max(0, GetComboSel(kRenewMinutes))];
    record_.askToContinue = IsItemChecked(kAsk);
    takeAskCount();
    record_.engine = chosenVoice();
    category_ = GetComboSel(kCategory);
    title_ = GetItemText(kTitle);
    End(IDOK);
}

void XS_RSSEDITDLG::onDestroy() {
    KillTimer(GetHwnd(), kCaptionTimer);
    Revoke();
    stream_->StopFeedPlayer();
}

// --- fetching ------------------------------------------------------------------------------------

void XS_RSSEDITDLG::onFetch() {
    RSSLOADDLG1::XS_RSSLOADDLG loading;
    loading.SetUrl(address());
    const FeedStatus status = loading.DoModal(this);
    if (status == FeedStatus::Failed)
        MessageBox(GetHwnd(), GetMessageText(kTextFetchFailed), GetMessageText(kTextCaption),
                   MB_OK | MB_ICONINFORMATION);
    if (status != FeedStatus::Done)
        return;
    loading.GetFeed(&feed_);
    isFeedShown_ = true;
    SetItemText(kTitle, feed_.title);
    showArticles(feed_);
    updateEnabling();
}

/// Beside another address than its own a feed is hidden, so that none is saved under its name.
void XS_RSSEDITDLG::onAddress() {
    const bool isFeed = address() == feed_.address;
    if (std::exchange(isFeedShown_, isFeed) != isFeed) {
        const WSTRING none;
        const WSTRING& old = isFeed ? none : feed_.title;
        if (GetItemText(kTitle) == old) // else it is the owner's own
            SetItemText(kTitle, isFeed ? feed_.title : none);
        showArticles(isFeed ? feed_ : RSS_FEED());
        if (!isFeed)
            stream_->StopFeedPlayer();
    }
    updateEnabling();
}

void XS_RSSEDITDLG::showArticles(const RSS_FEED& feed) {
    SetItemText(kDescription, cellText(feed.description));
    list_->DeleteAllItems();
    for (const RSS_FEED_ITEM& item : feed.items) {
        const int row = list_->AppendItem(u"");
        for (int column = 0; column < int(std::size(kParts)); ++column)
            list_->SetItemText(cellText(item.*kParts[column].text), column, row);
    }
}

void XS_RSSEDITDLG::onDrawItem() {
    list_->DrawItem(GetWParam(), reinterpret_cast<const DRAWITEMSTRUCT*>(GetLParam()));
}

// --- listening -----------------------------------------------------------------------------------

void XS_RSSEDITDLG::onListen() {
    if (!IsItemEnabled(kVoice))
        return;
    // The owner means what the button says, though the reading may have ended a moment ago.
    if (GetItemText(kListen) == GetMessageText(kTextStop))
        stream_->StopFeedPlayer();
    else
        stream_->ReadFeedItems(textsToRead(), chosenVoice());
    updateListenCaption();
}

STRINGLIST XS_RSSEDITDLG::textsToRead() const {
    STRINGLIST texts;
    RSS_FEED_RECORD chosen;
    takeFields(chosen);
    if (chosen.isOn(RSS_FEED_RECORD::announceName))
        texts.push_back(feed_.title);
    for (const RSS_FEED_ITEM& item : feed_.items) {
        WSTRING text;
        for (const Part& part : kParts) {
            if (chosen.speaks(part.field, item))
                text.Append(item.*part.text);
        }
        if (!text.IsEmpty())
            texts.push_back(text);
    }
    return texts;
}

void XS_RSSEDITDLG::updateListenCaption() {
    const WSTRING caption = GetMessageText(stream_->IsReadingFeed() ? kTextStop : kTextListen);
    if (GetItemText(kListen) != caption)
        SetItemText(kListen, caption);
}

// --- drops ---------------------------------------------------------------------------------------

int XS_RSSEDITDLG::OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keys, int x, int y,
                               uint32_t* effect) {
    isDragOfText_ = data.text.has_value();
    return OnDragOver(keys, x, y, effect);
}

int XS_RSSEDITDLG::OnDragOver(uint32_t, int, int, uint32_t* effect) {
    // Browsers offer a link; a text from an editor can only be copied.
    const uint32_t wanted = *effect & DROPEFFECT_LINK ? DROPEFFECT_LINK : DROPEFFECT_COPY;
    *effect = isDragOfText_ ? wanted : DROPEFFECT_NONE;
    return S_OK;
}

int XS_RSSEDITDLG::OnDragLeave() {
    isDragOfText_ = false;
    return S_OK;
}

int XS_RSSEDITDLG::OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t, int, int, uint32_t*) {
    if (data.text)
        SetItemText(kAddress, WSTRING(qzasxparse::trimmed(*data.text)));
    return S_OK;
}

} // namespace RSSEDITDLG1
