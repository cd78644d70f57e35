#include "simulators/invoice_portal/PortalSimulado.h"

#include "platform/Arquivos.h"
#include "platform/Xml.h"
#include "simulators/invoice_portal/Captcha.h"

namespace {

const QString prefixoDosCampos = "ctl00$ContentPlaceHolder1$";
const QString conteudoCompleto = "completo";

QString aleatorio()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}

RespostaDoServidor pagina(const QString& corpo, int status = 200)
{
    const QString html = "<html>\n<head><title>Portal da NF-e (simulado)</title></head>\n<body>\n<script>\n"
                         "function imprime() {\n  document.title = 'NF-e';\n}\n</script>\n&nbsp;\n"
        + corpo + "\n</body>\n</html>\n";
    return {status, "text/html; charset=utf-8", html.toUtf8()};
}

RespostaDoServidor redireciona(const QString& caminho)
{
    return {.status = 302, .tipo = "text/html", .cabecalhos = {"Location: " + caminho.toLatin1()}};
}

/// Texts are shown in capitals, with nothing that could pass for markup or script.
QString exibido(const QString& texto)
{
    return EscapaXml(texto.toUpper()).replace(u'{', "&#123;").replace(u'}', "&#125;").replace(u'\n', u' ');
}

/// One numbered line for each attribute, field and group inside the node.
void lista(const NoXml& grupo, const QString& prefixo, QStringList& linhas)
{
    int numero = 0;
    const auto proximo = [&] { return prefixo + QString::number(++numero); };
    for (const NoXml& atributo : grupo.xpath("@Id | @versao | @nItem"))
        linhas << "<p>" + proximo() + " <b>@" + atributo.nome() + ":</b> " + EscapaXml(atributo.texto()) + "</p>";
    for (const NoXml& filho : grupo.filhos()) {
        if (filho.nome() == "Signature")
            continue;
        const QString item = proximo();
        if (filho.filhos().empty()) {
            linhas << "<p>" + item + " <b>" + filho.nome() + ":</b> " + exibido(filho.texto()) + "</p>";
        } else {
            linhas << "<h2>" + item + " " + filho.nome() + "</h2>";
            lista(filho, item + u'.', linhas);
        }
    }
}

} // namespace

PortalSimulado::PortalSimulado(const QString& pasta)
    : m_pasta(pasta)
{
    CriaPasta(m_pasta + "notas");
}

QString PortalSimulado::modo() const
{
    return QFileInfo::exists(m_pasta + "modo") ? LeArquivo(m_pasta + "modo").trimmed() : QByteArray();
}

RespostaDoServidor PortalSimulado::atende(const PedidoHttp& pedido)
{
    if (modo() == "silent")
        return {.atrasoMs = 3'600'000};
    QString id = pedido.cabecalhos["cookie"].section("sessao=", 1).section(u';', 0, 0);
    if (!m_sessoes.contains(id))
        id = aleatorio();
    try {
        RespostaDoServidor resposta = responde(pedido, m_sessoes[id]);
        resposta.cabecalhos << "Set-Cookie: sessao=" + id.toLatin1() + "; Path=/; Secure; HttpOnly";
        return resposta;
    } catch (const Erro& erro) {
        return pagina(EscapaXml(erro.mensagem()), 500);
    }
}

RespostaDoServidor PortalSimulado::responde(const PedidoHttp& pedido, Sessao& sessao)
{
    const QUrl endereco(pedido.caminho);
    const QString caminho = endereco.path().toLower();
    if (caminho == "/portal/consulta.aspx" && QUrlQuery(endereco).queryItemValue("tipoConteudo") == conteudoCompleto)
        return pedido.corpo.isEmpty() ? formulario(sessao) : consulta(pedido.corpo, sessao);
    if (caminho == "/scripts/srf/intercepta/captcha.aspx" && !sessao.captcha.isEmpty() && modo() != "no-image")
        return {200, "image/gif", ImagemDoCaptcha(sessao.captcha)};
    if (caminho == "/portal/inexistente_completa.aspx")
        return pagina("<p>NF-e inexistente na base nacional.</p>");
    if (caminho == "/portal/manutencao.aspx")
        return pagina("<p>Portal em manutenção.</p>");
    if (!sessao.nota.isEmpty()) {
        if (caminho == "/portal/visualizacaonfe/completa/default.aspx")
            return pagina("<a href=\"impressao.aspx\">Imprimir</a>");
        if (caminho == "/portal/consultacompleta.aspx" || caminho == "/portal/visualizacaonfe/completa/impressao.aspx")
            return mostraNota(sessao);
    }
    return pagina("<p>Página não encontrada.</p>", 404);
}

RespostaDoServidor PortalSimulado::formulario(Sessao& sessao, const QString& aviso)
{
    sessao = {.estado = aleatorio() + "+/=", .captcha = SorteiaCaptcha()};
    GravaArquivo(m_pasta + "captcha", sessao.captcha.toLatin1());
    return pagina(QString(R"(<p>%1</p>
<form method="post">
<input type="hidden" name="__VIEWSTATE" value="%2">
<input type="text" name="%3txtChaveAcessoCompleta">
<img src="../scripts/srf/intercepta/captcha.aspx?opt=image">
<input type="text" name="%3txtCaptcha">
<input type="submit" name="%3btnConsultar" value="Continuar">
</form>)")
                      .arg(aviso, sessao.estado, modo() == "changed-form" ? "novo$" : prefixoDosCampos));
}

RespostaDoServidor PortalSimulado::consulta(const QByteArray& corpo, Sessao& sessao)
{
    QMap<QString, QString> campos;
    for (QByteArray par : corpo.split('&')) {
        const QByteArrayList partes = par.replace('+', ' ').split('=');
        campos[QUrl::fromPercentEncoding(partes[0])] = QUrl::fromPercentEncoding(partes.value(1));
    }
    const QString captcha = std::exchange(sessao.captcha, {});
    if (captcha.isEmpty() || campos[prefixoDosCampos + "txtCaptcha"] != captcha
        || campos["__VIEWSTATE"] != sessao.estado || !campos.contains(prefixoDosCampos + "btnConsultar"))
        return formulario(sessao, "Código da imagem inválido.");
    if (modo() == "maintenance")
        return redireciona("/portal/manutencao.aspx");

    sessao.nota = arquivoDaChave(campos[prefixoDosCampos + "txtChaveAcessoCompleta"]);
    if (sessao.nota.isEmpty())
        return redireciona("/portal/inexistente_completa.aspx");
    return redireciona(modo() == "print-view" ? "/portal/visualizacaoNFe/completa/Default.aspx"
                                              : "/portal/consultaCompleta.aspx?tipoConteudo=" + conteudoCompleto);
}

QString PortalSimulado::arquivoDaChave(const QString& chave) const
{
    const bool trocada = modo() == "other-invoice";
    for (const QString& arquivo : ListaArquivos(m_pasta + "notas/", "*.xml")) {
        if ((DocumentoXml(LeArquivo(arquivo)).raiz().filho("protNFe").valor("chNFe") == chave) != trocada)
            return arquivo;
    }
    return {};
}

RespostaDoServidor PortalSimulado::mostraNota(const Sessao& sessao) const
{
    const DocumentoXml nota(LeArquivo(sessao.nota));
    QStringList linhas;
    lista(nota.raiz(), {}, linhas);
    if (modo() == "changed-invoice")
        linhas.removeIf([](const QString& linha) { return linha.contains("vUnCom"); });
    return pagina("<h1>Dados da NF-e</h1>\n" + linhas.join(u'\n') + "\n<p>Fim dos dados da NF-e</p>");
}
