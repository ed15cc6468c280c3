#include "player/library/player_library.h"

#include "base/record.h"
#include "platform/core/process.h"
#include "platform/files/paths.h"
#include "platform/modules/component.h"
#include "platform/xml/tree.h"
#include "player/paths/paths.h"

#include <limits>

namespace MEDIALISTER1 {
namespace {

constexpr int kPollMs = 300, kStartWaitMs = 1000;

WSTRING attributeOf(const platform::XmlNode& element, std::u16string_view name) {
    for (const auto& [key, value] : element.attributes)
        if (key == name)
            return value;
    return {};
}

} // namespace

/// MediaPlayer, below it Album and Artist, below them MediaList, below that Media. Any other
/// element is skipped with all that it holds.
class PLAYER_LIBRARY::ExportReader : public platform::XmlVisitor {
public:
    ARRAY<MediaList> groups[2];

    void enter(const platform::XmlNode& element) override {
        if (known_ == depth_ && take(element))
            ++known_;
        ++depth_;
    }
    void leave() override { known_ = std::min(known_, --depth_); }

private:
    bool take(const platform::XmlNode& element) {
        if (depth_ == 0)
            return element.name == u"MediaPlayer";
        if (depth_ == 1 && (element.name == u"Album" || element.name == u"Artist"))
            group_ = &groups[element.name == u"Album" ? kAlbums : kArtists];
        else if (depth_ == 2 && element.name == u"MediaList")
            group_->push_back({.name = attributeOf(element, u"MediaListName")});
        else if (depth_ == 3 && element.name == u"Media")
            group_->back().entries.push_back(
                {attributeOf(element, u"FileName"), attributeOf(element, u"FilePath")});
        else
            return false;
        return true;
    }

    ARRAY<MediaList>* group_ = nullptr;
    int depth_ = 0; ///< elements that are open
    int known_ = 0; ///< how many of them, from the top, were taken
};

PLAYER_LIBRARY::PLAYER_LIBRARY(READ_INTERFACE* progress, HelperRun run) {
    if (run != HelperRun::None)
        RunHelper(progress, run);
    ReadFile();
}

void PLAYER_LIBRARY::RunHelper(READ_INTERFACE* progress, HelperRun run) {
    int counter = 0;
    const auto report = [&] {
        if (progress)
            progress->OnProgress(counter++);
    };
    report();
    platform::Process helper;
    if (!helper.start(
            platform::componentFile(platform::nativePath(PathMediaListerProgram().view()))))
        return;
    int leftMs = run == HelperRun::OneSecond ? kStartWaitMs : std::numeric_limits<int>::max();
    for (; leftMs > 0; leftMs -= kPollMs) {
        report();
        if (helper.waitForEnd(std::min(leftMs, kPollMs)))
            return;
    }
    runningHelper_ = helper.id();
}

void PLAYER_LIBRARY::ReadFile() {
    ExportReader reader;
    if (platform::visitXmlFile(platform::nativePath(PathMediaPlayerExport().view()), reader))
        std::ranges::move(reader.groups, groups_);
}

const PLAYER_LIBRARY::MediaList* PLAYER_LIBRARY::find(int group, int list) const {
    return list >= 0 && list < GetListCount(group) ? &groups_[group][size_t(list)] : nullptr;
}

int PLAYER_LIBRARY::GetListCount(int group) const {
    return group == kAlbums || group == kArtists ? int(groups_[group].size()) : 0;
}

WSTRING PLAYER_LIBRARY::GetListName(int group, int list) const {
    const MediaList* found = find(group, list);
    return found ? found->name : WSTRING();
}

int PLAYER_LIBRARY::GetMediaCount(int group, int list) const {
    const MediaList* found = find(group, list);
    return found ? int(found->entries.size()) : 0;
}

bool PLAYER_LIBRARY::GetMedia(int group, int list, int index, WSTRING* fileName,
                              WSTRING* filePath) const {
    if (index < 0 || index >= GetMediaCount(group, list))
        return false;
    const MediaEntry& entry = find(group, list)->entries[size_t(index)];
    setOut(fileName, entry.fileName);
    setOut(filePath, entry.filePath);
    return true;
}

} // namespace MEDIALISTER1
