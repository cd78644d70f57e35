/*
 * Puts the month's questions to the shop's database and compares the answers with expected rows
 * and with the notebook kept while March was played. First each question of the manual runs with
 * its default dates, then chosen ones are checked line by line. The shop must already hold the
 * whole month, because the figures add up the tills' sales, the order, the purchases and the
 * settled accounts.
 */
#include "support/Perguntas.h"
#include "app/mes/UmMes.h"

using testing::ElementsAre;

/// What the owner asks on 1 April, when no dates mean March.
void UmMes::conciliaPerguntas()
{
    acertaOsRelogios({marco(31).addDays(1), {8, 0}});
    const QString pessoa = QString::number(Pessoa::distribuidora);
    // An answer headed with the whole of March took its dates by default, so giving those dates
    // must yield the same lines. The other questions are asked again with de=ontem, and that
    // answer is not compared.
    for (const QString& pergunta : PerguntasDoManual()) {
        const QStringList quem{"fornecedor=" + pessoa, "cliente=" + pessoa};
        const Resposta doMes = Pergunta(endereco, pergunta, quem);
        if (doMes.textos.startsWith("01/03/2026 a 31/03/2026"))
            EXPECT_EQ(Pergunta(endereco, pergunta, quem + QStringList{"de=01/03/2026", "ate=31/03/2026"}).linhas,
                      doMes.linhas);
        else
            Pergunta(endereco, pergunta, quem + QStringList{"de=ontem"});
    }

    const auto resposta = [this](const char* pergunta, const QStringList& parametros = {}) {
        return Pergunta(endereco, pergunta, parametros).linhas;
    };
    // The tills' seven sales that stand, and the order, less the coffee that came back.
    EXPECT_THAT(resposta("vendas"),
                ElementsAre("1|0|SEM VENDEDOR|953.40|0.00|10.90|942.50", "1|1|CARLOS MENDES|689.32|0.00|0.00|689.32",
                            "1||TOTAL|1642.72|0.00|10.90|1631.82"));
    EXPECT_THAT(resposta("formas-de-pagamento"),
                ElementsAre("1|CARTAO E PIX|46.70||", "1|DINHEIRO|768.77||-10.90", "1|FIADO|137.93||",
                            "1|TOTAL|953.40||-10.90"));
    // 27 of coffee at 10.90 and the order's 30 at 5% less, at a cost of 6.00; and so on.
    EXPECT_THAT(resposta("lucro", {"por=produto"}),
                ElementsAre("1|CAFE TORRADO 250G|57|604.95|262.95||1631.82|714.86",
                            "1|CERVEJA ARTESANAL 1L|19|553.15|145.79||1631.82|714.86",
                            "1|BOLO DE CAFÉ|11|268.92|229.32||1631.82|714.86",
                            "1|FARINHA DE TRIGO 1KG|20|129.80|49.80||1631.82|714.86",
                            "1|OVOS BRANCOS DUZIA|6|75.00|27.00||1631.82|714.86"));
    // The lines add up to the net sales: 268.92 + 553.15 + 75.00 + 734.75 = 1631.82. The returned
    // coffee, 10.90, comes off the taxed resale line alone.
    EXPECT_THAT(resposta("simples"),
                ElementsAre("1|PRODUCAO PROPRIA|TRIBUTADO|TRIBUTADO|268.92|0.00|268.92|1631.82",
                            "1|REVENDA|COM ST|MONOFASICO|553.15|0.00|553.15|1631.82",
                            "1|REVENDA|ISENTO|TRIBUTADO|75.00|0.00|75.00|1631.82",
                            "1|REVENDA|TRIBUTADO|TRIBUTADO|745.65|10.90|734.75|1631.82"));
    EXPECT_THAT(resposta("perdas"), ElementsAre("1|PERDA|OVOS BRANCOS DUZIA|3|24.60|24.60"));
    // One beer short at its unit cost of 21.44, the cost that also gives the profit above: 553.15
    // - 19 x 21.44 = 145.79.
    EXPECT_THAT(resposta("contagens", {"de=17/03/2026"}), ElementsAre("1|2|CERVEJA ARTESANAL 1L|-1|-21.44|-21.44"));
    EXPECT_THAT(resposta("condicional"), testing::IsEmpty()) << "what was lent came back";

    const auto total = [](const std::map<int, Currency>& porPessoa) {
        Currency total;
        for (const auto& [pessoa, valor] : porPessoa)
            total += valor;
        return total.texto(2);
    };
    // Every line carries the grand total over all people, not the person's own.
    EXPECT_THAT(resposta("contas-pagas"), testing::Each(Contem('|' + total(caderno.pago))));
    EXPECT_THAT(resposta("recebimentos"), testing::Each(Contem('|' + total(caderno.recebido))));
    EXPECT_THAT(resposta("contas-gerenciais"),
                ElementsAre("2.01.00.00.00|FORNECEDORES|-" + total(caderno.pago),
                            "3.01.00.00.00|VENDAS|" + total(caderno.recebido)));
}
