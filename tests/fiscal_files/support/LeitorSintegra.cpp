/*
 * Parses a Sintegra file of fixed-width lines into records of named fields and checks it with test
 * expectations. The constructor does all the work: it cuts the file into lines, reads each one by
 * the layout table, and then compares records with each other, which needs them all to be loaded.
 * Afterwards the object only answers queries for fields.
 */
#include "fiscal_files/support/LeitorSintegra.h"

#include "support/Teste.h"

namespace {

/// After the type, each field's name, "9" for digits or "X" for text, and width.
const QMap<QString, QString> leiaute = {
    {"10", "cnpj:9:14 ie:X:14 nome:X:35 cidade:X:30 uf:X:2 fax:9:10 inicio:9:8 fim:9:8 codigos:9:3"},
    {"11", "rua:X:34 numero:9:5 complemento:X:22 bairro:X:15 cep:9:8 contato:X:28 fone:9:12"},
    {"50",
     "cnpj:9:14 ie:X:14 data:9:8 uf:X:2 modelo:9:2 serie:X:3 numero:9:6 cfop:9:4 emitente:X:1 total:9:13 "
     "base:9:13 icms:9:13 isento:9:13 outros:9:13 aliquota:9:4 situacao:X:1"},
    {"54",
     "cnpj:9:14 modelo:9:2 serie:X:3 numero:9:6 cfop:9:4 cst:X:3 item:9:3 produto:X:14 quant:9:11 valor:9:12 "
     "desconto:9:12 base:9:12 basest:9:12 ipi:9:12 aliquota:9:4"},
    {"60M", "data:9:8 ecf:X:20 caixa:9:3 modelo:X:2 coo1:9:6 coo2:9:6 crz:9:6 cro:9:3 bruta:9:16 gt:9:16 -:X:37"},
    {"60A", "data:9:8 ecf:X:20 situacao:X:4 valor:9:12 -:X:79"},
    {"60I",
     "data:9:8 ecf:X:20 modelo:X:2 coo:9:6 item:9:3 produto:X:14 quant:9:13 valor:9:13 base:9:12 situacao:X:4 "
     "icms:9:12 -:X:16"},
    {"60R", "mes:9:6 produto:X:14 quant:9:13 valor:9:16 base:9:16 situacao:X:4 -:X:54"},
    {"61",
     "-:X:28 data:9:8 modelo:9:2 serie:X:3 subserie:X:2 primeiro:9:6 ultimo:9:6 total:9:13 base:9:13 icms:9:12 "
     "isento:9:13 outros:9:13 aliquota:9:4 -:X:1"},
    {"61R", "mes:9:6 produto:X:14 quant:9:13 valor:9:16 base:9:16 aliquota:9:4 -:X:54"},
    {"70",
     "cnpj:9:14 ie:X:14 data:9:8 uf:X:2 modelo:X:2 serie:X:1 subserie:X:2 numero:9:6 cfop:9:4 total:9:13 base:9:14 "
     "icms:9:14 isento:9:14 outros:9:14 frete:9:1 situacao:X:1"},
    {"74", "data:9:8 produto:X:14 quant:9:13 valor:9:13 posse:9:1 cnpj:9:14 ie:X:14 uf:X:2 -:X:45"},
    {"75", "inicio:9:8 fim:9:8 produto:X:14 ncm:X:8 nome:X:53 un:X:6 ipi:9:5 aliquota:9:4 reducao:9:5 basest:9:13"},
    {"90", "cnpj:9:14 ie:X:14 totais:X:95 quantos:9:1"},
};

} // namespace

LeitorSintegra::LeitorSintegra(const QString& arquivo)
{
    QFile origem(arquivo);
    EXPECT_TRUE(origem.open(QIODevice::ReadOnly)) << arquivo.toStdString();
    QStringList linhas = QString::fromLatin1(origem.readAll()).split("\r\n");
    // A file that ends with CR LF leaves one empty piece after the split; it is taken off here so
    // that it is not read as a record.
    EXPECT_EQ(linhas.takeLast(), "") << "the last line has no ending";
    // This must come before the totals are checked, because the last line left is taken to be the
    // type 90 record.
    linhas.removeIf([](const QString& linha) { return linha.startsWith("EAD"); });
    for (const QString& linha : linhas)
        le(linha);
    confereTotais(linhas.value(linhas.size() - 1));
    confereReducoes();

    // These six fields tie an item to its document, so each 54 needs a 50 with the same values. A
    // 50 without items is accepted.
    const QString documento = "cnpj modelo serie numero cfop aliquota";
    for (const QString& item : campos("54", documento))
        EXPECT_THAT(campos("50", documento), testing::Contains(item));
    QStringList usados;
    for (const char* tipo : {"54", "60I", "60R", "61R", "74"})
        usados << campos(tipo, "produto");
    // Only the used products lose their duplicates, so a product described twice in 75 makes the
    // lists differ, as does one missing or never used.
    usados.removeDuplicates();
    QStringList descritos = campos("75", "produto");
    usados.sort();
    descritos.sort();
    EXPECT_EQ(descritos, usados);
}

void LeitorSintegra::le(const QString& linha)
{
    SCOPED_TRACE(linha.toStdString());
    // The three-character types are tried first: "61R" is a type of its own, while a line that
    // starts with "61" and a blank falls back to "61".
    Registro registro{.tipo = linha.left(leiaute.contains(linha.left(3)) ? 3 : 2)};
    // A failed ASSERT leaves only this method, so the bad line is not stored and the constructor
    // goes on to the next.
    ASSERT_TRUE(leiaute.contains(registro.tipo));
    ASSERT_EQ(linha.size(), 126);
    EXPECT_FALSE(linha.contains(QRegularExpression(R"([\x00-\x1F])")));
    qsizetype posicao = registro.tipo.size();
    for (const QString& campo : leiaute[registro.tipo].split(u' ')) {
        const QStringList partes = campo.split(u':');
        const QString valor = linha.mid(posicao, partes[2].toInt());
        posicao += valor.size();
        const bool numerico = partes[1] == "9";
        // Blanks count as non-digits, so an empty number must be filled with zeros.
        EXPECT_FALSE(numerico && valor.contains(QRegularExpression(R"(\D)"))) << campo.toStdString();
        // The widest number has 16 digits, which fits in 64 bits.
        registro.campos[partes[0]] = numerico ? QString::number(valor.toLongLong()) : valor.trimmed();
    }
    // Catches an entry of the layout table whose widths add up to less than the line.
    EXPECT_EQ(posicao, 126);
    m_registros << registro;
}

void LeitorSintegra::confereTotais(const QString& linha90) const
{
    // Counts go by the first two characters, so 60M, 60A, 60I and 60R all add to type 60.
    QMap<QString, int> contagem;
    for (const Registro& registro : m_registros)
        ++contagem[registro.tipo.left(2)];
    for (const char* unico : {"10", "11", "90"})
        EXPECT_EQ(contagem.take(unico), 1) << unico;
    // Type 99 is the count of all the records, including the three kinds just taken out.
    contagem["99"] = m_registros.size();
    QString totais;
    // The map is sorted, so the types come in ascending order with 99 last. Twelve records of type
    // 50 give "5000000012".
    for (const auto& [tipo, linhas] : contagem.asKeyValueRange())
        totais += tipo + QString::number(linhas).rightJustified(8, u'0');
    // The totals start after the type and two fields of 14, at 30; with 95 characters and the
    // final 1 they reach 126.
    EXPECT_EQ(linha90.mid(30), totais.leftJustified(95) + u'1');
    EXPECT_EQ(campos("90", "cnpj ie"), campos("10", "cnpj ie"));
}

void LeitorSintegra::confereReducoes() const
{
    QMap<QString, qint64> diferencas;
    for (const auto& [tipo, campos] : m_registros) {
        // A 60M has no "valor" and a 60A no "bruta", and a missing field counts as 0. For each day
        // and machine the gross sales are thus added and their parts subtracted: 10000 less 7000
        // and 3000 leaves 0.
        if (tipo == "60M" || tipo == "60A")
            diferencas[campos["data"] + campos["ecf"]] += campos["bruta"].toLongLong() - campos["valor"].toLongLong();
    }
    EXPECT_THAT(diferencas.values(), testing::Each(0)) << "a reduction's totals miss its gross sales";
}

QStringList LeitorSintegra::campos(const QString& tipo, const QString& nomes) const
{
    QStringList linhas;
    for (const Registro& registro : m_registros) {
        if (registro.tipo != tipo)
            continue;
        QStringList valores;
        // A misspelt name shows up in the result as "no" and the name, so it cannot pass for an
        // empty field.
        for (const QString& nome : nomes.split(u' '))
            valores << registro.campos.value(nome, "no " + nome);
        linhas << valores.join(u'|');
    }
    return linhas;
}
