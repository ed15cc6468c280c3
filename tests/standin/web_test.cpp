#include "standin/web.h"

#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "platform/media/jpeg.h"
#include "standin/diary.h"

namespace {

using namespace standin;

std::vector<std::string> namesIn(const std::string& page, const char* pattern) {
    const std::regex name(pattern);
    std::vector<std::string> out;
    for (std::sregex_iterator at(page.begin(), page.end(), name), end; at != end; ++at)
        out.push_back((*at)[1]);
    return out;
}

Options bornOnNewYear(int today) {
    Options options;
    options.address.clear();
    options.startDay = 20260101;
    options.today = today;
    return options;
}

int widthOf(const std::string& jpeg) {
    const auto info =
        platform::readJpegInfo({reinterpret_cast<const uint8_t*>(jpeg.data()), jpeg.size()});
    return info ? info->width : 0;
}

constexpr char kFile[] = "<FILENAME>([^<]+)</FILENAME>";

} // namespace

TEST(WebPages, ListOnlyWhatIsThere) {
    Options options = bornOnNewYear(20260112);
    options.owners = 2;
    const std::string list = pageOf("/DIARY/IMGFILES.XML", options);
    EXPECT_EQ(namesIn(list, "(<PHOTO ID[^>]*>\n<ENTRY>)").size(), 6u) << "each kind has one";
    std::set<std::string> pictures;
    for (const auto& photo : namesIn(list, kFile)) {
        const std::string jpeg = pageOf("/PHOTO/" + photo, options);
        EXPECT_EQ(widthOf(jpeg), 412) << photo;
        EXPECT_TRUE(pictures.insert(jpeg).second) << photo;
    }
    const auto owners = namesIn(pageOf("/ALBUM/ALBUM.FRM", options), "src=\"([^\"]+)");
    EXPECT_EQ(owners.size(), 2u);
    for (const auto& path : owners)
        EXPECT_EQ(widthOf(pageOf(path, options)), 104) << path;
    for (const char* path : {"/DIARY/20260113.XML", "/DIARY/20251231.XML", "/DIARY/20260230.XML",
                             "/PHOTO/IMG50001.JPG", "/PHOTO/THM", "/../secret", ""})
        EXPECT_EQ(pageOf(path, options), "") << path;
}

TEST(WebPages, AYearHasEveryDeedAndNoDayChangesAfterwards) {
    const Options year = bornOnNewYear(20261231), spring = bornOnNewYear(20260401);
    const auto days = namesIn(pageOf("/DIARY/AIFILES.XML", year), kFile);
    EXPECT_GT(days.size(), 280u);
    EXPECT_LT(days.size(), 355u) << "on some days it is switched off";
    std::set<std::string> done;
    for (const auto& day : days) {
        const std::string page = pageOf("/DIARY/" + day, year);
        EXPECT_EQ(pageOf("/DIARY/" + day, spring), day <= "20260401.XML" ? page : "") << day;
        const size_t from = page.find("<BEHAVIOR>"), to = page.find("</BEHAVIOR>");
        for (size_t at = page.find("</", from); at < to; at = page.find("</", at + 1))
            if (page.compare(at - 2, 2, ">0") != 0)
                done.insert(page.substr(at, page.find('>', at) - at));
    }
    EXPECT_EQ(done.size(), 67u);
}
