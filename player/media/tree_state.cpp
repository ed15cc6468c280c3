#include "player/media/tree_state.h"

#include "base/record.h"

#include <set>

namespace {

constexpr uint32_t kVersion = 2;
constexpr uint32_t kPartVersion = 1; ///< of the table, of a node, of a list of indexes

bool writeIndexes(FILEWRITER& writer, const INT_LIST& indexes) {
    return writeFields(writer, kPartVersion, uint32_t(indexes.size())) &&
           std::ranges::all_of(indexes, [&](int32_t index) { return writeFields(writer, index); });
}

/// No element of the record is smaller than a word.
bool readCount(FILEREADER& reader, uint32_t& count) {
    return readFields(reader, count) && count <= reader.GetBytesLeft() / sizeof(uint32_t);
}

template <class T>
bool readList(FILEREADER& reader, ARRAY<T>& list) {
    uint32_t count = 0;
    if (!readCount(reader, count))
        return false;
    list.resize(count);
    return std::ranges::all_of(list, [&](T& element) { return readFields(reader, element); });
}

bool readIndexes(FILEREADER& reader, INT_LIST& indexes) {
    return readVersion(reader, kPartVersion) && readList(reader, indexes);
}

} // namespace

TreeState TreeState::of(const XS_TREEVIEWWND_treeviewwnd3& tree) {
    TreeState state;
    state.roots_ = state.noteOpenChildren(tree, TVI_ROOT, -1);
    for (HTREEITEM item = tree.GetSelected(); item; item = tree.GetParent(item))
        state.selection_.insert(state.selection_.begin(), tree.GetText(item));
    return state;
}

TreeState TreeState::leadingTo(const STRINGLIST& path) {
    TreeState state;
    state.selection_ = path;
    for (int32_t index = 0; size_t(index) + 1 < path.size(); ++index) {
        (index == 0 ? state.roots_ : state.nodes_[index - 1].children).push_back(index);
        state.nodes_[index] = {.parent = index - 1, .text = path[index]};
    }
    return state;
}

INT_LIST TreeState::noteOpenChildren(const XS_TREEVIEWWND_treeviewwnd3& tree, HTREEITEM item,
                                     int index) {
    INT_LIST open;
    for (HTREEITEM child = tree.GetChild(item, 0); child; child = tree.GetNextSibling(child)) {
        if (!tree.IsExpanded(child))
            continue;
        open.push_back(int32_t(nodes_.size()));
        Node& node = nodes_[open.back()] = {.parent = index, .text = tree.GetText(child)};
        node.children = noteOpenChildren(tree, child, open.back());
    }
    return open;
}

void TreeState::applyTo(XS_TREEVIEWWND_treeviewwnd3& tree) const {
    open(tree, TVI_ROOT, roots_);
    HTREEITEM item = TVI_ROOT;
    for (const WSTRING& text : selection_)
        if (item = tree.FindChildByText(item, text); !item)
            return;
    if (item)
        tree.Select(item);
}

void TreeState::open(XS_TREEVIEWWND_treeviewwnd3& tree, HTREEITEM parent,
                     const INT_LIST& indexes) const {
    for (const int32_t index : indexes) {
        const Node& node = nodes_.at(index);
        if (const HTREEITEM item = tree.FindChildByText(parent, node.text);
            item && tree.Expand(item))
            open(tree, item, node.children);
    }
}

bool TreeState::Write(FILEWRITER& writer) const {
    const auto writeNode = [&](const std::pair<const int32_t, Node>& entry) {
        const auto& [index, node] = entry;
        return writeFields(writer, index, kPartVersion, node.parent) &&
               writeIndexes(writer, node.children) && node.text.Write(writer);
    };
    return writeFields(writer, kVersion, kPartVersion) && writeIndexes(writer, roots_) &&
           writeFields(writer, uint32_t(nodes_.size())) && std::ranges::all_of(nodes_, writeNode) &&
           writeFields(writer, uint32_t(selection_.size())) &&
           std::ranges::all_of(selection_, [&](const WSTRING& text) { return text.Write(writer); });
}

bool TreeState::Read(FILEREADER& reader) {
    TreeState read;
    uint32_t count = 0;
    if (!readVersion(reader, kVersion) || !readVersion(reader, kPartVersion) ||
        !readIndexes(reader, read.roots_) || !readCount(reader, count))
        return false;
    while (count-- > 0) {
        int32_t index = 0;
        Node node;
        if (!readFields(reader, index) || index < 0 || !readVersion(reader, kPartVersion) ||
            !readFields(reader, node.parent) || !readIndexes(reader, node.children) ||
            !node.text.Read(reader))
            return false;
        read.nodes_[index] = std::move(node);
    }
    if (!readList(reader, read.selection_) || !read.isTree())
        return false;
    *this = std::move(read);
    return true;
}

bool TreeState::isTree() const {
    std::set<int32_t> reached;
    const auto reach = [&](const INT_LIST& indexes) {
        return std::ranges::all_of(indexes, [&](int32_t index) {
            return nodes_.contains(index) && reached.insert(index).second;
        });
    };
    return reach(roots_) && std::ranges::all_of(nodes_, [&](const auto& entry) {
               return reach(entry.second.children);
           });
}
