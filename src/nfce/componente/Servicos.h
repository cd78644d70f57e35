#pragma once

#include "nfce/document/Versoes.h"

/// How a request is wrapped for the Integrador.
enum class PedidoIntegrador { ComChave, SemChave, Evento };

/// One of the authority's web services.
struct ServicoSefaz {
    /// What is assumed where the address file is silent.
    struct PadraoSoap {
        QString wsdl;
        QString operacao;
        QString resultTag;
    };
    struct TiposDeLog {
        QString pedido;
        QString resposta;
    };

    QString chave;      ///< Of its address, less the final "4" or "3".
    QString sufixoSoap; ///< Of its keys SoapAction, ResultTag and TargetNamespace.
    QString envelope;
    PadraoSoap atual;
    PadraoSoap antigo; ///< Before `vm60`.
    TiposDeLog logs;

    QString metodoIntegrador;
    PedidoIntegrador pedidoIntegrador;
    TiposDeLog logsIntegrador;

    const PadraoSoap& padrao(TVersaoManual versao) const { return versao == vm60 ? atual : antigo; }
};

extern const ServicoSefaz servicoAutorizacao;
extern const ServicoSefaz servicoAutorizacaoZip;
extern const ServicoSefaz servicoEvento;
extern const ServicoSefaz servicoConsulta;
extern const ServicoSefaz servicoInutilizacao;
extern const ServicoSefaz servicoStatus;

/// The result element of a SOAP reply; anything else is returned as it came.
QString ExtrairRetorno(const QString& resposta);

/// A signed text as the authority takes it: on one line, with no XML declaration.
QString NormalizarAssinatura(QString xml);
