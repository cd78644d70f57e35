/*
 * Prepares the rows that the label form opens with, and words the notice for a missing layout.
 */
#include "stock/TelasDeEtiquetas.h"

int etiq_AdicionaRegistroPre(QList<t_etiq_RegistrosPre>& registros, t_etiq_RegistrosPre registro)
{
    // From -3 come 3 labels and from 0 comes 1, so no row asks for none.
    registro.quant = std::max(1, std::abs(registro.quant));
    registro.nome = registro.nome.trimmed();
    registros << registro;
    return int(registros.size()) - 1;
}

QString AvisoDeLayoutAusente(const QString& documento)
{
    return "Está configurado a opção para emissão personalizada " + documento
        + ".\nNo entanto não foi encontrado registro no Banco de Dados.\n\nPara resolver o problema: \n"
          "   - Desative a opção de personalização no Config, ou \n"
          "   - Contate suporte técnico e solicite a manutenção.";
}
