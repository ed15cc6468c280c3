#include "base/filepath.h"

#include <algorithm>

namespace {

constexpr std::u16string_view kSeparators = u"\\/";
constexpr const char16_t* kParent = u"..";

bool isLetter(char16_t c) {
    return (c >= u'a' && c <= u'z') || (c >= u'A' && c <= u'Z');
}

} // namespace

void FILEPATH::SetPath(const char16_t* path) {
    *this = {};
    std::u16string_view rest = path;
    // "D:Ream.mp3" is a name.
    if (rest.size() >= 3 && isLetter(rest[0]) && rest[1] == u':' &&
        kSeparators.find(rest[2]) != kSeparators.npos) {
        drive_ = rest[0];
        rest.remove_prefix(2);
    } else if (rest.starts_with(u'/')) {
        drive_ = u'/';
    }
    for (size_t end; (end = rest.find_first_of(kSeparators)) != rest.npos;
         rest.remove_prefix(end + 1)) {
        if (end > 0)
            folders_.push_back(rest.substr(0, end));
    }
    name_ = rest;
}

WSTRING FILEPATH::GetFolderText() const {
    const bool isNative = drive_ == u'/';
    std::u16string text;
    if (isNative)
        text = u"/";
    else if (drive_)
        text = {drive_, u':', u'\\'};
    for (const WSTRING& folder : folders_)
        text.append(folder.view()) += isNative ? u'/' : u'\\';
    return text;
}

FILEPATH FILEPATH::MakeRelative(const FILEPATH& base) const {
    const bool isBareName = !drive_ && folders_.empty();
    if (drive_ != base.drive_ || isBareName)
        return *this;
    const auto [own, other] =
        std::mismatch(folders_.begin(), folders_.end(), base.folders_.begin(), base.folders_.end());
    FILEPATH result;
    result.folders_.assign(size_t(base.folders_.end() - other), kParent);
    result.folders_.insert(result.folders_.end(), own, folders_.end());
    result.name_ = name_;
    return result;
}

FILEPATH FILEPATH::Combine(const FILEPATH& relative) const {
    if (relative.drive_)
        return relative;
    FILEPATH result;
    result.drive_ = drive_;
    for (const STRINGLIST* part : {&folders_, &relative.folders_}) {
        for (const WSTRING& folder : *part) {
            const bool leadsBack =
                folder == kParent && !result.folders_.empty() && result.folders_.back() != kParent;
            if (leadsBack)
                result.folders_.pop_back();
            else
                result.folders_.push_back(folder);
        }
    }
    result.name_ = relative.name_;
    return result;
}
