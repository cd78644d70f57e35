#pragma once

#include <QStringList>

#include <vector>

/// One thing the authority agreed to.
struct Assento {
    QString tipo;  ///< "authorised", "denied", "cancelled", "corrected", "voided" or, of a batch, "received".
    QString chave; ///< Of a voiding, its Id; of a letter or a batch, the key and its number.
    QString protocolo;
    QString momento;
    QString cStat;
    QString numeracao; ///< Environment, CNPJ, model and series: what numbers are unique within.
    int primeiro = 0;
    int ultimo = 0;
    QString digest;
};

/// The authority's memory: "livro.tsv" in its folder, one `Assento` a line, and each document received in "notas/".
class Livro {
public:
    explicit Livro(const QString& pasta);

    /// Gives the entry its protocol number and its moment.
    Assento assenta(Assento assento, const QString& documento);

    const Assento* porChave(const QString& tipo, const QString& chave) const;
    const Assento* porProtocolo(const QString& tipo, const QString& protocolo) const;
    /// An entry of that kind that takes any of the numbers.
    const Assento* porNumero(const QString& tipo, const QString& numeracao, int primeiro, int ultimo) const;
    QString documento(const Assento& assento) const;

private:
    QString arquivoDe(const Assento& assento) const;

    QString m_pasta;
    std::vector<Assento> m_assentos;
};

/// Now, in Brasília time.
QString AgoraNaSefaz();

/// Moves the authority's clock from the machine's by the seconds that the folder's file "relogio" holds.
void AcertaRelogioDaSefaz(const QString& pasta);
