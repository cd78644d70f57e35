#include "platform/TransacaoDesfeita.h"

#include "platform/Banco.h"

namespace {

/// Still a failure of the server to whoever tries again.
class ErroSQLRelatado : public ErroSQL {
public:
    explicit ErroSQLRelatado(const ErroSQL& erro)
        : ErroSQL(erro)
        , m_texto(TextoDaTransacaoDesfeita(erro.mensagem()).toStdString())
    {
    }

    const char* what() const noexcept override { return m_texto.c_str(); }

private:
    std::string m_texto;
};

} // namespace

QString TextoDaTransacaoDesfeita(const QString& motivo)
{
    return ("Falha no processamento da transação atual.\n" + motivo).trimmed();
}

void RelataTransacaoDesfeita(const Erro& erro)
{
    // An outer transaction that fails with an inner one has nothing to add.
    if (dynamic_cast<const ConexaoPerdida*>(&erro) || erro.mensagem().startsWith(TextoDaTransacaoDesfeita()))
        throw;
    if (const auto* doServidor = dynamic_cast<const ErroSQL*>(&erro))
        throw ErroSQLRelatado(*doServidor);
    throw Erro(TextoDaTransacaoDesfeita(erro.mensagem()));
}
