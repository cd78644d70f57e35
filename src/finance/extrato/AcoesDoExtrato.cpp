/*
 * Carries out what the operator asks for on a person's statement: cancelling an instalment,
 * changing its bearer, deleting the person and printing. `TabelasDe` chooses the receivable or
 * payable tables, so most of the code serves both. In a cancellation the questions come first and
 * the transaction after, and what was listed is compared again with the database when it is
 * written. Boletos are dealt with through `BoletoReceberAlterado` before their receivables change
 * or disappear, because its conditions look for the rows as they still are.
 */
#include "finance/extrato/AcoesDoExtrato.h"

#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/EmTransacao.h"
#include "core/EnderecoImpresso.h"
#include "core/Motivo.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "finance/boleto/Boletos.h"
#include "finance/cliente/CadastroCliente.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"

namespace {

/// A payable may come with its purchase's own discount or surcharge, which is in what is open.
Currency ajusteDaCompra(Banco& banco, TipoFinanc tipo, int parcela)
{
    // Receivables have no such amount, so they give zero and the sum in `CancelaParcela` serves
    // both types.
    return tipo == TipoFinanc::Pagar ? banco.escalar("SELECT descacres FROM pagar WHERE codigo = $1", {parcela}).valor()
                                     : Currency();
}

} // namespace

void CancelaParcela(Banco& banco, TipoFinanc tipo, const ParcelaDoExtrato& parcela)
{
    // Nothing was paid when what is open still equals the value plus the fee and, for a payable,
    // the purchase's adjustment. With 100.00, a fee of 5.00 and an adjustment of -10.00, only
    // 95.00 open passes. If 60.00 were open, the message would suggest paying 0.01 with a discount
    // of 59.99.
    if (parcela.aberto != parcela.valor + parcela.taxa + ajusteDaCompra(banco, tipo, parcela.codigo))
        AbortaComMsg(
            "Nota parcialmente quitada não pode ser cancelada.\nPara baixar o resto, quite R$ 0,01 com desconto de R$ "
            + CurrToStr2(parcela.aberto - 0.01_rs) + ".\nO desconto se digita com o sinal de menos.");
    if (parcela.codigo <= 0)
        AbortaComMsg("Código do documento inválido.");
    // A cheque stands for a debt it has already settled. Cancelling it does not bring that debt
    // back, hence the extra question for receivables only.
    if (tipo == TipoFinanc::Receber && parcela.deCheque()
        && !PerguntaDefNao("O que este cheque pagou continua pago: sem ele, ninguém deverá os R$ "
                           + CurrToStr2(parcela.aberto)
                           + ".\nUm cheque devolvido fica em aberto, como débito do cliente.\n"
                             "Deseja cancelar assim mesmo?"))
        throw Abortado();
    // The supervisor and the reason are asked for outside the transaction, so no row is held while
    // the dialogs are open.
    const int supervisor = SolicitaLiberacaoSupervisor("Cancelamento de Débito.|" + parcela.documento + " - R$ "
                                                       + CurrToStr2(parcela.aberto));
    if (supervisor <= 0)
        AbortaComMsg("Não é possível concluir a solicitação.\nUsuário para liberação não informado.");
    const QString tabela = TabelasDe(tipo).parcelas;
    const Motivo motivo = SolicitaMotivo(parcela.codigo, tabela);

    const StatusEmCurso status("Aguarde, cancelando documento...");
    EmTransacao(banco, [&] {
        // The condition wants `posicao` 'AB', so this has to run before the update turns it into
        // 'CA'.
        if (tipo == TipoFinanc::Receber)
            BoletoReceberAlterado(banco, {"codigo = $1 AND posicao = 'AB'", {parcela.codigo}});
        // The row changes only if it is still open with the same amount that was listed. If 95.00
        // was listed and 20.00 has been paid since, `valorab` is 75.00, no row matches and the
        // operation aborts below. `codsup` and `dtstatus` are what the statement later shows of
        // the cancellation.
        const Sql cancela("UPDATE " + tabela
                              + R"( SET posicao = 'CA', dtstatus = localtimestamp, useratu = $3, codsup = $4
                                                  WHERE codigo = $1 AND posicao = 'AB' AND valorab = $2)",
                          {parcela.codigo, parcela.aberto, CodUsuarioLogado(), supervisor});
        if (banco.ExecutaSQL(cancela) == 0)
            AbortaComMsg("O documento " + parcela.documento
                         + " foi alterado ou quitado depois de listado.\nRefaça a consulta.");
        // Saved only after the update has found its row, within the same transaction, so the
        // reason goes with an actual cancellation.
        GravaMotivo(banco, motivo);
    });
}

QString NotaDeTrocaDePortador(const QString& anterior, const QString& novo)
{
    // The leading " - " separates this from the notes already there. When there are none, the trim
    // in `GravaPortador` drops the space and leaves the dash.
    return " - Portador alterado de " + anterior + " para " + novo;
}

void GravaPortador(Banco& banco, TipoFinanc tipo, int parcela, int portador, const QString& nota)
{
    // `concat` takes NULL notes as empty, where `||` would turn the whole text into NULL. It
    // accepts arguments of any type, so `$3` needs its cast for PostgreSQL to know what it is.
    banco.enfileira(Sql("UPDATE " + TabelasDe(tipo).parcelas
                            + " SET portador = $2, obs = trim(concat(obs, $3::text)) WHERE codigo = $1",
                        {parcela, portador, nota}));
}

Sql OutrosPortadores(int portador)
{
    return {"codigo <> $1", {portador}};
}

Sql TitulosDaPessoa(int pessoa)
{
    return {"resp = $1", {pessoa}};
}

QString CadastroDe(TipoFinanc tipo)
{
    return tipo == TipoFinanc::Receber ? TipoCadastro::cliente : TipoCadastro::fornecedor;
}

void AlteraPortador(Banco& banco, const ParcelaDoExtrato& parcela, int portador)
{
    EmTransacao(banco, [&] {
        // Built as "3.BANCO", the form in which `nomePortador` comes from the statement, so the
        // note shows both bearers alike. The old one is as it was listed; it is not read again.
        const QString novo =
            banco.escalar("SELECT codigo || '.' || trim(nome) FROM portador WHERE codigo = $1", {portador}).texto();
        GravaPortador(banco, TipoFinanc::Receber, parcela.codigo, portador,
                      NotaDeTrocaDePortador(parcela.nomePortador, novo));
    });
}

bool PodeDeletarPessoa(Banco& banco)
{
    // The permission is one flag per user, such as "RAZADEL_12" for user 12. Only the value "1"
    // grants it.
    return AcessaFlagDB(banco, "RAZADEL_" + QString::number(CodUsuarioLogado())) == "1";
}

void DeletaPessoa(Banco& banco, int pessoa)
{
    EmTransacao(banco, [&] {
        // Whoever is saving a document of this person's goes first, or finds nobody.
        banco.ExecutaSQL("SELECT FROM cliente WHERE codigo = $1 FOR UPDATE", {pessoa});
        // Checked after the lock, so that the answer still holds when the deletes run. This check
        // leaves receivables and payables to the caller, and the lines below delete them.
        ExigePessoaSemDocumentos(banco, pessoa);
        // This finds the boletos through the receivables, so it must come before they are deleted.
        BoletoReceberAlterado(banco, {"resp = $1", {pessoa}});
        banco.ExecutaSQL("DELETE FROM receber WHERE resp = $1", {pessoa});
        banco.ExecutaSQL("DELETE FROM pagar WHERE resp = $1", {pessoa});
        // The person goes last, after the rows that point to them by `resp`.
        banco.ExecutaSQL("DELETE FROM cliente WHERE codigo = $1", {pessoa});
    });
}

Sql BoletosDaParcela(int receber)
{
    // The LEFT JOINs keep a boleto whose bank or user is not found.
    return {R"(SELECT b.nossonum AS "Nosso número", b.posicao, c.nome AS "Banco", u.codigo || '.' || u.nome AS "Usuário"
               FROM recbo b LEFT JOIN chpagb c ON c.codigo = b.banco LEFT JOIN usuario u ON u.codigo = b.coduser
               WHERE b.codrec = $1 ORDER BY b.dtstatus, b.nossonum)",
            {receber}};
}

void ImprimePagamentosParciais(Banco& banco, TipoFinanc tipo, const Linha& cabecalho, const ParcelaDoExtrato& parcela)
{
    // The table's name cannot be a parameter, so it goes in as `%1`. The third column is the
    // adjustment plus the payment: 100.00 with a discount of -10.00 shows 90.00.
    const Resultado pagamentos = banco.AbreSQL(Sql(QString(R"(
        SELECT p.dtquitado, p.descacres, p.descacres + p.valor, p.transferido, p.dtstatus, u.codigo || '.' || u.nome
        FROM %1 p LEFT JOIN usuario u ON u.codigo = p.useratu
        WHERE p.codigo = $1 AND p.dtquitado IS NOT NULL ORDER BY p.dtquitado DESC, p.codop DESC)")
                                                       .arg(TabelasDe(tipo).baixas),
                                                   {parcela.codigo}));
    // A payment that was reversed has no date, but keeps its amount.
    if (pagamentos.vazio())
        AbortaComMsg("nao encontrado\nNão há pagamento parcial.");

    // The columns are matched with the query by position, so both must keep the same number and
    // order. Each one's type also decides how its cell is converted below.
    Listagem listagem{.colunas = {{"Dt. Quitação", TipoColuna::Data},
                                  {"Desc./Acrés.", TipoColuna::Decimal},
                                  {.titulo = "Valor", .tipo = TipoColuna::Decimal, .totaliza = true},
                                  {.titulo = "Transf.", .tipo = TipoColuna::Decimal, .totaliza = true},
                                  {"Data Operação", TipoColuna::DataHora},
                                  {"Usuário"}}};
    for (const Linha& pagamento : pagamentos) {
        QList<ValorListagem>& celulas = listagem.linhas.emplace_back();
        for (int coluna = 0; coluna < listagem.colunas.size(); ++coluna)
            celulas << ValorDaCelula(pagamento[coluna], listagem.colunas[coluna].tipo);
    }
    RelatorioDataSet("Pagamentos parciais efetuados - " + cabecalho["resp"].texto() + "." + cabecalho["nome"].texto()
                         + "\nDoc.: " + parcela.documento + " | " + FormataData(parcela.vencto) + " | "
                         + CurrToStr2(parcela.valor),
                     listagem, LojaNoTitulo::Nenhuma);
}

QString CabecalhoImpresso(TipoFinanc tipo, const Linha& cabecalho, const ExtratoFinanceiro& extrato)
{
    // The fields are read by the names that `CabecalhoDoExtrato` gives them. `simplified` turns
    // line breaks into spaces, so free text such as the notes cannot break the one-line-per-item
    // layout.
    const auto campo = [&](const char* coluna) { return cabecalho[coluna].texto().simplified(); };
    const bool cliente = tipo == TipoFinanc::Receber;
    QStringList linhas{"Código:  " + ComZeros(4, cabecalho["resp"].inteiro()) + " " + campo("nome")
                           + " | CPF/CNPJ:  " + campo("cpfcgc"),
                       "Nome Fantasia: " + campo("fantasia"),
                       "Endereço:  " + EnderecoDe(cabecalho).texto("{rua} . {numero} - {bairro} - {cidade}")};
    if (cliente)
        linhas << "Vendedor: " + campo("vendedor") << "Observação: " + campo("obstext");
    const QString fones = JuntaPreenchidos({campo("fone1"), campo("fone2"), campo("fone3")}, " . ");
    linhas << JuntaPreenchidos({"Contato: " + campo("contato"), SeHouver("Telefones: ", fones)}, " / ");
    if (cliente) {
        const QString emprego = campo("emprego").isEmpty() ? "NÃO INFORMADO" : campo("emprego");
        const Currency limite = cabecalho["limite"].valor();
        // A company, told by its CNPJ, gets no employment. With a limit of zero the available
        // amount is left out, since there is nothing to measure it against. The parentheses are
        // needed because `+` binds tighter than `?:`.
        linhas << (EhCnpj(campo("cpfcgc")) ? QString() : "Emprego:  " + emprego + " | ")
                + "Renda:  " + CurrToStr2(cabecalho["renda"].valor()) + "   Limite:  " + LimiteImpresso(limite)
                + (limite == 0 ? QString() : "   Disponível:  " + CurrToStr2(extrato.disponivel(limite)))
                + " :: Crédito: " + CurrToStr2(extrato.credito);
    }
    return linhas.join(u'\n');
}
