#pragma once

#include "base/filereader.h"
#include "base/filewriter.h"
#include "player/datafile/datafile.h"
#include "player/motions/motion_table.h"

#include <sstream>

/// One start of the program, without its windows.
struct ProgramRun {
    ProgramRun() {
        LoadAllMotionTables();
        db->BuildLibrary(nullptr, MEDIALISTER1::HelperRun::None);
        file.LoadOrFirstStart();
    }

    int folder(SpecialFolder slot) { return db->GetSpecialFolder(slot); }

    /// An item and all below it, without a word about ids.
    std::string item(int id) {
        if (!db->IsValidItem(id))
            return "nothing";
        std::ostringstream out;
        out << db->GetItemTitle(id) << '#'
            << digest([&](FILEWRITER& writer) { WriteMediaRecord(writer, *db->peekItemMedia(id)); })
            << '(';
        for (const int child : db->GetChildren(id))
            out << item(child) << ' ';
        return out.str() + ')';
    }

    /// All that the owner has.
    std::string everything() {
        std::ostringstream out;
        for (int slot = 0; slot < kSpecialFolderCount; ++slot)
            out << item(folder(SpecialFolder(slot))) << '\n';
        for (int card = 0, id; db->GetCardItem(card, &id); ++card)
            out << "card " << item(id) << '\n';
        for (const int entry : db->timedEntries().Select(0, UINT64_MAX, Lead::Ignore)) {
            int id = -1;
            TimedEvent e;
            db->timedEntries().GetEntry(entry, &id, &e);
            out << "entry " << entry << e.name << e.flags << e.starttime << e.leading << e.endtime
                << e.iconid << e.daysofweek << item(id) << '\n';
        }
        out << "keywords "
            << digest([&](FILEWRITER& writer) { db->GetKeywordTable().Write(writer); }) << '\n';
        out << "settings "
            << digest([&](FILEWRITER& writer) { db->GetPlayerSettings().Write(writer); }) << '\n';
        out << "sound " << digest([&](FILEWRITER& writer) { stream->Save(writer); }) << '\n';
        return out.str();
    }

    static size_t digest(const std::function<void(FILEWRITER&)>& write) {
        FILEWRITER writer;
        writer.OpenMemory();
        write(writer);
        return std::hash<std::string_view>()(
            {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()});
    }

    StreamHandle stream;
    DATACTRL2::DataCtrlHandle db;
    DataFile file{stream, db};
};
