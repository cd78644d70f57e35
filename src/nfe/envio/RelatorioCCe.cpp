/*
 * Prints the latest correction letter of an invoice. ImprimeUltimaCCe builds a temporary form,
 * whose processaConsulta reads the letter and then the invoice with its customer, and ends the
 * operation if either is missing. The page is then put together from the top down: a block of
 * fields or text is drawn into a Banda of its own, with coordinates that start again at zero, and
 * added to the report, so the order of the calls is the order on paper. The database is read and
 * not changed.
 */
#include "core/EnderecoImpresso.h"
#include "core/Impressao.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "nfe/envio/Ambiente.h"
#include "nfe/envio/CartaDeCorrecao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

const QString titulo = "CARTA DE CORREÇÃO ELETRÔNICA";
const QString ruaDaCarta = "{rua} Nº {numero} - {complem}";
// Shared by the rows of fields and by the key's box in the heading, which takes this height off
// the bottom of the right half.
constexpr double alturaDoCampo = 9;
const EstiloTexto destaque{.pontos = 10, .negrito = true, .alinhamento = Qt::AlignHCenter};

// "1234567890" becomes "1234  5678  90": a length that is no multiple of four leaves a shorter
// last group, and an empty key gives an empty text.
QString emGruposDeQuatro(const QString& chave)
{
    QStringList grupos;
    for (qsizetype i = 0; i < chave.size(); i += 4)
        grupos << chave.mid(i, 4);
    return grupos.join("  ");
}

/// The printed form of a correction letter.
class TFormFisco_NfCCeRelat : public TFormRelat {
public:
    TFormFisco_NfCCeRelat()
        : TFormRelat({.titulo = titulo, .loja = LojaNoTitulo::Nenhuma})
    {
        // The issuer's own box heads the page.
        defineCabecalho([](int, int) { return Banda(); });
    }

    void processaConsulta(Banco& banco, int codigo);

private:
    // One captioned box in a row. The percentages of a row have to add up to 100 for it to fill
    // the page; nothing checks them.
    struct Campo {
        QString legenda;
        QString valor;
        double percentual; ///< Of the page's width.
    };

    void campos(std::initializer_list<Campo> linha);
    void secao(const QString& nome);
    // The box grows with its text; a minimum height of 0 leaves the size to the text alone.
    void quadro(const QString& texto, double alturaMinima, const EstiloTexto& estilo);
    void identificacao(const tContribuinte& emitente, const Linha& nota);
    void destinatario(const Linha& nota);
};

void TFormFisco_NfCCeRelat::processaConsulta(Banco& banco, int codigo)
{
    // An invoice may have several letters; the descending lote puts the latest first.
    const auto carta =
        banco.linha("SELECT xcorrecao, dhevento, nprot FROM fc_cce WHERE codnf = $1 ORDER BY lote DESC", {codigo});
    // The outer joins keep the invoice when its customer or city is not found, so the letter still
    // prints with those fields blank. The customer's numero needs another name because the invoice
    // has a column called the same.
    const auto nota = banco.linha(
        R"(SELECT nf.numero, nf.serie, nf.nfe_key, nf.nfe_protid, nf.emissao, nf.dtsaida, nf.natureza,
                  c.nome, c.cpfcgc, c.endereco, c.numero AS nendereco, c.complem, c.bairro, c.cep, c.fone1, c.inscestrg,
                  cit.nome AS cidade, cit.uf
           FROM fc_nf nf LEFT JOIN cliente c ON c.codigo = nf.resp LEFT JOIN cidades cit ON cit.codigo = c.municipio
           WHERE nf.codigo = $1)",
        {codigo});
    if (!carta || !nota)
        AbortaComMsg("Registro da Carta de Correção Eletrônica não encontrado.");

    // With several stores the issuer belongs to the invoice, not to the store in use. The heading
    // and the CNPJ field below both take this copy, so they cannot disagree.
    const tContribuinte emitente = MultiLojas() ? EmitenteDaNota(banco, codigo).dados : DadosEmpresa();
    identificacao(emitente, *nota);
    campos({{"NATUREZA DA OPERAÇÃO", (*nota)["natureza"].texto(), 70}, {"CNPJ DO EMITENTE", emitente.cnpj, 30}});
    campos({{"PROTOCOLO DE AUTORIZAÇÃO DA NF-e", (*nota)["nfe_protid"].texto(), 50},
            {"PROTOCOLO DA CARTA DE CORREÇÃO",
             (*carta)["nprot"].texto() + " " + FormataDataHora((*carta)["dhevento"].dataHora()), 50}});
    destinatario(*nota);
    secao("DESCRIÇÃO DAS CORREÇÕES");
    quadro((*carta)["xcorrecao"].texto(), 80, {.pontos = 11});
    espaco(3);
    quadro("Condições de uso da Carta de Correção:  \"" + condicoesDeUsoDaCCe + "\"", 0, {.pontos = 8});
    VisualizarRelatorio(conclui());
}

void TFormFisco_NfCCeRelat::campos(std::initializer_list<Campo> linha)
{
    // x carries the left edge from one field to the next. On a width of 190, fields of 70 and 30
    // percent take 133 and 57, and the second starts at 133.
    Banda banda;
    double x = 0;
    for (const Campo& campo : linha) {
        const double ocupada = largura() * campo.percentual / 100;
        banda.campo({x, 0, ocupada, alturaDoCampo}, campo.legenda, campo.valor);
        x += ocupada;
    }
    adiciona(banda);
}

void TFormFisco_NfCCeRelat::secao(const QString& nome)
{
    espaco(3);
    paragrafo(nome, {.pontos = 8, .negrito = true});
}

void TFormFisco_NfCCeRelat::quadro(const QString& texto, double alturaMinima, const EstiloTexto& estilo)
{
    Banda banda;
    // The text goes first because its end decides the height of the box. With a minimum of 80, a
    // text ending at 50 gets a box of 80, and one ending at 95 a box of 97.
    const double fim = banda.texto(2, 2, largura() - 4, texto, estilo);
    banda.caixa({0, 0, largura(), std::max(alturaMinima, fim + 2)});
    adiciona(banda);
}

void TFormFisco_NfCCeRelat::identificacao(const tContribuinte& emitente, const Linha& nota)
{
    // Both halves are laid out within this height. On the left, five lines of 4.8 from 10 end at
    // 34; on the right, the bar code ends at 25, the upper box at 27, and the key's field fills
    // the rest.
    constexpr double altura = 36;
    const double metade = largura() / 2;
    Banda banda;
    banda.caixa({0, 0, metade, altura});
    banda.rotulo({2, 2, metade - 4, 7}, emitente.razaoSocial, destaque);
    const EnderecoImpresso endereco = EnderecoDe(emitente);
    double y = 10;
    for (const QString& linha : QStringList{endereco.texto(ruaDaCarta), endereco.texto("{bairro} - CEP: {cep}"),
                                            endereco.texto("{cidade}/{uf}"), emitente.fone, emitente.email.toLower()}) {
        banda.rotulo({2, y, metade - 4, 4.8}, linha, {.alinhamento = Qt::AlignHCenter});
        y += 4.8;
    }

    const QString chave = nota["nfe_key"].texto();
    banda.caixa({metade, 0, metade, altura - alturaDoCampo});
    banda.rotulo({metade, 1, metade, 7}, titulo, {.pontos = 12, .negrito = true, .alinhamento = Qt::AlignHCenter});
    banda.rotulo({metade, 8, metade, 5},
                 "Nº " + ComZeros(9, nota["numero"].inteiro()) + "     SÉRIE " + nota["serie"].texto(), destaque);
    // Without a key there is nothing to encode; the key's field below is still drawn, empty.
    if (!chave.isEmpty())
        banda.barras({metade + 8, 15, metade - 16, 10}, CodigoBarras::code128(chave));
    banda.campo({metade, altura - alturaDoCampo, metade, alturaDoCampo}, "CHAVE DE ACESSO", emGruposDeQuatro(chave),
                {.pontos = 8, .alinhamento = Qt::AlignHCenter});
    adiciona(banda);
}

void TFormFisco_NfCCeRelat::destinatario(const Linha& nota)
{
    const auto texto = [&](const char* coluna) { return nota[coluna].texto(); };
    // The invoice may have no departure yet; the validity test further down then leaves the hour
    // blank instead of formatting an invalid time.
    const QDateTime saida = nota["dtsaida"].dataHora();
    secao("DESTINATÁRIO / REMETENTE");
    campos({{"NOME / RAZÃO SOCIAL", texto("nome"), 60},
            {"CNPJ / CPF", texto("cpfcgc"), 24},
            {"DATA DE EMISSÃO", FormataData(nota["emissao"].dataHora().date()), 16}});
    const EnderecoImpresso endereco{texto("endereco"), texto("nendereco"), texto("complem")};
    campos({{"ENDEREÇO", endereco.texto(ruaDaCarta), 48},
            {"BAIRRO", texto("bairro"), 24},
            {"CEP", texto("cep"), 12},
            {"DATA DE SAÍDA", FormataData(saida.date()), 16}});
    campos({{"MUNICÍPIO", texto("cidade"), 36},
            {"UF", texto("uf"), 6},
            {"FONE", texto("fone1"), 18},
            {"INSCRIÇÃO ESTADUAL", texto("inscestrg"), 24},
            {"HORA DE SAÍDA", saida.isValid() ? FormataHora(saida.time()) : "", 16}});
}

} // namespace

void ImprimeUltimaCCe(Banco& banco, int nota)
{
    TFormFisco_NfCCeRelat().processaConsulta(banco, nota);
}
