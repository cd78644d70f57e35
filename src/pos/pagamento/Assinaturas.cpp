/*
 * Derives a check code from a row of the off-line tables: chosen fields are written as text,
 * joined with '|', hashed with SHA-256, and part of the hex digits goes through EmbaralhaTexto.
 * The functions for each kind of row only choose the fields, so changing their order or text
 * format changes the code of the same row.
 */
#include "pos/pagamento/Assinaturas.h"

#include "core/Embaralhador.h"
#include "platform/Digest.h"
#include "platform/Formatos.h"

namespace {

constexpr int tamanhoAssinatura = 39;

QString numero(int valor)
{
    return QString::number(valor);
}

} // namespace

QString EmbaralhaAssinatura(const QStringList& campos)
{
    const QByteArray resumo = Sha256(campos.join('|').toUtf8());
    const QString digitos = QString::fromLatin1(resumo.toHex().toUpper().left(tamanhoAssinatura));
    // The 39 digits come from the first 20 of the hash's 32 bytes, so this last byte is not among
    // them.
    return EmbaralhaTexto(digitos, quint8(resumo.back()));
}

QString AssinaturaMovpdv(const MovpdvDbf& movimento)
{
    return EmbaralhaAssinatura({numero(movimento.codigo), movimento.movto.left(2), movimento.especie.left(2),
                                numero(movimento.ncaixa), numero(movimento.coduser), numero(movimento.controle),
                                movimento.valor.texto(), FormataDataHora(movimento.dtstatus)});
}

QString AssinaturaVenda(const VendaDbf& venda)
{
    return EmbaralhaAssinatura({numero(venda.codigo), numero(venda.resp), numero(venda.clidep), venda.condicao,
                                numero(venda.codsup), venda.descacres.texto(), venda.valor.texto()});
}

QString AssinaturaReceber(const ReceberDbf& parcela)
{
    return EmbaralhaAssinatura({numero(parcela.codigo), parcela.docto, numero(parcela.parcela), parcela.valor.texto(),
                                FormataData(parcela.vencto)});
}
