/*
 * Lets the user edit a product's taxes for other states, wholesale orders and invoices, and pick
 * one of several tax classifications. The three editing forms load what is stored while they are
 * constructed and keep it aside as read. On confirmation, ProcessarRelat checks the fields, hands
 * both the values read and the new ones to the saving function and ends with conclui. The
 * wholesale form can also delete its whole record there, and the form for other states deletes a
 * row from the database at once. The selection form only shows cards and leaves the saving to its
 * caller.
 */
#include "products/forms/cadastro/FormsDeTributos.h"

#include "core/Dados.h"
#include "core/FichaDeCadastro.h"
#include "core/Sessao.h"
#include "core/forms/CamposFiscais.h"
#include "platform/Formatos.h"
#include "products/forms/cadastro/FormRegEstoqueCST.h"
#include "stock/Saldos.h"

namespace {

// Makes one card per classification in the same order, so the position of a card is also that of
// its classification.
QList<Cartao> cartoesDe(const QList<tProdutoFiguraFiscal>& figuras)
{
    QList<Cartao> cartoes;
    for (const tProdutoFiguraFiscal& figura : figuras) {
        QString detalhe;
        // A rate of zero and an empty CEST are left out, so a classification with neither has an
        // empty detail. The blank after the rate separates it from the CEST that may follow.
        if (figura.AliquotaIcms() != 0)
            detalhe += "Alíquota: " + CurrToStr2(figura.AliquotaIcms()) + u' ';
        if (!figura.CodCest.isEmpty())
            detalhe += "CEST: " + figura.CodCest;
        cartoes << Cartao{.titulo = figura.NomeSegmento,
                          .detalhe = detalhe,
                          .valor = figura.IcmsSituacao,
                          .dica = figura.DescricaoNcm};
    }
    return cartoes;
}

} // namespace

TFormEstInterEstadualUF::TFormEstInterEstadualUF(int produto)
    : TFormConfRelat2("Grade de impostos fiscais em outros estados",
                      CarregaResumoDoProduto(BancoCentral(), produto).nome)
    , m_produto(produto)
{
    setWindowTitle("Impostos Interestaduais");
    monta({EmLinha({{"UF:", edtUF, 5},
                    {"Aliquota ICMS (%):", edtAliqIcms, 14},
                    {"Aliquota FCP (%):", edtAliqFCP, 14},
                    {"M.V.A. ST (%)", edtMvaSt, 14},
                    criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); })}),
           grid});
    grid->DefineColunas({{"UF", &ImpostoInterUF::uf, 5},
                         {"Aliq. ICMS", &ImpostoInterUF::aliqIcms, 15},
                         {"Aliq. FCP", &ImpostoInterUF::aliqFcp, 15},
                         {"M.V.A. ST", &ImpostoInterUF::mvaSt}});
    // One reading feeds both lists. From here on the grid follows the user, while m_lidos keeps
    // what the database held.
    grid->DefineLinhas(m_lidos = CarregaImpostosInterUF(BancoCentral(), produto));
    DefinePapel(edtUF, "item");
    botao("btnF3", "Excluir", [this] { btnF3Click(); });
    SetTamanho(660, 520);
}

void TFormEstInterEstadualUF::btnIncluirClick()
{
    // Taking the focus ends the typing in the field that had it before the values are read, and
    // leaves the cursor ready for the next state.
    Foca(edtUF);
    // Only the state and the ICMS rate are required; the other two percentages may stay blank.
    VerificaEdits({edtUF, {edtAliqIcms, "Aliq. ICMS"}});
    const ImpostoInterUF novo{edtUF->texto(), edtAliqIcms->Valor(), edtAliqFCP->Valor(), edtMvaSt->Valor()};
    // Only the state is compared. With SP already in the grid, a second SP is refused even with
    // other rates, so changing a rate here means deleting the row and including it again.
    if (grid->Localiza([&](const ImpostoInterUF& imposto) { return imposto.uf == novo.uf; }))
        Alo("Registro já lançado.");
    else
        grid->AdicionaLinha(novo);
    // The fields are cleared after a refusal too.
    LimparCampos();
}

void TFormEstInterEstadualUF::btnF3Click()
{
    if (grid->Vazia())
        return;
    // Copied because the row itself is removed further down, while the name is still needed by the
    // deletion and by the filter on m_lidos.
    const QString uf = grid->atual()->uf;
    if (!PerguntaSimNao("Confirma a exclusão.\nEstado: " + uf))
        return;
    // Takes effect in the database right away, whereas included rows wait for ProcessarRelat.
    // Leaving the form without confirming does not bring the state back.
    ExcluiImpostoInterUF(BancoCentral(), m_produto, uf);
    // Typed again as it was, it must be written again.
    m_lidos.removeIf([&](const ImpostoInterUF& lido) { return lido.uf == uf; });
    grid->ExcluiLinha();
}

void TFormEstInterEstadualUF::ProcessarRelat()
{
    Foca(edtUF);
    GravaImpostosInterUF(BancoCentral(), m_produto, m_lidos, grid->linhas());
    conclui();
}

TFormRegEst_CfopAtacado::TFormRegEst_CfopAtacado(int produto)
    : TFormConfRelat2("CFOP utilizado na emissão de NF-e em Pedido de Atacado",
                      CarregaResumoDoProduto(BancoCentral(), produto).nome)
    , m_produto(produto)
    , m_lido(CarregaCfopDeAtacado(BancoCentral(), produto))
{
    setWindowTitle("Cadastro de CFOP");
    // A product without this configuration opens with blank fields. The values must be in place
    // before monta and the searches below, because ligaBusca looks up at once the code that it
    // finds in its field.
    if (m_lido)
        mostra(*m_lido);
    const auto cfops = [](const QString& titulo, QWidget* tributado, QWidget* substituido) {
        return Quadro(titulo,
                      {EmLinha({{"Tributado Isento:", tributado, 14}, {"Substituição Tributária:", substituido, 16}})});
    };
    monta({EmLinha({cfops("Dentro do Estado:", edtCfopTribE, edtCfopStE),
                    cfops("Fora do Estado:", edtCfopTribI, edtCfopStI)}),
           EmLinha({{"CST:", edtCst}, {"CSOSN:", edtCsosn}, {"CST IPI:", boxCstIPI}}),
           EmLinha({{"CST Pis/Cofins:", edtCstPisCof, 11}, {"", edtPisCofDesc}}),
           Quadro("Regime Normal", {linhaDaAliquota(edtAliqICMS, "")}),
           Quadro("Simples Nacional", {linhaDaAliquota(edtAliqICMSCRT1, "Crt1")}),
           EmLinha({{"M.V.A. ST (%)", edtMvaST, 12}, {"Diferimento (%)", edtDiferimento, 12}})});
    ligaBusca(Dados::tPisCof, {{"codigo", edtCstPisCof}, {"descricao", edtPisCofDesc}});
    botao(
        "btnLegendaCst", "Legenda", [] { TFormRegEstoqueCST().exibe(); }, Qt::Key_F2)
        ->setToolTip("Visualizar legenda de CST/CSOSN.");
}

// Builds the same row for both tax regimes. The suffix keeps the control names apart: an empty one
// gives edtValorAliq and "Crt1" gives edtValorAliqCrt1. The three values beside the code come from
// the rate table and are not saved by this form.
ItemDeTela TFormRegEst_CfopAtacado::linhaDaAliquota(TEditDigitos* edtAliquota, const QString& sufixo)
{
    auto* valor = cria<TVisorAliquota>("edtValorAliq" + sufixo);
    auto* fcp = cria<TVisorNum>("edtAliqFCP" + sufixo);
    auto* reducao = cria<TVisorNum>("edtReducBase" + sufixo);
    ligaBusca(Dados::tAliquota,
              {{"codigo", edtAliquota}, {"valor", valor}, {"aliq_fcp", fcp}, {"reducaobasecalculo", reducao}});
    return EmLinha({{rotuloCodAliquota, edtAliquota, 11},
                    {"Alíq. ICMS:", valor, 11},
                    {"Alíq. FCP(%):", fcp, 12},
                    {"Reduc. Base (%):", reducao, 12}});
}

void TFormRegEst_CfopAtacado::ligaBusca(const TabelaDeDados& tabela, const DestinosDeBusca& destinos)
{
    // The first destination must be the field where the code is typed, as leaving it starts the
    // search. The table is captured by reference and has to outlive the form, while the
    // destinations are copied.
    aoSair(destinos.front().controle, [&tabela, destinos] { SQL_Browser(tabela, destinos); });
    // Fills the descriptions for a code that was loaded and not typed, since nobody has left the
    // field yet.
    PreencheBusca(tabela, destinos);
}

void TFormRegEst_CfopAtacado::mostra(const CfopDeAtacado& cfop)
{
    edtCfopTribE->SetInteiro(cfop.cfopTribE);
    edtCfopStE->SetInteiro(cfop.cfopStE);
    edtCfopTribI->SetInteiro(cfop.cfopTribI);
    edtCfopStI->SetInteiro(cfop.cfopStI);
    edtCst->setText(cfop.cst);
    edtCsosn->setText(cfop.csosn);
    // What is stored is the start of the entry's text, two characters long, as ProcessarRelat cuts
    // it.
    ComboBoxLocate(boxCstIPI, cfop.cstIpi);
    edtCstPisCof->SetInteiro(cfop.cstPisCof);
    edtAliqICMS->SetInteiro(cfop.aliqIcms);
    edtAliqICMSCRT1->SetInteiro(cfop.aliqIcmsCrt1);
    edtMvaST->SetValor(cfop.mvaSt);
    edtDiferimento->SetValor(cfop.percDiferimento);
}

void TFormRegEst_CfopAtacado::ProcessarRelat()
{
    // Four blank CFOPs mean that the product is to have no wholesale configuration, whatever the
    // other fields hold. If only one to three are blank, the form goes on to VerificaEdits, which
    // requires them all.
    if (std::ranges::all_of(QWidgetList{edtCfopTribE, edtCfopStE, edtCfopTribI, edtCfopStI}, ControleVazio)) {
        // Somebody else may have typed them since it opened.
        if (m_lido)
            ExcluiCfopDeAtacado(BancoCentral(), m_produto);
        return conclui();
    }
    // The IPI code, the substitution margin and the deferral are not in this list and may stay
    // blank.
    VerificaEdits({{edtCfopTribE, "CFOP Trib. no Estado"},
                   {edtCfopStE, "CFOP St. no Estado"},
                   {edtCfopTribI, "CFOP Trib. Fora do Estado"},
                   {edtCfopStI, "CFOP St. Fora do Estado"},
                   {edtCst, "CST do produto"},
                   {edtCsosn, "CSOSN do produto"},
                   {edtCstPisCof, "CST PIS/COFINS"},
                   {edtAliqICMS, "Alíquota ICMS"},
                   {edtAliqICMSCRT1, "Alíquota ICMS do Simples"}});
    // Passes m_lido along, empty if there was no record at opening, so the saving function knows
    // what this user started from.
    GravaCfopDeAtacado(BancoCentral(), m_produto, m_lido,
                       {.cfopTribE = edtCfopTribE->inteiro(),
                        .cfopStE = edtCfopStE->inteiro(),
                        .cfopTribI = edtCfopTribI->inteiro(),
                        .cfopStI = edtCfopStI->inteiro(),
                        .cst = edtCst->texto(),
                        .csosn = edtCsosn->texto(),
                        .cstIpi = boxCstIPI->currentText().left(2),
                        .cstPisCof = edtCstPisCof->inteiro(),
                        .aliqIcms = edtAliqICMS->inteiro(),
                        .aliqIcmsCrt1 = edtAliqICMSCRT1->inteiro(),
                        .mvaSt = edtMvaST->Valor(),
                        .percDiferimento = edtDiferimento->Valor()});
    conclui();
}

TFormRegEstoqueConfTributoNF::TFormRegEstoqueConfTributoNF(int produto)
    : TFormConfRelat2("Configuração de Tributação em Nota Fiscal",
                      QString::number(produto) + u'.' + CarregaResumoDoProduto(BancoCentral(), produto).nome)
    , m_produto(produto)
    , m_lido(CarregaTributoNF(BancoCentral(), produto))
{
    auto* lblNfce = new TRotulo("Vale só para NF-e. A NFC-e e o CFOP seguem a página Tributação do cadastro:\n"
                                "\"Subst. Tributária\" é CFOP 5405, com CSOSN 500 ou CST 60.");
    DefinePapel(lblNfce, "dica");
    // The tax regime of the current branch changes only the label. The same field, and the same
    // column on saving, holds a CSOSN or a CST.
    monta({EmLinha({{PegaFilialAtual().isSimplesNacional() ? "CSOSN:" : "CST:", edtCst}}),
           Quadro("CFOP Estadual/Inter-Estadual:",
                  {EmLinha({{"Estadual:", edtCfop_UF, 12}, {"Inter-Estadual:", edtCfop, 12}})}),
           lblNfce});
    edtCst->setText(m_lido.cst);
    edtCfop_UF->setText(m_lido.cfopUf);
    edtCfop->setText(m_lido.cfop);
}

void TFormRegEstoqueConfTributoNF::ProcessarRelat()
{
    VerificaEdits({{edtCst, "CST"}, {edtCfop_UF, "CFOP"}, {edtCfop, "CFOP"}});
    try {
        GravaTributoNF(BancoCentral(), m_produto, m_lido,
                       {.cst = edtCst->texto(), .cfopUf = edtCfop_UF->texto(), .cfop = edtCfop->texto()});
    } catch (const CampoRecusado& erro) {
        // The saving function may refuse a value and name its column. "cfop" points the user to
        // the interstate field, and any other column to the state one.
        recusa(erro.coluna == "cfop" ? edtCfop : edtCfop_UF, erro.mensagem());
    }
    conclui();
}

TFormRegEstoque_TributacaoSelect::TFormRegEstoque_TributacaoSelect(const QList<tProdutoFiguraFiscal>& figuras)
    : TFormEscolheCartao("Segue as Tributações Disponíveis", "Escolha uma tributação e pressione \"Processar\".",
                         cartoesDe(figuras))
{
    setWindowTitle("Escolha a Tributação Desejada");
    // Shows the NCM of the last classification for the whole list, which must therefore not be
    // empty: last() on an empty QList is undefined.
    monta({cria<TRotulo>("lblNCM", "NCM: " + figuras.last().Ncm)});
    SetTamanho(760, 600);
}
