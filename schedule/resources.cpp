#include "schedule/resources.h"

#include "base/program.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"
#include "ui/graphics/imageframes.h"

#include <algorithm>

namespace schedule {
namespace {

const platform::ResourceModule* loadResourceModule() {
    const char16_t *folder = nullptr, *language = nullptr;
    GetLanguageDllName(&folder, &language);
    const std::string base = platform::shippedFolder() + "qzsched";
    if (platform::equalsNoCase(language, u"Japan")) {
        if (const auto* japanese = platform::ResourceModule::load(base + "1041.dll")) {
            platform::logLine("schedule", "CQZScheduleWindow: language module \"qzsched1041\"");
            return japanese;
        }
    }
    return platform::ResourceModule::load(base + ".dll");
}

/// Appends the value for the mark that `rest` begins with, and gives the mark's length; 0 when
/// there is no mark or it is for another kind of value.
size_t appendValue(std::u16string& out, std::u16string_view rest, const Value& value) {
    if (const auto* text = std::get_if<std::u16string_view>(&value)) {
        if (!rest.starts_with(u"%s"))
            return 0;
        out += *text;
        return 2;
    }
    const bool hasTwoDigits = rest.starts_with(u"%02d");
    if (!hasTwoDigits && !rest.starts_with(u"%d"))
        return 0;
    const std::string digits = std::to_string(std::get<int64_t>(value));
    out.append(hasTwoDigits && digits.size() < 2, u'0');
    out.append(digits.begin(), digits.end());
    return hasTwoDigits ? 4 : 2;
}

ui::Image withoutMagenta(const ui::Image& picture) {
    const SIZE size = picture.size();
    const uint8_t* bits = GetImageBits(picture.ref());
    std::vector<uint8_t> pixels(bits, bits + size_t(size.cx) * size_t(size.cy) * 4);
    bool isChanged = false;
    for (size_t i = 0; i < pixels.size(); i += 4) {
        if (pixels[i] == 255 && pixels[i + 1] == 0 && pixels[i + 2] == 255) {
            pixels[i + 3] = 0;
            isChanged = true;
        }
    }
    return isChanged ? ui::Image::adopt(CreateImageFromPixels(&size, pixels.data())) : picture;
}

} // namespace

const platform::ResourceModule* resourceModule() {
    static const platform::ResourceModule* const module = loadResourceModule();
    return module;
}

std::u16string fillPattern(std::u16string_view pattern, std::initializer_list<Value> values) {
    std::u16string filled;
    const Value* next = values.begin();
    while (!pattern.empty()) {
        if (const size_t mark = next == values.end() ? 0 : appendValue(filled, pattern, *next)) {
            pattern.remove_prefix(mark);
            ++next;
        } else {
            filled += pattern.front();
            pattern.remove_prefix(pattern.starts_with(u"%%") ? 2 : 1);
        }
    }
    return filled;
}

std::u16string text(Text id, std::initializer_list<Value> values) {
    return resourceModule() ? fillPattern(resourceModule()->text(int(id)), values) : u"";
}

void warn(HWND owner, const std::u16string& message) {
    MessageBox(owner, message.c_str(), text(Text::Caption).c_str(), MB_OK | MB_ICONWARNING);
}

HIMAGELIST loadStrip(const platform::ResourceModule* module, int id, int count) {
    const std::u16string name = platform::toWide(std::to_string(id));
    IMAGEFRAMES frames;
    if (!frames.LoadResource(module, u"PSD", name.c_str()) &&
        !frames.LoadResource(module, u"BITMAP", name.c_str()))
        return 0;

    ui::Image strip(frames.GetImage());
    if (count <= 0 || strip.size().cx < count)
        return 0;
    if (strip.raster().opaque())
        strip = withoutMagenta(strip);
    const HIMAGELIST list = ImageList_Create(strip.size().cx / count, strip.size().cy);
    for (int i = 0; i < count; ++i)
        ImageList_Add(list, ui::cutCell(strip.ref(), i, count, 0, 1).raster());
    return list;
}

} // namespace schedule
