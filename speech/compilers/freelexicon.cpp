#include "speech/compilers/freelexicon.h"

#include "speech/compilers/tables.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <iterator>

namespace speech {
namespace {

constexpr size_t kHeaderBytes = 72; // ten numbers and the name of the character set
constexpr size_t kNodeBytes = 8;    // base, check
constexpr size_t kTokenBytes = 16;  // left, right, class: u16; cost: i16; feature text: u32; u32

template <class Number>
Number number(std::string_view bytes, size_t at) {
    Number value;
    if (at + sizeof value > bytes.size())
        throw TableError("sys.dic: damaged");
    std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

std::string readWhole(const std::string& path) {
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    std::string content(in ? size_t(in.tellg()) : 0, 0);
    if (!in.seekg(0).read(content.data(), std::streamsize(content.size())))
        throw TableError(path + ": cannot be read");
    return content;
}

std::string fullName(std::string_view name) {
    std::string full(name);
    for (auto commas = std::count(name.begin(), name.end(), ','); commas < 6; ++commas)
        full += ",*";
    return full;
}

} // namespace

FreeLexicon::FreeLexicon(const std::string& folder) {
    // Left and right classes are the same in this dictionary.
    std::ifstream names(folder + "/left-id.def");
    for (std::string line; std::getline(names, line);) {
        const std::string name = line.substr(line.find(' ') + 1);
        numbers_.emplace(name, int(contexts_.size()));
        contexts_.push_back(name);
    }

    const std::string matrix = readWhole(folder + "/matrix.bin");
    const size_t count = contexts_.size();
    if (count == 0 || matrix.size() != 4 + 2 * count * count ||
        number<uint16_t>(matrix, 0) != count)
        throw TableError(folder + "/matrix.bin: not the expected format");
    costs_.resize(count * count);
    std::memcpy(costs_.data(), matrix.data() + 4, 2 * costs_.size());

    const std::string path = folder + "/sys.dic";
    lexicon_ = readWhole(path);
    const std::string_view all = lexicon_;
    if (all.size() < kHeaderBytes || !all.substr(40).starts_with("UTF-8"))
        throw TableError(path + ": not the expected format");
    const size_t nodes = number<uint32_t>(all, 24), tokens = number<uint32_t>(all, 28),
                 features = number<uint32_t>(all, 32);
    if (kHeaderBytes + nodes + tokens + features != all.size() || features == 0 || all.back())
        throw TableError(path + ": not the expected format");
    nodes_ = all.substr(kHeaderBytes, nodes);
    tokens_ = all.substr(kHeaderBytes + nodes, tokens);
    features_ = all.substr(kHeaderBytes + nodes + tokens);
}

int FreeLexicon::context(std::string_view name) const {
    if (contexts_.empty())
        return 0;
    const auto found = numbers_.find(fullName(name));
    return found == numbers_.end() ? -1 : found->second;
}

std::vector<int> FreeLexicon::contextsLike(std::string_view start) const {
    std::vector<int> found;
    for (size_t i = 0; i < contexts_.size(); ++i)
        if (contexts_[i].starts_with(start))
            found.push_back(int(i));
    return found;
}

void FreeLexicon::forEachWord(const std::function<void(const FreeWord&)>& visit) const {
    const size_t nodeCount = nodes_.size() / kNodeBytes;
    if (nodeCount == 0)
        return;
    const auto base = [&](size_t node) { return number<int32_t>(nodes_, node * kNodeBytes); };
    const auto check = [&](size_t node) { return number<uint32_t>(nodes_, node * kNodeBytes + 4); };

    struct Step {
        int32_t base;
        std::string surface;
    };
    std::vector<Step> steps{{base(0), ""}};
    while (!steps.empty()) {
        const Step step = std::move(steps.back());
        steps.pop_back();
        const auto from = size_t(step.base);
        if (from < nodeCount && check(from) == uint32_t(step.base) && base(from) < 0) {
            const uint32_t value = uint32_t(-base(from) - 1); // first token and their number
            for (size_t token = value >> 8; token < (value >> 8) + (value & 0xFF); ++token) {
                const std::string_view bytes = tokens_.substr(token * kTokenBytes, kTokenBytes);
                const std::string_view feature = features_.substr(
                    std::min<size_t>(number<uint32_t>(bytes, 8), features_.size()));
                visit({step.surface, number<uint16_t>(bytes, 0), number<int16_t>(bytes, 6),
                       split(feature.substr(0, feature.find('\0')), ',')});
            }
        }
        for (size_t c = 0; c < 0x100; ++c) {
            const size_t next = from + c + 1;
            if (next < nodeCount && check(next) == uint32_t(step.base) && base(next) > 0)
                steps.push_back({base(next), step.surface + char(c)});
        }
    }
}

} // namespace speech
