#pragma once

#include "core/CondicaoPagto.h"
#include "core/Consumidor.h"
#include "core/Especie.h"
#include "platform/Currency.h"

#include <QDateTime>
#include <QMap>

#include <optional>

/// The customer of the sale.
struct tConsumidorFinal {
    int codigo = 0; ///< 0 for none.
    int segmento = 0;
    QString nome;
    QString cpfcgc; ///< Digits only.
    QString endereco;
    QString numero;
    QString complemento;
    QString bairro;
    Currency desconto; ///< The segment's percentage, once the sale reaches its minimum.
};

/// The customer's credit position, as last checked.
struct tCreditoCliente {
    int codigo = 0;
    QString posicao = PosicaoCliente::liberado;
    Currency limite;
    Currency debitoVencido;
    std::optional<Currency> debitoAberto; ///< Unknown off-line.
    Currency chequesDevolvidos;
};

/// The sale plan. Discounts and the down payment are percentages.
struct tPlanoveEcf {
    int codigo = -1; ///< -1 while none is loaded.
    QString nome;
    QString modalidade;
    Currency descMax;
    Currency entrada;
    int diasPrazo = 0; ///< Until the first instalment.
    int nParcelas = 0;
    int nDiasParc = 0;
    QString prefixoRec;
    Currency descAcres;
    bool tabPreco = false; ///< The plan is a price table.
    PorEspecie<bool> bloqueadas;
    Currency descMaxItem;
    int nParcSup = 0; ///< With a supervisor.
    Currency descMaxSup;

    bool aPrazo() const { return modalidade == Modalidade::aPrazo; }
};

/// The item to register on the fiscal printer.
struct tItemEcf {
    QString codigo;
    QString nome;
    QString un;
    QString cst; ///< T, I, N or F.
    Currency aliquota;
    Currency quant;
    Currency unitario;
    Currency descAcres;     ///< Of the whole line; negative for a discount.
    bool arredonda = false; ///< The line's amount is rounded (`IAT` "A"), not truncated.
    bool servico = false;
    int numero = 0; ///< In the sale.
};

/// The price table in force; code 0 for none.
struct TabelaPrecoPDV {
    int codigo = 0;
    Currency descAcres;
    Currency descMaxItem;
};

/// What a DAV or pre-sale brought into the sale besides its lines.
struct TrazidoPeloDav {
    int resumo = 0;     ///< A checksum of what it sold then; 0 when unknown.
    Currency desconto;  ///< What it takes off its own lines; negative for a surcharge.
    int itemSe = 0;     ///< The vehicle or animal that it names; 0 for none.
    int supervisor = 0; ///< Who released it.
};

/// A discount or surcharge that the cashier gave, and what it was given for.
struct DescAcresDado {
    Currency valor;
    Currency subtotal;
    int cliente = 0;
    int plano = 0;
};

/// The sale, return or receipt under way. A default one is the idle till's.
struct EstadoVenda {
    int numero = 0;        ///< Its number in the off-line store; 0 until its first row is written.
    int numeroInterno = 0; ///< The shop's own number for it, when one was typed.
    int proximoItem = 1;
    int coo = 0; ///< Of the fiscal document; the sale number when there is no fiscal printer.
    int ccf = 0;
    QDateTime inicio;

    Currency subtotal;
    Currency subtotalDescontavel; ///< The items that accept the customer's discount.
    Currency descAcres;           ///< Negative for a discount.
    Currency encargos;            ///< Fine and interest of the instalments received, which `descAcres` replaces.
    Currency total;               ///< 0 until it is worked out for payment.
    Currency descontoDav;         ///< What its DAVs take off their items together; negative for a surcharge.
    Currency icms;                ///< Of the coupon's taxed items.
    std::optional<DescAcresDado> descAcresDado;

    tConsumidorFinal cliente;
    int dependente = 0;
    tCreditoCliente credito;
    Currency limiteExibido;                   ///< The customer's limit and credit used, as the till screen shows them.
    std::optional<Currency> creditoUtilizado; ///< Unknown of whoever was chosen off-line.
    int vendedor = 0;
    QString nomeVendedor;
    int representante = 0;
    int itemSe = 0; ///< The vehicle or animal served.

    int supervisor = 0;          ///< Who gave the last release; it goes into the rows' `codsup`.
    int liberacaoSupervisor = 0; ///< Whose release covers the sale's credit, plan limits and discounts.
    int supervisorOperacao = 0;  ///< Who released the drawer operation.

    CondicaoPagto condicao = CondicaoPagto::Indefinida;
    tPlanoveEcf plano;
    TabelaPrecoPDV tabelaPreco;
    int nParcelas = 0;
    int maxParcelas = 0;
    int maxParcelasSupervisor = 0;
    int diasEntreParcelas = 0;
    bool emitirBoleto = false;
    QStringList especiesPermitidas; ///< Species codes; empty allows all.
    PorEspecie<bool> especiesBloqueadas;

    tItemEcf ItemEcf;
    QList<int> davPre;                  ///< The DAVs and pre-sales that it has lines of, in the order of their pick-up.
    QMap<int, TrazidoPeloDav> trazidos; ///< By DAV.
    QString observacao;
    QString rodapeCupom;
    QString motivo; ///< For the movement rows.
    int codop = 0;  ///< The central settlement or return that its movement rows belong to.
    int falhasGravacao = 0;
    Currency recebidoSemSalvar; ///< What a receipt whose saving failed took from the customer, but by approved cards.
    int passosDoCupom = 0;      ///< How many commands of the coupon's closing the printer has taken.

    bool modoDevolucao = false;
    bool modoRecebimento = false;
    bool finalizando = false;
};
