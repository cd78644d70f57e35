/*
 * Compares the printer's serial number and grand total with those in the auxiliary file, and keeps
 * the stored total in step as sales go on. A differing total is accepted only for a known cause: a
 * write left unfinished, the open coupon, or a last Z reduction that the database knows. Otherwise
 * the terminal is blocked. Reading, comparing and storing share `caixa.ecf.GtEcf`, the total in
 * memory.
 */
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"

#include "core/Dados.h"
#include "core/IniEmbaralhado.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "platform/Formatos.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// The most that our open coupon can have added to the printer's grand total. A cancelled item stays in it.
Currency valorDoCupomAberto(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    if (caixa.ecf.CooDocumentoAtual == 0 || venda.numero == 0)
        return 0;
    // The surcharge goes to the printer with the first closing command, so it counts only once
    // that step is done; a discount counts as 0.
    Currency valor = venda.passosDoCupom > 0 ? std::max<Currency>(venda.total - venda.subtotal, 0) : 0;
    // The larger of net and gross is taken, so that a discount does not lower the limit: 2 x 10,00
    // sold for 17,00 counts 20,00.
    for (const ItemDbf& item : caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero))
        valor += std::max(item.subtotal, RoundToCurr(2, item.quant * RoundToCurr(2, item.venda)));
    return valor;
}

/// The printer took what we sent and missed the question that followed.
bool adiantadoPeloCupomAberto(Caixa& caixa, Currency guardado)
{
    // With 100,00 stored and 20,00 on the coupon, a printer at 115,00 passes, while one at 125,00
    // or 95,00 does not.
    const Currency diferenca = caixa.ecf.GtEcf - guardado;
    return diferenca > 0 && diferenca <= valorDoCupomAberto(caixa);
}

bool leGrandeTotal(Caixa& caixa)
{
    const auto lido = Ecf(caixa).ecf_GtAtu();
    if (lido)
        caixa.ecf.GtEcf = *lido;
    return lido.has_value();
}

/// One that no sale on the till has. What it added to the grand total is stored as it goes.
void cancelaCupomAbandonado(Caixa& caixa)
{
    if (caixa.venda.numero == 0 && caixa.venda.subtotal == 0)
        OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
}

/// Empty when the stored grand total is the printer's, or was allowed to become it.
QString divergenciaDoGrandeTotal(Caixa& caixa)
{
    if (LeGravaIniUsoEcf("GT") != CurrToStr(caixa.ecf.GtEcf))
        cancelaCupomAbandonado(caixa);
    // Read again, because the cancellation may have stored a new total.
    const QString anterior = LeGravaIniUsoEcf("GT");
    if (anterior != CurrToStr(caixa.ecf.GtEcf)
        && (caixa.ecf.gtPorGravar == caixa.ecf.GtEcf || adiantadoPeloCupomAberto(caixa, StrToCurr2(anterior))
            || RecompoeArquivoAuxiliar(caixa)))
        AtualizaGtEcf(caixa);
    // The file decides, not the acceptance above: AtualizaGtEcf returns without storing when the
    // printer does not answer.
    const Currency guardado = StrToCurr2(LeGravaIniUsoEcf("GT"));
    if (guardado == caixa.ecf.GtEcf)
        return {};
    return "GT Arq. Auxiliar: " + CurrToStr2(guardado) + " - Equipamento: " + CurrToStr2(caixa.ecf.GtEcf);
}

void bloqueia(Caixa& caixa, const QString& divergencia)
{
    // Clearing this sends the next check through InicializaEcf.
    caixa.ecf.EcfDisponivel = false;
    caixa.ecf.MsgSituacaoEcf = "ECF BLOQUEADO - DADOS IRREGULARES EM ARQUIVO AUXILIAR.";
    MostraMensagemPDV(caixa, caixa.ecf.MsgSituacaoEcf, "TERMINAL DISPONÍVEL APENAS PARA CONSULTA.");
    MsgAtencao("O ECF dispõe de dados irregulares com o registro do PAF-ECF.\n\n" + divergencia);
}

} // namespace

QString LeGravaIniUsoEcf(const QString& chave)
{
    return EcfUsoIni(DadosEmpresa().cnpj).le(chave);
}

void LeGravaIniUsoEcf(const QString& chave, const QString& valor)
{
    EcfUsoIni(DadosEmpresa().cnpj).grava(chave, valor);
}

bool VerificaArquivoAuxiliarEcf(Caixa& caixa, bool comGrandeTotal)
{
    const bool disponivel = caixa.ecf.EcfDisponivel;
    if (disponivel && !Ecf(caixa).ecf_Ligado()) {
        AvisaFalhaDoEcf(caixa);
        return false;
    }
    if (!disponivel && !InicializaEcf(caixa))
        return false;

    QString divergencia;
    // Under another serial number the totals are not comparable, so the grand total is not even
    // read.
    if (const QString serie = LeGravaIniUsoEcf("NSERIE"); serie != caixa.ecf.NumeroSerieEcf) {
        divergencia = "Série Arq. Auxiliar: '" + serie + "' - Equipamento: " + caixa.ecf.NumeroSerieEcf + '\n';
    } else if (comGrandeTotal) {
        if (!leGrandeTotal(caixa)) {
            AvisaFalhaDoEcf(caixa);
            return false;
        }
        divergencia = divergenciaDoGrandeTotal(caixa);
    }
    if (!divergencia.isEmpty())
        bloqueia(caixa, divergencia);
    return divergencia.isEmpty();
}

bool RecompoeArquivoAuxiliar(Caixa& caixa)
{
    if (!EstaOnLine())
        return false;
    const StatusEmCurso status("AGUARDE, RECOMPONDO ARQUIVO AUXILIAR...");
    ProcessaUltimaReducaoZ(caixa);
    const QStringList reducoes = ArquivosDeReducaoZ();
    if (reducoes.isEmpty())
        return false;
    // The last name in the list is taken as the newest reduction, so this depends on the order
    // that ArquivosDeReducaoZ gives.
    const auto ultima = [&](const char* chave) { return LeChaveReducaoZ(reducoes.last(), chave); };
    return caixa.banco
        .linha(
            R"(SELECT 1 FROM fc_regsecf r JOIN fc_regs f ON f.codigo = r.codigo AND f.posicao = 'F'
                  WHERE r.ecfcrz = $1 AND r.ecfcro = $2 AND r.vndbruta = $3 AND r.codecf = $4)",
            {StrToInt2(ultima("CRZ")), StrToInt2(ultima("CRO")), StrToCurr2(ultima("VNDBRUTO")), caixa.ecf.CodigoEcf})
        .has_value();
}

void AtualizaGtEcf(Caixa& caixa, Currency valor)
{
    if (!Ecf(caixa).ecf_Ligado())
        return;
    // An amount is added without reading the printer: 1.000,00 in memory plus 20,00 stores
    // 1.020,00. A total of 0 in memory is no base to add to, so the printer is read instead.
    if (valor != 0 && caixa.ecf.GtEcf != 0)
        caixa.ecf.GtEcf += valor;
    else if (!leGrandeTotal(caixa))
        return;
    if (caixa.ecf.GtEcf < 0)
        return;
    // Set before the write and cleared after it: if the write throws, the mark stays, and
    // divergenciaDoGrandeTotal recognises the difference as our own.
    caixa.ecf.gtPorGravar = caixa.ecf.GtEcf;
    LeGravaIniUsoEcf("GT", CurrToStr(caixa.ecf.GtEcf));
    caixa.ecf.gtPorGravar.reset();
}
