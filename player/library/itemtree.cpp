#include "player/library/itemtree.h"

#include "audio/disc/accesscd.h"
#include "player/library/radio_fill_queue.h"

#include <utility>

using namespace KOVAMEDIA2;

namespace {

constexpr const char16_t* kSpecialTitles[kSpecialFolderCount] = {
    u"ARTIST", u"ALBUM",    u"MYLIBRARY", u"MYVOICE", u"RADIO",        u"RSS",    u"MOTION",
    u"TTS",    u"PLAYLIST", u"SCHEDULE",  u"HISTORY", u"SCHEDULEPLAY", u"VPRLAY", u"VPR"};

constexpr uint32_t kDriveTimeoutSeconds = 5;

int elementAt(const INT_LIST& list, int index) {
    return index >= 0 && index < std::ssize(list) ? list[index] : kNoItem;
}

int indexOf(const INT_LIST& list, int id) {
    const auto found = std::ranges::find(list, id);
    return id == kNoItem || found == list.end() ? -1 : int(found - list.begin());
}

MediaHandle systemFolder(const WSTRING& title) {
    MediaHandle folder = CreateMedia(MediaKind::SystemFolder);
    folder->SetTitle(title);
    return folder;
}

FillState firstFillState(const MEDIA& media) {
    return media.HasGeneratedChildren() ? FillState::NotFilled : FillState::Filled;
}

} // namespace

ITEMTREE::ITEMTREE()
    : fills_(std::make_unique<RADIO_FILL_QUEUE>()),
      discs_(std::make_shared<XS_ACCESSCD_accesscd1>()) {}

ITEMTREE::~ITEMTREE() = default;

int ITEMTREE::CreateSpecialFolders() {
    if (!specialFolders_.empty())
        return GetCdDriveCount();
    for (const char16_t* title : kSpecialTitles)
        specialFolders_.push_back(link(kNoItem, kAtEnd, systemFolder(title)));

    discs_->Open(CD_TRANSPORT::kBySystemVersion, kDriveTimeoutSeconds);
    for (int drive = 0; drive < discs_->GetDriveCount(); ++drive) {
        cdFolders_.push_back(
            link(kNoItem, kAtEnd, systemFolder(discs_->GetDriveInfo(drive).product)));
        hasDisc_.push_back(false);
        UpdateCdDrive(drive);
    }
    return GetCdDriveCount();
}

// Questions.

int ITEMTREE::GetSpecialFolder(SpecialFolder slot) const {
    return elementAt(specialFolders_, int(slot));
}

SpecialFolder ITEMTREE::GetSpecialSlot(int id) const {
    return SpecialFolder(indexOf(specialFolders_, id));
}

bool ITEMTREE::GetTopSpecialSlot(int id, SpecialFolder* slot) const {
    const SpecialFolder found = GetSpecialSlot(GetTopItem(id));
    if (found == SpecialFolder::None)
        return false;
    setOut(slot, found);
    return true;
}

bool ITEMTREE::IsUserItem(int id) const {
    return IsValidItem(id) && GetSpecialSlot(id) == SpecialFolder::None &&
           GetSpecialSlot(GetParent(id)) != SpecialFolder::Feeds;
}

int ITEMTREE::GetParent(int id) const {
    const ITEM_NODE* node = nodes_.find(id);
    return node ? node->parent : kNoItem;
}

int ITEMTREE::GetTopItem(int id) const {
    while (GetParent(id) != kNoItem)
        id = GetParent(id);
    return IsValidItem(id) ? id : kNoItem;
}

int ITEMTREE::GetNextSibling(int id) const {
    return siblingOf(id, Direction::Forward);
}

int ITEMTREE::siblingOf(int id, Direction direction) const {
    const ITEM_NODE* node = nodes_.find(id);
    if (!node)
        return kNoItem;
    return elementAt(node->parent == kNoItem ? topLevel_ : GetChildren(node->parent),
                     node->position + int(direction));
}

bool ITEMTREE::GetChildIndex(int id, int* parent, int* index) const {
    const ITEM_NODE* node = nodes_.find(id);
    if (!node)
        return false;
    setOut(parent, node->parent);
    setOut(index, node->position);
    return true;
}

int ITEMTREE::GetChild(int id, int index) const {
    return elementAt(GetChildren(id), index);
}

const INT_LIST& ITEMTREE::GetChildren(int id) const {
    static const INT_LIST none;
    const ITEM_NODE* node = nodes_.find(id);
    return node ? node->children : none;
}

int ITEMTREE::GetChildCount(int id, FillState* state, bool load) {
    ITEM_NODE* node = nodes_.find(id);
    if (load && node && node->fillState == FillState::NotFilled) {
        WSTRING address;
        node->media->as<RADIO_FOLDER>()->GetInfo(&address);
        node->fillState = FillState::Requested;
        fills_->Queue(address, id);
    }
    setOut(state, GetFillState(id));
    return GetChildCount(id);
}

FillState ITEMTREE::GetFillState(int id) const {
    const ITEM_NODE* node = nodes_.find(id);
    return node ? node->fillState : FillState::Filled;
}

const MEDIA* ITEMTREE::peekItemMedia(int id) const {
    const ITEM_NODE* node = nodes_.find(id);
    return node ? node->media.Get() : nullptr;
}

MediaHandle ITEMTREE::GetItemMedia(int id) const {
    const MEDIA* media = peekItemMedia(id);
    return media ? media->Clone() : MediaHandle();
}

MediaKind ITEMTREE::GetItemKind(int id) const {
    const MEDIA* media = peekItemMedia(id);
    return media ? media->GetKind() : MediaKind::SystemFolder;
}

WSTRING ITEMTREE::GetItemTitle(int id) const {
    const MEDIA* media = peekItemMedia(id);
    return media ? media->GetTitle() : WSTRING();
}

DurationState ITEMTREE::GetItemDuration(int id, double* milliseconds) const {
    setOut(milliseconds, 0);
    const MEDIA* media = peekItemMedia(id);
    return media ? media->GetDuration(milliseconds) : DurationState::None;
}

// Changes.

INT_LIST& ITEMTREE::childrenOf(int parent) {
    return parent == kNoItem ? topLevel_ : nodes_.find(parent)->children;
}

void ITEMTREE::renumber(const INT_LIST& siblings, size_t from) {
    for (size_t position = from; position < siblings.size(); ++position)
        nodes_.find(siblings[position])->position = int(position);
}

int ITEMTREE::link(int parent, int position, MediaHandle media) {
    INT_LIST& siblings = childrenOf(parent);
    if (position < 0 || position > std::ssize(siblings))
        position = int(siblings.size());
    const FillState state = firstFillState(*media);
    const int depth = parent == kNoItem ? 0 : nodes_.find(parent)->depth + 1;
    const int id = nodes_.add({std::move(media), {}, parent, position, state, depth});
    siblings.insert(siblings.begin() + position, id);
    renumber(siblings, position + 1);
    return id;
}

int ITEMTREE::insert(int parent, int position, MediaHandle media) {
    const ITEM_NODE* node = nodes_.find(parent);
    return node && node->depth < kMaxDepth ? link(parent, position, std::move(media)) : kNoItem;
}

int ITEMTREE::InsertItem(int parent, int position, const MEDIA& media) {
    return insert(parent, position, media.Clone());
}

int ITEMTREE::CopyItemTree(int parent, int position, int source) {
    const MEDIA* media = peekItemMedia(source);
    const int copy = media ? InsertItem(parent, position, *media) : kNoItem;
    copyChildren(source, copy, copy);
    return copy;
}

void ITEMTREE::copyChildren(int source, int target, int wholeCopy) {
    if (target == kNoItem || peekItemMedia(source)->HasGeneratedChildren())
        return;
    for (const int child : GetChildren(source)) {
        if (child != wholeCopy) // a folder that is copied into itself meets its own copy
            copyChildren(child, AddItem(target, *peekItemMedia(child)), wholeCopy);
    }
}

void ITEMTREE::MoveChild(int parent, int from, int to) {
    const int id = GetChild(parent, from), before = siblingOf(id, Direction::Back);
    if (id == kNoItem || to < 0 || to > GetChildCount(parent) || to == from || to == from + 1)
        return;
    cursors_.forEach([&](PLAY_CURSOR& cursor) {
        if (cursor.gap.before == id)
            cursor.gap.before = before;
    });
    INT_LIST& children = childrenOf(parent);
    const auto first = children.begin();
    if (to > from)
        std::rotate(first + from, first + from + 1, first + to);
    else
        std::rotate(first + to, first + from, first + from + 1);
    renumber(children, std::min(from, to));
}

bool ITEMTREE::MoveItem(int id, int parent) {
    ITEM_NODE* node = nodes_.find(id);
    ITEM_NODE* target = nodes_.find(parent);
    if (!node || !target || node->parent == kNoItem || !node->children.empty() || id == parent ||
        target->depth >= kMaxDepth)
        return false;
    leaveGap(id);
    unlink(id);
    node->parent = parent;
    node->position = int(target->children.size());
    node->depth = target->depth + 1;
    target->children.push_back(id);
    return true;
}

void ITEMTREE::SetItemTitle(int id, const char16_t* title) {
    if (ITEM_NODE* node = nodes_.find(id))
        node->media->SetTitle(title);
}

void ITEMTREE::SetItemDuration(int id, DurationState state, double milliseconds) {
    if (ITEM_NODE* node = nodes_.find(id))
        node->media->SetDuration(state, milliseconds);
}

void ITEMTREE::SetItemMedia(int id, const MEDIA& media) {
    ITEM_NODE* node = nodes_.find(id);
    if (!node)
        return;
    node->media = media.Clone();
    node->fillState = firstFillState(*node->media);
    fills_->Remove(id);
    if (node->media->HasGeneratedChildren())
        DeleteChildren(id);
}

void ITEMTREE::RemoveItem(int id) {
    if (!IsValidItem(id) || GetSpecialSlot(id) != SpecialFolder::None)
        return;
    leaveGap(id);
    unlink(id);
    std::ranges::replace(cdFolders_, id, kNoItem);
    freeSubtree(id);
    forgetRemovedItems();
}

void ITEMTREE::DeleteChildren(int id) {
    while (GetChildCount(id) > 0)
        RemoveItem(GetChildren(id).back());
}

void ITEMTREE::unlink(int id) {
    const ITEM_NODE& node = *nodes_.find(id);
    INT_LIST& siblings = childrenOf(node.parent);
    siblings.erase(siblings.begin() + node.position);
    renumber(siblings, node.position);
}

void ITEMTREE::freeSubtree(int id) {
    const ITEM_NODE& node = *nodes_.find(id);
    for (const int child : node.children)
        freeSubtree(child);
    if (node.fillState == FillState::Requested)
        fills_->Remove(id);
    nodes_.remove(id);
}

// The history.

void ITEMTREE::AddToHistory(int id) {
    const int history = GetSpecialFolder(SpecialFolder::History);
    // The copy comes first: the item may itself be the one that it replaces.
    const int copy = CopyItemTree(history, 0, id);
    if (copy == kNoItem)
        return;
    for (const int older : INT_LIST(GetChildren(history))) {
        if (older != copy && GetItemTitle(older) == GetItemTitle(copy))
            RemoveItem(older);
    }
    while (GetHistoryCount() > kHistoryLimit)
        RemoveItem(GetChildren(history).back());
}

int ITEMTREE::GetHistoryCount() const {
    return GetChildCount(GetSpecialFolder(SpecialFolder::History));
}

int ITEMTREE::GetHistoryItem(int index) const {
    return GetChild(GetSpecialFolder(SpecialFolder::History), index);
}

bool ITEMTREE::GetHistoryMedia(int index, MediaHandle* media) const {
    const MediaHandle found = GetItemMedia(GetHistoryItem(index));
    if (found)
        setOut(media, found);
    return bool(found);
}

// Discs.

int ITEMTREE::GetCdDriveFolder(int drive) const {
    return elementAt(cdFolders_, drive);
}

int ITEMTREE::GetCdDriveOfFolder(int id) const {
    return indexOf(cdFolders_, id);
}

bool ITEMTREE::GetCdTrackInfo(int drive, CD_DRIVE_INFO* info) const {
    if (drive < 0 || drive >= GetCdDriveCount())
        return false;
    setOut(info, discs_->GetDriveInfo(drive));
    return true;
}

bool ITEMTREE::RefreshCdDrive(int drive) {
    if (GetCdDriveFolder(drive) == kNoItem)
        return false;
    askDrive(drive, DiscQuestion::IsReady);
    return hasDisc_[size_t(drive)];
}

void ITEMTREE::UpdateCdDrive(int drive) {
    if (ITEM_NODE* folder = nodes_.find(GetCdDriveFolder(drive))) {
        folder->fillState = FillState::Requested;
        askDrive(drive, DiscQuestion::Toc);
    }
}

/// One at a time: the others' turn comes with `ApplyDiscAnswer`.
void ITEMTREE::askDrive(int drive, DiscQuestion question) {
    if (discAnswer_.isRunning())
        return;
    discAnswer_.start([=, discs = discs_] {
        DISC_ANSWER answer{.drive = drive, .isToc = question == DiscQuestion::Toc};
        discs->SelectDrive(drive, kDriveTimeoutSeconds, answer.isToc);
        answer.hasDisc = discs->TestUnitReady(kDriveTimeoutSeconds);
        for (int track = 0; track < discs->GetAudioTrackCount(); ++track)
            answer.seconds.push_back(discs->GetTrackSeconds(track));
        return answer;
    });
}

bool ITEMTREE::ApplyDiscAnswer() {
    const auto answer = discAnswer_.take();
    if (answer && answer->drive != -1) {
        hasDisc_[size_t(answer->drive)] = answer->hasDisc;
        if (answer->isToc)
            enterTracks(*answer);
    }
    for (int drive = 0; drive < GetCdDriveCount(); ++drive)
        if (GetFillState(GetCdDriveFolder(drive)) == FillState::Requested)
            askDrive(drive, DiscQuestion::Toc);
    return answer && answer->isToc;
}

void ITEMTREE::enterTracks(const DISC_ANSWER& answer) {
    const int folder = GetCdDriveFolder(answer.drive);
    if (folder == kNoItem)
        return;
    nodes_.find(folder)->fillState = FillState::Filled;
    const int trackCount = int(answer.seconds.size());
    while (GetChildCount(folder) > trackCount)
        RemoveItem(GetChild(folder, 0));
    for (int index = 0; index < trackCount; ++index) {
        CD_MEDIA track;
        track.SetTrack(answer.drive, index);
        track.SetTitle(WSTRING::ConstructFromAnsi(("Track " + std::to_string(index + 1)).c_str()));
        track.SetDuration(DurationState::Known, answer.seconds[size_t(index)] * 1000);
        if (index < GetChildCount(folder))
            SetItemMedia(GetChild(folder, index), track);
        else
            AddItem(folder, track);
    }
}

// Radio folders.

bool ITEMTREE::ApplyFillResult() {
    if (!fills_->Poll())
        return false;
    PLAYLIST_RECORD playlist;
    int id = kNoItem;
    bool failed = false;
    fills_->GetResult(&playlist, &id, &failed);
    if (GetItemKind(id) != MediaKind::RadioFolder)
        return true;
    failed = failed || playlist.entries.empty(); // the list came, but no stream of it answers
    nodes_.find(id)->fillState = failed ? FillState::Failed : FillState::Filled;
    if (failed)
        return true;
    for (const DOWNLOAD_ENTRY& entry : playlist.entries) {
        RADIO_MEDIA station;
        station.SetTitle(entry.title);
        station.SetInfo(entry.href, entry.author, entry.copyright, entry.abstract, entry.moreInfo,
                        playlist.sourceUrl, &entry.path);
        closeGaps(AddItem(id, station));
    }
    return true;
}

void ITEMTREE::RetryFill(int id) {
    if (GetFillState(id) != FillState::Failed)
        return;
    nodes_.find(id)->fillState = FillState::NotFilled;
    GetChildCount(id, nullptr, true);
}

bool ITEMTREE::IsFillIdle() const {
    return !fills_->IsQueued(RADIO_FILL_QUEUE::kAnyItem);
}

void ITEMTREE::CancelFills() {
    fills_->CancelAll();
}

void ITEMTREE::StopFills() {
    fills_->StopAll();
}
