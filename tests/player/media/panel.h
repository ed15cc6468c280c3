#pragma once
// The media panel in a window of its own, and a user who answers its dialogs.

#include "platform/window/dialogs.h"
#include "player/media/browser_dialog.h"
#include "player/media/mediapanel.h"
#include "tests/player/media/items.h"
#include "ui/core/timerwnd1.h"

#include <deque>

using MEDIAPANEL1::XS_MEDIAPANEL;

/// The window object at the end of a path of control ids.
template <class Window>
Window& controlOf(const XS_WNDBASE_wndbase2& parent, std::initializer_list<int> ids) {
    HWND window = parent.GetHwnd();
    for (const int id : ids)
        window = GetDlgItem(window, id);
    return dynamic_cast<Window&>(*XS_WNDBASE_wndbase2::FromHandle(window));
}

inline STRINGLIST columnOf(const XS_LISTVIEWWND_listviewwnd1& list, int column) {
    STRINGLIST texts;
    for (int row = 0; row < list.GetItemCount(); ++row)
        texts.push_back(list.GetItemText(column, row));
    return texts;
}

/// Opens what lies above it; 0 when it is not there.
inline HTREEITEM nodeIn(XS_TREEVIEWWND_treeviewwnd3& tree, const STRINGLIST& path) {
    HTREEITEM node = TVI_ROOT;
    for (const WSTRING& text : path)
        if ((node && !tree.Expand(node)) || !(node = tree.FindChildByText(node, text)))
            return 0;
    return node;
}

inline void press(const ui::Dialog& dialog, int button) {
    ASSERT_TRUE(dialog.IsItemEnabled(button)) << button;
    SendDlgItemMessage(dialog.GetHwnd(), button, BM_CLICK, 0, 0);
}

inline void chooseTopFolder(const BrowserDialog& dialog, int box, SpecialFolder folder) {
    auto& control = controlOf<MEDIATREEWND1::XS_MEDIACOMBOWND>(dialog, {box});
    control.SetCurSel(int(folder));
    control.NotifyParent(CBN_SELCHANGE);
}

inline void pick(const BrowserDialog& dialog, const STRINGLIST& path) {
    auto& tree = controlOf<XS_TREEVIEWWND_treeviewwnd3>(
        dialog, {BrowserDialog::kTreeId, MEDIATREEWND1::XS_MEDIATREEWND::kTreeId});
    ASSERT_TRUE(nodeIn(tree, path)) << path.back();
    tree.Select(nodeIn(tree, path));
}

class Panel : public Items, private MEDIAPANEL1::INTERFACECTRL {
protected:
    Panel() {
        LoadKovaCommonCtrl(u"KovaCommonCtrl.dll");
        platform::dialogHooks().message = [this](HWND, const std::u16string& text, auto&&...) {
            messages.push_back(text);
            return IDOK;
        };
        user_.Register(
            nullptr, 5, [](void* self) { static_cast<Panel*>(self)->act(); }, this, true);
        user_.Create();
        frame.RegisterClass(nullptr, u"MediaTestFrame");
        frame.Create(0, WS_POPUP | WS_VISIBLE, 0, 0, 500, 320, nullptr, 0);
    }
    ~Panel() override {
        EXPECT_TRUE(steps_.empty()) << "a dialog did not come";
        platform::dialogHooks() = {};
    }

    void open() {
        panel = std::make_unique<XS_MEDIAPANEL>();
        panel->Setup(nullptr, db, robot_, stream, this);
        panel->Create(0, WS_CHILD | WS_VISIBLE, 0, 0, &frame, 1);
        SetActiveWindow(frame.GetHwnd());
        platform::pumpUntil([&] { return GetActiveWindow() == frame.GetHwnd(); }, 2000);
    }

    MEDIATREEWND1::XS_MEDIATREEWND& treeWindow() {
        return controlOf<MEDIATREEWND1::XS_MEDIATREEWND>(
            *panel, {XS_MEDIAPANEL::kDividerId, XS_MEDIAPANEL::kTreeId});
    }
    XS_TREEVIEWWND_treeviewwnd3& tree() {
        return controlOf<XS_TREEVIEWWND_treeviewwnd3>(treeWindow(),
                                                      {MEDIATREEWND1::XS_MEDIATREEWND::kTreeId});
    }
    XS_LISTVIEWWND_listviewwnd1& list() {
        return controlOf<XS_LISTVIEWWND_listviewwnd1>(
            *panel, {XS_MEDIAPANEL::kDividerId, XS_MEDIAPANEL::kListId,
                     MEDIALISTWND1::XS_MEDIALISTWND::kListId});
    }
    HTREEITEM nodeOf(const STRINGLIST& path) { return nodeIn(tree(), path); }

    void choose(const STRINGLIST& path) {
        ASSERT_TRUE(nodeOf(path)) << path.back();
        tree().SetFocus();
        tree().Select(nodeOf(path));
    }
    void chooseRow(int row) {
        list().SetFocus();
        list().Select(row);
    }
    bool isEnabled(XS_MEDIAPANEL::Control button) {
        return IsWindowEnabled(GetDlgItem(panel->GetHwnd(), button));
    }
    void click(XS_MEDIAPANEL::Control button) {
        ASSERT_TRUE(isEnabled(button)) << button;
        for (const uint32_t message : {WM_LBUTTONDOWN, WM_LBUTTONUP})
            SendDlgItemMessage(panel->GetHwnd(), button, message, 0, MAKELPARAM(9, 9));
    }

    /// What the user does in the next dialog of that class.
    template <class Dialog, class Step>
    void in(Step step) {
        steps_.push_back([this, step] {
            auto* dialog =
                dynamic_cast<Dialog*>(XS_WNDBASE_wndbase2::FromHandle(GetActiveWindow()));
            if (!dialog)
                return;
            steps_.pop_front();
            step(*dialog);
        });
    }

    StreamHandle stream;
    XS_WNDCTRL_wndctrl1 frame;
    STRINGLIST messages;
    std::vector<std::string> told; ///< to the owner
    std::unique_ptr<XS_MEDIAPANEL> panel;

private:
    void act() {
        if (!steps_.empty())
            std::function(steps_.front())(); // a copy: it takes itself from the queue
    }
    void DanceChanged(bool on) override { told.push_back(on ? "dance" : "rest"); }
    void PatternDialog(bool) override {}
    void PlayRequest() override { told.push_back("play"); }
    void ImportListFile(MEDIAPANEL1::ImportKind, const char16_t*) override {}

    KOVACTRLMANAGER1::SilentKova robot_;
    XS_TIMERWND_timerwnd1 user_;
    std::deque<std::function<void()>> steps_;
};
