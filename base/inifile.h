#pragma once

#include "base/wstring.h"

// Values in "Quillon.ini" by section and key, both without case. Shared between the programs of a
// user, and saved at once.

WSTRING GetIniText(const char16_t* section, const char16_t* key, const char16_t* fallback = u"");
int GetIniInt(const char16_t* section, const char16_t* key, int fallback = 0);
/// False when the file cannot be written, or the text holds a line break.
bool SetIniText(const char16_t* section, const char16_t* key, const char16_t* text);
bool SetIniInt(const char16_t* section, const char16_t* key, int value);
