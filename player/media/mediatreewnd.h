#pragma once

#include "player/library/datactrl.h"
#include "player/media/media_icons.h"
#include "ui/controls/treeviewwnd3.h"
#include "ui/services/droptgthelper1.h"
#include "ui/window/popupmenu.h"

namespace MEDIATREEWND1 {

enum class ImportKind { MediaList, FeedList };
/// The entries of the menu that the owner carries out.
enum class OwnerCommand { Play = 2, New, Edit, Delete };

class INTERFACECTRL {
public:
    /// Also after each refresh, since the chosen node may show another item then.
    virtual void OnSelectionChange(int controlId) = 0;
    virtual void OnTreeFocus(int controlId) {}
    /// The user has chosen a file; the owner reads it.
    virtual void OnImport(int controlId, ImportKind kind, const char16_t* path) {}
    virtual bool IsCommandEnabled(int controlId, OwnerCommand command) { return true; }
    virtual void OnCommand(int controlId, OwnerCommand command) {}
    virtual void ShowMessage(int controlId, const char16_t* text, COLORREF color) {}
    /// On a category of feeds.
    virtual void OnTextDrop(const char16_t* text, int folder) {}

protected:
    ~INTERFACECTRL() = default;
};

/// The folders of the database as a tree, which follows its changes. Each node carries the id of
/// its item, or kNoItem.
class XS_MEDIATREEWND : public XS_WNDCTRL_wndctrl1, private COM_DROPTGTHELPER1::DROPTGTHELPER {
public:
    enum class Mode {
        Library, ///< all top folders; only those that hold folders open. Takes drops of feeds
        Browser, ///< everything below one root item
    };
    enum class Popup { None, Menu };
    enum Id { kTreeId = 100, kExportId = 500, kImportId, kPlayId, kNewId, kEditId, kDeleteId };

    XS_MEDIATREEWND();
    ~XS_MEDIATREEWND() override { DestroyWindow(); }

    /// Before `Create`. The owner may be null.
    void Setup(HINSTANCE instance, Mode mode, INTERFACECTRL* owner,
               DATACTRL2::DataCtrlHandle& database, Popup popup);

    int GetSelectedItem() const { return itemOf(tree_.GetSelected()); }
    void SetRootItem(int id);
    /// Opens the item's node and all above it.
    void ExpandToItem(int id);

    /// Which nodes are open and which one is chosen.
    bool SaveState(FILEWRITER& writer) const;
    /// False, with the tree as it was, for a damaged record.
    bool LoadState(FILEREADER& reader);

private:
    void onCreate();
    void onDestroy() { Revoke(); }
    void onSize();
    void onFocus() { tree_.SetFocus(); }
    void onNotify();
    void OnDataChanged(int kind);

    void Refresh();
    void Fill(HTREEITEM node);
    void fillChildren(HTREEITEM node, int id);
    int itemOf(HTREEITEM node) const { return node ? int(tree_.GetParam(node)) : kNoItem; }
    HTREEITEM findNode(HTREEITEM below, int id) const;
    bool hasButton(int id);
    TreeIcon iconOf(int id);
    /// False when the node is no drive.
    bool readDrive(HTREEITEM node);
    void retryChosenFolder();

    // mediatreewnd_menu.cpp
    void buildMenu();
    void onContextMenu();
    void onOwnerCommand();
    void onExport();
    void onImport();
    std::optional<ImportKind> exportKind();
    std::optional<ImportKind> importKind();

    // mediatreewnd_drop.cpp
    int OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x, int y,
                    uint32_t* effect) override;
    int OnDragOver(uint32_t keyState, int x, int y, uint32_t* effect) override;
    int OnDragLeave() override;
    int OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x, int y,
               uint32_t* effect) override;
    HTREEITEM nodeAtDrag() const;
    bool takesDrop(int target);
    void onScrollTimer();

    XS_TREEVIEWWND_treeviewwnd3 tree_;
    INTERFACECTRL* owner_ = nullptr;
    Mode mode_ = Mode::Library;
    Popup popup_ = Popup::None;
    POPUPMENU menu_;
    std::map<Id, int> menuIndexes_;

    ARRAY<HTREEITEM> topNodes_; ///< the root alone in a browser
    int rootItem_ = kNoItem;
    bool isRefreshing_ = false;

    struct Drag {
        std::optional<int> item;
        std::optional<std::u16string> text;
        POINT at; ///< in the tree
    } drag_;

    DATACTRL2::CK_DATACTRL database_;
};

} // namespace MEDIATREEWND1
