/*
 * Simulates a card manager that talks through files. atende takes at most one request per call
 * from the request folder, logs and removes it, and answers with INTPOS.STS, followed for some
 * commands by INTPOS.001. The outcome of a payment comes from m_rede, which also keeps the
 * transactions. m_travado holds a request left without a result until the next complete one
 * arrives.
 */
#include "simulators/card_manager/GerenciadorSimulado.h"

#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QThread>

namespace {

using Campos = QMap<QString, QString>;

Currency valorDe(const Campos& pedido)
{
    // The field holds cents: "1050" is 10.50, and a missing field gives zero.
    return Currency::deInteiro(pedido["003-000"].toLongLong(), 2);
}

QByteArray comoArquivo(const Campos& pedido, Campos campos)
{
    // The map keeps its keys sorted, so 999-999 is written last and marks the end of the file.
    campos.insert({{"000-000", pedido["000-000"]}, {"001-000", pedido["001-000"]}, {"999-999", "0"}});
    QString texto;
    for (const auto& [campo, valor] : campos.asKeyValueRange())
        texto += campo + " = " + valor + "\r\n";
    return Para1252(texto);
}

// The count goes in field contador and the lines, in quotes, in contador + 1: two lines at 28 give
// 028-000 = 2, 029-001 and 029-002. An empty list gives a count of 0 and no lines.
void poeLinhas(Campos& resposta, int contador, const QStringList& linhas)
{
    resposta[ComZeros(3, contador) + "-000"] = QString::number(linhas.size());
    for (int i = 0; i < linhas.size(); ++i)
        resposta[ComZeros(3, contador + 1) + '-' + ComZeros(3, i + 1)] = '"' + linhas[i] + '"';
}

Campos aprovacao(const TransacaoCartao& transacao)
{
    // A later CNF or NCN names the transaction to close by the control number in 027-000.
    Campos resposta{
        {"003-000", QString::number(transacao.valor.paraInteiro(2))},
        {"009-000", "0"},
        {"010-000", "SIMULADA"},
        {"012-000", transacao.controle()},
        {"013-000", transacao.autorizacao()},
        {"027-000", transacao.controle()},
        {"030-000", "AUTORIZADA " + transacao.autorizacao()},
        {"040-000", transacao.tipo},
    };
    poeLinhas(resposta, 28, transacao.comprovante("VIA COMPLETA"));
    poeLinhas(resposta, 710, {"VIA REDUZIDA", "EM: 01 PARCELA", "A VISTA"});
    poeLinhas(resposta, 712, transacao.comprovante("VIA DO CLIENTE"));
    poeLinhas(resposta, 714, transacao.comprovante("VIA DA LOJA"));
    return resposta;
}

Campos negativa(const QString& codigo, const QString& mensagem, const QStringList& comprovante = {})
{
    Campos resposta{{"009-000", codigo}, {"030-000", mensagem}};
    poeLinhas(resposta, 28, comprovante);
    return resposta;
}

} // namespace

GerenciadorSimulado::GerenciadorSimulado(const QString& requisicoes, const QString& respostas,
                                         const QString& pastaDaRede)
    : m_requisicoes(requisicoes)
    , m_respostas(respostas)
    , m_historico(QDir(pastaDaRede).filePath("pedidos.txt"))
    , m_rede(pastaDaRede)
{
    CriaPasta(requisicoes);
    CriaPasta(respostas);
}

void GerenciadorSimulado::atende()
{
    const QString arquivo = m_requisicoes.filePath("INTPOS.001");
    if (!QFile::exists(arquivo))
        return;
    Campos pedido;
    // A line such as "003-000 = 1050" splits into a key of seven characters and, past the three of
    // " = ", the value.
    for (const QString& linha : LeLinhas(arquivo))
        pedido[linha.left(7)] = linha.mid(10);
    AcrescentaArquivo(m_historico, LeArquivo(arquivo));
    // Removed before it is answered, so the next call does not take it again; one without 999-999
    // is then dropped unanswered and stays only in the history.
    QFile::remove(arquivo);
    if (!pedido.contains("999-999"))
        return;
    // Emptied before use, so a held request is approved once, ahead of the command that has just
    // come.
    if (const auto travado = std::exchange(m_travado, std::nullopt))
        transaciona(*travado, Desfecho::Aprova);

    const QString comando = pedido["000-000"];
    if (comando == "CNF" || comando == "NCN")
        m_rede.encerra(pedido["027-000"].toInt(), comando == "CNF");
    GravaArquivo(m_respostas.filePath("INTPOS.STS"), comoArquivo(pedido, {}));
    if (comando == "CRT" || comando == "CHQ")
        transaciona(pedido, m_rede.proximoDesfecho(valorDe(pedido)));
    else if (comando == "ADM")
        reimprime(pedido);
}

void GerenciadorSimulado::transaciona(const Campos& pedido, Desfecho desfecho)
{
    switch (desfecho) {
    case Desfecho::Recusa:
        return responde(pedido, negativa("51", "TRANSACAO NEGADA", {"REDE SIMULADA", "NAO AUTORIZADA"}));
    case Desfecho::Falha:
        return responde(pedido, negativa("91", "ERRO DE COMUNICACAO"));
    case Desfecho::Cancela:
        return responde(pedido, negativa("FF", "OPERACAO CANCELADA"));
    case Desfecho::Trava:
        m_travado = pedido;
        return;
    default:
        break;
    }
    // A tenth off: for 50.00 the discount is 5.00, so m_rede is asked to approve 45.00 and 709-000
    // becomes 500.
    const Currency desconto = desfecho == Desfecho::Desconto ? RoundToCurr(2, valorDe(pedido) / 10) : 0;
    Campos resposta =
        aprovacao(m_rede.aprova(pedido["000-000"] == "CHQ" ? "CHEQUE" : "CREDITO", valorDe(pedido) - desconto));
    resposta["002-000"] = pedido["002-000"];
    resposta["709-000"] = QString::number(desconto.paraInteiro(2));
    responde(pedido, resposta, desfecho == Desfecho::AosPoucos);
}

/// The only item of this manager's menu.
void GerenciadorSimulado::reimprime(const Campos& pedido)
{
    // Transactions are numbered from 1, so the size of livro is the number of the last one.
    const auto ultima = m_rede.transacao(int(m_rede.livro().size()));
    responde(pedido, ultima ? aprovacao(*ultima) : negativa("FF", "NENHUMA TRANSACAO A REIMPRIMIR"));
}

void GerenciadorSimulado::responde(const Campos& pedido, Campos resposta, bool aosPoucos)
{
    const QString arquivo = m_respostas.filePath("INTPOS.001");
    const QByteArray bytes = comoArquivo(pedido, std::move(resposta));
    if (!aosPoucos)
        return GravaArquivo(arquivo, bytes);
    // The first piece ends before the request's number.
    const qsizetype corte = bytes.indexOf("001-000");
    // The file first holds just the 000-000 line and gets the rest 300 ms later, so a reader must
    // wait for 999-999 before using it.
    GravaArquivo(arquivo, bytes.first(corte));
    QThread::msleep(300);
    AcrescentaArquivo(arquivo, bytes.sliced(corte));
}
