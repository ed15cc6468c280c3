#include "player/media/mediapanel.h"

#include "base/record.h"
#include "platform/core/process.h"
#include "platform/window/double_click.h"
#include "player/media/top_folders.h"
#include "player/media/vpreditdlg.h"
#include "ui/window/mainloop1.h"

using namespace KOVAMEDIA2;
using KOVACOMMONCTRLMANAGER1::BUTTON;
using MEDIALISTWND1::XS_MEDIALISTWND;
using MEDIATREEWND1::XS_MEDIATREEWND;

namespace MEDIAPANEL1 {
namespace {

enum Text {
    kTipNew = 158000,
    kTipDelete,
    kTipEdit,
    kTextFace,
    kTipDance = 158008,
    kTipCards = 158011,
    kLabelAuthor = 158013,
    kLabelCopyright,
    kLabelAbstract,
};
constexpr int kDanceKeyCommand = 100, kFromAccelerator = 1;
constexpr uint32_t kMessageFeedDropped = WM_USER + 10;
constexpr uint32_t kStateVersion = 1;
constexpr uint32_t kChild = WS_CHILD | WS_VISIBLE;
constexpr int kFirstDividerPosition = 205, kSmallestPane = 20, kDividerWidth = 5;
constexpr COLORREF kInfoColor = RGB(50, 50, 200);

/// The kind of item that the user makes in a top folder, and can change there.
std::optional<MediaKind> ownKindOf(SpecialFolder root) {
    switch (root) {
    case SpecialFolder::MyLibrary:
        return MediaKind::FileFolder;
    case SpecialFolder::Radio:
        return MediaKind::RadioFolder;
    case SpecialFolder::Feeds:
        return MediaKind::Rss;
    case SpecialFolder::Tts:
        return MediaKind::Tts;
    case SpecialFolder::Playlist:
        return MediaKind::PlaylistFolder;
    default:
        return {};
    }
}

WSTRING describe(const MEDIA* item) {
    WSTRING author, copyright, abstract;
    if (const auto* folder = item ? item->as<RADIO_FOLDER>() : nullptr)
        folder->GetInfo(nullptr, &author, &copyright, &abstract);
    if (const auto* station = item ? item->as<RADIO_MEDIA>() : nullptr)
        station->GetInfo(nullptr, &author, &copyright, &abstract);
    WSTRING line;
    for (const auto& [label, text] : {std::pair(kLabelAuthor, author),
                                      {kLabelCopyright, copyright},
                                      {kLabelAbstract, abstract}})
        if (!text.IsEmpty())
            line.Append(GetMessageText(label).Concat(text));
    return line;
}

} // namespace

XS_MEDIAPANEL::XS_MEDIAPANEL() {
    AddCallback(WM_CREATE, &XS_MEDIAPANEL::onCreate);
    AddCallback(WM_DESTROY, &XS_MEDIAPANEL::onDestroy);
    AddCallback(WM_USER, &XS_MEDIAPANEL::onPosted);
    for (const Control button : {kNewId, kEditId, kDeleteId})
        AddCommandCallback(button, kButtonChecked, &XS_MEDIAPANEL::onButton);
    AddCommandCallback(kDanceId, kButtonChecked, &XS_MEDIAPANEL::onDance);
    AddCommandCallback(kDanceId, kButtonUnchecked, &XS_MEDIAPANEL::onDance);
    AddCommandCallback(kDanceKeyCommand, kFromAccelerator, &XS_MEDIAPANEL::onDanceKey);
    AddCommandCallback(kCardsId, kButtonChecked, &XS_MEDIAPANEL::onCards);
    AddCommandCallback(kDividerId, kAnyCode, &XS_MEDIAPANEL::placePanes);
}

void XS_MEDIAPANEL::Setup(HINSTANCE instance, DATACTRL2::DataCtrlHandle& database,
                          const CK_KOVA& robot, StreamHandle& stream,
                          MEDIAPANEL1::INTERFACECTRL* owner) {
    LoadSkin();
    owner_ = owner;
    database_.Attach(database);
    Attach(robot);
    stream.EnsureCreated();
    stream_ = stream;

    info_.Register(instance, kInfoColor, 12, GetMessageText(kTextFace));
    divider_.SetLimits(kSmallestPane, kSmallestPane);
    divider_.Register(instance, true, kFirstDividerPosition, RGB(251, 251, 251), kDividerWidth);
    tree_.Setup(instance, XS_MEDIATREEWND::Mode::Library, this, database_,
                XS_MEDIATREEWND::Popup::Menu);
    list_.Init(instance, XS_MEDIALISTWND::Mode::Folder, this, database_,
               XS_MEDIALISTWND::ShowSelection::Always);
    RegisterClass(instance, u"MediaPanel1");
}

void XS_MEDIAPANEL::LoadSkin() {
    SetImageWithRegion(LoadSkinImage(u"BASE_MEDIAPANEL1").ref(), false);
    new_.LoadSkin(u"NEW_BUTTON_MEDIAPANEL1");
    delete_.LoadSkin(u"DELETE_BUTTON_MEDIAPANEL1");
    edit_.LoadSkin(u"EDIT_BUTTON_MEDIAPANEL1");
    dance_.LoadSkin(u"DANCE_BUTTON_MEDIAPANEL1", BUTTON::Sheet::TwoColumns);
    cards_.LoadSkin(u"VPR_BUTTON_MEDIAPANEL1", BUTTON::Sheet::TwoColumns);
}

void XS_MEDIAPANEL::onCreate() {
    accelTable_ = NewAccelTable(GetHwnd());
    AddAccelKey(accelTable_, FVIRTKEY | FNOINVERT | FCONTROL, 'M', kDanceKeyCommand);

    new_.Create(this, ImageButtonKind::Push, GetMessageText(kTipNew), 6, 6, kNewId);
    edit_.Create(this, ImageButtonKind::Push, GetMessageText(kTipEdit), 61, 6, kEditId);
    delete_.Create(this, ImageButtonKind::Push, GetMessageText(kTipDelete), 116, 6, kDeleteId);
    dance_.Create(this, ImageButtonKind::Toggle, GetMessageText(kTipDance), 456, 135, kDanceId);
    cards_.Create(this, ImageButtonKind::Push, GetMessageText(kTipCards), 456, 83, kCardsId);
    dance_.SetCheck(true);
    dance_.Enable(false);
    cards_.Enable(isRobotReady_);

    info_.CreateWnd(0, kChild, 4, 284, 412, 18, this, kInfoId);
    divider_.Create(0, kChild, 2, 29, 447, 249, this, kDividerId);
    tree_.Create(0, kChild, 0, 0, 0, 0, &divider_, kTreeId);
    list_.Create(0, kChild, 0, 0, 0, 0, &divider_, kListId);
    placePanes();
    showChoice();
    DrawBackground();
    Redraw();
    awaitFirstMusic();
}

void XS_MEDIAPANEL::onDestroy() {
    ReleaseAccelTable(std::exchange(accelTable_, -1));
    platform::unwatchDescriptor(std::exchange(listerWatch_, 0));
}

/// At the first start there is no export of an earlier run, and the start has not waited for this
/// one.
void XS_MEDIAPANEL::awaitFirstMusic() {
    const auto hasChildren = [&](SpecialFolder slot) {
        return database_->GetChildCount(database_->GetSpecialFolder(slot)) > 0;
    };
    const uint32_t lister = database_->GetRunningLister();
    if (!lister || hasChildren(SpecialFolder::Artist) || hasChildren(SpecialFolder::Album))
        return;
    const auto fill = [this] {
        listerWatch_ = 0;
        DATACTRL2::ChangeBatch batch(*database_, kChangeItemsAdded);
        database_->FillMediaPlayerFolders(nullptr, MEDIALISTER1::HelperRun::None);
    };
    listerWatch_ = platform::watchProcess(lister, fill);
    if (!listerWatch_)
        fill();
}

void XS_MEDIAPANEL::placePanes() {
    RECT left, right;
    divider_.GetPaneRects(&left, &right);
    tree_.Move(left.left, left.top, left.width(), left.height());
    list_.Move(right.left, right.top, right.width(), right.height());
}

bool XS_MEDIAPANEL::SaveState(FILEWRITER& writer) const {
    return writeFields(writer, kStateVersion, int32_t(divider_.GetPosition())) &&
           tree_.SaveState(writer);
}

bool XS_MEDIAPANEL::LoadState(FILEREADER& reader) {
    int32_t position = 0;
    if (!readVersion(reader, kStateVersion) || !readFields(reader, position))
        return false;
    divider_.SetPosition(position);
    return tree_.LoadState(reader);
}

// --- what is chosen ----------------------------------------------------------------------------

void XS_MEDIAPANEL::OnListChange(int) {
    isListChosen_ |= list_.HasFocus();
    showChoice();
}

void XS_MEDIAPANEL::OnTreeFocus(int) {
    isListChosen_ = false;
    list_.ClearSelection(); // a row that shows as chosen is what the commands mean
    showChoice();
}

int XS_MEDIAPANEL::chosenItem() {
    return isListChosen_ ? list_.GetSelectedItem() : tree_.GetSelectedItem();
}

void XS_MEDIAPANEL::GetSelection(int* item, int* folder, int* folder2, bool* robotItem) {
    const int id = chosenItem();
    const int holder = isListChosen_ ? database_->GetParent(id) : id;
    const SpecialFolder root = rootOf(*database_, id);
    const MediaKind kind = database_->GetItemKind(id);
    setOut(item, id);
    setOut(folder, holder);
    setOut(folder2, holder);
    setOut(robotItem, (root == SpecialFolder::Motion || root == SpecialFolder::Tts) &&
                          (kind == MediaKind::Motion || kind == MediaKind::Tts));
}

void XS_MEDIAPANEL::OnSelectionChange(int) {
    list_.SetFolder(tree_.GetSelectedItem());
    showChoice();
}

void XS_MEDIAPANEL::showChoice() {
    new_.Enable(IsCommandEnabled(kNewId, OwnerCommand::New));
    edit_.Enable(IsCommandEnabled(kEditId, OwnerCommand::Edit));
    delete_.Enable(IsCommandEnabled(kDeleteId, OwnerCommand::Delete));
    SetInfoText(describe(database_->peekItemMedia(chosenItem())), kInfoColor);
}

bool XS_MEDIAPANEL::IsCommandEnabled(int, OwnerCommand command) {
    const int id = chosenItem();
    const SpecialFolder root = rootOf(*database_, id);
    const MediaKind kind = database_->GetItemKind(id);
    switch (command) {
    case OwnerCommand::Play:
        return CanPlaySelection();
    case OwnerCommand::New:
        return kind == MediaKind::SystemFolder && ownKindOf(root);
    case OwnerCommand::Edit:
        return kind == ownKindOf(root);
    case OwnerCommand::Delete:
        return kind == ownKindOf(root) ||
               (kind == MediaKind::File &&
                (root == SpecialFolder::MyLibrary || root == SpecialFolder::MyVoice));
    }
    return false;
}

/// For the menu. A double click asks nobody, so feeds play by that alone.
bool XS_MEDIAPANEL::CanPlaySelection() {
    const int id = chosenItem();
    const bool hasChildren = database_->GetChildCount(id) > 0;
    if (!database_->IsValidItem(id))
        return false;
    switch (database_->GetItemKind(id)) {
    case MediaKind::Rss:
        return false;
    case MediaKind::Motion:
        return isRobotReady_;
    case MediaKind::FileFolder:
        return hasChildren;
    case MediaKind::SystemFolder:
        return rootOf(*database_, id) == SpecialFolder::Motion ? isRobotReady_ : hasChildren;
    default:
        return true;
    }
}

// --- commands ----------------------------------------------------------------------------------

void XS_MEDIAPANEL::onButton() {
    const int button = LOWORD(GetWParam());
    if (button == kDeleteId && WasDoubleClick()) // the next item has moved up by now
        return;
    OnCommand(button, button == kNewId    ? OwnerCommand::New
                      : button == kEditId ? OwnerCommand::Edit
                                          : OwnerCommand::Delete);
}

void XS_MEDIAPANEL::OnCommand(int controlId, OwnerCommand command) {
    if (command == OwnerCommand::Play) {
        if (owner_)
            owner_->PlayRequest();
    } else if (!IsCommandEnabled(controlId, command)) {
        return;
    } else if (command == OwnerCommand::New) {
        runNew(chosenItem());
    } else if (command == OwnerCommand::Edit) {
        runEdit(chosenItem());
    } else {
        flows().DeleteLibraryItem(chosenItem());
    }
}

void XS_MEDIAPANEL::runNew(int folder) {
    const SpecialFolder root = rootOf(*database_, folder);
    switch (root) {
    case SpecialFolder::MyLibrary:
        return NewFileGroups(nullptr);
    case SpecialFolder::Radio:
        flows().NewRadioFolders(folder);
        break;
    case SpecialFolder::Feeds:
        flows().NewFeed(folder, nullptr);
        break;
    case SpecialFolder::Tts:
        flows().NewSpeechText(folder);
        break;
    case SpecialFolder::Playlist:
        flows().NewPlaylist(folder);
        break;
    default:
        break;
    }
    tree_.ExpandToItem(folder); // to show what is new
}

void XS_MEDIAPANEL::runEdit(int id) {
    switch (database_->GetItemKind(id)) {
    case MediaKind::FileFolder:
        return flows().EditFileFolder(id);
    case MediaKind::RadioFolder:
        return flows().EditRadioFolder(id);
    case MediaKind::Rss:
        return flows().EditFeed(id);
    case MediaKind::Tts:
        return flows().EditSpeechText(id);
    case MediaKind::PlaylistFolder:
        return flows().EditPlaylist(id);
    default:
        return;
    }
}

void XS_MEDIAPANEL::NewFileGroups(const char16_t* startFolder) {
    const int myLibrary = database_->GetSpecialFolder(SpecialFolder::MyLibrary);
    if (flows().NewFileGroups(myLibrary, startFolder))
        tree_.ExpandToItem(myLibrary);
}

void XS_MEDIAPANEL::OnImport(int, ImportKind kind, const char16_t* path) {
    if (owner_)
        owner_->ImportListFile(kind, path);
}

/// The dialog waits until the drag has ended.
void XS_MEDIAPANEL::OnTextDrop(const char16_t* text, int folder) {
    feedDropText_ = text;
    feedDropFolder_ = folder;
    PostMessage(GetHwnd(), kMessageFeedDropped, 0, 0);
}

void XS_MEDIAPANEL::onPosted() {
    if (GetMessageId() != kMessageFeedDropped)
        return;
    flows().NewFeed(database_->IsValidItem(feedDropFolder_)
                        ? feedDropFolder_
                        : database_->GetSpecialFolder(SpecialFolder::Feeds),
                    feedDropText_);
}

// --- the robot ---------------------------------------------------------------------------------

void XS_MEDIAPANEL::onDance() {
    if (owner_)
        owner_->DanceChanged(dance_.GetCheck());
}

void XS_MEDIAPANEL::onDanceKey() {
    if (!dance_.IsEnabled())
        return;
    dance_.SetCheck(!dance_.GetCheck());
    onDance();
}

void XS_MEDIAPANEL::onCards() {
    if (owner_)
        owner_->PatternDialog(false);
    VPREDITDLG1::XS_VPREDITDLG editor;
    editor.Setup(database_, *this);
    editor.DoModal(this);
    if (owner_)
        owner_->PatternDialog(true);
}

void XS_MEDIAPANEL::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    if (event != kKovaRemoteOn && event != kKovaDisconnected && event != kKovaRemoteOff)
        return;
    isRobotReady_ = event == kKovaRemoteOn;
    cards_.Enable(isRobotReady_);
}

} // namespace MEDIAPANEL1
