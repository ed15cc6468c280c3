#include "standin/web.h"

#include <gtest/gtest.h>

#include <regex>

#include "platform/media/jpeg.h"

namespace {

std::vector<std::string> namesIn(const std::string& page, const char* pattern) {
    const std::regex name(pattern);
    std::vector<std::string> out;
    for (std::sregex_iterator at(page.begin(), page.end(), name), end; at != end; ++at)
        out.push_back((*at)[1]);
    return out;
}

} // namespace

TEST(WebPages, ListOnlyWhatIsThere) {
    constexpr char kFile[] = "<FILENAME>([^<]+)</FILENAME>";
    const auto days = namesIn(standin::pageOf("/DIARY/AIFILES.XML", "Rex"), kFile);
    EXPECT_GE(days.size(), 2u);
    for (const auto& day : days)
        EXPECT_NE(standin::pageOf("/DIARY/" + day, "Rex").find("<BALL>"), std::string::npos) << day;

    auto photos = namesIn(standin::pageOf("/DIARY/IMGFILES.XML", "Rex"), kFile);
    const auto album = namesIn(standin::pageOf("/ALBUM/ALBUM.FRM", "Rex"), "/PHOTO/(THM[^\"]+)");
    EXPECT_EQ(album.size(), 1u);
    photos.insert(photos.end(), album.begin(), album.end());
    for (const auto& photo : photos) {
        const std::string jpeg = standin::pageOf("/PHOTO/" + photo, "Rex");
        EXPECT_TRUE(
            platform::readJpegInfo({reinterpret_cast<const uint8_t*>(jpeg.data()), jpeg.size()}))
            << photo;
    }
    EXPECT_EQ(standin::pageOf("/DIARY/DAY9.XML", "Rex"), "");
    EXPECT_EQ(standin::pageOf("/../secret", "Rex"), "");
}
