/*
 * Reads a SPED file into a tree of records and checks it against its layout and its own
 * arithmetic. The opening record decides the kind of file, the version and the month, on which the
 * parsing of every line depends. Once all lines are linked to their parents, separate passes check
 * blocks, counts, keys, registers and documents, and then either the ICMS totals or PIS and COFINS
 * in turn. Passes add to one list of defects and carry on, so a single run shows many; the public
 * constructor turns the first ones into test failures.
 */
#include "fiscal_files/support/LeitorSped.h"

#include "fiscal_files/support/LeiauteSped.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "support/Teste.h"

#include <QRegularExpression>

using Registro = LeitorSped::Registro;

namespace {

// A named Currency gives std::max two arguments of the same type.
const Currency zero;

// Strips the marks of the layout: "aliq$*" becomes "aliq" and "mais$@201901" becomes "mais".
QString nomeDe(const QString& campo)
{
    return campo.section(u'@', 0, 0).remove(u'$').remove(u'*');
}

Currency somaDe(const LeitorSped::Registros& registros, const QString& campo)
{
    Currency total;
    for (const Registro* registro : registros)
        total += registro->valor(campo);
    return total;
}

// A rate per unit, when there is one, goes before the percentage: quantity times "aq", otherwise
// base times "aliq" over 100. A base of 1000 at 1.65 gives 16.50.
Currency percentual(const Registro& registro)
{
    if (registro.valor("aq") > 0)
        return RoundToCurr(2, registro.valor("q") * registro.valor("aq"));
    return RoundToCurr(2, registro.valor("base") * registro.valor("aliq") / 100);
}

/// The CNPJ of the store that a record of a Contribuições file lies under; empty in an ICMS/IPI file.
QString lojaDe(const Registro* registro)
{
    // The search starts at the record itself, so a 0140 gives its own CNPJ. One that hangs from
    // none of these four types, such as those of block M, ends at null and gets an empty text.
    while (registro && !QStringList{"0140", "C010", "D010", "F010"}.contains(registro->tipo))
        registro = registro->pai;
    return registro ? (*registro)["cnpj"] : QString();
}

/// The COFINS twin of a PIS record.
QString doTributo(const QString& tributo, const QString& tipo)
{
    static const QHash<QString, QString> gemeos{{"C381", "C385"}, {"C481", "C485"}, {"C501", "C505"}, {"D101", "D105"},
                                                {"M100", "M500"}, {"M105", "M505"}, {"M200", "M600"}, {"M205", "M605"},
                                                {"M210", "M610"}, {"M400", "M800"}, {"M410", "M810"}, {"1100", "1500"}};
    return tributo == "pis" ? tipo : gemeos[tipo];
}

} // namespace

// An empty, unreadable or absent field counts as zero, so sums can run over records without asking
// whether they have it. The form of the amounts is checked apart, when the line is read.
Currency Registro::valor(const QString& campo) const
{
    return Currency::deTexto(campos.value(campo).replace(u',', u'.')).value_or(zero);
}

// Looks only at direct children, and works on a copy of the list so that the tree keeps its links.
LeitorSped::Registros Registro::filhosDe(const QString& tipoDoFilho) const
{
    Registros achados = filhos;
    achados.removeIf([&](const Registro* filho) { return filho->tipo != tipoDoFilho; });
    return achados;
}

LeitorSped::LeitorSped(const QString& arquivo, Origem origem)
{
    julga(LeArquivo(arquivo), origem);
    // One systematic mistake can repeat on every line, so the report stops at 20.
    for (const QString& defeito : m_defeitos.mid(0, 20))
        ADD_FAILURE() << qPrintable(arquivo + ": " + defeito);
}

// Returns the defects without failing the test. The content is judged as an unsigned file, so
// signature lines are not stripped and the ICMS totals must match exactly.
QStringList LeitorSped::defeitos(const QByteArray& conteudo)
{
    LeitorSped leitor;
    leitor.julga(conteudo, Origem::Formulario);
    return leitor.m_defeitos;
}

QStringList LeitorSped::campos(const QString& tipo, const QString& nomes) const
{
    QStringList linhas;
    for (const Registro* registro : todos(tipo)) {
        QStringList valores;
        for (const QString& nome : nomes.split(u' '))
            valores << registro->campos.value(nome, "no field " + nome);
        linhas << valores.join(u'|');
    }
    return linhas;
}

Currency LeitorSped::soma(const QString& tipo, const QString& campo) const
{
    return somaDe(todos(tipo), campo);
}

// Only records the defect and returns, so code after a call must still cope with the bad record.
void LeitorSped::exige(bool condicao, const Registro& registro, const QString& defeito)
{
    if (!condicao)
        m_defeitos << QString("line %1, %2: %3").arg(registro.linha).arg(registro.tipo, defeito);
}

// Compares amounts, not texts: an empty field equals "0,00". The message quotes the field as it
// was written.
void LeitorSped::iguais(const Registro& registro, const QString& campo, Currency esperado)
{
    exige(registro.valor(campo) == esperado, registro, campo + " is " + registro[campo] + ", not " + esperado.texto(2));
}

// The kind of file and the month must be known before the first line is read, and all lines must
// be read before the checks, which look at children and at later records.
void LeitorSped::julga(const QByteArray& conteudo, Origem origem)
{
    QStringList linhas = De1252(conteudo).split("\r\n");
    const bool assinado = origem == Origem::MenuFiscal;
    // The signature line and any empty ones after it are taken off only in a file from the fiscal
    // menu.
    while (assinado && !linhas.isEmpty() && (linhas.last().isEmpty() || linhas.last().startsWith("EAD")))
        linhas.removeLast();
    // For an unsigned file the condition also removes the empty piece that the final CR LF leaves.
    // The size is tested first because the other tests need a first line to look at.
    if (linhas.size() < 2 || !linhas.first().startsWith("|0000|") || (!assinado && !linhas.takeLast().isEmpty())) {
        m_defeitos << "it does not start with 0000, or does not end with CR LF";
        return;
    }
    const QStringList abertura = linhas.first().split(u'|');
    // In an ICMS/IPI file this field is the start date, with eight digits; in the other kind it is
    // a shorter indicator, and the date comes two fields later.
    m_contribuicoes = abertura.value(4).size() != 8;
    m_versao = abertura.value(2).toInt();
    const QString inicio = abertura.value(m_contribuicoes ? 6 : 4);
    // Puts the year first, 01072012 becoming 201207, so that months compare correctly as text.
    m_mes = inicio.right(4) + inicio.mid(2, 2);
    for (const QString& linha : linhas)
        le(linha);

    confereBlocos();
    confereContagens();
    confereChaves();
    confereCadastros();
    confereNotas();
    if (m_contribuicoes) {
        for (const QString tributo : {"pis", "cofins"}) {
            confereBases(tributo);
            confereContribuicao(tributo);
        }
    } else {
        confereReducoes();
        confereIcms(origem);
    }
}

void LeitorSped::le(const QString& linha)
{
    // A record is a type of four characters between bars, then nothing or fields that end with a
    // bar, with no control characters. An amount is empty or has a comma and two to six decimals,
    // with no sign.
    static const QRegularExpression forma(R"(^\|\w{4}\|([^\x00-\x1f]*\|)?\z)"), quantia(R"(^(\d+,\d{2,6})?\z)");
    // The index by type, the parents and the children all keep pointers to this record, so the
    // container must not move its elements as it grows.
    Registro& registro =
        m_registros.emplace_back(Registro{.tipo = linha.mid(1, 4), .linha = int(m_registros.size()) + 1});
    m_porTipo[registro.tipo] << &registro;
    // An unknown type gets an empty layout: it is reported, and having no parent it also closes
    // every open record.
    const RegistroDoLeiaute leiaute = LeiauteSped(m_contribuicoes).value(registro.tipo);
    exige(forma.match(linha).hasMatch() && !leiaute.campos.isEmpty(), registro, "is not a record of this layout");

    QStringList esperados = leiaute.campos;
    // Drops the fields that start after the file's month. One without "@" compares as an empty
    // text, which is never later, and so stays.
    esperados.removeIf([&](const QString& campo) { return campo.section(u'@', 1) > m_mes; });
    // Cuts the first six characters, as in "|C100|", and the closing bar, leaving the values
    // alone.
    const QStringList valores = linha.mid(6, linha.size() - 7).split(u'|');
    exige(valores.size() == esperados.size(), registro, "has the wrong number of fields");
    for (int i = 0; i < esperados.size(); ++i) {
        // A missing value is stored as empty, so every expected field exists in the record even
        // when the line is short.
        const QString valor = registro.campos[nomeDe(esperados[i])] = valores.value(i);
        exige(!esperados[i].contains(u'$') || quantia.match(valor).hasMatch(), registro, valor + " is not an amount");
        exige(valor == valor.trimmed(), registro, "has blanks around " + valor);
    }

    // The open records run from the top level down to the last one read. Those below the parent
    // are closed: a C190 after a C170 closes the C170 and finds the C100 of both. A type without a
    // parent closes them all.
    while (!m_abertos.isEmpty() && m_abertos.last()->tipo != leiaute.pai)
        m_abertos.removeLast();
    exige(leiaute.pai.isEmpty() || !m_abertos.isEmpty(), registro, "is not under its parent");
    if (!m_abertos.isEmpty()) {
        registro.pai = m_abertos.last();
        m_abertos.last()->filhos << &registro;
    }
    m_abertos << &registro;
}

void LeitorSped::confereBlocos()
{
    const auto desde = [&](const char* mes, const char* bloco) { return QString(m_mes >= mes ? bloco : ""); };
    // For March 2019 an ICMS/IPI file must have the blocks 0BCDEGHK19, and for December 2010
    // 0CDEH19.
    const QString esperados = m_contribuicoes
        ? "0ACDF" + desde("201307", "I") + "M19"
        : "0" + desde("201901", "B") + "CDE" + desde("201101", "G") + "H" + desde("201601", "K") + "19";
    QString blocos;
    for (const Registro& registro : m_registros) {
        // Runs of one block are written once, so a block that comes back after another appears
        // twice and breaks the match.
        if (!blocos.endsWith(registro.tipo.left(1)))
            blocos += registro.tipo.left(1);
    }
    exige(blocos == esperados, m_registros.front(), "the blocks are " + blocos + ", not " + esperados);

    using Versoes = QMap<QString, int>;
    const Versoes versoes = m_contribuicoes
        ? Versoes{{"0", 2}, {"201207", 3}, {"201806", 4}, {"201901", 5}}
        : Versoes{{"0", 3},      {"201101", 4},  {"201201", 5},  {"201207", 6},  {"201301", 7}, {"201401", 8},
                  {"201501", 9}, {"201601", 10}, {"201701", 11}, {"201801", 12}, {"201901", 13}};
    // Finds the first version that starts after the month and steps back to the one in force:
    // 201707 stops at 201801 and gives 11. The "0" key is there for months before the first listed
    // start.
    exige(m_versao == *std::prev(versoes.upperBound(m_mes)), m_registros.front(), "the version is not the period's");
}

void LeitorSped::confereContagens()
{
    // The block is the first character of the type, so 0000 counts in block 0 and 9999 in block 9.
    QHash<QString, int> porBloco, declarados;
    for (const Registro& registro : m_registros)
        ++porBloco[registro.tipo.left(1)];
    for (const QString& bloco : porBloco.keys()) {
        const Registros aberturas = todos(bloco + "001"), fechos = todos(bloco + "990");
        exige(aberturas.size() == 1 && fechos.size() == 1, m_registros.front(), "block " + bloco + " lacks its ends");
        // The indicator is 1 for a block with nothing under its opening record and 0 otherwise.
        for (const Registro* abertura : aberturas)
            exige((*abertura)["mov"] == (abertura->filhos.isEmpty() ? "1" : "0"), *abertura, "wrong IND_MOV");
        for (const Registro* fecho : fechos)
            iguais(*fecho, "linhas", porBloco[bloco]);
    }
    for (const Registro* contagem : todos("9900")) {
        iguais(*contagem, "linhas", int(todos((*contagem)["tipo"]).size()));
        ++declarados[(*contagem)["tipo"]];
    }
    // Each 9900 was compared with its type above; equal numbers of declared and present types show
    // that none was left out.
    exige(declarados.size() == m_porTipo.size() && m_registros.back().tipo == "9999", m_registros.back(),
          "block 9 does not count every type");
    iguais(m_registros.back(), "linhas", int(m_registros.size()));
}

void LeitorSped::confereChaves()
{
    QSet<QString> vistas;
    for (const Registro& registro : m_registros) {
        QStringList chave;
        for (const QString& campo : LeiauteSped(m_contribuicoes).value(registro.tipo).campos.filter("*"))
            chave << registro[nomeDe(campo)];
        // The line of the parent is part of the key, so two C100 may each have a C190 with the
        // same CST, CFOP and rate, but one C100 may not have two.
        const QString completa =
            QString::number(registro.pai ? registro.pai->linha : 0) + registro.tipo + chave.join(u'|');
        exige(chave.isEmpty() || !vistas.contains(completa), registro, "repeats the key " + chave.join(u'|'));
        vistas << completa;
    }
}

void LeitorSped::confereCadastros()
{
    // Checks both directions for participants, items and units: a code in use must be declared,
    // and a declared one must be used. In a Contribuições file the store's CNPJ goes before the
    // code, because each store has its own registers.
    for (const auto& [campo, tipo] : {std::pair<QString, QString>("part", "0150"), {"item", "0200"}, {"un", "0190"}}) {
        QSet<QString> declarados, usados;
        for (const Registro* cadastro : todos(tipo))
            declarados << lojaDe(cadastro) + u'/' + (*cadastro)["codigo"];
        for (const Registro& registro : m_registros) {
            // Only the participant may be blank; a record that has an item or unit field must fill
            // it.
            exige(campo == "part" || !registro.campos.contains(campo) || !registro[campo].isEmpty(), registro,
                  "no " + campo);
            if (registro[campo].isEmpty())
                continue;
            const QString codigo = lojaDe(&registro) + u'/' + registro[campo];
            exige(declarados.contains(codigo), registro, campo + " " + codigo + " is not declared");
            usados << codigo;
        }
        for (const Registro* cadastro : todos(tipo))
            exige(usados.contains(lojaDe(cadastro) + u'/' + (*cadastro)["codigo"]), *cadastro, "is never used");
    }
    // The empty text lets through records with no account, or with no such field.
    const QStringList contas = campos("0500", "codigo") << "";
    for (const Registro& registro : m_registros)
        exige(!m_contribuicoes || contas.contains(registro["conta"]), registro, "its account is not in 0500");
}

void LeitorSped::confereNotas()
{
    // Goods less discount, plus freight, insurance, other charges and IPI. The total may be lower
    // than this but not higher.
    const auto partes = [](const Registro& nota) {
        Currency soma = nota.valor("mercadoria") - nota.valor("desconto");
        for (const char* parte : {"frete", "seguro", "outros", "ipi"})
            soma += nota.valor(parte);
        return soma;
    };
    for (const Registro* nota : todos("C100")) {
        // Relieved ICMS has no field of its own.
        exige(nota->valor("total") <= partes(*nota), *nota, "has something in its total that none of its parts has");
        if (QStringList{"02", "04", "05"}.contains((*nota)["sit"]))
            exige(nota->filhos.isEmpty() && (*nota)["total"].isEmpty(), *nota, "is cancelled, yet has contents");
        // A note is itemised by C170 or summed up by C175, and whichever it has must add up to its
        // goods. With neither there is nothing to compare.
        for (const Registros& itens : {nota->filhosDe("C170"), nota->filhosDe("C175")}) {
            if (!itens.isEmpty())
                iguais(*nota, "mercadoria", somaDe(itens, "valor"));
        }
        const Registros itens = nota->filhosDe("C170");
        for (const QString campo : {"base", "icms"}) {
            if (!itens.isEmpty())
                iguais(*nota, campo, somaDe(itens, campo));
            for (const Registro* analitico : itens.isEmpty() ? Registros() : nota->filhosDe("C190")) {
                Registros seus = itens;
                // Keeps the items with the CST, CFOP and rate of this C190, compared as they are
                // written, so the same rate must have the same decimals in both.
                seus.removeIf([&](const Registro* item) {
                    return (*item)["cst"] != (*analitico)["cst"] || (*item)["cfop"] != (*analitico)["cfop"]
                        || (*item)["aliq"] != (*analitico)["aliq"];
                });
                iguais(*analitico, campo, somaDe(seus, campo));
            }
        }
    }
    // What follows reads records and totals that belong to the ICMS/IPI layout.
    if (m_contribuicoes)
        return;
    for (const auto& [tipo, analitico] :
         {std::pair("C100", "C190"), {"C500", "C590"}, {"D100", "D190"}, {"D500", "D590"}}) {
        for (const Registro* documento : todos(tipo)) {
            // A document without analytic records sums to zero, so it may not declare a base or
            // ICMS either.
            for (const QString campo : {"base", "icms"})
                iguais(*documento, campo, somaDe(documento->filhosDe(analitico), campo));
        }
    }
    for (const Registro* nota : todos("C100")) {
        // Notes with nothing under them, such as the cancelled ones, are left out.
        if (!nota->filhos.isEmpty())
            iguais(*nota, "total", somaDe(nota->filhosDe("C190"), "valor"));
    }
    for (const Registro* nota : todos("C350"))
        iguais(*nota, "mercadoria", somaDe(nota->filhosDe("C370"), "valor"));
    for (const Registro* inventario : todos("H005"))
        iguais(*inventario, "total", somaDe(inventario->filhos, "valor"));
}

void LeitorSped::confereReducoes()
{
    for (const Registro* reducao : todos("C405")) {
        Registros totais = reducao->filhosDe("C420");
        // Totals whose code starts with A are not part of the gross sales.
        totais.removeIf([](const Registro* total) { return (*total)["codigo"].startsWith(u'A'); });
        iguais(*reducao, "bruta", somaDe(totais, "valor"));

        QMap<QString, Currency> porAnalitico;
        const auto chave = [](const Registro& linha) { return linha["cst"] + linha["cfop"] + linha["aliq"]; };
        for (const Registro* cupom : reducao->filhosDe("C460")) {
            iguais(*cupom, "total", somaDe(cupom->filhos, "valor"));
            for (const Registro* item : cupom->filhos)
                porAnalitico[chave(*item)] += item->valor("valor");
        }
        // Taking each sum out as it is compared makes the check work both ways: a C490 with no
        // items is compared with zero, and whatever stays in the map has no C490.
        for (const Registro* analitico : reducao->filhosDe("C490"))
            iguais(*analitico, "valor", porAnalitico.take(chave(*analitico)));
        exige(porAnalitico.isEmpty(), *reducao, "has items without a C490");
    }
}

void LeitorSped::confereIcms(Origem origem)
{
    Currency debitos, creditos;
    for (const char* tipo : {"C190", "C390", "C490", "C590", "D190", "D590"}) {
        // A CFOP that starts below 5 is an entry and gives credit, the others debit: 1102 goes to
        // credits, 5102 to debits.
        for (const Registro* analitico : todos(tipo))
            ((*analitico)["cfop"] < "5" ? creditos : debitos) += analitico->valor("icms");
    }
    exige(todos("E110").size() == 1, m_registros.front(), "the file must have one E110");
    for (const Registro* apuracao : todos("E110")) {
        const auto valor = [&](const char* campo) { return apuracao->valor(campo); };
        // A form's file must declare exactly the sum of its documents. One from the fiscal menu
        // may declare more: with documents of 100, 120 passes, but 80 is reported against an
        // expected 100.
        iguais(*apuracao, "debitos", origem == Origem::Formulario ? debitos : std::max(debitos, valor("debitos")));
        iguais(*apuracao, "creditos", origem == Origem::Formulario ? creditos : std::max(creditos, valor("creditos")));
        // The kind of an adjustment is in its code, after the state: with SP in 0000, codes that
        // start with SP03 must add up to the reversal of debits.
        for (const auto& [campo, especie] :
             {std::pair("estornocred", "01"), {"estornodeb", "03"}, {"deducoes", "04"}}) {
            Currency ajustes;
            for (const Registro* ajuste : apuracao->filhosDe("E111"))
                ajustes +=
                    (*ajuste)["codigo"].startsWith(m_registros.front()["uf"] + especie) ? ajuste->valor("valor") : 0;
            iguais(*apuracao, campo, ajustes);
        }
        // This may be negative. Debits of 100 against credits of 130 give -30: the balance and the
        // amount to pay must then be 0, and 30 is carried forward. A balance of 50 with deductions
        // of 20 leaves 30 to pay.
        const Currency saldo =
            valor("debitos") + valor("estornocred") - valor("creditos") - valor("estornodeb") - valor("anterior");
        iguais(*apuracao, "saldo", std::max(saldo, zero));
        iguais(*apuracao, "recolher", std::max(saldo - valor("deducoes"), zero));
        iguais(*apuracao, "transportar", std::max(valor("deducoes") - saldo, zero));
        iguais(*apuracao, "recolher", somaDe(apuracao->filhosDe("E116"), "valor"));
    }
}

/// Block M against the lines of blocks C, D and F, by CST and rate.
void LeitorSped::confereBases(const QString& tributo)
{
    // Under this regime there are no credits, so lines with a credit CST are not expected in block
    // M.
    const bool cumulativa = campos("0110", "incidencia") == QStringList{"2"};
    // Documents are added here and block M is subtracted, under keys of the same form, so what
    // does not end at zero is missing from one side or the other.
    QMap<QString, Currency> sobra;
    // The suffix is the tax for records that carry both taxes in one line, and empty for those
    // that have a record for each.
    const auto lanca = [&](const Registro& linha, const QString& sufixo) {
        const QString cst = linha["cst" + sufixo];
        // A line uses a percentage or a rate per unit; with the other one empty, the sum is the
        // rate in use.
        const QString aliquota = (linha.valor("aliq" + sufixo) + linha.valor("aq" + sufixo)).texto();
        if (cst >= "01" && cst <= "03") {
            sobra["base " + cst + " " + aliquota] += linha.valor("base" + sufixo) + linha.valor("q" + sufixo);
            sobra["revenue " + cst + " " + aliquota] += linha.valor("valor");
        } else if (cst >= "04" && cst <= "09") {
            sobra["untaxed " + cst] += linha.valor("valor");
        } else if (cst >= "50" && cst <= "66" && !cumulativa) {
            sobra["credit " + cst + " " + aliquota] += linha.valor("base" + sufixo);
        }
    };
    for (const Registro* linha : todos("C170") + todos("C175") + todos("F100"))
        lanca(*linha, tributo);
    for (const char* tipo : {"C381", "C481", "C501", "D101"}) {
        for (const Registro* linha : todos(doTributo(tributo, tipo)))
            lanca(*linha, "");
    }

    for (const Registro* receita : todos(doTributo(tributo, "M210"))) {
        // Only the last digit of the code is kept, so 01 and 51 both fall under CST 01, where the
        // document lines were added.
        const QString chave =
            "0" + (*receita)["codigo"].right(1) + " " + (receita->valor("aliq") + receita->valor("aq")).texto();
        sobra["base " + chave] -= receita->valor("base") + receita->valor("q");
        sobra["revenue " + chave] -= receita->valor("receita");
        iguais(*receita, "imposto", percentual(*receita));
    }
    for (const Registro* receita : todos(doTributo(tributo, "M400"))) {
        sobra["untaxed " + (*receita)["cst"]] -= receita->valor("valor");
        iguais(*receita, "valor", somaDe(receita->filhos, "valor"));
    }
    for (const Registro* credito : todos(doTributo(tributo, "M100"))) {
        // The CST is in the child and the rate in the parent, so the key needs both records.
        for (const Registro* base : credito->filhos)
            sobra["credit " + (*base)["cst"] + " " + credito->valor("aliq").texto()] -= base->valor("base");
        iguais(*credito, "base", somaDe(credito->filhos, "base"));
        iguais(*credito, "credito", percentual(*credito));
        iguais(*credito, "saldo", credito->valor("disponivel") - credito->valor("descontado"));
    }
    for (const QString& chave : sobra.keys())
        exige(sobra[chave] == 0, m_registros.front(),
              tributo + ": block M misses " + sobra[chave].texto(2) + " of " + chave);
}

void LeitorSped::confereContribuicao(const QString& tributo)
{
    const Registros consolidacoes = todos(doTributo(tributo, "M200"));
    for (const Registro* abertura : todos("M001"))
        exige(consolidacoes.size() == !abertura->filhos.isEmpty(), *abertura, "needs one consolidation of " + tributo);
    for (const Registro* anterior : todos(doTributo(tributo, "1100")))
        iguais(*anterior, "saldo", anterior->valor("disponivel") - anterior->valor("descontado"));
    for (const Registro* total : consolidacoes) {
        Currency naoCumulativa, cumulativa;
        // Codes below 50 are non-cumulative and the others cumulative: 01 goes to the first sum,
        // 51 to the second.
        for (const Registro* receita : total->filhosDe(doTributo(tributo, "M210")))
            ((*receita)["codigo"] < "50" ? naoCumulativa : cumulativa) += receita->valor("imposto");
        iguais(*total, "nc", naoCumulativa);
        iguais(*total, "cum", cumulativa);
        // The credits are not children of the consolidation, so these sums run over the whole
        // file.
        iguais(*total, "creditos", soma(doTributo(tributo, "M100"), "descontado"));
        iguais(*total, "anteriores", soma(doTributo(tributo, "1100"), "descontado"));
        iguais(*total, "ncrecolher", naoCumulativa - total->valor("creditos") - total->valor("anteriores"));
        // The amounts in F700 reduce only the cumulative part, and not below zero: 30 due with 50
        // in F700 leaves 0 to pay.
        iguais(*total, "cumrecolher", std::max(cumulativa - soma("F700", tributo), zero));
        iguais(*total, "recolher", total->valor("ncrecolher") + total->valor("cumrecolher"));
        iguais(*total, "recolher", somaDe(total->filhosDe(doTributo(tributo, "M205")), "valor"));
    }
}
