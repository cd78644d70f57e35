#pragma once

#include "fiscal_files/escrituracao/Registro.h"
#include "platform/Percentual.h"

#include <deque>
#include <map>

// What is gathered before a SPED file is written. Upper-case fields are named as in the published layouts.

/// Lines that are summed by their `chave()`, in the order they first appeared.
template <class T>
class Agrupados {
public:
    /// The line with the same key, which is that one when there was none.
    T& linhaDe(const T& nova)
    {
        const auto [posicao, incluida] = m_posicoes.try_emplace(nova.chave(), m_linhas.size());
        if (incluida)
            m_linhas.push_back(nova);
        return m_linhas[posicao->second];
    }

    bool isEmpty() const { return m_linhas.empty(); }
    auto begin() { return m_linhas.begin(); }
    auto end() { return m_linhas.end(); }
    auto begin() const { return m_linhas.begin(); }
    auto end() const { return m_linhas.end(); }

private:
    std::vector<T> m_linhas;
    std::map<decltype(std::declval<T>().chave()), size_t> m_posicoes;
};

/// The sum of a member, or of a function, of each line.
Currency SomaDe(const auto& linhas, auto parcela)
{
    Currency soma;
    for (const auto& linha : linhas)
        soma += std::invoke(parcela, linha);
    return soma;
}

/// An analytic ICMS record: C190, C390, C490, C590, D190 or D590.
struct tAnalitico {
    QString CST_ICMS;
    int CFOP = 0;
    Currency ALIQ_ICMS;
    Currency VL_OPR, VL_BC_ICMS, VL_ICMS, VL_IPI;
    Currency semBase; ///< The goods' value beyond `VL_BC_ICMS`.

    auto chave() const { return std::tuple(CFOP, ALIQ_ICMS, CST_ICMS); }
    /// Adds an item whose own base and tax, in cents, are what its document shows.
    void soma(const tEscrit_Itens& item);
    /// Adds to a line whose tax is that of its whole base.
    void somaNaBase(Currency valor, Currency base);
};

using Analiticos = Agrupados<tAnalitico>;

tAnalitico& AnaliticoDe(Analiticos& linhas, const tEscrit_Itens& item);

/// The PIS/COFINS situation of an entry that gives no credit.
inline const QString cstSemCredito = "70";

/// The PIS, or the COFINS, of the items of one CST and rate, and of one product where the record names it.
struct tLinhaPisCof {
    QString CST;
    Currency ALIQ;
    int COD_ITEM = 0;
    int COD_CTA = 0;
    Currency VL_ITEM, VL_BC;
    bool porUnidade = false;

    auto chave() const { return std::tuple(COD_ITEM, ALIQ, CST); }
    Currency valor() const { return Percentual(VL_BC, ALIQ); }
};

/// A pair of records such as C481 and C485.
struct LinhasPisCof {
    Agrupados<tLinhaPisCof> pis, cofins;

    void soma(const tEscrit_Itens& item, Currency valor, int produto);
};

/// The items of an NFC-e that share a CFOP, a PIS situation and a rate, as one item with their sums.
struct tC175 {
    tEscrit_Itens soma;
    QList<std::pair<QString, Currency>> receitaPorNatureza;

    auto chave() const { return std::tuple(soma.cfop, soma.aliqPis, soma.cstPis); }
};

/// COD_SIT.
namespace SituacaoNoSped {
inline const QString regular = "00", cancelado = "02", denegado = "04", inutilizado = "05", regimeEspecial = "08";
}

/// A purchase, an invoice of ours or an NFC-e. Its items are its C170; an NFC-e's are kept only as its C175.
struct tC100 {
    tEscrit_Registro doc;
    QString COD_SIT;
    Agrupados<tC175> RegC175;
    Analiticos RegC190;
};

/// A consumer invoice of model 02.
struct tC350 {
    tEscrit_Registro doc;
    Analiticos RegC390;
};

/// A totaliser of a Z reduction.
struct tC420 {
    QString COD_TOT_PAR;
    Currency VLR_ACUM_TOT;
    int NR_TOT = 0;
    Currency semItens; ///< What no coupon item has accounted for yet.
};

/// A fiscal coupon.
struct tC460 {
    int NUM_DOC = 0;
    QDate DT_DOC;
    QList<tEscrit_Itens> RegC470;
};

/// A Z reduction.
struct tC405 {
    QDate DT_DOC;
    int CRO = 0, CRZ = 0, NUM_COO_FIN = 0;
    Currency GT_FIN, VL_BRT;
    QList<tC420> RegC420;
    QList<tC460> RegC460;
    Analiticos RegC490;
    LinhasPisCof RegC481;
};

/// A fiscal printer.
struct tC400 {
    QString ECF_MOD, ECF_FAB;
    int ECF_CX = 0;
    QList<tC405> RegC405;

    auto chave() const { return std::tuple(ECF_FAB, ECF_MOD); }
};

/// An electricity bill.
struct tC500 {
    /// Electricity, gas and water; the last two have no CFOP and stop the run.
    static inline const QStringList modelos{"06", "28", "29"};
    static inline const QString NAT_BC_CRED = "04";
    static constexpr int CFOP = 1253;

    tEscrit_Registro doc;
    LinhasPisCof RegC501;
    Analiticos RegC590;
};

/// A transport (D100) or communication (D500) document of the book of entries.
struct tDocumentoD {
    int codigo = 0; ///< Its booking, where two bookings are never one document.
    QString COD_PART, COD_MOD, SER;
    int NUM_DOC = 0;
    QString CHV_CTE;
    QDate DT_DOC, DT_A_P;
    Currency VL_DOC;
    int CFOP = 0; ///< Of its first line.
    int COD_CTA = 0;
    QString COD_MUN_ORIG;
    Analiticos analiticos;

    auto chave() const { return std::tuple(codigo, NUM_DOC, COD_PART, COD_MOD); }
};

/// An operation that bears PIS and COFINS and has no document.
struct tF100 {
    QString IND_OPER, COD_PART;
    QDate DT_OPER;
    tEscrit_Itens item;
    QString NAT_BC_CRED, IND_ORIG_CRED, DESC_DOC_OPER;
};

/// What one company's returns take off the cumulative contributions.
struct tF700 {
    QString CNPJ;
    Currency VL_DED_PIS, VL_DED_COFINS, VL_BC_OPER;

    auto chave() const { return CNPJ; }
};

/// Codes without repeats, in the order they were first named.
template <class T>
struct Citados {
    QList<T> emOrdem;
    QSet<T> todos;

    void inclui(const T& codigo)
    {
        if (todos.contains(codigo))
            return;
        todos << codigo;
        emOrdem << codigo;
    }
};

/// Whom and what the other blocks name, for block 0 to declare.
struct CadastrosCitados {
    Citados<int> pessoas, itens;
    Citados<QString> unidades;

    void IncPessoa(int codigo) { pessoas.inclui(codigo); }
    void IncItem(int codigo) { itens.inclui(codigo); }
    /// Answers the unit as the file writes it.
    QString IncUnidade(const QString& unidade);
};

/// One store, with its documents.
struct t0140 {
    tMdlFilial filial;
    QString Cnpj, Suframa;
    bool blocoK = false;
    /// Shared by all the stores of an ICMS/IPI file, which has one set of registers.
    std::shared_ptr<CadastrosCitados> citados;
    std::deque<tC100> RegC100;
    QList<tC350> RegC350;
    Agrupados<tC400> RegC400;
    QList<tC500> RegC500;
    Agrupados<tDocumentoD> RegD100, RegD500;
    QList<tF100> RegF100;
    Agrupados<tF700> RegF700;

    bool TemBlocoC() const { return !(RegC100.empty() && RegC350.isEmpty() && RegC400.isEmpty() && RegC500.isEmpty()); }
    bool TemBlocoD() const { return !RegD100.isEmpty() || !RegD500.isEmpty(); }
    bool TemBlocoF() const { return !RegF100.isEmpty() || !RegF700.isEmpty(); }
};

/// A document's series as the files write it: three digits in an electronic one, and never empty.
QString SerieNoSped(const QString& modelo, const QString& serie);

/// An item's base and ICMS as every record shows them.
Currency BaseDoIcms(const tEscrit_Itens& item);
Currency IcmsDe(const tEscrit_Itens& item);
