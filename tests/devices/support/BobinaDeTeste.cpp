/*
 * Points the receipt printer's keys at a file and reads back what lands there. The constructor
 * ends by configuring the printer, so that the keys are taken up.
 */
#include "devices/support/BobinaDeTeste.h"

#include "core/IniPDV.h"
#include "devices/ImpressoraComprovante.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QFile>

#include <gtest/gtest.h>

BobinaDeTeste::BobinaDeTeste()
    : m_arquivo(PastaSistema() + "bobina.prn")
{
    LeGravaIniPDV("MODOIMP", "G");
    LeGravaIniPDV("ECF_SPOOL", m_arquivo);
    LeGravaIniPDV("Ecf_Modelo", "ELGIN");
    LeGravaIniPDV("Ecf_Guilhotina", "TRUE");
    LeGravaIniPDV("Ecf_Gaveta", "TRUE");
    ConfiguraImpressoraComprovante();
}

BobinaDeTeste::~BobinaDeTeste()
{
    const QString passeio = qEnvironmentVariable("PDV_TOUR_DIR");
    const auto* teste = testing::UnitTest::GetInstance()->current_test_info();
    if (!passeio.isEmpty() && teste && !linhas().isEmpty())
        GravaLinhas(passeio + "/prints/" + teste->name() + ".txt", linhas());
}

QByteArray BobinaDeTeste::bytes() const
{
    return QFile::exists(m_arquivo) ? LeArquivo(m_arquivo) : QByteArray();
}

QStringList BobinaDeTeste::linhas() const
{
    QByteArray papel = bytes();
    // Commands go with their line ends, so they leave no lines behind. The single NUL byte, `{1,
    // '\0'}`, comes last: the commands contain 00 themselves and would not be found once it was
    // stripped.
    for (const QByteArray& comando : {corte + "\r\n", gaveta + "\r\n", QByteArray::fromHex("1B 21 00"), {1, '\0'}})
        papel.replace(comando, "");
    return De1252(papel).split("\r\n", Qt::SkipEmptyParts);
}

void BobinaDeTeste::limpa()
{
    QFile::remove(m_arquivo);
}
