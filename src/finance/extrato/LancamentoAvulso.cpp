/*
 * Turns an amount into dated instalments and enters them as receivables or payables. The generated
 * series can be edited before its sum is compared with the declared amount. For a payable, the
 * question about similar bills comes before the transaction, so no lock is held while the operator
 * decides. Inside the transaction the document is looked up again under the lock, then codes are
 * taken and one row is queued per instalment.
 */
#include "finance/extrato/LancamentoAvulso.h"

#include "core/CadastrosCitados.h"
#include "core/Dados.h"
#include "core/EmTransacao.h"
#include "core/Especie.h"
#include "core/Operador.h"
#include "core/ProximosNumeros.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

void insere(Banco& banco, int codigo, const LancamentoAvulso& lancamento, const ParcelaAvulsa& parcela)
{
    // The fee enters only the open value: an instalment of 100.00 with a fee of 2.50 has valor
    // 100.00 and valorab 102.50. The zero in processo is what ContasDaLoja::DigitadasAvulsas later
    // selects on. The last column depends on the kind, since vendor goes only to receivables and
    // protesto only to payables.
    banco.enfileira(SqlInsere(TabelasDe(lancamento.tipo).parcelas,
                              {{"codigo", codigo},
                               {"docto", lancamento.docto},
                               {"parcela", parcela.numero},
                               {"resp", lancamento.resp},
                               {"emissao", lancamento.emissao},
                               {"vencto", parcela.vencto},
                               {"taxa", lancamento.taxa},
                               {"valor", parcela.valor},
                               {"valorab", lancamento.taxa + parcela.valor},
                               {"portador", lancamento.portador},
                               {"useratu", CodUsuarioLogado()},
                               {"refcia", lancamento.refcia},
                               {"processo", 0},
                               {"codfil", lancamento.codFil},
                               {"obs", lancamento.obs},
                               {"grconta", lancamento.grConta},
                               {"grcentrocusto", lancamento.grCentroCusto},
                               lancamento.tipo == TipoFinanc::Receber ? Atribuicao{"vendor", lancamento.vendor}
                                                                      : Atribuicao{"protesto", lancamento.protesto}}));
}

bool algumaAberta(Banco& banco, const LancamentoAvulso& lancamento)
{
    // Stops at the first instalment found, so a single match is enough to refuse the whole entry.
    return std::ranges::any_of(lancamento.parcelas, [&](const ParcelaAvulsa& parcela) {
        const DoctoFinanc procurado{
            .docto = lancamento.docto, .parcela = parcela.numero, .resp = lancamento.resp, .tipo = lancamento.tipo};
        return FinancAchaDocto(banco, procurado).has_value();
    });
}

} // namespace

QList<ParcelaAvulsa> SerieDeParcelas::gera() const
{
    if (parcelas < 1)
        AbortaComMsg("Para lançamento sem parcelas, utilize a opção \"Avulso\".");
    // Every month has at least 28 days, so a fixed day up to 28 falls in the month right after the
    // previous due date.
    if (diaFixo && dias > 28)
        AbortaComMsg("Parâmetro inválido na operação com vencimento.\nDia fixo não pode ser maior que dia 28.");

    // Dividing 100.00 by 3 gives 33.33 for each instalment. Without dividing, each one takes the
    // full amount.
    const Currency prestacao = dividir ? RoundToCurr(2, valor / parcelas) : valor;
    QList<ParcelaAvulsa> geradas;
    QDate data = emissao;
    for (int numero = 1; numero <= parcelas; ++numero) {
        // A fixed day is counted from the end of the previous date's month: from 31 January with
        // day 10, the dates are 10 February and 10 March. Otherwise the days accumulate from the
        // issue date.
        data = (diaFixo ? QDate(data.year(), data.month(), data.daysInMonth()) : data).addDays(dias);
        geradas << ParcelaAvulsa{numero, data, prestacao};
    }
    // With 100.00 in 3, the last becomes 100.00 - 66.66 = 33.34, so the sum is exact and confere
    // accepts it.
    if (dividir)
        geradas.last().valor = valor - prestacao * (parcelas - 1);
    return geradas;
}

bool SerieDeParcelas::confere(const QList<ParcelaAvulsa>& geradas) const
{
    Currency soma;
    for (const ParcelaAvulsa& parcela : geradas)
        soma += parcela.valor;
    // An undivided amount is that of one instalment, so 50.00 in 3 must add up to 150.00. An empty
    // list never passes.
    return !geradas.isEmpty() && valor * (dividir ? 1 : parcelas) == soma;
}

void ConfereDocumentoAvulso(const QString& docto)
{
    // Only the length, the spaces and the two-letter prefix are tested; what follows the prefix is
    // not checked for digits.
    if (docto.size() != 9 || docto.contains(u' '))
        AbortaComMsg("Documento inválido.\nInforme duas letras e um número, como em AL-000003.");
    const QString prefixo = docto.left(2);
    if (SoTemDigitos(prefixo) || QStringList{Especie::boleto, Especie::cartao, Especie::cheque}.contains(prefixo))
        AbortaComMsg("Documentos de prefixo '" + prefixo
                     + "' deve ser lançado em módulos específicos.\n"
                       "Informe outro prefixo, como em ND"
                     + docto.mid(2) + ".");
}

void ConfereContaRepetida(Banco& banco, int fornecedor, int codFil, const QList<ParcelaAvulsa>& novas,
                          ContasDaLoja onde)
{
    // The query takes bills due on any of the new dates, and the loop then pairs date with value.
    // With new ones of 50.00 in March and 60.00 in April, an existing 50.00 in April is read but
    // raises no question.
    QStringList vencimentos;
    for (const ParcelaAvulsa& nova : novas)
        vencimentos << nova.vencto.toString(Qt::ISODate);
    for (const Linha& conta : banco.AbreSQL(R"(
            SELECT concat(trim(p.docto), '/', p.parcela) AS documento, p.vencto, p.valor, p.valor + p.descacres AS total,
                   p.posicao, coalesce((SELECT max(dtquitado) FROM pago WHERE codigo = p.codigo), p.dtstatus::date) AS paga
            FROM pagar p
            WHERE p.resp = $1 AND p.codfil = $2 AND p.vencto = ANY($3::date[]) AND p.posicao <> 'CA'
              AND ($4 OR coalesce(p.processo, 0) = 0)
            ORDER BY p.posicao, p.codigo)",
                                            {fornecedor, codFil, vencimentos, onde == ContasDaLoja::Todas})) {
        // A purchase's bill may have a discount of its own.
        const bool igual = std::ranges::any_of(novas, [&](const ParcelaAvulsa& nova) {
            return nova.vencto == conta["vencto"].data()
                && (nova.valor == conta["valor"].valor() || nova.valor == conta["total"].valor());
        });
        if (!igual)
            continue;
        const QString posicao = conta["posicao"].texto() == PosicaoFinanc::aberta
            ? "está em aberto"
            : "foi paga em " + FormataData(conta["paga"].data());
        // Yes accepts the whole entry, so later matches are not asked about.
        if (PerguntaDefNao(conta["documento"].texto() + ", com este vencimento e valor, " + posicao
                           + ". Lançar outra?"))
            return;
        throw Abortado();
    }
}

bool GravaLancamentoAvulso(Banco& banco, const LancamentoAvulso& lancamento)
{
    // When the document itself is already there, the question is skipped, since the check in the
    // transaction will answer false anyway.
    if (lancamento.tipo == TipoFinanc::Pagar && !algumaAberta(banco, lancamento))
        ConfereContaRepetida(banco, lancamento.resp, lancamento.codFil, lancamento.parcelas);
    bool repetido = false;
    MsgStatus("Aguarde, iniciando transação...");
    EmTransacao(banco, [&] {
        // Without the lock, two workstations that both find no such document would each enter it.
        banco.ExecutaSQL("SELECT usp_TravaSequencia($1)", {TabelasDe(lancamento.tipo).parcelas});
        ExigeCadastros(banco, {{Dados::tPessoa, {lancamento.resp}}});
        MsgStatus("Salvando...");
        // This repeats the earlier lookup because another workstation may have entered the
        // document before the lock was obtained. Leaving here queues no instalment.
        repetido = algumaAberta(banco, lancamento);
        if (repetido)
            return;
        // One code is taken per instalment, so takeFirst below has one for each.
        QList<int> novos = PegaProximosNumeros(banco, TabelasDe(lancamento.tipo).parcelas, lancamento.parcelas.size());
        for (const ParcelaAvulsa& parcela : lancamento.parcelas)
            insere(banco, novos.takeFirst(), lancamento, parcela);
    });
    return !repetido;
}
