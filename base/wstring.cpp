#include "base/wstring.h"

#include "base/filereader.h"
#include "base/filewriter.h"
#include "platform/modules/resource_module.h"
#include "platform/text/codepage.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <ostream>
#include <vector>

namespace {

using View = std::u16string_view;

constexpr View kSeparators = u"\\/";
constexpr const char16_t* kDamagedFile = u"このファイルは壊れている";

/// Position of the dot before the extension; npos when there is none.
size_t extensionDot(View path) {
    const size_t dot = path.rfind(u'.');
    return dot != path.npos && path.find_first_of(kSeparators, dot) == path.npos ? dot : path.npos;
}

View withoutExtension(View path) {
    return path.substr(0, extensionDot(path));
}

View behindLast(View path, View separators) {
    const size_t separator = path.find_last_of(separators);
    return separator == path.npos ? path : path.substr(separator + 1);
}

int digitValue(char16_t c) {
    if (c >= u'0' && c <= u'9')
        return c - u'0';
    if (c >= u'a' && c <= u'z')
        return c - u'a' + 10;
    if (c >= u'A' && c <= u'Z')
        return c - u'A' + 10;
    return 99;
}

void joinLineEnds(std::u16string& text) {
    size_t out = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] != u'\r' || i + 1 >= text.size() || text[i + 1] != u'\n')
            text[out++] = text[i];
    }
    text.resize(out);
}

} // namespace

// --- the shared buffer ---------------------------------------------------------------------------

WSTRING::Buffer* WSTRING::join(View first, View second, size_t capacity) {
    void* memory = ::operator new(sizeof(Buffer) + (capacity + 1) * sizeof(char16_t));
    auto* buffer = new (memory) Buffer;
    buffer->capacity = capacity;
    std::copy_n(first.data(), first.size(), buffer->text());
    std::copy_n(second.data(), second.size(), buffer->text() + first.size());
    buffer->setLength(first.size() + second.size());
    return buffer;
}

void WSTRING::grow(View text) {
    if (text.empty())
        return;
    // The first text is kept as small as it is; one that grows is likely to go on growing.
    const size_t length = view().size(), needed = length + text.size();
    Buffer* grown = join(view(), text, length ? std::max(needed, length * 2) : needed);
    release(); // only now: `text` may lie in it
    buffer_ = grown;
}

WSTRING::WSTRING(const char16_t* text) {
    if (text)
        append(View(text));
}

WSTRING::WSTRING(View text) {
    append(text.substr(0, text.find(u'\0')));
}

WSTRING& WSTRING::operator=(const WSTRING& other) noexcept {
    WSTRING copy(other);
    std::swap(buffer_, copy.buffer_);
    return *this;
}

WSTRING& WSTRING::operator=(WSTRING&& other) noexcept {
    std::swap(buffer_, other.buffer_);
    return *this;
}

std::ostream& operator<<(std::ostream& out, const WSTRING& text) {
    return out << platform::toUtf8(text.view());
}

// --- making and changing
// ---------------------------------------------------------------------------

WSTRING WSTRING::ConstructFromAnsi(const char* utf8) {
    return utf8 ? WSTRING(platform::toWide(utf8)) : WSTRING();
}

WSTRING WSTRING::ConstructFromResource(const platform::ResourceModule* module, int id) {
    return module ? WSTRING(module->text(id)) : WSTRING();
}

void WSTRING::SetText(const char16_t* text) {
    if (text)
        *this = WSTRING(text);
}

void WSTRING::SetAnsiText(const char* utf8) {
    if (utf8)
        *this = ConstructFromAnsi(utf8);
}

WSTRING WSTRING::Concat(const char16_t* text) const {
    const View second = text;
    WSTRING result;
    if (const size_t length = view().size() + second.size(); length > 0)
        result.buffer_ = join(view(), second, length);
    return result;
}

void WSTRING::RemoveChar(const char16_t* character) {
    if (*character == 0 || view().find(*character) == View::npos)
        return;
    std::u16string text(view());
    std::erase(text, *character);
    *this = text;
}

WSTRING WSTRING::ToUpper() const {
    std::u16string text(view());
    for (char16_t& c : text)
        c = c >= u'a' && c <= u'z' ? c - 32 : c;
    return text;
}

// --- searching
// ---------------------------------------------------------------------------------------

int WSTRING::Find(const char16_t* pattern) const {
    const size_t found = view().find(pattern);
    return found == View::npos ? -1 : int(found);
}

int WSTRING::CountOf(const char16_t* pattern) const {
    const View text = view(), searched = pattern;
    if (searched.empty())
        return 0;
    int count = 0;
    for (size_t at = text.find(searched); at != text.npos; at = text.find(searched, at + 1))
        ++count;
    return count;
}

WSTRING WSTRING::Replace(const char16_t* from, const char16_t* to) const {
    return ReplaceAll(&from, &to, 1);
}

WSTRING WSTRING::ReplaceAll(const char16_t* const patterns[], const char16_t* const replacements[],
                            int count) const {
    const View text = view();
    struct Pattern {
        View from, to;
        size_t next; ///< where it occurs next
    };
    std::vector<Pattern> searched;
    for (int i = 0; i < count; ++i) {
        const View from = patterns[i];
        if (const size_t first = from.empty() ? text.npos : text.find(from); first != text.npos)
            searched.push_back({from, replacements[i], first});
    }
    if (searched.empty())
        return *this;

    std::u16string result;
    size_t done = 0;
    for (;;) {
        const auto first =
            std::min_element(searched.begin(), searched.end(),
                             [](const Pattern& a, const Pattern& b) { return a.next < b.next; });
        if (first->next == text.npos)
            break;
        result.append(text, done, first->next - done).append(first->to);
        done = first->next + first->from.size();
        for (Pattern& pattern : searched) {
            if (pattern.next < done)
                pattern.next = text.find(pattern.from, done);
        }
    }
    return result.append(text.substr(done));
}

bool WSTRING::ToInt(int* value, int radix) const {
    View text = view();
    text.remove_prefix(std::min(text.find_first_not_of(u" \t\n\v\f\r"), text.size()));
    const bool isNegative = text.starts_with(u'-');
    if (isNegative || text.starts_with(u'+'))
        text.remove_prefix(1);
    if (radix == 16 && (text.starts_with(u"0x") || text.starts_with(u"0X")))
        text.remove_prefix(2);
    if (text.empty())
        return false;

    const int64_t limit = isNegative ? int64_t(1) << 31 : radix == 16 ? UINT32_MAX : INT32_MAX;
    int64_t number = 0;
    for (const char16_t c : text) {
        if (digitValue(c) >= radix)
            return false;
        number = number * radix + digitValue(c);
        if (number > limit)
            return false;
    }
    if (value)
        *value = int(uint32_t(isNegative ? -number : number));
    return true;
}

// --- paths
// -------------------------------------------------------------------------------------------

WSTRING WSTRING::GetFileName() const {
    return behindLast(view(), kSeparators);
}
WSTRING WSTRING::GetUrlFileName() const {
    return behindLast(view(), u"/");
}
WSTRING WSTRING::RemoveExtension() const {
    return withoutExtension(view());
}

WSTRING WSTRING::GetExtension() const {
    const size_t dot = extensionDot(view());
    return dot == View::npos ? WSTRING() : WSTRING(view().substr(dot + 1));
}

void WSTRING::SetPathWithExtension(const char16_t* path, const char16_t* extension) {
    std::u16string text(withoutExtension(path));
    text += u'.';
    text += extension;
    *this = text;
}

// --- files
// -------------------------------------------------------------------------------------------

bool WSTRING::Write(FILEWRITER& writer) const {
    const uint32_t count = uint32_t(GetLength()) + 1;
    return writer.Write(&count, sizeof count, 1) &&
           writer.Write(GetText(), sizeof(char16_t), count);
}

bool WSTRING::Read(FILEREADER& reader, WSTRING* error) {
    uint32_t count = 0;
    // Compared with what is there before anything is allocated: the count may lie.
    if (reader.Read(&count, sizeof count, 1) && count > 0 &&
        count <= reader.GetBytesLeft() / sizeof(char16_t)) {
        WSTRING read;
        read.buffer_ = join({}, {}, count - 1);
        char16_t* units = read.buffer_->text();
        if (reader.Read(units, sizeof(char16_t), count) && units[count - 1] == 0) {
            read.buffer_->setLength(View(units).size());
            *this = read.IsEmpty() ? WSTRING() : std::move(read);
            return true;
        }
    }
    if (error)
        *error = kDamagedFile;
    return false;
}

bool WSTRING::ReadText(FILEREADER& reader) {
    std::string bytes(reader.GetBytesLeft(), '\0');
    if (reader.ReadBytes(bytes.data(), bytes.size()) != bytes.size())
        return false;
    std::u16string text = platform::fromOutside(bytes);
    joinLineEnds(text);
    *this = text;
    return true;
}

bool WSTRING::LoadTextFile(const char16_t* path, WSTRING* error) {
    FILEREADER reader;
    if (reader.OpenFile(path) && ReadText(reader))
        return true;
    if (error)
        *error = u"ファイルを読み込めません";
    return false;
}
