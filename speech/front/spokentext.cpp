#include "speech/front/spokentext.h"

#include "speech/front/japanese.h"

#include "platform/text/codepage.h"
#include "platform/text/unicode.h"

#include <memory>
#include <stdexcept>
#include <vector>

#include <unicode/normalizer2.h>
#include <unicode/regex.h>

namespace speech {

namespace {

/// A regular expression and what is said for it. \d is a figure of either width. Every repetition
/// has a bound or cannot be tried twice, so that no text from outside takes long.
struct Rule {
    const char16_t* written;
    const char16_t* spoken;
};

// clang-format off
constexpr Rule kRules[] = {
    // Face marks, with their arms: m(_ _)m, (^o^)/, (´・ω・｀). A short pause is left of them.
    {uR"((?:(?<![A-Za-z])[mｍoｏdbvφΣヽヾ])?[＼￥]?[(（])"
     uR"((?=[^()（）]{0,12}?(?:[\^＾_＿;；´`｀ﾟ゜゚≧≦￣ω∀Дд▽]|[>＞][^()（）]{0,3}[<＜]|[TＴ・][^()（）]?[TＴ・])))"
     uR"((?:[^()（）\p{L}\p{N}]|[TＴoｏOvxωДдεﾟﾉノー](?![A-Za-z]{3})){2,12})"
     uR"([)）](?:[mｍoｏdbvVゞ](?![A-Za-z])|[ﾉノ](?![ァ-ヶｦ-ﾝー])|[/／])?)", u"、"},
    {uR"((?<=[ぁ-んァ-ヶー])(?:[wｗ]{2,20}+|orz)(?![A-Za-z.]))", u"、"},
    {uR"(https?://[!#-'*-~]++)", u"、"},
    {u"[○〇]{2}(?<![一二三四五六七八九〇]..)(?![一二三四五六七八九〇])", u"まるまる"},

    // The analyser leaves out what stands in half-width brackets.
    {uR"(\[)", u"［"},
    {uR"(\])", u"］"},

    // A blank hides that a figure counts what follows: 12 月, 2 つ, 7 時半, 3 か月. It does not where
    // the figure belongs to a name (iPhone15 本体) or something else begins (3 本日発売, 10 分の 1).
    {uR"((?<=\d)(?<![A-Za-z][\d.]{1,5}|[問図表例] ?\d{1,3}|\d[/／:：]\d{1,2}|(?:1[3-9]|[2-9]\d)(?=.月))[ \x{3000}])"
     uR"((?=つ(?![いきぎくけづな]|か[いうえっまみむめわ])|[かカヵヶケ][月所国年]|[年月日時分週回度本個枚名人位歳匹台杯冊階件円泊%％℃]))"
     uR"((?!年[上下]|月[額給見光面]|日(?:[本光用記焼]|付[をがは]|時(?!点))|時々|分(?:の ?[\da-zA-Z]|解)|週末|回[線転数路答]|度胸|本[日当来]|個[別性室展数])"
     uR"(|人[間物生類権]|位置|歳末|台所|階級|件[名数]|円形|泊ま|[%％]\d))", u""},
    // Nor may it make a date of 1 日 3 回 or 1 日 30 分.
    {uR"((?<=(?<!\d|月|月 )\d日)[ \x{3000}](?=\d)(?!\d\d? ?[月日時](?!間)))", u""},
    // 5,6人 are five or six.
    {uR"((?<![\d,，])(\d)[,，](?=\d ?[年月日時分週回度本個枚名人歳匹つ]))", u"$1、"},

    // Parts of a spoon, cup or piece, not days: 小さじ1/2, 大さじ1と1/2, 3/4カップ.
    {uR"((?<=さじ ?|(?<!\p{Han})約 ?|(?<![ァ-ヶー])カップ ?|さじ ?\d ?[と・]? ?)(\d)[/／](\d)(?![\d/／]))", u"$2分の$1"},
    {uR"((?<![\d/／])(?:([1１])[/／]([2-9２-９])|([2２])[/／]([357３５７])|([3３])[/／]([458４５８]))(?:(?=本(?=[ぁ-ん分使入切薄食程]|\P{L}|$)|枚(?![方数]))| ?(?=カップ(?!麺)|個(?![人別性室展])|丁(?![目寧])|[本枚](?=分|\P{L}|$))))", u"$2$4$6分の$1$3$5"},
    {uR"((?<![\d/／])(?:([1１])[/／]([2-9２-９])|([2２])[/／]([357３５７])|([3３])[/／]([458４５８])) ?(?=束|袋(?!小)|切れ(?![たてるな])|玉(?![川ねネ葱])))", u"$2$4$6分の$1$3$5 "},

    // Dates and times: 2026-01-05, 01月05日, 9:00AM, 10:00-11:00, 15時～.
    {uR"((?<![\d.\-])((?:19|20)\d\d)([\-.])([01]?\d)\2([0-3]?\d)(?![\d\-]|\.\d))", u"$1/$3/$4"},
    {uR"((?<![\d:：.])(\d\d?(?:[：:]\d\d)?) ?(?i:am)(?![A-Za-z]))", u"午前$1"},
    {uR"((?<![\d:：.])(\d\d?(?:[：:]\d\d)?) ?(?i:pm)(?![A-Za-z]))", u"午後$1"},
    {uR"((?<![A-Za-z])(?i:am) ?(?=\d\d?[：:時]))", u"午前"},
    {uR"((?<![A-Za-z])(?i:pm) ?(?=\d\d?[：:時]))", u"午後"},
    {uR"((?<=午[前後])(\d\d?)(?![\d:：時%％℃°度回人]))", u"$1時"},
    {uR"((?<=[：:]\d\d|\d[時分日月]|時半|[(（][月火水木金土日][)）]) ?[\-－−~～〜](?! ?[^\d午\s]) ?)", u"から"},
    {uR"((?<=\d) ?~ ?(?=\d))", u"～"},
    {uR"((?<![\d:：])([01０１]?\d|[2２][0-4０-４])[：:](?:00|００)(?![\d:：]))", u"$1時"},
    {uR"((?<![\d.．,，])[0０](?=\d[月日時分秒]))", u""},
    {uR"((?<![\d\p{Han}]|年・)([月火水木金土])(?=・[火水木金土日](?!\p{Han})))", u"$1曜"},
    {uR"((?<=曜・)([火水木金土日])(?!\p{Han}))", u"$1曜"},

    // 1日 is the first of a month only where a date can stand.
    {uR"((?<![\d月.．]|月の)[1１]日(?=あたり|当たり|中|じゅう|だった|でした|おき|平均|限|遅れ|早|[がを]|[にで][\d何]))", u"一日"},
    {uR"((?<=[いな丸も]|今日|昨日)[1１]日(?!目))", u"一日"},

    // Scores, signs and units: 3-1で, U-18, No.1, 3F, 2L, 5°C, 80m2.
    {uR"((?<![\d\-－])(\d\d?)[\-－−](\d\d?)(?=で|と[^\d]|の[勝敗快完大]))", u"$1対$2"},
    {uR"((?<=[A-Za-z])-(?=\d))", u""},
    {uR"((?<![A-Za-z])N[oO]\. ?(?=\d))", u"ナンバー"},
    {uR"((?<=\d)[FＦ](?![A-Za-z\d]))", u"階"},
    {uR"((?<=\d)[gｇ](?=[)）」]))", u"グラム"},
    {uR"((?<=\d)[mｍ](?=[)）」]))", u"メートル"},
    {uR"((?<=\d)[LＬ](?!サイズ|の(?:服|下着|靴下|帽子|水着|[TＴァ-ヶー]{0,3}(?:シャツ|パンツ|ズボン|セーター|コート|ジャケット|パーカー)))(?![A-Za-zＡ-Ｚ\d]))", u"リットル"},
    {uR"((?<=\d)°C?)", u"度"},
    {uR"((?<=\d)km2(?!\d))", u"平方キロ"},
    {uR"((?<=\d)m2(?!\d))", u"平方メートル"},

    // Counters that sound otherwise than the engine's rules have it: よんぽ, まんぽ, よんぱく.
    {u"(?<=[4４四万])歩(?![いかきくけこ行道])", u"ポ"},
    {u"(?<=[4４四万])泊(?![まめ])", u"パク"},
    {u"(?<=[4４四万])敗(?!れ)", u"パイ"},
    {u"(?<=[3３三何])軒", u"ゲン"},

    // No particles: は～い, へ～.
    {uR"((?<!\p{L})([はへ])[~～〜])", u"$1ー"},

    // Rain falls (ふり), also with a few words between, but who gets off in the rain does おり.
    {u"([雨雪雹]|あられ|みぞれ|ひょう)((?:でも|、|[がはも](?:(?!ので|ん[でだ]|くて|けど|[いただ]から|[ただ]ら|のに|[いた]し(?![いかてたっ])|途中で|次で|る前|バス)[^、。！？をが降人駅車]){0,12}+)?)"
     u"(?<![本小大砂横]|舞い|飛び|滑り|駆け)降り(?![るたてれろよら立口]|な(?!がら))", u"$1$2ふり"},

    // Behind a time or 皆さん 家 is a house of its own, no part of a name or profession. That of a person
    // is ち: 田中さん家.
    {uR"((?<=今|[今昨明毎翌平休一]日|日[間中]|曜日?|週末?|[先今来毎]月|今朝|毎朝|[今昨毎]夜|今晩|夕方|午[前後]|最近|今度|普段|結局|(?<!\p{Han})[朝昼夜]|皆さん|みなさん)家(?=[にでをへがはも帰]|から|まで|です))", u"いえ"},
    {u"(?<=(?<!たく|皆|みな)さん|ちゃん|くん)家(?=[にでのがはもへ、。！？]|から|まで|$)", u"ち"},

    // こん is the present one: 今オフは, but 今オフです.
    {u"(?<![\\p{Han}ただど])今(?=(?:オフ|会期|連休)[はも]|(?:オフ|会期|連休)の(?!状態|まま|場合|時(?!期)|とき)|会期[中末])", u"こん"},

    // Spoken short forms that the analyser does not know: 切っちゃった, 頼んじゃった, 飲んどいて.
    {u"(?<![裏仕値区横千])切っ(?=ちゃ)", u"きっ"},
    {u"頼ん(?=じゃ|ど[いきくけこ])", u"たのん"},
    {u"飲ん(?=ど[いきくけこ])", u"のん"},

    // What is hard to bear is felt by the body (こたえ), while people hold back tears (こらえ).
    {u"(?<=(?:[体身]|年寄り)に[はも]?)堪え(?=[るたてま])", u"こたえ"},

    // 金 is gold unless it is spent.
    {uR"((?<![\p{Han}お])金(?=[をがはも](?:払|掛|か[かけ]|出[すさしせ]|使|貸|借|返|稼|貯|足り|無|な[いくか]|いる)|払|かか|返|足り|な[いくか]))", u"かね"},

    // 方 is a person unless two things are compared or a direction is meant.
    {u"(?<=[るたうくすつむ]|ない|若い|詳しい|忙しい|必要な|困難な|不安な)方(?=[はもへにの、。]|です|限定|向け)", u"かた"},
    {u"(?<=(?<![冷重眠平かが]|つめ|めで)たい)方(?=[はもへにの、。]|です|限定|向け|必見|が(?:い[るたまら]|多|お))", u"かた"},
    {u"(?<=あの|この|次の|ご?高齢の|年配の|女性の|男性の|担当の|以上の|以下の|多くの|一般の|ご存[知じ]の|ご覧の|お気づきの|近所の|地元の|住まいの|おひとりの|お越しの)方(?![が々向面法針角言式程])", u"かた"},
};
// clang-format on

const std::vector<std::unique_ptr<icu::RegexPattern>>& patterns() {
    static const auto compiled = [] {
        std::vector<std::unique_ptr<icu::RegexPattern>> all;
        for (const Rule& rule : kRules) {
            UErrorCode error = U_ZERO_ERROR;
            all.emplace_back(icu::RegexPattern::compile(rule.written, 0, error));
            if (U_FAILURE(error))
                throw std::logic_error("no regular expression: " + platform::toUtf8(rule.written));
        }
        return all;
    }();
    return compiled;
}

/// The code page has ①, ㎞, ㌔ and ㈱, but the dictionaries know them spelled out.
icu::UnicodeString spelledOut(std::u16string_view text) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* compatible = icu::Normalizer2::getNFKCInstance(error);
    icu::UnicodeString spelled;
    for (const char16_t character : text) {
        const bool circled = character >= u'①' && character <= u'⑳';
        const bool squared = character >= u'㈀' && character <= u'㏿';
        if (character == u'№')
            spelled += u"No.";
        else if (compatible && (circled || squared))
            spelled += compatible->normalize(icu::UnicodeString(character), error);
        else
            spelled += character;
        if (circled) // the number of an item counts nothing of what follows
            spelled += u'、';
    }
    return spelled;
}

void appendSpoken(std::u16string_view written, std::u16string& spoken) {
    icu::UnicodeString text = spelledOut(written);
    for (size_t i = 0; i < std::size(kRules); ++i) {
        UErrorCode error = U_ZERO_ERROR;
        const std::unique_ptr<icu::RegexMatcher> matcher(patterns()[i]->matcher(text, error));
        if (!matcher || !matcher->find())
            continue;
        const icu::UnicodeString replaced = matcher->replaceAll(kRules[i].spoken, error);
        if (U_SUCCESS(error))
            text = replaced;
    }
    spoken.append(text.getBuffer(), static_cast<size_t>(text.length()));
}

/// \500 is a price, since the code page shows its yen sign so. A doubled one is a plain character.
bool isYenSign(std::u16string_view text, size_t at) {
    return at + 1 < text.size() && text[at + 1] >= u'0' && text[at + 1] <= u'9' &&
           (at == 0 || text[at - 1] != u'\\');
}

/// Tags and the notes of songs stand between backslashes and begin with a letter.
bool isMarkup(std::u16string_view between) {
    return !between.empty() && between[0] < 0x80 && std::isalpha(between[0]);
}

} // namespace

std::string toSpokenJapanese(std::string_view utf8) {
    const std::u16string text = inJapaneseCharacters(utf8);
    std::u16string spoken;
    for (size_t start = 0; start <= text.size();) {
        const size_t end = std::min(text.find(u'\\', start), text.size());
        const auto stretch = std::u16string_view(text).substr(start, end - start);
        const bool isTag = start > 0 && end < text.size() && isMarkup(stretch);
        if (isTag)
            spoken += stretch;
        else if (!stretch.empty())
            appendSpoken(stretch, spoken);
        if (end < text.size())
            spoken += !isTag && isYenSign(text, end) ? u'￥' : u'\\';
        start = end + 1;
    }
    return platform::toCodePage(platform::CodePage::Japanese, spoken, ' ');
}

} // namespace speech
