#pragma once

#include "base/array.h"

/// A path taken apart: "X:\", or "/" for one of this computer, then folders, then a name. Written
/// into lists that travel, so relative ones keep "\" between their elements.
class FILEPATH {
public:
    FILEPATH() = default;
    explicit FILEPATH(const char16_t* path) { SetPath(path); }

    void SetPath(const char16_t* path);
    void ParseRelative(const char16_t* path) { SetPath(path); }

    WSTRING GetText() const { return GetFolderText().Concat(name_); }
    WSTRING GetFolderText() const; ///< ends in a separator, unless it is empty

    /// This path as seen from the folder `base`; a copy when they lie on different drives.
    FILEPATH MakeRelative(const FILEPATH& base) const;
    /// Where `relative` leads from this path's folder.
    FILEPATH Combine(const FILEPATH& relative) const;

private:
    char16_t drive_ = 0; ///< letter, '/' for this computer, 0 for a relative path
    STRINGLIST folders_; ///< ".." leads up
    WSTRING name_;
};
