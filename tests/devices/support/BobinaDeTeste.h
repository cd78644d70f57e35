#pragma once

#include <QStringList>

/// Makes the receipt printer an ELGIN, with cutter and drawer, whose paper is a file of the program folder. Create it
/// once the store is loaded.
class BobinaDeTeste {
public:
    static inline const QByteArray corte = QByteArray::fromHex("1D 56 00");
    static inline const QByteArray gaveta = QByteArray::fromHex("1B 70 00 64 C8");

    BobinaDeTeste();
    /// With `PDV_TOUR_DIR` set, the paper is kept in its prints/ under the test's name.
    ~BobinaDeTeste();

    QByteArray bytes() const;
    /// What is on the paper, without the printer's commands. Accents do not reach it.
    QStringList linhas() const;
    QString texto() const { return linhas().join('\n'); }
    int cortes() const { return int(bytes().count(corte)); }
    int aberturasDaGaveta() const { return int(bytes().count(gaveta)); }

    /// Tears off what was printed.
    void limpa();

private:
    QString m_arquivo;
};
