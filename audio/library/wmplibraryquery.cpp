#include "audio/library/wmplibraryquery.h"

#include "base/folders.h"
#include "base/program.h"
#include "platform/files/paths.h"

#include <algorithm>

namespace {

constexpr int32_t kNoLibrary = -1;

template <class List>
int32_t findByName(const List& list, const char16_t* name) {
    const auto found = std::ranges::find_if(list, [&](const auto& e) { return e.name == name; });
    return found == list.end() ? -1 : int32_t(found - list.begin());
}

} // namespace

int32_t WMPLIBRARY_QUERY::Open(int32_t mode) {
    Release();
    if (mode != kAlbums && mode != kArtists)
        return mode;
    const std::string folder = platform::musicFolder();
    if (folder.empty())
        return kNoLibrary;
    // The exporter of the library remembers there what it has read, too.
    const WSTRING work = JoinPath(JoinPath(GetProgramFolder(), u"work"), u"mediaplayer");
    CreateFolderTree(work);
    const auto tracks = platform::readMusic(
        folder, platform::nativePath(JoinPath(work, u"tags.txt").view()), GetOldCodePage());
    const auto text = [](const std::string& utf8) {
        return WSTRING::ConstructFromAnsi(utf8.c_str());
    };
    for (const platform::MusicGroup& group :
         groupMusic(tracks, mode == kAlbums ? &platform::MusicTrack::album
                                            : &platform::MusicTrack::artist)) {
        WMPLIBRARY_GROUP& entry = groups_.emplace_back();
        entry.name = text(group.name);
        for (const platform::MusicTrack* track : group.tracks)
            entry.media.push_back({text(track->title), text(track->path)});
    }
    isOpen_ = true;
    return 0;
}

void WMPLIBRARY_QUERY::Release() {
    groups_.clear();
    isOpen_ = false;
}

WSTRING WMPLIBRARY_QUERY::GetGroupName(int32_t group) const {
    return group >= 0 && group < GetGroupCount() ? groups_[size_t(group)].name : WSTRING();
}

int32_t WMPLIBRARY_QUERY::FindGroup(const char16_t* name) const {
    return findByName(groups_, name);
}

int32_t WMPLIBRARY_QUERY::GetMediaCount(int32_t group) const {
    return group >= 0 && group < GetGroupCount() ? int32_t(groups_[size_t(group)].media.size()) : 0;
}

bool WMPLIBRARY_QUERY::GetMedia(int32_t group, int32_t index, WSTRING* name,
                                WSTRING* source) const {
    if (index < 0 || index >= GetMediaCount(group))
        return false;
    const WMPLIBRARY_MEDIA& media = groups_[size_t(group)].media[size_t(index)];
    if (name)
        *name = media.name;
    if (source)
        *source = media.source;
    return true;
}

int32_t WMPLIBRARY_QUERY::FindMedia(int32_t group, const char16_t* name) const {
    return GetMediaCount(group) > 0 ? findByName(groups_[size_t(group)].media, name) : -1;
}

bool WMPLIBRARY_QUERY::ReadAll(int32_t maximum, ARRAY<WMPLIBRARY_GROUP>* groups) const {
    if (!isOpen_)
        return false;
    *groups = groups_;
    if (maximum >= 0 && maximum < GetGroupCount())
        groups->resize(size_t(maximum));
    return true;
}
