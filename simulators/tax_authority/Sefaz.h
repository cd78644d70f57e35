#pragma once

#include "platform/EsquemaXml.h"
#include "simulators/tax_authority/Cadastro.h"
#include "simulators/tax_authority/Livro.h"

#include <map>

/// A state's services for one model of note. Each takes the root element of a request and answers the reply's.
class Sefaz {
public:
    enum class Modelo { NFCe, NFe };

    /// With no folder of official schemas, requests are not validated against them.
    Sefaz(const QString& pasta, const Cadastro& cadastro, const QString& pastaDeEsquemas, Modelo modelo = Modelo::NFCe);

    /// By the name of the request's root. `servicoParado` answers 108, and a `rejeicaoForcada` refuses every note
    /// and, of an NF-e, every event and voiding.
    QString atende(NoXml pedido);

    /// Refuses what was meant for the real authority.
    bool soHomologacao = false;
    bool servicoParado = false;
    int rejeicaoForcada = 0;
    bool denegacaoForcada = false;

private:
    void confereEsquema(NoXml pedido);
    void exigeSemRecusaForcada() const;
    QString autorizacao(NoXml lote);
    QString autoriza(NoXml nfe);
    QString recibo(NoXml pedido);
    QString consulta(NoXml pedido);
    QString evento(NoXml lote);
    const Assento& notaDoEvento(NoXml infEvento) const;
    QString cancela(NoXml evento);
    QString corrige(NoXml evento);
    QString inutilizacao(NoXml pedido);

    const Modelo m_modelo;
    const Cadastro& m_cadastro;
    Livro m_livro;
    std::map<QString, EsquemaXml> m_esquemas;
};
