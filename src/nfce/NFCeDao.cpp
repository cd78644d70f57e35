/*
 * Issues and records the notes of sales held in the central database, giving the base class the
 * data and the storage that it asks for. EmiteNFCe goes from the recorded status to preparing,
 * sending and recording, or to contingency when there is no internet. CarregaDataSet reuses a kept
 * note where it can, and otherwise builds one from the sale's row, lines and payments. The
 * recorded event steers these choices: it tells whether a note is settled, pending or refused, and
 * so whether its key must be repeated. Everything goes through the one connection, m_banco.
 */
#include "nfce/NFCeDao.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_files/escrituracao/TributosGravados.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/Destinatario.h"
#include "nfce/RespostaSefaz.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/ChaveAcesso.h"
#include "platform/Relogio.h"
#include "till_state/ConfiguracaoCaixa.h"
#include "till_state/EstadoVenda.h"

namespace {

tMdlFilial exigeFilial(Banco& banco, int codigo)
{
    if (const auto filial = CarregaFilial(banco, codigo))
        return *filial;
    throw Erro("Não foi possível carregar a Filial para emissão da NFC-e.");
}

/// From the lines that the till recorded, which are also what the exit book is written from. A line says nothing of its
/// taxes yet when it is from before that was stored, and must take its product's of today after a note was rejected.
std::vector<ItemDaNota> itensDaVenda(Banco& banco, int venda, const tMdlFilial& loja, bool rejeitada)
{
    // The tax updates are committed together before the query below, which reads the lines that
    // they prepare.
    Transacao transacao(banco);
    if (rejeitada)
        TributaComoOsProdutos(banco, venda);
    GravaTributosDaVenda(banco, venda);
    transacao.confirma();

    std::vector<ItemDaNota> itens;
    // The base is chosen for the sale as a whole: lines with basenfce 10 and 0 keep 10 and 0,
    // while 0 and 0 fall back to their subtotals. The barcode is the lowest one of a single unit,
    // leaving out blanks and those starting with F. The left join keeps a line whose NCM has no
    // row in ibpt_ncm.
    for (const Linha linha : banco.AbreSQL(R"(
            SELECT l.*, CASE WHEN sum(l.basenfce) OVER () > 0 THEN l.basenfce ELSE l.subtotal END AS base,
                   p.codcest, aliquota_aproximada(n, p.origem) AS ibpt,
                   (SELECT min(c.ean) FROM estcod c
                    WHERE c.codigo = p.codigo AND fator_da_embalagem(c.fator) = 1
                      AND c.ean <> '' AND c.ean NOT LIKE 'F%') AS ean
            FROM usp_Escrit_NfceItens($1) l
            JOIN estoque p ON p.codigo = l.codprod
            LEFT JOIN ibpt_ncm n ON n.ncm = p.codncm
            ORDER BY l.seq)",
                                           {venda})) {
        // Services are left out of the note.
        const TributosDaVenda tributos = LeTributosDaVenda(linha, loja.isSimplesNacional());
        if (tributos.servico())
            continue;
        const Currency base = linha["base"].valor();
        // The approximate tax is a percentage of the chosen base, rounded line by line: 200.00 at
        // 13.45 gives 26.90.
        itens.push_back({.produto = linha["codprod"].inteiro(),
                         .nome = linha["nome"].texto(),
                         .ean = linha["ean"].texto(),
                         .un = linha["un"].texto(),
                         .ncm = linha["codncm"].texto(),
                         .cest = linha["codcest"].texto(),
                         .quant = linha["quant"].valor(),
                         .unitario = linha["unitario"].valor(),
                         .base = base,
                         .icms = LeIcmsDaVenda(linha),
                         .tributos = tributos,
                         .tributosAproximados = RoundToCurr(2, base * linha["ibpt"].valor() / 100)});
    }
    return itens;
}

std::vector<PagamentoDaNota> pagamentosDaVenda(Banco& banco, int venda)
{
    std::vector<PagamentoDaNota> pagamentos;
    // A note lists each kind of payment once, in the order in which it first appeared: 10 in cash,
    // 30 by card and 5 in cash give cash 15, then card 30.
    for (const Linha linha :
         banco.AbreSQL("SELECT especie, sum(valor) AS valor FROM movpdv WHERE processo = $1 AND movto = 'VE' "
                       "GROUP BY especie ORDER BY min(chavepri)",
                       {venda}))
        pagamentos.push_back({linha["especie"].texto(), linha["valor"].valor()});
    return pagamentos;
}

/// Why the file of a note kept in contingency may still exist where this machine does not look; empty when it is lost.
/// The customer holds a print of that note, which nothing else can make good.
QString ondeANotaPodeEstar(Banco& banco, int venda)
{
    const Linha origem =
        *banco.linha("SELECT codfil, (SELECT max(ncaixa) FROM movpdv WHERE processo = $1 AND movto IN ('VE', 'VE-')) "
                     "FROM venda WHERE codigo = $1",
                     {venda});
    const int filial = origem[0].inteiro(), caixa = origem[1].inteiro();
    const QString soDeLa = ", e só pode ser enviada de lá.";
    // The store is tested first, because for a sale of another store neither the shared folder nor
    // the till number here says anything.
    if (filial != CodFilialAtual())
        return QString("A NFC-e em contingência desta venda está na loja %1").arg(filial) + soDeLa;
    // A path that is configured while PastaBackup is empty means that the folder cannot be reached
    // now. Nothing can then be said of its files, so the note is not taken for lost.
    if (!PegaPathOnLine().isEmpty() && PastaBackup().isEmpty())
        return "A pasta compartilhada, que guarda a NFC-e em contingência desta venda, está fora de alcance.";
    // A till of 0 identifies none, and then no other till can be named.
    if (caixa != 0 && caixa != LeConfiguracaoCaixa().NCAIXA)
        return QString("A NFC-e em contingência desta venda está no caixa %1").arg(caixa) + soDeLa;
    return {};
}

} // namespace

bool tNFCeDao::EmiteNFCe(int venda)
{
    // Tested before the certificate is needed, so that a sale already authorised succeeds even on
    // a machine without one.
    if (const auto gravado = EventoDaVenda(m_banco, venda); gravado && jaAutorizada(gravado->cStat))
        return true;
    exigeCertificado();
    // Only a lack of internet asks for contingency in advance; with the service paused or out of
    // reach, sending is still tried. The test below looks at the note and not at this status,
    // because an excluded series also makes it a contingency note.
    const Nota nota = PreparaNFCe(venda, consultaStatus() == Servico::SemInternet);
    if (nota.emContingencia) {
        guardaEmContingencia(venda, nota);
        return true;
    }
    const Veredito veredito = EnviaNFCe(venda, nota);
    if (!concluiEnvio(nota, veredito))
        return false;
    // The verdict is already recorded here, so the archive's answer does not change the result.
    // The key is the verdict's, which may be that of an earlier note and not of the one just sent.
    if (tConfig::GuardaNotasNFCe()) {
        MsgStatus("Enviando XMl para o ambiente Guarda de Notas");
        MsgStatus(entregaAGuardaNotas(veredito.evento.chave));
    }
    return true;
}

void tNFCeDao::ConsultaESalvaEvento(const QString& chave, int venda)
{
    exigeCertificado();
    const EventoNFCe evento = EventoDaResposta(consultaChave(chave.trimmed()), venda);
    // Comes before SalvarEvento, so that a reply about the service being away is not recorded as
    // the status of the note.
    ExigeSefazDisponivel(evento);
    SalvarEvento(ComChave(evento, chave.trimmed()));
    if (CStatAutorizado(evento.cStat))
        ApagaCopiasDoNumero(chave.trimmed());
}

tMdlFilial tNFCeDao::filialEmissora()
{
    return exigeFilial(m_banco, tConfig::IdEstabelecimento());
}

bool tNFCeDao::NotaPodeExistir(int venda)
{
    const QString chave = m_banco.escalar("SELECT nfce_chv FROM venda WHERE codigo = $1", {venda}).texto();
    // Errs towards yes: the note counts as possible even when no file is found, as long as there
    // is a place that this machine cannot see.
    return ExisteXmlContingencia(chave) || RecuperaNotaTransferida(chave)
        || !ondeANotaPodeEstar(m_banco, venda).isEmpty();
}

QString tNFCeDao::CarregaDataSet(int codigo, bool emContingencia)
{
    const auto linha = m_banco.linha(
        "SELECT data, resp, cpfcgc, troco, codfil, nfce_num, nfce_ser, nfce_chv FROM venda WHERE codigo = $1",
        {codigo});
    if (!linha)
        throw Erro(QString("Falha em tNFCeDao.CarregaDataSet.\nRegistro de Venda nº %1 não encontrado.").arg(codigo));
    const Linha& venda = *linha;
    const QString chave = venda["nfce_chv"].texto().trimmed();
    const EventoNFCe evento = EventoDaVenda(m_banco, codigo).value_or(EventoNFCe());
    const bool pendente = CStatPendente(evento.cStat);
    // A pending note that may lie elsewhere stops the issue, or the sale could end up with two.
    // When no such place remains the note is lost, and a replacement is built below.
    if (pendente && !ExisteXmlContingencia(chave) && !RecuperaNotaTransferida(chave)) {
        if (const QString onde = ondeANotaPodeEstar(m_banco, codigo); !onde.isEmpty())
            throw Erro(onde);
    }
    // A kept note goes back exactly as signed; the lines, payments and taxes are not read again.
    if (const QString guardada = notaGuardada(chave); !guardada.isEmpty())
        return guardada;

    // The customer holds a print of a note made in contingency: the one that takes its place repeats its key.
    const bool temChave = chave.size() == 44;
    // A key whose tpEmis is "9" was made in contingency, so a refusal normally keeps the key for
    // the next attempt. After cStatForaDoPrazo it does not, and the note gets a new code and the
    // current time.
    const bool impressa =
        pendente || (temChave && DecodificaChave(chave).tpEmis == "9" && evento.cStat != cStatForaDoPrazo);
    const tMdlFilial loja = exigeFilial(m_banco, venda["codfil"].inteiro());
    const int cliente = venda["resp"].inteiro();
    const DestinatarioDaNota pessoa = DestinatarioCadastrado(m_banco, cliente);
    // The key contains the month of issue, the form of issue and the code cNF, so a printed note
    // must repeat all three along with its series and number. A recorded status that is not
    // pending counts as a refusal, which makes itensDaVenda take the products' present taxes; an
    // empty one is a first issue.
    return preencheNota(
        {.emitente = loja,
         .serie = venda["nfce_ser"].inteiro(),
         .numero = venda["nfce_num"].inteiro(),
         .emissao = impressa ? emissaoDa({.venda = codigo, .chave = chave, .dataHora = evento.dataHora}) : Agora(),
         .contingencia = impressa,
         .codigo = impressa && temChave ? DecodificaChave(chave).cNF : QString(),
         .destinatario =
             cliente == consumidorSemCadastro ? ComoConsumidorFinal(pessoa, venda["cpfcgc"].texto(), loja) : pessoa,
         .itens = itensDaVenda(m_banco, codigo, loja, !pendente && !evento.cStat.isEmpty()),
         .pagamentos = pagamentosDaVenda(m_banco, codigo),
         .troco = venda["troco"].valor()},
        emContingencia);
}

void tNFCeDao::GravarDadosEvento(const EventoNFCe& evento)
{
    try {
        // The database error is rethrown as Erro, the type that callers of this layer expect.
        usp_IncEvento_Nfce(m_banco, evento);
    } catch (const ErroSQL& erro) {
        throw Erro("tNFCeDao.GravarDadosEvento: \n" + erro.mensagem());
    }
}

QString tNFCeDao::cStatGravado(int venda)
{
    return EventoDaVenda(m_banco, venda).value_or(EventoNFCe()).cStat;
}

bool tNFCeDao::vendaCancelada(int venda)
{
    // The column is null while the sale stands, and any value in it means cancelled.
    return !m_banco.escalar("SELECT cancelado FROM venda WHERE codigo = $1", {venda}).nulo();
}

bool tNFCeDao::notaDeOutraVenda(const EventoNFCe& nota)
{
    // Either sign is enough: the note is older than the sale, or its key is already recorded under
    // another sale.
    return anteriorAVenda(nota, momentoDaVenda(nota.venda))
        || m_banco.linha("SELECT 1 FROM eventos_nfce WHERE chave = $1 AND codvnd <> $2", {nota.chave, nota.venda});
}

QDateTime tNFCeDao::momentoDaVenda(int venda)
{
    return m_banco.escalar("SELECT data FROM venda WHERE codigo = $1", {venda}).dataHora();
}

void tNFCeDao::apagaCopias(const Nota&, const QString& autorizada)
{
    // The note sent is ignored: the authorised key gives the number whose copies go, which covers
    // copies kept under another key.
    ApagaCopiasDoNumero(autorizada);
}

QString tNFCeDao::comoSeguir(const QString& cStat) const
{
    // Matches CarregaDataSet, where this status alone frees a contingency note from its old key
    // and time, so that trying again can work.
    return cStat == cStatForaDoPrazo ? "\nF5 de novo emite outra NFC-e para esta venda, com a data de hoje." : "";
}
