/*
 * Prints free text on the fiscal printer, as a receipt linked to a coupon or as a management
 * report. The register tells the two apart: `imprime` and `fecha` look up the type of the current
 * document to choose the printer command. Opening a document therefore has to record it, and
 * closing it has to stamp its row, which also resets `CooDocumentoAtual`.
 */
#include "fiscal_devices/ecf/TextoEcf.h"

#include "core/Operador.h"
#include "devices/Comprovante.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"

namespace {

// An unfinished coupon is cancelled first. The receipt is recorded just when the printer has
// opened it.
bool abreVinculado(Caixa& caixa, const QString& forma, int coo, Currency valor)
{
    OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
    return Ecf(caixa).ecf_AbreComprovanteNaoFiscalVinculado(forma, valor, coo)
        && RegistraDocumentoEcfOp(caixa, MovtoEcf::vinculado);
}

bool ehTexto(const QString& tipo)
{
    return tipo == MovtoEcf::vinculado || tipo == MovtoEcf::gerencial;
}

// Without a current document it falls back on the printer's own last number. A linked receipt has
// its own closing command; whatever else is found is closed as a report.
bool fecha(Caixa& caixa)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    const int aberto = caixa.ecf.CooDocumentoAtual;
    const int coo = aberto != 0 ? aberto : ecf.ecf_NumeroCupom();
    const QString tipo = PegaMovtoEcfOp(caixa, coo);
    const bool fechado =
        tipo == MovtoEcf::vinculado ? ecf.ecf_FechaComprovanteNaoFiscalVinculado() : ecf.ecf_FechaRelatorioGerencial();
    // Stamping an open coupon would pass it off as finished.
    if (ehTexto(tipo) && (fechado || aberto != 0))
        GravaDataHoraDocumentoEcfOp(caixa, coo);
    return fechado;
}

// The first text of a report finds `CooDocumentoAtual` at 0 and records the document; later texts
// find it set and skip that step.
bool imprime(Caixa& caixa, const QString& texto, const QString& titulo)
{
    const int aberto = caixa.ecf.CooDocumentoAtual;
    if (PegaMovtoEcfOp(caixa, aberto) == MovtoEcf::vinculado)
        return Ecf(caixa).ecf_UsaComprovanteNaoFiscalVinculado(texto);
    return Ecf(caixa).ecf_RelatorioGerencial(texto, titulo)
        && (aberto != 0 || RegistraDocumentoEcfOp(caixa, MovtoEcf::gerencial));
}

} // namespace

bool ImprimeTextoEcf(Caixa& caixa, const QString& texto, const QString& formaOuTitulo, int cooDoCupom, Currency valor)
{
    const bool semTexto = texto == TextoNuloEcf;
    if (formaOuTitulo == TextoNuloEcf)
        return semTexto ? fecha(caixa) : imprime(caixa, texto, {});
    // Both a payment form and a coupon number are needed to open a linked receipt. With "linha",
    // "TITULO" and a COO of 0 nothing is opened here, and `imprime` takes "TITULO" as the report's
    // title.
    const bool vinculado =
        !formaOuTitulo.isEmpty() && cooDoCupom > 0 && abreVinculado(caixa, formaOuTitulo, cooDoCupom, valor);
    return semTexto ? vinculado : imprime(caixa, texto, formaOuTitulo);
}

bool ImprimeGerencialEcf(Caixa& caixa, const QStringList& textos, const QString& titulo)
{
    const bool impresso =
        std::ranges::all_of(textos, [&](const QString& texto) { return imprime(caixa, texto, titulo); });
    // `fecha` stands on the left so that it runs whatever `impresso` says.
    return fecha(caixa) && impresso;
}

void FechaDocumentoEcfAberto(Caixa& caixa)
{
    // Goes by the printer's number, not by `CooDocumentoAtual`, which may be 0.
    if (ehTexto(PegaMovtoEcfOp(caixa, Ecf(caixa).ecf_NumeroCupom())))
        fecha(caixa);
}

bool ImprimeListaGerencialEcf(Caixa& caixa, const QString& primeiraLinha, const QStringList& linhas)
{
    QStringList textos{primeiraLinha.trimmed()};
    for (const QString& linha : linhas)
        textos << linha.left(colunasEcf);
    textos << OperadorDoComprovante();
    return ImprimeGerencialEcf(caixa, textos);
}

void ExigeImpresso(bool impresso)
{
    if (!impresso)
        AbortaComMsg("Falha na emissão do documento.\nVerifique a impressora fiscal.");
}

QString ReguaEcf(QChar traco)
{
    return QString(colunasEcf, traco);
}

QString CentralizaTexto(const QString& texto)
{
    // Pads on the left alone: 17 characters get (47 - 17) / 2 = 15 spaces, and a text wider than
    // the paper gets none.
    return QString(std::max<qsizetype>(0, (colunasEcf - texto.size()) / 2), u' ') + texto;
}
