// Shows what the voices are given: a line of symbols for each line of UTF-8 text.

#include "speech/front/nativevoices.h"

#include <iostream>

int main() {
    speech::NativeVoices voices;
    if (const int result = voices.start({})) {
        std::cerr << "showsymbols: no engine, result " << result << '\n';
        return 1;
    }
    for (std::string line; std::getline(std::cin, line);) {
        std::string symbols = speech::symbolsOf(line);
        std::erase_if(symbols, [](char c) { return c == '\r' || c == '\n'; });
        std::cout << symbols << '\n';
    }
}
