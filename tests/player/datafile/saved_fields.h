#pragma once
// A data file as the reader in Python sees it.

#include "tests/support/programs.h"

#include <filesystem>
#include <map>
#include <sstream>

inline std::string dataFileScript() {
    return QUILLON_SOURCE_DIR "/tests/player/datafile/quillon_dat.py";
}

/// By names such as "settings.webUser"; empty when the file is not read to its last byte.
inline std::map<std::string, std::string> savedFields(const std::string& path) {
    std::map<std::string, std::string> fields;
    std::istringstream lines(runPython({dataFileScript(), path}).output);
    for (std::string line; std::getline(lines, line);) {
        const size_t equals = line.find(" = ");
        fields[line.substr(0, equals)] = line.substr(equals + 3);
    }
    return fields;
}
