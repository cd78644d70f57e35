#include "app/mes/UmMes.h"
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "fiscal_files/support/LeitorSintegra.h"
#include "fiscal_files/support/LeitorSped.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"

using testing::ElementsAre;
using testing::UnorderedElementsAreArray;

namespace {

template <class... Campos>
QString linha(const Campos&... campos)
{
    return QStringList{QString("%1").arg(campos)...}.join(u'|');
}

QString centavos(Currency valor)
{
    return QString::number(valor.texto(2).remove(u'.').toLongLong());
}

Currency soma(const std::map<int, Currency>& valores)
{
    Currency total;
    for (const auto& [chave, valor] : valores)
        total += valor;
    return total;
}

/// Adds up Sintegra records whose last field is an amount in cents, by their other fields.
QStringList somados(const QStringList& registros)
{
    std::map<QString, qint64> somas;
    for (const QString& registro : registros)
        somas[registro.section(u'|', 0, -2)] += registro.section(u'|', -1).toLongLong();
    QStringList linhas;
    for (const auto& [chave, valor] : somas)
        linhas << linha(chave, valor);
    return linhas;
}

QString diaDe(const DocumentoAnotado& documento)
{
    return QString::number(20260300 + documento.dia);
}

Currency icmsDaNota(const QString& xml)
{
    return Currency::deTexto(xml.section("<ICMSTot>", 1).section("<vICMS>", 1).section(u'<', 0, 0)).value();
}

} // namespace

void UmMes::conciliaEstoque()
{
    // Beer also cost its share of the substituted tax, 72.00 over 50 bottles.
    const std::map<int, Currency> custos{
        {cafe.codigo, 6}, {cerveja.codigo, 21.44_rs}, {ovos.codigo, 8}, {farinha.codigo, 4}, {bolo.codigo, 3.60_rs}};
    QStringList saldos, inventario, doSintegra;
    for (const Mercadoria& mercadoria : mercadorias) {
        const Currency loja = caderno.naLoja[mercadoria.codigo], deposito = caderno.noDeposito[mercadoria.codigo];
        const Currency valor = RoundToCurr(2, (loja + deposito) * custos.at(mercadoria.codigo));
        saldos << linha(mercadoria.codigo, loja.texto(0), deposito.texto(0));
        inventario << linha(mercadoria.codigo, ComVirgula(loja + deposito, 3), ComVirgula(valor));
        doSintegra << linha(mercadoria.codigo, (loja + deposito).texto(3).remove(u'.'), centavos(valor));
    }
    EXPECT_EQ(linhas("SELECT codprod, qtl, qtd FROM estqt WHERE codprod <> 999999 ORDER BY 1"), saldos);
    EXPECT_EQ(
        linhas(R"(SELECT codigo, sum(quant) FILTER (WHERE tipo = 'L'), coalesce(sum(quant) FILTER (WHERE tipo = 'D'), 0)
                        FROM razaloja GROUP BY 1 ORDER BY 1)"),
        saldos);
    EXPECT_THAT(LeitorSped(arquivo("sped-icms-ipi.txt")).campos("H010", "item quant valor"),
                UnorderedElementsAreArray(inventario));
    EXPECT_THAT(LeitorSintegra(arquivo("sintegra.txt")).campos("74", "produto quant valor"),
                UnorderedElementsAreArray(doSintegra));
}

void UmMes::conciliaExtratos()
{
    const auto confere = [this](const QString& entrada, const QString& titulos, const QString& baixas,
                                const std::map<int, Currency>& cobrado, const std::map<int, Currency>& quitado) {
        QStringList contas;
        for (const auto& [pessoa, valor] : cobrado) {
            const Currency aberto = valor - quitado.at(pessoa);
            contas << linha(pessoa, valor.texto(2), quitado.at(pessoa).texto(2), aberto.texto(2));
            em<TFormFinancExtrato>(entrada, [&, codigo = pessoa] {
                tela::digita(QString("%1\n").arg(codigo));
                EXPECT_EQ(tela::texto("edtTotalAB"), CurrToStr2(aberto)) << "the statement of " << codigo;
            });
        }
        const QString consulta = R"(
            SELECT resp, round(sum(valor), 2)::text, round(sum(baixado), 2)::text, round(sum(valorab), 2)::text
            FROM %1 LEFT JOIN (SELECT codigo, sum(valor + descacres) AS baixado FROM %2 GROUP BY 1) b USING (codigo)
            WHERE posicao <> 'CA' GROUP BY 1 ORDER BY 1)";
        EXPECT_EQ(linhas(Sql(consulta.arg(titulos, baixas))), contas);
    };
    confere("mExtratoReceber", "receber", "recebido", caderno.cobrado, caderno.recebido);
    confere("mExtratoPagar", "pagar", "pago", caderno.devido, caderno.pago);

    EXPECT_THAT(linhas(R"(SELECT de.nome, para.nome, i.movto, round(sum(i.valor), 2)::text FROM gr_arqi i
                          JOIN gr_placon de ON de.codigo = i.conta1 JOIN gr_placon para ON para.codigo = i.conta2
                          WHERE i.posicao = 'F' GROUP BY 1, 2, 3 ORDER BY 3)"),
                ElementsAre("CAIXA|VENDAS|C|" + soma(caderno.recebido).texto(2),
                            "CAIXA|FORNECEDORES|D|" + soma(caderno.pago).texto(2)));
}

/// A document rounds its ICMS item by item and a Z reduction rate by rate; on this month's amounts they agree to the
/// cent.
void UmMes::conciliaIcms()
{
    Currency dasNFCe, dasNFe;
    for (const NotaNaSefaz& nota : sefaz.notas())
        dasNFCe += nota.cancelada ? 0 : icmsDaNota(nota.xml);
    const QStringList canceladas = m_transmissor->assentos("cancelled");
    for (const QString& xml : arquivosDoTransmissor("*-procNFe.xml"))
        dasNFe += canceladas.contains(QFileInfo(xml).fileName().left(44)) ? 0 : icmsDaNota(LeArquivo(xml));
    EXPECT_EQ(dasNFCe, Soma(caderno.emVigor("65"), &DocumentoAnotado::icms));
    EXPECT_EQ(dasNFe, Soma(caderno.emVigor("55"), &DocumentoAnotado::icms));

    for (const QString modelo : {"55", "65", "2D"}) {
        const QList<DocumentoAnotado> documentos = caderno.emVigor(modelo);
        const Linha livro = *banco.linha(R"(
            SELECT sum(vcontabil), sum((SELECT sum(tributado) FROM fc_regsi WHERE codigo = r.codigo))
            FROM fc_regs r WHERE especie = $1 AND posicao = 'F')",
                                         {modelo});
        EXPECT_EQ(livro[0].valor(), Soma(documentos, &DocumentoAnotado::total)) << modelo.toStdString();
        EXPECT_EQ(RoundToCurr(2, livro[1].valor()), Soma(documentos, &DocumentoAnotado::icms)) << modelo.toStdString();
    }
    const Currency debitos = Soma(caderno.emVigor(), &DocumentoAnotado::icms),
                   creditos = Soma(caderno.entradas, &DocumentoAnotado::icms);
    EXPECT_EQ(banco.escalar("SELECT sum(tributado) FROM fc_regei").valor(), creditos);

    const LeitorSped sped(arquivo("sped-icms-ipi.txt"));
    EXPECT_EQ(sped.soma("E110", "debitos"), debitos);
    EXPECT_EQ(sped.soma("E110", "creditos"), creditos);
    EXPECT_EQ(sped.soma("E110", "transportar"), creditos - debitos);
}

void UmMes::conciliaSintegra()
{
    QStringList notas, dosCupons, dasNFCe, brutas;
    for (const DocumentoAnotado& documento : caderno.entradas)
        notas << linha("T", documento.numero, diaDe(documento), "N", centavos(documento.total));
    // It has no line for a cancelled document, though a printer's gross sales keep what it cancelled.
    for (const DocumentoAnotado& documento : caderno.emVigor("55"))
        notas << linha("P", documento.numero, diaDe(documento), "N", centavos(documento.total));
    for (const DocumentoAnotado& documento : caderno.saidas) {
        const QString doDia = linha(diaDe(documento), centavos(documento.total));
        if (documento.modelo == "2D")
            brutas << doDia;
        if (documento.modelo != "55" && !documento.cancelado)
            (documento.modelo == "65" ? dasNFCe : dosCupons) << doDia;
    }
    const LeitorSintegra sintegra(arquivo("sintegra.txt"));
    EXPECT_EQ(somados(sintegra.campos("50", "emitente numero data situacao total")), somados(notas));
    EXPECT_EQ(somados(sintegra.campos("61", "data total")), somados(dasNFCe));
    EXPECT_EQ(somados(sintegra.campos("60I", "data valor")), somados(dosCupons));
    EXPECT_EQ(sintegra.campos("60M", "data bruta"), somados(brutas));
}

void UmMes::conciliaSped()
{
    QStringList compras, notas, cupons;
    for (const DocumentoAnotado& documento : caderno.entradas)
        compras << linha(0, documento.modelo, documento.numero, "00", ComVirgula(documento.total));
    for (const DocumentoAnotado& documento : caderno.saidas) {
        const QString situacao = documento.cancelado ? "02|" : "00|" + ComVirgula(documento.total);
        if (documento.modelo != "2D")
            notas << linha(1, documento.modelo, documento.numero, situacao);
        else if (!documento.cancelado) // A cancelled coupon is only in its reduction's totals.
            cupons << situacao;
    }
    const QString campos = "oper modelo numero sit total";
    const LeitorSped icms(arquivo("sped-icms-ipi.txt"));
    EXPECT_THAT(icms.campos("C100", campos), UnorderedElementsAreArray(compras + notas));
    EXPECT_EQ(icms.campos("C460", "sit total"), cupons);
    EXPECT_THAT(icms.campos("C405", "data"), ElementsAre("09032026", "16032026"));

    const LeitorSped federal(arquivo("sped-contribuicoes.txt"));
    EXPECT_THAT(federal.campos("C100", campos), UnorderedElementsAreArray(compras + notas));
    EXPECT_EQ(federal.soma("C481", "valor"), Soma(caderno.emVigor("2D"), &DocumentoAnotado::total));
    EXPECT_EQ(federal.soma("M210", "base"), Soma(caderno.emVigor(), &DocumentoAnotado::comPisCofins));
    EXPECT_EQ(federal.soma("M610", "base"), Soma(caderno.emVigor(), &DocumentoAnotado::comPisCofins));
}
