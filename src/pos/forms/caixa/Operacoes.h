#pragma once

#include "pos/Pdv.h"

// What the till's keys and menu items do, one routine each. Each makes its own checks, asks its own releases, and
// leaves the till idle when its operation is over. A refusal warns and ends the operation.

/// F7: the plan and customer dialog and then the payment; the refund of a return rung up; or the payment of a receipt
/// that was left open.
void FinalizaOperacao(Pdv& pdv);
/// F8: the quick cash sale. What is not a sale ends as with F7.
void FinalizaEmDinheiro(Pdv& pdv);
/// "Cliente", before or during a sale.
void InformaCliente(Pdv& pdv);

/// "Abertura" while the register is closed, "Fechamento" while it is open; then the export.
void AbreOuFechaCaixa(Pdv& pdv);
void SolicitaSuprimento(Pdv& pdv);
void SolicitaSangria(Pdv& pdv);
void SolicitaAberturaDaGaveta(Pdv& pdv);
/// Only where `AlterarDataMovto` is on.
void AlteraDataMovimento(Pdv& pdv);
/// The cash period stays open. The caller shows the new operator's name and rights.
void TrocaOperador(Pdv& pdv);
void BloqueiaCaixa(Pdv& pdv);

void SolicitaDevolucao(Pdv& pdv);
/// "Recebimento de Títulos"
void RecebeTitulos(Pdv& pdv);
void MostraTransacoes(Pdv& pdv);

/// Registers the dialogs that the rules of customer and payment open.
void RegistraTelasDoCaixa();
