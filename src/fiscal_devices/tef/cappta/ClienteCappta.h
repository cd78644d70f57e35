#pragma once

#include "fiscal_devices/tef/ClienteTef.h"
#include "fiscal_devices/tef/DialogosTef.h"

#include <variant>

/// What the Cappta server reports while an operation runs. A denial or an approval ends it.
namespace cappta {

struct Mensagem {
    QString texto;
};

struct Pergunta {
    QString texto;
};

struct Transacao {
    QString controle;
    QString bandeira;
    QString adquirente;
    QDateTime data;
    Currency valor;
};

struct PerguntaLista {
    QString texto;
    QList<Transacao> transacoes;
};

struct Negada {
    int codigo = 0;
    QString motivo;
};

struct Aprovada {
    QString autorizacao;
    QString viaCliente;
    QString viaLoja;
    QString nomeDaBandeira;
    int bandeira = 0;
};

/// The empty one means that there is no news yet.
using Iteracao = std::variant<std::monostate, Mensagem, Pergunta, PerguntaLista, Negada, Aprovada>;

} // namespace cappta

/// A connection to the Cappta server, which talks to the network and the PIN pad. Calls answer 0 for success.
class ClienteCappta {
public:
    virtual ~ClienteCappta() = default;

    /// 2 means that the server is still starting.
    virtual int autentica(const QString& cnpj, int pdv, const QString& chave) = 0;
    /// Opens a session of up to that many payments, and answers its number.
    virtual int abreSessao(int pagamentos) = 0;
    virtual int confirmaPagamentos() = 0;
    virtual int desfazPagamentos() = 0;

    virtual int pagaDebito(Currency valor) = 0;
    virtual int pagaCredito(Currency valor, const ParcelamentoTef& parcelamento) = 0;
    virtual int estorna(const QString& senha, const QString& controle) = 0;
    virtual int reimprime(const QString& controle, ViaTef via) = 0;
    virtual int reimprimeUltimo(ViaTef via) = 0;

    virtual cappta::Iteracao proximaIteracao() = 0;
    virtual int responde(const QString& resposta, bool cancelada) = 0;
};
