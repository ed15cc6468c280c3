#pragma once

#include "base/array.h"
#include "ui/controls/treeviewwnd3.h"

#include <map>

/// Which nodes of a tree are open and which one is chosen. Nodes are known by their texts, since
/// the ids of items change from one run to the next.
class TreeState {
public:
    static TreeState of(const XS_TREEVIEWWND_treeviewwnd3& tree);
    /// The node at the end of `path` is chosen, and those above it are open.
    static TreeState leadingTo(const STRINGLIST& path);
    /// What is no longer there is passed over.
    void applyTo(XS_TREEVIEWWND_treeviewwnd3& tree) const;

    bool Write(FILEWRITER& writer) const;
    /// All or nothing.
    bool Read(FILEREADER& reader);

private:
    /// Of an open node.
    struct Node {
        int32_t parent = -1;
        INT_LIST children; ///< those that are open
        WSTRING text;
    };

    INT_LIST noteOpenChildren(const XS_TREEVIEWWND_treeviewwnd3& tree, HTREEITEM item, int index);
    void open(XS_TREEVIEWWND_treeviewwnd3& tree, HTREEITEM parent, const INT_LIST& indexes) const;
    bool isTree() const;

    INT_LIST roots_;
    std::map<int32_t, Node> nodes_;
    STRINGLIST selection_; ///< from the top down
};
