#include "player/diary/diary_readers.h"

#include "base/days.h"
#include "base/xml.h"
#include "platform/text/unicode.h"
#include "player/diary/diary_keys.h"

namespace {

/// By `PhotoKind`.
constexpr std::u16string_view kPhotoIds[kPhotoKindCount] = {
    u"PHOTO", u"HOUSE_SITTING", u"OWNER", u"FAVORITE", u"FAVORITE_PLACE", u"AUTONOMY"};

/// The figures that have no code.
constexpr struct {
    std::u16string_view section, element;
    DiaryField field;
} kPlainFields[] = {
    {u"CHARACTER", u"TYPE", kFieldCharacterType},
    {u"REGISTRATION", u"OWNER1", kFieldOwner1},
    {u"REGISTRATION", u"OWNER2", kFieldOwner2},
    {u"REGISTRATION", u"OWNER3", kFieldOwner3},
    {u"REGISTRATION", u"KOVANAME", kFieldKovaName},
    {u"SKILL", u"BABY", kFieldBaby},
    {u"SKILL", u"RESET", kFieldReset},
    {u"PASSAGE", u"START_DAY", kFieldStartDay},
    {u"STATISTICS", u"WALK_DISTANCE", kFieldWalkDistance},
    {u"STATISTICS", u"OPERATION_TIME", kFieldOperationTime},
};

std::optional<size_t> fieldOf(std::u16string_view section, std::u16string_view element) {
    for (const auto& plain : kPlainFields)
        if (plain.section == section && plain.element == element)
            return plain.field;
    const int code = DiaryKeyLookup(element, kDiaryCodes);
    if (section == u"BEHAVIOR")
        return behaviorField(code);
    if (section == u"RECOGNITION")
        return recognitionField(code);
    if (section == u"SKILL")
        return skillField(code);
    return {};
}

WSTRING textOf(const XMLNODE& element) {
    const auto text = std::ranges::find(element.children, u"#text", &XMLNODE::name);
    return text == element.children.end() ? WSTRING() : text->text;
}

int numberOf(const XMLNODE& element) {
    int number = 0;
    textOf(element).ToInt(&number);
    return number;
}

void addEntries(const XMLNODE& list, ARRAY<DIARY_FILE_ENTRY>& entries) {
    for (const XMLNODE& element : list.children) {
        if (element.name != u"ENTRY")
            continue;
        DIARY_FILE_ENTRY entry;
        for (const XMLNODE& part : element.children) {
            if (part.name == u"FILENAME")
                entry.name = textOf(part);
            else if (part.name == u"DATE")
                entry.date = numberOf(part);
            else if (part.name == u"TIME")
                entry.time = numberOf(part);
        }
        if (!entry.name.IsEmpty() && days::isValid(entry.date) && entry.time != 0)
            entries.push_back(std::move(entry));
    }
}

/// What `fill` makes of the top element; a document with another one tells nothing.
template <class Result, class Fill>
std::optional<Result> readDocument(std::string_view bytes, const char16_t* top, Fill fill) {
    XMLREADER reader;
    if (!reader.LoadData(bytes))
        return {};
    Result result{};
    if (const XMLNODE* element = reader.GetTree().FindChild(top))
        fill(*element, result);
    return result;
}

} // namespace

std::optional<ARRAY<DIARY_FILE_ENTRY>> ReadFileList(std::string_view bytes) {
    auto entries = readDocument<ARRAY<DIARY_FILE_ENTRY>>(bytes, u"FILELIST", addEntries);
    if (entries)
        std::ranges::stable_sort(*entries, {}, &DIARY_FILE_ENTRY::date);
    return entries;
}

std::optional<DIARYSRC_RECORD> ReadSource(std::string_view bytes) {
    return readDocument<DIARYSRC_RECORD>(
        bytes, u"DIARYSRC", [](const XMLNODE& source, DIARYSRC_RECORD& record) {
            for (const XMLNODE& section : source.children)
                for (const XMLNODE& figure : section.children)
                    if (const auto field = fieldOf(section.name.view(), figure.name.view()))
                        textOf(figure).ToInt(&record[*field]);
        });
}

std::optional<PhotoLists> ReadPhotoList(std::string_view bytes) {
    return readDocument<PhotoLists>(bytes, u"PHOTOLIST", [](const XMLNODE& all, PhotoLists& lists) {
        for (const XMLNODE& list : all.children) {
            const int number = DiaryKeyLookup(list.GetAttributeText(u"ID").view(), kPhotoIds);
            if (list.name == u"PHOTO" && number != 0)
                addEntries(list, lists[size_t(number - 1)]);
        }
    });
}

std::optional<OwnerThumbnails> ParseAlbumPage(std::string_view bytes) {
    constexpr size_t kHugePage = 10 << 20, kNameLength = 12;
    constexpr std::u16string_view kFolder = u"/PHOTO/";
    constexpr const char16_t* kPrefixes[kDiaryOwnerCount] = {u"THM3", u"THM4", u"THM5"};
    if (bytes.empty() || bytes.size() >= kHugePage)
        return {};

    const std::u16string page = platform::toWide(bytes);
    OwnerThumbnails names;
    for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
        const size_t at = page.find(std::u16string(kFolder) + kPrefixes[owner]);
        if (at == page.npos)
            continue;
        if (at + kFolder.size() + kNameLength > page.size())
            return {};
        names[owner] = page.substr(at + kFolder.size(), kNameLength);
    }
    return names;
}
