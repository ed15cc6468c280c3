#include "speech/kjx/connection.h"

#include "speech/dict/layout.h"

#include <map>

namespace kjx {

namespace layout = speech::layout;

using speech::be16;
using speech::be32;
using speech::DictionaryFile;

std::unique_ptr<KJX_DIC> ConnectionMatrix::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    const uint32_t rows = file->word(layout::matrix::kRowCount),
                   rowBytes = file->word(layout::matrix::kRowBytes);
    const char* bits = file->records(file->word(layout::matrix::kBits), rows, rowBytes);
    if (!bits || rows > 0xFFFF || rowBytes > 0x2000)
        return nullptr;

    auto dic = std::make_unique<ConnectionMatrix>();
    std::map<std::string_view, uint16_t> numbers;
    const std::string zeros(rowBytes, '\0');
    std::vector<std::string_view> different{zeros};
    numbers[zeros] = 0;
    dic->rowOf_.resize(rows);
    for (uint32_t r = 0; r < rows; ++r) {
        const std::string_view row(bits + size_t(r) * rowBytes, rowBytes);
        const auto [at, isNew] = numbers.try_emplace(row, uint16_t(different.size()));
        if (isNew)
            different.push_back(row);
        dic->rowOf_[r] = at->second;
    }

    std::map<std::string, uint16_t> columnNumbers;
    std::vector<std::string> columns{std::string(different.size(), '\0')};
    columnNumbers[columns[0]] = 0;
    dic->columnOf_.resize(size_t(rowBytes) * 8);
    std::string column(different.size(), '\0');
    for (size_t c = 0; c < dic->columnOf_.size(); ++c) {
        for (size_t r = 0; r < different.size(); ++r)
            column[r] = char(different[r][c / 8] >> (c % 8) & 1);
        const auto [at, isNew] = columnNumbers.try_emplace(column, uint16_t(columns.size()));
        if (isNew)
            columns.push_back(column);
        dic->columnOf_[c] = at->second;
    }

    dic->columnCount_ = columns.size();
    dic->bits_.resize(different.size() * columns.size());
    for (size_t r = 0; r < different.size(); ++r)
        for (size_t c = 0; c < columns.size(); ++c)
            dic->bits_[r * columns.size() + c] = uint8_t(columns[c][r]);
    return dic;
}

std::unique_ptr<KJX_DIC> ConnectionRules::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    constexpr uint32_t kRuleSize = 16, kConditionSize = 12;
    const uint32_t ruleCount = file->word(layout::connections::kRuleCount),
                   conditionCount = file->word(layout::connections::kConditionCount);
    const char* rules =
        file->records(file->word(layout::connections::kRules), ruleCount, kRuleSize);
    const char* conditions =
        file->records(file->word(layout::connections::kConditions), conditionCount, kConditionSize);
    const uint32_t surfaces = file->word(layout::connections::kSurfaces),
                   readings = file->word(layout::connections::kReadings);
    auto dic = std::make_unique<ConnectionRules>();
    if (!ruleCount)
        return dic;
    if (!rules || !conditions)
        return nullptr;

    for (uint32_t i = 0; i < ruleCount; ++i) {
        const char* r = rules + size_t(i) * kRuleSize;
        const uint32_t condition = be32(r + 12);
        Rule rule{be16(r),
                  int16_t(be16(r + 2)),
                  be16(r + 4),
                  be16(r + 6),
                  be16(r + 8),
                  be16(r + 10),
                  {},
                  {},
                  0};
        if (condition >= conditionCount || rule.variant < 0 ||
            size_t(rule.variant) >= VariantRecord().size())
            return nullptr;
        const char* c = conditions + size_t(condition) * kConditionSize;
        const uint32_t surface = be32(c), reading = be32(c + 4);
        const char* surfaceText = file->records(surfaces, uint64_t(surface) + 1, 1);
        const char* readingText = file->records(readings, uint64_t(reading) + 1, 1);
        if (!surfaceText || !readingText)
            return nullptr;
        rule.surface = surfaceText + surface; // the reader ends the body with a terminator
        rule.reading = readingText + reading;
        rule.posCode = be16(c + 8);
        if (rule.surface.size() > kMaxDictionaryText || rule.reading.size() > kMaxDictionaryText)
            return nullptr;
        dic->rules_.push_back(std::move(rule));
    }
    return dic;
}

int ConnectionRules::find(Side side, const NeighbourWord& neighbour) const {
    const auto matches = [](const std::string& condition, std::string_view text) {
        return condition == "*" || condition == text;
    };
    for (size_t i = 0; i < rules_.size(); ++i) {
        const Rule& rule = rules_[i];
        if (rule.side == side && (rule.posCode == 0xFFFF || rule.posCode == neighbour.posCode) &&
            matches(rule.surface, neighbour.surface) && matches(rule.reading, neighbour.reading))
            return int(i);
    }
    return -1;
}

int ConnectionRules::weight(int rule, const VariantRecord& judged) const {
    const Rule& r = rules_[size_t(rule)];
    const int value = judged[size_t(r.variant)];
    if (uint16_t(value) == r.expected)
        return r.whenEqual;
    return value == 0 || value == -1 ? r.whenUnset : r.whenOther;
}

} // namespace kjx
