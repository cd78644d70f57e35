/*
 * Checks and stores what a store needs to issue notes: its certificate and its security code.
 * Expiry and ownership are tested before any folder or table is touched, so a refused certificate
 * changes nothing.
 */
#include "nfce/Instalacao.h"

#include "core/Filial.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/document/PastaDeCertificados.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

Certificado InstalaCertificadoDaLoja(Banco& banco, int filial, const QByteArray& pkcs12, const QString& senha)
{
    const Certificado certificado = Credencial::dePkcs12(pkcs12, senha).certificado;
    if (certificado.validoAte() < Agora())
        throw Erro("O certificado venceu em " + FormataDataHora(certificado.validoAte()) + u'.');
    // The first eight digits name the company; any of its stores may use the certificate.
    const QString doTitular = certificado.titular().section(u':', -1);
    // An unknown store gives an empty number here, so a certificate with a numeric holder is
    // refused for it.
    const QString daLoja = soNumero(CarregaFilial(banco, filial).value_or(tMdlFilial()).cnpj);
    if (SoTemDigitos(doTitular) && doTitular.left(8) != daLoja.left(8))
        throw Erro(QString("O certificado de \"%1\" não é da empresa de CNPJ %2.").arg(certificado.titular(), daLoja));

    PreparaPastaNFCe();
    PastaDeCertificados().instala(pkcs12, senha);
    banco.ExecutaSQL("UPDATE filiais SET cert_nfce = $1, cert_tipo = 'A1' WHERE codigo = $2",
                     {certificado.titular(), filial});
    return certificado;
}

void GravaCodigoDeSeguranca(Banco& banco, int filial, int id, const QString& codigo)
{
    const QString aparado = codigo.trimmed();
    // The length is measured after trimming, and the trimmed code is the one stored.
    if (aparado.size() < 16 || aparado.size() > 36)
        throw Erro("O código de segurança (CSC) deve ter de 16 a 36 caracteres.");
    // The id is kept as text with six digits: 1 becomes "000001".
    banco.ExecutaSQL("UPDATE filiais SET token_nfce = $1, idtoken_nfce = $2 WHERE codigo = $3",
                     {aparado, ComZeros(6, id), filial});
}
