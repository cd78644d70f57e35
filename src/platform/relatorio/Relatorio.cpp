/*
 * Records bands, group marks and page breaks in the order of the calls, and lays them out only
 * when the report is concluded. A first pass stacks them into page bodies, so that the number of
 * pages is known before a header or footer is made; a second puts each body between the two. While
 * paging, open groups are pointers into the recorded list, which must not change meanwhile.
 */
#include "platform/relatorio/Relatorio.h"

namespace {

/// Fills the bodies of the pages.
class Paginador {
public:
    explicit Paginador(double alturaUtil)
        : m_alturaUtil(alturaUtil)
    {
    }

    void abreGrupo(const Banda& cabecalho) { m_grupos.push_back(&cabecalho); }

    void fechaGrupo(const Banda& rodape)
    {
        // A group that received no band still shows its header, through its empty footer. The
        // footer is placed before the group is closed, so a footer that starts a page has the
        // header above it.
        if (rodape.altura() > 0 || m_gruposNaPagina < m_grupos.size())
            poe(rodape);
        if (!m_grupos.empty())
            m_grupos.pop_back();
        // Without this, the next group opened would pass for one whose header is already on the
        // page.
        m_gruposNaPagina = std::min(m_gruposNaPagina, m_grupos.size());
    }

    void novaPagina() { m_quebrar = true; }

    void poe(const Banda& banda)
    {
        double necessaria = banda.altura();
        for (size_t i = m_gruposNaPagina; i < m_grupos.size(); ++i)
            necessaria += m_grupos[i]->altura();
        const double ocupada = corpos.last().altura();
        // The request comes first in the condition so that it is always used up. With 277 of room
        // and 270 taken, a band of 5 under a pending header of 4 needs 279 and starts a page.
        const bool quebrar = std::exchange(m_quebrar, false) || ocupada + necessaria > m_alturaUtil + 0.01;
        // A blank page is never left behind, so a band taller than the page goes on it all the
        // same.
        if (quebrar && ocupada > 0) {
            corpos << Banda();
            m_gruposNaPagina = 0;
        }
        while (m_gruposNaPagina < m_grupos.size())
            empilha(*m_grupos[m_gruposNaPagina++]);
        empilha(banda);
    }

    QList<Banda> corpos{Banda()};

private:
    void empilha(const Banda& banda) { corpos.last().inclui(banda, {0, corpos.last().altura()}); }

    const double m_alturaUtil;
    std::vector<const Banda*> m_grupos;
    size_t m_gruposNaPagina = 0; ///< How many of the open groups have their header on this page.
    bool m_quebrar = false;
};

} // namespace

Relatorio::Relatorio(QString titulo, Papel papel)
    : m_titulo(std::move(titulo))
    , m_papel(papel)
{
}

void Relatorio::adiciona(Banda banda)
{
    m_trechos.push_back({Tipo::Banda, std::move(banda)});
}

void Relatorio::paragrafo(const QString& texto, const EstiloTexto& estilo)
{
    // Up to 12 lines stay together as one band; 13 become 13 bands, between which the page may
    // break.
    constexpr int linhasInseparaveis = 12;
    const QStringList linhas = estilo.quebra(texto, largura());
    for (const QString& trecho : linhas.size() <= linhasInseparaveis ? QStringList{texto} : linhas) {
        Banda banda;
        banda.texto(0, 0, largura(), trecho, estilo);
        adiciona(std::move(banda));
    }
}

void Relatorio::separador(const EstiloTraco& traco)
{
    Banda banda(2);
    banda.linha({0, 1, largura(), 1}, traco);
    adiciona(std::move(banda));
}

void Relatorio::novaPagina()
{
    m_trechos.push_back({Tipo::NovaPagina, Banda()});
}

void Relatorio::abreGrupo(Banda cabecalho)
{
    m_trechos.push_back({Tipo::AbreGrupo, std::move(cabecalho)});
}

void Relatorio::fechaGrupo(Banda rodape)
{
    m_trechos.push_back({Tipo::FechaGrupo, std::move(rodape)});
}

QList<Banda> Relatorio::pagina(double alturaUtil) const
{
    Paginador paginador(alturaUtil);
    for (const auto& [tipo, banda] : m_trechos) {
        if (tipo == Tipo::Banda)
            paginador.poe(banda);
        else if (tipo == Tipo::AbreGrupo)
            paginador.abreGrupo(banda);
        else if (tipo == Tipo::FechaGrupo)
            paginador.fechaGrupo(banda);
        else
            paginador.novaPagina();
    }
    return paginador.corpos;
}

Impresso Relatorio::conclui() const
{
    const double margem = m_papel.margem;
    // Measured once, as page 1 of 1, because the real count depends on the room left.
    const double topo = margem + m_cabecalho(1, 1).altura();
    const double pe = margem + m_rodape(1, 1).altura();
    const QList<Banda> corpos = pagina(m_papel.altura - topo - pe);

    Impresso impresso{.titulo = m_titulo};
    for (const Banda& corpo : corpos) {
        const int numero = impresso.paginas.size() + 1;
        const double altura = m_papel.continuo ? topo + corpo.altura() + pe : m_papel.altura;
        Banda folha;
        folha.inclui(m_cabecalho(numero, corpos.size()), {margem, margem});
        folha.inclui(corpo, {margem, topo});
        folha.inclui(m_rodape(numero, corpos.size()), {margem, altura - pe});
        impresso.paginas << PaginaImpressa{{m_papel.largura, altura}, std::move(folha)};
    }
    return impresso;
}
