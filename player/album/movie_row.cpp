#include "player/album/movie_row.h"

#include "base/days.h"
#include "base/program.h"
#include "player/album/album_text.h"

namespace {

enum Text {
    TEXT_WAITING = 200006,
    TEXT_START = 200007,
    TEXT_TYPE = 200008,
    TEXT_MODE = 200009,
    TEXT_SIZE = 200010,
    TEXT_NO_PICTURE = 200011,
    TEXT_AVI = 200013,
    TEXT_WMV = 200014,
    TEXT_CONTINUOUS = 200015,
    TEXT_TRIGGERED = 200016,
    TEXT_ON_MOVEMENT = 200017,
    TEXT_ON_SOUND = 200018,
    TEXT_INTERVAL = 200019,
    TEXT_END = 200020,
    TEXT_FACE = 200023,
};

struct MOVIE_ROW_STYLE {
    COLORREF background, times, placeholder, details;
};
constexpr MOVIE_ROW_STYLE kNormal = {RGB(255, 255, 255), RGB(20, 20, 20), RGB(120, 120, 120),
                                     RGB(100, 100, 100)};
constexpr MOVIE_ROW_STYLE kSelected = {RGB(0, 0, 200), RGB(255, 255, 255), RGB(155, 155, 155),
                                       RGB(220, 220, 220)};
constexpr int kFontHeight = 11, kLineGap = 3, kIndent = 10;
constexpr size_t kTimeLines = 2;

WSTRING timeText(int64_t digits) {
    constexpr int64_t kDay = 1'000'000;
    if (digits < 0 || digits / kDay > 99991231 || !days::isValid(int(digits / kDay)))
        return kUnknownText;
    platform::CalendarTime time = days::toCalendar(int(digits / kDay));
    time.hour = int(digits / 10000 % 100);
    time.minute = int(digits / 100 % 100);
    time.second = int(digits % 100);
    const std::u16string clock = platform::formatTime(platform::DatePicture::Time, time);
    if (clock.empty())
        return kUnknownText;
    return platform::formatTime(platform::DatePicture::Short, time) + u" " + clock;
}

WSTRING modeText(const std::optional<MOVIE_INFO>& info) {
    if (!info)
        return kUnknownText;
    if (info->mode == 0)
        return GetMessageText(TEXT_CONTINUOUS);
    const auto seconds = WSTRING::ConstructFromAnsi(std::to_string(info->intervalSeconds).c_str());
    WSTRING text = GetMessageText(TEXT_TRIGGERED).Concat(u"  ");
    text.Append(GetMessageText(TEXT_INTERVAL).Replace(u"%d", seconds));
    if (info->onMovement)
        text.Append(GetMessageText(TEXT_ON_MOVEMENT));
    if (info->onSound)
        text.Append(GetMessageText(TEXT_ON_SOUND));
    return text;
}

} // namespace

std::vector<WSTRING> MOVIE_ROW::GetLines() const {
    return {GetMessageText(TEXT_START).Concat(timeText(file.start)),
            GetMessageText(TEXT_END).Concat(timeText(file.end)),
            GetMessageText(TEXT_TYPE).Concat(GetMessageText(file.IsAvi() ? TEXT_AVI : TEXT_WMV)),
            GetMessageText(TEXT_MODE).Concat(modeText(info)),
            GetMessageText(TEXT_SIZE).Concat(FormatSizeText(file.size))};
}

void MOVIE_ROW::Draw(HDC target, const RECT& row, int split, bool isSelected, bool hasFocus) const {
    const MOVIE_ROW_STYLE& style = isSelected ? kSelected : kNormal;
    FONTOBJ_fontsys1 font = MakeAlbumForm(TEXT_FACE, 0, kFontHeight).font;
    font.SetBold(true);
    const auto write = [&](const RECT& cell, const WSTRING& text, COLORREF color) {
        target->drawText(
            {cell.left + kIndent, cell.top, cell.right, cell.bottom}, text.view(), font.font(),
            color, platform::TEXT_VCENTER | platform::TEXT_SINGLELINE | platform::TEXT_ELLIPSIS);
    };
    target->fillRect(row, style.background);

    const RECT cell = {row.left, row.top, split, row.bottom};
    if (thumbnail && !thumbnail->empty()) {
        const SIZE size = thumbnail->size();
        const int width = std::min(cell.width(), size.cx * cell.height() / size.cy);
        const int height = width * size.cy / size.cx;
        const int x = cell.left + (cell.width() - width) / 2;
        const int y = cell.top + (cell.height() - height) / 2;
        target->drawRaster({x, y, x + width, y + height}, thumbnail->raster(),
                           {0, 0, size.cx, size.cy});
    } else {
        write(cell, GetMessageText(thumbnail ? TEXT_NO_PICTURE : TEXT_WAITING), style.placeholder);
    }

    const std::vector<WSTRING> lines = GetLines();
    for (size_t i = 0; i < lines.size(); ++i) {
        const int top = row.top + kLineGap + int(i) * (kFontHeight + kLineGap);
        write({split, top, row.right, top + kFontHeight + kLineGap}, lines[i],
              i < kTimeLines ? style.times : style.details);
    }
    if (isSelected && hasFocus)
        target->drawFocusRect(row);
}
