#include "speech/dict/kanjireader.h"

// clang-format off

namespace speech {

using enum ReadingKind;
using enum AffixSearch;

const PositionalReading kPositionalReadings[] = {
    {"稲", 2, "とう", On}, {"稲", 1, "いな", Kun}, {"雨", 1, "あめ", Kun},
    {"咽", 1, "いん", On}, {"咽", 2, "えつ", On}, {"汚", 1, "お", On}, {"翁", 2, "おう", Kun},
    {"価", 2, "か", On}, {"暇", 1, "ひま", Kun}, {"改", 1, "かい", On}, {"日", 2, "じつ", On},
    {"日", 1, "にち", On}, {"豆", 2, "まめ", Kun}, {"世", 2, "せい", On}, {"仰", 2, "こう", On},
    {"様", 2, "さま", Kun}, {"経", 1, "けい", On}, {"目", 1, "め", Kun}, {"頭", 2, "とう", On},
    {"後", 2, "ご", On}, {"河", 2, "が", On}, {"楽", 2, "らく", On}, {"汁", 2, "じる", Kun},
    {"汁", 1, "しる", Kun}, {"揚", 1, "あげ", Kun}, {"執", 1, "しつ", On},
    {"裏", 1, "うら", Kun}, {"鈴", 1, "すず", Kun}, {"夕", 1, "ゆう", On}, {"毛", 1, "け", Kun},
    {"片", 1, "かた", Kun}, {"木", 1, "もく", On}, {"浜", 1, "はま", Kun},
    {"鼻", 1, "はな", Kun}, {"鳩", 1, "はと", Kun}, {"甘", 1, "あま", Kun},
    {"庭", 1, "にわ", Kun}, {"荷", 1, "に", Kun}, {"猫", 1, "ねこ", Kun},
    {"葛", 1, "くず", Kun}, {"紅", 1, "こう", On}, {"紅", 2, "く", On}, {"漁", 2, "りょう", On},
    {"偏", 2, "へん", Kun}, {"下", 1, "げ", On}, {"靴", 1, "くつ", Kun}, {"里", 1, "さと", Kun},
    {"鱗", 1, "うろこ", Kun}, {"極", 1, "ごく", On}, {"葉", 1, "は", Kun},
    {"泣", 1, "なき", Kun}, {"髪", 1, "かみ", Kun}, {"朝", 1, "あさ", Kun},
    {"鉤", 1, "かぎ", Kun}, {"鰓", 1, "えら", Kun}, {"箇", 1, "か", On}, {"藍", 1, "あい", Kun},
    {"苗", 1, "なえ", Kun}, {"花", 1, "はな", Kun}, {"何", 1, "なん", On},
    {"色", 1, "いろ", Kun}, {"袋", 1, "ふくろ", Kun}, {"袋", 2, "ぶくろ", Kun},
    {"大", 2, "だい", On}, {"狐", 2, "きつね", Kun}, {"粒", 2, "つぶ", Kun},
    {"煮", 2, "に", Kun}, {"屋", 2, "や", Kun}, {"箱", 2, "ばこ", Kun}, {"餅", 2, "もち", Kun},
    {"漬", 2, "づけ", Kun}, {"狩", 2, "がり", Kun}, {"焼", 2, "やき", Kun},
    {"畑", 2, "ばたけ", Kun}, {"鳩", 2, "ばと", Kun}, {"鮨", 2, "ずし", Kun},
    {"茸", 2, "たけ", Kun}, {"蟻", 2, "あり", Kun}, {"組", 2, "ぐみ", Kun},
    {"流", 2, "りゅう", On}, {"蝉", 2, "ぜみ", Kun}, {"我", 2, "が", On}, {"蒲", 2, "ぶ", On},
    {"亀", 2, "かめ", Kun}, {"鋸", 2, "のこ", Kun}, {"傘", 2, "がさ", Kun},
    {"御", 2, "ぎょ", On}, {"由", 2, "ゆう", On}, {"窯", 2, "がま", Kun},
    {"鯛", 2, "だい", Kun}, {"詰", 2, "づめ", Kun}, {"蓋", 2, "ぶた", Kun},
    {"腰", 2, "こし", Kun}, {"塚", 2, "づか", Kun}, {"股", 2, "また", Kun},
    {"蝦", 2, "えび", Kun}, {"素", 2, "そ", On}, {"毎", 2, "ごと", Kun}, {"嘘", 2, "うそ", Kun},
    {"毎", 1, "まい", On}, {"行", 1, "ぎょう", On}, {"我", 1, "わ", Kun}, {"手", 1, "て", Kun},
    {"隙", 1, "すき", Kun}, {"絹", 1, "きぬ", Kun}, {"跡", 1, "あと", Kun},
    {"舵", 1, "かじ", Kun}, {"丸", 1, "まる", Kun}, {"顎", 1, "あご", Kun},
    {"幾", 1, "いく", Kun}, {"襟", 1, "えり", Kun}, {"型", 1, "かた", Kun},
    {"軒", 1, "のき", Kun}, {"桜", 1, "さくら", Kun}, {"鋤", 1, "すき", Kun},
    {"松", 1, "まつ", Kun}, {"織", 1, "おり", Kun}, {"酢", 1, "す", Kun},
    {"鼠", 1, "ねずみ", Kun}, {"足", 1, "あし", Kun}, {"縫", 1, "ぬい", Kun},
    {"丼", 1, "どんぶり", Kun}, {"谷", 1, "たに", Kun}, {"眉", 1, "まゆ", Kun},
    {"麦", 1, "むぎ", Kun}, {"壁", 1, "かべ", Kun}, {"巻", 1, "まき", Kun},
    {"崖", 1, "がけ", Kun}, {"子", 1, "こ", Kun}, {"仔", 1, "こ", Kun}, {"升", 1, "ます", Kun},
    {"窓", 1, "まど", Kun}, {"貸", 1, "かし", Kun}, {"竹", 1, "たけ", Kun},
    {"癖", 1, "くせ", Kun}, {"替", 1, "かえ", Kun}, {"籤", 1, "くじ", Kun},
    {"茎", 1, "くき", Kun},
};
const size_t kPositionalReadingCount = std::size(kPositionalReadings);

const Affix kAffixes[] = {
    {"的", FromStart, 2, 0, "てき", false}, {"性", FromEnd, 1, 2, "せい", false},
    {"超", FromStart, 0, 2, "ちょう", false}, {"亜", FromStart, 0, 2, "あ", false},
    {"悪", FromStart, 0, 2, "あく", false}, {"園", FromStart, 2, 0, "えん", false},
    {"屋", FromEnd, 2, 0, "や", false}, {"化", FromEnd, 2, 0, "か", false},
    {"貝", FromEnd, 2, 0, "かい", true}, {"顔", FromEnd, 2, 0, "かお", true},
    {"館", FromEnd, 2, 0, "かん", false}, {"旧", FromStart, 0, 2, "きゅう", false},
    {"靴", FromEnd, 2, 0, "くつ", true}, {"型", FromEnd, 2, 0, "かた", true},
    {"圏", FromEnd, 2, 0, "けん", false}, {"語", FromEnd, 2, 0, "ご", false},
    {"工", FromEnd, 2, 0, "こう", false}, {"再", FromStart, 0, 2, "さい", false},
    {"罪", FromEnd, 2, 0, "ざい", false}, {"士", FromStart, 2, 0, "し", false},
    {"式", FromStart, 2, 0, "しき", false}, {"症", FromEnd, 2, 0, "しょう", false},
    {"製", FromEnd, 2, 0, "せい", false}, {"説", FromEnd, 2, 0, "せつ", false},
    {"先", FromEnd, 2, 0, "さき", false}, {"全", FromStart, 0, 2, "ぜん", false},
    {"前", FromStart, 0, 2, "ぜん", false}, {"組", FromEnd, 2, 0, "くみ", true},
    {"大", FromStart, 2, 0, "だい", false}, {"大", FromEnd, 0, 2, "だい", false},
    {"庁", FromStart, 2, 0, "ちょう", false}, {"版", FromEnd, 2, 0, "はん", true},
    {"非", FromStart, 0, 2, "ひ", false}, {"被", FromStart, 0, 2, "ひ", false},
    {"不", FromStart, 0, 2, "ふ", false}, {"副", FromStart, 0, 2, "ふく", false},
    {"別", FromEnd, 2, 0, "べつ", false}, {"毎", FromStart, 0, 2, "まい", false},
    {"毎", FromEnd, 2, 0, "ごと", false}, {"未", FromStart, 0, 2, "み", false},
    {"無", FromStart, 0, 2, "む", false}, {"様", FromEnd, 2, 0, "さま", false},
    {"胃", FromStart, 0, 2, "い", false}, {"鍼", FromStart, 0, 1, "はり", false},
    {"煮", FromEnd, 2, 0, "に", false}, {"鳩", FromEnd, 2, 0, "はと", true},
    {"畑", FromEnd, 2, 0, "はたけ", true}, {"漬け", FromEnd, 1, 0, "つけ", true},
    {"狩り", FromEnd, 1, 0, "がり", true}, {"焼き", FromEnd, 1, 0, "やき", true},
    {"鮨", FromEnd, 2, 0, "すし", true}, {"米", FromEnd, 2, 0, "まい", false},
    {"籤", FromEnd, 2, 0, "くじ", false}, {"祭", FromEnd, 2, 0, "さい", false},
    {"槍", FromEnd, 2, 0, "やり", false}, {"力", FromStart, 2, 2, "りょく", false},
    {"磯", FromStart, 0, 2, "いそ", false}, {"嘘", FromStart, 0, 1, "うそ", false},
    {"夏", FromStart, 0, 2, "なつ", false},
};
const size_t kAffixCount = std::size(kAffixes);

} // namespace speech
