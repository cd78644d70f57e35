/*
 * Prints a list of lines either as a plain receipt or as a report of the fiscal printer, and holds
 * the helpers that the receipts share for finding rows, dropping cancelled items and formatting
 * lines. `EcfDesligado` decides between the two ways of printing.
 */
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "platform/Texto.h"

bool ComprovanteOuRelatorio::imprime(Caixa& caixa, const QStringList& linhas) const
{
    // `abertura` and `assinatura` are not printed on this path; `titulo` and `cabecalho` open the
    // receipt instead.
    if (caixa.ecf.EcfDesligado) {
        AbreComprovante(titulo, cabecalho);
        EscreveLinhaComprovante();
        EscreveLinhaComprovante(linhas.join('\n'));
        FechaComprovante();
        return ImprimeComprovante(1, Avanco::Sim, seDesistir);
    }
    const QStringList todas = abertura + linhas + QStringList{assinatura + OperadorDoComprovante()};
    // A report that fails throws, so an answer of false comes from the receipt path alone.
    if (!ImprimeGerencialEcf(caixa, {LinhasDeComprovante(todas.join('\n')).join('\n')}))
        throw Abortado();
    return true;
}

bool ComAvisoDeFalha(const QString& aviso, const std::function<void()>& emissao)
{
    const bool emitido = Protege(emissao);
    if (!emitido)
        MsgAtencao(aviso);
    return emitido;
}

MovpdvDbf ExigeMovimento(BaseOffLine& dmECF, int codigo, const QString& mensagem)
{
    const auto linha = dmECF.movpdv.localiza(&MovpdvDbf::codigo, codigo);
    if (!linha)
        AbortaComMsg(mensagem);
    return *linha;
}

std::vector<ItemDbf> ItensValidos(std::vector<ItemDbf> itens)
{
    std::erase_if(itens, [](const ItemDbf& item) { return item.item <= 0; });
    return itens;
}

// The whole line is cut at `colunasComprovante`, whatever `larguraDoNome` allows. A width of 0
// leaves the number, the bar code and a closing blank, ready for a caller to append the full name.
QString LinhaDoItem(int numero, const ItemDbf& item, int larguraDoNome)
{
    return (ComZeros(3, numero) + ' ' + item.ean + ' ' + item.nome.left(larguraDoNome)).left(colunasComprovante);
}

QStringList LinhasDoCliente(BaseOffLine& dmECF, int cliente, const QString& vendedor)
{
    const auto cadastro = dmECF.cliente.localiza(&ClienteDbf::codigo, cliente);
    if (!cadastro)
        return {};
    QStringList linhas{"NOME: " + cadastro->nome, "CPF: " + cadastro->cpfcgc};
    if (tConfig::EcfVendor())
        linhas << "VENDEDOR: " + vendedor;
    return linhas;
}
