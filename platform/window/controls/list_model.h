#pragma once
// Rows and columns of a list view.

#include "platform/window/controls.h"

#include <QAbstractTableModel>

#include <vector>

namespace platform {

class ListModel : public QAbstractTableModel {
public:
    struct Row {
        std::vector<QString> texts; ///< shorter than the columns where the rest is empty
        int image = -1;
        LPARAM data = 0;
    };
    struct Column {
        QString title;
        Qt::Alignment alignment = Qt::AlignLeft;
    };

    using QAbstractTableModel::QAbstractTableModel;

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

    Row* row(int index) {
        return index >= 0 && size_t(index) < rows_.size() ? &rows_[size_t(index)] : nullptr;
    }
    int insertRow(int index, Row row);
    void removeRow(int index);
    void clear();
    void setText(int row, int column, const QString& text);
    const QString& text(int row, int column) const;
    void rowChanged(int row);

    int insertColumn(int index, Column column);
    void removeColumn(int index);
    Column* column(int index) {
        return index >= 0 && size_t(index) < columns_.size() ? &columns_[size_t(index)] : nullptr;
    }
    void columnChanged(int index) { emit headerDataChanged(Qt::Horizontal, index, index); }

    void setImages(HIMAGELIST images);
    HIMAGELIST images() const { return images_; }

private:
    std::vector<Row> rows_;
    std::vector<Column> columns_;
    HIMAGELIST images_ = 0;
};

} // namespace platform
