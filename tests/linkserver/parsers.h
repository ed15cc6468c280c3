#pragma once
// Every reader of bytes from outside the link server, as one function each that takes any bytes.

#include <span>

#include "platform/files/byte_writer.h"

struct Parser {
    const char* name; ///< also its folder in corpus/
    void (*read)(Bytes bytes);
};

std::span<const Parser> parsers();
