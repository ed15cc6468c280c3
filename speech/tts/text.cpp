#include "speech/tts/text.h"

namespace tts {

size_t characterAt(std::string_view text, size_t at) {
    if (at >= text.size())
        return 0;
    return speech::isLeadByte(static_cast<unsigned char>(text[at])) && at + 1 < text.size() ? 2 : 1;
}

uint16_t codeAt(std::string_view text, size_t at) {
    const size_t length = characterAt(text, at);
    if (length == 0)
        return 0;
    const auto first = static_cast<unsigned char>(text[at]);
    return length == 1 ? first : uint16_t(first << 8 | static_cast<unsigned char>(text[at + 1]));
}

size_t lastCharacter(std::string_view text) {
    size_t last = 0;
    for (size_t at = 0; at < text.size(); at += characterAt(text, at))
        last = at;
    return last;
}

std::string_view characterFromEnd(std::string_view text, size_t back) {
    for (; back > 0 && !text.empty(); --back)
        text = text.substr(0, lastCharacter(text));
    return text.empty() ? text : text.substr(lastCharacter(text));
}

void replaceEnd(std::string& text, size_t cut, std::string_view with) {
    text.resize(text.size() - std::min(cut, text.size()));
    text += with;
}

namespace {

/// The part after the last '*' has to fit the end of the text, from some character on.
bool endMatches(std::string_view text, std::string_view tail) {
    for (size_t start = 0; start <= text.size();
         start += std::max<size_t>(1, characterAt(text, start))) {
        size_t at = start, i = 0;
        for (; i < tail.size() && at < text.size(); ++i) {
            if (tail[i] == '?')
                at += characterAt(text, at);
            else if (tail[i] == text[at])
                ++at;
            else
                break;
        }
        if (i == tail.size() && at == text.size())
            return true;
    }
    return false;
}

} // namespace

int MatchPattern(std::string_view text, std::string_view pattern) {
    const size_t star = pattern.find('*'); // no trail byte is a star
    if (star == pattern.npos)
        return text == pattern ? 0 : 1;
    if (!text.starts_with(pattern.substr(0, star)))
        return 1;
    const size_t next = pattern.find_first_not_of('*', star);
    if (next == pattern.npos)
        return 0;
    text.remove_prefix(star);
    pattern.remove_prefix(next);
    if (pattern.find('*') == pattern.npos)
        return endMatches(text, pattern) ? 0 : 1;
    for (size_t at = 0; at < text.size(); at += characterAt(text, at))
        if (MatchPattern(text.substr(at), pattern) == 0)
            return 0;
    return 1;
}

} // namespace tts
