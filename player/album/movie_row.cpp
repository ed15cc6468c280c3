#include "player/album/movie_row.h"

#include "base/days.h"
#include "base/program.h"
#include "player/album/album_text.h"

namespace {

enum Text {
    kTextWaiting = 200006,
    kTextStart = 200007,
    kTextType = 200008,
    kTextMode = 200009,
    kTextSize = 200010,
    kTextNoPicture = 200011,
    kTextAvi = 200013,
    kTextWmv = 200014,
    kTextContinuous = 200015,
    kTextTriggered = 200016,
    kTextOnMovement = 200017,
    kTextOnSound = 200018,
    kTextInterval = 200019,
    kTextEnd = 200020,
    kTextFace = 200023,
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
        return GetMessageText(kTextContinuous);
    const auto seconds = WSTRING::ConstructFromAnsi(std::to_string(info->intervalSeconds).c_str());
    WSTRING text = GetMessageText(kTextTriggered).Concat(u"  ");
    text.Append(GetMessageText(kTextInterval).Replace(u"%d", seconds));
    if (info->onMovement)
        text.Append(GetMessageText(kTextOnMovement));
    if (info->onSound)
        text.Append(GetMessageText(kTextOnSound));
    return text;
}

} // namespace

std::vector<WSTRING> MovieRow::GetLines() const {
    return {GetMessageText(kTextStart).Concat(timeText(file.start)),
            GetMessageText(kTextEnd).Concat(timeText(file.end)),
            GetMessageText(kTextType).Concat(GetMessageText(file.IsAvi() ? kTextAvi : kTextWmv)),
            GetMessageText(kTextMode).Concat(modeText(info)),
            GetMessageText(kTextSize).Concat(FormatSizeText(file.size))};
}

void MovieRow::Draw(HDC target, const RECT& row, int split, bool isSelected, bool hasFocus) const {
    const MOVIE_ROW_STYLE& style = isSelected ? kSelected : kNormal;
    FONTOBJ_fontsys1 font = MakeAlbumForm(kTextFace, 0, kFontHeight).font;
    font.SetBold(true);
    const auto write = [&](const RECT& cell, const WSTRING& text, COLORREF color) {
        target->drawText(
            {cell.left + kIndent, cell.top, cell.right, cell.bottom}, text.view(), font.font(),
            color, platform::kDrawVCenter | platform::kDrawSingleLine | platform::kDrawEllipsis);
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
        write(cell, GetMessageText(thumbnail ? kTextNoPicture : kTextWaiting), style.placeholder);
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
