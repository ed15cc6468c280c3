// accentmake: makes the engine's own dictionary files from the texts in resources/speech/accent.

#include "speech/tts/compilers/rulefile.h"
#include "speech/tts/compilers/smallfiles.h"

#include <fstream>
#include <iostream>

namespace {

using namespace accentrules;

std::string wordRules(std::istream& in) {
    return compileRules(readRuleSource(in), Kind::WordRules);
}
std::string phraseRules(std::istream& in) {
    return compileRules(readRuleSource(in), Kind::PhraseRules);
}

constexpr struct {
    const char* name;
    std::string (*compile)(std::istream&);
} kFiles[] = {{"arule", wordRules},
              {"frule", phraseRules},
              {"natural", compilePhrases},
              {"prefix", compileAffixes},
              {"suffix", compileAffixes}};

} // namespace

int main(int argc, char** argv) {
    if (argc != 3) {
        std::cerr << "accentmake SOURCE_FOLDER DICTIONARY_FOLDER\n";
        return 2;
    }
    for (const auto& file : kFiles) {
        const std::string source = argv[1] + std::string("/") + file.name + ".txt";
        const std::string target = argv[2] + std::string("/") + file.name + ".dic";
        try {
            std::ifstream in(source);
            if (!in)
                throw SourceError("cannot be read");
            std::ofstream out(target, std::ios::binary);
            if (!(out << file.compile(in)).flush())
                throw SourceError("cannot write " + target);
        } catch (const std::exception& error) {
            std::cerr << source << ": " << error.what() << "\n";
            return 1;
        }
    }
    return 0;
}
