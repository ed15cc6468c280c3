// The library with 300,000 items, the most that the music import gives.
#include "base/filereader.h"
#include "base/filewriter.h"
#include "bench/ratio.h"
#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/text/unicode.h"
#include "player/library/datactrl.h"
#include "player/motions/motion_table.h"
#include "tests/support/own_folders.h"

#include <libxml/parser.h>

#include <fstream>
#include <malloc.h>
#include <map>
#include <random>

using DATACTRL2::XS_DATACTRL;
using namespace KOVAMEDIA2;

namespace {

constexpr int kFilesInFolder = 300;
volatile size_t sink;

std::string titleOf(int file) {
    return "Track number " + std::to_string(file);
}
std::string pathOf(int file) {
    return "/home/owner/Music/Artist " + std::to_string(file / kFilesInFolder) + "/" +
           titleOf(file) + ".mp3";
}

std::string exportPath() {
    return platform::dataFolder() + "work/mediaplayer/mediaplayer.xml";
}
WSTRING savePath() {
    return platform::toWide(platform::dataFolder() + "library.dat");
}

void writeExport(int files) {
    platform::createFolders(platform::parentFolder(exportPath()));
    std::ofstream out(exportPath());
    out << "<MediaPlayer>";
    int file = 0;
    for (const char* group : {"Album", "Artist"}) {
        out << '<' << group << '>';
        for (int list = 0; list < files / kFilesInFolder / 2; ++list) {
            out << "<MediaList MediaListName='Name " << list << "'>";
            for (int i = 0; i < kFilesInFolder; ++i, ++file)
                out << "<Media FileName='" << titleOf(file) << "' FilePath='" << pathOf(file)
                    << "'/>\n";
            out << "</MediaList>";
        }
        out << "</" << group << '>';
    }
    out << "</MediaPlayer>";
}

double statusBytes(const std::string& field) {
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != field) {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes * 1024;
}

template <class Fill>
void reportMemory(const char* what, int files, Fill fill) {
    malloc_trim(0);
    std::ofstream("/proc/self/clear_refs") << 5; // the peak begins anew
    const double before = statusBytes("VmRSS:");
    XS_DATACTRL db;
    fill(db);
    const double texts = 2.0 * (titleOf(files / 2) + pathOf(files / 2)).size();
    bench::report("%-56s %8.0f bytes an item beside its texts\n", what,
                  (statusBytes("VmHWM:") - before) / files - texts);
}

/// As at a start. Pages that an earlier step has freed would make the next several times as fast.
template <class Work>
double inFreshMemory(Work work) {
    malloc_trim(0);
    return bench::seconds(work);
}

/// Folders of files, in a database and in a plain tree.
class Collection {
public:
    explicit Collection(int files) {
        for (int file = 0; file < files; ++file)
            texts_.emplace_back(platform::toWide(titleOf(file)), platform::toWide(pathOf(file)));
        db_.CreateSpecialFolders();
        top_ = db_.GetSpecialFolder(SpecialFolder::MyLibrary);
    }

    /// Seconds for each step of a life.
    std::map<std::string, double> live() {
        std::map<std::string, double> took;
        PlainNode tree;
        took["plain tree"] = inFreshMemory([&] { grow(tree); });
        took["adding"] = inFreshMemory([&] { add(1); });
        took["saving"] = bench::seconds([&] { save(); });
        db_.DeleteChildren(top_);
        took["loading"] = inFreshMemory([&] { load(db_); });
        took["walking"] = bench::seconds([&] { walk(); });
        for (const int folder : db_.GetChildren(top_)) {
            for (int child = kFilesInFolder - 1; child > 0; child -= 2)
                db_.RemoveItem(db_.GetChild(folder, child));
        }
        took["adding into holes"] = bench::seconds([&] { add(2); });
        took["clearing"] = bench::seconds([&] { db_.DeleteChildren(top_); });

        const std::string bytes = *platform::readFile(platform::toUtf8(savePath().view()));
        took["plain writing"] = bench::seconds(
            [&] { platform::saveFile(platform::dataFolder() + "plain.dat", bytes); });
        return took;
    }

    static void load(XS_DATACTRL& db) {
        FILEREADER reader;
        if (!reader.OpenFile(savePath()) || !db.Load(reader))
            std::abort();
    }

private:
    struct PlainNode {
        std::u16string title, path;
        std::vector<std::unique_ptr<PlainNode>> children;
    };

    void grow(PlainNode& tree) const {
        for (size_t i = 0; i < texts_.size(); ++i) {
            if (i % kFilesInFolder == 0)
                tree.children.push_back(std::make_unique<PlainNode>());
            tree.children.back()->children.push_back(
                std::make_unique<PlainNode>(texts_[i].first, texts_[i].second));
        }
    }
    void add(size_t step) {
        int folder = -1;
        for (size_t i = 0; i < texts_.size(); i += step) {
            if (i % kFilesInFolder == 0)
                folder = db_.AddItem(top_, FILE_FOLDER());
            FILE_MEDIA file;
            file.SetTitle(texts_[i].first.c_str());
            file.SetPath(texts_[i].second.c_str());
            db_.AddItem(folder, file);
        }
    }
    void save() const {
        FILEWRITER writer;
        if (!writer.OpenFile(savePath()) || !db_.Save(writer) || !writer.Close())
            std::abort();
    }
    void walk() {
        const int cursor = db_.NewPlayCursor(true);
        db_.SetPlayCursor(cursor, top_, top_, top_, top_);
        while (db_.GetCurrentPlayItem() != -1)
            db_.StepPlayCursor(cursor, Boundary::First, false, nullptr);
        db_.ReleasePlayCursor(cursor);
    }

    std::vector<std::pair<std::u16string, std::u16string>> texts_;
    XS_DATACTRL db_;
    int top_ = -1;
};

/// The fastest of some rounds, each in a new database.
std::map<std::string, double> bestLife(int files, int rounds) {
    std::map<std::string, double> best;
    for (int round = 0; round < rounds; ++round) {
        for (const auto& [step, took] : Collection(files).live())
            best[step] = round == 0 ? took : std::min(best[step], took);
    }
    return best;
}

void parseKeepingNothing() {
    xmlSAXHandler deaf{.initialized = XML_SAX2_MAGIC};
    xmlParserCtxt* parser = xmlCreatePushParserCtxt(&deaf, nullptr, nullptr, 0, nullptr);
    std::ifstream file(exportPath());
    for (char piece[1 << 16]; file.read(piece, sizeof piece).gcount() > 0;) {
        if (xmlParseChunk(parser, piece, int(file.gcount()), file.eof()) != 0)
            std::abort();
    }
    xmlFreeParserCtxt(parser);
}

void measureImport(int files, int rounds) {
    writeExport(files);
    const auto build = [](XS_DATACTRL& db) {
        db.BuildLibrary(nullptr, MEDIALISTER1::HelperRun::None);
    };
    GetFeedSortKeyText(0); // loads the language module, which is no part of the library
    reportMemory("peak of BuildLibrary", files, build);
    std::deque<XS_DATACTRL> built;
    bench::compare(
        "BuildLibrary / libxml2 keeping nothing", rounds, [&] { build(built.emplace_back()); },
        parseKeepingNothing);
}

void measureSavedFolders(int files, int rounds) {
    auto small = bestLife(files / 10, rounds), large = bestLife(files, rounds);
    const auto print = [](const std::string& what, double ours, double theirs) {
        bench::report("%-56s %8.3f times (%.3f ms against %.3f ms)\n", what.c_str(), ours / theirs,
                      ours * 1e3, theirs * 1e3);
    };
    for (const auto& [ours, theirs] : {std::pair<std::string, std::string>("adding", "plain tree"),
                                       {"loading", "plain tree"},
                                       {"saving", "plain writing"}})
        print(ours + " / " + theirs, large[ours], large[theirs]);
    for (const auto& [step, took] : large)
        print(step + " / a tenth of the items", took, small[step]);
    reportMemory("peak of loading", files, [](XS_DATACTRL& db) {
        db.CreateSpecialFolders();
        Collection::load(db);
    });
}

void measureDueCheck(int rounds) {
    platform::ManualClock clock;
    platform::setClock(&clock);
    XS_DATACTRL db;
    std::vector<TimedEvent> events;
    for (uint32_t i = 0; i < 10'000; ++i) {
        const uint64_t minute = 60 * platform::kFileTimeSecond;
        events.push_back({u"Entry", TimedEvent::kRecurring | (i & TimedEvent::kEveryDay),
                          clock.fileTime() - (i + 1) * 37 * minute, i % 60 * minute, 0, 0,
                          i % 127 + 1});
        db.AddTimedEntry(-1, events.back(), false);
    }
    bench::compare(
        "due check, 10,000 recurring / one plain pass", rounds,
        [&] {
            clock.advance(500);
            db.CheckDueEntries(nullptr);
        },
        [&] {
            const uint64_t now = clock.fileTime();
            sink = std::ranges::count_if(events, [=](const TimedEvent& event) {
                return event.starttime - event.leading > now;
            });
        });
    platform::setClock(nullptr);
}

void measureKeywords(int rounds) {
    LoadAllMotionTables();
    std::mt19937 random;
    const auto word = [&] {
        std::u16string letters(3 + random() % 6, u' ');
        std::ranges::generate(letters, [&] { return char16_t(u'a' + random() % 26); });
        return letters;
    };
    KEYWORD_TABLE keywords;
    while (keywords.GetCount() < 1000)
        keywords.AddKeyword(word(), kMotionTableTts, 0, true);
    std::u16string text;
    while (text.size() < 10'000)
        text += (random() % 5 ? word() : keywords.GetAt(random() % 1000)->keyword.GetText()) + u" ";

    bench::compare(
        "MatchKeywords / one plain search for each", rounds,
        [&] { sink = keywords.MatchKeywords(text.c_str()).size(); },
        [&] {
            for (int i = 0; const KEYWORD_ENTRY* entry = keywords.GetAt(i); ++i) {
                for (size_t at = 0; (at = text.find(entry->keyword.view(), at)) != text.npos; ++at)
                    sink = at;
            }
        });
}

} // namespace

int main(int argc, char** argv) {
    const std::string folder = moveToOwnFolders(argv);
    const bool brief = bench::isBrief(argc, argv);
    const int files = brief ? 6000 : 300'000, rounds = brief ? 1 : 5;
    measureImport(files, rounds);
    measureSavedFolders(files, rounds);
    measureDueCheck(rounds * 20);
    measureKeywords(rounds * 4);
    std::filesystem::remove_all(folder);
}
