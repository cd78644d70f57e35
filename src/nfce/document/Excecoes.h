/*
 * Builds a family of exceptions through one macro, so that each class carries its own name and log
 * file. Throwing a kind runs its public constructor, which packs both into an Origem and hands it
 * up through the protected constructors of its bases. Only the root writes, so there is at most
 * one line however deep the class sits. Handlers can catch a single kind, a whole branch or the
 * root.
 */
#pragma once

#include "platform/Erro.h"

/// A failure of the NFC-e component. Most kinds write a line to an exception log as they are constructed, so they
/// leave a trace even when caught. The log folder ends in "/"; empty means the program folder.
class EDfeException : public Erro {
public:
    explicit EDfeException(const QString& mensagem, const QString& diretorioLog = {});

protected:
    // Plain pointers are enough because the macro fills them with string literals and they are
    // read only during construction.
    struct Origem {
        const char* classe;
        const char* NomeArquivoLog; ///< Empty for a kind that is not logged.
    };

    EDfeException(const QString& mensagem, const QString& diretorioLog, Origem origem);
};

// The public constructor names the class being thrown, while the protected one lets a derived
// class pass its own name and file instead. EDfeDataSetFieldNotFoundException, for example, goes
// up through EDfeNFCeDataSetsException and EDfeNFCeException, yet is logged once, under its own
// name. A class used as Base must be declared earlier.
#define DFE_EXCECAO(Classe, Base, arquivoLog)                                                                          \
    class Classe : public Base {                                                                                       \
    public:                                                                                                            \
        explicit Classe(const QString& mensagem, const QString& diretorioLog = {})                                     \
            : Base(mensagem, diretorioLog, {#Classe, arquivoLog})                                                      \
        {                                                                                                              \
        }                                                                                                              \
                                                                                                                       \
    protected:                                                                                                         \
        Classe(const QString& mensagem, const QString& diretorioLog, Origem origem)                                    \
            : Base(mensagem, diretorioLog, origem)                                                                     \
        {                                                                                                              \
        }                                                                                                              \
    }
#define DFE_EXCECAO_NFCE(Classe) DFE_EXCECAO(Classe, EDfeNFCeException, "nfce_exception.log")
// These kinds also descend from EDfeNFCeException, so a handler for it catches them too, although
// their lines go to another log.
#define DFE_EXCECAO_DATASETS(Classe, Base) DFE_EXCECAO(Classe, Base, "nfceDataSets_exception.log")

// Descends straight from the root, so a handler for EDfeNFCeException does not catch it.
DFE_EXCECAO(EDfeDataSetException, EDfeException, ""); ///< A blank or refused field value; an unknown part.
DFE_EXCECAO(EDfeNFCeException, EDfeException, "nfce_exception.log");

DFE_EXCECAO_DATASETS(EDfeNFCeDataSetsException, EDfeNFCeException);
DFE_EXCECAO_DATASETS(EDfeNFCeVersaoEsquemaInvalidaException, EDfeNFCeDataSetsException);
DFE_EXCECAO_DATASETS(EDfeNFCeDataSetConfigException, EDfeNFCeDataSetsException);
DFE_EXCECAO_DATASETS(EDfeDataSetLoadTemplateException, EDfeNFCeDataSetsException);
DFE_EXCECAO_DATASETS(EDfeDataSetFileNotFoundException, EDfeNFCeDataSetsException);
DFE_EXCECAO_DATASETS(EDfeDataSetFieldNotFoundException, EDfeNFCeDataSetsException);

// Siblings from here on: a handler for one does not catch another, even where the names are close,
// as with EDfeNFCeSignatureException and EDfeSignatureException.
DFE_EXCECAO_NFCE(EDfeNFCeCheckParamsException);
DFE_EXCECAO_NFCE(EDfeNFCeCheckTXT);
DFE_EXCECAO_NFCE(EDfeNFCeConvertDateException);
DFE_EXCECAO_NFCE(EDfeNFCeDirNotFoundException);
DFE_EXCECAO_NFCE(EDfeNFCeVersaoManualException);
DFE_EXCECAO_NFCE(EDfeNFCeConfigException);
DFE_EXCECAO_NFCE(EDfeNFCeLogNotFoundException);
DFE_EXCECAO_NFCE(EDfeNFCeXmlDestinatarioException);
DFE_EXCECAO_NFCE(EDfeNFCeValidarArquivoXmlDestinatarioException);
DFE_EXCECAO_NFCE(EDfeNFCeReportException);
DFE_EXCECAO_NFCE(EDfeNFCeGetLinkQRCodeException);
DFE_EXCECAO_NFCE(EDfeNFCeFormatoDanfceInvalidoException);
DFE_EXCECAO_NFCE(EDfeNFCeCarregarLoteNotasImpressaoException);
DFE_EXCECAO_NFCE(EDfeNFCeRuleException);
DFE_EXCECAO_NFCE(EDfeNFCeRegraDeNegocioException);
DFE_EXCECAO_NFCE(EDfeNFCeMaxSizeException);
DFE_EXCECAO_NFCE(EDfeNFCeQuantidadeNotasEnviarSincronoException);
DFE_EXCECAO_NFCE(EDfeNFCeSignatureException);
DFE_EXCECAO_NFCE(EDfeSignatureException);
DFE_EXCECAO_NFCE(EDfeNFCeConsultaException);
DFE_EXCECAO_NFCE(EDfeNFCeAddressException);
DFE_EXCECAO_NFCE(EDfeFileNotFoundException);
DFE_EXCECAO_NFCE(EDfeSchemaValidationException);
DFE_EXCECAO_NFCE(EDfeTemplateNotFoundException);
DFE_EXCECAO_NFCE(EDfeCertStoreException);
DFE_EXCECAO_NFCE(EDfeNFCeIntegradorException);

#undef DFE_EXCECAO_DATASETS
#undef DFE_EXCECAO_NFCE
#undef DFE_EXCECAO

/// Leaves the log line of a failure that must not stop the operation.
template <class Excecao>
void RegistraSemLancar(const QString& mensagem, const QString& diretorioLog = {})
{
    // Constructing the object is what writes the line; it is then destroyed without being thrown.
    // A kind with an empty log file leaves nothing here.
    [[maybe_unused]] const Excecao registrada(mensagem, diretorioLog);
}
