#include "speech/dict/codepage.h"

#include "speech/dict/sjis.h"

#include <iconv.h>

#include <memory>
#include <vector>

namespace speech {
namespace {

constexpr uint16_t kMissing = 0x81AC; // 〓

/// Both directions for the characters of the basic plane, made once from the C library's table.
struct Tables {
    std::vector<char16_t> toUnicode = std::vector<char16_t>(0x10000);
    std::vector<uint16_t> fromUnicode = std::vector<uint16_t>(0x10000);

    Tables() {
        const iconv_t converter = iconv_open("UTF-16LE", "CP932");
        if (converter == iconv_t(-1))
            return;
        for (unsigned code = 1; code < 0xFD00; ++code) {
            const bool twoBytes = code > 0xFF;
            if (twoBytes && !isLeadByte(code >> 8))
                continue;
            char bytes[2] = {char(twoBytes ? code >> 8 : code), char(code)};
            char16_t character = 0;
            char* in = bytes;
            char* out = reinterpret_cast<char*>(&character);
            size_t inLeft = twoBytes ? 2 : 1, outLeft = sizeof character;
            if (iconv(converter, &in, &inLeft, &out, &outLeft) == size_t(-1) || inLeft || outLeft) {
                iconv(converter, nullptr, nullptr, nullptr, nullptr);
                continue;
            }
            toUnicode[code] = character;
            if (!fromUnicode[character]) // the lowest code wins: 0xEEE0 before 0xFBFC
                fromUnicode[character] = uint16_t(code);
        }
        iconv_close(converter);

        // The analyser knows small roman numerals by these codes alone.
        for (char16_t i = 0; i < 10; ++i)
            fromUnicode[0x2170 + i] = uint16_t(0xFA40 + i);
        // Other systems write these characters with a code of their own.
        constexpr struct {
            char16_t character;
            uint16_t code;
        } kSynonyms[] = {{0x2212, 0x817C}, {0x301C, 0x8160}, {0x2014, 0x815C}, {0x2016, 0x8161},
                         {0x00A2, 0x8191}, {0x00A3, 0x8192}, {0x00AC, 0x81CA}, {0x00A5, 0x818F},
                         {0x203E, 0x8150}, {0x00A6, 0xEEFA}, {0x2011, 0x815D}};
        for (const auto& [character, code] : kSynonyms)
            if (!fromUnicode[character])
                fromUnicode[character] = code;
    }
};

const Tables& tables() {
    static const Tables tables;
    return tables;
}

/// Reads one character and steps over it; a broken sequence gives U+FFFD and steps one byte.
char32_t nextCharacter(std::string_view text, size_t& at) {
    const auto lead = static_cast<unsigned char>(text[at++]);
    if (lead < 0x80)
        return lead;
    const int more = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : lead >= 0xC2 ? 1 : 0;
    char32_t character = lead & (0x3F >> more);
    if (!more || lead > 0xF4 || at + more > text.size())
        return 0xFFFD;
    for (int i = 0; i < more; ++i) {
        const auto byte = static_cast<unsigned char>(text[at + i]);
        if ((byte & 0xC0) != 0x80)
            return 0xFFFD;
        character = character << 6 | (byte & 0x3F);
    }
    at += more;
    return character;
}

} // namespace

std::string toCodePage932(std::string_view utf8, int* lost) {
    const auto& table = tables().fromUnicode;
    std::string out;
    out.reserve(utf8.size());
    for (size_t at = 0; at < utf8.size();) {
        const char32_t character = nextCharacter(utf8, at);
        uint16_t code = character < 0x10000 ? table[character] : 0;
        if (!code && character) {
            code = kMissing;
            if (lost)
                ++*lost;
        }
        if (code > 0xFF)
            out += char(code >> 8);
        out += char(code);
    }
    return out;
}

std::string fromCodePage932(std::string_view text) {
    const auto& table = tables().toUnicode;
    std::string out;
    out.reserve(text.size() * 3 / 2);
    for (size_t at = 0; at < text.size(); ++at) {
        uint16_t code = static_cast<unsigned char>(text[at]);
        if (isLeadByte(text[at]) && at + 1 < text.size())
            code = uint16_t(code << 8 | static_cast<unsigned char>(text[++at]));
        const char16_t c = code && !table[code] ? 0xFFFD : table[code];
        if (c < 0x80) {
            out += char(c);
        } else if (c < 0x800) {
            out += char(0xC0 | c >> 6);
            out += char(0x80 | (c & 0x3F));
        } else {
            out += char(0xE0 | c >> 12);
            out += char(0x80 | (c >> 6 & 0x3F));
            out += char(0x80 | (c & 0x3F));
        }
    }
    return out;
}

} // namespace speech
