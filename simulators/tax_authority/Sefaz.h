#pragma once

#include "platform/EsquemaXml.h"
#include "simulators/tax_authority/Cadastro.h"
#include "simulators/tax_authority/Livro.h"

#include <map>

/// A state's five NFC-e services. Each takes the root element of a request and answers the reply's.
class Sefaz {
public:
    /// With no folder of official schemas, requests are not validated against them.
    Sefaz(const QString& pasta, const Cadastro& cadastro, const QString& pastaDeEsquemas);

    /// By the name of the request's root. `servicoParado` answers 108, and a `rejeicaoForcada` refuses every note.
    QString atende(NoXml pedido);

    bool servicoParado = false;
    int rejeicaoForcada = 0;

private:
    void confereEsquema(NoXml pedido);
    QString autorizacao(NoXml lote);
    QString autoriza(NoXml nfe);
    QString consulta(NoXml pedido);
    QString evento(NoXml lote);
    QString cancela(NoXml evento);
    QString inutilizacao(NoXml pedido);

    const Cadastro& m_cadastro;
    Livro m_livro;
    std::map<QString, EsquemaXml> m_esquemas;
};
