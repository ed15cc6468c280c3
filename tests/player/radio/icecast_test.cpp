#include "tests/player/radio/icecast.h"

#include "platform/media/sound_file.h"
#include "platform/text/unicode.h"
#include "player/radio/download_http.h"
#include "player/radio/download_media_path.h"

#include <gtest/gtest.h>

namespace {

ARRAY<PLAYLIST_RECORD> search(const std::string& address) {
    DOWNLOADHTTPASX1::DOWNLOAD_HTTP worker;
    EXPECT_TRUE(worker.Start(platform::toWide(address).c_str()));
    worker.Wait();
    return worker.GetResults();
}

double pitchOfStation(const PLAYLIST_RECORD& list, size_t station) {
    constexpr int kRate = 48000;
    DOWNLOADASX1::DOWNLOAD_MEDIA_PATH walk;
    EXPECT_TRUE(walk.Start(list.sourceUrl, list.entries.at(station).path));
    walk.Wait();
    platform::SoundFile stream(kRate);
    if (!stream.open(platform::toUtf8(walk.GetResult().view())))
        return 0;
    std::vector<int16_t> left;
    for (int16_t frame[2]; left.size() < kRate && stream.read(frame, 1) == 1;)
        left.push_back(frame[0]);
    return pitchOf(std::span<const int16_t>(left).subspan(left.size() / 2), kRate);
}

} // namespace

TEST(Icecast, ItsStationsAreFoundByTheirListsAndSound) {
    Icecast icecast;
    ASSERT_TRUE(icecast.start());
    const HttpServer site([&](const auto&) { return HttpServer::answer(icecast.asxList()); });

    const auto all = search(site.address("/all.asx"));
    ASSERT_EQ(all.size(), 1u);
    for (size_t i = 0; i < std::size(Icecast::kStations); ++i) {
        const Icecast::Station& station = Icecast::kStations[i];
        EXPECT_NEAR(pitchOfStation(all[0], i), station.pitch, 10) << station.mount;
        const auto own = search(icecast.address(station.mount) + ".m3u");
        ASSERT_EQ(own.size(), 1u) << station.mount;
        EXPECT_NEAR(pitchOfStation(own[0], 0), station.pitch, 10) << station.mount;
    }
    EXPECT_TRUE(search(icecast.address("/status.xsl")).empty());
    EXPECT_TRUE(search(icecast.address("/mp3.xspf")).empty());
}
