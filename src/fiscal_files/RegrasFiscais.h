#pragma once

#include "platform/Banco.h"

// The rules that say how a purchased item is booked. They are published as scrambled lines; a shop that has received
// none works with the built-in set. A bad rule, or a lookup that finds none, warns and ends the operation.

/// How the items of one type (for resale, raw material, own use...) are booked.
struct tRegistroTipo {
    QString Tipo;
    int Tributo = 0;       ///< 1 taxed, 2 exempt, 3 other.
    int CfopTributado = 0; ///< The last three digits of the entry's CFOP; 0 leaves it to the CFOP rules.
    int CfopOutros = 0;    ///< The same, for an item bought under tax substitution.
};

/// The CFOP of the entry for a supplier's CFOP; either may be whole or only its last three digits.
struct tRegistroCfop {
    int CfopOrigem = 0;
    int CfopDestino = 0;
};

class tFisco_RegraTipo {
public:
    static inline const QString ArquivoRegraTipo = "Regra_w1.ini";

    /// The rules received, or the built-in ones when there are none.
    void Carrega(const Resultado& publicadas);
    /// From lines as they are published.
    void Carrega(const QStringList& linhas);
    void Adiciona(tRegistroTipo registro);
    tRegistroTipo PegaRegistro(const QString& tipo) const;

private:
    std::map<QString, tRegistroTipo> m_registros;
};

class tFisco_RegraCfop {
public:
    static inline const QString ArquivoRegraCfop = "Regra_w2.ini";

    void Carrega(const Resultado& publicadas);
    void Carrega(const QStringList& linhas);
    void Adiciona(const tRegistroCfop& registro);
    /// A rule on the last three digits wins over one on the whole CFOP.
    tRegistroCfop PegaRegistro(int cfop) const;
    std::optional<tRegistroCfop> procura(int cfop) const;

private:
    std::map<int, tRegistroCfop> m_registros;
};

struct RegrasFiscais {
    tFisco_RegraTipo tipos;
    tFisco_RegraCfop cfops;

    /// Under which a product of that type, sold to us under that CFOP, is booked: whole, or its last three digits.
    int CfopDeEntrada(const QString& tipo, int cfopDoFornecedor) const;
};

RegrasFiscais Escrit_CarregaRegras(Banco& banco);
