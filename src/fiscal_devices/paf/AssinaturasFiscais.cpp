#include "fiscal_devices/paf/AssinaturasFiscais.h"

#include "core/Embaralhador.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

QString codigoDe(const QStringList& campos)
{
    return EmbaralhaTexto(campos.join(QString()).trimmed());
}

QString decimal(int numero)
{
    return QString::number(numero);
}

} // namespace

QString fisco_AssinaturaVendaItem(const ItemAssinado& i)
{
    return codigoDe({decimal(i.produto), CurrToStr(i.unitario), CurrToStr(i.quant), CurrToStr(i.subtotal),
                     i.un.trimmed(), decimal(i.item)});
}

QString fisco_AssinaturaDocumentoEcf(const DocumentoAssinado& d)
{
    return codigoDe({decimal(d.ecfcod), decimal(d.ccf), decimal(d.coo), decimal(d.venda), decimal(d.gnf),
                     decimal(d.cdc), d.flagOp.trimmed(), FormataDataHora(d.fim)});
}

QString fisco_AssinaturaTotalizador(const TotalizadorAssinado& t)
{
    return codigoDe(
        {ComZeros(8, t.codigo), ComZeros(3, t.indice), ComZeros(4, t.aliquota.paraInteiro(2)), decimal(t.tipoOp)});
}

QString fisco_AssinaturaReducaoZ(const ReducaoAssinada& r)
{
    return fisco_InicioAssinaturaReducaoZ(r.ecfcod, r.crz)
        + codigoDe({ComZeros(6, r.coo), ComZeros(4, r.cro), r.movimento.toString("ddMMyy"),
                    r.emissao.toString("ddMMyyHHmmss"), CurrToStr(r.vendaBruta)});
}

QString fisco_InicioAssinaturaReducaoZ(int ecfcod, int crz)
{
    return codigoDe({ComZeros(6, ecfcod), ComZeros(4, crz)});
}

QString fisco_AssinaturaEcf(int ncaixa, const QString& numeroDeSerie)
{
    return codigoDe({decimal(ncaixa), numeroDeSerie});
}

QString fisco_AssinaturaVenda(Currency total, bool cancelada)
{
    return codigoDe({CurrToStr(total), cancelada ? "S" : "N"});
}
