#include "player/radio/plain_forms.h"

#include "platform/text/unicode.h"
#include "player/radio/address.h"

namespace qzasxparse {
namespace {

constexpr std::u16string_view kLineBreaks = u"\r\n";

constexpr std::pair<std::u16string_view, WSTRING AsxEntry::*> kDescriptionKeys[] = {
    {u"Program Title", &AsxEntry::title},
    {u"Program Description", &AsxEntry::abstract},
    {u"Program Author", &AsxEntry::author},
    {u"Program Copyright", &AsxEntry::copyright},
};

bool beginsWith(std::u16string_view text, std::u16string_view start) {
    return platform::equalsNoCase(text.substr(0, start.size()), start);
}

std::u16string_view firstLine(std::u16string_view text) {
    return trimmed(text.substr(0, text.find_first_of(kLineBreaks)));
}

AsxEntry readSections(std::u16string_view text) {
    enum class Section { None, Reference, Description } section = Section::None;
    AsxEntry entry;
    while (!text.empty()) {
        const std::u16string_view line = firstLine(text);
        text.remove_prefix(std::min(text.find_first_of(kLineBreaks), text.size() - 1) + 1);

        const size_t equals = line.find(u'=');
        if (beginsWith(line, u"[Reference]"))
            section = Section::Reference;
        else if (beginsWith(line, u"[Description]"))
            section = Section::Description;
        else if (equals == line.npos)
            continue;
        else if (section == Section::Reference && beginsWith(line, u"REF"))
            entry.refs.emplace_back(line.substr(equals + 1));
        else if (section == Section::Description)
            for (const auto& [key, field] : kDescriptionKeys)
                if (platform::equalsNoCase(line.substr(0, equals), key))
                    entry.*field = line.substr(equals + 1);
    }
    return entry;
}

} // namespace

std::optional<AsxEntry> readPlainForm(std::u16string_view text) {
    constexpr std::u16string_view kMark = u"ASF";
    text = text.substr(0, text.find(u'\0'));
    if (beginsWith(text, kMark))
        if (const auto rest = trimmed(text.substr(kMark.size())); isUrl(rest))
            return AsxEntry{.refs = {firstLine(rest)}};

    AsxEntry entry = readSections(text);
    if (entry.refs.empty() && isUrl(text))
        entry.refs.emplace_back(firstLine(text));
    if (entry.refs.empty())
        return {};
    return entry;
}

} // namespace qzasxparse
