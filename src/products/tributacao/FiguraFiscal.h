#pragma once

#include "platform/Currency.h"
#include "platform/Http.h"

/// One tax classification of a product, as the provider gives it.
struct tProdutoFiguraFiscal {
    QString Ncm;
    QString NomeSegmento;
    QString DescricaoNcm;
    Currency IcmsSaida; ///< The provider's "18.00" reads as 1800, and so do the other amounts.
    QString IcmsCstSaida;
    Currency Ipi;
    QString CodCest;
    QString IcmsSituacao;
    QString PisCofinsCstEntrada;
    QString PisCofinsCstSaida;
    Currency PisEntrada;
    Currency CofinsEntrada;
    int NaturezaReceita = 0;
    QString Erro; ///< Why the provider gave no classification; empty when it did.

    Currency AliquotaIcms() const { return IcmsSaida / 100; }
};

/// `TipoIntegracaoFiscal`: 1 and 2 are web services, and with 3 files are exchanged with a program beside ours.
inline constexpr int integracaoPorArquivo = 3;

enum class ConsultaFiscal { CodBarras, Ncm, Data, Cest, Natureza, CodTribut, CodInterno };

/// The client of the tax-classification provider.
class tCtrlFiguraFiscal {
public:
    explicit tCtrlFiguraFiscal(const OpcoesRede& rede = {})
        : m_http(rede)
    {
    }

    /// Asks the provider and answers `Resultado`. A provider that cannot be reached or understood throws.
    /// An exchange of files only shows the operator what came back.
    const tProdutoFiguraFiscal& Consulta(ConsultaFiscal tipo, const QString& valor);

    tProdutoFiguraFiscal Resultado;         ///< The last classification of the last query, or its error.
    QList<tProdutoFiguraFiscal> Resultados; ///< Every classification of every query, in order.

private:
    RespostaHttp RequisicaoGet(const QString& url);
    void LerXml(const RespostaHttp& resposta);

    Http m_http;
};
