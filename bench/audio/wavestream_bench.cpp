// Peak tables of five minutes of sound, and the pictures that they are for.
#include "bench/ratio.h"

#include "audio/wavestream/wavestreamctrlfile.h"
#include "audio/wavestream/wavestreamwriter.h"
#include "platform/files/files.h"
#include "platform/text/unicode.h"

#include <cmath>

int main(int argc, char** argv) {
    const bool isBrief = bench::isBrief(argc, argv);
    const uint32_t frames = 48000u * (isBrief ? 10 : 300);
    const std::string file = platform::makeTemporaryFile("bench", ".raw");
    const WSTRING path = platform::toWide(file);
    {
        std::vector<float> sound(48000);
        for (size_t i = 0; i < sound.size(); ++i)
            sound[i] = float(std::sin(double(i) * 0.05));
        const float* const channels[] = {sound.data(), sound.data()};
        RAWSTREAMWRITER writer;
        if (!writer.Open(path, 48000, 2, frames))
            return 1;
        for (uint32_t i = 0; i < frames; i += 48000)
            writer.WriteFrames(48000, channels);
        if (!writer.Finish())
            return 1;
    }
    constexpr uint32_t kStep = 102400;
    bench::compare(
        "Building the tables, against reading the file once", isBrief ? 1 : 9,
        [&] {
            WAVESTREAMTABLEBUILDER builder;
            double progress = 0;
            bool done = false;
            builder.Create(path, 100);
            while (!done && builder.Step(&progress, &done, kStep)) {
            }
        },
        [&] {
            RAWSTREAMREADER reader;
            reader.Open(path);
            for (uint32_t i = 0; i < frames; i += kStep)
                reader.ReadInterleaved(i, std::min(kStep, frames - i));
        });

    WAVESTREAMCTRLFILE stream;
    if (!stream.Open(path, 1'000'000))
        return 1;
    const auto columns = [&](int64_t framesPerColumn) {
        Peak peaks[2];
        for (int64_t i = 0; i < 1000; ++i)
            stream.GetPeakForSpan(i * framesPerColumn, (i + 1) * framesPerColumn, peaks);
    };
    bench::compare(
        "1000 columns of the whole, against 1000 of a few ms", isBrief ? 1 : 99,
        [&] { columns(frames / 1001); }, [&] { columns(5); });

    for (const WSTRING& each : {path, PeakHeader::pathOf(path), PeakHeader::levelPath(path, 0),
                                PeakHeader::levelPath(path, 1), PeakHeader::levelPath(path, 2)})
        std::remove(platform::toUtf8(each.view()).c_str());
}
