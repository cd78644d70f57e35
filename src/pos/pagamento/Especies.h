#pragma once

#include "pos/Pdv.h"

// Taking the amount of each species. A refusal warns and ends the operation.

/// Checks that the sale accepts the species, then opens its dialog or goes to the card client.
void InformaEspecie(Pdv& pdv, const QString& especie);

/// Whether the plan, the customer and the till's mode leave the species open.
bool EspecieDisponivel(const Caixa& caixa, const QString& especie);

/// What is still to pay; negative when more was handed over.
Currency ValorRestante(const Caixa& caixa);
/// The cash that would still close the sale, the cash discount counted.
Currency FaltaEmDinheiro(const Caixa& caixa);
/// The part of the store credits that the other non-cash species leave to be paid.
Currency CreditoUtilizado(const Caixa& caixa);
/// The change due with that much cash in place of the cash entered so far, the cash discount counted.
Currency TrocoCom(const Caixa& caixa, Currency dinheiro);
/// What the card client has approved, which no dialog takes off the sale.
AprovadoTef AprovadoNoTef(const Caixa& caixa);

/// The cash that would close the sale, or else the cash entered before, which is forgotten.
Currency IniciaDinheiro(Caixa& caixa);
/// Takes the cash, and gives the cash discount when it pays the whole sale.
void RecebeDinheiro(Caixa& caixa, Currency dinheiro);

/// Instalment `n` of what remains; the last takes the rounding difference.
Currency ValorParcela(const Caixa& caixa, int parcelas, int n);

/// When the sale's cheques or instalments fall due.
struct Prazos {
    QDate primeiro;
    int intervalo = 30; ///< In days.
    int parcelas = 1;
};

Prazos PrazosDosCheques(const Caixa& caixa);
QList<ParcelaCarteira> ParcelasPropostas(const Caixa& caixa);
/// False, after saying so, when they add up to more than remains.
bool RecebeEmCarteira(Caixa& caixa, const QList<ParcelaCarteira>& parcelas);

/// Whether each cheque's bank, account and due date are typed, or only the amount.
bool ChequeComDados(const Caixa& caixa);
bool ChequeAprovadoPorTef(const Pdv& pdv);
/// Before the cheques or cards that were typed one by one are forgotten.
bool AbandonaDigitados();
/// The amount to propose for the cheque that follows those; the last takes all that is left.
Currency ValorDoProximoCheque(const Caixa& caixa, const QList<ChequeVenda>& jaInformados);
/// Checks a cheque's due date, holder and amount, then has it filled in where there is a cheque printer.
void AceitaCheque(Pdv& pdv, const ChequeVenda& cheque);
/// These replace the cheques that the card client has not approved.
void RecebeCheques(Caixa& caixa, const QList<ChequeVenda>& cheques);

/// The open credits that the sale's customer may spend, as a condition on `credito`.
Sql FiltroDeCreditos(const Caixa& caixa);
void ExigeOnLineParaCredito();
void ConfereCredito(const Caixa& caixa, const CreditoVenda& credito, const QList<CreditoVenda>& jaInformados);
void RecebeCreditos(Caixa& caixa, const QList<CreditoVenda>& creditos);

/// The administrators that this store takes: as a condition on the central `admc`, and in the off-line store.
Sql FiltroDeAdministradoras();
std::vector<AdmcDbf> AdministradorasOffLine(Caixa& caixa);
/// Refuses a card amount above what remains, unless the shop gives change on cards.
void ConfereTrocoDoCartao(Caixa& caixa, Currency valor, Currency restante);
void ConfereCartao(Caixa& caixa, const tParcelasCt& cartao, const QList<tParcelasCt>& jaInformados);
/// These replace the cards that the card client has not approved.
void RecebeCartoes(Caixa& caixa, const QList<tParcelasCt>& cartoes);
/// Has the cashier name the administrator of each card whose brand has none.
void CompletaAdministradoras(Caixa& caixa);

/// The sum of a list of cheques, instalments, credits or cards.
Currency SomaValores(const auto& linhas)
{
    Currency soma;
    for (const auto& linha : linhas)
        soma += linha.valor;
    return soma;
}

/// What is still to pay once those are taken too; never negative.
Currency FaltaApos(const Caixa& caixa, const auto& linhas)
{
    return std::max<Currency>(ValorRestante(caixa) - SomaValores(linhas), 0);
}
