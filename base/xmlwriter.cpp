#include "base/xml.h"

#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"

namespace {

enum class Place { Text, Attribute };

/// Characters that XML forbids are dropped: they would make the whole file unreadable.
std::string escape(const char16_t* text, Place place) {
    std::u16string allowed;
    for (; *text; ++text) {
        const bool isControl = *text < 0x20 && *text != u'\t' && *text != u'\n' && *text != u'\r';
        if (!isControl && *text != 0xFFFE && *text != 0xFFFF)
            allowed += *text;
    }
    std::string escaped;
    for (const char c : platform::toUtf8(allowed)) {
        if (c == '&')
            escaped += "&amp;";
        else if (c == '<')
            escaped += "&lt;";
        else if (c == '>')
            escaped += "&gt;";
        else if (c == '"' && place == Place::Attribute)
            escaped += "&quot;";
        else if (c == '\r' || (place == Place::Attribute && (c == '\n' || c == '\t')))
            escaped += "&#" + std::to_string(int(c)) + ";"; // a reader would turn it into a blank
        else
            escaped += c;
    }
    return escaped;
}

bool isName(const char16_t* name) {
    const std::u16string_view text = name;
    return !text.empty() && text.find_first_of(u" \t\r\n<>&\"'=/?!") == text.npos &&
           text.find_first_of(u"0123456789-.") != 0;
}

} // namespace

bool XMLWRITER::Create() {
    top_.clear();
    elements_.clear();
    return true;
}

ARRAY<XMLWRITER::Part>* XMLWRITER::contentOf(int parent) {
    if (parent == -1)
        return &top_;
    return parent >= 0 && size_t(parent) < elements_.size() ? &elements_[size_t(parent)].content
                                                            : nullptr;
}

void XMLWRITER::AddProcessingInstruction(int parent, const char16_t* target, const char16_t* data) {
    if (ARRAY<Part>* content = contentOf(parent); content && isName(target))
        content->push_back({-1, "<?" + platform::toUtf8(target) + " " +
                                    platform::toUtf8(WSTRING(data).Replace(u"?>", u"").view()) +
                                    "?>"});
}

int XMLWRITER::AddElement(int parent, const char16_t* name) {
    if (!isName(name) || !contentOf(parent) || (parent == -1 && !elements_.empty()))
        return -1;
    const int index = int(elements_.size());
    contentOf(parent)->push_back({index, {}});
    elements_.push_back({platform::toUtf8(name), {}, {}});
    return index;
}

void XMLWRITER::SetAttribute(int element, const char16_t* name, const char16_t* text) {
    if (element < 0 || !contentOf(element) || !isName(name))
        return;
    auto& attributes = elements_[size_t(element)].attributes;
    const std::string key = platform::toUtf8(name), value = escape(text, Place::Attribute);
    for (auto& [known, old] : attributes) {
        if (known == key) {
            old = value;
            return;
        }
    }
    attributes.emplace_back(key, value);
}

void XMLWRITER::SetAttributeInt(int element, const char16_t* name, int value) {
    SetAttribute(element, name, WSTRING::ConstructFromAnsi(std::to_string(value).c_str()));
}

void XMLWRITER::AddText(int element, const char16_t* text) {
    if (element >= 0 && contentOf(element))
        contentOf(element)->push_back({-1, escape(text, Place::Text)});
}

void XMLWRITER::write(const ARRAY<Part>& content, std::string& out) const {
    for (const Part& part : content) {
        if (part.element < 0) {
            out += part.markup;
            continue;
        }
        const Element& element = elements_[size_t(part.element)];
        out += "<" + element.name;
        for (const auto& [name, value] : element.attributes)
            out += " " + name + "=\"" + value + "\"";
        if (element.content.empty()) {
            out += "/>";
            continue;
        }
        out += ">";
        write(element.content, out);
        out += "</" + element.name + ">";
    }
}

std::string XMLWRITER::GetData() const {
    std::string data;
    for (const Part& part : top_) {
        write({part}, data);
        data += "\n";
    }
    return data;
}

bool XMLWRITER::Save(const char16_t* path) const {
    return platform::saveFile(platform::nativePath(std::u16string_view(path)), GetData());
}
