#include "player/media/vpreditdlg.h"

#include "base/program.h"
#include "player/camera/picture_loader.h"
#include "player/camera/subid_table.h"
#include "player/camera/videoplayctrl.h"
#include "player/media/actionselectdlg.h"

namespace VPREDITDLG1 {

namespace {

enum Text {
    kTextEmpty = 174001,
    kTextNotLearnt = 174003,
    kTextLearning = 174006,
    kTextFace = 174007,
    kTextAskCaption = 174008,
    kTextAskForget = 174009,
    kTextAskReplace = 174010,
};

constexpr uint32_t kShown = WS_CHILD | WS_VISIBLE;
constexpr int kColumns = 5, kRows = 4, kGap = 5;
constexpr double kCardHeightByWidth = 0.779411764;
constexpr int kPadStates = 4;
constexpr int kHeadRequest = 101;
constexpr double kLeastKnobMove = 0.04;
/// As a slot's id: the robot has not been asked yet.
constexpr int kUnknownId = -2;

/// From -1 to 1; the middle for a joint that cannot move.
double partOfRange(int value, int least, int most) {
    return least == most ? 0 : std::clamp(2.0 * (value - least) / (most - least) - 1, -1.0, 1.0);
}

} // namespace

XS_VPREDITDLG::XS_VPREDITDLG() : MediaDialog(u"IDD_VPREDITDLG1") {
    using Self = XS_VPREDITDLG;
    AddCommandCallback(kTeachId, BN_CLICKED, &Self::run<&Self::teach>);
    AddCommandCallback(kForgetId, BN_CLICKED, &Self::run<&Self::forget>);
    AddCommandCallback(kChooseId, BN_CLICKED, &Self::run<&Self::choose>);
}

void XS_VPREDITDLG::Setup(DATACTRL2::DataCtrlHandle& database, const CK_KOVA& robot) {
    database.EnsureCreated();
    database_ = database;
    Attach(robot);
    PictureLoader loader;
    for (int i = 0; i < 2 * kPadStates; ++i) {
        const ui::Image picture = loader.Next("XYCTRL_" + std::to_string(i) + "_VPREDITDLG1");
        if (i < kPadStates)
            pad_.SetBaseImage(i, picture.ref());
        else
            pad_.SetKnobImage(i - kPadStates, picture.ref());
    }
    receiveImage_ = LoadSkinImage(u"RECEIVEIMAGE_VPREDITDLG1");
}

// --- opening and closing -----------------------------------------------------------------------

void XS_VPREDITDLG::onInit() {
    wasCameraOn_ = IsImageRunning();
    createPad();
    const RECT view = placeOf(kCameraPlaceId);
    camera_.Init(GetInstanceHandle(), *this, GetMessageText(kTextFace), false);
    camera_.SetOverlayOption(false);
    camera_.Create(0, kShown, view.left, view.top, view.width(), view.height(), this, kCameraId);
    createGrid();
    isOpen_ = true;

    if (!wasCameraOn_)
        ImageStart(kLargestCameraMode);
    for (int slot = 0; slot < int(cards_.size()); ++slot)
        refreshSlot(slot);
    select(0);
    followHead();
}

void XS_VPREDITDLG::onCancel() {
    if (isBusy_)
        return;
    isOpen_ = false;
    if (!wasCameraOn_ &&
        !VIDEOPLAYCTRL1::VIDEOPLAYCTRL::IsAnyRecording()) // the robot may have asked for one
        ImageStop();
    End(0);
}

RECT XS_VPREDITDLG::placeOf(int id) const {
    RECT rect;
    ::GetWindowRect(GetDlgItem(GetHwnd(), id), &rect);
    POINT corner;
    ScreenToClient(&corner, {rect.left, rect.top});
    return {corner.x, corner.y, corner.x + rect.width(), corner.y + rect.height()};
}

void XS_VPREDITDLG::createPad() {
    const RECT place = placeOf(kPadPlaceId);
    pad_.RegisterClass(GetInstanceHandle(), this, RGB(149, 149, 149), RGB(200, 200, 200),
                       {kGap, kGap, kGap, kGap});
    pad_.Create(0, kShown, place.left, place.top, this, kPadId);
    SIZE size;
    pad_.GetClientSize(&size);
    pad_.Move(place.left + (place.width() - size.cx) / 2,
              place.top + (place.height() - size.cy) / 2, size.cx, size.cy);
}

void XS_VPREDITDLG::createGrid() {
    const RECT area = placeOf(kGridPlaceId);
    const SIZE cell = {(area.width() - (kColumns - 1) * kGap) / kColumns,
                       (area.height() - (kRows - 1) * kGap) / kRows};
    SIZE size = {cell.cx, int(cell.cx * kCardHeightByWidth)};
    if (size.cy > cell.cy)
        size = {int(cell.cy / kCardHeightByWidth), cell.cy};

    for (int slot = 0; slot < int(cards_.size()); ++slot) {
        auto& card = cards_[size_t(slot)];
        card.SetReceiveImage(receiveImage_.ref());
        card.Init(GetInstanceHandle(), this);
        card.SetCaption(GetMessageText(kTextEmpty));
        card.Create(0, kShown | WS_TABSTOP,
                    area.left + (cell.cx - size.cx) / 2 + slot % kColumns * (cell.cx + kGap),
                    area.top + (cell.cy - size.cy) / 2 + slot / kColumns * (cell.cy + kGap),
                    size.cx, size.cy, this, kFirstCardId + slot);
    }
}

// --- the slots ---------------------------------------------------------------------------------

bool XS_VPREDITDLG::isSlot(int slot) {
    return size_t(slot) < cards_.size() && slot < GetVprModelCount();
}

/// Whether the slot holds a card that was taught here. One that the robot has not told of yet
/// counts as empty until its answer comes.
bool XS_VPREDITDLG::GetCardRegistration(int slot, WSTRING* picture) {
    int id = -1;
    WSTRING path;
    if (!GetVprModelInfo(slot, &id, nullptr))
        return false;
    if (id == kUnknownId)
        VprQueryModel(slot);
    return SUBID_TABLE::IsOwn(slot, id) && VprGetImage(slot, id, picture ? picture : &path);
}

void XS_VPREDITDLG::refreshSlot(int slot) {
    if (!isSlot(slot))
        return;
    if (WSTRING picture; GetCardRegistration(slot, &picture))
        cards_[size_t(slot)].LoadImageFile(picture);
    else
        cards_[size_t(slot)].ClearImage();
}

void XS_VPREDITDLG::OnImageWindowClicked(int controlId) {
    if (!isBusy_)
        select(controlId - kFirstCardId);
}

void XS_VPREDITDLG::select(int slot) {
    selected_ = slot;
    for (size_t i = 0; i < cards_.size(); ++i)
        cards_[i].SetSelected(int(i) == slot);
    updateButtons();
}

void XS_VPREDITDLG::updateButtons() {
    const bool canTeach = !isBusy_ && isSlot(selected_);
    const bool isRegistered = canTeach && GetCardRegistration(selected_);
    EnableItem(kTeachId, canTeach);
    EnableItem(kForgetId, isRegistered);
    EnableItem(kChooseId, isRegistered);
    EnableItem(IDCANCEL, !isBusy_);
    const WSTRING title = database_->GetCardTitle(selected_);
    SetItemText(kActionId, title.IsEmpty() ? u"---" : title.GetText());
}

// --- the robot ---------------------------------------------------------------------------------

void XS_VPREDITDLG::OnKovaEvent(int event, int, int slot, intptr_t, const int32_t*,
                                const int32_t*) {
    if (!isOpen_)
        return;
    switch (event) {
    case kKovaPatternKnown:
        refreshSlot(slot);
        return updateButtons();
    case kKovaPatternUsed:
        if (bool isInView = false;
            isSlot(slot) && GetCardRegistration(slot) && GetVprModelInfo(slot, nullptr, &isInView))
            cards_[size_t(slot)].SetReceiving(isInView);
        return;
    case kKovaSensorData:
    case kKovaStatus:
        return followHead();
    case kKovaDisconnected:
        isOpen_ = false;
        if (!isBusy_)
            End(0);
        return;
    }
}

void XS_VPREDITDLG::turnHead(double x, double y) {
    ChangeHeadAngleNormalized(kHeadRequest, x, y, kHeadSpeed);
}

void XS_VPREDITDLG::followHead() {
    int pan = 0, tilt = 0;
    GetHeadAngle(&pan, &tilt);
    if (auto range = range_;
        GetHeadRange(&range.panMin, &range.panMax, &range.tiltMin, &range.tiltMax))
        range_ = range;
    pad_.SetPosition(-partOfRange(pan, range_.panMin, range_.panMax),
                     partOfRange(tilt, range_.tiltMin, range_.tiltMax), kLeastKnobMove,
                     kLeastKnobMove, true);
}

// --- commands ----------------------------------------------------------------------------------

/// The dialog stays until the command has returned, whatever happens in its loops.
template <void (XS_VPREDITDLG::*command)(int slot)>
void XS_VPREDITDLG::run() {
    if (isBusy_ || !isOpen_ || !isSlot(selected_))
        return;
    isBusy_ = true;
    updateButtons();
    (this->*command)(selected_);
    isBusy_ = false;
    if (!isOpen_)
        return End(0);
    updateButtons();
    cards_[size_t(selected_)].SetFocus(); // the button has lost it while it was disabled
}

bool XS_VPREDITDLG::confirm(int text) {
    return MessageBox(GetHwnd(), GetMessageText(text), GetMessageText(kTextAskCaption),
                      MB_YESNO | MB_ICONINFORMATION) == IDYES &&
           isOpen_;
}

void XS_VPREDITDLG::teach(int slot) {
    uint32_t id = 0;
    if (!SUBID_TABLE::Get(slot, &id) || (GetCardRegistration(slot) && !confirm(kTextAskReplace)))
        return;
    camera_.SetInfoText(0, GetMessageText(kTextLearning));
    VprRemoveModel(slot, int(id));
    const bool isLearnt = VprTrainModel(slot, int(id));
    camera_.SetInfoText(0, u"");
    if (!isOpen_)
        return;
    if (!isLearnt) {
        refreshSlot(slot);
        return showNotice(this, GetMessageText(kTextNotLearnt));
    }
    for (size_t step = 1; step < cards_.size(); ++step)
        if (const size_t next = (size_t(slot) + step) % cards_.size(); !cards_[next].HasImage())
            return select(int(next));
}

void XS_VPREDITDLG::forget(int slot) {
    int id = -1;
    if (!GetCardRegistration(slot) || !confirm(kTextAskForget) ||
        !GetVprModelInfo(slot, &id, nullptr) || !VprRemoveModel(slot, id))
        return;
    setAction(slot, kNoItem);
    refreshSlot(slot);
}

void XS_VPREDITDLG::choose(int slot) {
    ACTIONSELECTDLG1::XS_ACTIONSELECTDLG dialog;
    dialog.SetMediaDatabase(database_);
    if (GetCardRegistration(slot) && dialog.DoModal(this))
        setAction(slot, dialog.GetSelection());
}

void XS_VPREDITDLG::setAction(int slot, int item) {
    const DATACTRL2::ChangeBatch batch(*database_, kChangeCard);
    database_->SetCardItem(slot, item);
}

} // namespace VPREDITDLG1
