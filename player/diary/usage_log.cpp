#include "player/diary/usage_log.h"

#include "base/days.h"
#include "base/xml.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/paths/limits.h"

namespace {

constexpr char16_t kLogElement[] = u"zvk_logs", kRowElement[] = u"zvk_log", kDate[] = u"date";
/// By `UsageKind`.
constexpr const char16_t* kCounts[kUsageKindCount] = {u"navicount", u"playcount", u"schedulecount"};

bool isKind(int kind) {
    return kind >= 0 && kind < kUsageKindCount;
}

bool readNumber(const XMLNODE& row, const char16_t* attribute, int& number) {
    return row.GetAttributeInt(attribute, &number) && number >= 0;
}

} // namespace

void USAGE_LOG::Count(int kind) {
    const int today = days::today();
    Add(today, {});
    if (isKind(kind))
        ++std::ranges::find(rows_, today, &USAGE_ROW::date)->counts[size_t(kind)];
}

int USAGE_LOG::GetCount(int date, int kind) const {
    const auto row = std::ranges::find(rows_, date, &USAGE_ROW::date);
    return row != rows_.end() && isKind(kind) ? row->counts[size_t(kind)] : 0;
}

void USAGE_LOG::Add(int date, const Counts& counts) {
    if (std::ranges::find(rows_, date, &USAGE_ROW::date) == rows_.end())
        rows_.push_back({date, counts});
}

bool USAGE_LOG::Load(const WSTRING& path) {
    XMLREADER reader;
    if (!reader.LoadFile(path)) {
        platform::keepDamagedFile(platform::nativePath(path.view()));
        return false;
    }
    rows_.clear();
    const XMLNODE* log = reader.GetTree().FindChild(kLogElement);
    if (!log)
        return true;
    for (const XMLNODE& element : log->children) {
        USAGE_ROW row{};
        bool isWhole = element.name == kRowElement && readNumber(element, kDate, row.date);
        for (size_t kind = 0; kind < kUsageKindCount; ++kind)
            isWhole = isWhole && readNumber(element, kCounts[kind], row.counts[kind]);
        if (isWhole)
            Add(row.date, row.counts);
    }
    return true;
}

bool USAGE_LOG::Save(const WSTRING& path) const {
    XMLWRITER writer;
    writer.Create();
    writer.AddProcessingInstruction(-1, u"xml", u"version=\"1.0\" encoding=\"UTF-8\"");
    const int log = writer.AddElement(-1, kLogElement);
    writer.SetAttributeInt(log, u"version", 1);

    const int tooOld = days::add(days::today(), -GetDiaryDaysBack());
    for (const USAGE_ROW& row : rows_) {
        if (row.date <= tooOld)
            continue;
        const int element = writer.AddElement(log, kRowElement);
        writer.SetAttributeInt(element, kDate, row.date);
        for (size_t kind = 0; kind < kUsageKindCount; ++kind)
            writer.SetAttributeInt(element, kCounts[kind], row.counts[kind]);
    }
    return writer.Save(path);
}
