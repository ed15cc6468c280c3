#include "speech/kjx/expansion.h"

#include "speech/dict/layout.h"

#include <algorithm>

namespace kjx {

namespace layout = speech::layout;

using speech::be16;
using speech::be32;
using speech::DictionaryFile;

std::unique_ptr<KJX_DIC> ExpansionTable::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    const uint32_t rowCount = file->word(layout::expansions::kRowCount),
                   codeCount = file->word(layout::expansions::kCodeCount);
    const char* rows = file->records(file->word(layout::expansions::kRows), rowCount, 12);
    const char* codes = file->records(file->word(layout::expansions::kCodes), codeCount, 2);
    auto dic = std::make_unique<ExpansionTable>();
    if (!rowCount)
        return dic;
    if (!rows || !codes)
        return nullptr;
    for (uint32_t i = 0; i < codeCount; ++i)
        dic->codes_.push_back(be16(codes + size_t(i) * 2));
    for (uint32_t i = 0; i < rowCount; ++i) {
        const char* r = rows + size_t(i) * 12;
        const Row row{be16(r + 8), be32(r + 4), be32(r)};
        if (uint64_t(row.first) + row.count > codeCount)
            return nullptr;
        dic->rows_.push_back(row);
    }
    std::stable_sort(dic->rows_.begin(), dic->rows_.end(),
                     [](const Row& a, const Row& b) { return a.source < b.source; });
    return dic;
}

std::span<const uint16_t> ExpansionTable::codesFor(uint16_t posCode) const {
    const auto row = std::lower_bound(rows_.begin(), rows_.end(), posCode,
                                      [](const Row& r, uint16_t code) { return r.source < code; });
    if (row == rows_.end() || row->source != posCode)
        return {};
    return {codes_.data() + row->first, row->count};
}

std::unique_ptr<KJX_DIC> DependencyTable::load(const KJX_CONTEXT&, const char* path) {
    auto file = DictionaryFile::read(path);
    if (!file)
        return nullptr;
    auto dic = std::make_unique<DependencyTable>();
    dic->rows_ = be16(file->header() + layout::classes::kReceivingCount);
    dic->columns_ = be16(file->header() + layout::classes::kModifyingCount);
    const uint64_t count = uint64_t(dic->rows_) * dic->columns_;
    const char* values = file->records(file->word(layout::classes::kTable), count, 2);
    if (!values)
        return nullptr;
    for (size_t i = 0; i < count; ++i)
        dic->values_.push_back(be16(values + i * 2));
    return dic;
}

} // namespace kjx
