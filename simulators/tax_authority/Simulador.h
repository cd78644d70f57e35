#pragma once

#include "simulators/tax_authority/Sefaz.h"
#include "simulators/tax_authority/ServidorHttps.h"

#include <QTimer>

/// The authority, the archive service and the Integrador, all working from one folder. The file "modo" there, read at
/// each request, tells the authority how to fail; docs/simulators.md lists the modes.
class Simulador {
public:
    enum class Ambientes { SoHomologacao, Todos };

    Simulador(const QString& pasta, Cadastro cadastro, const QString& pastaDeEsquemas, Ambientes ambientes);

    /// Starts serving on loopback, on a free port when given 0, and answers the address.
    QString inicia(quint16 porta);

private:
    struct Modo {
        QString nome;
        int numero = 0;
    };

    Modo modo() const;
    void mudaModo(const QString& nome) const;
    RespostaDoServidor atende(const PedidoHttp& pedido);
    RespostaDoServidor atendeSefaz(const PedidoHttp& pedido);

    QString m_pasta;
    Cadastro m_cadastro;
    Sefaz m_sefaz;
    ServidorHttps m_servidor;
    QTimer m_vigiaDoIntegrador;
};
