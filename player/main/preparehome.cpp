// Does for the user's data folder what an owner does at the first start: it gets all that such a
// start loads, the robot's address and its login. A folder that has a data file is left alone.

#include "base/folders.h"
#include "player/datafile/datafile.h"
#include "player/datafile/listimport.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"

#include <cstdio>

int main(int argc, char** argv) {
    KOVA_CONNECT_INFO::Address address;
    if ((argc != 4 && argc != 6) ||
        sscanf(argv[1], "%u.%u.%u.%u", &address[0], &address[1], &address[2], &address[3]) != 4) {
        fputs("usage: preparehome ADDRESS USER PASSWORD [FEED_LIST STATION_LIST]\n", stderr);
        return 2;
    }
    if (FileExists(PathPlayerDataFile()))
        return 0;

    StreamHandle stream;
    DATACTRL2::DATACTRL_HANDLE database;
    LoadAllMotionTables();
    database->BuildLibrary(nullptr);
    DataFile file(stream, database);
    if (argc == 6) { // before the shipped ones
        ImportFeedList(*database, WSTRING::ConstructFromAnsi(argv[4]));
        ImportStationList(*database, WSTRING::ConstructFromAnsi(argv[5]));
    }
    file.LoadOrFirstStart();

    PLAYER_SETTINGS settings = database->GetPlayerSettings();
    settings.connection.SetAll(true, -1, address);
    settings.webLoginOn = true;
    settings.webUser.SetAnsiText(argv[2]);
    settings.webPassword.SetAnsiText(argv[3]);
    database->SetPlayerSettings(settings);
    if (file.SaveDataFile())
        return 0;
    fputs("preparehome: the data file could not be written\n", stderr);
    return 1;
}
