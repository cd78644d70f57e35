/*
 * Ties each fiscal screen request to what answers it. The two plain requests open a form, where
 * the user fills in the options; the two from the PAF carry their period, path and printer serial,
 * and go straight to the generators.
 */
#include "fiscal_files/forms/RegistroDeTelas.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "fiscal_files/forms/FormFisco_Sintegra.h"
#include "fiscal_files/forms/FormFisco_SpedFisco.h"
#include "fiscal_files/sintegra/Sintegra.h"
#include "fiscal_files/sped/Conferencias.h"

void RegistraTelasDosArquivosFiscais()
{
    RegistraTela<TelaSintegra>([](const auto&) { TFormFisco_Sintegra().exibe(); });
    RegistraTela<TelaSintegraDoPaf>([](const auto& pedido) {
        const QString semExportar =
            fisco_PendenciasDoPeriodo(BancoCentral(), {CodFilialAtual()}, pedido.inicio, pedido.fim).semExportar;
        // This is a warning, not a stop: the file is generated afterwards in either case.
        if (!semExportar.isEmpty())
            MsgAtencao(semExportar);
        GeraSintegra(
            BancoCentral(),
            {.arquivo = pedido.arquivo, .inicio = pedido.inicio, .fim = pedido.fim, .serieDoEcf = pedido.serieDoEcf});
    });
    RegistraTela<TelaSped>([](const auto&) { TFormFisco_SpedFisco().exibe(); });
    RegistraTela<TelaSpedDoPaf>([](const auto& pedido) {
        // The inventory reason is fixed at 1, the form's "01" option. The answer is not used, as
        // errors are shown by the function itself.
        GeraSpedOuMostraErros({.arquivo = pedido.arquivo,
                               .inicio = pedido.inicio,
                               .fim = pedido.fim,
                               .motivoDoInventario = 1,
                               .ModoPaf = true,
                               .SerialEcf = pedido.serieDoEcf});
    });
}
