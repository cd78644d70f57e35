/*
 * Fills a label printer's template with records and sends the result to the device.
 * `EnviaModeloPreenchido` reads the template file, `PreencheModelo` walks its lines over the
 * records, and `etiq_InterpretaLinha` replaces the keywords and calls in one line. The whole text
 * is built in memory before the port is used, so a value that can't be converted stops the print
 * with nothing sent. Field text put in by COPY is first cleaned of characters that the template's
 * line gives a meaning to.
 */
#include "labels/LinguagemDeImpressora.h"

#include "core/Extenso.h"
#include "core/Operador.h"
#include "devices/Porta.h"
#include "labels/Expressao.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "stock/PrecoDeVenda.h"

#include <QFileInfo>

namespace {

/// Replaces each occurrence of the keyword. What is put in is not searched again.
void trocaPalavra(QString& linha, const QString& palavra, const auto& valor)
{
    // `valor` is called only when the word is present, so a line without the price keyword never
    // reads the price columns.
    if (linha.contains(palavra, Qt::CaseInsensitive))
        linha.replace(palavra, valor(), Qt::CaseInsensitive);
}

/// The same for each call, up to its first ")"; one without it stays as it is.
void trocaChamadas(QString& linha, const QString& abertura, const auto& valor)
{
    for (qsizetype inicio = 0; (inicio = linha.indexOf(abertura, inicio, Qt::CaseInsensitive)) >= 0;) {
        const qsizetype argumentos = inicio + abertura.size();
        const qsizetype fim = linha.indexOf(u')', argumentos);
        if (fim < 0)
            return;
        const QString texto = valor(linha.mid(argumentos, fim - argumentos));
        linha.replace(inicio, fim + 1 - inicio, texto);
        // Jumps over the text just put in, so this pass does not take a value containing the same
        // call for another call.
        inicio += texto.size();
    }
}

QString semBrancos(QString nome)
{
    return nome.remove(u' ');
}

QString precoAtual(const Linha& produto)
{
    // A query that brings `vendapromo` has already chosen the price. Otherwise the promotion price
    // is used only while its dates are in force.
    if (produto.tem("vendapromo"))
        return CurrToStr(produto["vendapromo"].valor());
    // A query of the layout's own may have only the product's columns.
    const Currency promocao = produto["promocv"].valor();
    const bool emCurso = PromocaoEmCurso(promocao, produto["promocdt1"].dataHora(), produto["promocdt2"].dataHora());
    return CurrToStr(emCurso ? promocao : produto["venda"].valor());
}

void trocaDataEHora(QString& linha)
{
    static const std::pair<QString, QString> variaveis[] = {{"(NOW)", "dd/MM/yyyy HH:mm:ss"},
                                                            {"(DAYOF)", "dd"},
                                                            {"(MONTHOF)", "MM"},
                                                            {"(HOUROF)", "HH"},
                                                            {"(MINUTEOF)", "mm"},
                                                            {"(SECONDOF)", "ss"},
                                                            {"(YEAROF)", "yy"},
                                                            {"(MILLISECONDOF)", "zzz"}};
    // The clock is read once for the line, so its hour, minute and second belong to the same
    // instant.
    const QDateTime agora = Agora();
    for (const auto& variavel : variaveis)
        trocaPalavra(linha, variavel.first, [&] { return agora.toString(variavel.second); });
}

/// The field's text, which must not end the line's own or begin a command. `modelo` is the template's line.
QString inofensivo(QString texto, const QString& modelo)
{
    // `^` and `~` are taken out only when the template's line itself uses `^`; in other lines they
    // print as they are.
    const bool comCircunflexo = modelo.contains(u'^');
    std::ranges::replace_if(
        texto,
        [=](QChar letra) {
            return letra.category() == QChar::Other_Control || (comCircunflexo && (letra == u'^' || letra == u'~'));
        },
        u' ');
    // A double quote becomes two single ones if the line has quotes, so 5" turns into 5''. The
    // text can therefore grow, which is why `trecho` cuts it only after this step.
    return modelo.contains(u'"') ? texto.replace(u'"', "''") : texto;
}

// Arguments are the field, the first character counted from 1, and the length. COPY(nome,3,5)
// starts at the third character, index 2. A start below 1 counts as 1.
QString trecho(const QString& argumentos, const Linha& registro, const QString& modelo)
{
    const QString texto = inofensivo(TextoDoCampo(registro, semBrancos(argumentos.section(u',', 0, 0))), modelo);
    const int inicio = std::max(1, StrToInt2(soNumero(argumentos.section(u',', 1, 1))));
    const int quantos = StrToInt2(soNumero(argumentos.section(u',', 2)));
    return rStr(quantos, texto.mid(inicio - 1));
}

// Arguments are a mask and either a field of the record or a literal number. The mask gives the
// decimals and the width: "###0.00" means 2 decimals, right-aligned in 7 characters. Decimals stop
// at 4, and a number wider than the mask is not cut.
QString numeroFormatado(const QString& argumentos, const Linha& registro)
{
    static const QRegularExpression estranhos("[^#.0-9]");
    const QString mascara = argumentos.section(u',', 0, 0).remove(estranhos);
    const QString origem = semBrancos(argumentos.section(u',', 1));
    // A column of that name takes precedence; only without one is the text read as a number.
    const auto valor = registro.tem(origem) ? ValorDoCampo(registro, origem) : TentaStrToCurr(origem);
    if (!valor)
        AbortaComMsg("Falha na conversão de tipos decimais na geração de etiqueta escrita.");
    const int decimais = std::min(4, int(soNumero(mascara.section(u'.', 1)).size()));
    return CurrToStr2(*valor, decimais).rightJustified(mascara.size());
}

QString porExtenso(const QString& campo, const Linha& registro)
{
    return ValorPorExtenso(ValorDoCampo(registro, campo.trimmed()));
}

} // namespace

QString etiq_InterpretaLinha(const QString& linha, const Linha& registro)
{
    QString texto = linha;
    // Keywords are replaced before the calls bring in field text, so a product whose name contains
    // "(NOW)" keeps it as written. COPY receives the original `linha`, so its cleaning depends on
    // the template's own characters, not on values already put in.
    trocaPalavra(texto, "(ESTOQUE.PRECOATU.VND)", [&] { return precoAtual(registro); });
    trocaDataEHora(texto);
    trocaChamadas(texto, "COPY(", [&](const QString& a) { return trecho(a, registro, linha); });
    trocaChamadas(texto, "FORMATNUMERIC(", [&](const QString& a) { return numeroFormatado(a, registro); });
    trocaChamadas(texto, "EXTENSO(", [&](const QString& a) { return porExtenso(a, registro); });
    return texto;
}

QStringList PreencheModelo(const QStringList& modelo, const Resultado& registros)
{
    QStringList linhas;
    for (int atual = 0; atual < registros.tamanho(); ++atual) {
        for (const QString& linha : modelo) {
            // Advances the record shared with the outer loop and writes no line. With 3 records
            // and one such line, the first round uses records 1 and 2, and the second uses 3 for
            // both places, because the index stops at the last record.
            if (linha.trimmed().toUpper() == "->NEXT;")
                atual = std::min(atual + 1, registros.tamanho() - 1);
            else
                linhas << etiq_InterpretaLinha(linha, registros[atual]);
        }
    }
    return linhas;
}

void EnviaModeloPreenchido(const Layout& layout, const Resultado& registros)
{
    // The first component names the template file. With no component the path is empty and
    // resolves to the folder itself, which the next test refuses.
    const QString arquivo = ArquivoDoLayout(layout.componentes.value(0).comando);
    if (!QFileInfo(arquivo).isFile())
        AbortaComMsg("Arquivo de configuração não encontrado.\n" + arquivo);
    QByteArray bytes;
    // The lines go out in Windows-1252, each ended by CR and LF.
    for (const QString& linha : PreencheModelo(LeLinhas(arquivo), registros))
        bytes += Para1252(linha) + "\r\n";
    // Handed to the port to ask the operator whether to go on when the printer stops taking data;
    // the warning below follows when the job is not completed.
    const auto insiste = [&] {
        return PerguntaSimNao("A impressora de etiquetas (" + layout.impressora
                              + ") parou de receber dados.\nConfira o papel, a tampa e se ela está ligada.\n\n"
                                "Deseja continuar a impressão de onde parou?");
    };
    if (!Porta::enviaTrabalho(layout.impressora, bytes, insiste)) {
        AbortaComMsg(
            "A impressão foi interrompida.\nA impressora guarda o início de uma etiqueta: desligue-a e ligue-a "
            "novamente antes de imprimir.");
    }
}
