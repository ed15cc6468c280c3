#include "platform/window/controls/tree_model.h"

#include "platform/window/image_list.h"

namespace platform {

TreeModel::Node* TreeModel::nodeOf(const QModelIndex& index) const {
    return index.isValid() ? static_cast<Node*>(index.internalPointer())
                           : const_cast<Node*>(&root_);
}

QModelIndex TreeModel::indexOf(const Node* node) const {
    return node && node != &root_ ? createIndex(node->row, 0, node) : QModelIndex();
}

QModelIndex TreeModel::index(int row, int column, const QModelIndex& parent) const {
    const Node* above = nodeOf(parent);
    if (row < 0 || size_t(row) >= above->children.size() || column != 0)
        return {};
    return createIndex(row, 0, above->children[size_t(row)].get());
}

QModelIndex TreeModel::parent(const QModelIndex& index) const {
    return index.isValid() ? indexOf(nodeOf(index)->parent) : QModelIndex();
}

int TreeModel::rowCount(const QModelIndex& parent) const {
    return int(nodeOf(parent)->children.size());
}

bool TreeModel::hasChildren(const QModelIndex& parent) const {
    const Node* node = nodeOf(parent);
    return node->hasButton.value_or(!node->children.empty());
}

QVariant TreeModel::data(const QModelIndex& index, int role) const {
    if (!index.isValid())
        return {};
    const Node* node = nodeOf(index);
    if (role == Qt::DisplayRole)
        return node->text;
    if (role == Qt::DecorationRole)
        return rowPicture(images, node == selected ? node->selectedImage : node->image);
    return {};
}

TreeModel::Node* TreeModel::find(HTREEITEM id) {
    if (id == TVI_ROOT)
        return &root_;
    const auto found = nodes_.find(id);
    return found == nodes_.end() ? nullptr : found->second;
}

TreeModel::Node* TreeModel::insert(Node& parent, int row) {
    auto node = std::make_unique<Node>();
    Node* made = node.get();
    made->id = ++last_;
    made->parent = &parent;
    nodes_[made->id] = made;
    beginInsertRows(indexOf(&parent), row, row);
    parent.children.insert(parent.children.begin() + row, std::move(node));
    for (size_t i = size_t(row); i < parent.children.size(); ++i)
        parent.children[i]->row = int(i);
    endInsertRows();
    return made;
}

void TreeModel::forget(const Node& node) {
    nodes_.erase(node.id);
    for (const auto& child : node.children)
        forget(*child);
}

void TreeModel::remove(Node& node) {
    Node& parent = *node.parent;
    const int row = node.row;
    beginRemoveRows(indexOf(&parent), row, row);
    forget(node);
    parent.children.erase(parent.children.begin() + row);
    for (size_t i = size_t(row); i < parent.children.size(); ++i)
        parent.children[i]->row = int(i);
    endRemoveRows();
}

void TreeModel::clear() {
    beginResetModel();
    nodes_.clear();
    root_.children.clear();
    selected = nullptr;
    endResetModel();
}

void TreeModel::changed(const Node& node) {
    const QModelIndex index = indexOf(&node);
    emit dataChanged(index, index);
}

} // namespace platform
