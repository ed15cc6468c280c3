#include "speech/kjx/phraseclasses.h"

#include "speech/dict/layout.h"
#include "speech/kjx/fileimage.h"

#include <map>

namespace kjx {

namespace layout = speech::layout;

std::unique_ptr<KJX_DIC> PhraseClasses::load(const KJX_CONTEXT&, const char* path) {
    const FileImage file = FileImage::map(path); // most of it repeats itself
    if (!file)
        return nullptr;
    const unsigned u = speech::be16(file.header() + layout::classes::kReceivingCount),
                   k = speech::be16(file.header() + layout::classes::kModifyingCount);
    const uint64_t classes = uint64_t(u) * k;
    if (!classes || classes > 0xFFFF)
        return nullptr;
    const char* table = file.records(file.word(layout::classes::kTable), classes * classes, 2);
    if (!table)
        return nullptr;

    auto dic = std::make_unique<PhraseClasses>();
    dic->receivingCount_ = u;
    dic->modifyingCount_ = k;

    const size_t rowBytes = size_t(classes) * 2;
    const std::string zeros(rowBytes, '\0');
    std::map<std::string_view, uint16_t> rowNumbers{{zeros, uint16_t(0)}};
    std::vector<std::string_view> rows{zeros};
    for (size_t r = 0; r < classes; ++r) {
        const std::string_view row(table + r * rowBytes, rowBytes);
        // As a rule the way in which the phrase before receives makes no difference.
        if (r >= k && row == rows[dic->rowOf_[r - k]]) {
            dic->rowOf_.push_back(dic->rowOf_[r - k]);
            continue;
        }
        const auto [at, isNew] = rowNumbers.try_emplace(row, uint16_t(rows.size()));
        if (isNew)
            rows.push_back(row);
        dic->rowOf_.push_back(at->second);
    }

    std::string column(rows.size() * 2, '\0');
    std::map<std::string, uint16_t> columnNumbers{{column, uint16_t(0)}};
    std::vector<const std::string*> columns{&columnNumbers.begin()->first};
    for (size_t c = 0; c < classes; ++c) {
        for (size_t r = 0; r < rows.size(); ++r) {
            column[r * 2] = rows[r][c * 2];
            column[r * 2 + 1] = rows[r][c * 2 + 1];
        }
        const auto [at, isNew] = columnNumbers.try_emplace(column, uint16_t(columns.size()));
        if (isNew)
            columns.push_back(&at->first);
        dic->columnOf_.push_back(at->second);
    }

    dic->columnCount_ = columns.size();
    for (size_t r = 0; r < rows.size(); ++r)
        for (const std::string* c : columns)
            dic->costs_.push_back(speech::be16(c->data() + r * 2));
    return dic;
}

} // namespace kjx
