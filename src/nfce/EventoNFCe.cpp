/*
 * Records the state of a sale's NFC-e through a database function and reads back the latest row as
 * an EventoNFCe.
 */
#include "nfce/EventoNFCe.h"

#include "core/Sessao.h"
#include "core/fiscal/AmbienteNFe.h"
#include "platform/Relogio.h"

void usp_IncEvento_Nfce(Banco& banco, const EventoNFCe& evento)
{
    // The values are matched by position, and the number comes before the series, unlike in the
    // struct.
    banco.enfileira("SELECT usp_IncEvento_Nfce($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11)",
                    {evento.homologacao ? AmbienteGravado::homologacao : AmbienteGravado::producao,
                     evento.chave.trimmed(), evento.dataHora.isValid() ? evento.dataHora : Agora(),
                     evento.nProt.trimmed(), evento.cStat.trimmed(), evento.xMotivo.trimmed(), evento.numero,
                     evento.serie, evento.registro.trimmed(), CodUsuarioLogado(), evento.venda});
}

std::optional<EventoNFCe> EventoDaVenda(Banco& banco, int venda)
{
    // PostgreSQL sorts nulls first in descending order; without NULLS LAST an undated row would
    // win over the newest dated one.
    const auto linha =
        banco.linha("SELECT * FROM eventos_nfce WHERE codvnd = $1 ORDER BY datahora DESC NULLS LAST LIMIT 1", {venda});
    if (!linha)
        return std::nullopt;
    const Linha& evento = *linha;
    return EventoNFCe{.venda = venda,
                      .registro = evento["registro"].texto(),
                      .homologacao = evento["ambiente"].texto() == AmbienteGravado::homologacao,
                      .chave = evento["chave"].texto(),
                      .nProt = evento["nprot"].texto(),
                      .cStat = evento["cstat"].texto().trimmed(),
                      .xMotivo = evento["xmotivo"].texto(),
                      .serie = evento["serie"].inteiro(),
                      .numero = evento["numero"].inteiro(),
                      .dataHora = evento["datahora"].dataHora()};
}
