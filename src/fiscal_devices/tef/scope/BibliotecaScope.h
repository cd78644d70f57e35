#pragma once

#include "fiscal_devices/tef/DialogosTef.h"

#include <QList>

/// What `ScopeStatus` answers. From `primeiraColeta` to `ultimaColeta` the library waits for `ScopeResumeParam`; any
/// value not named here is the error that ended the transaction.
namespace scope {

inline constexpr int sucesso = 0;
inline constexpr int emAndamento = 0xFE00;
inline constexpr int dadoInvalido = 0xFF10; ///< Of `ScopeResumeParam`: the collection goes on.

inline constexpr int primeiraColeta = 0xFC00;
inline constexpr int cartao = 0xFC00;
inline constexpr int imprimeCupom = 0xFC02;
inline constexpr int imprimeCheque = 0xFC08;
inline constexpr int senha = 0xFC11;
inline constexpr int imprimeConsulta = 0xFC1B;
inline constexpr int valorDaRecarga = 0xFC2E;
inline constexpr int imprimeCupomParcial = 0xFC46;
inline constexpr int cartaoDeNovo = 0xFC6C;
inline constexpr int operadoraDaRecarga = 0xFC70;
inline constexpr int cartaoDigitado = 0xFC85;
inline constexpr int cartaoNoPinPad = 0xFCFC;
inline constexpr int coletaEmAndamento = 0xFCFD;
inline constexpr int informacao = 0xFCFE;
inline constexpr int ultimaColeta = 0xFCFF;

/// The fields of a finished transaction.
enum class Campo {
    Valor = 2, ///< In cents.
    Autorizacao = 0x100,
    Parcelas = 0x1000,
    Bandeira = 0x40000,
    Rede = 0x400000,
    NomeDaBandeira = 0x800000,
};

constexpr bool handleValido(int handle)
{
    return handle > 0xFFFF;
}

struct PinPad {
    bool configurado = false;
    bool exclusivo = false; ///< The library opens it by itself.
    int porta = 0;
};

struct Cheque {
    QString banco;
    QString agencia;
    QString numero;
    QString valor;
    QString bomPara;
    QString autorizadora;
    QString municipio;
};

struct Cupom {
    QString cabecalho;
    QString cliente;
    QString loja;
    QString reduzido; ///< Empty when there is none.
};

struct ValoresRecarga {
    struct Fixo {
        QString valor;
        QString bonus;
        QString custo;
    };
    struct Faixa {
        QString minimo;
        QString maximo;
    };

    QChar tipo; ///< V variable, F fixed, anything else both.
    Faixa limites;
    QList<Fixo> valores;
    QString promocao;
    QList<Faixa> faixas;
};

struct OperadoraRecarga {
    int codigo = 0;
    QString nome;
};

} // namespace scope

/// The card service's client library, which talks to the network and the PIN pad. Calls answer 0 for success, and
/// amounts are cents in digits.
class BibliotecaScope {
public:
    virtual ~BibliotecaScope() = default;

    virtual int ScopeOpen(const QString& modo, const QString& empresa, const QString& filial, const QString& pdv) = 0;
    virtual int ScopeAbreSessaoTEF() = 0;
    /// Confirms or undoes every transaction of the session, or of the one that a stop of the till left open.
    virtual int ScopeFechaSessaoTEF(bool confirmar, bool& anteriorDesfeita) = 0;
    virtual int ScopeSetAplColeta() = 0;
    virtual int ScopeConfigura(int opcao, int valor) = 0;
    virtual int ScopeValidaInterfacePP(int interface) = 0;
    virtual int ScopeConsultaPP(scope::PinPad& pinPad) = 0;
    virtual int ScopePPOpen(int porta) = 0;

    virtual int ScopeCompraCartaoCredito(const QString& valor, const QString& taxa) = 0;
    virtual int ScopeCompraCartaoDebito(const QString& valor) = 0;
    virtual int ScopeCancelamento(const QString& valor, const QString& taxa) = 0;

    virtual int ScopeStatus() = 0;
    /// Fills the four lines and the display flags.
    virtual int ScopeGetParam(int estado, TelaScope& tela) = 0;
    virtual int ScopeResumeParam(int estado, const QString& dados, AcaoScope acao) = 0;
    virtual int ScopeGetLastMsg(TelaScope& tela) = 0;

    virtual int ScopeGetCheque(scope::Cheque& cheque) = 0;
    virtual int ScopeGetCupomEx(scope::Cupom& cupom) = 0;
    virtual int ScopeRecuperaValoresRecCel(int formato, scope::ValoresRecarga& valores) = 0;
    virtual int ScopeRecuperaOperadorasRecCel(int formato, QList<scope::OperadoraRecarga>& operadoras) = 0;
    /// Of the last transaction (0) or of the running one (9).
    virtual int ScopeObtemHandle(int qual) = 0;
    virtual QString ScopeObtemCampoExt(int handle, scope::Campo campo) = 0;
};
