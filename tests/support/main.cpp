#include <QApplication>

#include <gmock/gmock.h>

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("TZ", "America/Sao_Paulo");
    testing::InitGoogleMock(&argc, argv);
    const QApplication aplicacao(argc, argv);
    return RUN_ALL_TESTS();
}
