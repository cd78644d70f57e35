#pragma once

#include <QByteArray>
#include <QString>

#include <optional>

/// What tells that a file was replaced or written to.
struct CarimboArquivo {
    quint64 identidade = 0;
    qint64 tamanho = 0;
    qint64 alterado = 0;

    bool operator==(const CarimboArquivo&) const = default;
};

/// Nothing for a missing file.
std::optional<CarimboArquivo> CarimboDe(const QByteArray& caminho);

/// An existing file, open for reading and writing at any place, without buffers. Failures throw `Erro` with its name.
class Descritor {
public:
    explicit Descritor(QString arquivo);
    ~Descritor();
    Descritor(const Descritor&) = delete;
    Descritor& operator=(const Descritor&) = delete;

    CarimboArquivo carimbo() const;
    QByteArray le(qint64 posicao, qsizetype tamanho) const;
    void escreve(qint64 posicao, QByteArrayView bytes);
    void trunca(qint64 tamanho);
    void sincroniza();

    /// Takes the file's advisory lock; false while another program holds it.
    bool trava();
    void destrava();

private:
    [[noreturn]] void falha(const char* acao) const;

    QString m_arquivo;
    int m_numero;
};
