/*
 * Prepares, checks and posts the management side of a settlement. prepara turns the instalments
 * into rows with their default account and cost centre, aloca spreads the discount or surcharge
 * over them, and confere must pass before anything is posted. quitarGerencial then writes one main
 * entry per instalment, plus one for each discount, interest or fine, through a Lancador that
 * numbers them within the day file. descAcres is signed, negative for a discount and positive for
 * a surcharge, while the allocated amounts are positive.
 */
#include "finance/gerencial/BaixaGerencial.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

// What differs between the entries of one instalment. The zeros are kept on purpose for discount,
// interest and fine: the cancellation of a file finds its work by instalment and operation, and
// must not meet the same settlement twice.
struct Lancamento {
    ValorEmConta destino;
    QString historico;
    // Turns the entry's direction round; see lanca.
    bool desconto = false;
    int parcela = 0; ///< Only a main entry names its instalment and its operation.
    int operacao = 0;
    int principal = 0; ///< The main entry that this one goes with.
};

/// Numbers entries into a day file.
class Lancador {
public:
    Lancador(Banco& banco, const MovimentoGerencial& movimento, TipoFinanc tipo)
        : m_banco(banco)
        , m_movimento(movimento)
        , m_recebe(tipo == TipoFinanc::Receber)
        , m_seq(banco.escalar("SELECT max(seq) FROM gr_arqi WHERE codigo = $1", {movimento.codigo}).inteiro())
    {
    }

    // Returns the entry's number, which later entries of the same instalment use to point to it.
    int lanca(const ContasDaParcela& parcela, const Lancamento& lancamento)
    {
        const QDateTime agora = Agora();
        // A receipt is a credit and a payment a debit, and a discount is the opposite of its
        // settlement: on a receivable it is a debit, on a payable a credit.
        const bool credito = m_recebe != lancamento.desconto;
        m_banco.enfileira(
            SqlInsere("gr_arqi",
                      {{"codigo", m_movimento.codigo},
                       {"seq", ++m_seq},
                       {"docto", parcela.docto},
                       {"cntcusto", parcela.centroDeCusto},
                       {"conta1", m_movimento.contaInicial.codigo},
                       {"conta2", lancamento.destino.conta.codigo},
                       {"movto", credito ? MovtoGerencial::credito : MovtoGerencial::debito},
                       {"historico", lancamento.historico},
                       {"valor", lancamento.destino.valor},
                       {"codfinanc", lancamento.parcela},
                       {"coduser", CodUsuarioLogado()},
                       {"posicao", "F"},
                       {"dtstatus", QDateTime(agora.date(), {agora.time().hour(), agora.time().minute()})},
                       {"codquitacao", lancamento.operacao},
                       {"id_vinc", lancamento.principal},
                       {"flagdesc", lancamento.desconto}}));
        return m_seq;
    }

private:
    Banco& m_banco;
    // Held by reference, so the movement has to outlive this object.
    const MovimentoGerencial& m_movimento;
    const bool m_recebe;
    int m_seq;
};

} // namespace

// Empty for a zero value, so that the grid's cell stays blank until something is allocated.
QString ValorEmConta::texto() const
{
    return valor == 0 ? QString() : conta.conta + " - R$ " + CurrToStr2(valor);
}

// Proposes the account and the cost centre that each instalment already names. A centre that no
// longer exists becomes 0, and an account that is not in the plan becomes a default one, so that
// the user has to choose.
BaixaGerencial BaixaGerencial::prepara(Banco& banco, const MovimentoGerencial& movimento,
                                       const QList<tFinanc>& parcelas, Currency descAcres)
{
    const QHash<int, ContaGerencial> plano = CarregaPlanoDeContas(banco);
    QHash<int, QString> centros;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo, nome FROM gr_cntcusto"))
        centros.insert(linha["codigo"].inteiro(), linha["nome"].texto());

    BaixaGerencial baixa{.movimento = movimento, .descAcres = descAcres};
    for (const tFinanc& parcela : parcelas) {
        baixa.parcelas << ContasDaParcela{
            .codigo = parcela.codigo,
            .docto = parcela.docto,
            .aberto = parcela.valorAb,
            .conta = plano.value(parcela.grConta),
            .centroDeCusto = centros.contains(parcela.grCentroCusto) ? parcela.grCentroCusto : 0,
            .nomeDoCentro = centros.value(parcela.grCentroCusto),
        };
    }
    return baixa;
}

// Works on the absolute amount, so a discount and a surcharge count down alike: of -10, with 4 and
// 3 allocated, 3 remain.
Currency BaixaGerencial::aAlocar() const
{
    Currency resto = descAcres.abs();
    for (const ContasDaParcela& parcela : parcelas)
        resto -= parcela.alocado();
    return resto;
}

// Overwrites the earlier allocation. Only the discount or only the interest and fine are ever
// filled, which lets quitarGerencial go through all three.
void BaixaGerencial::aloca(int indice, const ValorEmConta& jurosOuDesconto, const ValorEmConta& multa)
{
    ContasDaParcela& parcela = parcelas[indice];
    if (comDesconto()) {
        parcela.desconto = jurosOuDesconto;
    } else {
        parcela.juros = jurosOuDesconto;
        parcela.multa = multa;
    }
}

void BaixaGerencial::confere() const
{
    for (const ContasDaParcela& parcela : parcelas) {
        if (parcela.conta.codigo == 0)
            AbortaComMsg("Insira a conta para todos os registros!\nFalta em " + parcela.docto + '.');
        if (parcela.centroDeCusto == 0)
            AbortaComMsg("Insira centro de custo para todos os registros!\nFalta em " + parcela.docto + '.');
    }
    // With no discount or surcharge the remainder is 0 from the start, and nothing has to be
    // allocated.
    if (aAlocar() > 0)
        AbortaComMsg("Faça lançamento de todo o valor de Desconto/Acréscimo!");
}

// Interest or discount is compulsory, with a value above zero, so a fine cannot stand alone. The
// fine's account and value must both be there or both be missing.
void ConfereAlocacao(Banco& banco, const ValorEmConta& jurosOuDesconto, const ValorEmConta& multa, Currency disponivel)
{
    const bool temContaDeMulta = !multa.conta.conta.isEmpty();
    ExigeContaAnalitica(banco, jurosOuDesconto.conta.conta);
    if (jurosOuDesconto.valor <= 0)
        AbortaComMsg("O valor não pode ser zero!");
    if (multa.valor > 0 && temContaDeMulta)
        ExigeContaAnalitica(banco, multa.conta.conta);
    if (multa.valor <= 0 && temContaDeMulta)
        AbortaComMsg("Preencha o valor de multa!");
    if (multa.valor > 0 && !temContaDeMulta)
        AbortaComMsg("Preencha uma conta de multa!");
    // A smaller sum passes, as the rest can go to other instalments. Of 10 available, 7 and 3 fit,
    // while 7 and 4 are refused.
    if (jurosOuDesconto.valor + multa.valor > disponivel)
        AbortaComMsg("valores são maiores que o total a ser lançado!");
}

void quitarGerencial(Banco& banco, const BaixaGerencial& baixa, TipoFinanc tipo, int operacao, Currency pago)
{
    Lancador lancador(banco, baixa.movimento, tipo);
    // The main entries are the debt that was paid off; a discount, interest and a fine have entries of their own.
    Currency resto = pago - baixa.descAcres;
    for (const ContasDaParcela& parcela : baixa.parcelas) {
        // The debt is used up in the order of the instalments, so a partial payment falls short on
        // the last ones: 100 over instalments of 60 and 50 gives 60 and 40.
        const Currency valor = std::min(resto, parcela.aberto);
        resto -= valor;
        const int principal = lancador.lanca(parcela,
                                             {.destino = {parcela.conta, valor},
                                              .historico = parcela.conta.nome,
                                              .parcela = parcela.codigo,
                                              .operacao = operacao});
        // Posts nothing for a part without a value. The label counts towards the 40 characters of
        // the text, so after "DESCONTO " 31 are left for the account's name.
        const auto lancaParte = [&](const QString& rotulo, const ValorEmConta& parte, bool desconto) {
            if (parte.valor > 0)
                lancador.lanca(parcela,
                               {.destino = parte,
                                .historico = QString(rotulo + parte.conta.nome).left(40),
                                .desconto = desconto,
                                .principal = principal});
        };
        lancaParte("DESCONTO ", parcela.desconto, true);
        lancaParte("JUROS ", parcela.juros, false);
        lancaParte("MULTA ", parcela.multa, false);
    }
}
