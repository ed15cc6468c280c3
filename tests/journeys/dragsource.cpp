// Another program, as a file manager or a browser is one: from its small window in the corner of
// the screen the pointer drags the files or the link that its arguments name. Its title says
// when the window under the pointer would take them.

#include <QApplication>
#include <QDrag>
#include <QMimeData>
#include <QUrl>
#include <QWidget>

namespace {

class Source : public QWidget {
    void mouseMoveEvent(QMouseEvent*) override {
        QList<QUrl> places;
        for (const QString& argument : QApplication::arguments().mid(1))
            places += argument.startsWith('/') ? QUrl::fromLocalFile(argument) : QUrl(argument);
        auto* data = new QMimeData; // the drag's own
        data->setUrls(places);
        data->setText(places.first().toString());
        auto* drag = new QDrag(this);
        drag->setMimeData(data);
        connect(drag, &QDrag::actionChanged, this, [this](Qt::DropAction action) {
            setWindowTitle(action == Qt::IgnoreAction ? "Refused" : "Welcome");
        });
        drag->exec(Qt::CopyAction | Qt::LinkAction);
    }
};

} // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    Source source;
    source.setWindowFlags(Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint);
    source.setWindowTitle("Drag source");
    source.setGeometry(0, 0, 80, 80);
    source.show();
    return application.exec();
}
