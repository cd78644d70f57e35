/*
 * Hands print jobs to the current outlet, which `UsaSaidaDeImpressos` sets for a scope before
 * putting the previous one back. Nested scopes must therefore end in reverse order, and an outlet
 * must outlive its scope. With no outlet set, printing and listing printers throw.
 */
#include "core/Impressao.h"

#include "core/Operador.h"
#include "platform/Texto.h"

namespace {

SaidaDeImpressos* emUso = nullptr;

SaidaDeImpressos& saidaAtual()
{
    if (!emUso)
        throw Erro("Este programa não imprime documentos.");
    return *emUso;
}

} // namespace

UsaSaidaDeImpressos::UsaSaidaDeImpressos(SaidaDeImpressos& saida)
    : m_anterior(std::exchange(emUso, &saida))
{
}

UsaSaidaDeImpressos::~UsaSaidaDeImpressos()
{
    emUso = m_anterior;
}

void VisualizarRelatorio(const Impresso& impresso)
{
    // Done first, because `visualiza` returns only when the preview is closed.
    MsgStatus({});
    TravaTeclado(false);
    saidaAtual().visualiza(impresso);
}

void ImprimirDireto(const Impresso& impresso, const DestinoImpressao& destino)
{
    saidaAtual().imprime(impresso, destino);
}

void EnviaBytesImpressora(const QByteArray& bytes, const QString& impressora)
{
    saidaAtual().enviaBytes(bytes, impressora);
}

QStringList ImpressorasInstaladas()
{
    return saidaAtual().impressoras();
}

Erro ImpressoraAusente(const QString& nome)
{
    return Erro(nome.isEmpty() ? "Nenhuma impressora padrão está instalada."
                               : QString("A impressora \"%1\" não está instalada.").arg(nome));
}

QString NomeDeArquivoPara(const Impresso& impresso)
{
    static const QRegularExpression separadores("[^a-z0-9]+");
    // "Vendas / Março" becomes "vendas-marco". A title without letters or digits leaves nothing
    // and gets the fixed name.
    const QString nome = RetiraAcentos(impresso.titulo).toLower().split(separadores, Qt::SkipEmptyParts).join(u'-');
    return nome.isEmpty() ? "relatorio" : nome.left(60);
}
