#pragma once

#include "schedule/kit/kitwindow.h"

/// What a picker offers: pictures, and a line of text for each.
struct IconChoices {
    HIMAGELIST images = 0;
    std::u16string captions;

    int count() const { return ImageList_GetImageCount(images); }
    std::u16string_view caption(int index) const;
    /// The nearest index that has a picture; 0 when there is none.
    int clamp(int index) const { return std::max(0, std::min(index, count() - 1)); }
};

/// Looks like a combo box, and offers its icons in a grid.
class CQZIconPicker : public KitWindow {
    enum class Button { Normal, Hot, Pressed };

    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> handleInput(uint32_t message, WPARAM wParam, LPARAM lParam);
    void paint(platform::DeviceContext& context, const RECT& dirty) override;

    void setImages(HIMAGELIST images);
    void setButton(Button state);
    void onKey(int key);
    void choose(int index);

    bool isOpen() const { return IsWindow(dropDown_); }
    void open();
    void close();

    IconChoices choices_;
    int selection_ = -1;
    Button button_ = Button::Normal;
    HWND dropDown_ = 0;
};

/// The grid of an open picker: one wide cell for the first picture, then a square of the others. It
/// holds the mouse but never takes the focus, and ends with one WM_COMMAND to the picker.
class CQZIconPickerDropDown : public KitWindow {
public:
    static constexpr char16_t kClassName[] = u"qziconpick:dropdown";
    /// wParam of that command; with `Picked`, lParam is the index.
    enum Outcome { Picked = 1, Cancelled = 2, ClosedByPicker = 8 };

    /// Below the picker. WM_CLOSE closes it.
    static HWND open(HWND picker, const IconChoices& choices, int selection);

private:
    struct Start {
        HWND picker;
        IconChoices choices;
        int selection;
    };

    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;
    void paint(platform::DeviceContext& context, const RECT& dirty) override;

    RECT cellOf(int index) const;
    int indexAt(POINT point) const;
    void setHot(int index);
    void onKey(int key);
    void close(Outcome outcome);

    HWND picker_ = 0;
    IconChoices choices_;
    int hot_ = -1;
    bool isClosing_ = false;
};
