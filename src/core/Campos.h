#pragma once

#include "core/Exibicao.h"

#include <QHash>

#include <functional>

/// How a column of the central database is shown to the operator.
struct DescricaoCampo {
    QString nome; ///< The column, in lower case.
    QString rotulo;
    int largura = 0; ///< In characters; 0 takes the room there is.
    int decimais = 2;
    /// The words for a code, such as "Dinheiro" for "DN".
    std::function<QString(const QString& codigo)> texto;
    bool visivel = true;

    /// This column of a row, with a code already in words.
    ValorExibido valor(const Linha& linha) const;
};

using DescricoesDeCampos = std::vector<DescricaoCampo>;

/// The usual look of a column. The table, which may be empty, says what its codes mean.
DescricaoCampo DescreveCampo(const QString& tabela, const QString& coluna, TipoColuna tipo = TipoColuna::Texto);

/// Every column of a query over that table, less those that hold secrets.
DescricoesDeCampos DescreveCampos(const Resultado& resultado, const QString& tabela = {});

/// The title and the width of a column.
struct Aspecto {
    const char* rotulo;
    int largura;
    int decimais = 2;
};

/// Gives a list's columns the looks that are its own, by name, and hides those that it does not show.
void DefineAspectos(DescricoesDeCampos& campos, const QHash<QString, Aspecto>& aspectos, const QStringList& ocultos);

/// Passwords and keys, which no list or log may show.
bool CampoSecreto(const QString& coluna);

/// The words for a code of a column, such as "Recebida" for `pedido.posicao` "F"; an unknown code stays as it is.
QString TextoDoCodigo(const QString& tabela, const QString& coluna, const QString& codigo);

/// A movement of the stock ledger: "Venda" for "VE", "Cnc. Venda" for "VE-".
QString TextoDoMovto(const QString& movto);

/// A payment species: "Dinheiro" for "DN".
QString TextoDaEspecie(const QString& especie);

/// Store credit, where it might be taken for the credit card.
inline const QString creditoDaLoja = "Crédito loja";
/// The species as lists on the screen call it. Papers have the short names.
QString NomeNoCaixa(const QString& especie);
/// As whoever pays calls the species: with a credit card, a meal card or PIX he is to find the card's.
QString NomeNoPagamento(const QString& especie);
