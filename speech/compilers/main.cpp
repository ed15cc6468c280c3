// Makes the analyser's dictionary files from the tables and a free dictionary, or shows one as
// text.

#include "speech/compilers/counters.h"
#include "speech/compilers/dictionarywriter.h"
#include "speech/compilers/smallfiles.h"
#include "speech/compilers/tables.h"
#include "speech/compilers/variants.h"
#include "speech/compilers/wordlist.h"
#include "speech/dict/dictlib.h"
#include "speech/kjx/pronunciation.h"

#include <cstdio>
#include <cstring>

namespace {

/// The form that users' own dictionaries start from.
void writeEmptyUserDictionary(const std::string& folder) {
    UD_CONTEXT* ctx = UdCreateCtx(0);
    const bool saved =
        UdLoadWordAttrDic(ctx, (folder + "/pos.dic").c_str(), (folder + "/attr.dic").c_str()) &&
        UdSave(ctx, (folder + "/usr.dic").c_str(), kUdSaveBinary);
    UdFreeCtx(ctx, 1);
    if (!saved)
        throw speech::TableError(folder + "/usr.dic: cannot be written");
}

void make(const std::string& tables, const std::string& freeDictionary, const std::string& out) {
    using namespace speech;
    const FreeLexicon lexicon = freeDictionary == "-" ? FreeLexicon() : FreeLexicon(freeDictionary);
    const Grammar grammar(tables, lexicon);
    std::vector<Word> words = collectWords(tables, lexicon, grammar);
    addCounterAccents(tables + "/counters.txt", grammar, words);
    const Costs costs(grammar, lexicon, words);
    writeAttributes(grammar, out + "/attr.dic");
    writePartsOfSpeech(grammar, costs, out + "/pos.dic");
    writeConnections(grammar, costs, out + "/mtx.dic");
    writeRules(grammar, costs, out + "/rule.dic");
    writePhraseClasses(grammar, costs, out + "/pccls.dic");
    writeWords(words, costs, kjx::kanaToHat, out + "/morph.dic");
    writeSettings(tables + "/settings.txt", out + "/veltkjx.def");
    writeEmptyExpansions(out + "/expand.dic");
    writeConnectionRules(tables + "/connections.txt", grammar, out + "/connect.dic");
    writeEmptyUserDictionary(out);
}

} // namespace

int main(int argc, char** argv) {
    try {
        if (argc == 3 && !std::strcmp(argv[1], "--dump")) {
            std::fputs(speech::dumpDictionary(argv[2]).c_str(), stdout);
            return 0;
        }
        if (argc == 4) {
            make(argv[1], argv[2], argv[3]);
            return 0;
        }
        std::fputs("dictmake TABLES FREE_DICTIONARY|- OUT\ndictmake --dump FILE\n", stderr);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "dictmake: %s\n", error.what());
    }
    return 1;
}
