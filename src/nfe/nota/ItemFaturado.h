#pragma once

#include "core/fiscal/Cfop.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/fiscal/SituacaoDoComprador.h"
#include "core/fiscal/TributosDoItem.h"

#include <vector>

/// The person an invoice is made out to.
struct PessoaDaNota {
    int codigo = 0;
    QString nome;
    QString uf;
    QString endereco, bairro;
    QString cpfCgc;
    bool naoContribuinte = false; ///< The registry's "Não Contribuinte".
    SituacaoDoComprador situacao; ///< What an invoice says.
};

/// All empty when there is no such person.
PessoaDaNota CarregaPessoaDaNota(Banco& banco, int codigo);

/// Who issues an invoice, to whom, and which way the goods go: what its CFOPs and taxes depend on.
struct PartesDaNota {
    tMdlFilial filial;
    PessoaDaNota pessoa;
    bool entrada = false;

    bool simples() const { return filial.isSimplesNacional(); }
    bool interestadual() const;
    /// An exit to somebody who pays no ICMS on it.
    bool paraNaoContribuinte() const { return !entrada && !pessoa.situacao.contribuinte(); }
    /// "CSOSN" or "CST".
    QString nomeDoCst() const { return simples() ? "CSOSN" : "CST"; }
};

/// One row of an invoice: the item as asked for, completed. The unit price has four decimals, other money is in cents.
struct ItemFaturado : tNfeItens {
    QString descricao, descComp;
    QString ncm, cest;
    bool lote = false;     ///< The product is kept by lot.
    Currency pesoB, pesoL; ///< Of one of the product's units.
    Currency seguro;
    Currency baseIcms;
    Currency baseSt, valorSt; ///< Or what was withheld earlier, under a code that says so.
    QString calcIpi;
    Currency baseIpi, aliqIpi, valorIpi;
    QString cstPis, cstCofins;
    Currency basePis, aliqPis, aliqCofins; ///< One base serves both.

    Currency bruto() const { return RoundToCurr(2, quant * unitario); }
    Currency subtotal() const { return bruto() - descto; }
    /// Of the whole line, from that of one unit.
    Currency pesoTotal(Currency daUnidade) const { return quant * fator * daUnidade; }
    /// With every charge: what ICMS is due on, before any reduction.
    Currency valorDaOperacao() const { return subtotal() + frete + seguro + outros; }
    /// The ICMS base that follows from it.
    Currency baseReduzida() const;
    /// The code without its origin digit.
    QString situacao() const { return cst.mid(1, 2); }
    const CodTributario& tributo(bool simples) const { return fisco_CodTributario(cst, simples); }
    bool diferido() const { return fisco_Cst(situacao()).tem(Icms::Diferido); }
    bool deCupom() const { return cfop % 1000 == cfopDeCupom; }
    /// The substituted ICMS was paid further up the chain, and is not charged again.
    bool stRetido(bool simples) const { return tributo(simples).tem(Icms::Retido); }
    /// Its tax code has the buyer charged with substituted ICMS.
    bool cobraSt(bool simples) const { return tributo(simples).cobraSt(); }
    /// The relief is what the reduction of the base saves.
    bool desoneraPelaReducao() const { return !motivoDeson.isEmpty() && fisco_Cst(situacao()).desoneraPelaReducao(); }
    Currency icmsDaReducao() const { return RoundToCurr(2, valorDaOperacao() * aliqIcms / 100) - valorIcms(); }

    // These three are not stored: the NF-e and the books work them out from base and rate, as here.
    Currency valorIcms() const;
    Currency valorPis() const;
    Currency valorCofins() const;

    bool operator==(const ItemFaturado&) const = default;
};

using ItensDaNota = std::vector<ItemFaturado>;

/// Takes the name, NCM, CEST and lot flag from a row of the product table.
void CopiaCadastro(ItemFaturado& item, const Linha& produto);

/// Gives the item the contributions of its PIS/COFINS class.
void DefinePisCofins(ItemFaturado& item, const PisCofinsDoItem& daClasse, const PartesDaNota& partes);

/// Works out what the row still lacks: deferral, FCP, PIS and COFINS and the whole CFOP. What the authority would
/// refuse of a sale to this buyer becomes what it takes.
ItemFaturado CompletaItem(ItemFaturado item, const PartesDaNota& partes);

/// Completes a new row and adds it, or sums it into one that differs only in its amounts. Answers the row's index.
int cadGrade(ItensDaNota& itens, const ItemFaturado& item, const PartesDaNota& partes);

/// The first row that may not be saved, and why.
struct ItemRecusado {
    int indice;
    QString motivo;
};

std::optional<ItemRecusado> verificaInfoGrid(const ItensDaNota& itens, const PartesDaNota& partes, bool comFrete);

struct TotaisDaNota {
    Currency itens, desconto, frete, seguro, outros;
    Currency baseIcms, icms, baseSt, st, icmsDeson;
    Currency ipi, pis, cofins;
    Currency fcp, fcpSt, fcpStRet;
    Currency pesoB, pesoL;

    Currency nota() const { return itens + ipi + st + seguro + outros + frete + fcpSt - desconto - icmsDeson; }
};

TotaisDaNota TotalizaItens(const ItensDaNota& itens, bool simples);
