/*
 * Registers a correction letter for an issued invoice at the tax authority, through text files
 * exchanged with the transmitter. `EnviaCCe` checks the key and the text, `registra` reserves the
 * invoice and numbers the letter, and `transmite` carries out one exchange, which may be repeated
 * under a higher number. The letter enters `fc_cce` only after acceptance, and that table is also
 * what the next number is counted from.
 */
#include "nfe/envio/CartaDeCorrecao.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/TextosNFe.h"
#include "nfe/envio/Ambiente.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "nfe/envio/Troca.h"
#include "nfe/envio/txt/Textos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

const QString condicoesDeUsoDaCCe =
    "A Carta de Correção é disciplinada pelo § 1º-A do art. 7º do Convênio S/N, de 15 de dezembro de 1970 e pode ser "
    "utilizada para regularização de erro ocorrido na emissão de documento fiscal, desde que o erro não esteja "
    "relacionado com: I - as variáveis que determinam o valor do imposto tais como: base de cálculo, alíquota, "
    "diferença de preço, quantidade, valor da operação ou da prestação; II - a correção de dados cadastrais que "
    "implique mudança do remetente ou do destinatário; III - a data de emissão ou de saída.";

namespace {

// Both limits apply to the text as `TextoNFe` returns it: the upper one is handed to that call,
// the lower one is checked on its result.
constexpr int menorCorrecao = 15;
constexpr int maiorCorrecao = 1000;
constexpr int ultimaSequencia = 20;
// Either code counts as acceptance: the letter is then stored and its answer file stays in the
// return folder.
const QStringList cStatsDeAceite{"135", "136"};
const QString cStatEventoRepetido = "573";

struct Carta {
    int nota;
    QString chave;
    QString texto;
    QDateTime momento;
    int lote;
    int sequencia;
};

/// Nothing when the transmitter failed, which is shown.
std::optional<Parecer> transmite(const PastasDoTransmissor& pastas, const Carta& carta)
{
    // Key and two-digit number together name the request and its answer, so letter 3 ends in "03"
    // and a retry under 4 can't pick up the answer to 3.
    const QString nome = carta.chave + ComZeros(2, carta.sequencia);
    const QString sequencia = QString::number(carta.sequencia);
    const Respostas respostas{
        pastas.retorno + nome + "-ret-env-cce.xml",
        {pastas.retorno + carta.chave + "-ret-env-cce.err", pastas.retorno + nome + "-ret-env-cce.err"}};
    // The issuer's data is cut out of the key itself: `left(2)` gives the state, and `mid(6, 14)`
    // skips six digits and takes the 7th to the 20th as CNPJ.
    const QStringList linhas{"idLote|" + QString::number(carta.lote),
                             "evento|" + sequencia,
                             "cOrgao|" + carta.chave.left(2),
                             "tpAmb|" + QString::number(NfeTipoAmbiente()),
                             "CNPJ|" + carta.chave.mid(6, 14),
                             "chNFe|" + carta.chave,
                             "dhEvento|" + DataHoraNFe(carta.momento),
                             "tpEvento|110110",
                             "nSeqEvento|" + sequencia,
                             "verEvento|1.00",
                             "descEvento|Carta de Correcao",
                             "xCorrecao|" + carta.texto};
    MsgStatus("Aguardando retorno do WebService (CC-e) ...");
    if (!PedeAoTransmissor(PedidoEmTexto(pastas.envio + nome + "-env-cce.txt", linhas), respostas)) {
        MsgAtencao("Falha ao registrar a Carta de Correção da NF-e.\n" + respostas.leErro());
        return std::nullopt;
    }
    const Parecer parecer = ParecerDoDocumento(respostas.sucesso);
    // Runs after the answer has been read, since it deletes the file.
    if (!cStatsDeAceite.contains(parecer.cStat))
        respostas.apaga();
    return parecer;
}

bool registra(Banco& banco, int nota, const QString& chave, const QString& texto)
{
    const PastasDoTransmissor pastas = ConfiguraUniNFe(banco, nota);
    const NotaEmEnvio reserva(banco, nota);
    const StatusEmCurso status("Enviando a carta de correção...");
    // Moment and lot are taken once and shared by every retry; only the number changes. It is the
    // count of stored letters plus one, so an invoice with two letters starts at 3.
    Carta carta{.nota = nota,
                .chave = chave,
                .texto = texto,
                .momento = Agora(),
                .lote = PegaProximoNumero(banco, "LOTECCE"),
                .sequencia = banco.escalar("SELECT count(*) + 1 FROM fc_cce WHERE codnf = $1", {nota}).inteiro()};
    // With two letters stored and three known to the authority, the first try goes as 3, is
    // answered 573, and the second goes as 4. Any other answer, a transmitter failure or passing
    // `ultimaSequencia` ends the retries; in the last case the 573 is shown as a refusal.
    std::optional<Parecer> parecer = transmite(pastas, carta);
    // The authority counts a letter whose answer never reached us. The new one replaces it, under the next number.
    while (parecer && parecer->cStat == cStatEventoRepetido && ++carta.sequencia <= ultimaSequencia)
        parecer = transmite(pastas, carta);
    // `transmite` has already told the operator why.
    if (!parecer)
        return false;
    if (!cStatsDeAceite.contains(parecer->cStat)) {
        MsgAtencao("Falha ao solicitar a Carta de Correção.\n\nCódigo de Retorno da SEFAZ:  " + parecer->cStat + "\n"
                   + parecer->motivo);
        return false;
    }
    // A refused letter never gets here, so it uses up no number in the count above.
    banco.insere("fc_cce",
                 {{"codnf", nota},
                  {"lote", carta.lote},
                  {"tpamb", NfeTipoAmbiente()},
                  {"dhevento", carta.momento},
                  {"xcorrecao", texto},
                  {"nprot", parecer->protocolo},
                  {"coduser", CodUsuarioLogado()}});
    return true;
}

} // namespace

// The latest letter is the one with the highest lot. An invoice without letters still comes back,
// with a null `xcorrecao`, and so does one without a matching client.
Linha NotaParaCCe(Banco& banco, int nota)
{
    const auto linha = banco.linha(
        R"(SELECT f.numero, f.emissao, c.nome, f.totnf, f.nfe_key,
                  (SELECT xcorrecao FROM fc_cce WHERE codnf = f.codigo ORDER BY lote DESC LIMIT 1) AS xcorrecao
           FROM fc_nf f LEFT JOIN cliente c ON c.codigo = f.resp WHERE f.codigo = $1)",
        {nota});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    return *linha;
}

bool EnviaCCe(Banco& banco, int nota, const QString& correcao)
{
    const QString chave = NotaParaCCe(banco, nota)["nfe_key"].texto().trimmed();
    if (chave.isEmpty())
        AbortaComMsg("Chave da NF-e não informado ou inválido.");
    const QString texto = TextoNFe(correcao, maiorCorrecao);
    if (texto.isEmpty())
        AbortaComMsg("Descrição da correção não informado.");
    if (texto.size() < menorCorrecao)
        AbortaComMsg("A descrição da correção deve ser formado por 15 caracteres.");
    if (!registra(banco, nota, chave, texto))
        return false;
    // Must follow `registra`, as the preview is of the latest letter and this one has only now
    // been stored.
    ImprimeUltimaCCe(banco, nota);
    return true;
}
