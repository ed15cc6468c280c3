#pragma once
// A library to try things on.

#include "platform/text/unicode.h"
#include "player/library/datactrl.h"
#include "player/motions/motion_table.h"

#include <gmock/gmock.h>

using namespace KOVAMEDIA2;
using testing::ElementsAre;

inline WSTRING wide(const std::string& text) {
    return platform::toWide(text);
}

class Items : public testing::Test {
protected:
    Items() {
        LoadAllMotionTables();
        db->BuildLibrary(nullptr, MEDIALISTER1::HelperRun::None);
    }

    int top(SpecialFolder slot) { return db->GetSpecialFolder(slot); }
    int category(int index) { return db->GetChild(top(SpecialFolder::Feeds), index); }

    template <class Kind>
    int add(int parent, const WSTRING& title, Kind item = {}) {
        item.SetTitle(title);
        const DATACTRL2::ChangeBatch batch(*db, kChangeItemsAdded);
        return db->AddItem(parent, item);
    }
    int addFile(int parent, const WSTRING& path) {
        FILE_MEDIA file;
        file.SetPath(path);
        return add(parent, path.GetFileName().RemoveExtension(), file);
    }
    int addStation(int parent, const WSTRING& title, const WSTRING& address) {
        RADIO_FOLDER station;
        station.SetInfo(address, u"Author", u"", u"Abstract");
        return add(parent, title, station);
    }

    void announce(DataChange kind) { const DATACTRL2::ChangeBatch batch(*db, kind); }

    STRINGLIST titlesIn(int folder) {
        STRINGLIST titles;
        for (const int child : db->GetChildren(folder))
            titles.push_back(db->GetItemTitle(child));
        return titles;
    }
    template <class Kind>
    const Kind& childOf(int folder, int index) {
        return dynamic_cast<const Kind&>(*db->peekItemMedia(db->GetChild(folder, index)));
    }

    DATACTRL2::DataCtrlHandle db;
};
