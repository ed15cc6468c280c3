// A skinned window against one plain widget that draws the same pictures.
#include "bench/ratio.h"
#include "ui/skin/imagebutton.h"

#include <QApplication>
#include <QPainter>
#include <QWidget>

#include <memory>

namespace {

constexpr int kWidth = 800, kHeight = 480, kButtons = 20, kSide = 40;

POINT place(int button) {
    return {30 + button % 10 * 74, 60 + button / 10 * 200};
}

ui::Image drawn(int width, int height, bool round) {
    platform::Raster raster(width, height, platform::Raster::Kind::Alpha);
    const COLORREF fill = RGB(50, 120, 130), ground = RGB(38, 46, 56);
    if (round)
        raster.context().drawEllipse({0, 0, width, height}, nullptr, &fill);
    else
        raster.context().fillRect({0, 0, width, height}, ground);
    const QImage rgba = raster.image().convertToFormat(QImage::Format_RGBA8888);
    const SIZE size{width, height};
    return ui::Image::adopt(CreateImageFromPixels(&size, rgba.constBits()));
}

class Panel : public XS_IMAGEBASE_wndtype1base2 {
public:
    Panel(const ui::Image& ground, const ui::Image& button) : button_(button) {
        SetImageOnly(ground.ref());
        RegisterClass(nullptr, u"BenchPanel");
        Create(0, WS_POPUP, 0, 0, {}, 0);
        for (int i = 0; i < kButtons; ++i) {
            XS_IMAGEBUTTON_imagebutton2& each = buttons_[i];
            each.RegisterClass(nullptr, ImageButtonKind::Push);
            for (int state = 0; state < 8; ++state)
                each.SetStateImage(0, state, button.ref(), false);
            each.Create(0, WS_CHILD | WS_VISIBLE, place(i).x, place(i).y, this, i);
        }
        DrawBackground();
        Show(true);
        platform::pumpWaiting();
    }
    void repaint() {
        Invalidate(nullptr, false);
        for (XS_IMAGEBUTTON_imagebutton2& each : buttons_)
            each.Invalidate(nullptr, false);
        platform::pumpWaiting(); // each window paints itself, then all of it reaches the screen
    }
    /// As after a change: the surfaces are drawn anew as well.
    void redraw() {
        DrawBackground();
        Redraw();
        for (XS_IMAGEBUTTON_imagebutton2& each : buttons_)
            each.SetStateImage(0, 0, button_.ref(), false);
        platform::pumpWaiting();
    }

private:
    ui::Image button_;
    XS_IMAGEBUTTON_imagebutton2 buttons_[kButtons];
};

class Plain : public QWidget {
public:
    Plain(const ui::Image& ground, const ui::Image& button)
        : ground_(ground.raster().image()), button_(button.raster().image()) {
        setWindowFlag(Qt::FramelessWindowHint);
        setFixedSize(kWidth, kHeight);
        show();
        QApplication::processEvents();
    }

private:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.drawImage(0, 0, ground_);
        for (int i = 0; i < kButtons; ++i)
            painter.drawImage(place(i).x, place(i).y, button_);
    }
    QImage ground_, button_;
};

} // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    platform::Font::get({}).width(u"a"); // starts the display layer
    const ui::Image ground = drawn(kWidth, kHeight, false), button = drawn(kSide, kSide, true);
    Panel ours(ground, button);
    Plain theirs(ground, button);
    if (GrabWindow(ours.GetHwnd()).image().convertToFormat(QImage::Format_RGB32) !=
        theirs.grab().toImage().convertToFormat(QImage::Format_RGB32)) {
        std::puts("the two windows look different");
        return 1;
    }
    const int rounds = bench::isBrief(argc, argv) ? 20 : 500;
    bench::compare(
        "skinned window with 20 buttons: all paint anew", rounds, [&] { ours.repaint(); },
        [&] { theirs.repaint(); });
    bench::compare(
        "the same, all drawn anew", rounds, [&] { ours.redraw(); }, [&] { theirs.repaint(); });
    bench::compare(
        "the same, uncovered by another window", rounds, [&] { ours.Update(); },
        [&] { theirs.repaint(); });
}
