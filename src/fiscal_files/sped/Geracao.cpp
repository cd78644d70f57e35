/*
 * Sets up what a run shares, from its options and the current store, and helps the gathering and
 * writing routines with query parameters, progress and blocks divided by store. The layout version
 * is fixed at the start from the period's first day, and later decides which fields and blocks are
 * written.
 */
#include "fiscal_files/sped/Geracao.h"

#include "core/Operador.h"
#include "core/Sessao.h"

namespace {

constexpr int nenhumaFilial = -1;

int versaoDeContribuicoes(QDate inicio)
{
    if (inicio.year() >= 2019)
        return 5;
    if (inicio >= QDate(2018, 6, 1))
        return 4;
    return inicio >= QDate(2012, 7, 1) ? 3 : 2;
}

/// One layout a year, and two in 2012.
int versaoDeIcms(QDate inicio)
{
    // June 2012 gives 5, July 2012 gives 6 and 2013 gives 7. Years outside the range take its
    // ends: 3 up to 2010 and 13 from 2019.
    const int ano = std::clamp(inicio.year(), 2010, 2019);
    return ano - (inicio >= QDate(2012, 7, 1) ? 2006 : 2007);
}

} // namespace

// Versao reads Contribuicoes and DataIni, which works because the class declares them before it.
GeracaoSped::GeracaoSped(Banco& banco, const OpcoesSped& opcoes, EscritorSped& arquivo)
    : banco(banco)
    , opcoes(opcoes)
    , arquivo(arquivo)
    , contribuinte(ContribuinteNoFisco(PegaFilialAtual()))
    , Versao(Contribuicoes ? versaoDeContribuicoes(DataIni) : versaoDeIcms(DataIni))
    , CodIncTrib(PegaFilialAtual().isSimplesExcesso() ? Incidencia::Cumulativa : Incidencia::NaoCumulativa)
    , filialDosSaldos(opcoes.modelo ? nenhumaFilial : CodFilialAtual())
{
}

Parametros GeracaoSped::lojaEPeriodo(int filial, const Parametros& outros) const
{
    // Further parameters are numbered from $4.
    Parametros todos{filial, DataIni, DataFim.addDays(1)};
    todos.insert(todos.end(), outros.begin(), outros.end());
    return todos;
}

void GeracaoSped::informa(const QString& texto, qsizetype feitos, qsizetype total)
{
    if (!ritmo.chegouAVez())
        return;
    // The total must be above zero; callers here report from inside the loop over the list they
    // count.
    const int percentual = int(feitos * 100 / total);
    MsgStatus(texto + QString(" - %1% Concluído ...").arg(percentual), percentual);
}

void GeracaoSped::blocoPorFilial(char letra, bool (t0140::*temDados)() const,
                                 const std::function<void(const t0140&)>& conteudo)
{
    arquivo.bloco(letra, std::ranges::any_of(Lista0140, temDados), [&] {
        for (const t0140& loja : Lista0140) {
            if (!(loja.*temDados)())
                continue;
            // C010 also says that the documents are given one by one.
            if (Contribuicoes)
                w(QChar::fromLatin1(letra) + QString("010"), {loja.Cnpj, SeExiste(letra == 'C', "2")});
            conteudo(loja);
        }
    });
}
