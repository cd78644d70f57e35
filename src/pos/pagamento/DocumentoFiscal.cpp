/*
 * Settles the fiscal document of a sale that is already saved: an NFC-e under a number of the
 * till's series, or the closing of its coupon on the fiscal printer. The row in the off-line
 * store, found by `caixa.venda.numero`, is what the functions share, so a second attempt sees the
 * number and status that the first one left. A new number is worked out from the server, the
 * off-line store and nfce.ini together, and is saved in the row before it is used.
 */
#include "pos/pagamento/DocumentoFiscal.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "devices/Comprovante.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "nfce/DadosDaNota.h"
#include "platform/NumeroDigitado.h"
#include "pos/PlanoDaVenda.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "till_state/Modo.h"

namespace {

constexpr int emiteSempre = 4;
constexpr int emiteNunca = 5;

// Falls back to a blank row when the sale is not in the store, so callers need no test of their
// own.
VendaDbf linhaDaVenda(Caixa& caixa)
{
    return caixa.dmECF.venda.localiza(&VendaDbf::codigo, caixa.venda.numero).value_or(VendaDbf());
}

// One item that is not cancelled, has a positive `basenfce` and is no service left out of the note
// is enough.
bool temMercadoria(Caixa& caixa)
{
    return std::ranges::any_of(caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero), [](const ItemDbf& item) {
        return !item.cancelado() && item.basenfce > 0 && !ServicoForaDaNota(item.tipo, item.un, item.basenfce);
    });
}

// A `numero` of zero means that no note of the series was found on that side.
struct NumeroUsado {
    int numero = 0;
    bool porOutroPrograma = false; ///< The authority refused it as another note's.
};

NumeroUsado maiorNumeroNoServidor(Caixa& caixa)
{
    if (!EstaOnLine())
        return {};
    try {
        // A number can have several rows. The second sort key puts one with the other-note status
        // ahead of one with a different status, so the single row read still shows the refusal.
        const auto maior =
            caixa.banco.linha("SELECT numero, cstat = $3 AS deoutra FROM eventos_nfce WHERE serie = $1 AND codfil = $2 "
                              "ORDER BY 1 DESC, 2 DESC LIMIT 1",
                              {caixa.serieNFCe, CodFilialAtual(), cStatNumeroDeOutraNota});
        return maior ? NumeroUsado{(*maior)["numero"].inteiro(), (*maior)["deoutra"].logico()} : NumeroUsado();
    } catch (const ConexaoPerdida&) {
        // The sale goes on without the server: the till passes to off-line mode and the number
        // then rests on the store and nfce.ini.
        PassaAoModoOffLine(caixa);
        return {};
    }
}

NumeroUsado maiorNumeroNoCaixa(BaseOffLine& dmECF, int serie)
{
    const int numero = dmECF.maiorNumeroNFCe(serie);
    const auto venda = dmECF.vendaDaNFCe(serie, numero);
    return {numero, venda && venda->nfce_cstat == cStatNumeroDeOutraNota};
}

void numeraNFCe(Caixa& caixa, VendaDbf& venda)
{
    // The shop may have gone into production, with a new series, since the till was started.
    LeSerieDaNFCe(caixa);
    const int numero = ProximoNumeroNFCe(caixa, InteiroNoTexto(LeNfceIni("COO")));
    // The sale takes the number first: whatever stops after this, no other sale can be given it.
    venda.nfce_ser = caixa.serieNFCe;
    venda.nfce_num = numero;
    caixa.dmECF.venda.grava(venda);
    // nfce.ini keeps the next number to use, not the last one used: after 120 it holds 121. It may
    // lag behind the rows, since `ProximoNumeroNFCe` goes by the highest number on record.
    GravaNfceIni("COO", QString::number(numero + 1));
}

} // namespace

void LeSerieDaNFCe(Caixa& caixa)
{
    const int serie = InteiroNoTexto(LeNfceIni("Serie"));
    if (serie < 1)
        throw Erro("A série da NFC-e deste caixa não foi configurada.");
    caixa.serieNFCe = serie;
}

int ProximoNumeroNFCe(Caixa& caixa, int guardado)
{
    const NumeroUsado noServidor = maiorNumeroNoServidor(caixa);
    const NumeroUsado aqui = maiorNumeroNoCaixa(caixa.dmECF, caixa.serieNFCe);
    const int ultimo = std::max(noServidor.numero, aqui.numero);
    // A refusal counts only on the side that holds the overall highest number. An older refused
    // number on the other side changes nothing.
    const auto usadoPorOutro = [&](const NumeroUsado& usado) {
        return usado.numero == ultimo && usado.porOutroPrograma;
    };
    // With no note of the series on record, the shop is carrying it on from another program.
    const int proximo = ultimo == 0                        ? guardado
        : usadoPorOutro(noServidor) || usadoPorOutro(aqui) ? std::max(ultimo + 1, guardado)
                                                           : ultimo + 1;
    // With 120 as the highest, a `guardado` of 121 or 118 gives 121. One of 130 stops here, unless
    // 120 was refused as another program's, and then 130 is taken. With no note on record
    // `guardado` is used as it is, so it must be at least 1.
    if (proximo < 1 || proximo < guardado) {
        AbortaComMsg(QString("COO da NFC-e não configurado.\nO próximo número da série %1 é %2, e o configurado é %3.\n"
                             "Corrija-o com: pdv-admin config --file nfce.ini COO=%2")
                         .arg(caixa.serieNFCe)
                         .arg(ultimo + 1)
                         .arg(guardado));
    }
    return proximo;
}

bool EmiteNFCeNesteCaixa(const Caixa& caixa)
{
    return caixa.ModoNFCe && tConfig::EcfTipoEmissaoFiscal() != emiteNunca;
}

bool QuerNFCe(Caixa& caixa)
{
    if (!caixa.ModoNFCe)
        return false;
    // Comes before the shop's setting and the test for goods, so that a numbered sale is carried
    // through even if the setting has changed since.
    if (linhaDaVenda(caixa).nfce_num > 0)
        return true;
    if (!EmiteNFCeNesteCaixa(caixa) || !temMercadoria(caixa))
        return false;
    // The cashier is asked only when neither setting has decided it already.
    return tConfig::EcfTipoEmissaoFiscal() == emiteSempre
        || (tConfig::EcfEmissaoIncondicionalCredito() && caixa.pagamento.ValorCT > 0)
        || PerguntaSimNao("Deseja emitir NFC-e?");
}

bool EmiteNFCeDaVenda(Pdv& pdv, const QString& infCpl)
{
    Caixa& caixa = pdv.caixa;
    const StatusEmCurso status("PROCESSANDO NFC-e ...");
    VendaDbf venda = linhaDaVenda(caixa);
    // Contingency counts as done too, so calling this again for such a sale neither numbers nor
    // issues anything.
    if (CStatAutorizado(venda.nfce_cstat) || venda.nfce_cstat == cStatContingencia)
        return true;
    if (venda.nfce_num == 0)
        numeraNFCe(caixa, venda);
    // The change comes from `TrocoEfetivado`, because `EfetivaPagamento` has moved it there and
    // zeroed `TrocoVenda`. The payment must therefore be put through before the note.
    return pdv.NFCeCaixa.EmiteNFCe({.venda = venda.codigo,
                                    .infCpl = infCpl,
                                    .troco = caixa.pagamento.TrocoEfetivado,
                                    .recebido = TotalEspeciesPagto(caixa.pagamento)});
}

bool FechaCupomDaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const tve_Venda& dav = pdv.registroVenda;
    const OrigemDoCupom origem =
        OperacaoDavPre(pdv) ? OrigemDoCupom{dav.operacao == OperacaoVenda::dav, dav.codOff} : OrigemDoCupom();
    bool fechado = false;
    do {
        Protege([&] {
            // `fechado` stays true once set. If the coupon closed but the unfinished mark
            // remained, a retry clears the mark without closing the coupon again.
            fechado = fechado || OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom, origem);
            if (fechado)
                ApagaRegistroNaoFinalizado(caixa.dmECF, caixa.venda.numero);
        });
        TravaTeclado(false);
    } while (VendaNaoFinalizada(caixa.dmECF, caixa.venda.numero)
             && PerguntaSimNao("Não foi possível encerrar o cupom.\nDeseja tentar novamente?"
                               + RespondendoNao("a venda será cancelada.")));
    // Both are needed: a closed coupon whose sale still has its unfinished mark is reported as not
    // closed.
    return fechado && !VendaNaoFinalizada(caixa.dmECF, caixa.venda.numero);
}
