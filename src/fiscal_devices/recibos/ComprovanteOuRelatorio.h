#pragma once

#include "devices/Comprovante.h"
#include "till_state/Caixa.h"

/// Prints a text where this till prints: as a receipt, not cut, or as a management report of the fiscal printer, which
/// begins with `abertura` and ends with `assinatura` and the operator. Answers whether it came out.
struct ComprovanteOuRelatorio {
    QString titulo;
    Cabecalho cabecalho = Cabecalho::DaLoja;
    QStringList abertura;
    QString assinatura = "--\nOperador:  ";
    QString seDesistir; ///< See `ImprimeComprovante`.

    bool imprime(Caixa& caixa, const QStringList& linhas) const;
};

/// Runs what composes and prints a receipt; after a failure, its own message is followed by this one.
bool ComAvisoDeFalha(const QString& aviso, const std::function<void()>& emissao);

/// The first row of a movement; without one the operation ends with the message.
MovpdvDbf ExigeMovimento(BaseOffLine& dmECF, int codigo, const QString& mensagem);

/// The items of a sale or return that were not cancelled.
std::vector<ItemDbf> ItensValidos(std::vector<ItemDbf> itens);

/// "001 7891000100103 LEITE CONDENSADO"
QString LinhaDoItem(int numero, const ItemDbf& item, int larguraDoNome = colunasComprovante);

/// The name and document of a customer of the off-line store, and the seller when the till records sellers.
QStringList LinhasDoCliente(BaseOffLine& dmECF, int cliente, const QString& vendedor);
