// accentrules arule|frule SOURCE FILE: compiles accent rules.

#include "speech/tts/compilers/rulefile.h"

#include <cstring>
#include <fstream>
#include <iostream>

int main(int argc, char** argv) {
    using namespace accentrules;
    if (argc != 4 || (std::strcmp(argv[1], "arule") && std::strcmp(argv[1], "frule"))) {
        std::cerr << "accentrules arule|frule SOURCE FILE\n";
        return 2;
    }
    try {
        std::ifstream source(argv[2]);
        if (!source)
            throw SourceError("cannot be read");
        const auto bytes = compileRules(readRuleSource(source),
                                        argv[1][0] == 'a' ? Kind::WordRules : Kind::PhraseRules);
        std::ofstream file(argv[3], std::ios::binary);
        if (!(file << bytes).flush())
            throw SourceError(std::string("cannot write ") + argv[3]);
    } catch (const SourceError& error) {
        std::cerr << argv[2] << ": " << error.what() << "\n";
        return 1;
    }
    return 0;
}
