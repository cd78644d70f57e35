/*
 * Keeps a two-line display in memory and rewrites the whole file after each text, so the file
 * shows the complete screen.
 */
#include "simulators/devices/VisorTecladoSimulado.h"

#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QFileInfo>

VisorTecladoSimulado::VisorTecladoSimulado(QString arquivo)
    : m_arquivo(std::move(arquivo))
{
    CriaPasta(QFileInfo(m_arquivo).path());
}

void VisorTecladoSimulado::GoToXY(int linha, int coluna)
{
    m_linha = std::clamp(linha, 1, 2) - 1;
    m_coluna = std::clamp(coluna, 1, colunas) - 1;
}

void VisorTecladoSimulado::DispStr(const QString& texto)
{
    const QString visivel = texto.left(colunas - m_coluna);
    m_linhas[m_linha].replace(m_coluna, visivel.size(), visivel);
    m_coluna += int(visivel.size());
    // Not worth a wait for the disk.
    if (QFile arquivo(m_arquivo); arquivo.open(QIODevice::WriteOnly))
        arquivo.write(Para1252(m_linhas.join("\r\n") + "\r\n"));
}
