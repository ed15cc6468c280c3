#include "recorder.h"
#include "videowriter/segment.h"

namespace {

TEST(LongRecording, StaysInStepForTenMinutesOfRotatingFilms) {
    queryDiskSpace = [](const std::string&, DiskSpace* out) {
        *out = {100ull << 30, 50ull << 30};
        return true;
    };
    for (const int kind : {0, int(QZVWF_WRITEASF)}) {
        Recorder recorder(kind ? "long-asf" : "long-avi");
        recorder.params.flags |= kind;
        recorder.params.timelimit = 180 * kSecond;
        recorder.writer->PutActive(1);
        ASSERT_EQ(recorder.open(), S_OK);
        recorder.feed(600);
        recorder.writer->Close();
        const auto films = recorder.films();
        ASSERT_EQ(films.size(), 4u);
        EXPECT_EQ(recorder.thumbnails().size(), 4u);
        for (size_t i = 0; i < films.size(); ++i) {
            EXPECT_NEAR(Recorder::lengthOf(films[i], "v"), i < 3 ? 180 : 60, 0.5);
            Recorder::expectInStep(films[i]);
        }
    }
}

} // namespace
