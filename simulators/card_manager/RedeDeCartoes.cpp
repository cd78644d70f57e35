/*
 * Keeps a simulated card ledger and a list of ordered outcomes as text lines, with no transaction
 * held in memory: each query reads its file afresh, and each change loads the ledger, alters it
 * and writes it back whole. Callers draw an outcome with `proximoDesfecho` before they call
 * `aprova`, which does not ask for one itself. An entry starts as APROVADA, goes on to CONFIRMADA
 * or DESFEITA, and only a confirmed one can become ESTORNADA.
 */
#include "simulators/card_manager/RedeDeCartoes.h"

#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

#include <QDir>

namespace {

// Both in the order of their enumerations.
const QStringList situacoes{"APROVADA", "CONFIRMADA", "DESFEITA", "ESTORNADA"};
const QStringList desfechos{"APROVA", "RECUSA", "FALHA", "TRAVA", "CANCELA", "PERGUNTA", "DESCONTO", "AOSPOUCOS"};

QStringList linhasDe(const QString& arquivo)
{
    // A file that does not exist yet reads as an empty list. Blank lines must not count as
    // entries, since `aprova` numbers by the count.
    QStringList linhas = QFile::exists(arquivo) ? LeLinhas(arquivo) : QStringList();
    linhas.removeAll("");
    return linhas;
}

} // namespace

QString TransacaoCartao::controle() const
{
    return ComZeros(6, nsu);
}

QStringList TransacaoCartao::comprovante(const QString& via) const
{
    return {
        "REDE SIMULADA - SEM VALOR",
        RedeDeCartoes::nomeDaBandeira,
        situacao == SituacaoCartao::Estornada ? "ESTORNO DE " + tipo : "VENDA " + tipo,
        "************1234",
        "CONTROLE " + controle() + "  AUT " + autorizacao(),
        "PARCELAS " + ComZeros(2, parcelas),
        "",
        via,
        "VALOR: " + CurrToStr2(valor),
    };
}

RedeDeCartoes::RedeDeCartoes(const QString& pasta)
    : m_livro(QDir(pasta).filePath("livro.txt"))
    , m_roteiro(QDir(pasta).filePath("roteiro.txt"))
{
}

QList<TransacaoCartao> RedeDeCartoes::livro() const
{
    QList<TransacaoCartao> transacoes;
    for (const QString& linha : linhasDe(m_livro)) {
        const QStringList campos = linha.split(';');
        // `value` gives an empty string for a field that is missing, so a short line still loads.
        // A status not in the list has index -1, raised to 0, and loads as APROVADA.
        transacoes << TransacaoCartao{
            .nsu = campos.value(0).toInt(),
            .tipo = campos.value(1),
            .valor = StrToCurr2(campos.value(2)),
            .parcelas = campos.value(3).toInt(),
            .situacao = SituacaoCartao(std::max<qsizetype>(0, situacoes.indexOf(campos.value(4)))),
        };
    }
    return transacoes;
}

std::optional<TransacaoCartao> RedeDeCartoes::transacao(int nsu) const
{
    const QList<TransacaoCartao> transacoes = livro();
    const auto achada = std::ranges::find(transacoes, nsu, &TransacaoCartao::nsu);
    return achada == transacoes.end() ? std::nullopt : std::optional(*achada);
}

Currency RedeDeCartoes::total(SituacaoCartao situacao) const
{
    Currency soma;
    for (const TransacaoCartao& transacao : livro())
        soma += transacao.situacao == situacao ? transacao.valor : 0;
    return soma;
}

void RedeDeCartoes::roteiriza(const QList<Desfecho>& proximos)
{
    QStringList linhas;
    for (const Desfecho desfecho : proximos)
        linhas << desfechos[int(desfecho)];
    GravaLinhas(m_roteiro, linhas);
}

Desfecho RedeDeCartoes::proximoDesfecho(Currency valor)
{
    QStringList roteiro = linhasDe(m_roteiro);
    // Only an empty script lets the amount decide: 10,000 is approved, while 0 and 10,000.01 are
    // refused.
    if (roteiro.isEmpty())
        return valor > 0 && valor <= limite ? Desfecho::Aprova : Desfecho::Recusa;
    // Each call uses up one line, even one whose word is unknown, which counts as FALHA.
    const auto posicao = desfechos.indexOf(roteiro.takeFirst().trimmed().toUpper());
    GravaLinhas(m_roteiro, roteiro);
    return posicao < 0 ? Desfecho::Falha : Desfecho(posicao);
}

TransacaoCartao RedeDeCartoes::aprova(const QString& tipo, Currency valor, int parcelas)
{
    QList<TransacaoCartao> transacoes = livro();
    // Undone and reversed entries stay in the ledger, so the count plus one is a free number:
    // after three entries comes 4, stored as 000004.
    transacoes << TransacaoCartao{
        .nsu = int(transacoes.size()) + 1, .tipo = tipo, .valor = valor, .parcelas = parcelas};
    grava(transacoes);
    return transacoes.last();
}

bool RedeDeCartoes::encerra(int nsu, bool confirmar)
{
    return muda(nsu, SituacaoCartao::Aprovada, confirmar ? SituacaoCartao::Confirmada : SituacaoCartao::Desfeita);
}

int RedeDeCartoes::encerraPendentes(bool confirmar)
{
    // The predicate does the settling while it counts. It walks a list already read, so the
    // rewriting of the file by `encerra` does not disturb it.
    return int(std::ranges::count_if(livro(), [&](const TransacaoCartao& transacao) {
        return transacao.situacao == SituacaoCartao::Aprovada && encerra(transacao.nsu, confirmar);
    }));
}

bool RedeDeCartoes::estorna(int nsu)
{
    return muda(nsu, SituacaoCartao::Confirmada, SituacaoCartao::Estornada);
}

// A repeated call finds the status already changed, so it writes nothing and returns false.
bool RedeDeCartoes::muda(int nsu, SituacaoCartao de, SituacaoCartao para)
{
    QList<TransacaoCartao> transacoes = livro();
    const auto achada = std::ranges::find(transacoes, nsu, &TransacaoCartao::nsu);
    if (achada == transacoes.end() || achada->situacao != de)
        return false;
    achada->situacao = para;
    grava(transacoes);
    return true;
}

void RedeDeCartoes::grava(const QList<TransacaoCartao>& transacoes)
{
    QStringList linhas;
    for (const TransacaoCartao& t : transacoes) {
        // `livro` reads these fields by position, so both must change together.
        linhas << QStringList{t.controle(), t.tipo, CurrToStr2(t.valor), QString::number(t.parcelas),
                              situacoes[int(t.situacao)]}
                      .join(';');
    }
    GravaLinhas(m_livro, linhas);
}
