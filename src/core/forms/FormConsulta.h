#pragma once

#include "core/Pesquisa.h"
#include "core/forms/GradeConsulta.h"
#include "core/forms/PosicaoCamposGrid.h"

#include <QTimer>

/// The list in which the operator searches and chooses a row. Typing narrows it, the arrows move, Enter chooses.
class TFormConsulta : public TFormPadrao {
public:
    TFormConsulta(const QString& titulo, FonteDeConsulta fonte);

    /// Offers "F5 - Novo". The routine answers the row it created, which is then the one chosen.
    void permiteNovo(std::function<std::optional<Linha>()> cria);
    /// Lets several rows be marked, or all that the search finds be taken at once.
    void permiteVarios();
    /// Opens the list on the rows that this text finds, in that column or else in the usual one.
    void pesquisaPor(const QString& texto, const QString& coluna = {});

    /// Shows the list; no rows when the operator gave up.
    std::vector<Linha> escolheVarios();
    std::optional<Linha> escolhe();

private:
    void FormShow() override;
    void FormClose() override;
    bool FormKeyDown(QKeyCombination tecla) override;

    void ofereceCampos();
    void pesquisa();
    void pesquisaSePendente();
    void lePagina();
    void confirma(std::vector<Linha> linhas);

    FonteDeConsulta m_fonte;
    PedidoDeBusca m_pedido;
    std::vector<Linha> m_escolhidas;
    QTimer m_pausa;
    TAlignEdit* edtPesquisa = cria<TAlignEdit>("edtPesquisa");
    TCombo* boxCampo = cria<TCombo>("boxCampo");
    TGradeConsulta* dbGrid = cria<TGradeConsulta>("dbGrid");
    tPosicaoCamposGrid m_colunas{dbGrid, m_fonte.tabela, DonoDasColunas::Tabela};
};

/// Shows a query's rows for a choice. The table, when given, says what the codes in its columns mean.
std::optional<Linha> MostraConsulta(const Resultado& resultado, const QString& titulo = "Consulta",
                                    const QString& tabela = {});
/// The same, with the columns as the caller describes them.
std::optional<Linha> MostraConsulta(const Resultado& resultado, const QString& titulo, DescricoesDeCampos campos);
/// A few rows in a small window, with no search.
std::optional<Linha> MostraConsultaPequena(const Resultado& resultado, const QString& titulo = "Resultados",
                                           const QString& tabela = {});

/// A control that a lookup fills from a column.
struct DestinoDeBusca {
    QString coluna;
    QWidget* controle;
};

using DestinosDeBusca = std::vector<DestinoDeBusca>;

struct OpcoesDeBusca {
    Sql filtro; ///< A condition on the rows offered.
    /// Opens the table's registry for a new record and answers its code, or 0: the list's "F5 - Novo".
    std::function<int()> cadastro;
    QString pesquisa; ///< What the list is searched for as it opens.
    QString coluna;   ///< Where it is searched for; empty for the usual column.
};

/// Looks up the code typed in the first control, by the first column. A blank or unknown code opens the table's list,
/// and so does a name typed in its place: the list then has only those whom it finds. The controls are filled from the
/// row found or chosen, and cleared when there is none.
///
///     aoSair(edtResp, [this] { SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNome}}); });
std::optional<Linha> SQL_Browser(const TabelaDeDados& tabela, const DestinosDeBusca& destinos,
                                 const OpcoesDeBusca& opcoes = {});

/// As `SQL_Browser` without ever opening the list: for showing the name beside a code that was loaded.
std::optional<Linha> PreencheBusca(const TabelaDeDados& tabela, const DestinosDeBusca& destinos,
                                   const Sql& filtro = {});

/// The table's list, with no code typed.
std::optional<Linha> EscolheRegistro(const TabelaDeDados& tabela, const OpcoesDeBusca& opcoes = {});
/// The same for several rows: those marked, or all that a search finds.
std::vector<Linha> EscolheRegistros(const TabelaDeDados& tabela, const Sql& filtro = {});
