/*
 * Writes the list of the till's own executables with their MD5 as a text file of fixed-width
 * records, then signs it. The developer's N1 and the program's N2 open the file, an N3 follows for
 * each executable, and N9 closes it with their number. The signature comes last because it is
 * applied to the finished file.
 */
#include "fiscal_devices/paf/RequisitoIX.h"

#include "fiscal_devices/paf/Ead.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "fiscal_devices/paf/RegistroPaf.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QCoreApplication>
#include <QFileInfo>

QString ArquivoRequisitoIX()
{
    return PastaSistema() + "RequisitoIX.txt";
}

bool GeraArquivoRequisitoIX()
{
    const auto doDesenvolvedor = [](const QString& tipo) {
        return RegistroPaf(tipo).digitos(14, Paf::cnpj).texto(14, soNumero(Paf::inscEst));
    };
    // Resources are inside the executables, and every library is the operating system's.
    const QStringList programas{QCoreApplication::applicationFilePath(),
                                QCoreApplication::applicationDirPath() + "/pdv-admin"};

    QStringList linhas{doDesenvolvedor("N1").texto(14, Paf::inscMunicipal).texto(50, Paf::razaoSocial),
                       RegistroPaf("N2").texto(10, Paf::laudo).texto(50, Paf::nomeComercial).texto(10, Paf::versao)};
    for (const QString& programa : programas)
        linhas << RegistroPaf("N3").texto(50, QFileInfo(programa).fileName().toUpper()).fixo(MD5Arquivo(programa));
    // The total is taken from the same list as the N3 rows, so the two agree: two programs give
    // two N3 rows and a total of 2.
    GravaLinhas(ArquivoRequisitoIX(), linhas << doDesenvolvedor("N9").numero(6, programas.size()));
    return AplicaRegistroEAD(ArquivoRequisitoIX());
}
