/*
 * Commits groups of writes over the tables of a folder, first to the journal and then to the
 * tables. Nested groups share `m_nivel` and `m_anteriores`, and only the outermost calls
 * `efetiva`. While `m_tabelasAtrasadas` is set, the journal has to be replayed before the tables
 * are used.
 */
#include "platform/dbase/PastaDbf.h"

#include "platform/dbase/ArquivoDbf.h"

namespace {

constexpr qint64 maiorDiario = 1 << 20;

} // namespace

PastaDbf::PastaDbf(QString caminho)
    : m_caminho(std::move(caminho))
    , m_diario(m_caminho)
{
    recuperaSePreciso();
}

void PastaDbf::recuperaSePreciso()
{
    if (!m_tabelasAtrasadas)
        return;
    m_diario.reaplica();
    // What the tables hold in memory may differ from what the replay wrote. The flag falls last,
    // so a failure leads to another replay.
    for (ArquivoDbf* tabela : m_tabelas)
        tabela->esquece();
    m_tabelasAtrasadas = false;
}

void PastaDbf::descarrega()
{
    if (emGrupo())
        throw Erro("Há uma gravação em andamento na base off-line.");
    recuperaSePreciso();
    // A failed sync may drop what it could not write, so only replaying the journal is safe after one.
    m_tabelasAtrasadas = true;
    for (ArquivoDbf* tabela : m_tabelas)
        tabela->sincroniza();
    m_diario.esvazia();
    m_tabelasAtrasadas = false;
}

void PastaDbf::efetiva()
{
    // All tables are prepared before anything is journaled, so a full disk found in one of them
    // stops the whole group.
    std::vector<ArquivoDbf*> alteradas;
    std::vector<AlteracoesDaTabela> grupo;
    for (ArquivoDbf* tabela : m_tabelas) {
        if (tabela->temPendencias()) {
            alteradas.push_back(tabela);
            grupo.push_back(tabela->preparaGravacao());
        }
    }
    if (grupo.empty())
        return;
    m_diario.registra(grupo);

    // The group now counts. What fails from here on is made up for from the journal before the next access.
    try {
        for (size_t i = 0; i < grupo.size(); ++i)
            alteradas[i]->aplica(grupo[i].alteracoes);
    } catch (const Erro&) {
        m_tabelasAtrasadas = true;
    }
}

void PastaDbf::desfazAte(size_t marca)
{
    // Going from the newest back, a record changed twice ends with its oldest bytes.
    for (; m_anteriores.size() > marca; m_anteriores.pop_back())
        m_anteriores.back().tabela->troca(m_anteriores.back().registro, m_anteriores.back().bytes);
}

void PastaDbf::encerraGrupo()
{
    m_anteriores.clear();
    for (ArquivoDbf* tabela : m_tabelas)
        tabela->solta();
}

GrupoDeGravacao::GrupoDeGravacao(PastaDbf& pasta)
    : m_pasta(pasta)
    , m_marca(pasta.m_anteriores.size())
{
    // Only an outermost group may do this, since `descarrega` refuses to run inside one. The level
    // rises afterwards because no destructor would lower it if this threw.
    if (!pasta.emGrupo() && pasta.m_diario.tamanho() > maiorDiario)
        pasta.descarrega();
    ++pasta.m_nivel;
}

GrupoDeGravacao::~GrupoDeGravacao()
{
    if (m_aberto) {
        m_pasta.desfazAte(m_marca);
        encerra();
    }
}

void GrupoDeGravacao::confirma()
{
    if (!m_aberto)
        throw std::logic_error("a group of writes is confirmed only once");
    try {
        // An inner group leaves its old bytes in place, so the outer one can still undo them.
        if (m_pasta.m_nivel == 1)
            m_pasta.efetiva();
    } catch (const Erro&) {
        m_pasta.desfazAte(m_marca);
        // Closes the group before rethrowing, so that the destructor does not undo it a second
        // time.
        encerra();
        throw;
    }
    encerra();
}

void GrupoDeGravacao::encerra()
{
    m_aberto = false;
    if (--m_pasta.m_nivel == 0)
        m_pasta.encerraGrupo();
}
