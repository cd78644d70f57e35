#pragma once

#include "platform/Resultado.h"

/// What a text of a drawn layout prints, in the language that docs/labels.md describes.
class Expressao {
public:
    /// Throws `Erro` when the text is not an expression.
    explicit Expressao(const QString& texto);

    /// Counts one more printed record in its SUM and COUNT.
    void acumula(const Linha& registro);
    /// With an unknown name in it, the text holds "UNKNOW" and that name.
    QString texto(const Linha& registro) const;

    struct No;

private:
    std::shared_ptr<No> m_raiz;
    std::vector<std::shared_ptr<No>> m_totais;
};

/// A field as layouts print it when they give it no format. An unknown name throws.
QString TextoDoCampo(const Linha& registro, const QString& campo);

/// A field read as an amount. An unknown name, or a text that is no number, throws.
Currency ValorDoCampo(const Linha& registro, const QString& campo);
