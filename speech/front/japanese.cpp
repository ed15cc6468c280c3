#include "speech/front/japanese.h"

#include "platform/text/codepage.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <optional>

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>

namespace speech {

namespace {

/// Kanji and letters that Unicode takes for characters of their own, each before the one that
/// stands for it.
constexpr std::u32string_view kVariants =
    U"𠮟叱剝剥頰頬塡填𠮷吉𡈽土𠀋丈俱倶吞呑噓嘘姸妍屛屏幷并瘦痩繫繋鷗鴎瀆涜潑溌醱醗禱祷蟬蝉蠟蝋"
    U"軀躯醬醤麴麹摑掴搔掻攢攅顚顛驒騨鹼鹸萊莱蔣蒋囊嚢焰焔簞箪繡繍俠侠啞唖嚙噛屢屡𣘺橋圳川"
    U"麵麺黃黄內内戶戸强強吳呉吿告旣既卽即姬姫娛娯尙尚巢巣徵徴戾戻揭掲晚晩每毎步歩歲歳涉渉淚涙"
    U"溫温產産硏研稅税說説脫脱閱閲銳鋭錄録虛虚彥彦槪概緣縁减減净浄吴呉吕呂曆暦歷歴渴渇狀状倂併絕絶"
    U"鄉郷查査啟啓栅柵荆荊"
    U"øoØOłlŁLđdĐDıi–－‒－‑－⁄／•・‧・∙・⋯…«「»」‹「›」〰～❗！❕！❓？❔？";

constexpr struct {
    char32_t character;
    std::u16string_view form;
} kSpelled[] = {
    {U'¥', u"￥"},         {U'€', u"ユーロ"},
    {U'₩', u"ウォン"},     {U'₹', u"ルピー"},
    {U'₽', u"ルーブル"}, {U'㎠', u"平方センチ"},
    {U'㎢', u"平方キロ"},  {U'㎥', u"立方メートル"},
    {U'ℓ', u"リットル"},   {U'㎖', u"ミリリットル"},
    {U'℉', u"度"},         {U'ß', u"ss"},
    {U'æ', u"ae"},         {U'Æ', u"AE"},
    {U'œ', u"oe"},         {U'Œ', u"OE"},
    {U'½', u"２分の１"},   {U'⅓', u"３分の１"},
    {U'¼', u"４分の１"},   {U'¾', u"４分の３"},
    {U'𩸽', u"ホッケ"},    {U'™', u""},
    {U'®', u""},           {U'©', u""},
};

using Normalizer = const icu::Normalizer2* (*)(UErrorCode&);

icu::UnicodeString normalized(Normalizer kind, const icu::UnicodeString& text) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* normalizer = kind(error);
    const icu::UnicodeString result = normalizer ? normalizer->normalize(text, error) : text;
    return U_SUCCESS(error) ? result : text;
}

bool isInCodePage(std::u16string_view text) {
    return platform::toCodePage(platform::CodePage::Japanese, text, '\0').find('\0') ==
           std::string::npos;
}

std::u16string_view viewOf(const icu::UnicodeString& text) {
    return {text.getBuffer(), static_cast<size_t>(text.length())};
}

/// Variation selectors, joiners, soft hyphens: nothing is seen of them.
bool isInvisible(UChar32 character) {
    return u_hasBinaryProperty(character, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

std::optional<std::u16string> nearestForm(char32_t character) {
    for (const auto& row : kSpelled)
        if (row.character == character)
            return std::u16string(row.form);
    const icu::UnicodeString itself(static_cast<UChar32>(character));
    if (isInCodePage(viewOf(itself)))
        return std::u16string(viewOf(itself));
    if (const size_t at = kVariants.find(character); at != kVariants.npos && at % 2 == 0)
        return std::u16string(1, static_cast<char16_t>(kVariants[at + 1]));

    const icu::UnicodeString compatible = normalized(icu::Normalizer2::getNFKCInstance, itself);
    if (isInCodePage(viewOf(compatible)))
        return std::u16string(viewOf(compatible));
    std::u16string bare(viewOf(normalized(icu::Normalizer2::getNFKDInstance, itself)));
    std::erase_if(bare, [](char16_t unit) { return u_charType(unit) == U_NON_SPACING_MARK; });
    return isInCodePage(bare) ? std::optional(bare) : std::nullopt;
}

/// Calls `take` with the nearest form of each character.
template <class Take>
void forEachForm(std::u16string_view text, Take&& take) {
    const icu::UnicodeString written(text.data(), static_cast<int32_t>(text.size()));
    icu::UnicodeString visible;
    for (int32_t at = 0; at < written.length(); at = written.moveIndex32(at, 1))
        if (!isInvisible(written.char32At(at)))
            visible += written.char32At(at);
    const icu::UnicodeString composed = normalized(icu::Normalizer2::getNFCInstance, visible);
    for (int32_t at = 0; at < composed.length(); at = composed.moveIndex32(at, 1))
        take(nearestForm(static_cast<char32_t>(composed.char32At(at))));
}

} // namespace

std::u16string inJapaneseCharacters(std::string_view utf8) {
    std::u16string text = platform::toWide(utf8);
    if (isInCodePage(text) && text.find(u'¥') == text.npos)
        return text;
    std::u16string nearest;
    forEachForm(text, [&](const auto& form) { nearest += form.value_or(u" "); });
    return nearest;
}

bool losesCharacters(std::string_view utf8) {
    bool loses = false;
    forEachForm(platform::toWide(utf8), [&](const auto& form) { loses |= !form; });
    return loses;
}

std::string toJapanese(std::string_view utf8) {
    return platform::toCodePage(platform::CodePage::Japanese, inJapaneseCharacters(utf8), ' ');
}

std::string fromJapanese(std::string_view bytes) {
    return platform::toUtf8(platform::fromCodePage(platform::CodePage::Japanese, bytes));
}

} // namespace speech
