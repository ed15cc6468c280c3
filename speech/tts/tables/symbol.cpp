#include "speech/tts/symbols.h"

namespace tts {

// clang-format off
const std::array<TextPair, 236> kMoraSymbols = {{
    {"N", "xx"}, {"x", "xx"}, {"Q", "QQ"}, {"a", "aa"}, {"i", "ii"}, {"u", "uu"}, {"e", "ee"}, {"o", "oo"},
    {"ka", "ka"}, {"ki", "ki"}, {"ku", "ku"}, {"ke", "ke"}, {"ko", "ko"}, {"sa", "sa"}, {"si", "si"},
    {"su", "su"}, {"se", "se"}, {"so", "so"}, {"ta", "ta"}, {"ti", "ti"}, {"tu", "tu"}, {"te", "te"},
    {"to", "to"}, {"na", "na"}, {"ni", "ni"}, {"nu", "nu"}, {"ne", "ne"}, {"no", "no"}, {"ha", "ha"},
    {"hi", "hi"}, {"hu", "fu"}, {"he", "he"}, {"ho", "ho"}, {"ma", "ma"}, {"mi", "mi"}, {"mu", "mu"},
    {"me", "me"}, {"mo", "mo"}, {"ra", "ra"}, {"ri", "ri"}, {"ru", "ru"}, {"re", "re"}, {"ro", "ro"},
    {"ga", "ga"}, {"gi", "gi"}, {"gu", "gu"}, {"ge", "ge"}, {"go", "go"}, {"za", "za"}, {"zi", "zi"},
    {"zu", "zu"}, {"ze", "ze"}, {"zo", "zo"}, {"da", "da"}, {"di", "di"}, {"du", "du"}, {"de", "de"},
    {"do", "do"}, {"ba", "ba"}, {"bi", "bi"}, {"bu", "bu"}, {"be", "be"}, {"bo", "bo"}, {"pa", "pa"},
    {"pi", "pi"}, {"pu", "pu"}, {"pe", "pe"}, {"po", "po"}, {"va", "ba"}, {"vi", "bi"}, {"vu", "bu"},
    {"ve", "be"}, {"vo", "bo"}, {"nga", "va"}, {"ngi", "vi"}, {"ngu", "vu"}, {"nge", "ve"}, {"ngo", "vo"},
    {"ya", "ya"}, {"yu", "yu"}, {"ye", "ye"}, {"yo", "yo"}, {"kya", "Ka"}, {"kyu", "Ku"}, {"kye", "Ke"},
    {"kyo", "Ko"}, {"sha", "Sa"}, {"shi", "Si"}, {"shu", "Su"}, {"she", "Se"}, {"sho", "So"}, {"cha", "ca"},
    {"chi", "ci"}, {"chu", "cu"}, {"che", "ce"}, {"cho", "co"}, {"nya", "Na"}, {"nyu", "Nu"}, {"nye", "Ne"},
    {"nyo", "No"}, {"hya", "Ha"}, {"hyu", "Hu"}, {"hye", "He"}, {"hyo", "Ho"}, {"fya", "fuya"},
    {"fyu", "fuyu"}, {"fye", "fuye"}, {"fyo", "fuyo"}, {"mya", "Ma"}, {"myu", "Mu"}, {"mye", "Me"},
    {"myo", "Mo"}, {"rya", "Ra"}, {"ryu", "Ru"}, {"rye", "Re"}, {"ryo", "Ro"}, {"gya", "Ga"}, {"gyu", "Gu"},
    {"gye", "Ge"}, {"gyo", "Go"}, {"ja", "Ja"}, {"ji", "ji"}, {"ju", "Ju"}, {"je", "Je"}, {"jo", "Jo"},
    {"dya", "deya"}, {"dyu", "Du"}, {"dye", "diee"}, {"dyo", "deyo"}, {"bya", "Ba"}, {"byu", "Bu"},
    {"bye", "be"}, {"byo", "Bo"}, {"pya", "Pa"}, {"pyu", "Pu"}, {"pye", "Pe"}, {"pyo", "Po"}, {"tya", "teya"},
    {"tyu", "Lu"}, {"tye", "tiee"}, {"tyo", "tiyo"}, {"vya", "Ba"}, {"vyu", "Bu"}, {"vye", "Be"},
    {"vyo", "Bo"}, {"ngya", "Va"}, {"ngyu", "Vu"}, {"ngye", "Ve"}, {"ngyo", "Vo"}, {"wa", "wa"}, {"wi", "wi"},
    {"we", "we"}, {"wo", "wo"}, {"kwa", "kuwa"}, {"kwi", "kuwi"}, {"kwe", "kuwe"}, {"kwo", "kuwo"},
    {"swa", "suwa"}, {"swi", "suwi"}, {"swe", "suwe"}, {"swo", "suwo"}, {"tsa", "Ta"}, {"tsi", "Ti"},
    {"tsu", "Tu"}, {"tse", "Te"}, {"tso", "To"}, {"nwa", "nuwa"}, {"nwi", "nuwi"}, {"nwe", "nuwe"},
    {"nwo", "nuwo"}, {"fa", "Fa"}, {"fi", "Fi"}, {"fu", "fu"}, {"fe", "Fe"}, {"fo", "Fo"}, {"mwa", "muwa"},
    {"mwi", "muwi"}, {"mwe", "muwe"}, {"mwo", "muwo"}, {"rwa", "ruwa"}, {"rwi", "ruwi"}, {"rwe", "ruwe"},
    {"rwo", "ruwo"}, {"gwa", "guwa"}, {"gwi", "guwi"}, {"gwe", "guwe"}, {"gwo", "guwo"}, {"zwa", "zuwa"},
    {"zwi", "zuwi"}, {"zwe", "zuwe"}, {"zwo", "zuwo"}, {"dwa", "duwa"}, {"dwi", "duwi"}, {"dwe", "duwe"},
    {"dwo", "duwo"}, {"bwa", "buwa"}, {"bwi", "buwi"}, {"bwe", "buwe"}, {"bwo", "buwo"}, {"pwa", "puwa"},
    {"pwi", "puwi"}, {"pwe", "puwe"}, {"pwo", "puwo"}, {"twa", "tuwa"}, {"twi", "tuwi"}, {"twe", "tuwe"},
    {"two", "tuwo"}, {"vwa", "buwa"}, {"vwi", "buwi"}, {"vwe", "buwe"}, {"vwo", "buwo"}, {"ngwa", "vuwa"},
    {"ngwi", "vuwi"}, {"ngwe", "vuwe"}, {"ngwo", "vuwo"}, {"k#a", "kA"}, {"k#i", "kI"}, {"s#i", "sI"},
    {"t#i", "tI"}, {"h#i", "hI"}, {"p#i", "pI"}, {"sh#i", "SI"}, {"ch#i", "cI"}, {"ts#i", "TI"},
    {"f#i", "fI"}, {"k#u", "kU"}, {"s#u", "sU"}, {"t#u", "tU"}, {"h#u", "fU"}, {"p#u", "pU"}, {"sh#u", "SU"},
    {"ch#u", "cU"}, {"ts#u", "TU"}, {"f#u", "fU"}, {"k#o", "kO"}, {"|", "|"},
}};

const std::array<PitchStep, 40> kPitchSteps = {{
    {"s-9", -6}, {"s-8", -4}, {"s-7", -5}, {"s-6", -3}, {"s-5", -2}, {"s-4", -1}, {"s-3", 0}, {"s-2", 1},
    {"s-1", 1}, {"s0", 1}, {"s+1", 2}, {"s+2", 2}, {"s+3", 2}, {"s+4", 2}, {"s+5", 2}, {"s+6", 2}, {"s+7", 2},
    {"s+8", 2}, {"s+9", 2}, {"s+10", 2}, {"-9", -3}, {"-8", -3}, {"-7", -3}, {"-6", -3}, {"-5", -2},
    {"-4", -2}, {"-3", -2}, {"-2", -1}, {"-1", 0}, {"0", 0}, {"+1", 0}, {"+2", 1}, {"+3", 1}, {"+4", 2},
    {"+5", 2}, {"+6", 3}, {"+7", 4}, {"+8", 5}, {"+9", 7}, {"+10", 7},
}};
// clang-format on

} // namespace tts
