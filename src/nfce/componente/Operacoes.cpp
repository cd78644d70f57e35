// Cancellation, voiding, consultation and service status.

#include "nfce/componente/Servicos.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Datas.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/Listas.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

const QString tipoCancelamento = "110111";
constexpr int primeiroAno = 6;
constexpr int maiorFaixa = 10'000;

/// As an element's content: on one line, in the characters and the length that the authority takes.
QString justificativaXml(QString texto)
{
    texto.removeIf([](QChar letra) { return letra.unicode() > 0xFF; });
    return EscapaXml(texto.simplified().left(255).trimmed());
}

} // namespace

QString TDfeNFCe::CancelarNF(PedidoCancelarNF pedido)
{
    ValidarParametros();
    if (pedido.lote.isEmpty())
        pedido.lote = "1";
    if (pedido.fuso.isEmpty())
        pedido.fuso = "-03:00";
    confereCancelamento(pedido);

    QString momento = DataHoraNoFormatoXml(pedido.dataHora) ? pedido.dataHora : FormataDataHoraXml(pedido.dataHora);
    if (ConfereMascara(momento, "####-##-##T##:##:##"))
        momento += pedido.fuso;
    // Any store of the company may cancel a note, but in the name of the one that issued it.
    const QString emitente = DecodificaChave(pedido.chave).CNPJ;
    const QString evento = preenche("evento_cancelar.xml",
                                    {MontaIdEvento(pedido.sequencia, pedido.chave, TipoEvento::Cancelamento),
                                     CodigoUF(m_uf), AmbienteParaTpAmb(Ambiente), emitente, pedido.chave, momento,
                                     tipoCancelamento, QString::number(pedido.sequencia), EscapaXml(pedido.protocolo),
                                     justificativaXml(semAcentos(pedido.justificativa))});
    PrepararCertificado();
    const QString lote = SemDeclaracoesXml(preenche("evento_enviocancelar.xml", {pedido.lote, AssinarEventos(evento)}));
    ValidarEsquema(lote, "ENVIOCANCEVENTO");

    const QString resposta = executa({servicoEvento, IDfeUtilitarios::CompactXml(lote), pedido.chave});
    if (EstaEntre(IDfeUtilitarios::TagValue("cStat", resposta, "retEvento"), "135 136 155"))
        GuardaSemPerderResposta([&] { gravaCancelamento(pedido, lote, resposta); });
    return resposta;
}

void TDfeNFCe::confereCancelamento(const PedidoCancelarNF& pedido) const
{
    exige(!pedido.protocolo.isEmpty(), "Código do Protocolo não pode ser vazio.");
    exige(ConfereMascara(pedido.fuso, "-##:##") || ConfereMascara(pedido.fuso, "+##:##"),
          "Fuso Horario do evento inválido, o valor deve ser no formato -HH:MM");
    exige(DataHoraValida(pedido.dataHora), "Data/Hora do evento inválida");
    exige(!pedido.chave.trimmed().isEmpty(), "Chave da NF-e está vazia");
    exige(pedido.chave.size() == 44, "Chave da NF-e deve conter exatamente 44 dígitos");
    exige(pedido.justificativa.simplified().size() >= 15, "Justificativa deve ter no mínimo 15 dígitos");
    exige(pedido.protocolo.size() == 15, "Número do protocolo deve ter 15 dígitos");
    exige(IDfeUtilitarios::IsNumeric(pedido.chave), "Chave da NF-e deve conter apenas números");
    exige(CodigoUFValido(CodigoUF(m_uf).toInt()), "Código do Órgão incorreto");
}

QString TDfeNFCe::AssinarEventos(const QString& xml)
{
    QString assinados;
    for (const QString& infEvento : TrechosXml(xml, "infEvento")) {
        const QString evento =
            preenche("assinarEvento.xml", {IDfeUtilitarios::CompactXml(infEvento).replace(u'º', u'o'), {}});
        assinados += comoFalhaDe<EDfeSignatureException>([&] { return assina(evento, "infEvento"); });
    }
    return assinados;
}

void TDfeNFCe::gravaCancelamento(const PedidoCancelarNF& pedido, const QString& lote, const QString& resposta)
{
    TDfeNFCeEventoXmlCancelamentoDestinatario gerador;
    gerador.IdEvento = MontaIdEvento(pedido.sequencia, pedido.chave, TipoEvento::Cancelamento);
    gerador.Template = LoadTemplate("cancxmlevento_dest.xml");
    gerador.SetLogPedido(lote);
    gerador.SetLogRetornoEvento(resposta);
    const QString arquivo = pastaXmlDestinatario() + pedido.chave + "-caneve.xml";
    IDfeUtilitarios::WriteTextFile(gerador.GerarXmlCancelamentoDestinatario(), arquivo);
    if (OnXmlCanDestinatario)
        OnXmlCanDestinatario(arquivo);
}

QString TDfeNFCe::InutilizarNF(const PedidoInutilizarNF& pedido)
{
    ValidarParametros();
    confereInutilizacao(pedido);
    PrepararCertificado();

    const auto& zeros = IDfeUtilitarios::PadZeros;
    const QString cUF = CodigoUF(m_uf);
    const QString emitente = pedido.ano + pedido.cnpj + pedido.modelo;
    const QString id =
        cUF + emitente + zeros(pedido.serie, 3) + zeros(pedido.numeroInicial, 9) + zeros(pedido.numeroFinal, 9);
    const QString infInut =
        preenche("infinut_inutilizarnf.xml",
                 {"ID" + id, AmbienteParaTpAmb(Ambiente), cUF, pedido.ano, pedido.cnpj, pedido.modelo, pedido.serie,
                  pedido.numeroInicial, pedido.numeroFinal, justificativaXml(semAcentos(pedido.justificativa))});
    const QString assinado = comoFalhaDe<EDfeSignatureException>([&] {
        return assina(IDfeUtilitarios::CompactXml(preenche("assinar_inutilizacao.xml", {infInut, {}})), "infInut");
    });
    const QString xml = NormalizarAssinatura(preenche("pedido_inutilizarnf.xml", {assinado}));
    ValidarEsquema(xml, "INUTILIZACAO");

    const QString resposta =
        executa({servicoInutilizacao, xml, emitente + pedido.serie + pedido.numeroInicial + pedido.numeroFinal});
    if (IDfeUtilitarios::TagValue("cStat", resposta) == "102" && m_versao >= vm50b) {
        GuardaSemPerderResposta([&] {
            IDfeUtilitarios::SaveXmlFile(preenche("inutxml_dest.xml", {xml, resposta}),
                                         pastaXmlDestinatario() + soNumero(id) + "-inut.xml");
        });
    }
    return resposta;
}

void TDfeNFCe::confereInutilizacao(const PedidoInutilizarNF& pedido) const
{
    exigeSemAcento(pedido.id, "O Id da Nota não pode conter acento: %1");
    exigeSemAcento(pedido.ano, "O Ano não pode conter acento: %1");
    exigeSemAcento(pedido.cnpj, "O CNPJ não pode conter acento: %1");
    exigeSemAcento(pedido.modelo, "O Modelo não pode conter acento: %1");
    exigeSemAcento(pedido.serie, "O Série não pode conter acento: %1");
    const int ano = StrToInt2(pedido.ano);
    const int anoAtual = Hoje().year() % 100;
    exige(ano >= primeiroAno && ano <= anoAtual,
          QString("O Ano deve ser entre %1 e %2").arg(ComZeros(2, primeiroAno), ComZeros(2, anoAtual)));
    exige(StrToInt2(pedido.numeroFinal) - StrToInt2(pedido.numeroInicial) <= maiorFaixa,
          "[I04]: 201 - Rejeição: Número máximo de numeração a inutilizar ultrapassou o limite (10000).");
    exige(pedido.ano.size() == 2, "O Ano informado na Inutilização deve possuir exatamente 2 dígitos.");
    exige(pedido.justificativa.simplified().size() >= 15, "Justificativa deve ter no mínimo 15 dígitos");
}

void TDfeNFCe::preparaConsulta()
{
    ValidarParametros();
    UpdateIniServidores();
    PrepararCertificado();
}

QString TDfeNFCe::ConsultarNF(const QString& chave)
{
    preparaConsulta();
    exigeSemAcento(chave, "ID da Nota não pode conter acentos: %1");
    const QString pedido = preenche("pedido_consultanf.xml", {AmbienteParaTpAmb(Ambiente), EscapaXml(chave)});
    ValidarEsquema(pedido, "CONSULTANF");
    const QString resposta = comoFalhaDe<EDfeNFCeConsultaException>(
        [&] {
            return executa({servicoConsulta, IDfeUtilitarios::CompactXml(pedido), chave});
        },
        "Erro ao enviar pedido de consulta: ");
    GravarXmlDestinatario(chave, IDfeUtilitarios::TagValue("cStat", resposta), resposta);
    return resposta;
}

QString TDfeNFCe::StatusDoServico()
{
    preparaConsulta();
    const QString pedido = preenche("pedido_status.xml", {AmbienteParaTpAmb(Ambiente), CodigoUF(m_uf)});
    ValidarEsquema(pedido, "STATUS");
    return executa({servicoStatus, pedido});
}
