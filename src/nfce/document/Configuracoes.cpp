/*
 * Holds the setters that check or announce a value. Each check runs before the assignment, so a
 * refused value leaves the previous one in place. The two folder setters share one check and pass
 * it the opposite folder.
 */
#include "nfce/document/Configuracoes.h"

#include "nfce/document/Excecoes.h"

namespace {

const QString conselhoDoIntegrador = "Por favor configure o mesmo diretório monitorado pelo Integrador do Ceará.";

} // namespace

void TDanfceSettings::SetInfCplMaxCol(int colunas)
{
    if (colunas < 50)
        throw EDfeNFCeConfigException("A propriedade InfCplMaxCol não pode ter valor menor que 50.");
    m_infCplMaxCol = colunas;
}

void TDfeCertStringNFCe::SetText(const QString& texto)
{
    m_texto = texto;
    // Runs after the text is stored, so a listener that reads Text() sees the new one. Setting the
    // same text again also notifies.
    if (OnTextoAlterado)
        OnTextoAlterado(m_texto);
}

void TDfeIntegrador::SetDiretorioEntrada(const QString& pasta)
{
    confere(pasta, m_saida, "DiretorioEntrada, Diretório inexistente: " + pasta + "\r\n" + conselhoDoIntegrador);
    m_entrada = pasta;
}

void TDfeIntegrador::SetDiretorioSaida(const QString& pasta)
{
    confere(pasta, m_entrada, "DiretorioSaida, Diretório inexistente: " + pasta + "\r\n " + conselhoDoIntegrador);
    m_saida = pasta;
}

void TDfeIntegrador::confere(const QString& pasta, const QString& outra, const QString& seInexistente) const
{
    // Ativar is read when a folder is set, so folders given before it is turned on are stored
    // unchecked.
    if (!Ativar)
        return;
    if (!DiretorioExiste(pasta))
        throw EDfeNFCeCheckParamsException(seInexistente);
    if (pasta.compare(outra, Qt::CaseInsensitive) == 0) {
        throw EDfeNFCeCheckParamsException(
            "As propriedades DiretorioEntrada e DiretorioSaida devem ser configuradas em diretórios diferentes.");
    }
}
