#include "pos/exportacao/MovimentoCentral.h"

#include "core/Caminhos.h"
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
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/VendaCentral.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "pos/pagamento/RegistroVenda.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "sales/dav/Entrega.h"
#include "stock/Lancamento.h"

namespace {

/// The central rows of those movement rows' processes, in the order they were written.
Sql consultaDasCentrais(const std::vector<MovpdvDbf>& movimentos)
{
    QList<int> codigos, caixas, filiais;
    QStringList controles, momentos, assinaturas;
    for (const MovpdvDbf& linha : movimentos) {
        codigos << linha.codigo;
        caixas << linha.ncaixa;
        filiais << linha.codfil;
        controles << QString::number(linha.controle);
        momentos << linha.dtstatus.toString(Qt::ISODate);
        assinaturas << linha.assinatura;
    }
    // The number alone is not enough, because a reinstalled till counts from 1 again.
    return {R"(SELECT DISTINCT m.codoff, m.chavepri, m.processo, m.movto
               FROM unnest($1::integer[], $2::integer[], $3::integer[], $4::text[], $5::text[], $6::text[])
                      AS l (codoff, ncaixa, codfil, controle, data, assinatura)
               JOIN movpdv m ON m.codoff = l.codoff AND m.ncaixa = l.ncaixa AND m.codfil = l.codfil
                AND m.controle = l.controle
                AND (m.data = nullif(l.data, '')::timestamp OR m.assinatura_off <> '' AND m.assinatura_off = l.assinatura)
               ORDER BY m.chavepri)",
            {codigos, caixas, filiais, controles, momentos, assinaturas}};
}

/// Whether the server has the process as the till holds it, given the `movto` of its central rows; empty for no row.
bool MovimentoJaExportado(const tProcesso& processo, const QString& movtoCentral)
{
    return !movtoCentral.isEmpty() && (!processo.vendaCancelada() || movtoCentral == MovtoCaixa::vendaCancelada);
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

/// A settlement or a return that the till is not in doubt about is on the server, unless that was restored from an
/// older copy. The number may have gone to another one since.
bool perdidoNoServidor(Banco& banco, const MovpdvDbf& origem)
{
    if (origem.codop <= 0)
        return false;
    if (origem.movto == MovtoCaixa::recebimento) {
        return !banco.linha(R"(SELECT 1 FROM recop WHERE codigo = $1 AND codfil = $2 AND $3 IN (0, resp)
                                 AND NOT EXISTS (SELECT 1 FROM movpdv WHERE processo = $1 AND movto = 'RE'))",
                            {origem.codop, origem.codfil, StrToInt2(origem.motivo.section(u'.', 0, 0))});
    }
    // The till's own rows have no fraction of a second.
    return origem.movto == MovtoCaixa::devolucao
        && !banco.linha(R"(SELECT 1 FROM devoluc WHERE codigo = $1 AND codfil = $2 AND ncaixa IN (0, $3)
                             AND emissao - $4::timestamp BETWEEN '0' AND '1 second')",
                        {origem.codop, origem.codfil, origem.ncaixa, origem.dtstatus});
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
    if (CStatVaiAoLivro(venda.nfce_cstat))
        Escrit_EscrituraNFCe(banco, chave);
}

/// The till's word on a note replaces the server's only when it is the last one: the note is cancelled or voided.
void atualizaDesfechoNFCe(Banco& banco, const tProcesso& processo, int chave)
{
    const VendaDbf& venda = *processo.venda;
    if (venda.nfce_num == 0 || !CStatDesfeito(venda.nfce_cstat))
        return;
    gravaDesfechoNFCe(banco, venda, chave);
    CancelaEscritNFCe(banco, {.numero = venda.nfce_num, .serie = venda.nfce_ser, .filial = processo.origem().codfil});
}

/// The cashier heard of the card, the cash and the drawer's own cheques and tickets when cancelling; only the server
/// knows of the rest.
void avisaDoRecebido(Caixa& caixa, const tProcesso& processo, ValoresAEstornar valores)
{
    valores.cartao = valores.daGaveta = 0;
    if (processo.origem().controle == caixa.controle())
        valores.cheques = valores.tickets = 0;
    AvisaValoresAEstornar({.numero = processo.origem().codigo}, valores);
}

void cancelaVendaExportada(Caixa& caixa, Transacao& transacao, const tProcesso& processo, int chave)
{
    Banco& banco = caixa.banco;
    // Before the sale is cancelled, which would cancel their deliveries. The sale is locked first, as its returns do.
    banco.enfileira("SELECT FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {chave});
    ReabreDavs(banco, *processo.venda, processo.origem());
    est_OcorreuEm(banco, processo.venda->cancelado);
    ValoresAEstornar valores = CancelaVenda(banco, chave, processo.origem().codsup, processo.origem().motivo);
    GravaMomentoDoCancelamento(banco, *processo.venda, chave);
    valores.entregues = EntreguesSemVenda(banco, DavsDaVenda(*processo.venda));
    atualizaDesfechoNFCe(banco, processo, chave);
    SelaVendaEcf(banco, chave);
    const QString notaQueFica = fisco_AvisoDeNfeQueFica(banco, {chave});
    transacao.confirma();
    avisaDoRecebido(caixa, processo, valores);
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
    // The closing wrote them, and a server restored from an older copy has forgotten it.
    if (!processo.vendaCancelada())
        RefazUsosDeCredito(caixa, *processo.venda);
    const ValoresAEstornar valores = ExportaDadosVenda(banco, caixa.config, processo, chave);
    if (!processo.vendaCancelada())
        RefazCreditoDoTroco(caixa, *processo.venda);
    if (processo.venda->nfce_num > 0)
        gravaDesfechoNFCe(banco, *processo.venda, chave);
    if (processo.origem().ecfcod > 0)
        SelaVendaEcf(banco, chave);
    transacao.confirma();
    avisaDoRecebido(caixa, processo, valores);
}

QString avisoDoPerdido(BaseOffLine& base, const tProcesso& processo)
{
    const MovpdvDbf& origem = processo.origem();
    Currency valor, emCartao, emCredito;
    for (const MovpdvDbf& linha : processo.movimentos) {
        valor += linha.valor;
        if (linha.especie == Especie::cartao)
            emCartao += linha.valor;
        else if (linha.especie == Especie::credito)
            emCredito += linha.valor;
    }
    if (origem.movto == MovtoCaixa::recebimento) {
        QStringList partes{
            QString("O recebimento de %1 de %2 não está mais na Base de Dados.").arg(CurrToStr2(valor), origem.motivo)};
        if (valor > emCredito)
            partes << "Quite essa dívida novamente no escritório.";
        // The office takes no store credit, and a card must not be charged again.
        if (emCredito > 0)
            partes << CurrToStr2(emCredito)
                    + " foram pagos com crédito: receba-os novamente neste caixa, com o mesmo crédito.";
        if (emCartao > 0)
            partes << CurrToStr2(emCartao) + " foram pagos com cartão: lance-os também em "
                    + Caminho::lancamentoAvulsoAReceber + ", para a administradora.";
        return partes.join(u'\n');
    }
    const QString devolvido = CurrToStr2(-valor);
    const VendaDbf venda = processo.venda.value_or(VendaDbf());
    return QString("A devolução de %1%2, de %3, não está mais na Base de Dados.\nFaça-a novamente neste caixa")
               .arg(devolvido, SeHouver(" de ", ClienteGravado(base, venda).nome), FormataDataHora(origem.dtstatus))
        + (origem.especie == Especie::dinheiro
               ? " e, como o dinheiro já foi entregue, registre um Suprimento de " + devolvido + '.'
               : ".");
}

/// The money came into the drawer, or left it, so the till's closing goes on counting it.
void guardaSoNoCaixa(BaseOffLine& base, const tProcesso& processo)
{
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, processo.origem().codigo,
                           [](MovpdvDbf& linha) { linha.chavepri = MovpdvDbf::semCentral; });
    MsgAtencao(avisoDoPerdido(base, processo));
}

} // namespace

std::vector<tProcesso> FaltamNoServidor(Banco& banco, std::vector<tProcesso> processos)
{
    std::vector<MovpdvDbf> movimentos;
    for (const tProcesso& processo : processos)
        movimentos.insert(movimentos.end(), processo.movimentos.begin(), processo.movimentos.end());
    QHash<int, QString> movtos;
    for (const Linha& central : banco.AbreSQL(consultaDasCentrais(movimentos)))
        if (const int codigo = central["codoff"].inteiro(); !movtos.contains(codigo))
            movtos[codigo] = central["movto"].texto();
    std::erase_if(processos, [&](const tProcesso& processo) {
        return MovimentoJaExportado(processo, movtos.value(processo.origem().codigo));
    });
    return processos;
}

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
    est_EsperaProdutos(banco, CampoDeCada(processo.itens, &ItemDbf::codigo));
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

    if (!centrais.vazio() && MovimentoJaExportado(processo, centrais[0]["movto"].texto())) {
        if (processo.vendaCancelada())
            atualizaDesfechoNFCe(banco, processo, centrais[0]["processo"].inteiro());
        transacao.confirma();
        ConfirmaMovimentoOffLine(caixa.dmECF, processo, centrais);
    } else if (!centrais.vazio()) {
        cancelaVendaExportada(caixa, transacao, processo, centrais[0]["processo"].inteiro());
    } else if (perdidoNoServidor(banco, processo.origem())) {
        transacao.confirma();
        guardaSoNoCaixa(caixa.dmECF, processo);
    } else {
        gravaProcesso(caixa, transacao, processo, respostas[1].vazio() ? 0 : respostas[1][0][0].inteiro());
    }
}

std::vector<CanceladaNoEscritorio> CanceladasNoEscritorio(Caixa& caixa)
{
    std::vector<MovpdvDbf> vendas = caixa.dmECF.movpdv.onde(&MovpdvDbf::controle, caixa.controle());
    std::erase_if(vendas, [](const MovpdvDbf& linha) {
        return linha.movto != MovtoCaixa::venda || linha.especie == Especie::naoFinalizada;
    });
    if (!EstaOnLine() || vendas.empty())
        return {};
    QSet<int> canceladas;
    for (const Linha& central : caixa.banco.AbreSQL(consultaDasCentrais(vendas))) {
        if (central["movto"].texto() == MovtoCaixa::vendaCancelada)
            canceladas << central["codoff"].inteiro();
    }
    std::map<int, Currency> valores;
    for (const MovpdvDbf& linha : vendas) {
        if (canceladas.contains(linha.codigo))
            valores[linha.codigo] += linha.valor;
    }
    std::vector<CanceladaNoEscritorio> achadas;
    for (const auto& [numero, valor] : valores)
        achadas.push_back({numero, valor});
    return achadas;
}

int VendaExportada(Caixa& caixa, int numero)
{
    const std::vector<MovpdvDbf> movimentos = caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, numero);
    if (!EstaOnLine() || movimentos.empty())
        return 0;
    const Resultado centrais = caixa.banco.AbreSQL(consultaDasCentrais(movimentos));
    return centrais.vazio() ? 0 : centrais[0]["processo"].inteiro();
}
