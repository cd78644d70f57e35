#pragma once

#include "fiscal_files/sped/Escritor.h"
#include "fiscal_files/sped/Registros.h"
#include "fiscal_files/sped/Sped.h"
#include "stock/Inventario.h"

/// COD_INC_TRIB of record 0110.
enum class Incidencia { NaoCumulativa = 1, Cumulativa = 2 };

/// A card administrator's sales.
struct t1600 {
    Currency TOT_CREDITO, TOT_DEBITO;
};

/// A run under way. Routines that begin with "p" gather into it, and those that begin with "s" write from it.
struct GeracaoSped {
    GeracaoSped(Banco& banco, const OpcoesSped& opcoes, EscritorSped& arquivo);

    void w(const QString& registro, const std::vector<CampoSped>& campos) { arquivo.w(registro, campos); }
    /// Whether it is an ICMS/IPI file of that layout or a later one.
    bool icmsDesde(int versao) const { return !Contribuicoes && Versao >= versao; }
    bool cumulativa() const { return CodIncTrib == Incidencia::Cumulativa; }
    /// The one fiscal printer in the file; empty for all.
    QString soDoEcf() const { return opcoes.ModoPaf ? opcoes.SerialEcf.trimmed() : QString(); }

    /// The store, the period's first day and the day after its last: `$1`, `$2` and `$3` of most queries.
    Parametros lojaEPeriodo(int filial, const Parametros& outros = {}) const;
    /// Shows how far a list has gone, when it is time to.
    void informa(const QString& texto, qsizetype feitos, qsizetype total);
    /// Block C, D or F: each store that has data, under its own opening record in Contribuições.
    void blocoPorFilial(char letra, bool (t0140::*temDados)() const, const std::function<void(const t0140&)>& conteudo);

    Banco& banco;
    const OpcoesSped& opcoes;
    EscritorSped& arquivo;
    const bool Contribuicoes = opcoes.Contribuicoes;
    const QDate DataIni = opcoes.inicio, DataFim = opcoes.fim;
    const tContribuinte contribuinte;
    const int Versao;
    const Incidencia CodIncTrib;
    /// Whose carried credits, reversals, FECP and cards count: nobody's in a sample file.
    const int filialDosSaldos;

    std::vector<t0140> Lista0140;
    QStringList listaErros;
    QDate dataDoInventario;
    QList<tEst_Inventario> inventario, RegK200;
    QMap<QString, t1600> Reg1600; ///< By CNPJ.
    RitmoDoAndamento ritmo;
};

// Bloco0.cpp
void p0140(GeracaoSped& sped);
void sBloco0(GeracaoSped& sped);
[[noreturn]] void RecusaItemSemCadastro(int produto);

// Notas.cpp
void pC100(GeracaoSped& sped, t0140& loja);
void sC100(GeracaoSped& sped, const t0140& loja);

// Consumidor.cpp
void pC350(GeracaoSped& sped, t0140& loja);
void sC350(GeracaoSped& sped, const t0140& loja);

// Cupons.cpp
void pC400(GeracaoSped& sped, t0140& loja);
void sC400(GeracaoSped& sped, const t0140& loja);

// Servicos.cpp
void pC500(GeracaoSped& sped, t0140& loja);
void sC500(GeracaoSped& sped, const t0140& loja);
void pD100(GeracaoSped& sped, t0140& loja);
void pD500(GeracaoSped& sped, t0140& loja);
void sD000(GeracaoSped& sped);

// BlocoE.cpp
void sBlocoE(GeracaoSped& sped);

// BlocoF.cpp
void pF110_fEscrit(GeracaoSped& sped, t0140& loja);
/// Takes a return's items off the cumulative contributions, when they come back from a company.
void pF700_fEscrit(t0140& loja, const tEscrit_Registro& entrada);
void sF000(GeracaoSped& sped);

// Estoque.cpp
void pH001(GeracaoSped& sped);
void sH001(GeracaoSped& sped);
void pK001(GeracaoSped& sped);
void sK001(GeracaoSped& sped);

// Cartoes.cpp
void p1600(GeracaoSped& sped);
/// Block 1 of an ICMS/IPI file.
void s1001(GeracaoSped& sped);
