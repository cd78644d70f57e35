/*
 * Turns the instalments of one sale into central receivables. A single batch of queries looks for
 * a row already copied ahead of the sale for each instalment; those without one share a block of
 * newly drawn codes. The instalments are then walked in order, each being either inserted or
 * pointed at its sale. The list of copies runs parallel to the instalments, so both must keep the
 * same order and length.
 */
#include "pos/exportacao/Parcelas.h"

#include "core/Configuracao.h"
#include "core/ProximosNumeros.h"
#include "finance/Cartao.h"
#include "finance/Financ.h"

namespace {

int portadorDe(const QString& especie)
{
    return especie == Especie::cheque ? tConfig::PortadorDoCheque()
        : especie == Especie::cartao  ? PortadorDoCartao()
                                      : tConfig::PortadorDaCarteira();
}

/// For each instalment, the receivable that was copied ahead of the sale; 0 when there is none.
QList<int> copiasDe(Banco& banco, const std::vector<ReceberDbf>& parcelas, const OrigemDasParcelas& origem)
{
    // Document numbers repeat between tills, hence the customer, the store and the want of a sale. A copy that we know
    // was made is ours even when the office has since changed its due date or given it a boleto.
    std::vector<Sql> consultas;
    for (const ReceberDbf& parcela : parcelas) {
        // An exact match on document, due date and value is sorted first, because true sorts above
        // false. The looser match needs the transf flag and the same day of issue, and compares
        // documents only from the third character on, so AB0012 and CD0012 agree. Once linked, a
        // row no longer has processoPorExportar and cannot be found again.
        consultas.push_back({R"(
        SELECT codigo FROM receber
        WHERE resp = $1 AND codfil = $2 AND processo = $3 AND parcela = $4 AND substr(docto, 3) = substr($5, 3)
          AND (docto = $5 AND vencto = $6 AND valor = $7 OR $8::boolean AND emissao::date = $9::date)
        ORDER BY (docto = $5 AND vencto = $6 AND valor = $7) DESC, codigo
        LIMIT 1)",
                             {origem.cliente, origem.filial, processoPorExportar, parcela.parcela, parcela.docto,
                              parcela.vencto, parcela.valor, parcela.transf, origem.emissao.date()}});
    }
    QList<int> copias;
    // Results come in the order of the queries, which keeps copias[i] beside parcelas[i].
    for (const Resultado& copia : banco.AbreVarias(consultas))
        copias << (copia.vazio() ? 0 : copia[0][0].inteiro());
    return copias;
}

void insereParcela(Banco& banco, int codigo, const ReceberDbf& parcela, const OrigemDasParcelas& origem)
{
    const QString especie = EspecieDoTitulo(parcela.docto);
    // The open amount, valorab, starts equal to the full value.
    banco.enfileira(SqlInsere("receber",
                              {{"codigo", codigo},
                               {"docto", parcela.docto},
                               {"resp", origem.cliente},
                               {"posicao", PosicaoFinanc::aberta},
                               {"parcela", parcela.parcela},
                               {"emissao", origem.emissao},
                               {"vencto", parcela.vencto},
                               {"valor", parcela.valor},
                               {"valorab", parcela.valor},
                               {"portador", portadorDe(especie)},
                               {"processo", origem.processo},
                               {"useratu", origem.codUser},
                               {"codfil", origem.filial},
                               {"vendor", origem.vendedor},
                               {"grconta", ContaGerencialDoCaixa()}}));
    if (especie == Especie::cheque) {
        banco.enfileira(SqlInsere("chrec",
                                  {{"codreceber", codigo},
                                   {"banco", parcela.chbanco},
                                   {"agencia", parcela.chagencia},
                                   {"conta", parcela.chconta},
                                   {"cpfcgc", parcela.chcpfcgc}}));
    }
}

} // namespace

void GravaParcelasCentrais(Banco& banco, const std::vector<ReceberDbf>& parcelas, const OrigemDasParcelas& origem)
{
    if (parcelas.empty())
        return;
    const QList<int> copias = copiasDe(banco, parcelas, origem);
    // Exactly one code is drawn for each zero, as each insert below takes one. With copies {0,
    // 812, 0}, two codes are drawn and 812 is only updated.
    QList<int> novos = PegaProximosNumeros(banco, "RECEBER", copias.count(0));
    for (size_t i = 0; i < parcelas.size(); ++i) {
        // A copy found while the origin itself still has processoPorExportar needs nothing, so
        // copying ahead twice adds no second row.
        if (copias[i] == 0)
            insereParcela(banco, novos.takeFirst(), parcelas[i], origem);
        else if (origem.processo != processoPorExportar)
            banco.enfileira("UPDATE receber SET processo = $2 WHERE codigo = $1", {copias[i], origem.processo});
    }
}
