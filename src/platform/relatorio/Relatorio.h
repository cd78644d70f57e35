#pragma once

#include "platform/relatorio/Impresso.h"

#include <functional>

struct Papel {
    double largura;
    double altura;
    double margem;
    bool continuo = false; ///< A roll, cut where the content ends.

    static Papel a4() { return {210, 297, 10}; }
    static Papel a5() { return {148, 210, 8}; }
    static Papel bobina(double largura = 80) { return {largura, 3000, 4, true}; }
    Papel paisagem() const { return {altura, largura, margem}; }
    double larguraUtil() const { return largura - 2 * margem; }
};

/// Lays bands one below the other and breaks the pages between them:
///
///     Relatorio relatorio("Recibo", Papel::a5());
///     relatorio.paragrafo("RECIBO", {.pontos = 14, .negrito = true, .alinhamento = Qt::AlignHCenter});
///     relatorio.adiciona(corpo);
///     VisualizarRelatorio(relatorio.conclui());
class Relatorio {
public:
    /// Makes a page's header or footer, which must be as high on every page.
    using BandaDePagina = std::function<Banda(int pagina, int paginas)>;

    explicit Relatorio(QString titulo, Papel papel = Papel::a4());

    /// Between the margins.
    double largura() const { return m_papel.larguraUtil(); }

    void defineCabecalho(BandaDePagina cabecalho) { m_cabecalho = std::move(cabecalho); }
    void defineRodape(BandaDePagina rodape) { m_rodape = std::move(rodape); }

    /// A band is never split: one that does not fit starts a page.
    void adiciona(Banda banda);
    /// Text across the whole width, which may go on in the next page.
    void paragrafo(const QString& texto, const EstiloTexto& estilo = {});
    /// A rule across the whole width.
    void separador(const EstiloTraco& traco = {});
    void espaco(double altura) { adiciona(Banda(altura)); }
    void novaPagina();

    /// Until `fechaGrupo`, this header is repeated at the top of each page. It is never left alone at a page's foot.
    void abreGrupo(Banda cabecalho);
    void fechaGrupo(Banda rodape = Banda());

    Impresso conclui() const;

private:
    enum class Tipo { Banda, AbreGrupo, FechaGrupo, NovaPagina };
    struct Trecho {
        Tipo tipo;
        Banda banda;
    };

    QList<Banda> pagina(double alturaUtil) const;

    QString m_titulo;
    Papel m_papel;
    BandaDePagina m_cabecalho = [](int, int) { return Banda(); };
    BandaDePagina m_rodape = m_cabecalho;
    std::vector<Trecho> m_trechos;
};
