/*
 * Closes the till by setting the amounts worked out beside those counted. The totals are
 * calculated once, when the screen is built, and the entries start from them. leContagem copies
 * the entries into m_fechamento, from which the difference, the question and the closing itself
 * are taken, so it has to run before them. Cash left as it was filled in is treated as not
 * counted, which changes both the question and what is recorded.
 */
#include "pos/forms/caixa/FormFechamento.h"

#include "core/Campos.h"
#include "core/Operador.h"
#include "core/forms/Estilo.h"
#include "core/forms/Leitura.h"
#include "platform/Formatos.h"
#include "pos/caixa/MovimentosDeCaixa.h"
#include "pos/cliente/ClienteDoCaixa.h"
#include "pos/exportacao/MovimentoCentral.h"

#include <QGridLayout>

namespace {

constexpr int espacoEntreLinhas = 8;

/// A register left open overnight is closed for both days.
QString periodoDe(Caixa& caixa)
{
    const QString periodo = QString("Caixa %1, controle %2").arg(caixa.config.NCAIXA).arg(caixa.controle());
    const QDateTime abertura = AberturaDoCaixa(caixa);
    // Without a valid opening time, the heading keeps just the register and its control number.
    return abertura.isValid() ? periodo + ", aberto em " + FormataData(abertura.date()) + abertura.toString(" HH:mm")
                              : periodo;
}

/// Their cheques and cash may have been given back, and the closing still expects them.
QString avisoDasCanceladasNoEscritorio(Caixa& caixa)
{
    QStringList vendas;
    ComOuSemServidor(caixa, [&] {
        // The sales are gathered inside the callback; if it adds none, the notice comes out empty
        // and the question stays as it was.
        for (const auto& [numero, valor] : CanceladasNoEscritorio(caixa))
            vendas << QString("a venda nº %1, de R$ %2").arg(numero).arg(CurrToStr2(valor));
    });
    return vendas.isEmpty() ? QString()
                            : "O escritório cancelou " + vendas.join(", e ") + ", que ainda "
            + (vendas.size() > 1 ? "estão" : "está") + " no apurado.\n";
}

} // namespace

TFormFechamento::TFormFechamento(Caixa& caixa)
    : TFormPadraoECF("Fechamento de Caixa", periodoDe(caixa))
    , m_caixa(caixa)
    , m_fechamento{.totais = CalculaTotaisFechamento(caixa)}
{
    btnF7->SetRotulo("Fechar o Caixa");
    DefinePapel(lblDiferenca, "total");
    // Built before the summary, although shown to its right: quadroDoResumo takes its row height
    // from the first entry, which is created here.
    QLayout* contagem = quadroDaContagem();
    monta({EmLinha({Quadro("Movimento", {quadroDoResumo()}), Quadro("Conferência", {contagem})})});
    // Fills in the difference from the starting values, before anything is typed.
    leContagem();
    // Qt emits textEdited for what the user types and not for text set by the program, so the
    // amount filled in beforehand does not pass for a count. The first entry is the one treated as
    // cash.
    aoSinal(m_contados.first(), &QLineEdit::textEdited, [this] { m_dinheiroContado = true; });
    DefineMarcaDeDigitado(m_contados.first(), m_dinheiroContado);
}

QLayout* TFormFechamento::quadroDoResumo()
{
    auto* grade = new QGridLayout;
    grade->setColumnMinimumWidth(1, 120);
    // Its rows stand beside those of the count, which have a heading and entries.
    grade->setVerticalSpacing(espacoEntreLinhas);
    // A blank label takes up the row that holds the headings on the other side.
    grade->addWidget(new TRotulo(" "), 0, 0);
    int linha = 1;
    for (const auto& [rotulo, valor] : ResumoDoFechamento(m_fechamento.totais)) {
        grade->setRowMinimumHeight(linha, m_contados.first()->sizeHint().height());
        grade->addWidget(new TRotulo(rotulo), linha, 0);
        grade->addWidget(new TRotulo(valor), linha++, 1, Qt::AlignRight);
    }
    grade->setRowStretch(linha, 1);
    return grade;
}

QLayout* TFormFechamento::quadroDaContagem()
{
    auto* grade = new QGridLayout;
    grade->setColumnMinimumWidth(1, 120);
    grade->setHorizontalSpacing(16);
    grade->setVerticalSpacing(espacoEntreLinhas);
    grade->addWidget(new TRotulo("Apurado"), 0, 1, Qt::AlignRight);
    grade->addWidget(new TRotulo("Contado"), 0, 2, Qt::AlignRight);
    int linha = 1;
    for (const QString& especie : Especie::dePagamento) {
        const Currency apurado = *m_fechamento.totais.especies.de(especie);
        auto* contado = cria<TEditNum>("edt" + especie, {.maximo = 9'999'999.99_rs});
        // A negative total still shows as it is in the column beside, but the entry starts at
        // zero, since nobody can count less than nothing.
        contado->SetValor(std::max<Currency>(apurado, 0));
        aoSair(contado, [this] { leContagem(); });
        // The entries are kept in the order of Especie::dePagamento, and leContagem relies on it
        // to match them by position.
        m_contados << contado;
        grade->addWidget(new TRotulo(NomeNoPagamento(especie)), linha, 0);
        grade->addWidget(cria<TRotulo>("lbl" + especie, CurrToStr2(apurado)), linha, 1, Qt::AlignRight);
        grade->addWidget(contado, linha++, 2);
    }
    grade->addWidget(new TRotulo("Diferença"), linha, 0);
    grade->addWidget(lblDiferenca, linha, 1, 1, 2);
    return grade;
}

void TFormFechamento::leContagem()
{
    for (qsizetype i = 0; i < m_contados.size(); ++i)
        *m_fechamento.contado.busca(Especie::dePagamento[i]) = m_contados[i]->Valor();
    lblDiferenca->setText(CurrToStr2(m_fechamento.diferenca()));
}

QString TFormFechamento::pergunta() const
{
    QString pergunta;
    // Tells the cashier which cash amount will be recorded in place of a count.
    if (dinheiroComoApurado()) {
        pergunta += "O dinheiro não foi contado: serão registrados R$ " + CurrToStr2(m_fechamento.contado.DN)
            + ", como apurado.\n\n";
    }
    // A difference of -10 is worded as 10 less than expected, and 10 as 10 more. Just a shortage
    // looks up the sales cancelled at the office, since money given back for them would explain
    // one.
    if (const Currency diferenca = m_fechamento.diferenca(); diferenca != 0) {
        pergunta += QString("Foram contados R$ %1 a %2 que o apurado.\n")
                        .arg(CurrToStr2(diferenca.abs()), diferenca > 0 ? "mais" : "menos")
            + (diferenca < 0 ? avisoDasCanceladasNoEscritorio(m_caixa) : QString()) + '\n';
    }
    return pergunta + "Confirma o fechamento do caixa?";
}

void TFormFechamento::btnF7Click()
{
    // Read again because F7 may be pressed while an entry is still being typed in, before leaving
    // it has updated the count.
    leContagem();
    const bool naoContado = dinheiroComoApurado();
    // Out of habit, F7 and Enter would close it with cash that nobody counted.
    if (!(naoContado ? PerguntaDefNao(pergunta()) : PerguntaSimNao(pergunta())))
        return;
    // The last argument tells whether the cash was really counted. It comes from the value taken
    // before the question, so what is recorded agrees with what the cashier was asked.
    FechaCaixa(m_caixa, m_fechamento.contado, !naoContado);
    conclui();
}
