/*
 * Composes a receipt in memory, saves it to a file and prints it from there. `AbreComprovante`
 * starts the list of lines, `EscreveLinhaComprovante` adds to it, and `FechaComprovante` writes it
 * out and ends the composition. `ImprimeComprovante` works from the file alone, so it must come
 * after the closing. The list and the reprint notice are shared by the whole module, which is why
 * only one receipt can be under way.
 */
#include "devices/Comprovante.h"

#include "core/FalhaDeConexao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

// Holds a value only while a receipt is open. An empty list is an open receipt without lines,
// which is not the same as none.
std::optional<QList<QByteArray>> emComposicao;
QString avisoDeReimpressao; ///< Empty while nothing is reprinted.

QString arquivoDoComprovante()
{
    return PastaTemp() + "print.txt";
}

QString semBrancosNoFim(QString texto)
{
    while (!texto.isEmpty() && texto.back().isSpace())
        texto.chop(1);
    return texto;
}

/// The printers disagree on everything outside ASCII.
QString semAcentos(const QString& texto)
{
    QString simples;
    for (const QChar letra : texto)
        simples += letra.unicode() < 0x80 ? QString(letra) : rStr(1, RetiraAcentos(letra));
    return simples;
}

// What goes before the text of a composed line. A system printer gets nothing, since its lines are
// drawn as text on a page and not sent as commands.
QByteArray inicioDaLinha()
{
    const ImpressoraComprovante& impressora = ImpressoraAtual();
    if (impressora.modo == ModoImpressao::Sistema)
        return {};
    return impressora.modo == ModoImpressao::Mp2032 ? QByteArray::fromHex("1B 0F") : impressora.prefixo;
}

/// On one line when both fit.
void centralizaPar(const QString& primeiro, const QString& segundo)
{
    // The separator counts towards the 47 columns: 20 and 24 characters fit on one line, 20 and 25
    // take two.
    const QString juntos = primeiro + " - " + segundo;
    if (juntos.size() <= colunasComprovante) {
        EscreveLinhaCentralizada(juntos);
    } else {
        EscreveLinhaCentralizada(primeiro);
        EscreveLinhaCentralizada(segundo);
    }
}

void escreveCabecalhoDaLoja(const tPrn_Config& dados)
{
    const tContribuinte empresa = DadosEmpresa();
    EscreveLinhaCentralizada(empresa.fantasia);
    EscreveLinhaCentralizada(empresa.razaoSocial);
    EscreveLinhaCentralizada(dados.endereco);
    centralizaPar(dados.bairro, dados.cidade + " - " + dados.estado);
    centralizaPar("CNPJ: " + empresa.cnpj, "IE: " + empresa.inscEst);
    EscreveLinhaCentralizada("TEL.: " + dados.fone);
    EscreveLinhaComprovante();
}

// The first copy needs no question. Each further one is asked about on its own, even after a "no":
// of three copies, refusing the second and accepting the third prints two.
int viasConfirmadas(int vias)
{
    int confirmadas = 1;
    for (int via = 2; via <= vias; ++via)
        confirmadas += PerguntaSimNao(QString("Deseja emitir %1ª via?").arg(via));
    return confirmadas;
}

// Builds the whole job from the saved file. Copies are separated by five lines to cut at, and the
// feed comes once, after the last: two copies of 30 lines with a feed of 3 make 68 lines.
QList<QByteArray> linhasAImprimir(int vias, Avanco avanco)
{
    QList<QByteArray> via = LeArquivo(arquivoDoComprovante()).split('\n');
    QList<QByteArray> linhas = via;
    for (int i = 1; i < vias; ++i)
        linhas << " "
               << " "
               << " 8<----------------------------------------"
               << "    corte aqui."
               << " " << via;
    if (avanco == Avanco::Sim)
        linhas << QList<QByteArray>(ImpressoraAtual().dados.avanco, " ");
    return linhas;
}

} // namespace

QString OperadorDoComprovante()
{
    return QString::number(CodUsuarioLogado()) + '.' + NomeUsuarioLogado().trimmed();
}

QStringList LinhasDeComprovante(const QString& texto)
{
    QStringList linhas;
    // Blanks and line breaks at the end of the whole text are dropped first, so "A\n\n" takes one
    // line while "A\n\nB" takes three.
    for (QString paragrafo : semBrancosNoFim(texto).split('\n')) {
        // Runs before the trim below, so that control characters at the end of a line disappear
        // with the blanks.
        std::ranges::replace_if(
            paragrafo, [](QChar letra) { return letra.category() == QChar::Other_Control; }, u' ');
        paragrafo = semBrancosNoFim(paragrafo);
        // The body runs at least once, so an empty paragraph still gives its blank line. A
        // paragraph of 100 characters gives lines of 47, 47 and 6.
        do {
            linhas << paragrafo.left(colunasComprovante);
            paragrafo.remove(0, colunasComprovante);
        } while (!paragrafo.isEmpty());
    }
    return linhas;
}

void AbreComprovante(const QString& titulo, Cabecalho cabecalho)
{
    // Comes before anything that can fail. If the opening stops before `emplace`, no receipt is
    // open and later writes are refused instead of joining the old one.
    emComposicao.reset();
    try {
        const ImpressoraComprovante& impressora = ImpressoraAtual();
        // With the old file gone, a receipt that is never closed cannot lead to the previous one
        // being printed again.
        deleteFile2(arquivoDoComprovante());
        emComposicao.emplace();
        if (impressora.modo == ModoImpressao::Mp2032)
            *emComposicao << QByteArray::fromHex("1B 74 08 0D");
        ImprimeLinhaSeparadora('=');
        if (cabecalho == Cabecalho::DaLoja && impressora.dados.cabecalho)
            escreveCabecalhoDaLoja(impressora.dados);
        EscreveLinhaCentralizada(titulo);
        ImprimeLinhaSeparadora('-');
        EscreveLinhaCentralizada(FormataDataHora(Agora()));
        if (!avisoDeReimpressao.isEmpty())
            EscreveLinhaCentralizada(avisoDeReimpressao);
    } catch (const Erro& erro) {
        MsgAtencao("Falha ao efetivar a abertura do comprovante.\n" + AvisoDaFalha(erro));
    }
}

// Sets the notice that `AbreComprovante` prints, so the object must exist before the receipt is
// opened. Scopes do not nest: the end of an inner one clears the notice for the outer one too.
ComoReimpressao::ComoReimpressao(const QDateTime& original, JaImpresso antes)
{
    const QString data = FormataDataHora(original);
    avisoDeReimpressao =
        antes == JaImpresso::Sim ? "Reimpressão. Original de " + data : "Venda de " + data + " - pode ser 2ª via";
}

ComoReimpressao::~ComoReimpressao()
{
    avisoDeReimpressao.clear();
}

bool EscreveLinhaComprovante(const QString& texto)
{
    if (!emComposicao)
        return false;
    for (const QString& linha : LinhasDeComprovante(texto)) {
        // A line with just a dot is printed as a blank one. Blank lines go out as one space, not
        // as nothing.
        const bool emBranco = linha.trimmed().isEmpty() || linha == ".";
        *emComposicao << inicioDaLinha() + Para1252(emBranco ? " " : semAcentos(linha));
    }
    return true;
}

void EscreveLinhaCentralizada(const QString& texto)
{
    const QString limpo = texto.trimmed();
    // "SANGRIA" has 7 characters, so it gets (47 - 7) / 2 = 20 blanks. A text wider than the paper
    // would give a negative count; it gets none and is wrapped.
    EscreveLinhaComprovante(QString(std::max<qsizetype>(0, (colunasComprovante - limpo.size()) / 2), ' ') + limpo);
}

void ImprimeLinhaSeparadora(QChar caractere)
{
    if (!caractere.isSpace())
        EscreveLinhaComprovante(QString(colunasComprovante, caractere));
}

void FechaComprovante(const QString& operador)
{
    // Leaves a blank line before the footer and at the same time finds out whether a receipt is
    // open.
    if (!EscreveLinhaComprovante())
        return;
    const tPrn_Config& dados = ImpressoraAtual().dados;
    for (const QString& mensagem : {dados.mensagem1, dados.mensagem2}) {
        if (dados.cabecalho && !mensagem.isEmpty())
            EscreveLinhaCentralizada(mensagem);
    }
    ImprimeLinhaSeparadora('-');
    EscreveLinhaComprovante("Operador: " + operador);
    ImprimeLinhaSeparadora('=');
    try {
        // The list is taken out before the file is written, so the receipt is closed even when the
        // writing fails.
        GravaArquivo(arquivoDoComprovante(), std::exchange(emComposicao, std::nullopt)->join('\n'));
    } catch (const Erro& erro) {
        MsgAtencao("Falha na finalização no Rodapé do comprovante.\n" + AvisoDaFalha(erro));
    }
}

QString RespondendoNao(const QString& consequencia)
{
    return consequencia.isEmpty() ? QString() : "\n\nRespondendo \"Não\", " + consequencia;
}

bool ImprimeComprovante(int vias, Avanco avanco, const QString& seDesistir)
{
    // The file is missing when the receipt was not closed or could not be saved.
    if (!QFileInfo::exists(arquivoDoComprovante())) {
        MsgAtencao("Não é possível emitir o comprovante.\nFalha na geração da string de impressão.");
        return false;
    }
    // Asked once, outside the loop, so that a new attempt does not repeat the questions.
    const int confirmadas = viasConfirmadas(vias);
    // Each attempt reads the file again and sends all the copies from the first, even if part of
    // them had already come out.
    while (!Protege([&] { EnviaLinhasImpressora(linhasAImprimir(confirmadas, avanco)); })) {
        if (!PerguntaSimNao("Falha ao emitir comprovante.\nDeseja tentar novamente?" + RespondendoNao(seDesistir)))
            return false;
    }
    return true;
}

bool ConcluiComprovante(const QString& operador, const QString& seDesistir)
{
    FechaComprovante(operador);
    const bool impresso = ImprimeComprovante(1, Avanco::Sim, seDesistir);
    // The paper is cut only after a print that succeeded; the feed asked for above comes before
    // the cut.
    if (impresso)
        CortaPapel();
    return impresso;
}
