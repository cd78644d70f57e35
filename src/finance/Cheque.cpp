/*
 * Holds the cheques that pay a settlement and compares them with each other and with those already
 * received. Whether two accounts are the same is decided by `usp_MesmaContaDeCheque` on the server
 * in both comparisons, so the list and the database cannot disagree. Refusals end the operation
 * through `AbortaComMsg`; leaving the entry screen throws `Abortado`.
 */
#include "finance/Cheque.h"

#include "core/Configuracao.h"
#include "finance/Telas.h"
#include "platform/Erro.h"
#include "platform/Texto.h"

QString tCheque::docto() const
{
    return "CH-" + ComZeros(6, numero);
}

bool tCheque::Seek(Banco& base) const
{
    if (banco == 0 || numero == 0)
        AbortaComMsg(
            "Propriedade(s) da classe \"u_MdlCheque\" (Número ou Banco), para execução do método Seek não preenchido.");
    // The document only has to end in the six-digit number, so cheque 123 is found under
    // "CH-000123" and under any other prefix.
    return base
        .linha(R"(SELECT 1 FROM receber r JOIN chrec ch ON ch.codreceber = r.codigo
                  WHERE ch.banco = $1 AND usp_MesmaContaDeCheque(ch.agencia, ch.conta, $2, $3)
                    AND r.posicao <> 'CA' AND r.docto LIKE $4)",
               {banco, agencia, conta, QString("%" + ComZeros(6, numero))})
        .has_value();
}

bool MesmoCheque(Banco& base, const tCheque& um, const tCheque& outro)
{
    // Bank and number are compared first, so the server is asked only when both agree.
    return um.banco == outro.banco && um.numero == outro.numero
        && base.escalar("SELECT usp_MesmaContaDeCheque($1, $2, $3, $4)",
                        {um.agencia, um.conta, outro.agencia, outro.conta})
               .logico();
}

bool RegistraCadaCheque()
{
    return ConfigLigada("Ecf_DadosCheque");
}

Currency tCtrlCheque::GetTotal() const
{
    Currency total;
    for (const tCheque& cheque : cheques)
        total += cheque.valor;
    return total;
}

void tCtrlCheque::LancaCheques(Currency valor)
{
    const auto lancados = AbreTela(TelaLancamentoCheques{.cheques = cheques, .valor = valor});
    // Thrown ahead of the assignment, so the list is replaced only by a confirmed entry.
    if (!lancados)
        throw Abortado();
    cheques = *lancados;
}

// Goes from the cheapest test to the dearest: dates, list, database. Equal dates pass. The cheque
// must not be in `cheques` yet, or it would match itself, and it needs a bank and a number, or
// `Seek` ends the operation.
void tCtrlCheque::confereNovo(Banco& banco, const tCheque& novo) const
{
    if (novo.emissao > novo.vencto)
        AbortaComMsg("Data de emissão não pode ser maior que vencimento.");
    if (std::ranges::any_of(cheques, [&](const tCheque& outro) { return MesmoCheque(banco, outro, novo); }))
        AbortaComMsg("Cheque já lançado.");
    if (novo.Seek(banco))
        AbortaComMsg("Cheque já cadastrado na Base de Dados.");
}

QList<ChequeRecebido> ListaCheque(Banco& banco, const tCheque& cheque)
{
    QList<ChequeRecebido> recebidos;
    for (const Linha& linha : banco.AbreSQL("SELECT * FROM usp_ListaCheque($1, $2, $3, $4)",
                                            {cheque.docto(), cheque.banco, cheque.agencia, cheque.conta})) {
        recebidos << ChequeRecebido{
            .codigo = linha["codigo"].inteiro(),
            .docto = linha["docto"].texto(),
            .resp = linha["resp"].inteiro(),
            .nome = linha["nome"].texto(),
            .posicao = linha["posicao"].texto(),
            .emissao = linha["emissao"].data(),
            .vencto = linha["vencto"].data(),
            .valor = linha["valor"].valor(),
            .cpfCgc = linha["cpfcgc"].texto(),
            .devolvido = linha["devoluc"].texto() == "S",
        };
    }
    return recebidos;
}

int QtdeChequeDevolvidoCpfCgc(Banco& banco, const QString& cpfCgc)
{
    // A document without a single digit names no holder, so it gives 0 without a query.
    if (soNumero(cpfCgc).isEmpty())
        return 0;
    return banco.escalar("SELECT count(*) FROM usp_ListaChequeDevolvidoCpfCgc($1)", {cpfCgc}).inteiro();
}

tFinanc_CMC7 LeCMC7(const QString& linha)
{
    const QString lida = linha.trimmed();
    if (lida.size() != 34)
        AbortaComMsg("Código CMC7 inválido.\n'" + lida + "'");
    // Positions count from 0. Those at 0, 8, 9, 19 to 21 and 33 are passed over; the length check
    // above ensures that every slice is complete.
    return {
        .banco = lida.mid(1, 3),
        .agencia = lida.mid(4, 4),
        .compensacao = lida.mid(10, 3),
        .numero = lida.mid(13, 6),
        .conta = lida.mid(22, 10),
        .digito = lida.mid(32, 1),
    };
}
