/*
 * Lists, reads or writes the settings of one of three files. arquivoPedido picks the file, and
 * config chooses between lista, mostra and grava by the shape of the arguments. For a write,
 * valoresPedidos gathers and checks the whole set before anything is stored, so one bad value
 * stops them all. Secrets are masked when shown and refused when typed in the command.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Interruptores.h"
#include "admin/Terminal.h"
#include "core/Configuracao.h"
#include "core/IniEmbaralhado.h"
#include "core/Sessao.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

using Valores = IniEmbaralhado::Valores;

bool ehSegredo(const QString& chave)
{
    // The "$" belongs to PIN alone: a key that ends in PIN is a secret, one that only begins with
    // it is not, while the other words count anywhere in the key.
    return chave.contains(QRegularExpression("SENHA|PASSWORD|TOKEN|PIN$", QRegularExpression::CaseInsensitiveOption));
}

QString exibido(const QString& chave, const QString& valor)
{
    return ehSegredo(chave) && !valor.isEmpty() ? "********" : valor;
}

IniEmbaralhado arquivoPedido(const QString& nome)
{
    if (nome == "config.ini")
        return ConfigIni(PastaSistema());
    if (nome == "nfce.ini")
        return NfceIni();
    if (nome != "ecf_uso.ini")
        throw ErroDeUso("--file aceita config.ini, nfce.ini ou ecf_uso.ini.");
    // The file is found by the store's CNPJ, which is known only once the installation is open.
    // The other two files need no database.
    AbreInstalacao();
    return EcfUsoIni(DadosEmpresa().cnpj);
}

void lista(const IniEmbaralhado& arquivo)
{
    const Valores valores = arquivo.todos();
    for (const auto& [chave, valor] : valores.asKeyValueRange())
        Escreve(chave + u'=' + exibido(chave, valor));
}

void mostra(const IniEmbaralhado& arquivo, const QString& chave)
{
    if (!arquivo.todos().contains(chave.trimmed().toUpper()))
        throw Erro(chave + " não está definida.");
    Escreve(exibido(chave, arquivo.le(chave)));
}

/// A switch counts as on only with "TRUE".
QString comoInterruptor(const QString& chave, const QString& valor)
{
    // No value means either a key that is no switch or a text that InterruptorDigitado does not
    // understand; both keep what was typed.
    const auto ligado = EhInterruptor(chave) ? InterruptorDigitado(valor) : std::nullopt;
    return !ligado ? valor : *ligado ? "TRUE" : "FALSE";
}

Valores valoresPedidos(const Argumentos& argumentos)
{
    Valores valores;
    for (const QString& atribuicao : argumentos.posicionais()) {
        const auto [chave, valor] = ChaveEValor(atribuicao);
        // An empty value passes, so "SENHA=" clears a secret. PedeSenha refuses blanks, so
        // --secret cannot do that.
        if (ehSegredo(chave) && !valor.isEmpty())
            throw ErroDeUso(QString("%1 é segredo: informe-a com --secret %1.").arg(chave));
        if (chave.compare("PathOnLine", Qt::CaseInsensitive) == 0)
            throw ErroDeUso("PathOnLine se escreve à mão, abaixo de [OUTROS] em config.ini.");
        valores[chave] = comoInterruptor(chave, valor);
    }
    for (const QString& chave : argumentos.textos("secret"))
        valores[ChaveEValor(chave + u'=').first] = PedeSenha(chave);
    for (const auto& [chave, valor] : valores.asKeyValueRange()) {
        // A letter that Windows-1252 lacks does not survive the way there and back, so the
        // comparison finds it.
        if (De1252(Para1252(valor)) != valor)
            throw ErroDeUso("O valor de " + chave + " tem uma letra que esses arquivos (Windows-1252) não guardam.");
    }
    return valores;
}

void avisaSeCompartilhado()
{
    const QString compartilhada = PegaPathOnLine();
    const QFileInfo daLoja(compartilhada + "config.ini");
    // When this config.ini is itself the shared one, the paths are equal and there is nothing to
    // warn about.
    if (!compartilhada.isEmpty() && daLoja.exists() && daLoja != QFileInfo(ArquivoDeConfiguracao()))
        Avisa("O config.ini da pasta compartilhada vai substituir este. Para a mudança ficar, repita-a com PDV_DIR="
              + compartilhada);
}

/// Tills know a mounted shared folder by its `config.ini`.
void avisaQueCriou()
{
    Avisa("Isto criou um novo " + ArquivoDeConfiguracao()
          + ".\nSe essa é a pasta compartilhada, ela não está montada: apague o arquivo, monte a pasta e repita.");
}

void grava(const IniEmbaralhado& arquivo, const Argumentos& argumentos)
{
    // Asked before the write, which would itself create the file and hide that it was missing.
    const bool existia = QFileInfo::exists(ArquivoDeConfiguracao());
    arquivo.grava(valoresPedidos(argumentos));
    if (argumentos.texto("file") != "config.ini")
        return;
    if (!existia)
        avisaQueCriou();
    avisaSeCompartilhado();
}

void config(const Argumentos& argumentos)
{
    const IniEmbaralhado arquivo = arquivoPedido(argumentos.texto("file"));
    const QStringList pedidos = argumentos.posicionais();
    // One "=" in a lone argument makes it a write. With two or more, all must be assignments: "A
    // B" reaches grava, and ChaveEValor refuses it. value(0) is empty for an empty list.
    if (argumentos.tem("secret") || pedidos.size() > 1 || pedidos.value(0).contains(u'='))
        grava(arquivo, argumentos);
    else if (pedidos.isEmpty())
        lista(arquivo);
    else
        mostra(arquivo, pedidos.first());
}

} // namespace

Comando ComandoConfig()
{
    return {.nome = "config",
            .resumo = "Lista, lê ou grava os ajustes de um arquivo.",
            .sintaxe = "[CHAVE | CHAVE=VALOR...]",
            .posicionais = Comando::quaisquer,
            .opcoes = {{"file", "config.ini, se não for dito, nfce.ini ou ecf_uso.ini.", "nome", "config.ini"},
                       {"secret", "Pede o valor desta chave, que então não fica escrito no comando.", "CHAVE"}},
            .executa = config};
}
