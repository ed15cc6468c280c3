#pragma once
// The nodes of a tree view.

#include "platform/window/controls.h"

#include <QAbstractItemModel>

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

namespace platform {

class TreeModel : public QAbstractItemModel {
public:
    struct Node {
        HTREEITEM id = 0;
        Node* parent = nullptr;
        int row = 0;
        std::vector<std::unique_ptr<Node>> children;
        QString text;
        int image = -1, selectedImage = -1;
        LPARAM data = 0;
        std::optional<bool> hasButton; ///< where the program has said so, whatever its children
        bool wasExpanded = false;
    };

    explicit TreeModel(QObject* parent) : QAbstractItemModel(parent) {}

    QModelIndex index(int row, int column, const QModelIndex& parent) const override;
    QModelIndex parent(const QModelIndex& index) const override;
    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return 1; }
    bool hasChildren(const QModelIndex& parent) const override;
    QVariant data(const QModelIndex& index, int role) const override;

    Node* root() { return &root_; }
    /// The root for TVI_ROOT; null for a node that is gone.
    Node* find(HTREEITEM id);
    Node* nodeOf(const QModelIndex& index) const;
    QModelIndex indexOf(const Node* node) const;

    Node* insert(Node& parent, int row);
    void remove(Node& node);
    void clear();
    void changed(const Node& node);
    size_t count() const { return nodes_.size(); }

    HIMAGELIST images = 0;
    const Node* selected = nullptr; ///< shows its other picture

private:
    void forget(const Node& node);

    Node root_;
    std::unordered_map<HTREEITEM, Node*> nodes_;
    HTREEITEM last_ = 1; ///< TVI_FIRST is no node
};

} // namespace platform
