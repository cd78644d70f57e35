/*
 * Issues, registers, reprints and cancels the boletos of receivables. A boleto is a row of recbo
 * that points to its receivable through codrec; position 'C' marks it as cancelled, and it then no
 * longer counts as the receivable's boleto. The generating methods build titles from the
 * receivable, its branch and the collecting account, and gather them in m_preparados until
 * ImprimeBoletos takes them out. New numbers are drawn under a lock on the account's row, within
 * the transaction that registers them. When a debt changes, BoletoReceberAlterado cancels its
 * boletos and warns the operator once the transaction is over.
 */
#include "finance/boleto/Boletos.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/Financ.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

const char* const semBoleto = "Não foi gerado boleto para esta conta.";

/// Open and on account: a boleto for what a cheque or a card already pays would charge the customer twice.
const char* const aCobrar = "posicao = 'AB' AND especie_do_titulo(receber) = 'CC'";

// What a title needs beyond the collecting account, read afresh for new boletos and reprints
// alike.
struct OrigemDoBoleto {
    tFinanc receber;
    tMdlFilial filial;
    int vendor = 0;
    int parcelasDaVenda = 0;
};

OrigemDoBoleto carregaOrigem(Banco& banco, int codigo)
{
    // An unknown code ends the operation here, which is why the next query can take its first row
    // unchecked.
    const tFinanc receber = tFinanc::Carrega(banco, TipoFinanc::Receber, codigo, Hoje());
    // What a cheque or a card pays isn't a boleto's. One that was cancelled no longer counts, but the others keep their
    // numbers.
    const Linha venda = banco.AbreSQL(R"(SELECT r.vendor, (SELECT greatest(count(*), max(o.parcela)) FROM receber o
                                                           WHERE o.processo = r.processo AND o.processo > 0
                                                             AND o.posicao <> 'CA' AND especie_do_titulo(o) = 'CC'
                                                             AND titulo_de_venda(o) AND titulo_de_venda(r)) AS parcelas
                                         FROM receber r WHERE r.codigo = $1)",
                                      {codigo})[0];
    // The total is the larger of the count and the highest instalment number. If the first of
    // three was cancelled, the count is 2 but the highest number is 3, so the last one prints as
    // 3/3 and not 3/2. Without matching instalments it is 0, and montaTitulo then leaves the
    // fraction out.
    return {receber, CarregaFilial(banco, receber.codFil).value_or(PegaFilialAtual()), venda["vendor"].inteiro(),
            venda["parcelas"].inteiro()};
}

ContaCobranca exigeConta(Banco& banco, int codigo)
{
    // Without an account there is neither a number nor a barcode, so this throws, telling an
    // account that wasn't given from one that wasn't found.
    const auto conta = CarregaContaCobranca(banco, codigo);
    if (!conta)
        throw Erro(QString("Não é possível gerar o boleto.\nConta de cobrança %1.")
                       .arg(codigo > 0 ? QString("%1 não encontrada").arg(codigo) : "não informada"));
    return *conta;
}

// Shared by the fine's instruction and the title's interest date, so that both name the same day.
// Due on the 10th with 5 days of grace gives the 15th.
QDate fimDaCarencia(const tFinanc& receber, const Encargos& encargos)
{
    return receber.vencto.addDays(encargos.carencia);
}

QStringList instrucoesDe(const OrigemDoBoleto& origem, const ContaCobranca& conta, const Encargos& encargos)
{
    const tMdlFilial& filial = origem.filial;
    QStringList linhas;
    // The amount is worked out on the open value: 2% of 250.00 prints as R$5.00. The date is added
    // only when there are days of grace.
    if (encargos.multa != 0) {
        linhas << "Multa de " + CurrToStr2(encargos.multa) + "% (R$"
                + CurrToStr2(RoundToCurr(2, origem.receber.valorAb * encargos.multa / 100)) + ")"
                + (encargos.carencia > 0 ? " após " + FormataData(fimDaCarencia(origem.receber, encargos)) : "");
    }
    if (conta.nBanco == "001")
        linhas << EnderecoDe(filial).texto("End.:{rua},{numero}") << EnderecoDe(filial).texto("{bairro}-{cidade}-{uf}");
    if (ConfigLigada("IncluiObsRecemIntrucoesBoleto"))
        linhas << origem.receber.obs;
    linhas << conta.instrucao;
    // The note and the account's instruction may be blank and would otherwise take up a line.
    linhas.removeAll(QString());
    return linhas;
}

ParteDoBoleto beneficiarioDe(const tMdlFilial& filial)
{
    return {filial.nome, soNumero(filial.cnpj),
            EnderecoDe(filial).texto("{rua}, {numero} {bairro} {cidade}-{uf} {cep}")};
}

ParteDoBoleto pagadorDe(const tMdlPessoa& pessoa)
{
    EnderecoImpresso endereco = EnderecoDe(pessoa);
    // Reduced to at most 8 digits first, so that punctuation already in the record doesn't end up
    // in the formatted code. The address is a copy; the person keeps the original.
    endereco.cep = FormataCEP(soNumero(pessoa.cep).left(8));
    return {QString::number(pessoa.codigo) + "." + pessoa.nome, soNumero(pessoa.cpfCgc),
            JuntaPreenchidos(
                {endereco.texto("{rua}, {numero} {complem}-{bairro}"), endereco.texto("{cep} {cidade}-{uf}")}, "\n")};
}

TituloBoleto montaTitulo(const OrigemDoBoleto& origem, const ContaCobranca& conta, const QString& nossoNumero)
{
    // The title asks for the open value, so a reprint after a part payment shows what is left.
    // Interest per day comes from the same value: 300.00 at 0.1% gives 0.30. The document number
    // drops the three-character prefix, "BO-1234" becoming "1234", and so stays the same when
    // registration changes that prefix. The receivable's code goes in as seuNumero, which
    // RegistraBoleto stores as codrec.
    const tFinanc& receber = origem.receber;
    const Encargos encargos = Encargos::configurados();
    const QString parcela =
        origem.parcelasDaVenda > 0 ? QString(" %1/%2").arg(receber.parcela).arg(origem.parcelasDaVenda) : "";
    return {
        .conta = conta,
        .nossoNumero = nossoNumero,
        .beneficiario = beneficiarioDe(origem.filial),
        .pagador = pagadorDe(receber.pessoa),
        .numeroDocumento = receber.docto.mid(3) + parcela,
        .seuNumero = receber.codigo,
        .valor = receber.valorAb,
        .dataDocumento = receber.emissao.date(),
        .dataProcessamento = Hoje(),
        .vencto = receber.vencto,
        .jurosApos = fimDaCarencia(receber, encargos),
        .jurosPorDia = RoundToCurr(2, receber.valorAb * encargos.juros / 100),
        .instrucoes = instrucoesDe(origem, conta, encargos),
        .localPagamento = conta.localPag + (origem.vendor > 0 ? QString("   [%1]").arg(origem.vendor) : ""),
    };
}

/// Account and our-number of each.
using RegistrosDeBoleto = QList<std::pair<int, QString>>;

/// Nothing is said of a cancellation that was undone with its transaction.
void avisaDosCancelados(Banco& banco, const RegistrosDeBoleto& boletos, const QString& oQueFazer) noexcept
try {
    QStringList cancelados;
    // This runs after the transaction has ended, so each boleto is looked up again: after a commit
    // it is found as 'C', after a rollback it isn't. The function is noexcept and swallows
    // exceptions, since the outcome of the transaction is already settled.
    for (const auto& [conta, nossoNumero] : boletos) {
        if (banco.conectado()
            && banco.linha("SELECT 1 FROM recbo WHERE banco = $1 AND nossonum = $2 AND posicao = 'C'",
                           {conta, nossoNumero}))
            cancelados << nossoNumero;
    }
    if (!cancelados.isEmpty()) {
        Alo(QString("Boletos cancelados, porque o débito mudou: %1.\n"
                    "Se ainda estiverem em aberto no banco, informe a ele o cancelamento.\nNosso número: ")
                .arg(cancelados.size())
            + cancelados.join(", ") + SeHouver("\n\n", oQueFazer));
    }
} catch (const std::exception&) {
    // The server was lost meanwhile, which the next statement tells.
}

// The row lock lasts until the transaction ends, so it must be taken inside one. A second station
// asking for a number of the same account waits here until the first has stored its own.
void travaConta(Banco& banco, int conta)
{
    banco.ExecutaSQL("SELECT 1 FROM chpagb WHERE codigo = $1 FOR UPDATE", {conta});
}

} // namespace

void tBoletos::GeraBoleto(int conta, int receber, bool reimpressao)
{
    // A reprint ignores the account passed in and uses that of the latest boleto that isn't
    // cancelled. Nothing is registered on this path.
    if (reimpressao) {
        const auto registro = m_banco.linha(
            "SELECT banco, nossonum FROM recbo WHERE codrec = $1 AND posicao <> 'C' ORDER BY dtstatus DESC, nossonum DESC",
            {receber});
        if (!registro)
            AbortaComMsg(semBoleto);
        return preparaRegistrado(receber, (*registro)["banco"].inteiro(), (*registro)["nossonum"].texto());
    }

    const OrigemDoBoleto origem = carregaOrigem(m_banco, receber);
    // Account 0 means that the caller has no choice of its own: the branch's account comes first,
    // then the one found for the receivable.
    if (conta == 0)
        conta = origem.filial.bancoBol != 0 ? origem.filial.bancoBol : BancoBoletoReceber(m_banco, receber);
    const ContaCobranca cobranca = exigeConta(m_banco, conta);

    // Drawing the number and registering it share one transaction; otherwise the account's lock
    // would be gone before the number is stored, and two stations could draw the same one.
    Transacao transacao(m_banco);
    TituloBoleto titulo = montaTitulo(origem, cobranca, ProximoNossoNumero(m_banco, cobranca));
    RegistraBoleto(m_banco, titulo);
    transacao.confirma();
    // Queued only after the commit, so a failed registration leaves nothing to print. By now the
    // title also carries the number that RegistraBoleto may have replaced.
    m_preparados << titulo;
}

void tBoletos::preparaRegistrado(int receber, int conta, const QString& nossoNumero)
{
    // The number is the registered one, but value, dates and instructions are built again from the
    // receivable as it stands now.
    const TituloBoleto titulo = montaTitulo(carregaOrigem(m_banco, receber), exigeConta(m_banco, conta), nossoNumero);
    // An account that no longer fits its layout is refused now, instead of spoiling the whole printing.
    titulo.codigoDeBarras();
    m_preparados << titulo;
}

bool tBoletos::GeraBoletosProcesso(int conta, int processo)
{
    // Titles left from an earlier call would otherwise be printed with this sale's.
    m_preparados.clear();
    for (const Linha& linha : m_banco.AbreSQL(
             Sql("SELECT codigo FROM receber WHERE processo = $1 AND titulo_de_venda(receber) AND", {processo})
             + aCobrar + "ORDER BY codigo")) {
        const int receber = linha["codigo"].inteiro();
        // A receivable that already has a boleto goes through as a reprint, so repeating the call
        // doesn't register a second one.
        GeraBoleto(conta, receber, ReceberPossuiBoleto(m_banco, receber));
    }
    return !m_preparados.isEmpty();
}

int tBoletos::GeraBoletosQueFaltam(int processo)
{
    // Cancelled boletos count here too: those that replace them should go to the account that the
    // sale used last. 0 means that there was none, and the customer's preferred account is taken
    // instead.
    const int anterior = m_banco
                             .escalar(R"(SELECT b.banco FROM receber r JOIN recbo b ON b.codrec = r.codigo
                                         WHERE r.processo = $1 AND titulo_de_venda(r) AND b.banco <> 0
                                         ORDER BY b.dtstatus DESC, b.nossonum DESC LIMIT 1)",
                                      {processo})
                             .inteiro();
    const Resultado semBoleto = m_banco.AbreSQL(
        Sql("SELECT codigo FROM receber WHERE processo = $1 AND titulo_de_venda(receber) AND", {processo}) + aCobrar
        + "AND NOT EXISTS (SELECT FROM recbo WHERE codrec = receber.codigo AND posicao <> 'C') ORDER BY codigo");
    for (const Linha& linha : semBoleto) {
        const int receber = linha["codigo"].inteiro();
        GeraBoleto(anterior != 0 ? anterior : BancoPreferencialCliente(m_banco, receber), receber, false);
    }
    // The number of boletos generated by this call. Unlike GeraBoletosProcesso, it adds to what
    // was already prepared.
    return semBoleto.tamanho();
}

bool tBoletos::GeraBoletoReceber(int receber)
{
    // Nothing is generated while the setting is off, or when the receivable is closed or covered
    // by a cheque or card. The answer is about the whole list, so titles prepared earlier count as
    // well.
    if (ConfigLigada("ATIVABANCOPREF")
        && m_banco.linha(Sql("SELECT 1 FROM receber WHERE codigo = $1 AND", {receber}) + aCobrar))
        GeraBoleto(BancoPreferencialCliente(m_banco, receber), receber, ReceberPossuiBoleto(m_banco, receber));
    return !m_preparados.isEmpty();
}

void tBoletos::ReimprimeBoleto(const QString& nossoNumero, int conta)
{
    // False sorts before true, so if the number has several rows, one that isn't cancelled is
    // preferred.
    const auto registro = m_banco.linha(R"(SELECT b.codrec, b.posicao, r.posicao = 'PG' AS quitado
                                           FROM recbo b LEFT JOIN receber r ON r.codigo = b.codrec
                                           WHERE b.banco = $1 AND b.nossonum = $2 ORDER BY b.posicao = 'C')",
                                        {conta, nossoNumero});
    if (!registro)
        AbortaComMsg(semBoleto);
    if ((*registro)["posicao"].texto() == "C")
        return MsgAtencao("Boleto está cancelado.");
    // With nothing left to pay it would print without a value, for the customer to pay again.
    if ((*registro)["quitado"].logico())
        return MsgAtencao("O documento do boleto nº " + nossoNumero + " já foi quitado.");
    preparaRegistrado((*registro)["codrec"].inteiro(), conta, nossoNumero);
    ImprimeBoletos(true);
}

void tBoletos::ImprimeBoletos(bool visualizar, const DestinoImpressao& destino)
{
    // The list is emptied before anything is rendered, so the same titles aren't printed again by
    // a later call, even if this one fails.
    if (const QList<TituloBoleto> titulos = std::exchange(m_preparados, {}); !titulos.isEmpty())
        VisualizaOuImprime(MontaBoletos(titulos), visualizar, destino);
}

bool ReceberPossuiBoleto(Banco& banco, int receber)
{
    return AlgumPossuiBoleto(banco, {receber});
}

bool AlgumPossuiBoleto(Banco& banco, const QList<int>& receber)
{
    // An empty list matches nothing and answers false.
    return banco.linha("SELECT 1 FROM recbo WHERE codrec = ANY ($1) AND posicao <> 'C' LIMIT 1", {receber}).has_value();
}

QString ProximoNossoNumero(Banco& banco, const ContaCobranca& conta)
{
    // The lock must come before the maximum is read; a number read earlier could be taken by
    // another station in the meantime. Call it within the transaction that stores the number.
    travaConta(banco, conta.codigo);
    // Cancelled boletos are included, so their numbers aren't handed out again. Numbers with other
    // characters are filtered out because the cast would fail on them. An account without boletos
    // starts at 1.
    const QString proximo = banco
                                .escalar(R"(SELECT coalesce(max(nossonum::numeric), 0) + 1 FROM recbo
                                            WHERE banco = $1 AND nossonum ~ '^[0-9]+$')",
                                         {conta.codigo})
                                .texto();
    if (conta.nBanco != "001")
        return proximo;
    // The stored maximum already includes the agreement's digits, so just the last ten are kept as
    // the sequence. With agreement 1234567 and a maximum of 12345670000000042, the next is
    // 12345670000000043: the sequence 0000000043 behind the agreement.
    return lStr(7, conta.convenio.right(7), u'0') + lStr(10, proximo.right(10), u'0');
}

void RegistraBoleto(Banco& banco, TituloBoleto& titulo)
{
    const int conta = titulo.conta.codigo;
    Transacao transacao(banco);
    travaConta(banco, conta);
    // A row in position 'F' with this number is cancelled but stays in the table. The check below
    // therefore still finds it, and the new boleto gets a fresh number.
    banco.ExecutaSQL(
        "UPDATE recbo SET posicao = 'C', dtstatus = $3 WHERE banco = $1 AND nossonum = $2 AND posicao = 'F'",
        {conta, titulo.nossoNumero, Agora()});
    // Written back to the caller's title, which is the one that gets printed.
    if (banco.linha("SELECT 1 FROM recbo WHERE banco = $1 AND nossonum = $2", {conta, titulo.nossoNumero}))
        titulo.nossoNumero = ProximoNossoNumero(banco, titulo.conta);

    // Built after the number is final, so that the barcode, the typed line and the stored number
    // agree.
    const QString barras = titulo.codigoDeBarras();
    banco.insere("recbo",
                 {{"codrec", titulo.seuNumero},
                  {"banco", conta},
                  {"nossonum", titulo.nossoNumero},
                  {"digitavel", soNumero(LinhaDigitavel(barras))},
                  {"barras", barras},
                  {"coduser", CodUsuarioLogado()},
                  {"posicao", "A"},
                  {"dtstatus", Agora()}});
    // Only the prefix changes: substr counts from 1, so position 4 is the first character after
    // the dash. A document that already begins with "BO-" stays as it is.
    banco.ExecutaSQL("UPDATE receber SET docto = 'BO-' || substr(docto, 4) WHERE codigo = $1", {titulo.seuNumero});
    transacao.confirma();
}

int BoletoReceberAlterado(Banco& banco, const Sql& recebiveis, const QString& oQueFazer)
{
    Transacao transacao(banco);
    RegistrosDeBoleto registros;
    // The caller's condition selects rows of receber. Their current values are copied to the
    // boleto as it is cancelled, and RETURNING yields just the boletos that this statement
    // cancelled, not those cancelled before.
    const Resultado cancelados = banco.AbreSQL(
        Sql(R"(UPDATE recbo b SET receberalterado = '1', posicao = 'C', dtstatus = $1, valor = r.valor,
                                  valorab = r.valorab
               FROM (SELECT codigo, valor, valorab FROM receber WHERE)",
            {Agora()})
        + recebiveis + ") r WHERE b.codrec = r.codigo AND b.posicao <> 'C' RETURNING b.banco, b.nossonum");
    for (const Linha& boleto : cancelados)
        registros << std::pair(boleto["banco"].inteiro(), boleto["nossonum"].texto());
    // Registered while the transaction is still open. The list and the advice are captured by copy
    // because the function will have returned when the warning runs; the connection is captured by
    // reference and must still exist then.
    if (!registros.isEmpty())
        banco.aoEncerrarTransacao([=, &banco] { avisaDosCancelados(banco, registros, oQueFazer); });
    transacao.confirma();
    return cancelados.tamanho();
}

void CancelaNossoNumero(Banco& banco, int conta, const QString& nossoNumero)
{
    // Repeating it changes nothing, so the time of the first cancellation is kept. An unknown
    // number passes silently, and neither the receivable nor the operator is told.
    banco.ExecutaSQL(
        "UPDATE recbo SET posicao = 'C', dtstatus = $3 WHERE banco = $1 AND nossonum = $2 AND posicao <> 'C'",
        {conta, nossoNumero, Agora()});
}
