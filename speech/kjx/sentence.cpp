#include "speech/kjx/sentence.h"

#include "speech/kjx/text.h"

#include <algorithm>
#include <cctype>

namespace kjx {

namespace {

constexpr std::string_view kEnds = "。！？", kHalfWidthEnds = "!?";
constexpr std::string_view kNumerals =
    "０１２３４５６７８９＋－千百十一二三四五六七八九〇零壱弐参伍拾阡陌";
constexpr std::string_view kSmallKana = "ぁぃぅぇぉんゃゅょー～っァィゥェォャュョンー～ッ";

// Room behind the longest sentence, to see what follows a mark there.
constexpr size_t kLookAhead = 8;

bool isLineBreak(char c) {
    return c == '\r' || c == '\n';
}

class SentenceCutter {
public:
    SentenceCutter(const KJX_CONTEXT& ctx, std::string_view text) : ctx_(ctx) {
        const size_t most = size_t(std::max(ctx.settings.maxSentenceBytes, 2));
        line_ = text.substr(0, lineLength(text.substr(0, most + kLookAhead)));
        limit_ = std::min(most, line_.size());
    }

    size_t cut() {
        if (line_.empty())
            return 0;
        markCharacters();
        const auto end = [](std::string_view t, size_t at) {
            return t.size() - at > 1 && contains(kEnds, codeAt(t, at))
                       ? 2
                       : size_t(kHalfWidthEnds.find(t[at]) != std::string_view::npos);
        };
        const auto comma = [](std::string_view t, size_t at) {
            return size_t(t.compare(at, 2, "、") == 0 ? 2 : 0);
        };
        const auto period = [](std::string_view t, size_t at) {
            return size_t(t.compare(at, 2, "．") == 0 ? 2 : t[at] == '.');
        };
        const auto latinComma = [](std::string_view t, size_t at) {
            return size_t(t.compare(at, 2, "，") == 0 ? 2 : t[at] == ',');
        };

        // The best place first; what stands in brackets is cut only when there is no other.
        const bool wholeLine = limit_ == line_.size();
        for (const Where where : {Outside, Anywhere}) {
            if (const size_t cut = find(end, First, where, AnyNeighbour))
                return cut;
            if (where == Outside && wholeLine && isOutside(limit_))
                return limit_;
            if (const size_t cut = find(comma, Last, where, AnyNeighbour))
                return cut;
            if (const size_t cut = find(period, First, where, NoNumber))
                return cut;
            if (const size_t cut = find(latinComma, Last, where, NoNumber))
                return cut;
        }
        return wholeLine ? limit_ : lastWordBoundary();
    }

private:
    enum Which { First, Last };
    enum Where { Outside, Anywhere };
    enum Neighbours { AnyNeighbour, NoNumber };

    bool isBlank(std::string_view text, size_t at) const {
        const char c = text[at];
        if (isLineBreak(c))
            return !ctx_.mode.spanLines;
        return uint8_t(c) < 0x21 || (charSize(text, at) == 2 && codeAt(text, at) == kBlank);
    }

    // The stretch that holds the sentence: up to a blank or, for a text that begins with blanks,
    // all of these; and up to a line break, which belongs to the line.
    size_t lineLength(std::string_view text) const {
        size_t length = text.size();
        if (!ctx_.mode.spanBlanks && !text.empty()) {
            const bool blank = isBlank(text, 0);
            for (length = 0; length < text.size() && isBlank(text, length) == blank;)
                length += charSize(text, length);
        }
        if (ctx_.mode.spanLines)
            return length;
        const size_t lineBreak = text.find_first_of("\r\n"); // never a trail byte
        if (lineBreak > length || lineBreak == std::string_view::npos)
            return length;
        return lineBreak + (text.compare(lineBreak, 2, "\r\n") == 0 ? 2 : 1);
    }

    void markCharacters() {
        starts_.assign(line_.size() + 1, 0);
        inside_.assign(line_.size() + 1, 0);
        for (size_t at = 0; at < line_.size(); at += charSize(line_, at))
            starts_[at] = 1;
        starts_[line_.size()] = 1;
        while (!starts_[limit_])
            --limit_;
        std::vector<std::string_view> closings; // of the brackets that are open
        for (size_t at = 0; at < line_.size();) {
            // Half-width brackets count too.
            size_t size = charSize(line_, at);
            std::string character;
            if (size == 1)
                append(character, fullWidth(line_, at, size));
            const std::string_view text = character.empty() ? line_.substr(at) : character;
            const bool closes = !closings.empty() && text.starts_with(closings.back());
            const int bracket = closes ? -1 : ctx_.settings.bracketIn.matchAt(text, 0);
            if (bracket >= 0)
                closings.push_back(ctx_.settings.bracketOut[bracket]);
            if (!closings.empty())
                std::fill_n(inside_.begin() + long(at), size, 1);
            if (closes)
                closings.pop_back();
            at += size;
        }
    }

    bool isOutside(size_t p) const { return !inside_[p - 1] || (p < limit_ && !inside_[p]); }

    bool isNumberLike(size_t at) const {
        if (charSize(line_, at) == 1)
            return std::isalnum(uint8_t(line_[at])) && uint8_t(line_[at]) < 0x80;
        const uint16_t c = codeAt(line_, at);
        return contains(kNumerals, c) || (c >= 0x8260 && c <= 0x829A);
    }

    size_t previous(size_t at) const {
        do
            --at;
        while (!starts_[at]);
        return at;
    }

    /// The end of a run of marks that begins inside the limit; 0 when there is none.
    template <class Mark>
    size_t find(Mark mark, Which which, Where where, Neighbours neighbours) const {
        size_t found = 0;
        for (size_t p = 0; p < limit_;) {
            size_t end = p;
            while (end < limit_ && mark(line_, end))
                end += mark(line_, end);
            if (end == p) {
                p += charSize(line_, p);
                continue;
            }
            const bool goesOn = end >= limit_ && end < line_.size() && mark(line_, end);
            const bool inNumber =
                neighbours == NoNumber &&
                ((p > 0 && isNumberLike(previous(p))) || (end < line_.size() && isNumberLike(end)));
            const bool outside = where == Anywhere || !inside_[p] || (p > 0 && !inside_[p - 1]);
            if (!goesOn && !inNumber && outside) {
                found = std::min(end, line_.size());
                if (which == First)
                    return found;
            }
            p = end;
        }
        return found;
    }

    // Not before a small kana or a long mark, which belong to the character before.
    size_t lastWordBoundary() const {
        for (size_t p = previous(limit_); p > 0; p = previous(p)) {
            const size_t next = p + charSize(line_, p);
            size_t used;
            if (next < line_.size() && !contains(kSmallKana, fullWidth(line_, next, used)))
                return next;
        }
        return limit_;
    }

    const KJX_CONTEXT& ctx_;
    std::string_view line_;
    size_t limit_;
    std::vector<uint8_t> starts_; // a character begins at this byte
    std::vector<uint8_t> inside_; // the byte lies in brackets
};

} // namespace

size_t cutSentence(const KJX_CONTEXT& ctx, std::string_view text) {
    return SentenceCutter(ctx, text).cut();
}

} // namespace kjx
