#include "sales/ClienteDaVenda.h"

#include "core/Documentos.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/TelasDeVendas.h"

namespace {

constexpr int digitosDoCodigo = 7;

QString cartaoDe(int cliente)
{
    const QString prefixo = ComZeros(2, cliente % 10 * CodFilialAtual()).left(2);
    return CompletaDigitoEan(prefixo + ComZeros(3, CodFilialAtual()) + ComZeros(digitosDoCodigo, cliente));
}

/// A scanner may drop a card's leading zero, so it is read from the right.
QString clienteDo(const QString& cartao)
{
    if (cartao.size() > 13 || cartao.right(11).left(3) != ComZeros(3, CodFilialAtual())) {
        MsgAtencao("Código do cliente não pertencente a este estabelecimento.");
        return "0";
    }
    return QString::number(StrToInt2(cartao.right(8).left(digitosDoCodigo)));
}

} // namespace

QString CodBarrasCliente(const QString& texto)
{
    const QString codigo = texto.trimmed();
    if (codigo.size() >= 12)
        return clienteDo(codigo);
    if (codigo.size() > digitosDoCodigo) {
        MsgAtencao("Código de Barras de cliente desconhecido.");
        return "0";
    }
    return StrToInt2(codigo) > 0 ? cartaoDe(StrToInt2(codigo)) : "0";
}

int PerguntaCartaoCliente()
{
    const QString cartao = AbreTela(TelaCartaoCliente{}).trimmed();
    if (cartao.size() > digitosDoCodigo)
        return StrToInt2(CodBarrasCliente(cartao));
    // The point of the card is that the customer holds it: a bare code does not stand for one.
    if (!cartao.isEmpty())
        MsgAtencao("Código de Barras de cliente desconhecido.");
    return 0;
}

Currency PegaAliqInterUF(Banco& banco, int cliente)
{
    return banco.escalar("SELECT usp_ChecaAliqInterUF($1, $2)", {cliente, DadosEmpresa().uf}).valor();
}
