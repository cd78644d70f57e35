#pragma once

#include "simulators/tax_authority/ServidorHttps.h"

/// The national portal's lookup, showing the invoices of the folder's "notas/". Each visitor has a session, whose
/// captcha is good for one answer. The file "modo", read at each request, tells it how to fail; docs/simulators.md
/// lists the modes.
class PortalSimulado {
public:
    explicit PortalSimulado(const QString& pasta);

    RespostaDoServidor atende(const PedidoHttp& pedido);

private:
    struct Sessao {
        QString estado; ///< The hidden field that must come back with the form.
        QString captcha;
        QString nota; ///< The file that it was granted.
    };

    RespostaDoServidor responde(const PedidoHttp& pedido, Sessao& sessao);
    RespostaDoServidor formulario(Sessao& sessao, const QString& aviso = {});
    RespostaDoServidor consulta(const QByteArray& corpo, Sessao& sessao);
    RespostaDoServidor mostraNota(const Sessao& sessao) const;
    QString arquivoDaChave(const QString& chave) const;
    QString modo() const;

    const QString m_pasta;
    QHash<QString, Sessao> m_sessoes;
};
