#include "speech/compilers/grammar.h"

#include "speech/compilers/tables.h"

#include <algorithm>

namespace speech {
namespace {

constexpr int kNameFields = 7;
constexpr int kFormField = 4;

int classNumber(const std::vector<DependencyClass>& classes, const std::string& name,
                const TableRow& row) {
    if (name == "-")
        return 0;
    const auto found = std::ranges::find(classes, name, &DependencyClass::name);
    if (found == classes.end())
        row.refuse("no dependency class " + name);
    return int(found - classes.begin());
}

int contextOf(const FreeLexicon& lexicon, const std::string& name, const TableRow& row) {
    const int context = lexicon.context(name);
    if (context < 0)
        row.refuse("the free dictionary has no word class " + name);
    return context;
}

} // namespace

std::string fullPosName(std::string_view name) {
    std::string full(name);
    for (auto colons = std::ranges::count(name, ':'); colons < kNameFields - 1; ++colons)
        full += ':';
    return full;
}

Grammar::Grammar(const std::string& folder, const FreeLexicon& lexicon) {
    readClasses(folder + "/dependency-classes.txt", lexicon);
    readParts(folder + "/parts-of-speech.txt", lexicon);
}

void Grammar::readClasses(const std::string& path, const FreeLexicon& lexicon) {
    receiving_.push_back({"", 0});
    modifying_.push_back({"", 0});
    for (const TableRow& row : readTable(path, 3)) {
        const std::string& side = row.fields[0];
        if (side != "受け" && side != "係り")
            row.refuse("受け or 係り expected");
        (side == "受け" ? receiving_ : modifying_)
            .push_back({row.fields[1], contextOf(lexicon, row.fields[2], row)});
    }
}

void Grammar::readParts(const std::string& path, const FreeLexicon& lexicon) {
    for (const TableRow& row : readTable(path, 6)) {
        PartOfSpeech part;
        part.name = fullPosName(row.fields[0]);
        if (std::ranges::count(part.name, ':') != kNameFields - 1)
            row.refuse("too many fields in the name");
        const int code = int(parts_.size());
        if (!codes_.emplace(part.name, code).second)
            row.refuse("the name stands twice");
        part.receiving = classNumber(receiving_, row.fields[1], row);
        part.modifying = classNumber(modifying_, row.fields[2], row);

        const std::string& ending = row.fields[3];
        const size_t sign = std::string("-+?=").find(ending[0]);
        if (sign == std::string::npos)
            row.refuse("ending: -, +group, ?group or =group expected");
        part.ending = PartOfSpeech::Ending(sign);
        part.group = ending.substr(1);
        part.special = part.name.starts_with("特別品詞:");
        part.suffix = part.name.starts_with("接尾辞:");
        const std::string form = split(part.name, ':')[kFormField];
        part.takesSuffix =
            part.name.starts_with("名詞:") || (!part.name.starts_with("助詞:") &&
                                               !part.name.starts_with("助動詞:合成形動助動語幹:") &&
                                               (form.empty() || form == "連用"));
        part.mark = part.name.starts_with("文記号:") || part.name.starts_with("記号:右括弧:");

        const std::vector<std::string> sides = split(row.fields[5], '>');
        const std::vector<std::string> sources = split(sides[0], '|');
        part.before = contextOf(lexicon, sources[0], row);
        for (size_t i = 1; i < sides.size(); ++i)
            part.behind.push_back(contextOf(lexicon, sides[i], row));
        if (part.behind.empty())
            part.behind.push_back(part.before);

        if (row.fields[4] != "-") {
            std::vector<int> contexts;
            for (const std::string& source : sources) {
                if (!source.ends_with('%')) {
                    contexts.push_back(contextOf(lexicon, source, row));
                    continue;
                }
                for (const int like : lexicon.contextsLike(source.substr(0, source.size() - 1)))
                    contexts.push_back(like);
            }
            for (const int context : contexts)
                for (const std::string& word : split(row.fields[4], ','))
                    sources_.emplace(std::pair(context, word), code); // the first row wins
        }
        parts_.push_back(std::move(part));
    }
}

int Grammar::code(std::string_view name) const {
    const auto found = codes_.find(fullPosName(name));
    return found == codes_.end() ? -1 : found->second;
}

int Grammar::codeOf(const FreeWord& word) const {
    for (const std::string& form : {word.fields[FreeWord::kBasicForm], std::string("*")})
        if (const auto found = sources_.find({word.context, form}); found != sources_.end())
            return found->second;
    return -1;
}

} // namespace speech
