#include "pos/exportacao/MovimentoCentral.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/fiscal/AmbienteNFe.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/ClasseDoCStat.h"
#include "core/fiscal/GeracaoNfe.h"
#include "finance/Cartao.h"
#include "fiscal_devices/paf/Selos.h"
#include "fiscal_files/Escrituracao.h"
#include "nfce/EventoNFCe.h"
#include "platform/Formatos.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/VendaCentral.h"
#include "pos/pagamento/RegistroVenda.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "sales/dav/Entrega.h"
#include "stock/Lancamento.h"

namespace {

/// The query of the process's central movement rows, in the order they were written.
Sql consultaDasCentrais(const std::vector<MovpdvDbf>& movimentos)
{
    // The number alone is not enough, because a reinstalled till counts from 1 again.
    const MovpdvDbf& origem = movimentos.front();
    QStringList assinaturas;
    for (const MovpdvDbf& linha : movimentos)
        assinaturas << linha.assinatura;
    return {R"(SELECT chavepri, processo, movto FROM movpdv
               WHERE codoff = $1 AND ncaixa = $2 AND codfil = $3 AND controle = $4
                 AND (data = $5 OR assinatura_off <> '' AND assinatura_off = ANY($6))
               ORDER BY chavepri)",
            {origem.codigo, origem.ncaixa, origem.codfil, origem.controle, origem.dtstatus, assinaturas}};
}

bool MovimentoJaExportado(const tProcesso& processo, const Resultado& centrais)
{
    return !centrais.vazio()
        && (!processo.vendaCancelada() || centrais[0]["movto"].texto() == MovtoCaixa::vendaCancelada);
}

void ConfirmaMovimentoOffLine(BaseOffLine& base, const tProcesso& processo, const Resultado& centrais)
{
    int posicao = 0;
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, processo.origem().codigo, [&](MovpdvDbf& linha) {
        linha.chavepri = centrais[std::min(posicao++, centrais.tamanho() - 1)]["chavepri"].inteiro();
        linha.motivo = processo.origem().motivo;
    });
}

int devolucaoCentral(Banco& banco, const tProcesso& processo)
{
    const MovpdvDbf& origem = processo.origem();
    if (origem.codop > 0 || !processo.venda)
        return origem.codop;
    return banco
        .escalar(R"(SELECT codigo FROM devoluc WHERE resp = $1 AND valor = $2 AND emissao = $3
                            ORDER BY coduser = $4 DESC, codigo LIMIT 1)",
                 {processo.venda->resp, processo.venda->valor, origem.dtstatus, origem.coduser})
        .inteiro();
}

/// The central return or settlement that the movement rows are to name. A sale's own number is drawn.
int chaveDoProcesso(Banco& banco, const tProcesso& processo)
{
    const MovpdvDbf& origem = processo.origem();
    if (origem.movto == MovtoCaixa::devolucao)
        return devolucaoCentral(banco, processo);
    if (origem.movto == MovtoCaixa::recebimento)
        return origem.codop > 0 ? origem.codop : origem.codigo;
    return 0;
}

/// A receipt that the till is not in doubt about has its settlement, unless the server was restored from an older copy.
/// The number may have gone to another customer's settlement since.
bool recebimentoSemQuitacao(Banco& banco, const MovpdvDbf& origem)
{
    return origem.movto == MovtoCaixa::recebimento && origem.codop > 0
        && !banco.linha(R"(SELECT 1 FROM recop WHERE codigo = $1 AND codfil = $2 AND $3 IN (0, resp)
                             AND NOT EXISTS (SELECT 1 FROM movpdv WHERE processo = $1 AND movto = 'RE'))",
                        {origem.codop, origem.codfil, StrToInt2(origem.motivo.section(u'.', 0, 0))});
}

void ExportaMovimentoCaixa(Banco& banco, const tProcesso& processo, int chave)
{
    const MovpdvDbf& origem = processo.origem();
    for (const MovpdvDbf& linha : processo.movimentos) {
        banco.enfileira(
            R"(INSERT INTO movpdv (chavepri, processo, codoff, controle, data, movto, ncaixa, especie, valor,
                                               coduser, codsup, codfil, motivo, flag_gr1, assinatura_off)
                           VALUES (usp_PegaNumero('MOVPDV'), $1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14))",
            {chave, origem.codigo, origem.controle, origem.dtstatus,
             processo.ehVenda() ? MovtoCaixa::venda : origem.movto, origem.ncaixa, linha.especie, linha.valor,
             origem.coduser, origem.codsup, origem.codfil, origem.motivo, linha.flag_gr1, linha.assinatura});
    }
}

void exportaCartoes(Banco& banco, const tProcesso& processo, int chave)
{
    const MovpdvDbf& origem = processo.origem();
    for (const RecCtDbf& cartao : processo.cartoes) {
        LancaVendaCartao(banco,
                         {.numero = chave,
                          .autorizacao = cartao.autoriza,
                          .data = origem.dtstatus.date(),
                          .admc = cartao.adm,
                          .total = cartao.valor,
                          .condicao = processo.ehVenda() ? processo.venda->condicao : "R",
                          .parcelas = cartao.parcela,
                          .codUser = origem.coduser});
    }
    if (origem.movto == MovtoCaixa::recebimento && origem.codop > 0 && !processo.cartoes.empty())
        banco.ExecutaSQL("UPDATE icartao SET codop_rec = $1 WHERE codop_dopaf = $1", {origem.codop});
}

void gravaDesfechoNFCe(Banco& banco, const VendaDbf& venda, int chave)
{
    const QString registro = RegistroDoCStat(venda.nfce_cstat);
    usp_IncEvento_Nfce(banco,
                       {.venda = chave,
                        .registro = registro.isEmpty() ? ClasseDoCStat::autorizada : registro,
                        .homologacao = venda.nfce_amb == AmbienteGravado::homologacao,
                        .chave = venda.nfce_chave,
                        .nProt = venda.nfce_nprot,
                        .cStat = venda.nfce_cstat,
                        .xMotivo = venda.nfce_motivo,
                        .serie = venda.nfce_ser,
                        .numero = venda.nfce_num,
                        .dataHora = venda.nfce_dthora});
    if (CStatAutorizado(venda.nfce_cstat) || CStatCancelado(venda.nfce_cstat))
        Escrit_EscrituraNFCe(banco, chave);
}

/// The till's word on a note replaces the server's only when it is the last one: the note is cancelled or voided.
void atualizaDesfechoNFCe(Banco& banco, const tProcesso& processo, int chave)
{
    const VendaDbf& venda = *processo.venda;
    if (venda.nfce_num == 0 || !(CStatCancelado(venda.nfce_cstat) || CStatInutilizado(venda.nfce_cstat)))
        return;
    gravaDesfechoNFCe(banco, venda, chave);
    CancelaEscritNFCe(banco, {.numero = venda.nfce_num, .serie = venda.nfce_ser, .filial = processo.origem().codfil});
}

/// The cashier heard of the card when cancelling; only the server knows of the rest.
void avisaDoRecebido(const tProcesso& processo, ValoresAEstornar valores)
{
    valores.cartao = valores.daGaveta = 0;
    AvisaValoresAEstornar({.numero = processo.origem().codigo}, valores);
}

void cancelaVendaExportada(Banco& banco, Transacao& transacao, const tProcesso& processo, int chave)
{
    // Before the sale is cancelled, which would cancel their deliveries. The sale is locked first, as its returns do.
    banco.enfileira("SELECT FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {chave});
    ReabreDavs(banco, *processo.venda, processo.origem());
    est_OcorreuEm(banco, processo.venda->cancelado);
    ValoresAEstornar valores = CancelaVenda(banco, chave, processo.origem().codsup, processo.origem().motivo);
    valores.entregues = EntreguesSemVenda(banco, DavsDaVenda(*processo.venda));
    atualizaDesfechoNFCe(banco, processo, chave);
    SelaVendaEcf(banco, chave);
    const QString notaQueFica = fisco_AvisoDeNfeQueFica(banco, {chave});
    transacao.confirma();
    avisaDoRecebido(processo, valores);
    // The till may have cancelled it without the server, or before the office made the invoice.
    if (!notaQueFica.isEmpty())
        MsgAtencao(QString("A venda nº %1 foi cancelada no caixa.\n").arg(processo.origem().codigo) + notaQueFica);
}

void gravaProcesso(Caixa& caixa, Transacao& transacao, const tProcesso& processo, int numeroDaVenda)
{
    Banco& banco = caixa.banco;
    const int chave = processo.ehVenda() ? numeroDaVenda : chaveDoProcesso(banco, processo);
    ExportaMovimentoCaixa(banco, processo, chave);
    if (!processo.vendaCancelada())
        exportaCartoes(banco, processo, chave);
    if (!processo.ehVenda())
        return transacao.confirma();
    const ValoresAEstornar valores = ExportaDadosVenda(banco, caixa.config, processo, chave);
    if (processo.venda->nfce_num > 0)
        gravaDesfechoNFCe(banco, *processo.venda, chave);
    if (processo.origem().ecfcod > 0)
        SelaVendaEcf(banco, chave);
    transacao.confirma();
    avisaDoRecebido(processo, valores);
}

/// The money is in the drawer, so the till's closing goes on counting it.
void guardaRecebimentoSemQuitacao(BaseOffLine& base, const tProcesso& processo)
{
    Currency valor;
    for (const MovpdvDbf& linha : processo.movimentos)
        valor += linha.valor;
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, processo.origem().codigo,
                           [](MovpdvDbf& linha) { linha.chavepri = MovpdvDbf::semCentral; });
    MsgAtencao(QString("O recebimento de %1 de %2 não está mais na Base de Dados.\n"
                       "Quite essa dívida novamente no escritório.")
                   .arg(CurrToStr2(valor), processo.origem().motivo));
}

QList<int> produtosDe(const tProcesso& processo)
{
    QList<int> produtos;
    for (const ItemDbf& item : processo.itens)
        produtos << item.codigo;
    return produtos;
}

} // namespace

bool ConfirmaEnviado(Caixa& caixa, const tProcesso& processo)
{
    if (processo.vendaCancelada())
        return false;
    const Resultado centrais = caixa.banco.AbreSQL(consultaDasCentrais(processo.movimentos));
    if (centrais.vazio())
        return false;
    ConfirmaMovimentoOffLine(caixa.dmECF, processo, centrais);
    return true;
}

void ExportaVenda(Caixa& caixa, const tProcesso& processo)
{
    Banco& banco = caixa.banco;
    est_EsperaProdutos(banco, produtosDe(processo));
    Transacao transacao(banco);
    // Exports take turns, so that none waits for another in a circle, and a commit that was under way when an earlier
    // run lost its connection is seen below. A counter goes to any of those who wait, who then wait anew, so the tills
    // queue up for it first.
    banco.enfileira("SELECT pg_advisory_xact_lock(hashtext('pdv: exportacao'))");
    banco.enfileira("SELECT usp_TravaSequencia('VENDA')");
    const Sql consulta = consultaDasCentrais(processo.movimentos);
    // A sale that the server lacks gets its number in the same trip.
    const Sql numero = "SELECT usp_PegaNumero('VENDA') WHERE NOT EXISTS (" + consulta + ") AND"
        + Sql("$1::boolean", {processo.ehVenda()});
    const std::vector<Resultado> respostas = banco.AbreVarias({consulta, numero});
    const Resultado& centrais = respostas[0];

    if (MovimentoJaExportado(processo, centrais)) {
        if (processo.vendaCancelada())
            atualizaDesfechoNFCe(banco, processo, centrais[0]["processo"].inteiro());
        transacao.confirma();
        ConfirmaMovimentoOffLine(caixa.dmECF, processo, centrais);
    } else if (!centrais.vazio()) {
        cancelaVendaExportada(banco, transacao, processo, centrais[0]["processo"].inteiro());
    } else if (recebimentoSemQuitacao(banco, processo.origem())) {
        transacao.confirma();
        guardaRecebimentoSemQuitacao(caixa.dmECF, processo);
    } else {
        gravaProcesso(caixa, transacao, processo, respostas[1].vazio() ? 0 : respostas[1][0][0].inteiro());
    }
}

int VendaExportada(Caixa& caixa, int numero)
{
    const std::vector<MovpdvDbf> movimentos = caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, numero);
    if (!EstaOnLine() || movimentos.empty())
        return 0;
    const Resultado centrais = caixa.banco.AbreSQL(consultaDasCentrais(movimentos));
    return centrais.vazio() ? 0 : centrais[0]["processo"].inteiro();
}
