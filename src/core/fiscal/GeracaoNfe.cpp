/*
 * Serves the screens that ask for an invoice: it chooses the issuing branch, completes the
 * request's items and finds the invoice that already documents a transaction. The functions on
 * linked invoices all rest on `NotaQueDocumenta`, so they agree on which invoice counts.
 */
#include "core/fiscal/GeracaoNfe.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoNFe.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"

namespace {

// The two arrays are filled in pairs, since `unnest` joins them by position. `ordem` numbers the
// transactions from 1, and of several that are documented the earliest in the list is answered.
std::optional<Linha> NotaQueDocumenta(Banco& banco, const QList<tCodAnexo>& transacoes)
{
    QList<int> codigos;
    QStringList tipos;
    for (const auto& transacao : transacoes) {
        codigos << transacao.codigo;
        tipos << transacao.tipo.trimmed();
    }
    return banco.linha(R"(
        SELECT n.codigo, n.numero, n.emissao, t.ordem
          FROM unnest($1::integer[], $2::text[]) WITH ORDINALITY AS t (codigo, tipo, ordem)
         CROSS JOIN LATERAL usp_NfVinculada(t.codigo, t.tipo) n
         ORDER BY t.ordem
         LIMIT 1)",
                       {codigos, tipos});
}

} // namespace

tNfeItens& fisco_AdicionaItemNfe(tNfeNota& nota, tNfeItens item)
{
    item.descto = item.descto.abs();
    // The reference points into `nota.itens`: a later append may move the items, so it must not be
    // kept past that.
    return nota.itens.emplace_back(std::move(item));
}

tMdlFilial fisco_FilialDaNota(Banco& banco, int pessoa, int filial)
{
    const int daPessoa = banco.escalar("SELECT codfilnf FROM cliente WHERE codigo = $1", {pessoa}).inteiro();
    // 0 means no choice at each step: a person without a branch and a `filial` of 3 give 3.
    const int codigo = daPessoa > 0 ? daPessoa : filial > 0 ? filial : CodFilialAtual();
    if (auto emitente = CarregaFilial(banco, codigo))
        return *emitente;
    throw Erro(QString("Filial %1 não encontrada para a emissão da Nota Fiscal.").arg(codigo));
}

Sql SqlTabelaEstoqueDoEmitente(int filial)
{
    // The branch matters only when costs are kept per branch; otherwise it is ignored.
    return tConfig::CompraCustoPorFilial() ? Sql("function_estoque_auxiliar($1)", {filial}) : Sql("estoque");
}

int fisco_NfVinculada(Banco& banco, const tCodAnexo& transacao)
{
    const auto nota = NotaQueDocumenta(banco, {transacao});
    return nota ? (*nota)["codigo"].inteiro() : 0;
}

QString fisco_AvisoDeNfeQueFica(Banco& banco, const tCodAnexo& transacao)
{
    const auto nota = banco.linha(Sql("SELECT numero, emissao, coalesce(nfe_sit, '') AS nfe_sit FROM fc_nf n "
                                      "WHERE codigo = $1 AND (nfe_sit = 'A' OR "
                                          + SituacaoNFe::emDuvida + ")",
                                      {fisco_NfVinculada(banco, transacao)}));
    if (!nota)
        return {};
    return "A NF-e nº " + ComZeros(6, (*nota)["numero"].inteiro()) + ", de " + FormataData((*nota)["emissao"].data())
        + ((*nota)["nfe_sit"].texto() == SituacaoNFe::autorizada ? ", está autorizada e continuará valendo."
                                                                 : ", foi enviada e ainda pode ser autorizada.");
}

void fisco_ChecaNfVinculada(Banco& banco, const QList<tCodAnexo>& transacoes, const QStringList& nomes)
{
    if (const auto nota = NotaQueDocumenta(banco, transacoes)) {
        // `nomes` must follow the order of `transacoes`. `ordem` counts from 1, so 2 takes
        // `nomes[1]`; where the list is too short, `value` gives an empty text.
        AbortaComMsg("Nota Fiscal já vinculada a esta transação.\n\n     Número: "
                     + ComZeros(6, (*nota)["numero"].inteiro())
                     + "\n     Emissão: " + FormataData((*nota)["emissao"].data())
                     + SeHouver("\n     ", nomes.value((*nota)["ordem"].inteiro() - 1)));
    }
}
