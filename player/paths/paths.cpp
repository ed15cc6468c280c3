#include "player/paths/paths.h"

#include "base/folders.h"
#include "base/program.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/paths/limits.h"

#include <cstdio>

namespace {

constexpr const char16_t* kMotionTables[] = {u"motion_player.xml", u"motion_action.xml",
                                             u"motion_tts.xml", u"motion_sys.xml",
                                             u"motion_ttsplayer.xml"};
constexpr char16_t kKeywordTable[] = u"keyword_init.xml";

WSTRING inProgramFolder(const char16_t* name) {
    return JoinPath(GetProgramFolder(), name);
}

WSTRING dayFolder(const WSTRING& parent, int date) {
    char name[32];
    std::snprintf(name, sizeof name, "%04d%02d%02d", date / 10000, date / 100 % 100, date % 100);
    return JoinPath(parent, WSTRING::ConstructFromAnsi(name));
}

bool isOwnersOwn(const WSTRING& path) {
    const std::string found = platform::findForReading(platform::nativePath(path.view()));
    return !found.empty() && !found.starts_with(platform::shippedFolder() + "system/");
}

} // namespace

WSTRING PathShippedTable(const char16_t* name) {
    const WSTRING plain = JoinPath(PathSystemFolder(), name);
    const char16_t *moduleFolder, *language;
    GetLanguageDllName(&moduleFolder, &language);
    if (!*language || isOwnersOwn(plain))
        return plain;
    const WSTRING translated = JoinPath(JoinPath(PathSystemFolder(), language), name);
    return FileExists(translated) ? translated : plain;
}

WSTRING GetWorkBaseFolder() {
    return GetWorkFolder();
}
WSTRING PathPlayerDataFile() {
    return JoinPath(GetWorkFolder(), u"Quillon.dat");
}
WSTRING PathPlayerStateFile() {
    return JoinPath(GetWorkFolder(), u"QuillonState.dat");
}

WSTRING PathButtonComponentDll() {
    return inProgramFolder(u"KovaCommonCtrl.dll");
}
WSTRING PathControlDll() {
    return inProgramFolder(u"KovaControl.dll");
}
WSTRING PathScheduleDll() {
    return inProgramFolder(u"qzsched.dll");
}
WSTRING PathMediaListerProgram() {
    return inProgramFolder(u"medialister.exe");
}

WSTRING PathFilterParam0() {
    return inProgramFolder(u"FilterParam0.sap");
}
WSTRING PathFilterParam1() {
    return inProgramFolder(u"FilterParam1.sap");
}
WSTRING PathHelpFolder() {
    return inProgramFolder(u"help");
}
WSTRING PathModelDataFolder() {
    return inProgramFolder(u"ModelData");
}
WSTRING PathAlbumFolder() {
    return inProgramFolder(u"Album");
}
WSTRING PathMoviesFolder() {
    return inProgramFolder(u"movies");
}

WSTRING PathWorkTtsFolder() {
    return inProgramFolder(u"work/tts");
}
WSTRING PathWorkRssFolder() {
    return inProgramFolder(u"work/rss");
}
WSTRING PathWorkRadioFolder() {
    return inProgramFolder(u"work/radio");
}
WSTRING PathMediaPlayerExport() {
    return inProgramFolder(u"work/mediaplayer/mediaplayer.xml");
}
WSTRING PathOwnerImagesFolder() {
    return inProgramFolder(u"work/OwnerImages");
}

WSTRING PathSystemFolder() {
    return inProgramFolder(u"system");
}
WSTRING PathMotionTable(int index) {
    if (index < 0 || index >= int(std::size(kMotionTables)))
        return PathSystemFolder().Concat(u"/");
    return PathShippedTable(kMotionTables[index]);
}
WSTRING PathSpeechTextTable() {
    return PathShippedTable(u"tts.xml");
}
WSTRING PathRadioTable() {
    return PathShippedTable(u"radio_init.xml");
}
WSTRING PathFeedTable() {
    return PathShippedTable(u"rss_init.xml");
}
WSTRING PathKeywordTable() {
    return PathShippedTable(kKeywordTable);
}
ARRAY<WSTRING> PathAllKeywordTables() {
    ARRAY<WSTRING> paths = {JoinPath(PathSystemFolder(), kKeywordTable)};
    for (const FoundFile& language : ListFolder(PathSystemFolder())) {
        if (language.isFolder)
            paths.push_back(JoinPath(JoinPath(PathSystemFolder(), language.name), kKeywordTable));
    }
    return paths;
}
WSTRING PathWriteCheckFile() {
    return inProgramFolder(u"system/check.dat");
}
WSTRING PathSubIdTable() {
    return inProgramFolder(u"system/subid_tbl.dat");
}
WSTRING PathBlogToolTable() {
    return PathShippedTable(u"Blog_Tooltype.xml");
}
WSTRING PathDiaryCodeTable() {
    return PathShippedTable(u"DiaryCode.csv");
}
WSTRING PathDiarySentenceTable() {
    return PathShippedTable(u"DiarySentence.csv");
}
WSTRING PathDiaryImageTable() {
    return PathShippedTable(u"DiaryImage.csv");
}
WSTRING PathDiaryScribbleTable() {
    return PathShippedTable(u"DiaryScribble.csv");
}
WSTRING PathScribbleFolder() {
    return inProgramFolder(u"system/scribble");
}
WSTRING PathPoseIllustration(int index) {
    if (index < 0 || index >= GetPoseIllustrationCount())
        index = 0;
    return inProgramFolder(
        platform::toWide("system/pose_illust/illust_" + std::to_string(index) + ".jpg").c_str());
}

WSTRING PathDiaryFolder() {
    return inProgramFolder(u"diary");
}
WSTRING PathDiaryStateFile() {
    return JoinPath(PathDiaryFolder(), u"DiaryState.dat");
}
WSTRING PathDiaryTotalFile() {
    return JoinPath(PathDiaryFolder(), u"DiaryTotal.dat");
}
WSTRING PathDiaryLogFile() {
    return JoinPath(PathDiaryFolder(), u"DiaryZvkLog.xml");
}
WSTRING PathDiaryImageFolder() {
    return JoinPath(PathDiaryFolder(), u"zvk_image");
}
WSTRING PathDiaryImageDayFolder(int date) {
    return dayFolder(PathDiaryImageFolder(), date);
}
WSTRING PathDiaryImageConnect(int date) {
    return JoinPath(PathDiaryImageDayFolder(date), u"connect.jpg");
}
WSTRING PathDiaryImageStation(int date) {
    return JoinPath(PathDiaryImageDayFolder(date), u"station.jpg");
}
WSTRING PathDiaryDayFolder(int date) {
    return dayFolder(PathDiaryFolder(), date);
}
WSTRING PathDiaryDayFile_img_jpg(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"img.jpg");
}
WSTRING PathDiaryDayFile_illust_img_jpg(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"illust_img.jpg");
}
WSTRING PathDiaryDayFile_diary_dat(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"diary.dat");
}
WSTRING PathDiaryDayFile_comment_dat(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"comment.dat");
}
WSTRING PathDiaryDayFile_title_dat(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"title.dat");
}
WSTRING PathDiaryDayFile_kovaname_dat(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"kovaname.dat");
}
WSTRING PathDiaryDayFile_param_dat(int date) {
    return JoinPath(PathDiaryDayFolder(date), u"param.dat");
}

bool hasMediaFileType(const WSTRING& path) {
    const WSTRING extension = path.GetExtension();
    for (int i = 0; i < GetMediaFileTypeCount(); ++i)
        if (platform::equalsNoCase(extension.view(), GetMediaFileType(i)))
            return true;
    return false;
}
