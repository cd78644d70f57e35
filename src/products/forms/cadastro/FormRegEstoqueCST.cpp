/*
 * Builds a window with two tabs that spells out the tax codes, CST on one and CSOSN on the other.
 * The rows come from the two fixed lists below and from fisco_CodigosTributarios(), and all of
 * them take the form of a Verbete. They then go through tabela(), which makes a button of a row
 * that has a note and a plain label of one that has none. The form is filled once, in its
 * constructor, and keeps no data of its own afterwards.
 */
#include "products/forms/cadastro/FormRegEstoqueCST.h"

#include "core/fiscal/CodTributario.h"

namespace {

using Verbete = TFormRegEstoqueCST::Verbete;

// Each text must begin with its code and a space, because tabela() cuts the widget's name at the
// first space. Entry 4 is the one with a note: its line ends in dots and the note holds the full
// wording.
const Verbete origens[] = {
    {"0 - Nacional, exceto as indicadas nos códigos 3 a 5."},
    {"1 - Estrangeira – Importação direta, exceto a indicada no código 6."},
    {"2 - Estrangeira – Adquirida no mercado interno, exceto a indicada no código 7."},
    {"3 - Nacional, mercadoria ou bem com Conteúdo de Importação superior a 40% (quarenta por cento)."},
    {"4 - Nacional, cuja produção tenha sido feita em conformidade com os Processos Produtivos Básicos...",
     "4 – Nacional, cuja produção tenha sido feita em conformidade com os Processos Produtivos Básicos, de que tratam o Decreto-Lei nº 288/67, e as Leis nºs 8.248/91, 8.387/91, 10.176/01 e 11.484/ 07."},
    {"5 - Nacional, mercadoria ou bem com Conteúdo de Importação inferior ou igual a 40% (quarenta por cento)."},
    {"6 - Estrangeira – Importação direta, sem similar nacional, constante em lista de Resolução CAMEX."},
    {"7 - Estrangeira – Adquirida no mercado interno, sem similar nacional, constante em lista de Resolução CAMEX."},
};

const Verbete regimes[] = {
    {"1 - Simples Nacional"},
    {"2 - Simples Nacional - excesso de sublimite da receita bruta"},
    {"3 - Regime Normal"},
};

constexpr const char* notasDosRegimes =
    "NOTAS EXPLICATIVAS: \n--"
    "\n\n    O código 1 será preenchido pelo contribuinte quando for optante pelo Simples Nacional. "
    "\n\n    O código 2 será preenchido pelo contribuinte optante pelo Simples Nacional mas que tiver ultrapassado o sublimite de receita bruta fixado pelo estado/DF e estiver impedido de recolher o ICMS/ISS por esse regime, conforme arts. 19 e 20 da LC 123/06."
    "\n\n    O código 3 será preenchido pelo contribuinte que não estiver na situação 1 ou 2.";

// Joins code and description as "code - description", the shape of the fixed lists, so that
// tabela() can treat both alike. The note is passed on as a bare pointer, so its text must live at
// least as long as the buttons that show it.
std::vector<Verbete> codigos(bool simples)
{
    std::vector<Verbete> verbetes;
    for (const CodTributario& um : fisco_CodigosTributarios(simples))
        verbetes.push_back({um.codigo + " - " + um.descricao, um.nota});
    return verbetes;
}

} // namespace

TFormRegEstoqueCST::TFormRegEstoqueCST()
    : TFormPadrao("Código de Regimes Tributários")
{
    auto* abas = cria<QTabWidget>("abas");
    AdicionaAba(abas, "CST",
                {new TRotulo("CST - Código de Situação Tributária ( Regime Normal )"),
                 tabela("Tabela A - Origem da Mercadoria", "lblOrigem", origens),
                 tabela("Tabela B - Tributação pelo ICMS", "lblCst", codigos(false))});
    auto* lblSimples = new TRotulo("Para empresas constituídas no SIMPLES.");
    DefinePapel(lblSimples, "dica");
    AdicionaAba(
        abas, "CSOSN",
        {EmLinha({EmColuna({new TRotulo("CSOSN - Código de Situação da Operação no Simples Nacional"), lblSimples}),
                  ItemDeTela::folga(),
                  criaBotao(
                      "btnNotas", "Notas Explicativas", [] { Alo(notasDosRegimes); }, Qt::Key_F2)}),
         tabela("Tabela A - Código de Regime Tributário", "lblCrt", regimes),
         tabela("Tabela B - Código de Situação da Operação no Simples Nacional - CSOSN", "lblCsosn", codigos(true))});
    monta({abas});
    Status("Ctrl+PgDn passa à outra página. Enter ou um clique em uma linha azul mostra a sua nota.");
    botaoFechar();
}

// The span is read during the call and not kept, which is why the constructor may pass the
// temporary vector that codigos() returns.
QWidget* TFormRegEstoqueCST::tabela(const QString& titulo, const QString& prefixo, std::span<const Verbete> verbetes)
{
    QGroupBox* quadro = Quadro(titulo, {});
    quadro->layout()->setSpacing(1);
    for (const Verbete& verbete : verbetes) {
        // The part before the first space completes the name: "lblOrigem" and "3 - Nacional, ..."
        // give "lblOrigem3". Two rows with the same code under one prefix would share a name.
        const QString nome = prefixo + verbete.texto.section(u' ', 0, 0);
        // The lambda copies the pointer and not the Verbete, which may be gone by the time of the
        // click. The cast gives both branches of the conditional one common type.
        QWidget* linha = verbete.nota ? criaBotao(nome, verbete.texto, [nota = verbete.nota] { Alo(nota); })
                                      : static_cast<QWidget*>(cria<TRotulo>(nome, verbete.texto));
        DefinePapel(linha, "verbete");
        quadro->layout()->addWidget(linha);
    }
    return quadro;
}
