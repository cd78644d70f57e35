/*
 * Prints a saved internal movement and sends its products to the label screen. A type with its own
 * layout is handed to the layout screen; for the others a document is built from head sections, an
 * item table and footer totals. The same sections and table feed both the laid-out report and the
 * exportable data, so the two agree. Labels take a separate path, from the posted units straight
 * to their screen.
 */
#include "movements/interna/ImpressaoMovInterna.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/EnderecoImpresso.h"
#include "core/ImpressaoExportavel.h"
#include "core/Relatorios.h"
#include "movements/interna/MovInterna.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"
#include "stock/CodbarGradeCor.h"
#include "stock/TelasDeEtiquetas.h"

namespace {

/// Lines of the document's head, under a heading that may be empty.
struct Secao {
    QString titulo;
    QStringList linhas;
};

const QString entreCampos = "      ";

// `origem` holds the number of the related movement on either side, so its label depends on the
// direction. Entry 123 with origin 45 reads "Nº 00000123  -  Nº MOV. ORIGEM: 00000045"; an exit
// says DESTINO.
QString tituloDe(const MovInterna& movimento)
{
    QString titulo = "MOVIMENTAÇÃO INTERNA Nº " + ComZeros(8, movimento.numero);
    if (movimento.origem != 0)
        titulo += QString("  -  Nº MOV. ") + (movimento.tipo.entrada() ? "ORIGEM" : "DESTINO") + ": "
            + ComZeros(8, movimento.origem);
    return titulo;
}

Secao emitente(Banco& banco, int filial)
{
    // A movement whose store is not found is printed under the current store's identification.
    const tContribuinte loja = ContribuinteDe(CarregaFilial(banco, filial).value_or(PegaFilialAtual()));
    return {"IDENTIFICAÇÃO DO ESTABELECIMENTO EMITENTE:",
            {(loja.fantasia.isEmpty() ? QString() : "[" + loja.fantasia + "] ") + loja.razaoSocial,
             EnderecoDe(loja).texto("{rua} Nº {numero} - {complem} - {bairro}"),
             JuntaPreenchidos(
                 {EnderecoDe(loja).texto("CEP: {cep} - {cidade}/{uf}"), "TEL.: " + loja.fone, "E-MAIL: " + loja.email},
                 entreCampos),
             "CNPJ: " + loja.cnpj + "      INSC.EST.: " + loja.inscEst}};
}

QList<Secao> cabecalhoDe(Banco& banco, const MovInterna& movimento)
{
    // Taking row 0 unchecked relies on the movement being saved, as it is when loaded by number.
    // The outer joins keep that row when there is no person, seller, store or representative.
    const Linha nomes = banco.AbreSQL(R"(
        SELECT p.codigo || '.' || p.nome AS pessoa, p.endereco, p.numero, p.complem, p.bairro, c.nome AS cidade, c.uf, p.cep,
               p.cpfcgc, p.fone1, p.fone2, p.fax, lower(p.email) AS email, v.nome AS vendedor, f.codigo || '.' || f.nome AS filop,
               r.codigo || '.' || r.nome AS representante
        FROM movintc m
        LEFT JOIN cliente p ON p.codigo = m.resp LEFT JOIN cidades c ON c.codigo = p.municipio
        LEFT JOIN at_funario v ON v.codigo = m.vendor LEFT JOIN filiais f ON f.codigo = m.filop
        LEFT JOIN cliente r ON r.codigo = m.reptante WHERE m.codigo = $1)",
                                      {movimento.numero})[0];
    const auto texto = [&](const char* coluna) { return nomes[coluna].texto().trimmed(); };
    const TipoMovInterna& tipo = movimento.tipo;
    // Stays empty when the movement has no place set, and JuntaPreenchidos then leaves it out
    // along with its dash.
    const QString lugar = movimento.est.isEmpty() ? "" : movimento.est == Estoque::deposito ? "DEPÓSITO" : "LOJA";
    // Punctuation is dropped before counting: 14 digits make a CNPJ, and anything else, an empty
    // field included, is labelled CPF.
    const QString documento = (soNumero(texto("cpfcgc")).size() == 14 ? "CNPJ: " : "CPF: ") + texto("cpfcgc");

    QList<Secao> secoes{
        emitente(banco, movimento.filial),
        {{},
         {JuntaPreenchidos({"OPERAÇÃO: " + QString::number(tipo.codigo) + "." + tipo.nome,
                            "EMISSÃO: " + FormataDataHora(movimento.emissao)},
                           entreCampos),
          JuntaPreenchidos({TextoDoCodigo("movint", "movto", tipo.movto).toUpper(), lugar, texto("filop")}, " - "),
          JuntaPreenchidos(
              {SeHouver("REPRESENTANTE: ", texto("representante")), SeHouver("VENDEDOR: ", texto("vendedor"))},
              entreCampos)}},
        {"IDENTIFICAÇÃO DO DESTINATÁRIO:",
         {JuntaPreenchidos({"NOME: " + texto("pessoa"), documento}, entreCampos),
          SeHouver("END.: ", EnderecoDe(nomes).texto("{rua} Nº {numero} {complem} - {bairro} - {cidade} - {uf}")),
          JuntaPreenchidos({SeHouver("CEP: ", texto("cep")),
                            "FONE: " + JuntaPreenchidos({texto("fone1"), texto("fone2"), texto("fax")}, "   "),
                            "E-MAIL: " + texto("email")},
                           entreCampos)}},
        {"OBSERVAÇÕES:", movimento.obs.split(u'\n')},
    };
    // Fields with no content leave empty lines behind, which would print as gaps. A null QString
    // equals an empty one, so blank lines within the notes go too.
    for (Secao& secao : secoes)
        secao.linhas.removeAll(QString());
    return secoes;
}

/// Lines that differ only in who entered them, and when, are one item.
ItensMovInterna itensImpressos(const MovInterna& movimento)
{
    // The key holds all that must match for two lines to be merged. With the product code first,
    // the map also leaves the items in code order.
    std::map<std::tuple<int, int, int, int, QString, Currency, int, int>, ItemMovInterna> somas;
    for (const ItemMovInterna& item : movimento.itens) {
        const auto [soma, nova] = somas.try_emplace(
            {item.codigo, item.grade, item.cor, item.lote, item.ean, item.unitario, item.local, item.destino}, item);
        // A new entry already holds the item's own quantity, so it is overwritten rather than
        // added to. Lines of -2 and -3 give 2, then 3 + 2 = 5; without the `nova` test the first
        // would count twice.
        soma->second.quant = item.quant.abs() + (nova ? 0 : soma->second.quant);
    }
    ItensMovInterna itens;
    for (const auto& [chave, item] : somas)
        itens << item;
    // The map has sorted by code already, so only the order by name needs a pass of its own.
    if (!movimento.tipo.ordemPorCodigo)
        OrdenaPorNome(itens);
    return itens;
}

QString descricaoDe(const ItemMovInterna& item)
{
    // Parts that are empty drop out with their separator, so a product without size or colour
    // prints its name alone, and a full one reads like "Camisa - M - Azul - [ L1 ]".
    QStringList partes{item.nome};
    if (tConfig::EstGradeCor())
        partes << item.nomeGrade << item.nomeCor;
    if (tConfig::EstLote() && !item.nomeLote.isEmpty())
        partes << "[ " + item.nomeLote + " ]";
    return JuntaPreenchidos(partes, " - ");
}

// `local` is where an entry arrives and where an exit leaves from, so the two ends swap. With
// local 1 and destination 2, an entry goes from 2 to 1. A point without a name prints as its
// number in two digits, such as "02".
QString trajetoDe(const ItemMovInterna& item, bool entrada, const QMap<int, QString>& pontos)
{
    const auto nome = [&](int ponto) { return pontos.value(ponto, ComZeros(2, ponto)); };
    return "de " + nome(entrada ? item.destino : item.local) + " para " + nome(entrada ? item.local : item.destino);
}

Listagem tabelaDe(Banco& banco, const MovInterna& movimento)
{
    const bool comGrades = tConfig::EstGradeCor();
    // The path is printed only for a type that transfers, and only while the EstQuantLoc setting
    // is on.
    const bool comTrajeto = tConfig::EstQuantLoc() && movimento.tipo.transfere();
    const QMap<int, QString> pontos = PontosDeEstoque(banco, movimento.filial);
    Listagem tabela{.colunas = {{"CÓDIGO", TipoColuna::Inteiro},
                                {"DESCRIÇÃO"},
                                {"UN."},
                                {"QTDE.", TipoColuna::Decimal, 3},
                                {"UNITÁRIO", TipoColuna::Decimal},
                                {"SUBTOTAL", TipoColuna::Decimal}},
                    .contaRegistros = false};
    // The barcode goes in at position 1 here and in each row below; both must use the same
    // position and condition, or the values would fall under the wrong headings.
    if (comGrades)
        tabela.colunas.insert(1, ColunaListagem{"CÓD. BARRAS"});
    for (const ItemMovInterna& item : itensImpressos(movimento)) {
        const QString trajeto = comTrajeto ? "\n" + trajetoDe(item, movimento.tipo.entrada(), pontos) : QString();
        QList<ValorListagem> linha{qint64(item.codigo), descricaoDe(item) + trajeto, item.un, item.quant, item.unitario,
                                   item.subtotal()};
        if (comGrades)
            linha.insert(1, est_MontaCodBarGradeCor({.codigo = item.codigo, .grade = item.grade, .cor = item.cor}));
        tabela.linhas << linha;
    }
    return tabela;
}

Currency pesoBruto(Banco& banco, const ItensMovInterna& itens)
{
    // All weights come from one query, and a product that it does not return weighs nothing.
    QHash<int, Currency> pesos;
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, pesob FROM estoque WHERE codigo = ANY($1)", {ProdutosDe(itens)}))
        pesos[produto["codigo"].inteiro()] = produto["pesob"].valor();
    Currency peso;
    for (const ItemMovInterna& item : itens)
        peso += item.unidades().abs() * pesos.value(item.codigo);
    return peso;
}

Impresso diagrama(const DocumentoExportavel& documento, const QList<Secao>& cabecalho)
{
    // The report's own store heading is turned off because the first section already identifies
    // the issuer.
    TFormRelat relatorio({.titulo = documento.titulo, .loja = LojaNoTitulo::Nenhuma});
    for (const Secao& secao : cabecalho) {
        if (!secao.titulo.isEmpty())
            relatorio.paragrafo(secao.titulo, {.pontos = 8, .negrito = true});
        for (const QString& linha : secao.linhas)
            relatorio.paragrafo(linha);
        relatorio.espaco(3);
    }
    // Paragraphs come out in the order they are added, so the table has to stand between the head
    // and the footer, and `conclui` has to come last.
    AdicionaListagem(relatorio, documento.tabela);
    relatorio.espaco(1);
    for (const QString& linha : documento.rodape)
        relatorio.paragrafo(linha, {.pontos = 10, .negrito = true, .alinhamento = Qt::AlignRight});
    return relatorio.conclui();
}

} // namespace

void est_ImprimeMovInterna(Banco& banco, int numero)
{
    const auto movimento = CarregaMovInterna(banco, numero);
    if (!movimento) {
        MsgAtencao("Não é possível emitir a listagem da Movimentação Interna nº " + ComZeros(4, numero)
                   + ".\nRegistro não encontrado.");
        return;
    }
    // A type with a layout of its own leaves here, so nothing of the standard document is built
    // for it.
    if (movimento->tipo.relat > 0) {
        AbreTela(
            TelaImprimeLayout{.layout = movimento->tipo.relat, .fonte = FonteDoLayout::movimentacao, .codigo = numero});
        return;
    }

    const QList<Secao> cabecalho = cabecalhoDe(banco, *movimento);
    // The totals come from the saved lines, not from the merged ones in the table; merging only
    // adds quantities of equal price.
    DocumentoExportavel documento{.titulo = tituloDe(*movimento),
                                  .tabela = tabelaDe(banco, *movimento),
                                  .rodape = {"Quantidade: " + fCurrStr(3, movimento->quantidade()),
                                             "Peso Bruto: " + CurrToStr2(pesoBruto(banco, movimento->itens), 3) + " KG",
                                             "Total: " + CurrToStr2(movimento->total())}};
    // The exportable form has no sections, so each heading is followed by its lines in one flat
    // list. The section without a heading adds an empty entry.
    for (const Secao& secao : cabecalho)
        documento.cabecalho << secao.titulo << secao.linhas;
    // `diagrama` reads the title, table and footer from the document, which must therefore be
    // complete by now.
    VisualizarRelatorioExportavel(diagrama(documento, cabecalho), documento);
}

void EtiquetaItensMovInterna(Banco& banco, int numero)
{
    // A number that is not found falls back to an empty movement, so the label screen opens with
    // nothing added instead of a message.
    ItensMovInterna itens = UnidadesLancadas(CarregaMovInterna(banco, numero).value_or(MovInterna()));
    // Labels carry the product's name, so the lines are named before they are handed over.
    NomeiaItens(banco, itens);
    TelaEtiquetasDeProdutos etiquetas;
    for (const ItemMovInterna& item : std::as_const(itens)) {
        // Labels are counted in whole numbers, hence the conversion of the quantity to an integer.
        etiq_AdicionaRegistroPre(etiquetas.registros,
                                 {.codigo = item.codigo,
                                  .quant = int(item.quant.paraInteiro(0)),
                                  .nome = item.nome,
                                  .grade = item.grade,
                                  .cor = item.cor});
    }
    AbreTela(etiquetas);
}
