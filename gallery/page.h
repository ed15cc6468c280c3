#pragma once

#include "platform/modules/resource_module.h"
#include "ui/skin/infownd1.h"
#include "ui/skin/wndtype1base2.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace gallery {

/// The module with the gallery's pictures and dialogs.
const platform::ResourceModule* resources();
/// A picture of it.
ui::Image picture(const std::u16string& name);

/// One of two texts, by the language that the gallery shows.
const char16_t* words(const char16_t* english, const char16_t* japanese);
void showJapanese(); ///< before anything else

/// A page: captions, and widgets that tell in the line below what they report.
class Page : public XS_IMAGEBASE_wndtype1base2 {
public:
    static constexpr uint32_t kChild = WS_CHILD | WS_VISIBLE;
    static constexpr uint32_t kControl = kChild | WS_TABSTOP;

    void open(const WndParent& parent);
    /// What can be shown only by opening it, for pictures: each opens something modal.
    virtual std::vector<std::pair<std::string, std::function<void()>>> popups() { return {}; }

protected:
    /// Standard controls stand on light ground, skinned widgets on dark.
    enum class Ground { Dark, Light };
    explicit Page(Ground ground = Ground::Dark);

    virtual void build() = 0;
    /// Keeps the widget until the page goes.
    template <class T>
    T& add() {
        auto widget = std::make_shared<T>();
        T& result = *widget;
        widgets_.push_back(std::move(widget));
        return result;
    }
    void caption(int x, int y, const char16_t* text);
    void say(const std::u16string& text);

private:
    void onCreate();
    void onCommand();
    void onNotify();

    std::vector<std::shared_ptr<XS_WNDBASE_wndbase2>> widgets_;
    INFOWND1::XS_INFOWND line_;
    Ground ground_;
};

std::vector<std::unique_ptr<Page>> makePages();

} // namespace gallery
