#pragma once

#include "player/motions/keyword_table.h"
#include "ui/controls/listviewwnd1.h"

namespace KEYWORDLISTWND1 {

class INTERFACECTRL {
public:
    /// The selection may have changed. Also from within `AddKeyword` and `RemoveSelected`.
    virtual void OnListChange(int controlId) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// Shows and edits a working copy of the keywords, each beside the name of its motion.
class XS_KEYWORDLISTWND : public XS_WNDCTRL_wndctrl1 {
public:
    static constexpr int kListId = 100;

    XS_KEYWORDLISTWND();

    /// Before `Create`. The owner may be null.
    void Init(HINSTANCE instance, const KEYWORD_TABLE& keywords, INTERFACECTRL* owner);
    const KEYWORD_TABLE& GetKeywords() const { return keywords_; }

    /// As that of the table; the new row is the last one, and selected.
    bool AddKeyword(const WSTRING& keyword, int table, int slot, bool replace);
    void RemoveSelected();
    /// Null without a selection; valid until the next change.
    const KEYWORD_ENTRY* GetSelectedKeyword() const {
        return keywords_.GetAt(list_.GetSelectedIndex());
    }
    bool HasSelection() const { return GetSelectedKeyword(); }

private:
    void onCreate();
    void onSize();
    void onFocus() { list_.SetFocus(); }
    void onNotify();
    void Refresh();

    XS_LISTVIEWWND_listviewwnd1 list_;
    KEYWORD_TABLE keywords_;
    INTERFACECTRL* owner_ = nullptr;
};

} // namespace KEYWORDLISTWND1
