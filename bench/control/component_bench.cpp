// What the component adds to the bare work. The link client is played, so that nothing waits.

#include <deque>

#include "bench/ratio.h"
#include "linkclient/lumex.h"
#include "platform/media/jpeg.h"
#include "tests/control/rig.h"

namespace {

constexpr int kReport = 6145;

/// The least that brings a notice to a callback: a window, a queue.
struct PlainQueue {
    PlainQueue() {
        RegisterClass({.name = u"PlainQueue", .proc = proc});
        window =
            CreateWindowEx(0, u"PlainQueue", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
        SetWindowLongPtr(window, GWLP_USERDATA, reinterpret_cast<intptr_t>(this));
    }
    static LRESULT proc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
        auto* self = reinterpret_cast<PlainQueue*>(GetWindowLongPtr(window, GWLP_USERDATA));
        if (!self || message != kLinkInputSemantics)
            return DefWindowProc(window, message, wParam, lParam);
        self->waiting.push_back(kReport);
        while (!self->waiting.empty()) {
            self->callback(self->waiting.front());
            self->waiting.pop_front();
        }
        return 0;
    }

    HWND window = 0;
    std::deque<int> waiting;
    std::function<void(int)> callback;
};

} // namespace

int main(int argc, char** argv) {
    const int rounds = bench::isBrief(argc, argv) ? 3 : 21;
    Rig rig;
    rig.connect();
    rig.link.log = nullptr;

    constexpr int kEvents = 10'000;
    long heard = 0;
    rig.onHostEvent = [&](int event, int, int, intptr_t) {
        heard += event;
        rig.log.clear();
    };
    PlainQueue plain;
    plain.callback = [&](int event) {
        heard += event;
        rig.log.clear();
    };
    const HWND observer = rig.link.observer;
    rig.link.code = kReport;
    const auto send = [&](HWND to) {
        for (int i = 0; i < kEvents; ++i)
            SendMessage(to, kLinkInputSemantics, WPARAM(FakeLink::kSlot) << 16, 0);
    };
    bench::compare(
        "10000 reports to the host / through a plain queue", rounds, [&] { send(observer); },
        [&] { send(plain.window); });

    constexpr int kWidth = 208, kHeight = 160, kPictures = 200;
    std::vector<uint8_t> pixels(kWidth * kHeight * 3);
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = uint8_t(i * i / 977 + i / 60);
    rig.link.picture = platform::encodeJpeg(pixels, kWidth, kHeight, 80);
    bench::compare(
        "200 camera pictures to the host / decoded alone", rounds,
        [&] {
            for (int i = 0; i < kPictures; ++i)
                rig.link.notify(kLinkImageUpdate, 0, LPARAM(rig.link.picture.size()));
        },
        [&] {
            for (int i = 0; i < kPictures; ++i)
                platform::decodeJpeg(rig.link.picture, pixels);
        });
    return heard > 0 ? 0 : 1;
}
