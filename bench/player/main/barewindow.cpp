// The least that a program with a window costs.

#include <QApplication>
#include <QLabel>

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    QLabel label("Hello");
    label.setWindowTitle("Bare");
    label.show();
    return application.exec();
}
