#pragma once

#include "core/Exibicao.h"

#include <QElapsedTimer>
#include <QTableView>

#include <functional>
#include <ranges>

/// How a column of a grid looks.
struct FormatoDeColuna {
    QString titulo;
    int largura = 0; ///< In characters; 0 shares what the other columns leave.
    int decimais = 2;
    bool editavel = false;
};

/// What every grid does, whatever its rows are.
class GradeBase : public QTableView {
public:
    int quantidade() const { return model()->rowCount(); }
    bool Vazia() const { return quantidade() == 0; }
    /// The current row; -1 only in an empty grid.
    int indiceAtual() const { return currentIndex().row(); }

    /// Moves to that row, or to the nearest there is.
    void vaiPara(int indice);
    void Primeiro() { vaiPara(0); }
    void Anterior() { vaiPara(indiceAtual() - 1); }
    void Proximo() { vaiPara(indiceAtual() + 1); }
    void Ultimo() { vaiPara(quantidade() - 1); }

    /// Deletes the current row, if there is one.
    virtual void ExcluiLinha() = 0;
    virtual void Limpa() = 0;

    /// Sorts the rows by a column's values and goes to the first.
    virtual void Ordena(int coluna, Qt::SortOrder sentido = Qt::AscendingOrder) = 0;
    /// Whether a click on a column's title sorts by it, and a second click the other way.
    void SetIndexar(bool indexar);
    /// Lets the operator mark several rows, with Shift or Ctrl.
    void SetMultiSelecao() { setSelectionMode(ExtendedSelection); }

    const std::vector<FormatoDeColuna>& formatos() const { return m_formatos; }
    /// A column's width as it was defined, saved or dragged, whatever room its figures took since.
    int larguraPropria(int coluna) const { return m_larguras[coluna].propria; }
    /// The columns that show, from left to right.
    QList<int> colunasVisiveis() const;
    /// Shows only these, in this order; with the widths, in pixels, that are given and not 0.
    void SetColunasVisiveis(const QList<int>& colunas, const QList<int>& larguras = {});
    /// What saved layouts and totals know a column by: its title, unless it has a name.
    virtual QString nomeDaColuna(int coluna) const { return m_formatos[coluna].titulo; }
    /// -1 when there is none; case is ignored.
    int colunaChamada(const QString& nome) const;
    virtual ValorExibido valor(int linha, int coluna) const = 0;
    QString texto(int linha, int coluna) const;

    /// For a list read a page at a time: called once, as the operator nears the last row. Set it again if there is
    /// more.
    std::function<void()> buscaMais;
    /// Sorts in place of `Ordena` after a click on a title, for a list that is not all here.
    std::function<void(int coluna, Qt::SortOrder sentido)> aoOrdenar;

    QSize sizeHint() const override;

protected:
    GradeBase();

    virtual int totalDeLinhas() const = 0;
    virtual QColor cor(int linha) const = 0;
    virtual void edita(int linha, int coluna, const QString& texto) = 0;

    // Each tells the view of a change to the rows, made by the given routine.
    void redefine(std::vector<FormatoDeColuna> formatos);
    void trocaLinhas(const std::function<void()>& troca);
    void acrescenta(int quantas, const std::function<void()>& acrescimo);
    void remove(int indice, const std::function<void()>& remocao);

    /// After a row got other values.
    void redesenha();

    QList<int> indicesSelecionados() const;
    void resizeEvent(QResizeEvent* evento) override;
    bool event(QEvent* evento) override;
    bool viewportEvent(QEvent* evento) override;

private:
    class Modelo;
    struct Largura {
        int propria = 0;
        int comFiguras = 0;
        bool arrastada = false; ///< By the operator, who may want less than the figures need.
    };

    void distribuiSobra();
    void guardaLargura(int coluna, int antes, int agora);
    void agendaMedicao();
    void alargaPelasFiguras();

    Modelo* m_modelo;
    std::vector<FormatoDeColuna> m_formatos;
    std::vector<Largura> m_larguras;
    bool m_ajustando = false;
    bool m_medicaoAgendada = false;
    QElapsedTimer m_desdeOClique;
};

/// A grid over rows of one type, which it owns.
///
///     grid->DefineColunas({{"Código", &Item::codigo, 7}, {"Descrição", &Item::nome}, {"Quant.", &Item::quant, 9, 3}});
template <class T>
class tGrade : public GradeBase {
public:
    struct Coluna {
        QString titulo;
        std::function<ValorExibido(const T&)> valor; ///< A member, or a function of the row.
        int largura = 0;                             ///< In characters; 0 shares what the other columns leave.
        int decimais = 2;                            ///< Or `decimaisDeQuantidade`.
        /// Makes the cell editable: takes what was typed into the row, or refuses it by failing.
        std::function<void(T&, const QString&)> edita;
    };

    void DefineColunas(std::vector<Coluna> colunas)
    {
        std::vector<FormatoDeColuna> formatos;
        for (const Coluna& coluna : colunas)
            formatos.push_back({coluna.titulo, coluna.largura, coluna.decimais, coluna.edita != nullptr});
        m_colunas = std::move(colunas);
        redefine(std::move(formatos));
    }

    const std::vector<T>& linhas() const { return m_linhas; }
    /// Null in an empty grid. Good until the rows change.
    const T* atual() const { return indiceAtual() < 0 ? nullptr : &m_linhas[indiceAtual()]; }
    std::vector<T> selecionadas() const
    {
        std::vector<T> marcadas;
        for (const int indice : indicesSelecionados())
            marcadas.push_back(m_linhas[indice]);
        return marcadas;
    }

    /// Replaces the rows by those of any container and goes to the first.
    void DefineLinhas(const auto& linhas)
    {
        std::vector<T> novas = copia(linhas);
        trocaLinhas([&] { m_linhas = std::move(novas); });
    }
    /// Appends rows and stays on the current one.
    void AdicionaLinhas(const auto& linhas)
    {
        const std::vector<T> novas = copia(linhas);
        acrescenta(static_cast<int>(novas.size()),
                   [&] { m_linhas.insert(m_linhas.end(), novas.begin(), novas.end()); });
    }
    /// Appends a row and goes to it.
    void AdicionaLinha(T linha)
    {
        acrescenta(1, [&] { m_linhas.push_back(std::move(linha)); });
        Ultimo();
    }
    void SubstituiLinha(int indice, T linha)
    {
        m_linhas.at(indice) = std::move(linha);
        redesenha();
    }
    void ExcluiLinha() override
    {
        if (const int indice = indiceAtual(); indice >= 0)
            remove(indice, [&] { m_linhas.erase(m_linhas.begin() + indice); });
    }
    void Limpa() override { DefineLinhas(std::vector<T>()); }

    /// Moves to the first row that meets the condition; false, without moving, when none does.
    bool Localiza(const std::function<bool(const T&)>& condicao)
    {
        const auto achada = std::ranges::find_if(m_linhas, condicao);
        if (achada != m_linhas.end())
            vaiPara(static_cast<int>(achada - m_linhas.begin()));
        return achada != m_linhas.end();
    }

    void Ordena(int coluna, Qt::SortOrder sentido = Qt::AscendingOrder) override
    {
        std::vector<std::pair<ValorExibido, T>> pares;
        for (const T& linha : m_linhas)
            pares.emplace_back(m_colunas.at(coluna).valor(linha), linha);
        std::ranges::stable_sort(pares, [sentido](const auto& a, const auto& b) {
            return sentido == Qt::AscendingOrder ? VemAntes(a.first, b.first) : VemAntes(b.first, a.first);
        });
        DefineLinhas(std::views::values(pares));
    }

    ValorExibido valor(int linha, int coluna) const override { return m_colunas[coluna].valor(m_linhas[linha]); }

    /// The colour of a row's text, such as one of `Cores`; an invalid colour is the usual one.
    std::function<QColor(const T&)> corDaLinha;

private:
    static std::vector<T> copia(const auto& linhas)
    {
        std::vector<T> copiadas;
        for (const auto& linha : linhas)
            copiadas.push_back(linha);
        return copiadas;
    }

    int totalDeLinhas() const override { return static_cast<int>(m_linhas.size()); }
    QColor cor(int linha) const override { return corDaLinha ? corDaLinha(m_linhas[linha]) : QColor(); }
    void edita(int linha, int coluna, const QString& texto) override
    {
        m_colunas[coluna].edita(m_linhas[linha], texto);
    }

    std::vector<Coluna> m_colunas;
    std::vector<T> m_linhas;
};
