#include "speech/tts/compilers/smallfiles.h"

#include "speech/dict/codepage.h"
#include "speech/dict/masks.h"
#include "speech/tts/compilers/rulesource.h"
#include "speech/tts/kana.h"

#include <map>
#include <sstream>
#include <vector>

namespace accentrules {
namespace {

constexpr size_t kHeaderSize = 144, kLongestAffix = 10;

struct Phrase {
    std::string rest;  // behind the first character
    std::string bases; // emotion, strength and the three base values
    std::string rows[3];
};

void big(std::string& out, uint32_t value, int bytes) {
    while (bytes-- > 0)
        out += char(value >> 8 * bytes);
}

void little(std::string& out, uint32_t value) {
    for (int i = 0; i < 4; ++i)
        out += char(value >> 8 * i);
}

/// Text of a line without its comment.
bool nextLine(std::istream& in, std::string& line) {
    while (std::getline(in, line)) {
        line.resize(std::min(line.size(), line.find('#')));
        if (line.find_first_not_of(" \t\r") != line.npos)
            return true;
    }
    return false;
}

} // namespace

std::string compilePhrases(std::istream& source) {
    std::map<std::string, std::vector<Phrase>> phrases; // by first character
    Phrase* current = nullptr;
    int section = -1;
    for (std::string line; nextLine(source, line);) {
        std::istringstream fields(line);
        std::string first, text;
        fields >> first;
        if (first == "=") {
            fields >> text;
            text = tts::ToFullWidth(speech::toCodePage932(text));
            if (text.size() < 2)
                throw SourceError("a phrase without text: " + line);
            auto& group = phrases[text.substr(0, 2)];
            current = &group.emplace_back();
            current->rest = text.substr(2);
            for (int value = 0; fields >> value;)
                current->bases += char(value);
            current->bases.resize(8);
            section = -1;
        } else if (first.starts_with('['))
            section = first == "[LABEL]"    ? 0
                      : first == "[PITCH]"  ? 1
                      : first == "[VOLUME]" ? 2
                                            : -1;
        else if (current && section >= 0) {
            fields >> text;
            if (section == 0 && text.size() != 2)
                throw SourceError("a label has two characters: " + line);
            big(current->rows[section], uint32_t(std::stoul(first)), 4);
            if (section == 0)
                current->rows[section] += text;
            else
                big(current->rows[section], uint32_t(std::stoul(text)), 2);
        }
    }

    std::string keys, entries, pool;
    uint32_t number = 0;
    for (const auto& [character, group] : phrases) {
        little(keys, number);
        little(keys, uint32_t(group.size()));
        keys += character + std::string(2, '\0');
        number += uint32_t(group.size());
        for (const Phrase& phrase : group) {
            entries += phrase.bases;
            little(entries, uint32_t(pool.size()));
            pool += phrase.rest + '\0';
            little(entries, uint32_t(pool.size()));
            for (const std::string& rows : phrase.rows)
                pool += rows + "\xFF\xFF\xFF\xFF";
        }
    }
    keys.append(12, '\0'); // the end of the index
    std::string file(kHeaderSize - 12, '\0');
    little(file, kHeaderSize);
    little(file, uint32_t(kHeaderSize + keys.size()));
    little(file, uint32_t(kHeaderSize + keys.size() + entries.size()));
    return file + keys + entries + pool;
}

std::string compileAffixes(std::istream& source) {
    std::string file;
    for (std::string line; nextLine(source, line);) {
        std::string affix;
        std::istringstream(line) >> affix;
        if (affix.size() < 2 || affix.size() > kLongestAffix ||
            affix.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ") != affix.npos)
            throw SourceError("an affix has two to ten capitals: " + affix);
        file += affix + "\r\n";
    }
    speech::applyMask(file.data(), file.size(), speech::kAffixMask);
    return file;
}

} // namespace accentrules
