/*
 * Finds a record of a dBase table from what the user typed and copies its values to the controls
 * on screen. PesquisaRegistroDbf() tries the key column first, then the name, and leaves the
 * choice among several records to EscolheRegistroDbf(), which opens the list. Both return the
 * record, or nothing if none was chosen.
 */
#include "offline/forms/ConsultaDbf.h"

#include "core/Busca.h"
#include "offline/forms/FormConDbf.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

int colunaExigida(const ArquivoDbf& tabela, const CampoNaTela& campo)
{
    const int coluna = tabela.coluna(campo.coluna);
    if (coluna < 0)
        AbortaComMsg("Falha interna - matriz inválida.");
    return coluna;
}

void preenche(QWidget* controle, const ValorDbf& valor)
{
    const QString texto = TextoExibido(ValorParaExibir(valor));
    const auto* quantia = std::get_if<Currency>(&valor);
    // A numeric control takes a Currency directly; other values reach it through their displayed
    // text.
    if (auto* numero = dynamic_cast<TEditNum*>(controle))
        numero->SetValor(quantia ? *quantia : StrToCurr2(texto));
    else if (auto* edit = qobject_cast<QLineEdit*>(controle))
        edit->setText(texto);
    else if (auto* rotulo = qobject_cast<QLabel*>(controle))
        rotulo->setText(texto);
    else
        MsgAtencao(QString("Classe inválida no Browser: ") + controle->metaObject()->className());
}

void preenche(const CamposNaTela& campos, ArquivoDbf& tabela, int registro)
{
    for (const CampoNaTela& campo : campos) {
        if (campo.controle)
            preenche(campo.controle, tabela.valor(registro, colunaExigida(tabela, campo)));
    }
}

/// The rows whose name has each word that was typed, first those whose whole name it is.
std::vector<int> registrosComNome(ArquivoDbf& tabela, const QString& digitado)
{
    const int nome = tabela.coluna("NOME");
    const QString inteiro = RetiraAcentos(digitado).simplified();
    const PalavrasProcuradas palavras(digitado);
    std::vector<int> achados;
    qsizetype exatos = 0;
    for (const int registro : nome < 0 ? std::vector<int>() : tabela.registros()) {
        const QString gravado = std::get<QString>(tabela.valor(registro, nome));
        if (!palavras.estaoEm(gravado))
            continue;
        const bool exato = RetiraAcentos(gravado).compare(inteiro, Qt::CaseInsensitive) == 0;
        // Exact names go after the exact ones already found, so each group keeps the table's
        // order. Typing "ana" with ANA MARIA, ANA and ANA in records 4, 7 and 9 gives 7, 9, 4.
        achados.insert(exato ? achados.begin() + exatos++ : achados.end(), registro);
    }
    return achados;
}

} // namespace

std::optional<int> EscolheRegistroDbf(ArquivoDbf& tabela, const std::vector<int>& registros, const CamposNaTela& campos)
{
    const auto registro = TFormConDbf(tabela, registros).escolhe();
    if (registro)
        preenche(campos, tabela, *registro);
    // Runs even when the user cancels, so the focus returns to the first control that can take it.
    const auto focavel = std::ranges::find_if(campos, [](const CampoNaTela& campo) {
        return campo.controle && campo.controle->focusPolicy() != Qt::NoFocus && campo.controle->isEnabled()
            && campo.controle->isVisible();
    });
    if (focavel != campos.end())
        Foca(focavel->controle);
    return registro;
}

// The first entry of campos names the key column, so campos cannot be empty.
std::optional<int> PesquisaRegistroDbf(ArquivoDbf& tabela, const QString& valor, const CamposNaTela& campos)
{
    if (const auto registro = tabela.LocalizaRegistroDbf(colunaExigida(tabela, campos.at(0)), valor)) {
        preenche(campos, tabela, *registro);
        return registro;
    }
    const bool comNome = std::ranges::any_of(valor, [](QChar letra) { return letra.isLetter(); });
    if (const auto achados = comNome ? registrosComNome(tabela, valor) : std::vector<int>(); !achados.empty())
        return EscolheRegistroDbf(tabela, achados, campos);
    if (!valor.trimmed().isEmpty())
        MsgAtencao("Registro não encontrado.");
    // A name that is not found ends here after the warning. A number that is not found goes on to
    // the whole table, as does a blank value, which gets no warning.
    if (comNome)
        return std::nullopt;
    return EscolheRegistroDbf(tabela, tabela.registros(), campos);
}
