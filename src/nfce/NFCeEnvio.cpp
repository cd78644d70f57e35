// Preparing a note, sending it, and recording what the authority said.

#include "core/Internet.h"
#include "core/Operador.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/DadosDaNota.h"
#include "nfce/GuardaNotas.h"
#include "nfce/NFCe.h"
#include "nfce/RespostaSefaz.h"
#include "nfce/TextosNFCe.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Codigos.h"
#include "platform/Relogio.h"

#include <QScopedValueRollback>

namespace {

/// The authority gives whole seconds, and its reply takes a while to come.
constexpr int toleranciaDoRelogio = 2;
constexpr int primeiraRejeicao = 200;
const QString cStatFalhaDeEsquema = "225";

void acertaRelogio(const QDateTime& daSefaz)
{
    if (daSefaz.date().year() == Hoje().year() && std::abs(daSefaz.secsTo(Agora())) > toleranciaDoRelogio)
        AjustaRelogio(daSefaz);
}

void deixaGatilho(const QString& nome, int venda)
{
    GravaLinhas(PastaNFCe() + nome, {QString::number(venda)});
}

/// Throws unless the reply judges this very note.
void exigeVeredito(const EventoNFCe& evento, const QString& chave)
{
    ExigeSefazDisponivel(evento);
    const bool julgada = CStatAutorizado(evento.cStat) || CStatDenegado(evento.cStat);
    if (julgada ? evento.chave != chave : evento.cStat.toInt() < primeiraRejeicao)
        throw ErroRespostaSoap("A resposta da SEFAZ não traz o resultado desta NFC-e. " + evento.xMotivo);
}

/// A lot may be turned away for the certificate or the envelope, with the note in it unread; a schema fault is the
/// note's own.
bool notaRejeitada(const EventoNFCe& veredito, const QString& resposta)
{
    const bool lida = !IDfeUtilitarios::TagValue("cStat", resposta, "infProt").isEmpty();
    return MotivoDeRejeicao(veredito.xMotivo) && (lida || veredito.cStat == cStatFalhaDeEsquema);
}

/// This store's certificate speaks only for its own company, and its addresses lead only to its own state.
void exigeNotaDaEmpresa(const QString& chave, const TDfeNFCe& componente)
{
    const TDfeDecodeChaveNFCe nota = DecodificaChave(chave);
    if (nota.cUF != CodigoUF(componente.UF()) || nota.CNPJ.left(8) != componente.CNPJ.left(8))
        throw Erro("Esta NFC-e é de outro estado ou empresa e só pode ser enviada na filial que fez a venda.");
}

} // namespace

tNFCe::Servico tNFCe::consultaStatus(int maximoMs)
{
    if (!TemInternet())
        return Servico::SemInternet;
    try {
        int& espera = Componente().TimeOut;
        const QScopedValueRollback limite(espera, std::min(espera, maximoMs));
        const QString resposta = Componente().StatusDoServico();
        acertaRelogio(LeDataHoraXml(IDfeUtilitarios::TagValue("dhRecbto", resposta)));
        return IDfeUtilitarios::TagValue("cStat", resposta).trimmed() == "107" ? Servico::EmOperacao : Servico::Incerto;
    } catch (const ErroRede& erro) {
        const bool muda = erro.falha() == FalhaRede::Inacessivel || erro.falha() == FalhaRede::TempoEsgotado;
        return muda ? Servico::ForaDeAlcance : Servico::Incerto;
    } catch (const std::exception&) {
        return Servico::Incerto;
    }
}

bool tNFCe::jaAutorizada(const QString& cStat, const QString& chave)
{
    if (CStatCancelado(cStat) || CStatInutilizado(cStat))
        throw Erro("A NFC-e desta venda já foi cancelada ou inutilizada.");
    if (!CStatAutorizado(cStat))
        return false;
    Chave = chave;
    EmContingencia = false;
    return true;
}

void tNFCe::PreparaNFCe(int venda, bool emContingencia)
{
    Xml.clear();
    Chave.clear();
    EmContingencia = emContingencia;
    CarregaDataSet(venda);
    Chave = GetChaveDoId(Xml);
    exigeNotaDaEmpresa(Chave, Componente());
    Xml = Componente().AssinarNota(Xml);
    if (SerieForaDaNFCe(ComChave({}, Chave).serie))
        EmContingencia = true;
}

bool tNFCe::reaproveitaNota(const QString& chave)
{
    const QString arquivo = ArquivoDeContingencia(chave);
    const QString guardada = arquivo.isEmpty() ? QString() : IDfeUtilitarios::ReadTextFile(arquivo);
    if (GetChaveDoXml(guardada).isEmpty())
        return false;
    Xml = guardada;
    return true;
}

void tNFCe::preencheNota(DadosDaNota nota)
{
    nota.homologacao = !EmProducao();
    nota.contingencia = nota.contingencia || EmContingencia || SerieForaDaNFCe(nota.serie);
    Xml = MontaNota(*m_dataSets, nota);
}

void tNFCe::guardaEmContingencia(int venda)
{
    IDfeUtilitarios::WriteTextFile(Xml, PastaContingencia() + Chave + ".xml");
    GravarDadosEvento(ComChave({.venda = venda,
                                .registro = RegistroDoCStat(cStatContingencia),
                                .homologacao = !EmProducao(),
                                .cStat = cStatContingencia,
                                .dataHora = LeDataHoraXml(GetValorTag("dhEmi", Xml))},
                               Chave));
}

EventoNFCe tNFCe::EnviaNFCe(int venda)
{
    deleteFile2(PastaNFCe() + "Resp.xml");
    IDfeUtilitarios::WriteTextFile(Xml, PastaNFCe() + "Req.xml");
    if (Xml.trimmed().isEmpty())
        deixaGatilho("gatilhoKiv.txt", venda);
    Xml = transmite(venda);
    guardaResposta();

    const EventoNFCe resposta = EventoDaResposta(Xml, venda);
    exigeVeredito(resposta, Chave);
    EventoNFCe veredito = ComChave(resposta, Chave);
    veredito.homologacao = !EmProducao();
    return veredito.cStat == "204" || veredito.cStat == "539" ? resolveDuplicidade(veredito) : veredito;
}

QString tNFCe::transmite(int venda)
{
    try {
        return Componente().EnviarNFSincrono("1", Xml);
    } catch (const Erro& erro) {
        const auto* deRede = dynamic_cast<const ErroRede*>(&erro);
        if (deRede && deRede->falha() == FalhaRede::Interrompida)
            deixaGatilho("gatilhoNFCe.txt", venda);
        if ((deRede && deRede->falha() == FalhaRede::NaoConfiavel) || !TemInternet())
            throw;
    }
    const StatusEmCurso status("PROCESSANDO NFC-e (2)...");
    return Componente().EnviarNFSincrono("1", Xml);
}

void tNFCe::guardaResposta() const
{
    // Only for diagnosis: it must not cost us what the authority has just said.
    try {
        IDfeUtilitarios::WriteTextFile(Xml, PastaNFCe() + "Resp.xml");
    } catch (const Erro& erro) {
        MostraNotificacao(erro.mensagem());
    }
}

EventoNFCe tNFCe::resolveDuplicidade(const EventoNFCe& rejeicao)
{
    static const QRegularExpression umaChave(R"(\d{44})");
    const QString chave = rejeicao.cStat == "204" ? Chave : umaChave.match(rejeicao.xMotivo).captured();
    if (chave.isEmpty())
        return rejeicao;
    const EventoNFCe situacao = ComChave(EventoDaResposta(Componente().ConsultarNF(chave), rejeicao.venda), chave);
    ExigeSefazDisponivel(situacao);
    return CStatAutorizado(situacao.cStat) && !notaDeOutraVenda(situacao) ? situacao : rejeicao;
}

bool tNFCe::concluiEnvio(const EventoNFCe& veredito)
{
    const bool autorizada = CStatAutorizado(veredito.cStat);
    const QString enviada = std::exchange(Chave, veredito.chave);
    SalvarEvento(veredito);
    if (autorizada || notaRejeitada(veredito, Xml))
        ApagaCopiasDeContingencia(enviada);
    if (veredito.cStat == cStatFalhaDeEsquema)
        MsgAtencao("Rejeição 225: Falha no Schema do Lote NFC-e.");
    else if (!autorizada)
        Alo("Não foi possível confirmar a NFC-e.\n" + veredito.xMotivo + " (cStat" + veredito.cStat + ").");
    return autorizada;
}

void tNFCe::SalvarEvento(EventoNFCe evento)
{
    try {
        if (CStatAutorizado(evento.cStat))
            evento.dataHora = momentoDaAutorizacao(evento.venda);
        if (!evento.dataHora.isValid())
            evento.dataHora = Agora();
        GravarDadosEvento(evento);
    } catch (const ConexaoPerdida&) {
        throw;
    } catch (const Erro& erro) {
        throw Erro("tNFCe.SalvarEvento.\n" + erro.mensagem() + u'\n' + evento.xMotivo);
    }
}

QString tNFCe::entregaAGuardaNotas() const
{
    return EnviaGuardaNotas(PastaXmlDestinatario() + Chave + "-nfce.xml");
}
