// Does for the user's data folder what an owner does at the first start: it gets all that such a
// start loads, the robot's address and its login. An album can be chosen in the library. A folder
// that has a data file is left alone.

#include "base/folders.h"
#include "base/program.h"
#include "base/record.h"
#include "player/datafile/datafile.h"
#include "player/media/tree_state.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"

#include <cstdio>

namespace {

/// Writes what the media view would at closing.
bool chooseAlbum(const WSTRING& album) {
    constexpr int kTextLibrary = 159001, kTextAlbums = 159003;
    constexpr uint32_t kViewVersion = 1, kPanelVersion = 1;
    constexpr int32_t kDividerPosition = 205;
    const TreeState tree =
        TreeState::leadingTo({GetMessageText(kTextLibrary), GetMessageText(kTextAlbums), album});
    return SaveStateFile([&](FILEWRITER& writer) {
        return writeFields(writer, kViewVersion, kPanelVersion, kDividerPosition, tree);
    });
}

} // namespace

int main(int argc, char** argv) {
    KOVA_CONNECT_INFO::Address address;
    if ((argc != 4 && argc != 5) ||
        sscanf(argv[1], "%u.%u.%u.%u", &address[0], &address[1], &address[2], &address[3]) != 4) {
        fputs("usage: preparehome ADDRESS USER PASSWORD [ALBUM]\n", stderr);
        return 2;
    }
    if (FileExists(PathPlayerDataFile()))
        return 0;

    StreamHandle stream;
    DATACTRL2::DataCtrlHandle database;
    LoadAllMotionTables();
    database->BuildLibrary(nullptr);
    DataFile file(stream, database);
    file.LoadOrFirstStart();

    PLAYER_SETTINGS settings = database->GetPlayerSettings();
    settings.connection.SetAll(true, -1, address);
    settings.webLoginOn = true;
    settings.webUser.SetAnsiText(argv[2]);
    settings.webPassword.SetAnsiText(argv[3]);
    database->SetPlayerSettings(settings);
    if ((argc == 4 || chooseAlbum(WSTRING::ConstructFromAnsi(argv[4]))) && file.SaveDataFile())
        return 0;
    fputs("preparehome: the data file could not be written\n", stderr);
    return 1;
}
