#include "fiscal_devices/tef/cappta/IteracaoCappta.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"
#include "platform/Xml.h"
#include "till_state/RotinasCaixa.h"

using namespace std::chrono_literals;

namespace {

constexpr auto leituraDaMensagem = 5s;

struct Credenciais {
    QString chave;
    QString cnpj;
    int pdv = 0;
};

Credenciais leCredenciais()
{
    const DocumentoXml documento(LeArquivo(PastaSistema() + "autenticacao.xml"));
    const std::vector<NoXml> campos = documento.raiz().busca("autenticacao").filhos();
    if (campos.size() < 3)
        throw Erro("A tag <autenticacao> deve trazer a chave, o CNPJ e o número do PDV.");
    Credenciais credenciais{.chave = campos[0].texto().trimmed(), .cnpj = campos[1].texto().trimmed()};
    if (credenciais.cnpj.size() != 14)
        throw Erro("O valor passado na tag <cnpj> não tem 14 digitos (use um CNPJ sem pontuação).");
    if (!SoTemDigitos(credenciais.cnpj))
        throw Erro("O valor passado na tag <cnpj> não é númerico.");
    bool numerico = false;
    credenciais.pdv = campos[2].texto().toInt(&numerico);
    if (!numerico)
        throw Erro("O valor passado na tag <pdv> não é numérico.");
    return credenciais;
}

void PerguntaCappta(ClienteCappta& cliente, DialogosTef& dialogos, const QString& titulo, const QString& texto)
{
    const QString resposta = dialogos.pergunta(titulo, texto);
    cliente.responde(resposta.isEmpty() ? " " : resposta, resposta.isEmpty());
}

QString textoDaLista(const cappta::PerguntaLista& lista)
{
    QStringList linhas{lista.texto};
    for (const cappta::Transacao& transacao : lista.transacoes) {
        linhas << "Número de Controle: " + transacao.controle << "Bandeira: " + transacao.bandeira
               << "Adquirente: " + transacao.adquirente << "Valor: " + CurrToStr2(transacao.valor)
               << "Data: " + FormataDataHora(transacao.data);
    }
    return linhas.join('\n');
}

void RespostaNegadaCappta(Caixa& caixa, const cappta::Negada& negada)
{
    MostraMensagemPDV(caixa, "Atenção.");
    MsgAtencao(QString("Código: %1\n%2").arg(negada.codigo).arg(negada.motivo));
    MostraMensagemPDV(caixa, {});
}

} // namespace

bool AutenticaCappta(Caixa& caixa, ClienteCappta& cliente, const QString& consequencia)
{
    MostraMensagemPDV(caixa, "Autenticando TEF...");
    try {
        const Credenciais credenciais = leCredenciais();
        if (cliente.autentica(credenciais.cnpj, credenciais.pdv, credenciais.chave) == 0)
            return true;
        MsgAtencao("O CapptaGpPlus esta sendo inicializado"
                   + (consequencia.isEmpty() ? ", tente novamente em alguns instantes." : ".\n" + consequencia));
    } catch (const Erro& erro) {
        MsgAtencao("Não foi possível carregar o arquivo \"autenticacao.xml\".\n\nErro: "
                   + JuntaPreenchidos({erro.mensagem(), consequencia}, "\n"));
    }
    return false;
}

FimCappta IteraCappta(Caixa& caixa, ClienteCappta& cliente, DialogosTef& dialogos)
{
    EsperaTef espera;
    std::chrono::milliseconds pausa{};
    do {
        const cappta::Iteracao iteracao = cliente.proximaIteracao();
        pausa = espera.proximaPausa();
        if (const auto* aprovada = std::get_if<cappta::Aprovada>(&iteracao))
            return {*aprovada};
        if (const auto* negada = std::get_if<cappta::Negada>(&iteracao)) {
            RespostaNegadaCappta(caixa, *negada);
            return {};
        }
        if (const auto* mensagem = std::get_if<cappta::Mensagem>(&iteracao)) {
            MostraMensagemPDV(caixa, mensagem->texto);
            pausa = leituraDaMensagem;
        } else if (const auto* pergunta = std::get_if<cappta::Pergunta>(&iteracao)) {
            PerguntaCappta(cliente, dialogos, "TEF Cappta", pergunta->texto);
        } else if (const auto* lista = std::get_if<cappta::PerguntaLista>(&iteracao)) {
            PerguntaCappta(cliente, dialogos, "Cappta:", textoDaLista(*lista));
        }
    } while (espera.aguarda(pausa));
    return {.abandonada = true};
}
