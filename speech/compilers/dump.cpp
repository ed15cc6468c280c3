#include "speech/compilers/dictionarywriter.h"
#include "speech/compilers/tables.h"

namespace speech {

std::string dumpDictionary(const std::string& path) {
    throw TableError(path + ": unknown kind of file");
}

} // namespace speech
