#include "pos/pagamento/DocumentoFiscal.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "nfce/DadosDaNota.h"
#include "platform/Formatos.h"
#include "pos/PlanoDaVenda.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "till_state/Modo.h"

namespace {

constexpr int emiteSempre = 4;
constexpr int emiteNunca = 5;

VendaDbf linhaDaVenda(Caixa& caixa)
{
    return caixa.dmECF.venda.localiza(&VendaDbf::codigo, caixa.venda.numero).value_or(VendaDbf());
}

bool temMercadoria(Caixa& caixa)
{
    return std::ranges::any_of(caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero), [](const ItemDbf& item) {
        return !item.cancelado() && item.basenfce > 0 && !ServicoForaDaNota(item.tipo, item.un, item.basenfce);
    });
}

std::optional<int> maiorNumeroNoServidor(Caixa& caixa)
{
    if (!EstaOnLine())
        return std::nullopt;
    try {
        return caixa.banco
            .escalar("SELECT max(n.numero) FROM eventos_nfce n JOIN venda v ON v.codigo = n.codvnd "
                     "WHERE n.serie = $1 AND v.codfil = $2",
                     {caixa.serieNFCe, CodFilialAtual()})
            .inteiro();
    } catch (const ConexaoPerdida&) {
        AtivaModoOffLine(caixa);
        return std::nullopt;
    }
}

void numeraNFCe(Caixa& caixa, VendaDbf& venda)
{
    const int numero = ProximoNumeroNFCe(caixa, StrToInt2(LeNfceIni("COO")));
    if (numero < 1)
        AbortaComMsg("COO da NFC-e não configurado.");
    // The sale takes the number first: whatever stops after this, no other sale can be given it.
    venda.nfce_ser = caixa.serieNFCe;
    venda.nfce_num = numero;
    caixa.dmECF.venda.grava(venda);
    GravaNfceIni("COO", QString::number(numero + 1));
}

} // namespace

int ProximoNumeroNFCe(Caixa& caixa, int guardado)
{
    const int ultimo = std::max(maiorNumeroNoServidor(caixa).value_or(0), caixa.dmECF.maiorNumeroNFCe(caixa.serieNFCe));
    // With no note of the series on record, the shop is carrying it on from another program.
    if (ultimo == 0)
        return guardado;
    return ultimo + 1 < guardado ? -1 : ultimo + 1;
}

bool QuerNFCe(Caixa& caixa)
{
    if (!caixa.ModoNFCe)
        return false;
    if (linhaDaVenda(caixa).nfce_num > 0)
        return true;
    const int tipo = tConfig::EcfTipoEmissaoFiscal();
    if (tipo == emiteNunca || !temMercadoria(caixa))
        return false;
    return tipo == emiteSempre || (tConfig::EcfEmissaoIncondicionalCredito() && caixa.pagamento.ValorCT > 0)
        || PerguntaSimNao("Deseja emitir NFC-e?");
}

bool EmiteNFCeDaVenda(Pdv& pdv, const QString& infCpl)
{
    Caixa& caixa = pdv.caixa;
    const StatusEmCurso status("PROCESSANDO NFC-e ...");
    VendaDbf venda = linhaDaVenda(caixa);
    if (CStatAutorizado(venda.nfce_cstat) || venda.nfce_cstat == cStatContingencia)
        return true;
    if (venda.nfce_num == 0)
        numeraNFCe(caixa, venda);
    return pdv.NFCeCaixa.EmiteNFCe({.venda = venda.codigo,
                                    .infCpl = infCpl,
                                    .troco = caixa.pagamento.TrocoEfetivado,
                                    .recebido = TotalEspeciesPagto(caixa.pagamento)});
}

bool FechaCupomDaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const tve_Venda& dav = pdv.registroVenda;
    const OrigemDoCupom origem = OperacaoDavPre(pdv) ? OrigemDoCupom{dav.operacao, dav.codOff} : OrigemDoCupom();
    bool fechado = false;
    do {
        Protege([&] {
            fechado = fechado || OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom, origem);
            if (fechado)
                ApagaRegistroNaoFinalizado(caixa.dmECF, caixa.venda.numero);
        });
        TravaTeclado(false);
    } while (VendaNaoFinalizada(caixa.dmECF, caixa.venda.numero)
             && PerguntaSimNao("Não foi possível encerrar o cupom.\nDeseja tentar novamente?\n\n"
                               "Respondendo \"Não\", a venda será cancelada."));
    return fechado && !VendaNaoFinalizada(caixa.dmECF, caixa.venda.numero);
}
