#include "purchasing/xml/Portal.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "core/RespostaAguardada.h"
#include "core/fiscal/TextosNFe.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "purchasing/xml/PaginaDoPortal.h"

using namespace std::chrono_literals;

namespace {

const QString paginaDeConsulta = "/portal/consulta.aspx";
const QString imagemDoCaptcha = "/scripts/srf/intercepta/captcha.aspx?opt=image";
const QString paginaDeResultado = "/portal/visualizacaoNFe/completa/Default.aspx";
const QString paginaDeImpressao = "/PORTAL/visualizacaoNFe/completa/impressao.aspx";
const QString paginaCompleta = "/portal/consultaCompleta.aspx";
const QString paginaInexistente = "/portal/inexistente_completa.aspx";
constexpr int paginasPorConsulta = 2;

QString configOu(const QString& chave, const QString& padrao)
{
    const QString valor = LerConfig(chave).trimmed();
    return valor.isEmpty() ? padrao : valor;
}

QString campoDaChave()
{
    return configOu("PortalNFeCampoChave", "ctl00$ContentPlaceHolder1$txtChaveAcessoCompleta");
}

QString campoDoCaptcha()
{
    return configOu("PortalNFeCampoCaptcha", "ctl00$ContentPlaceHolder1$txtCaptcha");
}

QString botaoDeConsulta()
{
    return configOu("PortalNFeBotao", "ctl00$ContentPlaceHolder1$btnConsultar");
}

OpcoesRede opcoesDoPortal()
{
    const int espera = ConfigInteira("PortalNFeTimeOut");
    return {.limiteTotal = espera > 0 ? std::chrono::milliseconds(espera) : 15s,
            .arquivoCA = LerConfig("PortalNFeArquivoCA")};
}

[[noreturn]] void falha(const QString& motivo)
{
    AbortaComMsg("Falha na obtenção das informações no site da sefaz.\n" + motivo);
}

[[noreturn]] void falhaAoCarregar(const RespostaHttp& pagina)
{
    AbortaComMsg("Falha ao carregar: " + pagina.endereco);
}

bool ehPagina(const RespostaHttp& pagina, const QString& caminho)
{
    return pagina.sucesso() && QUrl(pagina.endereco).path().compare(caminho, Qt::CaseInsensitive) == 0;
}

/// Each key has its own folder, so that a later lookup leaves the file of an unfinished receipt alone.
QString gravaNota(const RespostaHttp& pagina, const QString& chave)
{
    const QStringList linhas = TextoDaPagina(QString::fromUtf8(pagina.corpo));
    GravaLinhas(PastaTemp() + "nf.txt", linhas);
    const auto xml = ConvertePaginaEmXml(linhas, chave);
    if (!xml)
        falha("A página recebida não traz os dados da NF-e consultada.");
    const QString arquivo = PastaTemp() + chave + "/nf.xml";
    GravaArquivo(arquivo, *xml);
    return arquivo;
}

} // namespace

bool ChaveDeAcessoValida(const QString& chave)
{
    static const QRegularExpression formato(R"(^(1[1-7]|2[1-9]|3[1235]|4[1-3]|5[0-3])\d\d(0[1-9]|1[0-2])\d{38}$)");
    const QString emitente = chave.mid(6, 14);
    return formato.match(chave).hasMatch() && chave.right(1) == CalculaDigitoChaveNFe(chave.chopped(1))
        && (ValidaCNPJ(emitente) || (emitente.startsWith("000") && ValidaCPF(emitente.mid(3))));
}

void ExigePortalConfigurado()
{
    if (LerConfig("PortalNFeHost").trimmed().isEmpty())
        AbortaComMsg("A consulta ao portal da NF-e não está configurada.\nUtilize o arquivo XML do fornecedor (F2).");
}

ConsultaAoPortal::ConsultaAoPortal(Progresso progresso)
    : m_progresso(std::move(progresso))
    , m_portal("https://" + LerConfig("PortalNFeHost").trimmed())
    , m_http(opcoesDoPortal())
{
    m_http.guardaCookies();
}

void ConsultaAoPortal::abre()
{
    m_paginas = 0;
    const RespostaHttp pagina = carrega(paginaDeConsulta + "?tipoConsulta=completa&tipoConteudo="
                                        + QUrl::toPercentEncoding(LerConfig("PortalNFeConteudo").trimmed()));
    if (!ehPagina(pagina, paginaDeConsulta))
        falhaAoCarregar(pagina);
    leFormulario(pagina);
}

QString ConsultaAoPortal::consulta(const QString& chave, const QString& resposta)
{
    if (m_captcha.isEmpty())
        falha("Inicie uma nova consulta para receber a imagem do código.");
    // An image is good for one answer.
    m_captcha.clear();
    m_paginas = 0;
    m_campos[campoDaChave()] = chave;
    m_campos[campoDoCaptcha()] = resposta;
    RespostaHttp pagina = navega([this] { return m_http.submete(m_formulario, m_campos); });
    if (ehPagina(pagina, paginaDeResultado))
        pagina = carrega(paginaDeImpressao);

    if (ehPagina(pagina, paginaCompleta) || ehPagina(pagina, paginaDeImpressao))
        return gravaNota(pagina, chave);
    if (ehPagina(pagina, paginaInexistente)) {
        AbortaComMsg("Não foi encontrado ocorrência da NF-e na base de dados on-line.\nFavor consultar diretamente no "
                     "site da SEFAZ.");
    }
    if (!ehPagina(pagina, paginaDeConsulta))
        falhaAoCarregar(pagina);
    leFormulario(pagina);
    AbortaComMsg("O Código para Liberação não foi aceito.\nDigite o código da nova imagem.");
}

RespostaHttp ConsultaAoPortal::navega(const std::function<RespostaHttp()>& pedido)
{
    if (m_progresso)
        m_progresso(m_paginas++, paginasPorConsulta);
    try {
        return RespostaAguardada(pedido);
    } catch (const ErroRede& erro) {
        falha(erro.mensagem());
    }
}

RespostaHttp ConsultaAoPortal::carrega(const QString& caminho)
{
    return navega([&] { return m_http.get(m_portal.resolved(QUrl(caminho)).toString(QUrl::FullyEncoded)); });
}

void ConsultaAoPortal::leFormulario(const RespostaHttp& pagina)
{
    const QString html = QString::fromUtf8(pagina.corpo);
    const QStringList exigidos{campoDaChave(), campoDoCaptcha(), botaoDeConsulta()};
    m_formulario = pagina.endereco;
    m_campos.clear();
    for (const auto& campo : ElementosDaPagina(html, "input")) {
        if (campo["type"].toLower() == "hidden" || exigidos.contains(campo["name"]))
            m_campos[campo["name"]] = campo["value"];
    }
    const bool temCaptcha = std::ranges::any_of(ElementosDaPagina(html, "img"), [&](const auto& imagem) {
        return QUrl(pagina.endereco).resolved(QUrl(imagem["src"])) == m_portal.resolved(QUrl(imagemDoCaptcha));
    });
    if (!temCaptcha || !std::ranges::all_of(exigidos, [this](const QString& nome) { return m_campos.contains(nome); }))
        falha("A página de consulta não tem os campos esperados.");

    const QString arquivo = PastaTemp() + "captcha.gif";
    DownloadFile(imagemDoCaptcha, arquivo);
    m_captcha = arquivo;
}

void ConsultaAoPortal::DownloadFile(const QString& caminho, const QString& arquivo)
{
    const RespostaHttp recebido = carrega(caminho);
    if (!recebido.sucesso() || recebido.corpo.isEmpty())
        falhaAoCarregar(recebido);
    GravaArquivo(arquivo, recebido.corpo);
}
