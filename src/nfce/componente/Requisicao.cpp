// What every request to the authority goes through.

#include "nfce/componente/Integrador.h"
#include "nfce/componente/Servicos.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Excecoes.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

void TDfeNFCe::ValidarParametros() const
{
    const QString homologacao = ResolveCaminhoCompleto(ArquivoServidoresHom);
    const QString producao = ResolveCaminhoCompleto(ArquivoServidoresProd);
    exige(!m_uf.isEmpty(), "O campo UF está vazio.");
    exige(!CNPJ.isEmpty(), "O campo CNPJ está vazio.");
    exige(CNPJ.size() == 14, "O CNPJ não possui 14 digitos. " + CNPJ);
    exige(QDir().mkpath(pastaLog()), "O diretório para salvar os Logs, é inválido. " + pastaLog());
    exige(QFileInfo(homologacao).isFile(), "Caminho dos servidores de Homologação inválido. " + homologacao);
    exige(Ambiente != akProducao || QFileInfo(producao).isFile(),
          "Caminho dos servidores de Produção inválido. " + producao);
    exige(QDir().mkpath(pastaXmlDestinatario()),
          "O caminho configurado para salvar o XMLDestinatario é inválido. " + pastaXmlDestinatario());
    exige(MaxSizeLoteEnvio >= 1, "O tamanho máximo para o lote está com valor menor que um.");
}

void TDfeNFCe::PrepararCertificado()
{
    comoFalhaDe<EDfeCertStoreException>([&] { servidor().PrepareCertificate(); });
}

QString TDfeNFCe::ParametroSoap(const QString& chave, const QString& padrao)
{
    const QString valor = servidores(arquivoServidores()).le(m_uf, chave);
    return valor.isEmpty() ? padrao : valor;
}

QString TDfeNFCe::UrlServico(const ServicoSefaz& servico)
{
    const QString chave = servico.chave + (m_versao == vm60 ? u'4' : u'3');
    const QString url = ParametroSoap(chave, {});
    if (url.isEmpty())
        falha<EDfeNFCeAddressException>(
            QString("Servidor para %1 não definido no arquivo: %2").arg(chave, arquivoServidores()));
    return ServidorSimulado.isEmpty() ? url : IncluiBarraFinal(ServidorSimulado) + chave;
}

QString TDfeNFCe::xsdDoComando(const QString& comando) const
{
    const QString mapa = pastaEsquemas() + "Mapping.txt";
    if (!QFileInfo(mapa).isFile())
        falha<EDfeFileNotFoundException>(
            QString("Arquivo %1 utilizado na validação de esquema, não foi encontrado").arg(mapa));
    const QString xsd = LerGravarIni(mapa, "ValidarXML", comando);
    if (xsd.isEmpty())
        falha<EDfeNFCeCheckParamsException>(
            QString("Não foi encontrado mapeamento de XSD para o comando %1 ").arg(comando));
    return pastaEsquemas() + xsd;
}

void TDfeNFCe::ValidarEsquema(const QString& xml, const QString& comando)
{
    // Only as the root's attribute: a product's name or a justification may hold the same word.
    static const QRegularExpression indicaEsquema(R"(^(<\?[^>]*>\s*)?<[^>]*schemaLocation)");
    try {
        if (xml.contains(indicaEsquema))
            m_utilitarios.ValidateBySchemaLocation(xml, pastaEsquemas());
        else
            m_utilitarios.ValidateByXsd(xml, NamespaceNFe, xsdDoComando(comando));
    } catch (const Erro& erro) {
        ErrosValidador = QuebraTexto(m_utilitarios.LastValidationErrors(), "\n");
        falha<EDfeSchemaValidationException>(erro.mensagem());
    }
}

QString TDfeNFCe::assina(const QString& xml, const QString& elemento)
{
    servidor().SignatureSettings.SignedElement = elemento;
    return NormalizarAssinatura(servidor().SignXml(xml, GetIdNota(xml)));
}

QString TDfeNFCe::envelope(const Troca& troca)
{
    const ServicoSefaz& servico = troca.servico;
    const QString espaco =
        ParametroSoap("TargetNamespace" + servico.sufixoSoap, NamespaceNFe + "/wsdl/" + servico.padrao(m_versao).wsdl);
    QStringList valores{troca.corpo.isEmpty() ? troca.pedido : troca.corpo};
    if (m_versao != vm60)
        valores.prepend(CodigoUF(m_uf));
    return PreencheModelo(LoadTemplate(servico.envelope).replace("{TargetNamespace}", espaco), valores);
}

QString TDfeNFCe::executa(const Troca& troca)
{
    const QString pedido = Integrador.Ativar ? pedidoAoIntegrador(troca) : troca.pedido;
    if (Integrador.Ativar || !troca.jaRegistrada)
        guardaLog(pedido, troca, false);

    QString resposta;
    if (Integrador.Ativar) {
        resposta =
            DecodificarRetornoIntegrador(ComunicarIntegrador(Integrador, pedido, pastaLog(), m_logErro), m_logErro);
    } else {
        const QString& sufixo = troca.servico.sufixoSoap;
        const ServicoSefaz::PadraoSoap& padrao = troca.servico.padrao(m_versao);
        const QString wsdl = NamespaceNFe + "/wsdl/" + padrao.wsdl;
        resposta = servidor().SendSoap(UrlServico(troca.servico), envelope(troca),
                                       ParametroSoap("SoapAction" + sufixo, wsdl + u'/' + padrao.operacao),
                                       ParametroSoap("ResultTag" + sufixo, padrao.resultTag),
                                       ParametroSoap("TargetNamespace" + sufixo, wsdl));
    }
    resposta = ExtrairRetorno(resposta);
    GuardaSemPerderResposta([&] { guardaLog(resposta, troca, true); });
    return resposta;
}

void TDfeNFCe::guardaLog(const QString& conteudo, const Troca& troca, bool resposta)
{
    const auto& tipos = Integrador.Ativar ? troca.servico.logsIntegrador : troca.servico.logs;
    const QString tipo = resposta ? tipos.resposta : tipos.pedido;
    const QString nome = Integrador.Ativar
        ? NomeDeLogDoIntegrador(Integrador, tipo)
        : IDfeUtilitarios::MakeLogName(tipo == "rec-sinc" ? "env-sinc-ret" : tipo, troca.id);
    m_utilitarios.SaveLog(conteudo, Integrador.Ativar ? QString() : tipo, pastaLog(), nome, troca.id);
}

void TDfeNFCe::GuardaSemPerderResposta(const std::function<void()>& gravacao) const
{
    try {
        return gravacao();
    } catch (const Erro& erro) {
        if (OnFalhaAoGuardar)
            OnFalhaAoGuardar(erro);
    }
    try {
        gravacao();
    } catch (const Erro&) {
        // It has been told.
    }
}

QString TDfeNFCe::pedidoAoIntegrador(const Troca& troca)
{
    const QString sessao = QString::number(Integrador.NumeroSessao);
    const QString metodo = (Ambiente == akHomologacao ? "H" : "") + troca.servico.metodoIntegrador;
    if (troca.servico.pedidoIntegrador == PedidoIntegrador::Evento)
        return preenche("evento_cancelar_mfe.xml", {sessao, metodo, troca.id.left(2), sessao, troca.pedido});

    const QString leiaute = VersaoLayoutDoManual(m_versao);
    const QString dados = IDfeUtilitarios::Base64Encode(envelope(troca).toUtf8());
    if (troca.servico.pedidoIntegrador == PedidoIntegrador::SemChave)
        return preenche("envio_nfce_sem_chave_mfe.xml", {sessao, metodo, sessao, leiaute, dados});

    const QString id = soNumero(GetIdNota(troca.pedido));
    const QString emissao = soNumero(GetValorTag("dhEmi", troca.pedido).left(19));
    const QString valor = GetValorTag("vNF", troca.pedido).replace(u',', u'.');
    return preenche("envio_nfce_mfe.xml",
                    {sessao, metodo, sessao, leiaute, id.left(2), dados, id,
                     emissao.isEmpty() ? Agora().toString("yyyyMMddhhmmss") : emissao,
                     valor.isEmpty() ? "0.00" : valor});
}
