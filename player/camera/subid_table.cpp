#include "player/camera/subid_table.h"

#include "base/filereader.h"
#include "base/filewriter.h"
#include "base/folders.h"
#include "base/random.h"
#include "platform/files/paths.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

#include <vector>

// The file: version (u32), count (u32), an id (u16) for each slot.
namespace {

constexpr uint32_t kVersion = 1;
constexpr int kIdCount = 65535;

std::vector<uint16_t> table;

} // namespace

bool SUBID_TABLE::LoadOrCreate() {
    if (Load())
        return true;
    Create();
    // Every taught card hangs on the old ids: they are not overwritten without a copy.
    return platform::keepDamagedFile(platform::nativePath(PathSubIdTable().view())) && Save();
}

bool SUBID_TABLE::Load() {
    FILEREADER file;
    uint32_t version = 0, count = 0;
    if (!file.OpenFile(PathSubIdTable()) || !file.Read(&version, sizeof version, 1) ||
        version != kVersion || !file.Read(&count, sizeof count, 1) ||
        count != uint32_t(GetSubIdCount()))
        return false;
    std::vector<uint16_t> ids(count);
    if (!file.Read(ids.data(), sizeof(uint16_t), ids.size()))
        return false;
    table = std::move(ids);
    return true;
}

void SUBID_TABLE::Create() {
    RandomDraw random;
    table.resize(size_t(GetSubIdCount()));
    for (uint16_t& id : table)
        id = uint16_t(random.below(kIdCount));
}

bool SUBID_TABLE::Save() {
    if (GetCount() != GetSubIdCount())
        return false;
    const uint32_t head[] = {kVersion, uint32_t(table.size())};
    FILEWRITER file;
    return CreateFolderTree(PathSystemFolder()) && file.OpenFile(PathSubIdTable()) &&
           file.Write(head, sizeof head, 1) &&
           file.Write(table.data(), sizeof(uint16_t), table.size()) && file.Close();
}

bool SUBID_TABLE::Get(int slot, uint32_t* out) {
    if (slot < 0 || slot >= GetCount())
        return false;
    if (out)
        *out = table[size_t(slot)];
    return true;
}

int SUBID_TABLE::GetCount() {
    return int(table.size());
}

bool SUBID_TABLE::IsOwn(int slot, int id) {
    uint32_t own = 0;
    return Get(slot, &own) && id == int(own);
}
