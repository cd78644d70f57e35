/*
 * Keeps the messages of a batch of orders until its end, while questions still reach the person at
 * once. `acompanha` puts its own operator in use for the work on one order and opens an entry at
 * the first message. `retira` takes one order's entry out, and `encerra` tells the rest on screen
 * or through a text file.
 */
#include "billing/AvisosDoLote.h"

#include "core/ArquivoDeTexto.h"
#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

namespace {

// Counts orders with messages, not lines: nine orders of twenty lines each still go to the message
// box.
constexpr qsizetype vaoParaArquivo = 10;

/// Hands the messages to the run, and all else to the person.
class OperadorDoLote : public Operador {
public:
    explicit OperadorDoLote(std::function<void(const QString& texto)> anota)
        : m_anota(std::move(anota))
    {
    }

    void atencao(const QString& texto) override { m_anota(texto); }
    void informa(const QString& texto) override { m_anota(texto); }
    void erro(const QString& texto) override { m_anota(texto); }

    void notifica(const QString& texto) override { m_pessoa.notifica(texto); }
    bool pergunta(const QString& texto, bool padrao) override { return m_pessoa.pergunta(texto, padrao); }
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override { return m_pessoa.escolhe(escolha); }
    int liberacaoSupervisor(const QString& mensagem) override { return m_pessoa.liberacaoSupervisor(mensagem); }
    std::optional<QString> motivo(int maximo) override { return m_pessoa.motivo(maximo); }
    void status(const Andamento& andamento) override { m_pessoa.status(andamento); }
    void travaTeclado(bool travar) override { m_pessoa.travaTeclado(travar); }
    void aguarda(std::chrono::milliseconds tempo) override { m_pessoa.aguarda(tempo); }

private:
    // Taken while this object is being built, before `UsaOperador` puts it in use. Taken later it
    // would be this very object, and a question would call itself without end.
    Operador& m_pessoa = OperadorAtual();
    std::function<void(const QString&)> m_anota;
};

QStringList linhasDe(const QString& texto)
{
    QStringList linhas;
    for (const QString& linha : texto.split(u'\n')) {
        if (!linha.trimmed().isEmpty())
            linhas << "   " + linha.trimmed();
    }
    return linhas;
}

QString tituloDe(const PedidoDoLote& pedido)
{
    return "Pedido nº " + ComZeros(6, pedido.numero) + " - " + pedido.cliente + ":";
}

} // namespace

bool AvisosDoLote::acompanha(const PedidoDoLote& pedido, const std::function<void()>& trabalho)
{
    // The list growing past this size shows that the order already has an entry, so an order with
    // no messages leaves no bare title.
    const qsizetype antes = m_avisos.size();
    OperadorDoLote operador([&](const QString& texto) {
        if (m_avisos.size() == antes)
            m_avisos << Aviso{tituloDe(pedido), {}};
        QStringList& linhas = m_avisos.last().linhas;
        // Only a repeat of the very end is dropped: after A and B, another B is skipped but
        // another A is added.
        const QStringList novas = linhasDe(texto);
        // A lost connection is told again by whatever misses it next.
        if (linhas.mid(linhas.size() - novas.size()) != novas)
            linhas << novas;
    });
    const UsaOperador emUso(operador);
    return Protege(trabalho);
}

QString AvisosDoLote::retira(const PedidoDoLote& pedido)
{
    Aviso aviso{tituloDe(pedido), {}};
    // Found by title, so the order must be passed with the same number and customer as in
    // `acompanha`. With no entry, the title alone is returned.
    if (const auto dele = std::ranges::find(m_avisos, aviso.titulo, &Aviso::titulo); dele != m_avisos.end()) {
        aviso = *dele;
        m_avisos.erase(dele);
    }
    return aviso.texto();
}

void AvisosDoLote::encerra(QStringList pendencias, QStringList observacoes) const
{
    pendencias.removeAll(QString());
    observacoes.removeAll(QString());
    // Remarks don't count here: "Concluído." stands beside them, and beside kept messages, though
    // these turn the box into a warning.
    const bool concluido = pendencias.isEmpty();
    QStringList partes = (concluido ? QStringList{"Concluído."} : pendencias) + observacoes, avisos;
    for (const Aviso& aviso : m_avisos)
        avisos << aviso.texto();

    const QString titulo = QString("Avisos de %1 pedidos").arg(avisos.size());
    // A full disk must not take them with it.
    const bool emArquivo = avisos.size() >= vaoParaArquivo && Protege([&] {
                               GravaLinhas(ArquivoDeAvisos(),
                                           QStringList{titulo, QString(titulo.size(), u'='), QString()}
                                               + avisos.join("\n\n").split(u'\n'));
                           });
    // If the file could not be written, the messages are shown here however many they are.
    partes += emArquivo ? QStringList{titulo + ": abrem-se a seguir, em um arquivo de texto."} : avisos;
    (concluido && avisos.isEmpty() ? Alo : MsgAtencao)(partes.join("\n\n"));
    if (emArquivo)
        AbreArquivoDeTexto(ArquivoDeAvisos());
}

QString ArquivoDeAvisos()
{
    return PastaTemp() + "Avisos de Pedidos.txt";
}
