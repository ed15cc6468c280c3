// Accent-attribute flags, which part of speech may carry them, and the short names of parts of
// speech. Each table is built in and can be replaced from a file.

#include "speech/dict/sjis.h"
#include "speech/dict/userdictionary.h"

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <sstream>

using namespace speech;

namespace {

constexpr size_t kMaxLineBytes = 1000;
constexpr size_t kMaxNameBytes = 63;
constexpr size_t kMaxPatternBytes = 255;
constexpr size_t kMaxUserPosVersionBytes = 62;
constexpr int kMaxRows = 100;
constexpr int kMaxFlagBytes = 32;

std::string_view trimFront(std::string_view text) {
    const size_t start = text.find_first_not_of(" \t");
    return start == std::string_view::npos ? "" : text.substr(start);
}

/// A file of sections with "key=value" lines. Names compare exactly, and so do keys.
class Settings {
public:
    struct Line {
        std::string key, value;
    };
    struct Section {
        std::string name;
        std::vector<Line> lines;

        const std::string* value(std::string_view key) const {
            const auto line = std::ranges::find(lines, key, &Line::key);
            return line == lines.end() ? nullptr : &line->value;
        }
    };

    static std::optional<Settings> read(const char* path) {
        std::ifstream in(path);
        if (!in)
            return std::nullopt;
        Settings settings;
        for (std::string text; std::getline(in, text);)
            settings.add(std::string_view(text).substr(0, kMaxLineBytes));
        return in.bad() ? std::nullopt : std::optional(std::move(settings));
    }

    const Section* section(std::string_view name) const {
        const auto found = std::ranges::find(sections_, name, &Section::name);
        return found == sections_.end() ? nullptr : &*found;
    }

private:
    void add(std::string_view line) {
        line = trimFront(line);
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (line.empty() || line[0] == ';')
            return;
        if (line[0] == '[') {
            sections_.push_back({std::string(line.substr(1, line.rfind(']') - 1)), {}});
            return;
        }
        const size_t equals = line.find('=');
        if (equals == std::string_view::npos || sections_.empty())
            return;
        const size_t keyEnd = line.substr(0, equals).find_last_not_of(" \t");
        if (keyEnd != std::string_view::npos)
            sections_.back().lines.push_back({std::string(line.substr(0, keyEnd + 1)),
                                              std::string(trimFront(line.substr(equals + 1)))});
    }

    std::vector<Section> sections_;
};

/// kUdOk with the definition, or the error that the section gives.
int readFlag(const Settings::Section& section, const FlagSet& set, FlagDefinition& flag) {
    const std::string* name = section.value("name");
    const std::string* byte = section.value("bytepos");
    const std::string* bit = section.value("bitpos");
    const auto patterns = std::ranges::find(section.lines, "patterns", &Settings::Line::key);
    if (!name || !byte || !bit || patterns == section.lines.end())
        return kUdFlagSection;

    flag = {*name, std::atoi(byte->c_str()), std::atoi(bit->c_str()), {}};
    const int count = std::atoi(patterns->value.c_str());
    for (auto line = patterns + 1; line != section.lines.end() && int(flag.patterns.size()) < count;
         ++line)
        if (line->key[0] >= '0' && line->key[0] <= '9')
            flag.patterns.push_back({std::atoi(line->key.c_str()), line->value});
    if (int(flag.patterns.size()) < count)
        return kUdFlagSection;

    const bool fits = flag.byte >= 1 && flag.byte <= set.bytes && flag.bit >= 0 && flag.bit < 8 &&
                      flag.item() >= kItemFirstFlag && name->size() <= kMaxNameBytes &&
                      std::ranges::all_of(flag.patterns, [](const FlagPattern& pattern) {
                          return pattern.text.size() <= kMaxPatternBytes;
                      });
    return fits ? kUdOk : kUdFlagInvalid;
}

int readFlags(const Settings& settings, FlagSet& set) {
    const Settings::Section* system = settings.section("system");
    const auto value = [&](const char* key) { return system ? system->value(key) : nullptr; };
    const std::string* version = value("ver");
    if (!version || version->size() > kMaxNameBytes)
        return kUdFlagVersion;
    const std::string* bytes = value("flagbytes");
    if (!bytes)
        return kUdFlagBytes;
    const std::string* count = value("flags");
    if (!count)
        return kUdFlagCount;
    set = {*version, std::atoi(bytes->c_str()), {}};
    const int flags = std::atoi(count->c_str());
    if (flags < 1 || set.bytes < 1 || set.bytes > kMaxFlagBytes)
        return kUdFlagBytes;
    for (int i = 1; i <= flags; ++i) {
        const Settings::Section* section = settings.section(std::to_string(i));
        if (!section)
            return kUdFlagSection;
        FlagDefinition flag;
        if (const int error = readFlag(*section, set, flag))
            return error;
        set.flags.push_back(std::move(flag));
    }
    return kUdOk;
}

int readUseFlags(const Settings& settings, std::vector<UseFlag>& rows) {
    const Settings::Section* section = settings.section("USEFLAG");
    const std::string* count = section ? section->value("pos_count") : nullptr;
    if (!count)
        return kUdUseFlagKey;
    for (int i = 1; i <= std::min(std::atoi(count->c_str()), kMaxRows); ++i) {
        const std::string* name = section->value("pos" + std::to_string(i));
        const std::string* flags = section->value("flag" + std::to_string(i));
        if (!name || !flags)
            return kUdUseFlagKey;
        rows.push_back({*name, *flags});
    }
    return kUdOk;
}

/// Line breaks, tabs and full-width blanks as blanks.
std::string plainBlanks(std::string_view text) {
    std::string plain;
    const std::string terminated(text);
    for (const char* p = terminated.c_str(); *p;) {
        const size_t size = charLength(p);
        if (charCode(p) == 0x8140)
            plain += "  ";
        else
            plain.append(*p == '\t' || *p == '\r' || *p == '\n' ? " " : std::string(p, size));
        p += size;
    }
    return plain;
}

std::string versionLine(const std::string& text) {
    for (size_t at = 0; (at = text.find("version", at)) != std::string::npos; ++at) {
        if (at > 0 && text[at - 1] != '\r' && text[at - 1] != '\n')
            continue;
        const std::string_view line = std::string_view(text).substr(at + 7);
        return std::string(trimFront(line.substr(0, line.find_first_of("\r\n")))
                               .substr(0, kMaxUserPosVersionBytes));
    }
    return "";
}

/// False for a text without any class or item. Too many rows or classes leave the table empty.
bool readUserPos(const std::string& text, UserPosTable& table) {
    table = {versionLine(text), {}};
    std::istringstream tokens(plainBlanks(text));
    tokens.imbue(std::locale::classic());
    std::string token;
    while (tokens >> token && token != "class" && token != "item")
        ;
    if (!tokens)
        return false;

    std::vector<std::string> classes;
    do {
        std::string name, systemName;
        if (token == "class" && tokens >> name) {
            classes.push_back(name);
        } else if (token == "end" && !classes.empty()) {
            classes.pop_back();
        } else if (token == "item" && tokens >> name >> systemName) {
            std::string userName;
            for (const std::string& outer : classes)
                userName += outer + ':';
            table.rows.push_back({userName + name, systemName});
        } else {
            break;
        }
        if (classes.size() > kMaxRows || table.rows.size() > kMaxRows) {
            table.rows.clear();
            break;
        }
    } while (tokens >> token);
    return true;
}

/// Patterns whose texts are their codes, or "パターン" and the code.
std::vector<FlagPattern> patterns(std::initializer_list<int> codes, const char* prefix = "") {
    std::vector<FlagPattern> result;
    for (const int code : codes)
        result.push_back({code, prefix + std::to_string(code)});
    return result;
}

constexpr char kBuiltInUserPos[] = R"(version UsrPosTxt 1.01
class 名詞
  item 固有名詞       名詞:一般名詞:固有名詞::::
  item 普通名詞       名詞:一般名詞:普通名詞::::
  item サ変化名詞     名詞:サ変化名詞:普通名詞::::
  item サ変形動化名詞 名詞:サ変形動化名詞:普通名詞::::
  item 時詞           名詞:一般名詞:時詞::::
  item 数詞           名詞:一般名詞:数詞::::
  item 代名詞         名詞:一般名詞:代名詞::::
  item 形動化名詞     名詞:形動化名詞:普通名詞::::
end
class 動詞
  class 一段
    item 一般 動詞:一段語幹:一般動詞:::一段:
    item 可能 動詞:一段語幹:可能動詞:::一段:
  end
  class 五段
    item カ行 動詞:五段語幹:一般動詞:::カ行五段:
    item ガ行 動詞:五段語幹:一般動詞:::ガ行五段:
    item サ行 動詞:五段語幹:一般動詞:::サ行五段:
    item タ行 動詞:五段語幹:一般動詞:::タ行五段:
    item ナ行 動詞:五段語幹:一般動詞:::ナ行五段:
    item バ行 動詞:五段語幹:一般動詞:::バ行五段:
    item マ行 動詞:五段語幹:一般動詞:::マ行五段:
    item ラ行 動詞:五段語幹:一般動詞:::ラ行五段:
    item ワ行 動詞:五段語幹:一般動詞:::ワ行五段:
  end
end
item 形容詞   形容詞:形容詞語幹::一般::ク活用:
item 形容動詞 形容動詞:形容動詞語幹::::ダ活用:
item 副詞     形容動詞:形容動詞語幹::::ダ活用:
item 連体詞   連体詞:連体詞:::::
item 記号     記号:その他の記号:::::
)";

} // namespace

const FlagDefinition* FlagSet::find(std::string_view name) const {
    const auto flag = std::ranges::find(flags, name, &FlagDefinition::name);
    return flag == flags.end() ? nullptr : &*flag;
}

FlagSet speech::builtInFlags() {
    const char* numbered = "パターン";
    return {"VELT KJX2 FLAGTXT 1.00",
            2,
            {
                {"前接AT", 1, 4, patterns({0, 1}, numbered)},
                {"後接AT", 1, 5, patterns({0, 1, 2, 3, 4, 5}, numbered)},
                {"接頭AT", 2, 0, patterns({0, 1, 2, 3, 4, 5, 6}, numbered)},
                {"接尾AT", 2, 1, patterns({0, 1, 2, 3, 4, 5, 6, 7, 8, 9}, numbered)},
                {"助数AT", 2, 2, patterns({0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  10,
                                           11, 12, 13, 14, 15, 16, 17, 18, 19, 20, 22})},
                {"助数音韻AT",
                 2,
                 3,
                 {{0, "A"},
                  {1, "B"},
                  {2, "C"},
                  {3, "D"},
                  {4, "E"},
                  {5, "F"},
                  {6, "G"},
                  {7, "H"},
                  {8, "I"},
                  {9, "J"},
                  {10, "K"},
                  {11, "a"}}},
                {"助数濁音AT",
                 2,
                 4,
                 {{0, "0"},
                  {1, "1"},
                  {2, "2"},
                  {3, "O"},
                  {4, "_"},
                  {5, "a"},
                  {6, "b"},
                  {7, "c"},
                  {9, "e"},
                  {10, "f"}}},
                {"助数和語AT", 2, 5, patterns({2, 3, 4, 9, 10})},
                {"語幹AT", 1, 6, patterns({0, 1}, numbered)},
                {"敬語AT", 2, 6, patterns({0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15})},
                {"連濁AT", 2, 7, patterns({0, 1, 2, 3})},
            }};
}

std::vector<UseFlag> speech::builtInUseFlags() {
    return {{"形容詞", "語幹AT 敬語AT 連濁AT "}, {"語尾", "語幹AT "},
            {"接頭辞", "接頭AT 助数濁音AT "},    {"接尾辞", "接尾AT 助数AT 助数音韻AT 助数和語AT "},
            {"動詞", "語幹AT 連濁AT "},          {"名詞", "語幹AT 前接AT 後接AT 敬語AT 連濁AT "},
            {"形容動詞", "敬語AT 連濁AT "}};
}

UserPosTable speech::builtInUserPos() {
    UserPosTable table;
    readUserPos(kBuiltInUserPos, table);
    return table;
}

extern "C" {

int UdLoadFlagText(UD_CONTEXT* ctx, const char* path) {
    ctx->clearError();
    ctx->flags = {};
    ctx->flagsLoaded = false;
    ctx->clearEntries();
    const auto settings = Settings::read(path);
    if (!settings)
        return ctx->fail(kUdFlagFile);
    FlagSet flags;
    if (const int error = readFlags(*settings, flags))
        return ctx->fail(error);
    ctx->flags = std::move(flags);
    ctx->flagsLoaded = true;
    ctx->closeEntry();
    return 1;
}

int UdGetFlagCount(const UD_CONTEXT* ctx) {
    return int(ctx->flags.flags.size());
}

const char* UdGetFlagName(const UD_CONTEXT* ctx, int flag) {
    return flag >= 0 && flag < UdGetFlagCount(ctx) ? ctx->flags.flags[size_t(flag)].name.c_str()
                                                   : nullptr;
}

int UdGetFlagNo(const UD_CONTEXT* ctx, const char* name) {
    const FlagDefinition* flag = ctx->flags.find(name);
    return flag ? int(flag - ctx->flags.flags.data()) : -1;
}

int UdGetFlagPatternCount(const UD_CONTEXT* ctx, int flag) {
    return UdGetFlagName(ctx, flag) ? int(ctx->flags.flags[size_t(flag)].patterns.size()) : -1;
}

int UdGetFlagPatternCode(const UD_CONTEXT* ctx, int flag, int pattern) {
    return pattern >= 0 && pattern < UdGetFlagPatternCount(ctx, flag)
               ? ctx->flags.flags[size_t(flag)].patterns[size_t(pattern)].code
               : -1;
}

const char* UdGetFlagPattern(const UD_CONTEXT* ctx, int flag, int pattern) {
    return pattern >= 0 && pattern < UdGetFlagPatternCount(ctx, flag)
               ? ctx->flags.flags[size_t(flag)].patterns[size_t(pattern)].text.c_str()
               : nullptr;
}

const char* UdGetPatternFromCode(const UD_CONTEXT* ctx, int flag, int code) {
    for (int i = 0; i < UdGetFlagPatternCount(ctx, flag); ++i)
        if (UdGetFlagPatternCode(ctx, flag, i) == code)
            return UdGetFlagPattern(ctx, flag, i);
    return nullptr;
}

int UdGetCodeFromPattern(const UD_CONTEXT* ctx, int flag, const char* pattern) {
    for (int i = 0; i < UdGetFlagPatternCount(ctx, flag); ++i)
        if (ctx->flags.flags[size_t(flag)].patterns[size_t(i)].text == pattern)
            return UdGetFlagPatternCode(ctx, flag, i);
    return -1;
}

int UdKjxCheckFlag(UD_CONTEXT* ctx, int posCode, const char* flag) {
    if (ctx->useFlags.empty())
        return 1;
    const char* name = UdGetPosStringFromCode(ctx, posCode);
    const std::string_view text(name ? name : "");
    const size_t end = text.find(':');
    if (end == std::string_view::npos)
        return 0;
    const auto row = std::ranges::find(ctx->useFlags, text.substr(0, end), &UseFlag::posClass);
    return row != ctx->useFlags.end() && row->flags.find(flag) != std::string::npos;
}

int UdLoadUseFlag(UD_CONTEXT* ctx, const char* path) {
    ctx->clearError();
    ctx->useFlags.clear();
    const auto settings = Settings::read(path);
    if (!settings)
        return ctx->fail(kUdUseFlagFile);
    std::vector<UseFlag> rows;
    if (const int error = readUseFlags(*settings, rows))
        return ctx->fail(error);
    ctx->useFlags = std::move(rows);
    return 1;
}

int UdReadUserPosDic(UD_CONTEXT* ctx, const char* path) {
    ctx->clearError();
    if (!path || !*path)
        return ctx->fail(kUdUserPosFile);
    std::ifstream in(path, std::ios::binary);
    const std::string text{std::istreambuf_iterator(in), {}};
    UserPosTable table;
    const bool readable = in && readUserPos(text, table);
    ctx->userPos = readable ? std::move(table) : UserPosTable();
    return readable ? 1 : ctx->fail(kUdUserPosFile);
}

int UdUdpGetCount(const UD_CONTEXT* ctx) {
    return int(ctx->userPos.rows.size());
}

const char* UdUdpGetUsrposFromLoc(const UD_CONTEXT* ctx, int row) {
    return row >= 0 && row < UdUdpGetCount(ctx) ? ctx->userPos.rows[size_t(row)].userName.c_str()
                                                : nullptr;
}

const char* UdUdpGetPosFromLoc(const UD_CONTEXT* ctx, int row) {
    return row >= 0 && row < UdUdpGetCount(ctx) ? ctx->userPos.rows[size_t(row)].systemName.c_str()
                                                : nullptr;
}

} // extern "C"
