#include "player/album/moviewnd.h"

#include "base/folders.h"
#include "base/program.h"
#include "platform/core/process.h"
#include "platform/files/paths.h"
#include "platform/window/accessible.h"
#include "player/album/album_text.h"
#include "player/library/datactrl.h"

#include <algorithm>
#include <utility>

namespace MOVIEWND1 {

namespace {

enum Text {
    kTextPictureTitle = 200000,
    kTextDetailsTitle = 200001,
    kTextDaysTitle = 200002,
    kTextDelete = 200003,
    kTextSave = 200004,
    kTextPlay = 200005,
    kTextSettings = 200021,
    kTextNotSaved = 200022,
    kTextFace = 200023,
    kTextAskDay = 200024,
    kTextAskDayCaption = 200025,
    kTextAskFilm = 200026,
    kTextAskFilmCaption = 200027,
    kTextNotPlayed = 200028,
};

constexpr uint32_t kMessageNotPlayed = WM_USER;
constexpr int kWorkersTimer = 1, kWorkersMs = 50;
constexpr int kCheckTimer = 2, kCheckMs = 5000;
/// The thumbnail is written a moment after its film.
constexpr int kThumbnailAttempts = 3;

template <class Rows>
auto findFile(Rows& rows, const MovieFile& file) {
    return std::ranges::find_if(rows, [&](const MovieRow& row) {
        return row.file.name == file.name &&
               row.file.recording.GetPath() == file.recording.GetPath();
    });
}

} // namespace

XS_MOVIEWND::XS_MOVIEWND() {
    using Self = XS_MOVIEWND;
    AddCallback(WM_CREATE, &Self::onCreate);
    AddCallback(WM_SIZE, &Self::onSize);
    AddCallback(WM_TIMER, &Self::onTimer);
    AddCallback(WM_NOTIFY, &Self::onNotify);
    AddCallback(WM_MEASUREITEM, &Self::onMeasure);
    AddCallback(WM_DRAWITEM, &Self::onDraw);
    AddCallback(WM_USER, &Self::onUserMessage);
    AddCommandCallback(kDaysId, kListFocus, &Self::onDaysFocus);
    AddCommandCallback(kMoviesId, kListDoubleClick, &Self::onPlay);
    AddCommandCallback(kPlayId, BN_CLICKED, &Self::onPlay);
    AddCommandCallback(kDeleteId, BN_CLICKED, &Self::onDelete);
    AddCommandCallback(kSaveId, BN_CLICKED, &Self::onSave);
    AddCommandCallback(kSettingsId, BN_CLICKED, &Self::onSettings);
}

XS_MOVIEWND::~XS_MOVIEWND() = default;

void XS_MOVIEWND::Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
                       INTERFACECTRL* owner) {
    database.EnsureCreated();
    database_ = database;
    owner_ = owner;
    days_.SetOwnerInterface(this);
    list_.SetOwnerInterface(this);
    list_.RegisterClass(instance);
    RegisterClass(instance, u"MovieWnd1");
}

// --- the lists ---------------------------------------------------------------------------------

/// The owner looks through the films, or answers a question about one.
bool XS_MOVIEWND::isInUse() const {
    const HWND window = GetTopLevelWindow(GetHwnd());
    return !dayFolder().IsEmpty() && (GetActiveWindow() == window || !IsWindowEnabled(window));
}

/// What is asked while a worker still reads follows when it has ended: in a folder that hangs there
/// is never more than one.
void XS_MOVIEWND::Refresh(bool selectNewest) {
    if (!IsCreated())
        return;
    wantsNewest_ = wantsNewest_ || (selectNewest && !isInUse());
    const WSTRING recordings = GetRecordingsFolder(database_->GetPlayerSettings());
    if (listing_.isRunning() && recordings == listedFolder_) {
        isAskedAgain_ = true;
        return;
    }
    isAskedAgain_ = false;
    listedFolder_ = recordings;
    listing_.start([=, day = days_.GetSelectedDay(), isNewest = wantsNewest_] {
        return readDisk(recordings, day, isNewest);
    });
}

/// On a worker's thread.
XS_MOVIEWND::Listing XS_MOVIEWND::readDisk(const WSTRING& recordings, int day, bool isNewest) {
    Listing found{recordings, ListRecordingDays(recordings), {}};
    if (isNewest && !found.days.empty())
        day = std::ranges::max(found.days);
    if (std::ranges::count(found.days, day) > 0)
        for (const MovieFile& file : ScanMovies(GetRecordingDayFolder(recordings, day)))
            found.films.push_back({.file = file, .info = file.recording.ReadInfo()});
    return found;
}

void XS_MOVIEWND::takeListing() {
    auto found = listing_.take();
    if (!found)
        return;
    if (isAskedAgain_)
        return Refresh(false);
    if (tasks_.isEmpty())
        deleted_.clear();
    std::erase_if(found->films, [this](const MovieRow& film) {
        return std::ranges::count(deleted_, film.file.GetPath()) > 0;
    });
    recordings_ = found->recordings;
    days_.SetDays(found->days);
    const bool isNewest = std::exchange(wantsNewest_, false);
    if (isNewest)
        days_.SelectNewest();
    showFilms(std::move(found->films));
    if (isNewest && !rows_.empty())
        select(isDescending_ ? 0 : int(rows_.size()) - 1);
}

/// Empty while no day is selected.
WSTRING XS_MOVIEWND::dayFolder() const {
    const int day = days_.GetSelectedDay();
    return day == DayListWnd::kNoDay ? WSTRING() : GetRecordingDayFolder(recordings_, day);
}

std::optional<MovieFile> XS_MOVIEWND::selectedFile() const {
    const auto row = size_t(list_.GetSelectedIndex());
    return row < rows_.size() ? std::optional(rows_[row].file) : std::nullopt;
}

/// A film that is shown already keeps its row, with the thumbnail.
void XS_MOVIEWND::showFilms(std::vector<MovieRow> films) {
    if (isDescending_)
        std::ranges::reverse(films);
    if (std::ranges::none_of(films,
                             [&](auto& film) { return findFile(rows_, film.file) != rows_.end(); }))
        reader_->Clear();

    for (MovieRow& film : films) {
        if (const auto shown = findFile(rows_, film.file); shown != rows_.end()) {
            film = *shown;
            continue;
        }
        film.key = ++lastKey_;
        reader_->Add(film.file.GetThumbnailPath(), film.key);
    }
    if (!std::ranges::equal(films, rows_, {}, &MovieRow::key, &MovieRow::key))
        showRows(std::move(films));
    updateButtons();
}

/// The selected film stays selected.
void XS_MOVIEWND::showRows(std::vector<MovieRow> rows) {
    const auto selected = selectedFile();
    const int before = list_.GetSelectedIndex();
    rows_ = std::move(rows);
    for (int count = list_.GetItemCount(); count > int(rows_.size());)
        list_.DeleteItem(--count);
    for (int count = list_.GetItemCount(); count < int(rows_.size()); ++count)
        list_.AppendItem(u"");

    const auto kept = selected ? findFile(rows_, *selected) : rows_.end();
    if (const int row = kept == rows_.end() ? kNoRow : int(kept - rows_.begin()); row != before)
        select(row);
    list_.Invalidate(nullptr, false);

    uint64_t bytes = 0;
    for (const MovieRow& row : rows_)
        bytes += row.file.size;
    total_.SetText(FormatTotalText(bytes, rows_.size()));
}

void XS_MOVIEWND::select(int row) {
    list_.Select(row);
    if (row >= 0)
        list_.EnsureVisible(row);
    updateButtons();
}

void XS_MOVIEWND::takeThumbnail() {
    auto job = reader_->Poll();
    const auto row = job ? std::ranges::find(rows_, job->key, &MovieRow::key) : rows_.end();
    if (row == rows_.end())
        return;
    if (job->result.empty() && ++row->attempts < kThumbnailAttempts)
        return reader_->Add(job->path, job->key);
    row->thumbnail = std::move(job->result);
    list_.RedrawItem(int(row - rows_.begin()));
}

void XS_MOVIEWND::updateButtons() {
    const auto file = selectedFile();
    const WSTRING toDelete = file ? file->GetPath() : dayFolder();
    play_.Enable(file.has_value());
    save_.Enable(file && !copy_.IsRunning());
    delete_.Enable(!toDelete.IsEmpty() && !copy_.Needs(toDelete));
}

// --- messages ----------------------------------------------------------------------------------

void XS_MOVIEWND::onCreate() {
    reader_.emplace(SIZE{MovieRow::kPictureWidth, MovieRow::kHeight}, GetWindowScale(GetHwnd()));
    const TEXTCOLOR_graphobj1 form = MakeAlbumForm(kTextFace);
    days_.Create(*this, kDaysId, kTextDaysTitle, form.font);
    list_.SetFont(form.font);
    list_.Create(WS_EX_CLIENTEDGE,
                 WS_CHILD | WS_VISIBLE | WS_TABSTOP | LVS_REPORT | LVS_SINGLESEL |
                     LVS_SHOWSELALWAYS | LVS_OWNERDRAWFIXED,
                 0, 0, 0, 0, this, kMoviesId);
    SetAccessible(list_.GetHwnd(), {.text = GetMessageText(kTextDetailsTitle).GetText()});
    list_.InsertColumn(GetMessageText(kTextPictureTitle), 0, MovieRow::kPictureWidth);
    list_.InsertColumn(GetMessageText(kTextDetailsTitle), 1, MovieRow::kTextWidth);
    CreateAlbumButton(play_, *this, kPlayId, kTextPlay, form);
    CreateAlbumButton(delete_, *this, kDeleteId, kTextDelete, form);
    CreateAlbumButton(save_, *this, kSaveId, kTextSave, form);
    CreateAlbumButton(settings_, *this, kSettingsId, kTextSettings, form);
    CreateTotalText(total_, *this, kTotalId, form);
    showRows({});
    updateButtons();
    SetTimer(GetHwnd(), kWorkersTimer, kWorkersMs);
    SetTimer(GetHwnd(), kCheckTimer, kCheckMs);
}

void XS_MOVIEWND::onSize() {
    SIZE size;
    GetClientSize(&size);
    const auto [width, height] = size;
    // The days beside the films; below them two rows of buttons.
    constexpr int kGap = 5, kButtonHeight = 22, kTotalWidth = 190, kTotalHeight = 20;
    const int lowerRow = height - kGap - kButtonHeight, upperRow = lowerRow - kGap - kButtonHeight;
    const int left = kGap + kAlbumDaysWidth + kGap, right = width - kGap;
    days_.Move(kGap, kGap, kAlbumDaysWidth, upperRow - 2 * kGap);
    list_.Move(left, kGap, right - left, upperRow - 2 * kGap);
    play_.Move(kGap, upperRow, kAlbumButtonWidth, kButtonHeight);
    delete_.Move(kGap, lowerRow, kAlbumButtonWidth, kButtonHeight);
    save_.Move(kGap + kAlbumButtonWidth + kGap, lowerRow, kAlbumButtonWidth, kButtonHeight);
    settings_.Move(right - kAlbumButtonWidth, lowerRow, kAlbumButtonWidth, kButtonHeight);
    total_.Move(right - kTotalWidth, upperRow, kTotalWidth, kTotalHeight);
}

void XS_MOVIEWND::onTimer() {
    const bool wasShown = std::exchange(isShown_, IsWindowVisible(GetHwnd()));
    if (isShown_ && !wasShown)
        return Refresh(false);
    if (GetWParam() == kCheckTimer) {
        if (isShown_ && !listing_.isRunning())
            Refresh(false);
        return;
    }
    takeListing();
    takeThumbnail();
    takeCopy();
    tasks_.followUp();
}

void XS_MOVIEWND::onNotify() {
    const auto& notice = *reinterpret_cast<const NMHDR*>(GetLParam());
    if (notice.idFrom == kDaysId) {
        if (days_.OnNotify(notice)) {
            showRows({});
            updateButtons();
            Refresh(false);
        }
    } else if (notice.code == LVN_COLUMNCLICK) {
        isDescending_ = !isDescending_;
        showRows({rows_.rbegin(), rows_.rend()});
    } else if (notice.code == LVN_ITEMCHANGED) {
        updateButtons();
    }
}

void XS_MOVIEWND::onMeasure() {
    auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(GetLParam());
    item.itemWidth = item.itemHeight = MovieRow::kHeight;
    SetResult(1);
}

void XS_MOVIEWND::onDraw() {
    const auto& item = *reinterpret_cast<const DRAWITEMSTRUCT*>(GetLParam());
    RECT details;
    if (item.itemID >= rows_.size() || !list_.GetSubItemRect(int(item.itemID), 1, &details))
        return;
    rows_[item.itemID].Draw(item.hDC, item.rcItem, details.left, item.itemState & ODS_SELECTED,
                            list_.HasFocus());
    SetResult(1);
}

// --- commands ----------------------------------------------------------------------------------

void XS_MOVIEWND::onPlay() {
    const auto file = selectedFile();
    if (!file)
        return;
    tasks_.start({file->GetPath()}, [file, this]() -> Errands::FollowUp {
        // Where the same film lies there in both types, the AVI has the better picture.
        WSTRING path = file->GetPath().RemoveExtension().Concat(u".avi");
        if (!FileExists(path))
            path = file->GetPath();
        return [this, path] {
            platform::openDocument(platform::nativePath(path.view()), [window = GetHwnd()] {
                PostMessage(window, kMessageNotPlayed, 0, 0);
            });
        };
    });
}

void XS_MOVIEWND::onUserMessage() {
    if (GetMessageId() == kMessageNotPlayed)
        ShowAlbumFailure(GetHwnd(), kTextNotPlayed);
}

void XS_MOVIEWND::onDelete() {
    // Taken before the question: the lists go on changing behind it.
    const WSTRING folder = dayFolder();
    const auto file = selectedFile();
    if (file && ConfirmDeletion(GetHwnd(), kTextAskFilm, kTextAskFilmCaption)) {
        leaveOut(*file);
        tasks_.start({file->GetPath()}, [=, this]() -> Errands::FollowUp {
            DeleteMovie(*file, folder);
            return [this] { Refresh(false); };
        });
    } else if (!file && !folder.IsEmpty() &&
               ConfirmDeletion(GetHwnd(), kTextAskDay, kTextAskDayCaption)) {
        tasks_.start({folder}, [=, this]() -> Errands::FollowUp {
            DeleteMovieDay(folder);
            return [this] { Refresh(false); };
        });
    }
}

/// At once, and the next film takes its place if it was still selected. What could not be deleted
/// comes back.
void XS_MOVIEWND::leaveOut(const MovieFile& file) {
    deleted_.push_back(file.GetPath());
    std::vector<MovieRow> others = rows_;
    const auto deleted = findFile(others, file);
    if (deleted == others.end())
        return;
    const int row = int(deleted - others.begin());
    const bool wasSelected = list_.GetSelectedIndex() == row;
    others.erase(deleted);
    showRows(std::move(others));
    if (wasSelected)
        select(std::min(row, int(rows_.size()) - 1));
}

void XS_MOVIEWND::onSave() {
    const auto file = selectedFile();
    if (!file)
        return;
    const char16_t* filter =
        file->IsAvi() ? u"AVI File(*.avi)\0*.avi\0" : u"Window Media File(*.wmv)\0*.wmv\0";
    if (copy_.Start(GetHwnd(), file->GetPath(), u"MovieWnd1", filter,
                    file->IsAvi() ? u"avi" : u"wmv"))
        updateButtons();
}

void XS_MOVIEWND::takeCopy() {
    const auto isCopied = copy_.Take();
    if (!isCopied)
        return;
    updateButtons();
    if (!*isCopied)
        ShowAlbumFailure(GetHwnd(), kTextNotSaved);
}

void XS_MOVIEWND::FinishCopy(bool tellsFailure) {
    if (!copy_.Finish() && tellsFailure)
        ShowAlbumFailure(GetHwnd(), kTextNotSaved);
}

void XS_MOVIEWND::onSettings() {
    settings_.Enable(false);
    owner_->OpenSettings();
    settings_.Enable(true);
    SetActiveWindow(GetTopLevelWindow(GetHwnd())); // the sheet hands back to the main window
}

} // namespace MOVIEWND1
