/*
 * Fills the statement's grids with instalments, dependants and sales, and turns a grid into a
 * listing for paper. The display functions describe their candidate columns and hand them to
 * exibe(), which drops the ones that do not apply and then sets the rows; some also install a rule
 * for the row colour. ListagemDaPagina() recognises columns by their titles, so a heading changed
 * in a display function may need the same change there.
 */
#include "finance/forms/extrato/GradesDoExtrato.h"

#include "core/Sessao.h"
#include "core/forms/Estilo.h"
#include "core/forms/GradeConsulta.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

using Parcela = ParcelaDoExtrato;

// A column with a condition. The flag defaults to true, so a column that is always shown is
// written without one, while {{"Valor", &Parcela::valor, 8}, cliente} appears only for
// receivables.
template <class T>
struct ColunaOpcional {
    typename tGrade<T>::Coluna coluna;
    bool visivel = true;
};

// Candidates appear in the order given, and hidden ones leave no gap. The columns are defined
// afresh on each call, so one grid can show different columns as its data changes.
template <class T>
void exibe(tGrade<T>& grade, const QList<T>& linhas, const std::vector<ColunaOpcional<T>>& candidatas)
{
    std::vector<typename tGrade<T>::Coluna> colunas;
    for (const auto& [coluna, visivel] : candidatas) {
        if (visivel)
            colunas.push_back(coluna);
    }
    grade.DefineColunas(std::move(colunas));
    grade.DefineLinhas(linhas);
}

/// A link that shows as blank when there is none.
std::function<ValorExibido(const Parcela&)> semZero(int Parcela::*campo)
{
    // The pointer to member is captured by value because the returned function outlives this call.
    // A field holding 0 gives an empty cell, while 57 shows as 57.
    return [campo](const Parcela& parcela) { return parcela.*campo == 0 ? ValorExibido() : parcela.*campo; };
}

} // namespace

void ExibeAbertas(GradeDeParcelas& grade, TipoFinanc tipo, const QList<Parcela>& parcelas)
{
    const bool cliente = tipo == TipoFinanc::Receber;
    // The cheque columns need both a receivable and at least one cheque in the list; an empty list
    // therefore hides them.
    const bool cheques = cliente && std::ranges::any_of(parcelas, &Parcela::deCheque);
    const bool referencias = std::ranges::any_of(parcelas, [](const Parcela& p) { return !p.refcia.isEmpty(); });
    // Leaves the cell blank for anything that is not a cheque, so that "not returned" is stated
    // only where it has a meaning.
    const auto devolvido = [](const Parcela& p) { return p.deCheque() ? ValorExibido(p.devolvido) : ValorExibido(); };
    // Besides the kind of account, the data decides on some columns: numeroNf serves directly as a
    // condition, so a single non-zero number is enough to show "NF".
    exibe(grade, parcelas,
          {{{"Documento", &Parcela::documento, 11}},
           {{"Parcela", &Parcela::parcela, 5}},
           {{"Emissão", &Parcela::emissao, 9}},
           {{"Vencimento", &Parcela::vencto, 9}},
           {{"Dias", &Parcela::dias, 4}},
           {{"Valor", &Parcela::valor, 8}, cliente},
           {{"Em Aberto", &Parcela::aberto, 8}},
           {{"Juros", &Parcela::juros, 7}},
           {{"Subtotal", &Parcela::subtotal, 8}},
           {{"Taxa", &Parcela::taxa, 6}},
           {{"Origem", &Parcela::origem, 8}},
           {{"Processo", semZero(&Parcela::processo), 7}},
           {{"Últ. Quitação", &Parcela::ultimaQuitacao, 10}, cliente},
           {{"Dt.Protesto", &Parcela::dtProtesto, 10}, !cliente},
           {{"NF", semZero(&Parcela::numeroNf), 7}, std::ranges::any_of(parcelas, &Parcela::numeroNf)},
           {{"Referência", &Parcela::refcia, 14}, referencias},
           {{"Portador", &Parcela::nomePortador, 13}},
           {{"Vendedor", &Parcela::vendedor, 18}, cliente},
           {{"Banco", &Parcela::banco, 4}, cheques},
           {{"Conta", &Parcela::conta, 10}, cheques},
           {{"Devolvido", devolvido, 4}, cheques},
           {{"Dependente", &Parcela::dependente, 16}, cliente},
           {{"Obs.", &Parcela::obs, 40}},
           {{"Dt.Status", &Parcela::dtStatus, 17}},
           {{"Operador", &Parcela::operador, 16}},
           {{"Filial", &Parcela::filial, 18}, MultiLojas()},
           {{"Código", &Parcela::codigo, 7}}});
    // Returned takes precedence over overdue, so a returned item past its date is green, not red.
    // An item due today keeps the normal colour and turns red from the next day. Today's date is
    // captured when the grid is filled, so a grid left open overnight keeps using the old day
    // until it is filled again.
    grade.corDaLinha = [hoje = Hoje()](const Parcela& p) {
        return p.devolvido ? Cores::verde : p.vencto < hoje ? Cores::vermelho : QColor();
    };
}

void ExibeQuitadas(GradeDeParcelas& grade, TipoFinanc tipo, const QList<Parcela>& parcelas)
{
    const bool cliente = tipo == TipoFinanc::Receber;
    // One transferred amount in the list, positive or negative, brings in the column for all rows.
    const bool transferidos = std::ranges::any_of(parcelas, [](const Parcela& p) { return p.transferido != 0; });
    // The heading "Processo" shows operacao here, whereas the open and other lists show processo
    // under the same title.
    exibe(grade, parcelas,
          {{{"Documento", &Parcela::documento, 11}},
           {{"Parcela", &Parcela::parcela, 5}},
           {{"Emissão", &Parcela::emissao, 9}},
           {{"Vencimento", &Parcela::vencto, 9}},
           {{"Dt. Quitação", &Parcela::dtQuitado, 9}},
           {{"Dias", &Parcela::dias, 5}},
           {{"Valor", &Parcela::valor, 8}},
           {{"Quitado", &Parcela::quitado, 8}},
           {{"Transf.", &Parcela::transferido, 8}, transferidos},
           {{"Desc./Acrés.", &Parcela::descAcres, 8}},
           {{"Total", &Parcela::total, 8}},
           {{"Processo", semZero(&Parcela::operacao), 7}},
           {{"Nota Fiscal", semZero(&Parcela::numeroNf), 7}, std::ranges::any_of(parcelas, &Parcela::numeroNf)},
           {{"Referência", &Parcela::refcia, 14}},
           {{"Portador", &Parcela::nomePortador, 13}, cliente},
           {{"Vendedor", &Parcela::vendedor, 18}, cliente},
           {{"Observação", &Parcela::obs, 40}},
           {{"Dt.Status", &Parcela::dtStatus, 17}},
           {{"Operador", &Parcela::operador, 16}},
           {{"Filial", &Parcela::filial, 18}, MultiLojas()},
           {{"Código", &Parcela::codigo, 7}}});
    // Marks late payment: due on the 10th and settled on the 11th is red, settled on the 10th is
    // not.
    grade.corDaLinha = [](const Parcela& p) { return p.dtQuitado > p.vencto ? Cores::vermelho : QColor(); };
}

void ExibeOutras(GradeDeParcelas& grade, TipoFinanc tipo, const QList<Parcela>& parcelas)
{
    const bool cliente = tipo == TipoFinanc::Receber;
    // The position is stored as a code, so its cell goes through TextoDoCodigo() to show a
    // readable text.
    exibe(grade, parcelas,
          {{{"Documento", &Parcela::documento, 11}},
           {{"Parcela", &Parcela::parcela, 5}},
           {{"Posição", [](const Parcela& p) { return TextoDoCodigo("receber", "posicao", p.posicao); }, 9}},
           {{"Emissão", &Parcela::emissao, 9}},
           {{"Vencimento", &Parcela::vencto, 9}},
           {{"Valor", &Parcela::valor, 8}},
           {{"Motivo", &Parcela::motivo, 28}},
           {{"Supervisor", &Parcela::supervisor, 16}},
           {{"Operador", &Parcela::operador, 16}},
           {{"Dt.Status", &Parcela::dtStatus, 17}},
           {{"Processo", semZero(&Parcela::processo), 7}},
           {{"Referência", &Parcela::refcia, 14}},
           {{"Portador", &Parcela::nomePortador, 13}, cliente},
           {{"Vendedor", &Parcela::vendedor, 18}, cliente},
           {{"Obs.", &Parcela::obs, 40}}});
}

void ExibeDependentes(tGrade<DependenteDoExtrato>& grade, const QList<DependenteDoExtrato>& dependentes)
{
    using Dependente = DependenteDoExtrato;
    exibe(grade, dependentes,
          {{{"Código", &Dependente::codigo, 7}},
           {{"Nome", &Dependente::nome}},
           {{"CPF", &Dependente::cpf, 14}},
           {{"Liberado", &Dependente::liberado, 6}},
           {{"Cadastro", &Dependente::cadastro, 10}}});
    // Red marks the dependants that are not cleared.
    grade.corDaLinha = [](const Dependente& dependente) { return dependente.liberado ? QColor() : Cores::vermelho; };
}

void ExibeVendasAVista(tGrade<VendaAVista>& grade, const QList<VendaAVista>& vendas)
{
    using Venda = VendaAVista;
    exibe(grade, vendas,
          {{{"Código", &Venda::codigo, 7}},
           {{"Número", &Venda::numero, 7}},
           {{"Data", &Venda::data, 17}},
           {{"Espécie", [](const Venda& venda) { return TextoDaEspecie(venda.especie); }, 9}},
           {{"Valor da Espécie", &Venda::valorEspecie, 10}},
           {{"Valor Total", &Venda::valor, 10}},
           {{"Desc./Acrés.", &Venda::descAcres, 8}},
           {{"Vendedor", &Venda::vendedor, 16}},
           {{"Operador", &Venda::operador, 16}},
           {{"Filial", &Venda::filial, 26}}});
}

void ExibeVendasPorMes(tGrade<VendasDoMes>& grade, const QList<VendasDoMes>& meses)
{
    // The month's name is cut to three letters, so "Março" becomes "Mar". The year is passed as
    // text rather than as a number, which keeps number formatting away from it.
    exibe(grade, meses,
          {{{"Mês", [](const VendasDoMes& m) { return RetornarMes(m.mes.month()).left(3); }, 4}},
           {{"Ano", [](const VendasDoMes& m) { return QString::number(m.mes.year()); }, 5}},
           {{"Valor", &VendasDoMes::valor, 11}}});
}

// Makes a narrower version of the grid for paper. It changes only the listing, as the grid itself
// is const and stays as displayed.
Listagem ListagemDaPagina(const GradeBase& grade, bool quitadas)
{
    // Titles must match exactly: "Obs." is dropped, but the "Observação" of the settled list
    // stays. The last entry depends on the page: the settled one loses "Valor" and keeps
    // "Dt.Status", the other does the reverse.
    const QStringList omitidas{"Referência", "Operador", "Dependente",
                               "Banco",      "Conta",    "Devolvido",
                               "Filial",     "Obs.",     quitadas ? "Valor" : "Dt.Status"};
    Listagem listagem = ListagemDaGrade(
        grade, {"Valor", "Quitado", "Desc./Acrés.", "Em Aberto", "Total", "Transf.", "Juros", "Subtotal"});
    // A builder pays for each of his sites, so his paper must tell them apart.
    const auto temDependente = [&](qsizetype coluna) {
        // True only for the "Dependente" column, and only if some row has a name in it. A cell
        // that holds no string makes get_if return null and counts as empty.
        return listagem.colunas[coluna].titulo == "Dependente"
            && std::ranges::any_of(listagem.linhas, [&](const QList<ValorListagem>& linha) {
                   const auto* nome = std::get_if<QString>(&linha[coluna]);
                   return nome && !nome->isEmpty();
               });
    };
    // Runs backwards because removing a column shifts those after it: taking out column 5 leaves 0
    // to 4, still to be visited, where they were. The signed index also lets an empty listing
    // start at -1 and skip the loop.
    for (qsizetype coluna = listagem.colunas.size() - 1; coluna >= 0; --coluna) {
        if (!omitidas.contains(listagem.colunas[coluna].titulo) || temDependente(coluna))
            continue;
        // The heading and the matching cell of each row must go together, or the remaining values
        // would slide under the wrong titles.
        listagem.colunas.removeAt(coluna);
        for (QList<ValorListagem>& linha : listagem.linhas)
            linha.removeAt(coluna);
    }
    return listagem;
}
