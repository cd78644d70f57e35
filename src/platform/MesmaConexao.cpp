/*
 * Lists the `Banco` objects under a guard, with one entry for each living guard, so nested guards
 * on the same object each remove just one.
 */
#include "platform/MesmaConexao.h"

#include <algorithm>
#include <vector>

namespace {

std::vector<const Banco*> exigidas;

} // namespace

MesmaConexao::MesmaConexao(const Banco& banco)
    : m_banco(banco)
{
    exigidas.push_back(&banco);
}

MesmaConexao::~MesmaConexao()
{
    exigidas.erase(std::ranges::find(exigidas, &m_banco));
}

bool MesmaConexao::exigidaPor(const Banco& banco)
{
    return std::ranges::find(exigidas, &banco) != exigidas.end();
}
