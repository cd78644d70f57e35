#pragma once

#include "fiscal_devices/tef/discado/ArquivoTef.h"

/// The file exchange's keys of `prn_conf.ini`, each under its name.
struct ConfigTefDiscado {
    QString TefDirReq;  ///< Ends in "/".
    QString TefDirResp; ///< Ends in "/".
    QString TEF706 = "0";
    bool TEFCHQ = false;
    bool TEFDISCADO = false;
    bool TefCupomResumido = false;
};

/// Nothing, after a warning, when either folder is missing.
std::optional<ConfigTefDiscado> ConfiguraTefDiscado();

/// Whose a reply kept in the program folder is.
enum class DonoDaResposta {
    Venda,  ///< `INTPOS.001`, `INTPOS.002`...: it shares the fate of the sale, or was decided like one.
    Ninguem ///< `INTPOS.D01`...: it came late, or from the provider's menu with no receipt out yet, and is undone.
};

/// The card manager, a program of its own, as seen through its two folders. Replies still to be confirmed or undone
/// are kept in the program folder, where they outlast a stop of the till.
class GerenciadorTef {
public:
    explicit GerenciadorTef(ConfigTefDiscado config)
        : m_config(std::move(config))
    {
    }

    const ConfigTefDiscado& config() const { return m_config; }

    /// Hands over a request and waits for its acknowledgement. Answers its number; 0, after a warning, without one.
    int EnviaRequisicaoTef(const QString& comando, const ArquivoTef& campos = {});
    bool VerificaTefAtivo() { return EnviaRequisicaoTef("ATV") > 0; }
    /// The whole reply to that request, left in its folder; nothing when the cashier gave up waiting.
    std::optional<ArquivoTef> aguardaResposta(int id);
    /// What stands in the reply folder now.
    ArquivoTef resposta() const { return ArquivoTef::le(arquivoDaResposta()); }

    /// Moves the reply to the program folder, and answers the copy's name.
    QString CopiaRespostaTef(DonoDaResposta dono);
    /// Makes a copy the sale's.
    static void passaParaVenda(const QString& copia);
    void apagaResposta();
    /// Clears the reply folder of a whole reply that nobody waits for, keeping it when it has to be undone.
    void recolheResposta(const ArquivoTef& avulsa);
    /// The kept replies, oldest first.
    static QStringList copias(DonoDaResposta dono);

private:
    QString arquivoDaResposta() const { return m_config.TefDirResp + "INTPOS.001"; }
    bool pastasExistem() const;
    bool aguardaStatus(int id) const;

    ConfigTefDiscado m_config;
};
