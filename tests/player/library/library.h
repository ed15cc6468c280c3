#pragma once

#include "platform/text/unicode.h"
#include "player/library/datactrl.h"

#include <gmock/gmock.h>

/// A database with its special folders, and a short way to write trees.
class Library : public testing::Test {
protected:
    Library() {
        db.CreateSpecialFolders();
        top = db.GetSpecialFolder(SpecialFolder::MyLibrary);
    }

    /// "A(b c) d": below the top folder; a letter each, capitals are folders.
    void grow(std::string_view drawing) {
        int parent = top, last = top;
        for (const char letter : drawing) {
            if (letter == '(' || letter == ')') {
                parent = letter == '(' ? last : db.GetParent(parent);
            } else if (letter != ' ') {
                const MediaHandle media =
                    CreateMedia(std::isupper(letter) ? MediaKind::FileFolder : MediaKind::File);
                media->SetTitle(WSTRING(std::u16string(1, letter)));
                last = id[letter] = db.AddItem(parent, *media);
            }
        }
    }
    std::string title(int item) const { return platform::toUtf8(db.GetTitleOrDashes(item).view()); }
    /// The children in the same form, found by their siblings.
    std::string drawn(int parent) const {
        std::string text;
        for (int child = db.GetChild(parent, 0); child != -1; child = db.GetNextSibling(child)) {
            text += (text.empty() ? "" : " ") + title(child);
            if (db.GetChildCount(child) > 0)
                text += '(' + drawn(child) + ')';
        }
        return text;
    }
    std::string drawn(SpecialFolder slot) const { return drawn(db.GetSpecialFolder(slot)); }

    DATACTRL2::XS_DATACTRL db;
    int top = -1;
    std::map<char, int> id;
};
