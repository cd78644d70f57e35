/*
 * Draws the consumer's receipt of a note on a paper roll, block by block, in the order the model
 * lists them. Each block reads its fields from the report line, lays texts out in a `Banda` and
 * adds that to the shared `m_rolo`, which grows downwards until `desenha` concludes it. Within a
 * band, a position `y` is passed from one text to the next, because wrapped text has no fixed
 * height. With the QR code set at the side, the consumer and identification texts are printed by
 * the QR code block instead of their own.
 */
#include "nfce/document/danfce/CupomDanfce.h"

#include "core/Documentos.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Datas.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/danfce/Textos.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/relatorio/Relatorio.h"

namespace {

// These lengths are added to and taken from the roll's width, so they share its unit.
constexpr double folga = 1.2;
constexpr double margemDoQrCode = 3;
constexpr double ladoDoLogotipo = 14;

QString meioDePagamento(const QString& tPag)
{
    static const QMap<QString, QString> nomes{{"01", "Dinheiro"},
                                              {"02", "Cheque"},
                                              {"03", "Cartão de Crédito"},
                                              {"04", "Cartão de Débito"},
                                              {"05", "Crédito Loja"},
                                              {"10", "Vale Alimentação"},
                                              {"11", "Vale Refeição"},
                                              {"12", "Vale Presente"},
                                              {"13", "Vale Combustível"},
                                              {"14", "Duplicata Mercantil"},
                                              {"15", "Boleto Bancário"},
                                              {"16", "Depósito Bancário"},
                                              {"17", "PIX"},
                                              {"18", "Transferência Bancária"},
                                              {"19", "Programa de Fidelidade"},
                                              {"90", "Sem Pagamento"}};
    // An unlisted code prints as "Outros". `pagamentos` comes here only when the payment has no
    // description of its own.
    return nomes.value(tPag, "Outros");
}

QString emGruposDeQuatro(const QString& digitos)
{
    QStringList grupos;
    // The last group may be shorter: "12345" gives "1234 5", and a 44-digit key gives eleven full
    // groups.
    for (qsizetype i = 0; i < digitos.size(); i += 4)
        grupos << digitos.mid(i, 4);
    return grupos.join(' ');
}

/// "5,8990" gives "5,899" and "2,0000" gives "2", down to the decimals that must stay.
QString semZerosFinais(QString valor, int decimaisMinimos)
{
    const qsizetype virgula = valor.indexOf(',');
    // The comma's position sets the shortest length allowed. "5,0000" with two decimals has its
    // comma at 1 and stops at four characters, "5,00". A text without a comma is left alone, so
    // "100" does not lose its zeros.
    while (virgula >= 0 && valor.size() > virgula + 1 + decimaisMinimos && valor.endsWith('0'))
        valor.chop(1);
    return valor.endsWith(',') ? valor.chopped(1) : valor;
}

/// A line that fills the box was cut there, perhaps inside a word; the roll wraps by words instead.
QString emendaLinhasCortadas(const QString& caixa, int colunas)
{
    QString texto;
    // A full line is joined to the next with nothing between, which makes a cut word whole again.
    // With 5 columns, "abcde" and "fg" give "abcdefg".
    for (const QString& linha : LinhasDoTexto(caixa))
        texto += linha.size() == colunas ? linha : linha + '\n';
    return texto;
}

/// A line of text, centred.
struct Frase {
    QString texto;
    bool negrito = false;
};

// Draws one receipt. It keeps references to the note and the model, so both must outlive it, and
// it owns a single roll that `desenha` concludes, so each receipt needs a new object.
class Cupom {
public:
    Cupom(const LinhaDoRelatorio& nota, const ModeloDeDanfce& modelo);

    Impresso desenha();

private:
    void emitente();
    void avisos();
    void itens();
    void item(const TDfeDataSet::Linha& item);
    void totais();
    void pagamentos();
    void consulta();
    void consumidor();
    void identificacao();
    void qrCode();
    void mensagens();

    QList<Frase> frasesDoConsumidor() const;
    QList<Frase> frasesDaIdentificacao() const;
    bool qrCodeAoLado() const;

    EstiloTexto estilo(Qt::AlignmentFlag alinhamento = Qt::AlignLeft, bool negrito = false, double aMais = 0) const;
    // Writes the phrases one below the other from `y`, skipping empty ones, and returns where the
    // next text may start.
    double escreve(Banda& banda, double x, double y, const QList<Frase>& frases) const;
    void centraliza(const QList<Frase>& frases);
    void valor(const QString& rotulo, const QString& valor, bool negrito = false, double aMais = 0);
    void valorSeHouver(const QString& rotulo, const QString& quantia, const QString& sinal = {});
    void paragrafos(const QString& texto);
    void separa() { m_rolo.separador({.espessura = 0.15, .tracejado = true}); }

    const LinhaDoRelatorio& m_nota;
    const ModeloDeDanfce& m_modelo;
    Relatorio m_rolo;
    // Must stay declared after `m_rolo`: members are initialised in order of declaration, and this
    // one asks the roll for its width.
    const double m_largura = m_rolo.largura();
};

Papel bobinaDe(const ModeloDeDanfce& modelo)
{
    Papel papel = Papel::bobina(modelo.largura);
    // The margin is set before the roll is built from this paper, because `Cupom` reads the roll's
    // width as soon as it exists.
    papel.margem = modelo.margem;
    return papel;
}

Cupom::Cupom(const LinhaDoRelatorio& nota, const ModeloDeDanfce& modelo)
    : m_nota(nota)
    , m_modelo(modelo)
    , m_rolo("DANFE NFC-e", bobinaDe(modelo))
{
}

Impresso Cupom::desenha()
{
    // Maps the names used in a model to the methods that draw them. A new block needs a method and
    // an entry here.
    static const QMap<QString, void (Cupom::*)()> blocos{
        {"emitente", &Cupom::emitente},     {"avisos", &Cupom::avisos},
        {"itens", &Cupom::itens},           {"totais", &Cupom::totais},
        {"pagamentos", &Cupom::pagamentos}, {"consulta", &Cupom::consulta},
        {"consumidor", &Cupom::consumidor}, {"identificacao", &Cupom::identificacao},
        {"qrcode", &Cupom::qrCode},         {"mensagens", &Cupom::mensagens}};
    // The model decides both order and presence: a block it leaves out is not printed, and one
    // listed twice is printed twice. An unknown name throws before the roll is concluded, so no
    // partial receipt is returned.
    for (const QString& bloco : m_modelo.blocos) {
        if (!blocos.contains(bloco))
            throw EDfeNFCeReportException(QString("Bloco \"%1\" desconhecido no modelo do DANFCE.").arg(bloco));
        (this->*blocos[bloco])();
    }
    return m_rolo.conclui();
}

void Cupom::emitente()
{
    Banda banda;
    // With a logo the texts start at 14 + 1.2 = 15.2 and are centred in the width that remains;
    // without one they use the whole width.
    const double x = m_modelo.logotipo.isNull() ? 0 : ladoDoLogotipo + folga;
    if (x > 0)
        banda.imagem({0, 0, ladoDoLogotipo, ladoDoLogotipo}, m_modelo.logotipo);
    const double y = banda.texto(x, 0, m_largura - x, m_nota["EmitNome"], estilo(Qt::AlignHCenter, true, 2));
    // The label is added only to a number that exists, so "IE: " is not printed alone.
    const QString inscricao = m_nota["EmitIE"].isEmpty() ? QString() : "IE: " + m_nota["EmitIE"];
    escreve(banda, x, y,
            {{JuntaPreenchidos({"CNPJ: " + FormataCPFCNPJ(m_nota["EmitCNPJ"]), inscricao}, "  ")},
             {JuntaPreenchidos({m_nota["EmitEnd"], m_nota["EmitComplemento"], m_nota["EmitBairro"],
                                m_nota["EmitMun"] + " - " + m_nota["EmitUF"]},
                               ", ")}});
    banda.espaco(folga);
    m_rolo.adiciona(banda);
    centraliza({{"Documento Auxiliar da Nota Fiscal\nde Consumidor Eletrônica", true}});
}

void Cupom::avisos()
{
    QList<Frase> frases;
    // Any type of emission other than "1" counts as contingency, an empty field included. The
    // second line appears only while there is no protocol.
    if (m_nota["tpEmis"] != "1") {
        frases << Frase{"EMITIDA EM CONTINGÊNCIA", true};
        if (m_nota["nProt"].isEmpty())
            frases << Frase{"Pendente de autorização"};
    }
    if (m_nota["tpAmb"] == "2")
        frases << Frase{"EMITIDA EM AMBIENTE DE HOMOLOGAÇÃO\nSEM VALOR FISCAL", true};
    // The mark of a preview is a phrase set on a line of its own.
    if (m_nota["FraseHomologacao"].startsWith('\r'))
        frases << Frase{m_nota["FraseHomologacao"].trimmed(), true};
    const QString tarja = m_nota["TarjaCancelada"];
    // Leaves before the band is built, so that a note without notices gets no empty frame.
    if (frases.isEmpty() && tarja.isEmpty())
        return;

    Banda banda;
    // Starts one gap below the frame's top edge, which itself lies one gap down.
    double y = 2 * folga;
    if (!tarja.isEmpty())
        y = banda.texto(0, y, m_largura, tarja, estilo(Qt::AlignHCenter, true, 7));
    y = escreve(banda, 0, y, frases);
    // The last number is a height, not a position. Text ending at 10 gives a frame from 1.2 to
    // 11.2, so the gap of 1.2 above the text is repeated below it. The frame can be drawn only
    // now, when `y` is known.
    banda.caixa({0, folga, m_largura, y}, {.espessura = 0.35});
    banda.espaco(folga);
    m_rolo.adiciona(banda);
}

void Cupom::itens()
{
    if (m_nota["ExibirDetalhamentoNFCe"] != "T")
        return;
    separa();
    // The heading goes through the same method as the items, so its columns line up with theirs.
    // It has no "Item" field, which is how `item` knows to print it in bold.
    item({{"ItemCodigo", "Código"},
          {"ItemDescricao", "Descrição"},
          {"ItemQuantidade", "Qtde"},
          {"ItemUnidade", "UN"},
          {"ItemVUnit", "Vl Unit"},
          {"ItemVTotal", "Vl Total"}});
    for (const TDfeDataSet::Linha& linha : m_nota.detalhes["DadosItens"])
        item(linha);
}

/// Code and description on one line, the figures in columns on the next. A line with no item number is the heading.
void Cupom::item(const TDfeDataSet::Linha& item)
{
    const bool titulo = item["Item"].isEmpty();
    const double altura = estilo().alturaLinha();
    const double recuo = 0.2 * m_largura;
    Banda banda;
    banda.rotulo({0, 0, recuo - folga, altura}, item["ItemCodigo"], estilo(Qt::AlignLeft, titulo));
    const QString descricao =
        JuntaPreenchidos(LinhasDoTexto(item["ItemDescricao"]) + LinhasDoTexto(item["ItemObs"]), "\n");
    // `y` becomes the end of the description, however many lines it takes, and the figures are
    // placed there.
    double y = banda.texto(recuo, 0, m_largura - recuo, descricao, estilo(Qt::AlignLeft, titulo));

    // Takes the column's edges as shares of the width: on a width of 70, the quantity runs from 14
    // to 29.4. Gaps between columns come from leaving shares unused, such as 0.42 to 0.44.
    const auto coluna = [&](double de, double ate, const QString& texto,
                            Qt::AlignmentFlag alinhamento = Qt::AlignRight) {
        banda.rotulo({de * m_largura, y, (ate - de) * m_largura, altura}, texto, estilo(alinhamento, titulo));
    };
    // A quantity may lose all its decimals, "2,0000" to "2", while the unit price below keeps at
    // least two, "5,0000" to "5,00". The heading's words have no comma and pass unchanged.
    coluna(0.2, 0.42, semZerosFinais(item["ItemQuantidade"], 0));
    coluna(0.44, 0.56, item["ItemUnidade"], Qt::AlignLeft);
    coluna(0.56, 0.77, semZerosFinais(item["ItemVUnit"], 2));
    coluna(0.78, 1, item["ItemVTotal"]);
    banda.espaco(folga / 2);
    m_rolo.adiciona(banda);
}

void Cupom::totais()
{
    separa();
    valor("Qtde. total de itens", m_nota["QuantidadeItensNota"]);
    // The sum of goods and services, before the discount and additions listed below it. The amount
    // to pay is read from the note and not calculated here.
    valor("Valor total R$", CurrToStr2(StrToCurr2(m_nota["ValorTotProd"]) + StrToCurr2(m_nota["ValorTotServ"])));
    valorSeHouver("Desconto R$", m_nota["Desconto"], "-");
    valorSeHouver("Acréscimos R$", m_nota["ValorAcrescimo"], "+");
    valor("Valor a Pagar R$", m_nota["ValorTotNota"], true, 2);
}

void Cupom::pagamentos()
{
    const QList<TDfeDataSet::Linha> formas = m_nota.detalhes["DadosPagamentos"];
    // Besides omitting an empty table, this guards the calls to `last` below, which need at least
    // one payment.
    if (formas.isEmpty())
        return;
    m_rolo.espaco(folga);
    valor("FORMA DE PAGAMENTO", "VALOR PAGO R$", true);
    for (const TDfeDataSet::Linha& forma : formas)
        valor(forma["xPag"].isEmpty() ? meioDePagamento(forma["formaPagamento"]) : forma["xPag"], forma["valorPago"]);
    // The amount received and the change are read from the last payment record only. A zero amount
    // received is left out, whereas the change is printed even when zero.
    valorSeHouver("Valor recebido R$", formas.last()["valorRecebido"]);
    valor("Troco R$", formas.last()["valorTroco"]);
}

void Cupom::consulta()
{
    separa();
    const QString endereco = m_nota["URLChave"];
    // Without an address the heading drops its reference to one, and the empty second phrase takes
    // no space because `escreve` skips it.
    centraliza({{endereco.isEmpty() ? "Chave de Acesso" : "Consulte pela Chave de Acesso em", true}, {endereco}});
    Banda chave;
    chave.rotulo({0, 0, m_largura, estilo().alturaLinha() + folga}, emGruposDeQuatro(m_nota["CodBarra"]),
                 estilo(Qt::AlignHCenter));
    m_rolo.adiciona(chave);
    separa();
}

void Cupom::consumidor()
{
    // In the side layout `qrCode` prints this text, so drawing it here would repeat it. A model
    // meant for that layout therefore needs its "qrcode" block, or the consumer and the
    // identification are not printed at all.
    if (qrCodeAoLado())
        return;
    centraliza(frasesDoConsumidor());
    m_rolo.espaco(folga);
}

void Cupom::identificacao()
{
    if (!qrCodeAoLado())
        centraliza(frasesDaIdentificacao());
}

void Cupom::qrCode()
{
    const double lado = m_modelo.ladoDoQrCode;
    // Centred when alone: on a width of 72, a code of 30 starts at 21. In the side layout it
    // stands at the left edge to make room for the texts.
    const double x = qrCodeAoLado() ? 0 : (m_largura - lado) / 2;
    // The height is fixed in advance with a margin above and below the code, so a code of 30 takes
    // a band of 36.
    Banda banda(lado + 2 * margemDoQrCode);
    banda.barras({x, margemDoQrCode, lado, lado}, CodigoBarras::qr(m_nota["URLQRCode"]));
    // The texts start level with the top of the code and use the width to its right, less the
    // margin.
    if (qrCodeAoLado())
        escreve(banda, lado + margemDoQrCode, margemDoQrCode, frasesDoConsumidor() + frasesDaIdentificacao());
    m_rolo.adiciona(banda);
}

void Cupom::mensagens()
{
    // The no-break space keeps the currency sign and the amount on the same line.
    if (StrToCurr2(m_nota["ValorTotTrib"]) > 0)
        centraliza({{"Tributos Totais Incidentes (Lei Federal 12.741/2012): R$\u00A0" + m_nota["ValorTotTrib"]}});
    paragrafos(m_nota["FraseContingencia"]);
    // A phrase that starts with a carriage return has already been printed by `avisos`, so it is
    // skipped here.
    if (!m_nota["FraseHomologacao"].startsWith('\r'))
        paragrafos(m_nota["FraseHomologacao"]);
    // The text comes cut to the width of a box with `colunasDaCaixa` columns. It must be joined up
    // before `paragrafos` splits it into lines, or the old cuts would show on the roll.
    paragrafos(emendaLinhasCortadas(m_nota["ObsContribuinte"], m_modelo.colunasDaCaixa));
    paragrafos(m_nota["ContinuaObsContribuinte"]);
    for (const TDfeDataSet::Linha& observacao : m_nota.detalhes["InfAdicObsFisco"])
        paragrafos(observacao["InfAdicObsFiscoCampo"] + ": " + observacao["InfAdicObsFiscoTexto"]);
    paragrafos(m_nota["TextoLivre"]);
}

QList<Frase> Cupom::frasesDoConsumidor() const
{
    const QString documento = m_nota["DestCNPJ"];
    if (documento.isEmpty())
        return {{"CONSUMIDOR NÃO IDENTIFICADO", true}};
    // A document that fails the CPF and CNPJ check is printed unformatted as a foreign identity.
    // For the others, the CPF check alone settles the label.
    const QString identidade = !ValidaCPFCNPJ(documento)
        ? "Id. Estrangeiro " + documento
        : (ValidaCPF(documento) ? "CPF " : "CNPJ ") + FormataCPFCNPJ(documento);
    QList<Frase> frases{{"CONSUMIDOR - " + identidade, true}, {m_nota["DestNome"]}};
    // The layout wants a whole address also where nobody gave one.
    if (const QString rua = m_nota["DestLogradouro"]; !rua.isEmpty() && rua != enderecoNaoInformado) {
        frases << Frase{JuntaPreenchidos({m_nota["DestEnd"], m_nota["DestComplemento"], m_nota["DestBairro"],
                                          m_nota["DestMun"] + " - " + m_nota["DestUF"]},
                                         ", ")};
    }
    return frases;
}

QList<Frase> Cupom::frasesDaIdentificacao() const
{
    // The series is padded to three digits, "1" to "001", and the no-break space keeps it beside
    // its label.
    QList<Frase> frases{{QString("NFC-e nº %1  Série\u00A0%2  %3")
                             .arg(m_nota["nNF"], m_nota["Serie"].rightJustified(3, '0'), m_nota["DtEmissao"]),
                         true},
                        {m_nota["IdentificacaoVia"], true}};
    const QString momento = m_nota["dhRecbto"];
    // A full timestamp has 10 characters of date, a "T", 8 of time and 6 of offset such as
    // "-03:00", 25 in all. Only that form is converted, with the issue time as the reference for
    // the zone; any other text is printed as it came.
    const QString data =
        momento.size() == 25 ? DataXmlParaTexto(NoFusoDe(momento, m_nota["DtEmissaoFormatoOriginal"])) : momento;
    if (!m_nota["nProt"].isEmpty())
        frases << Frase{"Protocolo de autorização: " + m_nota["nProt"]} << Frase{"Data de autorização: " + data};
    if (!m_nota["nProtEpec"].isEmpty())
        frases << Frase{"Protocolo do EPEC: " + m_nota["nProtEpec"]} << Frase{data};
    return frases;
}

bool Cupom::qrCodeAoLado() const
{
    // The flag comes as text in several spellings, compared without regard to case. Anything else,
    // an empty field included, means that the code stands alone.
    return QStringList{"1", "-1", "S", "T", "TRUE"}.contains(m_nota["QRCodeLateral"], Qt::CaseInsensitive);
}

EstiloTexto Cupom::estilo(Qt::AlignmentFlag alinhamento, bool negrito, double aMais) const
{
    // `aMais` is added to the model's font size, so larger texts grow along with the model.
    return {.pontos = m_modelo.fonte + aMais, .negrito = negrito, .alinhamento = alinhamento};
}

/// From that point to the right margin; gives where the text ends.
double Cupom::escreve(Banda& banda, double x, double y, const QList<Frase>& frases) const
{
    for (const Frase& frase : frases) {
        // `y` moves down by each text printed. When all phrases are empty it comes back unchanged.
        if (!frase.texto.isEmpty())
            y = banda.texto(x, y, m_largura - x, frase.texto, estilo(Qt::AlignHCenter, frase.negrito));
    }
    return y;
}

void Cupom::centraliza(const QList<Frase>& frases)
{
    Banda banda;
    escreve(banda, 0, 0, frases);
    m_rolo.adiciona(banda);
}

void Cupom::valor(const QString& rotulo, const QString& valor, bool negrito, double aMais)
{
    // Both cells take the height of the same style, so an enlarged line such as the amount to pay
    // stays level. The label has 60% of the width: on 70, it gets 42 and the value 28.
    const double altura = estilo(Qt::AlignLeft, negrito, aMais).alturaLinha();
    const double divisa = 0.6 * m_largura;
    Banda banda;
    banda.rotulo({0, 0, divisa, altura}, rotulo, estilo(Qt::AlignLeft, negrito, aMais));
    banda.rotulo({divisa, 0, m_largura - divisa, altura}, valor, estilo(Qt::AlignRight, negrito, aMais));
    m_rolo.adiciona(banda);
}

void Cupom::valorSeHouver(const QString& rotulo, const QString& quantia, const QString& sinal)
{
    // The amount is tested as a number, so "0,00" prints no line. The sign is only a prefix to the
    // formatted amount and takes no part in a calculation.
    if (StrToCurr2(quantia) != 0)
        valor(rotulo, sinal + CurrToStr2(StrToCurr2(quantia)));
}

void Cupom::paragrafos(const QString& texto)
{
    // One gap for the whole text, not for each line, and none for a blank text, so absent messages
    // leave no hole in the receipt.
    if (!texto.trimmed().isEmpty())
        m_rolo.espaco(folga);
    for (const QString& linha : LinhasDoTexto(texto)) {
        // Each line becomes a paragraph of its own that the roll can wrap. Blank lines inside the
        // text are dropped.
        if (!linha.trimmed().isEmpty())
            m_rolo.paragrafo(linha.trimmed(), estilo());
    }
}

} // namespace

Impresso DesenhaCupomDanfce(const LinhaDoRelatorio& nota, const ModeloDeDanfce& modelo)
{
    // The temporary object lives until the drawing is returned, so its references to the arguments
    // stay valid throughout.
    return Cupom(nota, modelo).desenha();
}
