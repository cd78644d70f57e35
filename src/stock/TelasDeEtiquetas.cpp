#include "stock/TelasDeEtiquetas.h"

int etiq_AdicionaRegistroPre(QList<t_etiq_RegistrosPre>& registros, t_etiq_RegistrosPre registro)
{
    registro.quant = std::max(1, std::abs(registro.quant));
    registro.nome = registro.nome.trimmed();
    registros << registro;
    return int(registros.size()) - 1;
}
