#include "base/filewriter.h"

#include "platform/files/paths.h"

bool FILEWRITER::open(const char16_t* path, platform::Privacy privacy, WSTRING* error) {
    GiveUp();
    if (file_.open(platform::nativePath(std::u16string_view(path)), privacy))
        return true;
    if (error)
        *error = u"ファイルに書き込めません";
    return false;
}

bool FILEWRITER::OpenFile(const char16_t* path, WSTRING* error) {
    return open(path, platform::Privacy::Usual, error);
}

bool FILEWRITER::OpenPrivateFile(const char16_t* path, WSTRING* error) {
    return open(path, platform::Privacy::OwnerOnly, error);
}

bool FILEWRITER::OpenMemory() {
    GiveUp();
    isMemory_ = true;
    return true;
}

bool FILEWRITER::Write(const void* buffer, size_t itemSize, size_t count, WSTRING* error) {
    if (isMemory_) {
        memory_.Append(buffer, itemSize * count);
        return true;
    }
    if (file_.write(buffer, itemSize * count))
        return true;
    if (error)
        *error = u"ファイルに書き込めません";
    return false;
}

bool FILEWRITER::Close() {
    return isMemory_ || file_.commit();
}

void FILEWRITER::GiveUp() {
    file_.discard();
    memory_.Free();
    isMemory_ = false;
}
