/*
 * Issues a till sale's note from the off-line tables, choosing between sending it at once and
 * keeping it in contingency. An emission goes from `EmiteNFCe` to `emite`, which returns a key
 * already authorised, sends through `envia`, or keeps the signed note; `envia` turns to
 * `caiEmContingencia` when the sending throws. `m_proximaTentativa` links these steps: it is valid
 * only while contingency is on, and holds the moment until which sales do not try the authority.
 * The overrides serve the base class, giving it the note's text and writing each outcome to the
 * sale's row.
 */
#include "nfce/NFCeDbf.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/fiscal/AmbienteNFe.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/Destinatario.h"
#include "offline/FilialOffLine.h"
#include "offline/TributosDoCaixa.h"
#include "platform/Rede.h"
#include "platform/Relogio.h"

namespace {

/// How long the cashier is spared the wait for an authority that has just failed.
constexpr int segundosEmContingencia = 5 * 60;
/// Sooner than a sale would ask, so that no customer waits for the answer.
constexpr int segundosEntreSondagens = 3 * 60;
/// An authority that failed minutes ago must answer at once to be tried again.
constexpr int esperaDaSondagemMs = 3000;

Erro vendaAusente(int codigo)
{
    return Erro(QString("Falha em tNFCeDbf.CarregaDataSet.\nRegistro de Venda nº %1 não encontrado.").arg(codigo));
}

// The item is taken by value, so taxes filled in here stay out of the caller's row.
ItemDaNota itemDaNota(ItemDbf item, const tMdlFilial& loja)
{
    if (SemTributosGravados(item))
        TributaItem(item, loja.isSimplesNacional());
    // With `ibpt_aprox` 30.00, `subtotal` 100.00 and `basenfce` 90.00, the approximate tax is 30 ×
    // 90 / 100 = 27.00. A zero subtotal gives zero, which avoids the division.
    return {.produto = item.codigo,
            .nome = item.nome,
            .ean = item.ean,
            .un = item.un,
            .ncm = item.ncm,
            .cest = item.cest,
            .quant = item.quant,
            .unitario = item.venda,
            .base = item.basenfce,
            .icms = IcmsDoCaixa(item),
            .tributos = {item.codtrib, item.cfop.toInt(), {item.cstsaida, item.aliqpis, item.aliqcofins}},
            // The stored tax is that of the price before the sale's discount.
            .tributosAproximados =
                item.subtotal == 0 ? Currency() : RoundToCurr(2, item.ibpt_aprox * item.basenfce / item.subtotal)};
}

DestinatarioDaNota destinatarioOffLine(BaseOffLine& dmECF, int codigo)
{
    // An unknown code gives an empty recipient and not an error, so the note can still be built.
    const auto cliente = dmECF.cliente.localiza(&ClienteDbf::codigo, codigo);
    if (!cliente)
        return {};
    return {.nome = cliente->nome,
            .cpfCnpj = cliente->cpfcgc,
            .fone = cliente->fone1,
            .endereco = cliente->endereco,
            .numero = cliente->numero,
            .complemento = cliente->complem,
            .bairro = cliente->bairro,
            .cep = cliente->cep,
            .cidade = {.nome = cliente->cidade, .uf = cliente->estado, .ibge = cliente->ibge}};
}

/// An authority that is simply not answering needs nobody's attention: the contingency mark says it all.
bool simplesQueda(const Erro& falha)
{
    // A failure that is not of the network gives a null pointer here, and so counts as one to be
    // shown, like an untrusted or refused connection.
    const auto* deRede = dynamic_cast<const ErroRede*>(&falha);
    return deRede && deRede->falha() != FalhaRede::NaoConfiavel && deRede->falha() != FalhaRede::Recusada;
}

} // namespace

bool tNFCeDbf::EmiteNFCe(const EmissaoNFCe& emissao)
{
    const QString daLoja = LerConfig("PdvMsgNfce").trimmed();
    // Each piece ends in " | ", so they can simply be joined: "A | " with a shop message "B" gives
    // "A | B | ".
    m_infCpl = emissao.infCpl + (daLoja.isEmpty() ? QString() : daLoja + " | ");
    QString chave;
    // If `emite` throws, the key stays empty, and that is what makes the answer false.
    Protege([&] { chave = emite(emissao.venda); });
    m_recebimento = {chave, emissao.troco, emissao.recebido};
    return !chave.isEmpty();
}

QString tNFCeDbf::emite(int venda)
{
    // Comes before the certificate and the network, so asking again for an authorised sale needs
    // neither. A cancelled or voided note makes `jaAutorizada` throw, and no second one is issued.
    if (const VendaDbf gravada = LocalizaVenda(venda); jaAutorizada(gravada.nfce_cstat))
        return gravada.nfce_chave;
    exigeCertificado();
    // With contingency raised at 10:00, a sale at 10:03 asks nothing and is kept, while one at
    // 10:05 or later asks again, waiting three seconds at most.
    if (!m_proximaTentativa.isValid() || m_proximaTentativa <= Agora()) {
        const Servico servico = m_proximaTentativa.isValid() ? consultaStatus(esperaDaSondagemMs) : consultaStatus();
        // Only a lack of internet or of any answer starts contingency here. In any other state the
        // mark comes down and the note is sent, so that the sending itself decides.
        atuStatContingencia(servico == Servico::SemInternet || servico == Servico::ForaDeAlcance);
    }
    const Nota nota = PreparaNFCe(venda, m_proximaTentativa.isValid());
    // The note's own flag is tested, since `PreparaNFCe` may also set it because of the series,
    // with the till outside contingency.
    if (!nota.emContingencia)
        return envia(venda, nota);
    guardaEmContingencia(venda, nota);
    return nota.chave;
}

QString tNFCeDbf::envia(int venda, const Nota& nota)
{
    Veredito veredito;
    try {
        veredito = EnviaNFCe(venda, nota);
    } catch (const Erro& falha) {
        return caiEmContingencia(venda, nota, falha);
    }
    // The authority has judged the note: a failure from here on is shown, and changes nothing of that.
    const EventoNFCe& evento = veredito.evento;
    // Only an authorised note goes on to the archive, and only after its outcome is recorded.
    Protege([&] {
        if (concluiEnvio(nota, veredito) && tConfig::GuardaNotasNFCe())
            entregaAGuardaNotas(evento.chave);
    });
    return CStatAutorizado(evento.cStat) ? evento.chave : QString();
}

QString tNFCeDbf::caiEmContingencia(int venda, const Nota& enviada, const Erro& falha)
{
    // Keeps the failure beside the exact text that was sent, under the key of that first note.
    GravaLinhas(PastaSistema() + "except_nfce" + enviada.chave + ".txt",
                {"Exception Componente NFC-e: " + falha.mensagem() + "#10" + enviada.xml});
    if (!simplesQueda(falha))
        MsgAtencao(falha.mensagem() + "\nA NFC-e será emitida em contingência.");
    // Raised before the new note is prepared, so the next sales skip the authority even if a step
    // below fails.
    atuStatContingencia(true);
    // Unless the sale already has a kept note, which `CarregaDataSet` would give back, this builds
    // a second text, now marked as contingency.
    const Nota nota = PreparaNFCe(venda, true);
    guardaEmContingencia(venda, nota);
    // The one sent may have been authorised, and is then the one that stands. Whoever learns of it needs its text.
    Protege([&] { GuardaNotaAssinada(enviada.chave, enviada.xml); });
    return nota.chave;
}

void tNFCeDbf::atuStatContingencia(bool ligada)
{
    // The pause and the mark on the screen change together. Each call with `true` starts the five
    // minutes again.
    m_proximaTentativa = ligada ? Agora().addSecs(segundosEmContingencia) : QDateTime();
    m_caixa.tela().mostraContingencia(ligada);
}

void tNFCeDbf::sondaSefaz()
{
    // The pause lasts 300 seconds and the probe is due when 120 or fewer remain: raised at 10:00,
    // it is first probed at 10:03. A failed probe sets the pause to 10:08 and the next probe to
    // 10:06. Here anything short of full service keeps the contingency, unlike in `emite`.
    if (m_proximaTentativa.isValid()
        && Agora().secsTo(m_proximaTentativa) <= segundosEmContingencia - segundosEntreSondagens)
        atuStatContingencia(consultaStatus(esperaDaSondagemMs) != Servico::EmOperacao);
}

tMdlFilial tNFCeDbf::filialEmissora()
{
    // This is the branch configured for the machine. `CarregaDataSet` takes the issuer from the
    // sale's own movements instead.
    const int codigo = tConfig::IdEstabelecimento();
    if (const auto filial = CarregaFilialOffLine(m_caixa.dmECF, codigo))
        return *filial;
    throw Erro(QString("Filial de código %1 não encontrado.").arg(codigo));
}

VendaDbf tNFCeDbf::LocalizaVenda(int codigo)
{
    if (const auto venda = m_caixa.dmECF.venda.localiza(&VendaDbf::codigo, codigo))
        return *venda;
    throw vendaAusente(codigo);
}

QString tNFCeDbf::CarregaDataSet(int codigo, bool emContingencia)
{
    BaseOffLine& dmECF = m_caixa.dmECF;
    const VendaDbf venda = LocalizaVenda(codigo);
    // A note kept earlier goes out again as it is. Building another would give the sale a second
    // key.
    if (const QString guardada = notaGuardada(venda.nfce_chave); !guardada.isEmpty())
        return guardada;
    const std::vector<MovpdvDbf> movimentos = dmECF.movpdv.onde(&MovpdvDbf::codigo, codigo);
    // The first movement names the issuing branch. A sale without movements is treated as missing,
    // which also keeps `front()` from being called on an empty vector.
    const auto loja = movimentos.empty() ? std::nullopt : CarregaFilialOffLine(dmECF, movimentos.front().codfil);
    if (!loja)
        throw vendaAusente(codigo);

    DadosDaNota nota{.emitente = *loja,
                     .serie = venda.nfce_ser,
                     .numero = venda.nfce_num,
                     .emissao = Agora(),
                     .infCpl = m_infCpl,
                     .destinatario = CarregaDestinatario(venda, *loja),
                     .troco = venda.troco};
    for (const ItemDbf& item : dmECF.itens.onde(&ItemDbf::nvenda, codigo)) {
        if (!item.cancelado() && !ServicoForaDaNota(item.tipo, item.un, item.basenfce))
            nota.itens.push_back(itemDaNota(item, *loja));
    }
    for (const MovpdvDbf& movimento : movimentos)
        nota.pagamentos.push_back({movimento.especie, movimento.valor});
    return preencheNota(nota, emContingencia);
}

DestinatarioDaNota tNFCeDbf::CarregaDestinatario(const VendaDbf& venda, const tMdlFilial& loja)
{
    // The document typed at the till counts only for the sale in progress and only when its row
    // has none; for an older sale it would be another customer's.
    const bool emCurso = m_caixa.venda.numero == venda.codigo;
    const QString digitado = venda.cpfcgc.isEmpty() && emCurso ? m_caixa.venda.cliente.cpfcgc : venda.cpfcgc;
    const bool semCadastro = venda.resp == consumidorSemCadastro;
    try {
        if (EstaOnLine()) {
            const DestinatarioDaNota pessoa = DestinatarioCadastrado(m_caixa.banco, venda.resp);
            return semCadastro ? ComoConsumidorFinal(pessoa, digitado, loja) : pessoa;
        }
    } catch (const ConexaoPerdida&) {
        // The note does not wait for the server: the off-line copy knows the customer too.
    }
    // Reached when the till is off line and also when the connection drops during the query above.
    const DestinatarioDaNota pessoa = destinatarioOffLine(m_caixa.dmECF, venda.resp);
    return semCadastro ? ComoConsumidorFinal(pessoa, digitado, loja) : pessoa;
}

void tNFCeDbf::GravarDadosEvento(const EventoNFCe& evento)
{
    BaseOffLine& dmECF = m_caixa.dmECF;
    // The sale's row is used only if it carries the event's number and series; otherwise the row
    // is looked up by those two, so an outcome is not written over another note's.
    auto venda = dmECF.venda.localiza(&VendaDbf::codigo, evento.venda);
    if (!venda || venda->nfce_num != evento.numero || venda->nfce_ser != evento.serie)
        venda = dmECF.vendaDaNFCe(evento.serie, evento.numero);
    if (!venda)
        throw Erro(
            QString("Registro NFC-e não encontrado!\n Número: %1\n Série: %2").arg(evento.numero).arg(evento.serie));
    venda->nfce_amb = evento.homologacao ? AmbienteGravado::homologacao : AmbienteGravado::producao;
    // A reply that names no key leaves the stored one in place.
    if (!evento.chave.isEmpty())
        venda->nfce_chave = evento.chave;
    venda->nfce_nprot = evento.nProt;
    venda->nfce_cstat = evento.cStat;
    venda->nfce_motivo = evento.xMotivo.left(100);
    venda->nfce_dthora = evento.dataHora;
    dmECF.venda.grava(*venda);
}

QString tNFCeDbf::cStatGravado(int venda)
{
    // A missing row is read as a default one, not as an error; the same holds in `vendaCancelada`.
    return m_caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda).value_or(VendaDbf()).nfce_cstat;
}

bool tNFCeDbf::vendaCancelada(int venda)
{
    return m_caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda).value_or(VendaDbf()).cancelado.isValid();
}

bool tNFCeDbf::notaDeOutraVenda(const EventoNFCe& nota)
{
    const auto outra = [&](const VendaDbf& gravada) { return gravada.codigo != nota.venda; };
    const auto movimento = m_caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, nota.venda);
    // The till's own records come first: the note was not sent from here, is older than the sale,
    // or is on another sale's row. The server is asked only when none of these holds.
    if (!NotaEnviadaDaqui(nota.chave) || (movimento && anteriorAVenda(nota, movimento->dtstatus))
        || std::ranges::any_of(m_caixa.dmECF.venda.onde(&VendaDbf::nfce_chave, nota.chave), outra))
        return true;
    try {
        // This sale is not in the central database yet, so whichever has the key there is another.
        return EstaOnLine() && cStatGravado(nota.venda).isEmpty()
            && m_caixa.banco.linha("SELECT 1 FROM eventos_nfce WHERE chave = $1", {nota.chave});
    } catch (const ConexaoPerdida&) {
        // The till's own records have decided: a doubt here would give the sale a second note.
        return false;
    }
}

// The sale's number plays no part: `emissaoDa` gets the present moment to compare with the month
// in the key.
QDateTime tNFCeDbf::momentoDaVenda(int)
{
    return Agora();
}

// The keys differ when a duplicate was resolved in favour of another note; the copy of the one
// just sent is then of no more use.
void tNFCeDbf::apagaCopias(const Nota& enviada, const QString& autorizada)
{
    // One authorised at its first sending was never kept.
    if (enviada.guardada || enviada.chave != autorizada)
        ApagaCopiasPelaChave(enviada.chave, autorizada);
}
