#pragma once

#include "platform/Http.h"

#include <QUrl>

#include <functional>
#include <optional>

/// Whether it has 44 digits, with a state, a month, an issuer and a check digit that can be.
bool ChaveDeAcessoValida(const QString& chave);

/// Ends the operation, with the reason, while no portal is configured.
void ExigePortalConfigurado();

/// One visit to the national portal, which shows an invoice to whoever has its key and reads a captcha. Its cookies end
/// with it. What goes wrong is told to the operator and ends the operation; the screen stays alive while it waits.
class ConsultaAoPortal {
public:
    /// Told of each page asked for, with the most that a lookup may need.
    using Progresso = std::function<void(int feitas, int maximo)>;

    explicit ConsultaAoPortal(Progresso progresso = {});

    /// Loads the page that takes the key, and its captcha.
    void abre();
    /// The image to be answered; empty when there is none.
    QString arquivoDoCaptcha() const { return m_captcha; }
    /// Answers the file that holds the invoice. A wrong answer leaves a new captcha.
    QString consulta(const QString& chave, const QString& resposta);

private:
    RespostaHttp navega(const std::function<RespostaHttp()>& pedido);
    RespostaHttp carrega(const QString& caminho);
    void leFormulario(const RespostaHttp& pagina);
    void DownloadFile(const QString& caminho, const QString& arquivo);

    const Progresso m_progresso;
    const QUrl m_portal;
    Http m_http;
    int m_paginas = 0;
    QString m_formulario;            ///< The address that takes the key.
    QMap<QString, QString> m_campos; ///< What that page submits.
    QString m_captcha;
};
