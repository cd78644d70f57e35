#pragma once

#include "fiscal_files/escrituracao/Totais.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Percentual.h"

/// The base of a credit, by its nature and CST.
struct tM105 {
    QString NAT_BC_CRED, CST;
    Currency VL_BC;

    auto chave() const { return std::tuple(NAT_BC_CRED, CST); }
};

/// The period's credit of one kind and rate.
struct tM100 {
    QString COD_CRED;
    Currency ALIQ;
    Currency SLD_CRED;    ///< What the period does not use.
    bool parcial = false; ///< The contribution was too small to use it all.
    Agrupados<tM105> RegM105;

    auto chave() const { return std::tuple(ALIQ, COD_CRED); }
    Currency base() const { return SomaDe(RegM105, &tM105::VL_BC); }
    Currency credito() const { return Percentual(base(), ALIQ); }
    Currency descontado() const { return credito() - SLD_CRED; }
};

/// The taxed revenue of one kind and rate.
struct tM210 {
    QString COD_CONT;
    Currency ALIQ;
    bool porUnidade = false; ///< Then the base is a quantity.
    Currency VL_REC_BRT, VL_BC_CONT;

    auto chave() const { return std::tuple(ALIQ, COD_CONT, porUnidade); }
    Currency contribuicao() const { return ValorDaContribuicao(VL_BC_CONT, ALIQ, porUnidade); }
};

/// A credit carried from the month before.
struct t1100 {
    QString PER_APU_CRED, COD_CRED;
    Currency SD_CRED_DISP_EFD, VL_CRED_DESC_EFD;
};

/// The period's PIS, or its COFINS.
struct ContribuicaoApurada {
    Currency aliquotaNaoCumulativa, aliquotaCumulativa; ///< The basic rates.
    Agrupados<tM100> ListaM100;
    Agrupados<tM210> RegM210;
    QList<t1100> Lista1100;
    Currency deducoes; ///< Of F700.

    Currency contribuicao() const { return SomaDe(RegM210, &tM210::contribuicao); }
    Currency creditos() const { return SomaDe(ListaM100, &tM100::credito); }
    Currency creditosDescontados() const { return SomaDe(ListaM100, &tM100::descontado); }
    Currency anterioresDescontados() const { return SomaDe(Lista1100, &t1100::VL_CRED_DESC_EFD); }
};

struct tM410 {
    QString NAT_REC;
    int COD_CTA = 0;
    Currency VL_REC;

    auto chave() const { return NAT_REC; }
};

/// The revenue of one CST that bears neither tax.
struct tM400 {
    QString CST;
    int COD_CTA = 0;
    Agrupados<tM410> RegM410;

    auto chave() const { return CST; }
};

/// A line of the summary: the items of one CFOP, CST and pair of rates.
struct tEscrit_ApuracaoPisCof {
    int Cfop = 0;
    QString Cst;
    Currency AliqPis, AliqCofins;
    bool porUnidade = false;
    Currency VlLiquido, VlBruto, VlBase;

    auto chave() const { return std::tuple(Cfop, AliqPis, AliqCofins, porUnidade, Cst); }
};

struct ApuracaoPisCof {
    ContribuicaoApurada pis{.aliquotaNaoCumulativa = 1.65_rs, .aliquotaCumulativa = 0.65_rs};
    ContribuicaoApurada cofins{.aliquotaNaoCumulativa = 7.6_rs, .aliquotaCumulativa = 3};
    Agrupados<tM400> ListaM400;
    Agrupados<tEscrit_ApuracaoPisCof> ListaApuracaoPisCof;
};

/// Whether the item was sold at a rate that the company's regime doesn't have.
bool PisCofinsDeOutroRegime(const GeracaoSped& sped, const tEscrit_Itens& item);

/// Settles both taxes from the gathered documents, and gives CST 70 and no amounts to the entries that earn no credit.
/// A code that it cannot classify ends the run.
ApuracaoPisCof pM100(GeracaoSped& sped);

// BlocoM.cpp
void sM100(GeracaoSped& sped, const ApuracaoPisCof& apuracao);
/// Block 1 of a Contribuições file.
void s1100(GeracaoSped& sped, const ApuracaoPisCof& apuracao);
void sRelPisCof(const QString& arquivo, const ApuracaoPisCof& apuracao);
