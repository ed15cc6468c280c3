#include "platform/window/controls/list_model.h"

#include "platform/window/image_list.h"

#include <algorithm>

namespace platform {

int ListModel::rowCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : int(rows_.size());
}

/// A list without columns shows its rows' first texts all the same.
int ListModel::columnCount(const QModelIndex& parent) const {
    return parent.isValid() ? 0 : std::max(1, int(columns_.size()));
}

QVariant ListModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid()) // Ctrl+C without a current row asks for it
        return {};
    switch (role) {
    case Qt::DisplayRole:
        return text(index.row(), index.column());
    case Qt::DecorationRole:
        return index.column() == 0 ? rowPicture(images_, rows_[size_t(index.row())].image)
                                   : QVariant();
    case Qt::TextAlignmentRole:
        if (size_t(index.column()) < columns_.size())
            return int(columns_[size_t(index.column())].alignment | Qt::AlignVCenter);
    }
    return {};
}

QVariant ListModel::headerData(int section, Qt::Orientation, int role) const {
    if (size_t(section) >= columns_.size())
        return {};
    const Column& column = columns_[size_t(section)];
    if (role == Qt::DisplayRole)
        return column.title;
    if (role == Qt::TextAlignmentRole)
        return int(column.alignment | Qt::AlignVCenter);
    return {};
}

int ListModel::insertRow(int index, Row row) {
    index = std::clamp(index, 0, int(rows_.size()));
    beginInsertRows({}, index, index);
    rows_.insert(rows_.begin() + index, std::move(row));
    endInsertRows();
    return index;
}

void ListModel::removeRow(int index) {
    beginRemoveRows({}, index, index);
    rows_.erase(rows_.begin() + index);
    endRemoveRows();
}

void ListModel::clear() {
    if (rows_.empty())
        return;
    beginRemoveRows({}, 0, int(rows_.size()) - 1);
    rows_.clear();
    endRemoveRows();
}

void ListModel::setText(int row, int column, const QString& text) {
    if (column < 0)
        return;
    std::vector<QString>& texts = rows_[size_t(row)].texts;
    if (texts.size() <= size_t(column))
        texts.resize(size_t(column) + 1);
    if (texts[size_t(column)] == text)
        return;
    texts[size_t(column)] = text;
    const QModelIndex changed = index(row, column);
    if (changed.isValid())
        emit dataChanged(changed, changed);
}

const QString& ListModel::text(int row, int column) const {
    static const QString none;
    const std::vector<QString>& texts = rows_[size_t(row)].texts;
    return column >= 0 && size_t(column) < texts.size() ? texts[size_t(column)] : none;
}

void ListModel::rowChanged(int row) {
    emit dataChanged(index(row, 0), index(row, columnCount() - 1));
}

int ListModel::insertColumn(int index, Column column) {
    index = std::clamp(index, 0, int(columns_.size()));
    if (columns_.empty()) {
        columns_.push_back(std::move(column)); // the one that was there gets its title
        columnChanged(0);
        return 0;
    }
    beginInsertColumns({}, index, index);
    columns_.insert(columns_.begin() + index, std::move(column));
    for (Row& row : rows_)
        if (size_t(index) < row.texts.size())
            row.texts.insert(row.texts.begin() + index, QString());
    endInsertColumns();
    return index;
}

void ListModel::removeColumn(int index) {
    const bool isLast = columns_.size() == 1;
    if (!isLast)
        beginRemoveColumns({}, index, index);
    columns_.erase(columns_.begin() + index);
    for (Row& row : rows_)
        if (size_t(index) < row.texts.size())
            row.texts.erase(row.texts.begin() + index);
    if (!isLast)
        endRemoveColumns();
}

void ListModel::setImages(HIMAGELIST images) {
    images_ = images;
    if (!rows_.empty())
        emit dataChanged(index(0, 0), index(int(rows_.size()) - 1, 0));
}

} // namespace platform
