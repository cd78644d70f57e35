/*
 * Prints a DAV on A4 or A5 from one query result that repeats the DAV, its customer and its store
 * on each of its lines. DadosDoDav fetches those rows; RelatDavA4 and RelatDavA5 hand them to
 * TFormRelatDav, whose monta stacks the page header, then adds the notes, the lines and the
 * totals. Header values come from the first row, so the result must hold at least one. listaItens
 * has to run before totais, which needs the subtotal that it sums.
 */
#include "sales/dav/RelatDav.h"

#include "core/AcrescimoAutomatico.h"
#include "core/CondicaoPagto.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/PosicaoDav.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "finance/Pessoa.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"
#include "platform/relatorio/Listagem.h"

namespace {

class TFormRelatDav {
public:
    TFormRelatDav(const Resultado& dados, bool a4)
        : m_dados(dados)
        , m_a4(a4)
    {
    }

    Impresso monta();

private:
    QString campo(const char* coluna) const { return m_dados[0][coluna].texto().trimmed(); }
    Currency valor(const char* coluna) const { return m_dados[0][coluna].valor(); }
    QString numero() const { return ComZeros(10, m_dados[0]["codoff"].inteiro()); }
    double largura() const { return m_relatorio.largura(); }

    void titulo(Banda& banda) const;
    void quadro(Banda& banda, const QString& legenda, const QStringList& linhas) const;
    QStringList emitente() const;
    void documento(Banda& banda) const;
    QStringList destinatario() const;
    Currency listaItens();
    void totais(Currency subtotal);
    /// What the till will charge with the shop's surcharge; empty where it adds none.
    QString comServico(Currency subtotal) const;

    // The order of these members matters: m_pontos reads m_a4, and m_relatorio takes its title and
    // paper from m_dados and m_a4 while it is built, so both must come first.
    const Resultado m_dados;
    // Beyond the paper, it chooses the type size, some column titles, the customer's layout and
    // the mark on cancelled lines.
    const bool m_a4;
    const double m_pontos = m_a4 ? 9 : 7.5;
    Relatorio m_relatorio{"DAV " + numero(), m_a4 ? Papel::a4() : Papel::a5()};
};

Impresso TFormRelatDav::monta()
{
    Banda cabecalho;
    // Each block starts at the band's current height, so these calls stand in the order of print.
    titulo(cabecalho);
    quadro(cabecalho, "IDENTIFICAÇÃO DO ESTABELECIMENTO EMITENTE:", emitente());
    documento(cabecalho);
    quadro(cabecalho, "IDENTIFICAÇÃO DO DESTINATÁRIO:", destinatario());
    const QDate validade = m_dados[0]["dtvalid"].data();
    cabecalho.texto(0, cabecalho.altura() + 1, largura(),
                    "Nº DO DOCUMENTO: " + numero() + "      NÚMERO DO DOCUMENTO FISCAL: 000000"
                        + (validade.isValid() ? "      VÁLIDO ATÉ: " + FormataData(validade) : ""),
                    {.pontos = m_pontos - 1});
    cabecalho.espaco(2);
    // Both functions copy what they need, the band here and the width below, so they hold no
    // reference to this object, which is a temporary in RelatDavA4 and RelatDavA5.
    m_relatorio.defineCabecalho([cabecalho](int, int) { return cabecalho; });
    m_relatorio.defineRodape([largura = largura()](int pagina, int paginas) {
        Banda rodape;
        rodape.texto(0, 1, largura, QString("Página %1 de %2").arg(pagina).arg(paginas),
                     {.pontos = 7, .alinhamento = Qt::AlignRight});
        return rodape;
    });

    if (!campo("obs").isEmpty()) {
        m_relatorio.paragrafo("OBSERVAÇÕES: " + campo("obs"), {.pontos = m_pontos});
        m_relatorio.espaco(2);
    }
    totais(listaItens());
    return m_relatorio.conclui();
}

void TFormRelatDav::titulo(Banda& banda) const
{
    const QString operacao = campo("davop_nome").isEmpty() ? "ORÇAMENTO" : campo("davop_nome");
    const QString posicao = campo("posicao");
    const QString semValor = posicao == PosicaoDav::cancelado                    ? " - CANCELADO"
        : posicao == PosicaoDav::substituido || posicao == PosicaoDav::replicado ? " - SUBSTITUÍDO"
                                                                                 : "";
    const double y = banda.texto(0, 0, largura(), "DOCUMENTO AUXILIAR DE VENDA - " + operacao + semValor,
                                 {.pontos = m_pontos + 4, .negrito = true, .alinhamento = Qt::AlignHCenter});
    banda.texto(
        0, y + 1, largura(),
        "NÃO É DOCUMENTO FISCAL - NÃO É VÁLIDO COMO RECIBO E COMO GARANTIA DE MERCADORIA - NÃO COMPROVA PAGAMENTO",
        {.pontos = m_pontos + 1, .negrito = true, .alinhamento = Qt::AlignHCenter});
    banda.espaco(2);
}

// The frame is drawn last because its height depends on where the text ends. If the band is 20
// high and the text ends at 31, the box starts at 20 and is 12 high, which leaves one unit under
// the text.
void TFormRelatDav::quadro(Banda& banda, const QString& legenda, const QStringList& linhas) const
{
    const double topo = banda.altura();
    double y = banda.texto(1, topo + 0.6, largura() - 2, legenda, {.pontos = 6.5, .negrito = true});
    y = banda.texto(1, y + 0.3, largura() - 2, JuntaPreenchidos(linhas, "\n"), {.pontos = m_pontos});
    banda.caixa({0, topo, largura(), y + 1 - topo});
}

QStringList TFormRelatDav::emitente() const
{
    const EnderecoImpresso endereco{campo("enderecofil"), campo("numerofil"), campo("comptofil"), campo("bairrofil"),
                                    campo("cidadefil"),   campo("uffil"),     campo("cepfil")};
    return {JuntaPreenchidos({campo("nomefil"), campo("fantasiafil")}, " - "),
            endereco.texto("{rua} Nº {numero} - {complem} - {bairro}   CEP: {cep} - {cidade}/{uf}"),
            "TEL.: " + campo("fonefil") + "   FAX: " + campo("faxfil") + "   E-MAIL: " + campo("emailfil").toLower(),
            "CNPJ: " + campo("cnpjfil") + "      INSC.EST.: " + campo("inscestfil")};
}

void TFormRelatDav::documento(Banda& banda) const
{
    const EstiloTexto estilo{.pontos = m_pontos};
    const QString condicao = campo("condicao") == Modalidade::aPrazo ? "A PRAZO" : "A VISTA";
    QList<CampoImpresso> campos{{0, "NÚMERO DO DOCUMENTO:", numero(), {.pontos = m_pontos, .negrito = true}},
                                {0, "DATA EMISSÃO:", FormataDataHora(m_dados[0]["emissao"].dataHora()), estilo},
                                {0, "CONDIÇÃO PAGAMENTO:", condicao, estilo}};
    if (m_dados[0]["vendor"].inteiro() > 0)
        campos << CampoImpresso{0, "VENDEDOR:", campo("vendor") + "." + campo("vendornome"), estilo};
    // Widths are set once the seller is in or out: three fields take a third of the page each,
    // four take a quarter.
    for (CampoImpresso& caixa : campos)
        caixa.largura = largura() / campos.size();
    AdicionaCampos(banda, m_a4 ? 9 : 8, campos);
}

QStringList TFormRelatDav::destinatario() const
{
    // The document decides both labels: a CNPJ pairs with INSC.ESTADUAL, anything else with CPF
    // and RG. DadosDoDav leaves it null for consumidorSemCadastro, so that customer's number
    // prints blank.
    const bool empresa = EhCnpj(campo("cpf"));
    const QString endereco = JuntaPreenchidos({campo("endereco"), campo("bairro")}, " - ");
    QStringList linhas{"NOME: " + ComZeros(6, m_dados[0]["resp"].inteiro()) + "." + campo("nomecli"),
                       (empresa ? "CNPJ: " : "CPF: ") + campo("cpf") + "     " + (empresa ? "INSC.ESTADUAL: " : "RG: ")
                           + campo("inscestrg")};
    if (const QString item = JuntaPreenchidos({campo("placa"), campo("modelo")}, " - "); !item.isEmpty())
        linhas << tConfig::NomeItemSe().toUpper() + ": " + item;
    // A4 gets separate lines for address, place and contacts, even where they are blank. A5 puts
    // address, city and state on one line and drops it when all are empty.
    if (m_a4) {
        return linhas << "END.: " + endereco
                      << "CEP: " + campo("cep") + "   CIDADE: " + campo("cidade") + "   ESTADO: " + campo("uf")
                      << "FONE: " + JuntaPreenchidos({campo("fone1"), campo("fone2"), campo("fax")}, "  ")
            + "   E-MAIL: " + campo("email").toLower();
    }
    const QString completo = JuntaPreenchidos({endereco, JuntaPreenchidos({campo("cidade"), campo("uf")}, "/")}, " - ");
    return completo.isEmpty() ? linhas : linhas << "Endereço: " + completo;
}

Currency TFormRelatDav::listaItens()
{
    using enum TipoColuna;
    Listagem listagem{.colunas = {{"ITEM"},
                                  {"CÓDIGO", Inteiro},
                                  {"DESCRIÇÃO"},
                                  {"UN."},
                                  {m_a4 ? "QUANTIDADE" : "QTDE.", Decimal, 3},
                                  {m_a4 ? "VL.UNITÁRIO" : "UNITÁRIO", Decimal},
                                  {"DESCTO.", Decimal},
                                  {"ACRÉS.", Decimal},
                                  {"SUBTOTAL", Decimal}},
                      .contaRegistros = false};
    Currency subtotal;
    for (const Linha& item : m_dados) {
        const bool cancelado = item["cancelado"].logico();
        // One signed value fills two columns: -3.00 gives a discount of 3.00 and an increase of
        // zero, and 3.00 the reverse.
        const Currency descAcres = item["descacresitem"].valor();
        QString nome = NomeDoItemDoDav(item);
        if (cancelado)
            nome += m_a4 ? " [Cancelado] \"cancelado\"" : " [Cancelado]";
        listagem.linhas << QList<ValorListagem>{ComZeros(3, item["seq"].inteiro()),
                                                item["codprod"].inteiroLongo(),
                                                nome,
                                                item["un"].texto(),
                                                item["quant"].valor(),
                                                TextoDoUnitario(item["unitario"].valor()),
                                                std::max(-descAcres, {}),
                                                std::max(descAcres, {}),
                                                item["subtotal"].valor()};
        // A cancelled line stays in the list, marked and with its value shown, but adds nothing to
        // the subtotal.
        subtotal += cancelado ? 0 : item["subtotal"].valor();
    }
    AdicionaListagem(m_relatorio, listagem);
    return subtotal;
}

// The subtotal is summed from the lines, while discount, surcharge and total are the DAV's stored
// values and aren't recalculated here. The DAV's discount keeps its sign, unlike that of the
// lines: a descacres of -5.00 goes under DESCONTO as -5.00, with ACRÉSCIMO at zero.
void TFormRelatDav::totais(Currency subtotal)
{
    const EstiloTexto estilo{.pontos = m_pontos + 1, .alinhamento = Qt::AlignRight};
    const double quarto = largura() / 4;
    Banda banda(2);
    AdicionaCampos(banda, 10,
                   {{quarto, "SUBTOTAL:", CurrToStr2(subtotal), estilo},
                    {quarto, "DESCONTO:", CurrToStr2(std::min(valor("descacres"), {})), estilo},
                    {quarto, "ACRÉSCIMO:", CurrToStr2(std::max(valor("descacres"), {})), estilo},
                    {quarto, "TOTAL:", CurrToStr2(valor("total")), estiloEmDestaque}});
    const QStringList avisos{comServico(subtotal), "É vedada a autenticação deste documento."};
    banda.texto(0, banda.altura() + 2, largura(), JuntaPreenchidos(avisos, "\n"),
                {.pontos = m_pontos, .negrito = true, .alinhamento = Qt::AlignHCenter});
    m_relatorio.adiciona(banda);
}

QString TFormRelatDav::comServico(Currency subtotal) const
{
    const Currency servico = AcrescimoAutomatico();
    // Nothing is announced unless the shop has a surcharge, the DAV's position is among emAberto,
    // and neither the DAV nor the customer's segment (descvnd) brings an adjustment of its own.
    // The empty text then drops out of the notices.
    if (servico == 0 || !PosicaoDav::emAberto.contains(campo("posicao")) || valor("descacres") != 0
        || valor("descvnd") != 0)
        return {};
    // With a surcharge of 10 and a subtotal of 35.00, 10 * 35.00 / 100 is 3.50, so the line shows
    // a total of 38.50.
    return "Com o serviço de " + fCurrStr(2, servico) + "%: R$ "
        + CurrToStr2(subtotal + RoundToCurr(2, servico * subtotal / 100));
}

} // namespace

// The join to davpre_i is an inner one, so a DAV without lines gives no rows; the others are left
// joins, so a missing customer, city or lot only leaves nulls. Each line's subtotal is rounded
// before its own adjustment: 0.333 at 10.00 is 3.33, and with a descacres of -0.33 it is 3.00.
// Cancelled lines come too, flagged, and each reader decides what to do with them.
Resultado DadosDoDav(Banco& banco, int dav)
{
    // The fragments number their parameters separately, each from $1: the first takes
    // consumidorSemCadastro, the last the DAV. The stock table's text goes between them, right
    // after the open LEFT JOIN, so the pieces must stay in this order.
    return banco.AbreSQL(Sql(R"(
        SELECT r.codoff, r.posicao, r.emissao, r.dtvalid, r.resp, r.obs, r.vendor, r.descacres, r.total, r.condicao, v.nome AS vendornome,
               t.nome AS davop_nome, se.placa, se.modelo, sg.descvnd, c.nome AS nomecli, CASE WHEN r.resp <> $1 THEN c.cpfcgc END AS cpf, c.inscestrg,
               c.fone1, c.fone2, c.fax, c.email,
               concat_ws(', ', nullif(c.endereco, ''), nullif(c.numero, 0), nullif(c.complem, '')) AS endereco,
               c.bairro, m.nome AS cidade, m.uf, c.cep,
               f.nome AS nomefil, f.fantasia AS fantasiafil, f.endereco AS enderecofil, f.numero AS numerofil,
               f.complem AS comptofil, f.bairro AS bairrofil, f.cep AS cepfil, mf.nome AS cidadefil, mf.uf AS uffil,
               f.fone AS fonefil, f.fax AS faxfil, f.email AS emailfil, f.cnpj AS cnpjfil, f.inscest AS inscestfil,
               i.seq, i.codprod, e.nome, e.un, e.custo, i.quant, i.unitario, i.descacres AS descacresitem,
               round(i.quant * i.unitario, 2) + i.descacres AS subtotal, i.posicao = 'C' AS cancelado,
               b.nome AS embalagem, g.nome AS grade, k.nome AS cor, l.nome AS lote
        FROM davpre r
        JOIN davpre_i i ON i.codigo = r.codigo
        LEFT JOIN davop t ON t.codigo = r.davop
        LEFT JOIN at_funario v ON v.codigo = r.vendor
        LEFT JOIN cliente c ON c.codigo = r.resp
        LEFT JOIN clisegto sg ON sg.codigo = c.segto
        LEFT JOIN itemse se ON se.codigo = r.itemse
        LEFT JOIN cidades m ON m.codigo = c.municipio
        LEFT JOIN filiais f ON f.codigo = r.codfil
        LEFT JOIN cidades mf ON mf.codigo = f.cidade
        LEFT JOIN embalagem b ON b.codigo = i.embalagem
        LEFT JOIN grade g ON g.codigo = i.grade
        LEFT JOIN cor k ON k.codigo = i.cor
        LEFT JOIN estlote l ON l.codigo = i.lote
        LEFT JOIN)",
                             {consumidorSemCadastro})
                         + SqlTabelaEstoqueFilial()
                         + Sql("e ON e.codigo = i.codprod WHERE r.codigo = $1 ORDER BY i.seq", {dav}));
}

// With everything in use the result reads like SHIRT - BOX [M/BLUE] [ L1 ]. Size and colour share
// one bracket that appears when either exists, so a colour alone gives [/BLUE]. A setting that is
// off hides its values even where the line stores them.
QString NomeDoItemDoDav(const Linha& linha)
{
    QString nome = JuntaPreenchidos({linha["nome"].texto(), linha["embalagem"].texto()}, " - ");
    if (tConfig::EstGradeCor() && !(linha["grade"].nulo() && linha["cor"].nulo()))
        nome += " [" + linha["grade"].texto() + "/" + linha["cor"].texto() + "]";
    if (tConfig::EstLote() && !linha["lote"].nulo())
        nome += " [ " + linha["lote"].texto() + " ]";
    return nome;
}

Impresso RelatDavA4(const Resultado& dados)
{
    return TFormRelatDav(dados, true).monta();
}

Impresso RelatDavA5(const Resultado& dados)
{
    return TFormRelatDav(dados, false).monta();
}
