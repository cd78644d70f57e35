#pragma once

#include "platform/Banco.h"

/// How a product is taxed on its sale, as `estoque.icms_sai` has it; empty for none.
namespace SituacaoTributaria {
inline const QString tributada = "T", isenta = "I", naoTributada = "N", substituida = "F";
/// As every list offers them.
inline const QStringList todas{tributada, isenta, naoTributada, substituida};
} // namespace SituacaoTributaria

// A tax code is the origin digit and the CST, or the CSOSN of a store in the Simples Nacional (regime 1).
// A regime outside 1 to 3 stands for the current store's.

/// The four descriptions, in the order of `SituacaoTributaria::todas`.
QStringList fisco_DescricoesTributo();

// Each is the other's inverse. An empty text gives an empty one; anything unknown ends the operation.
QString fisco_CheckDescTributo(const QString& letra);
QString fisco_CheckCodTributo(const QString& descricao);

enum class OperacaoFiscal { Entrada, Saida };

struct LeituraDeCst {
    OperacaoFiscal operacao = OperacaoFiscal::Saida;
    int regime = 0;
    bool gerandoSped = false;      ///< SPED files know only the CST, whatever the regime.
    bool pararEmCsosnRuim = false; ///< Ends the operation, instead of only warning.
};

/// The letter of a tax code. A bad code gives a warning and no letter.
QString fisco_CstTributacao(const QString& codigo, const LeituraDeCst& leitura = {});

bool fisco_CodTributarioValido(const QString& codigo, int regime = 0);

/// Whether the amount under a store's tax code is only a credit for the buyer, and no ICMS of its own.
bool fisco_SoCreditoDoComprador(const QString& codigo, bool simples);

/// Whether an invoice states no ICMS of the store's own under that code, though a rate may be kept with it for the
/// buyer's credit or for the substitution.
bool fisco_SemIcmsProprio(const QString& codigo, bool simples);

/// Whether the code says that an item is exempt from ICMS or outside of it.
bool fisco_IsentoDeIcms(const QString& codigo, bool simples);

/// The rate between states, which no goods mostly made abroad exceed, whatever the states: the code has their origin.
Currency AliquotaInterestadual(Currency aliquota, const QString& cst);

/// The reasons for an ICMS relief that go with a tax code, each beginning with its number.
QStringList fisco_MotivosDesoneracao(const QString& codigo);

bool fisco_ClienteNaoContribuinte(Banco& banco, int cliente);
