// link_fuzz PARSER [FILE...]: runs one parser over files or standard input. For a long search build
// it with afl-g++ and run  afl-fuzz -i tests/linkserver/corpus/PARSER -o out -- link_fuzz PARSER

#include <cstdio>
#include <cstring>
#include <fstream>
#include <iostream>
#include <iterator>

#include "tests/linkserver/parsers.h"

int main(int argc, char** argv) {
    const Parser* chosen = nullptr;
    for (const Parser& parser : parsers())
        if (argc > 1 && strcmp(parser.name, argv[1]) == 0)
            chosen = &parser;
    if (!chosen) {
        fprintf(stderr, "link_fuzz PARSER [FILE...], with PARSER one of");
        for (const Parser& parser : parsers())
            fprintf(stderr, " %s", parser.name);
        fputc('\n', stderr);
        return 2;
    }
    const auto run = [&](std::istream& in) {
        const std::vector<uint8_t> bytes{std::istreambuf_iterator<char>(in),
                                         std::istreambuf_iterator<char>()};
        chosen->read(bytes);
    };
    for (int i = 2; i < argc; ++i) {
        std::ifstream file(argv[i], std::ios::binary);
        run(file);
    }
    if (argc == 2)
        run(std::cin);
    return 0;
}
