/*
 * Classifies a buyer by what its registration text holds: digits lead to "1", the word ISENTO to
 * "2", and whatever fails a test falls back to the defaults of the struct, a non-contributor.
 */
#include "core/fiscal/SituacaoDoComprador.h"

#include "core/fiscal/InscricaoEstadual.h"
#include "platform/Texto.h"

namespace {

constexpr int digitosDoCpf = 11;

/// These know no contributor without a registration.
const QStringList estadosSemIsentos{"AM", "BA", "CE", "GO", "MG", "MS", "MT", "PA", "PE", "RN", "SE", "SP"};

} // namespace

SituacaoDoComprador fisco_SituacaoDoComprador(const DadosDoComprador& comprador)
{
    const bool pessoaFisica = soNumero(comprador.cpfCnpj).size() == digitosDoCpf;
    const bool consumidorFinal = pessoaFisica || comprador.naoContribuinte;
    const QString digitos = soNumero(comprador.inscEst);
    if (!digitos.isEmpty()) {
        // An individual's digits may be an identity card, so they must also pass as a registration
        // of the state.
        if (pessoaFisica && !fisco_ValidaInscEstadual(comprador.inscEst, comprador.uf.trimmed()))
            return {};
        return {.indIEDest = "1", .inscEst = digitos, .consumidorFinal = consumidorFinal};
    }
    if (comprador.inscEst.trimmed().toUpper() != "ISENTO" || pessoaFisica
        || estadosSemIsentos.contains(comprador.uf.trimmed().toUpper()))
        return {};
    return {.indIEDest = "2", .consumidorFinal = consumidorFinal};
}
