#include "sales/Cancelamento.h"

#include "core/Configuracao.h"
#include "core/Especie.h"
#include "core/Operador.h"
#include "core/fiscal/GeracaoNfe.h"
#include "finance/Credito.h"
#include "finance/Financ.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"
#include "sales/Devolucao.h"
#include "sales/MercadoriaDeVolta.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/Razao.h"
#include "sales/StatusDeEntrega.h"
#include "sales/dav/Dav.h"
#include "sales/dav/Entrega.h"

namespace {

class Cancelamento {
public:
    Cancelamento(Banco& banco, int venda, int supervisor)
        : m_banco(banco)
        , m_venda(venda)
        , m_supervisor(supervisor)
    {
    }

    void executa(const QString& motivo);
    const QString& etapa() const { return m_etapa; }
    const ValoresAEstornar& valores() const { return m_valores; }

private:
    bool jaCancelada();
    QList<int> produtos();
    void cancelaVendaEPedido();
    void cancelaOrcamento();
    void cancelaCaixa(const QString& motivo);
    void devolveCreditos();
    void cancelaReceber();
    void estornaCartoes();
    void estornaEstoque();
    void lancaOuApontaFalha(const QList<LancamentoEstoque>& estornos);
    void cancelaCreditoDoTroco();
    void cancelaEntregas();
    void cancelaEncomendas();
    void retiraDosRomaneios();

    void inicia(const QString& etapa, const QString& andamento);
    void altera(const Sql& instrucao, const QString& legenda = "Registros afetados");

    Banco& m_banco;
    const int m_venda;
    const int m_supervisor;
    const QString m_processo = QString::number(m_venda);
    QString m_etapa = "Registro da Venda";
    ValoresAEstornar m_valores;
};

void Cancelamento::executa(const QString& motivo)
{
    Transacao transacao(m_banco);
    if (jaCancelada())
        return;
    m_valores.reembolsado = ReembolsoJaRecebido(m_banco, m_venda);
    TravaCartoesEProdutos(m_banco, m_venda, produtos());
    cancelaVendaEPedido();
    cancelaOrcamento();
    cancelaCaixa(motivo);
    devolveCreditos();
    cancelaReceber();
    estornaCartoes();
    estornaEstoque();
    AnulaDevolucoesDaVenda(m_banco, m_venda);
    cancelaCreditoDoTroco();
    vnd_PassaDavsAOutraVenda(m_banco, m_venda);
    cancelaEntregas();
    cancelaEncomendas();
    retiraDosRomaneios();
    inicia("Aplicando Commit na Finalização do Cancelamento da Venda", "Confirmando transação no banco de dados");
    transacao.confirma();
    MsgStatusCompleto("Transação confirmada", {});
}

bool Cancelamento::jaCancelada()
{
    MsgStatusCompleto("Processando cancelamento >>>", {});
    MsgStatusCompleto("Verificando se a venda está cancelada.", {});
    const auto venda = m_banco.linha("SELECT cancelado FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {m_venda});
    if (!venda)
        throw Erro("Registro não encontrado.");
    if ((*venda)["cancelado"].nulo())
        return false;
    MsgStatusCompleto("A venda se encontra cancelada", "abortado");
    return true;
}

QList<int> Cancelamento::produtos()
{
    QList<int> produtos;
    for (const Linha& linha :
         m_banco.AbreSQL("SELECT codigo FROM razaloja WHERE processo = $1 AND movto = 'VE'", {m_processo}))
        produtos << linha["codigo"].inteiro();
    return produtos + ProdutosDaProducaoDaVenda(m_banco, m_venda);
}

void Cancelamento::cancelaVendaEPedido()
{
    inicia("Registro da Venda", "Cancelando registro de venda.");
    m_banco.atualiza("venda", {{"cancelado", Agora()}, {"codsup", m_supervisor}}, {"codigo = $1", {m_venda}});
    MsgStatusCompleto("Venda cancelada", "OK");
    // What an outside order names was not received here yet.
    if (const auto pedido = m_banco.linha(R"(
            SELECT p.entrega, p.entrada + (SELECT coalesce(sum(valor), 0) FROM at_pedpg
                                           WHERE codigo = p.codigo AND especie = 'DN') AS dinheiro
            FROM at_pedido p WHERE p.codigo = $1 AND p.posicao <> 'X')",
                                          {m_venda})) {
        m_valores.dinheiroDoPedido = (*pedido)["dinheiro"].valor();
        m_valores.pedidoEntregue = (*pedido)["entrega"].texto() == StatusDeEntrega::efetuada;
    }
    m_banco.atualiza("at_pedido",
                     {{"posicao", PosicaoPedido::cancelado}, {"coduser", CodUsuarioLogado()}, {"dtstatus", Agora()}},
                     {"codigo = $1", {m_venda}});
    MsgStatusCompleto("Pedido Cancelado", "OK");
}

void Cancelamento::cancelaOrcamento()
{
    inicia("Registro de Orçamento (Atacado)", "Verificando registros de orcamento");
    altera({"UPDATE at_orcped SET posicao = 'C', dtstatus = $2, useratu = coalesce(nullif($3, 0), useratu) "
            "WHERE npedido = $1 AND posicao = 'F'",
            {m_venda, Agora(), m_supervisor}});
}

void Cancelamento::cancelaCaixa(const QString& motivo)
{
    inicia("Registro do Caixa", "Cancelando registro de caixa.");
    const auto pago = m_banco.linha("SELECT sum(valor) FILTER (WHERE especie = ANY ($2)) AS dinheiro, "
                                    "       sum(valor) FILTER (WHERE especie = 'TK') AS tickets "
                                    "FROM movpdv WHERE processo = $1 AND movto = 'VE'",
                                    {m_venda, Especie::doDinheiro});
    m_valores.daGaveta = (*pago)["dinheiro"].valor();
    m_valores.tickets = (*pago)["tickets"].valor();
    altera({"UPDATE movpdv SET movto = 'VE-', motivo = coalesce(nullif($2, ''), motivo) "
            "WHERE processo = $1 AND movto = 'VE'",
            {m_venda, motivo}});
}

void Cancelamento::devolveCreditos()
{
    inicia("Registro de Crédito", "Cancelando registros de crédito.");
    // What was left of a credit that was itself cancelled since does not come back.
    altera({R"(UPDATE credito c SET posicao = 'AB',
                                    valorab = CASE c.posicao WHEN 'CA' THEN 0 ELSE c.valorab END + p.valor
               FROM (SELECT codigo, sum(valor) AS valor FROM creditopg
                     WHERE operacao = $1 AND posicao = 'F' GROUP BY codigo) p
               WHERE c.codigo = p.codigo)",
            {m_processo}});
    MsgStatusCompleto("Estornando créditos pagos.", {});
    altera({"UPDATE creditopg SET posicao = 'C' WHERE operacao = $1 AND posicao = 'F'", {m_processo}});
}

void Cancelamento::cancelaReceber()
{
    const Sql daVenda("processo = $1 AND titulo_de_venda(receber)", {m_venda});
    inicia("Registro de Contas a Receber", "Cancelando registros de contas a receber");
    // Under the lock, or an instalment settled meanwhile would go untold.
    m_banco.enfileira("SELECT FROM receber WHERE" + daVenda + "ORDER BY codigo FOR NO KEY UPDATE");
    m_valores.parcelasRecebidas =
        m_banco
            .escalar("SELECT sum(valor + descacres + transferido) FROM recebido WHERE dtquitado IS NOT NULL "
                     "AND codigo IN (SELECT codigo FROM receber WHERE"
                     + daVenda + ")")
            .valor();
    // A cheque taken without its data has no receivable, and only the cash movement knows of it.
    m_valores.cheques = m_banco
                            .escalar("SELECT CASE WHEN count(*) > 0 THEN sum(valor) FILTER (WHERE posicao = 'AB')"
                                     "       ELSE (SELECT sum(valor) FROM movpdv"
                                     + Sql("WHERE processo = $1 AND movto = 'VE-' AND especie = 'CH') END", {m_venda})
                                     + "FROM receber WHERE especie_do_titulo(receber) = 'CH' AND" + daVenda)
                            .valor();
    MsgStatusCompleto("Verificando e cancelando boletos associados ao receber", {});
    MsgStatusCompleto("Registors de Boletos cancelados afetados",
                      QString::number(BoletoReceberAlterado(m_banco, daVenda)));
    altera(SqlAtualiza("receber", {{"posicao", PosicaoFinanc::cancelada}, {"dtstatus", Agora()}}, daVenda),
           "Registros de contas a receber afetados");
}

void Cancelamento::estornaCartoes()
{
    // A card whose administrator was not told has no receivable, and only the cash movement knows of it.
    m_valores.cartao =
        m_banco
            .escalar(
                "SELECT greatest((SELECT sum(valor) FROM icartao WHERE nvenda = $1 AND posicao <> 'C'),"
                "                (SELECT sum(valor) FROM movpdv WHERE processo = $1 AND movto = 'VE-' AND especie = 'CT'))",
                {m_venda})
            .valor();
    // A batch's receivable holds other sales too; one that the administrator has paid is past changing.
    MsgStatusCompleto("Estornando contas a receber.", {});
    altera({R"(UPDATE receber r
               SET valor = r.valor - c.valor, valorab = greatest(r.valorab - c.valor, 0),
                   posicao = CASE WHEN r.valorab > c.valor THEN 'AB' WHEN r.valor > c.valor THEN 'PG' ELSE 'CA' END
               FROM (SELECT codreceber, sum(valor) AS valor FROM icartao
                     WHERE nvenda = $1 AND posicao <> 'C' GROUP BY codreceber) c
               WHERE r.codigo = c.codreceber AND r.posicao = 'AB')",
            {m_venda}});
    MsgStatusCompleto("Estornando registros de cartão de crédito.", {});
    altera({"UPDATE icartao SET posicao = 'C', coduser = $2 WHERE nvenda = $1", {m_venda, CodUsuarioLogado()}});
}

void Cancelamento::estornaEstoque()
{
    m_etapa = "Seleção de Itens da Venda";
    QList<LancamentoEstoque> estornos = EstornosDe(m_banco, {"r.processo = $1", {m_processo}});
    for (LancamentoEstoque& estorno : estornos)
        estorno.descAcres = 0;
    MsgStatusCompleto(QString("Estornando estoque de %1 itens.").arg(estornos.size()), {});
    m_etapa = "Estorno do Estoque";
    lancaOuApontaFalha(estornos);
    for (const LancamentoEstoque& estorno : std::as_const(estornos))
        MsgStatusCompleto("Estornado produto", QString::number(estorno.codigo));
    m_etapa = "Estorno da Produção";
    EstornaProducaoDaVenda(m_banco, m_venda);
}

/// All lines go at once. Only when the server refuses are they tried in turn, to name the one at fault.
void Cancelamento::lancaOuApontaFalha(const QList<LancamentoEstoque>& estornos)
{
    try {
        Transacao transacao(m_banco);
        est_LancaEstoqueEmLote(m_banco, estornos);
        transacao.confirma();
    } catch (const ErroSQL& erro) {
        if (erro.conflito() || erro.ocupado())
            throw;
        for (const LancamentoEstoque& estorno : estornos) {
            m_etapa = QString("Estorno do Estoque (%1)").arg(estorno.codigo);
            est_LancaEstoque(m_banco, estorno);
        }
        throw;
    }
}

void Cancelamento::cancelaCreditoDoTroco()
{
    m_etapa = "Cancelamento de Crédito - Gerando Consulta";
    const auto troco = m_banco.linha(R"(
        SELECT v.codfil, v.codoff, v.data, m.ncaixa, -m.valor AS valor,
               coalesce((SELECT max(coo) FROM fc_ecfops WHERE codvnd = v.codigo), v.codoff) AS coo
        FROM venda v JOIN movpdv m ON m.processo = v.codigo AND m.movto = 'VE-' AND m.especie = 'TC'
        WHERE v.codigo = $1)",
                                     {m_venda});
    if (!troco)
        return;

    // The till files it under its own number and the coupon's. A sale known by a typed number gives that as reference.
    // Whoever holds it: the sale may have been given another customer since.
    m_etapa = "Cancelamento de Crédito - Efetivação";
    const QString documento = DocumentoDoCaixa((*troco)["ncaixa"].inteiro(), (*troco)["coo"].inteiro());
    const Resultado cancelado = m_banco.AbreSQL(
        {R"(UPDATE credito SET posicao = 'CA', dtstatus = $1, coduser = $2
               WHERE codigo = (SELECT codigo FROM credito
                               WHERE codfil = $3 AND valor = $4 AND posicao <> 'CA'
                                 AND (processo = $5 OR (processo LIKE $6 AND refcia = $7))
                               ORDER BY abs(extract(epoch FROM data - $8::timestamp)) LIMIT 1)
               RETURNING valor - valorab AS usado)",
         {Agora(), CodUsuarioLogado(), (*troco)["codfil"].inteiro(), (*troco)["valor"].valor(), documento,
          ComecandoCom(documento.section('-', 0, 0) + '-'), (*troco)["codoff"].texto(), (*troco)["data"].dataHora()}});
    MsgStatusCompleto("Registros afetados", QString::number(cancelado.tamanho()));
    if (!cancelado.vazio())
        m_valores.trocoUsado = cancelado[0]["usado"].valor();
}

void Cancelamento::cancelaEntregas()
{
    m_etapa = "Cancelamento de Entregas do Caixa - Efetivação";
    altera(SqlAtualiza(
        "venda_ent", {{"posicao", PosicaoVendaEnt::cancelada}, {"dtstatus", Agora()}, {"coduser", CodUsuarioLogado()}},
        {"nvenda = $1", {m_venda}}));

    m_etapa = "Cancelamento de Entrega - Efetivação ";
    m_valores.entregues = CancelaEntregasDaVenda(m_banco, m_venda);
}

void Cancelamento::cancelaEncomendas()
{
    m_etapa = "Cancelamento de Encomenda - Efetivação ";
    MsgStatusCompleto("Registros afetados",
                      QString::number(CancelaEncomendas(m_banco, {"n.processo = $1", {m_venda}}, m_supervisor)));
}

void Cancelamento::retiraDosRomaneios()
{
    m_etapa = "Excluindo itens em romaneio - Efetivação ";
    const Resultado retirados = m_banco.AbreSQL(R"(
        DELETE FROM at_rneioi i USING at_rneio r
        WHERE r.codigo = i.codigo AND r.posicao <> 'C' AND i.pedido = $1 AND i.tipo = 'P'
        RETURNING i.codigo)",
                                                {m_venda});
    m_etapa = "Atualizando valor do romaneio - Efetivação ";
    for (const Linha& romaneio : retirados) {
        altera({"UPDATE at_rneio SET valor = valor - (SELECT valor FROM venda WHERE codigo = $1) WHERE codigo = $2",
                {m_venda, romaneio["codigo"].inteiro()}});
    }
}

void Cancelamento::inicia(const QString& etapa, const QString& andamento)
{
    m_etapa = etapa;
    MsgStatusCompleto(andamento, {});
}

void Cancelamento::altera(const Sql& instrucao, const QString& legenda)
{
    MsgStatusCompleto(legenda, QString::number(m_banco.ExecutaSQL(instrucao)));
}

bool reprova(const QString& texto, const QString& detalhe = {})
{
    MsgStatusCompleto(texto, detalhe);
    return false;
}

} // namespace

QString AvisoDeEstornoDoCartao(Currency valor)
{
    return valor > 0 ? "\nEstorne o cartão de R$ " + CurrToStr2(valor) + '.' : QString();
}

DocumentoCancelado DocumentoDaVenda(Banco& banco, int venda)
{
    const auto linha =
        banco.linha("SELECT v.flagvnd, numero_da_venda(v, (SELECT min(coo) FROM fc_ecfops "
                    "WHERE codvnd = v.codigo AND coo > 0), $2) AS numero FROM venda v WHERE v.codigo = $1",
                    {venda, tConfig::EcfInformarNumInterno()});
    return {.numero = (*linha)["numero"].inteiro(), .pedido = (*linha)["flagvnd"].texto() == OperacaoVenda::pedido};
}

QString AvisoDosPapeis(Currency cheques, Currency tickets)
{
    const auto aviso = [](const char* quais, Currency valor) {
        return valor > 0 ? QString("\nDevolva ao cliente os %1: R$ %2.").arg(quais, CurrToStr2(valor)) : QString();
    };
    return aviso("cheques", cheques) + aviso("tickets", tickets);
}

QString AvisoDoDinheiro(int venda, Currency dinheiro, CaixaDaVenda caixa)
{
    if (dinheiro == 0)
        return {};
    const QString valor = "R$ " + CurrToStr2(dinheiro.abs());
    if (caixa == CaixaDaVenda::Aberto) {
        return dinheiro > 0 ? "\nDevolva ao cliente " + valor + " em dinheiro."
                            : "\nReceba do cliente os " + valor + " que levou de troco.";
    }
    return (dinheiro > 0 ? "\nRegistre no caixa que devolver os " + valor + " em dinheiro uma \"Sangria\""
                         : "\nRegistre no caixa que receber de volta os " + valor + " de troco um \"Suprimento\"")
        + QString(" com o motivo \"Venda nº %1\".").arg(venda);
}

void AvisaValoresAEstornar(const DocumentoCancelado& documento, const ValoresAEstornar& valores)
{
    QString aviso = AvisoDeEstornoDoCartao(valores.cartao) + AvisoDosPapeis(valores.cheques, valores.tickets)
        + AvisoDoDinheiro(documento.numero, valores.daGaveta, CaixaDaVenda::Outro);
    if (valores.parcelasRecebidas > 0)
        aviso += "\nJá haviam sido recebidos R$ " + CurrToStr2(valores.parcelasRecebidas) + " das suas parcelas.";
    if (valores.dinheiroDoPedido > 0)
        aviso += "\nJá haviam sido recebidos R$ " + CurrToStr2(valores.dinheiroDoPedido) + " em dinheiro.";
    if (valores.parcelasRecebidas > 0 || valores.dinheiroDoPedido > 0)
        aviso += "\nSe devolver dinheiro da gaveta, registre uma \"Sangria\".";
    if (valores.reembolsado > 0) {
        aviso += "\nPor uma devolução anterior, o cliente já recebeu R$ " + CurrToStr2(valores.reembolsado)
            + ".\nConfira o valor que lhe foi restituído.";
    }
    if (valores.trocoUsado > 0)
        aviso += "\nO cliente já usou R$ " + CurrToStr2(valores.trocoUsado) + " do troco que levou em crédito.";
    if (!valores.entregues.isEmpty())
        aviso += "\nJá foram entregues ao cliente:\n   " + valores.entregues.join("\n   ");
    if (valores.pedidoEntregue)
        aviso += "\nA mercadoria já foi entregue ao cliente.";
    if (!aviso.isEmpty())
        MsgAtencao(QString(documento.pedido ? "O pedido nº %1 foi cancelado." : "A venda nº %1 foi cancelada.")
                       .arg(documento.numero)
                   + aviso);
}

void ConfirmaCancelamentoApesarDaNfe(Banco& banco, int venda)
{
    QStringList avisos{fisco_AvisoDeNfeQueFica(banco, {venda})};
    if (const auto trouxe = DocumentoQueTrouxe(banco, venda)) {
        avisos << trouxe->nome + " já trouxe mercadoria de volta, que entrará outra vez no estoque. Antes de cancelar, "
                + trouxe->antes + " (" + trouxe->onde + ").";
    }
    avisos.removeAll(QString());
    if (!avisos.isEmpty() && !PerguntaDefNao(avisos.join(u'\n') + "\nDeseja continuar mesmo assim?"))
        throw Abortado();
}

void TravaCartoesEProdutos(Banco& banco, int venda, const QList<int>& produtos)
{
    est_EsperaProdutos(banco, produtos);
    banco.enfileira(R"(SELECT FROM receber
                       WHERE codigo IN (SELECT codreceber FROM icartao WHERE nvenda = $1 AND posicao <> 'C')
                       ORDER BY codigo FOR NO KEY UPDATE)",
                    {venda});
    est_TravaProdutos(banco, produtos);
}

ValoresAEstornar CancelaVenda(Banco& banco, int venda, int supervisor, const QString& motivo)
{
    Cancelamento cancelamento(banco, venda, supervisor);
    try {
        cancelamento.executa(motivo);
        return cancelamento.valores();
    } catch (const std::exception& falha) {
        // After a deadlock or a busy server the caller may simply try again.
        const auto* erroSql = dynamic_cast<const ErroSQL*>(&falha);
        if (!erroSql || !(erroSql->conflito() || erroSql->ocupado())) {
            MsgAtencao("Não foi possível processar a transação do cancelamento da venda.\nProcesso:  "
                       + cancelamento.etapa() + ".");
        }
        throw;
    }
}

bool ChecaVendaCancelada(Banco& banco, int venda)
{
    const auto linha = banco.linha("SELECT v.cancelado, p.codigo AS pedido, p.posicao FROM venda v "
                                   "LEFT JOIN at_pedido p ON p.codigo = v.codigo WHERE v.codigo = $1",
                                   {venda});
    if (linha && (*linha)["cancelado"].nulo())
        return reprova("Venda não foi devidamente cancelada", "Desafetivando operação.");
    if (!linha || (*linha)["pedido"].nulo())
        return reprova("Venda cancelada não encontrada.");
    return (*linha)["posicao"].texto() == PosicaoPedido::cancelado
        || reprova("Pedido de Venda não foi devidamente cancelada", "Desafetivando operação.");
}
