#include "speech/front/wordlist.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <cstdlib>
#include <sstream>

namespace speech {

namespace {

bool isLetter(char c) {
    return std::isalnum(static_cast<unsigned char>(c)) || (c & 0x80);
}

bool standsAlone(const std::string& text, size_t at, size_t length) {
    return (at == 0 || !isLetter(text[at - 1])) &&
           (at + length == text.size() || !isLetter(text[at + length]));
}

} // namespace

/// One word a line: language, part of speech, word and reading, with tabs between them.
std::optional<std::vector<WordList::Word>> WordList::load() const {
    std::vector<Word> words;
    if (!platform::isFile(path_))
        return words;
    const auto content = platform::readFile(path_);
    if (!content)
        return std::nullopt;
    std::istringstream in(*content);
    for (std::string line; std::getline(in, line);) {
        std::istringstream fields(line);
        std::string language, part;
        Word word;
        if (!std::getline(fields, language, '\t') || !std::getline(fields, part, '\t') ||
            !std::getline(fields, word.text, '\t') || !std::getline(fields, word.reading) ||
            word.text.empty())
            continue;
        word.language = std::atoi(language.c_str()) == int(Language::English) ? Language::English
                                                                              : Language::Japanese;
        word.part = std::clamp(std::atoi(part.c_str()), 0, 4);
        words.push_back(std::move(word));
    }
    return words;
}

std::vector<WordList::Word> WordList::of(Language language) const {
    std::vector<Word> words = load().value_or(std::vector<Word>());
    std::erase_if(words, [&](const Word& word) { return word.language != language; });
    return words;
}

bool WordList::add(const Word& word) const {
    auto words = load();
    if (!words)
        return false;
    words->push_back(word);
    return save(*words);
}

bool WordList::remove(Language language, int index) const {
    auto words = load();
    if (!words)
        return false;
    const auto found = std::find_if(words->begin(), words->end(), [&](const Word& word) {
        return word.language == language && index-- == 0;
    });
    if (found == words->end())
        return false;
    words->erase(found);
    return save(*words);
}

bool WordList::save(const std::vector<Word>& words) const {
    std::string text;
    for (const Word& word : words)
        text += std::to_string(int(word.language)) + '\t' + std::to_string(word.part) + '\t' +
                word.text + '\t' + word.reading + '\n';
    return platform::createFolders(platform::parentFolder(path_)) &&
           platform::saveFile(path_, text);
}

std::string WordList::replaceIn(std::string text, Language language) const {
    const std::vector<Word> words = of(language);
    size_t at = 0;
    while (at < text.size()) {
        // The longest word that begins here; what it became is not looked at again.
        const Word* best = nullptr;
        for (const Word& word : words) {
            const std::string_view here = std::string_view(text).substr(at, word.text.size());
            if ((!best || word.text.size() > best->text.size()) &&
                platform::equalsNoCase(here, word.text) &&
                (language == Language::Japanese || standsAlone(text, at, word.text.size())))
                best = &word;
        }
        if (best) {
            text.replace(at, best->text.size(), best->reading);
            at += best->reading.size();
        } else {
            ++at;
        }
    }
    return text;
}

} // namespace speech
