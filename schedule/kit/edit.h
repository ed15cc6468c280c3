#pragma once

#include "schedule/kit/controlbase.h"

/// A text field in the kit's colours, with several lines when it has WS_VSCROLL. Half-width
/// katakana become full width as they are typed or pasted. The field below it keeps the limit, and
/// gives every line break as CR LF.
class CQZEdit : public CQZControlBase {
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;

    void prepare(CREATESTRUCT& creation);
    void applyColors();
    void type(uint32_t message, char16_t unit, LPARAM lParam);
    void paste();

    bool isReadOnly_ = false;
};
