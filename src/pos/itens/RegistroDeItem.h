#pragma once

#include "nfce/DadosDaNota.h"
#include "pos/Pdv.h"

/// A line whose values are settled, ready to enter the sale.
struct tLanctoItem {
    ItemDbf linha; ///< Its place in the sale and in the fiscal document are given when it is registered.
    std::vector<ItemFuncionarioDbf> funcionarios;
    std::vector<ItemDbf> reprecificados; ///< Earlier lines that change along with it.
};

/// The most that a sale may have, cancelled ones too.
inline constexpr int maximoDeItens = maximoDeItensDaNFCe;

std::vector<ItemFuncionarioDbf> FuncionariosDoItem(const QList<tve_ItensFunc>& partes);

/// Ends the operation with a warning unless the till can take one more item.
void ExigeCaixaParaItem(Pdv& pdv);

/// Puts the line on the fiscal coupon, on disk and on the screen, asking nothing. The first one starts the sale: it
/// takes its number and time, and leaves the "NN" row, the header and the restore point.
void RegistraItem(Pdv& pdv, tLanctoItem item);

/// Cancels that line of the sale, asking nothing, together with the repricing that this causes.
void RegistraCancelamentoDeItem(Pdv& pdv, ItemDbf item, std::vector<ItemDbf> reprecificados = {});

/// Brings the header of the sale under way up to date, so that nothing agreed is lost when it is interrupted.
void GravaCabecalhoProvisorio(Pdv& pdv);

/// Enters a line of an interrupted sale or a DAV as it stands. A cancelled one is entered and then cancelled, so that
/// the coupon shows both.
void RelancaItem(Pdv& pdv, const tLanctoItem& item);

/// Puts the last standing line of the sale under way, if there is one, in the till's title.
void MostraUltimoItem(Caixa& caixa);
