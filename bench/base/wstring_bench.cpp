// WSTRING against the standard string, where the program spends its time with text: handing texts
// on, and putting them together.
#include "base/wstring.h"
#include "bench/ratio.h"

#include <string>
#include <vector>

namespace {

constexpr const char16_t* kTitle = u"The title of a song as it stands in a media library";

template <class Text>
size_t copyLists(const std::vector<Text>& titles, int times) {
    size_t count = 0;
    for (int i = 0; i < times; ++i) {
        const std::vector<Text> copy = titles;
        count += copy.size();
    }
    return count;
}

} // namespace

int main(int argc, char** argv) {
    const bool brief = bench::isBrief(argc, argv);
    const int rounds = brief ? 3 : 21, times = brief ? 10 : 200;
    volatile size_t sink = 0;

    const std::vector<WSTRING> own(1000, kTitle);
    const std::vector<std::u16string> standard(1000, kTitle);
    bench::compare(
        "copying a list of 1000 texts", rounds, [&] { sink = copyLists(own, times); },
        [&] { sink = copyLists(standard, times); });

    bench::compare(
        "appending words to one text", rounds,
        [&] {
            for (int i = 0; i < times; ++i) {
                WSTRING text;
                for (int j = 0; j < 1000; ++j)
                    text.Append(u"word ");
                sink = size_t(text.GetLength());
            }
        },
        [&] {
            for (int i = 0; i < times; ++i) {
                std::u16string text;
                for (int j = 0; j < 1000; ++j)
                    text.append(u"word ");
                sink = text.size();
            }
        });

    bench::compare(
        "joining a folder and a name", rounds,
        [&] {
            for (int i = 0; i < times * 1000; ++i)
                sink = size_t(own[0].Concat(u"/name.mp3").GetLength());
        },
        [&] {
            for (int i = 0; i < times * 1000; ++i)
                sink = (standard[0] + u"/name.mp3").size();
        });
}
