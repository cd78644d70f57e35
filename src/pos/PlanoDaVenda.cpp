/*
 * Settles which payments a sale may take and whether it earns the cash discount. Loading a plan
 * turns its row into the sale's own copy, with the accepted species inverted into forbidden ones.
 * The forbidden species are then worked out from that copy and from the customer's segment, so the
 * plan must be loaded first where plans are in use.
 */
#include "pos/PlanoDaVenda.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "till_state/CadastrosDoCaixa.h"

namespace {

// Pairs each species with its column of the plan's table; the order of the arguments is what ties
// them.
const auto aceitaEm = PorEspecie<bool PlanoveDbf::*>::completo(&PlanoveDbf::dn, &PlanoveDbf::tk, &PlanoveDbf::cr,
                                                               &PlanoveDbf::ch, &PlanoveDbf::ct, &PlanoveDbf::cc);

} // namespace

void CarregaPlanoVenda(Caixa& caixa, int codigo)
{
    // Emptied before the search, so that a code not found does not leave the former plan in force.
    caixa.venda.plano = {};
    const auto p = LinhaDoCadastro(caixa, caixa.dmECF.planove, codigo);
    if (!p)
        AbortaComMsg(QString("Registro de Plano de Venda nº %1 não encontrado.").arg(codigo));
    caixa.venda.plano = {.codigo = codigo,
                         .nome = p->nome.trimmed(),
                         .modalidade = p->modalidade.trimmed(),
                         .descMax = p->descmaxp,
                         .entrada = p->entrada,
                         .diasPrazo = p->diasprazo,
                         .nParcelas = p->nparcelas,
                         .nDiasParc = p->ndiasparc,
                         .prefixoRec = p->prefixorec.trimmed(),
                         .descAcres = p->descacresi,
                         .tabPreco = p->tabpreco,
                         .descMaxItem = p->descmaxi,
                         .nParcSup = p->nparcsup,
                         .descMaxSup = p->descmaxsup};
    // The table says what is accepted and the sale keeps what is blocked, hence the negation.
    for (const QString& especie : Especie::dePagamento)
        *caixa.venda.plano.bloqueadas.busca(especie) = !((*p).**aceitaEm.de(especie));
}

bool OperacaoDavPre(const Pdv& pdv)
{
    const tve_Venda& documento = pdv.registroVenda;
    return documento.codigo >= 1
        && (documento.operacao == OperacaoVenda::dav || documento.operacao == OperacaoVenda::preVenda);
}

void DefineEspeciesBloqueadas(Caixa& caixa)
{
    EstadoVenda& venda = caixa.venda;
    // Leaves before the clearing below, so a receipt keeps the blocks as they stood.
    if (venda.modoRecebimento)
        return;
    PorEspecie<bool>& bloqueadas = venda.especiesBloqueadas = {};
    if (tConfig::EcfPlanoVeAtivo()) {
        if (venda.plano.codigo == -1) {
            AbortaComMsg("Falha ao validar as espécies bloqueadas no Plano de Venda.\n"
                         "O registro do plano não foi carregado.");
        }
        bloqueadas = venda.plano.bloqueadas;
    }
    if (venda.cliente.segmento == 0)
        return;
    if (const auto segmento = LinhaDoCadastro(caixa, caixa.dmECF.clisegto, venda.cliente.segmento)) {
        // The segment can only add: if the plan forbids CH and the segment CC, both are blocked,
        // and a species the plan forbids is never freed.
        bloqueadas.CC |= segmento->cc;
        bloqueadas.CH |= segmento->ch;
        bloqueadas.TK |= segmento->tk;
    }
}

bool ExisteVendaNumeroInterno(Caixa& caixa, int numero)
{
    // Zero stands for no number and matches nothing. A number whose sales are all cancelled counts
    // as free.
    return numero > 0
        && std::ranges::any_of(caixa.dmECF.venda.onde(&VendaDbf::codinterno, numero),
                               [](const VendaDbf& venda) { return !venda.cancelado.isValid(); });
}

Currency DescontoAVista(const Caixa& caixa, Currency dinheiro)
{
    const EstadoVenda& venda = caixa.venda;
    // With 100 in cash and nothing else the total is 100 and it fits; with 60 in cash and 40 on a
    // card the total exceeds the 60, and there is no discount.
    const bool cabe = !venda.modoDevolucao && !venda.modoRecebimento && venda.descAcres == 0
        && venda.condicao == CondicaoPagto::AVista && TotalEspeciesPagto(caixa.pagamento) <= dinheiro;
    return cabe ? std::max<Currency>(caixa.config.PdvDescVista, 0) : 0;
}
