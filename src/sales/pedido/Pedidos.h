#pragma once

#include "core/Filial.h"
#include "platform/Banco.h"
#include "sales/Venda.h"

// What the order screens share. An order is addressed by its sale code, and shown by its own number, `codOff`.

/// Makes an order's store the current one for the length of a scope.
class NaFilialDoPedido {
public:
    NaFilialDoPedido(Banco& banco, int filial);
    ~NaFilialDoPedido();
    NaFilialDoPedido(const NaFilialDoPedido&) = delete;
    NaFilialDoPedido& operator=(const NaFilialDoPedido&) = delete;

private:
    const tMdlFilial m_anterior;
};

inline const QString direitoDeFecharPedidos = "nOutAtFechtoPed";
/// What an order takes in goes into no till by itself.
inline const QString dinheiroNaGaveta = "O que for para a gaveta, registre também no caixa, como \"Suprimento\".";
/// Opens the order's closing for a user who holds the right. Any other is told so, or passed over in silence.
void fecharPed(int venda, bool comMensagem);

bool PedidoEmRomaneio(Banco& banco, int venda);

/// What an order's standing lines are. Services stay out of its NF-e.
struct ConteudoDoPedido {
    bool mercadorias = false;
    bool servicos = false;
};
QMap<int, ConteudoDoPedido> ConteudoDosPedidos(Banco& banco, const QList<int>& vendas);

/// The natures that no boleto is made for.
QStringList NaturezasSemBoleto();
/// Whether its nature keeps it from being paid by boleto, though it is charged. What had boletos before gets
/// them again all the same.
bool NaturezaImpedeBoleto(const tve_Venda& pedido);
/// Said of one that was agreed by boleto before, as its paper goes on saying.
inline const QString ficaSemBoleto = "Por ser de natureza \"Outros\", o pedido fica sem boleto.";
/// Whether the store keeps orders paid by that species to a least amount. Boleto and account share the answer.
bool ExigeValorMinimo(const QString& especie);
/// Whether each of the order's instalments, of which it has at least one, comes to the minimum.
bool ParcelaAtinge(Currency minimo, Currency total, int parcelas);

/// How many price tables a customer segment is kept to; 0 when it may use any.
int ContaTabelasSegmento(Banco& banco, int segmento);
/// A condition on `at_planove`: those tables.
Sql FiltroTabelasSegmento(int segmento);

/// What a customer has ordered and, as far as orders tell, not paid: also what was billed lately and is charged only as
/// it closes.
struct PedidosAbertos {
    Currency valor;
    int quantidade = 0;
};
PedidosAbertos PedidosAbertosCliente(Banco& banco, int cliente);
/// Previews them.
void RelatPedidosAbertos(Banco& banco, const tve_Pessoa& cliente);

/// Every line that the customer bought, from the latest, with the last net price paid for its product.
Resultado ConsultaItensVendidos(Banco& banco, int cliente);
/// A product's net prices in the customer's closed orders, from the latest.
Resultado UltimosPrecosDoItem(Banco& banco, int cliente, int produto);

/// Writes the exchange file of the order with that number, "code;name;quantity;price" a line, and answers how many.
int GravaArquivoPedidoREQ(Banco& banco, const QString& arquivo, int numero);
