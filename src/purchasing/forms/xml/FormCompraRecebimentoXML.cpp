#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Telas.h"
#include "core/forms/Dialogos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "purchasing/forms/xml/FormFisco_nfeSiteSefaz.h"
#include "purchasing/recebimento/Item.h"
#include "purchasing/xml/Fornecedor.h"
#include "purchasing/xml/Importacao.h"
#include "stock/Estoque.h"
#include "stock/Locais.h"
#include "stock/PontoDeEstoque.h"
#include "stock/ProdutoAtual.h"

#include <QFileInfo>

namespace {

const QString flagVinculaCodbar = "VinculaCodbarCompra";

bool semProduto(const ItemAssociado& item)
{
    return item.produto == 0;
}

void pinta(QWidget* rotulo, const QColor& cor)
{
    rotulo->setStyleSheet(cor.isValid() ? "color: " + cor.name() : QString());
}

bool vinculaPeloCodBarras(const ItemAssociado& item, const tEstoque& produto)
{
    const QString pergunta = "Deseja efetuar o vínculo utilizando o Código de Barras?\nObs.: ";
    const bool deCaixa = item.temCodBarrasDeCaixa();
    const QStringList metros{"M", "M2"};
    if (!deCaixa && (metros.contains(MedidaDaUnidade(produto.un)) || metros.contains(MedidaDaUnidade(item.uCom)))) {
        return PerguntaDefNao(pergunta
                              + "Este código pode ser o de um rolo ou de uma caixa, e cada leitura dele vende 1 "
                              + produto.un.trimmed() + '.');
    }
    // What comes by the box may be one piece, such as a medicine. Only its cost tells.
    if (!deCaixa && !(item.vemEmCaixas() && produto.venda > 0 && CustoDaEmbalagem(item) > produto.venda))
        return PerguntaSimNao(pergunta + "O Cód. Barras irá compor o cadastro do item.");
    return PerguntaDefNao(pergunta + "Este código " + (deCaixa ? "é" : "pode ser")
                          + " o de uma caixa com várias unidades. No cadastro de um item "
                            "vendido por unidade, ele faz a caixa inteira sair pelo preço de uma.");
}

} // namespace

TFormCompraRecebimentoXML::TFormCompraRecebimentoXML()
    : TFormPadrao("Recebimento de Compras :: NF-e")
{
    using Item = ItemAssociado;
    grid->DefineColunas({
        {"Seq.", [](const Item& item) { return ComZeros(3, item.nItem); }, 4},
        {"Cód.For.", &Item::cProd, 13},
        {"Cód. Barras", &Item::codBarras, 14},
        {"Descrição", &Item::xProd},
        {"Associado em", &Item::associadoEm},
        {"Vínculo", &Item::vinculo, 7},
        {"Un.", &Item::uCom, 5},
    });
    grid->SetColunasVisiveis({0, 1, 2, 3, 6, 4, 5});
    grid->corDaLinha = [](const Item& item) { return semProduto(item) ? Cores::vermelho : QColor(); };
    pnlNota = Bloco({
        EmLinha({{"Número:", edtNumero, 10},
                 {"Emissão:", edtEmissao, 10},
                 {"Valor:", edtValor, 14},
                 {"Natureza da Operação:", edtNatureza}}),
        EmLinha({{"Emissor:", edtEmissor}, {"CNPJ:", edtCNPJ, 18}, {"IE:", edtIE, 14}}),
        {"Endereço:", edtEndereco},
    });
    const auto navega = [this](const QString& nome, const QString& rotulo, void (GradeBase::*passo)()) {
        TBotao* novo = criaBotao(nome, rotulo, [grade = grid, passo] { (grade->*passo)(); });
        novo->setFocusPolicy(Qt::NoFocus);
        return novo;
    };
    monta({pnlNota, lblStatus, grid,
           EmLinha({boxVinculaCodbar, ItemDeTela::folga(), navega("btnFirst", "Primeiro", &GradeBase::Primeiro),
                    navega("btnPrior", "Anterior", &GradeBase::Anterior),
                    navega("btnNext", "Próximo", &GradeBase::Proximo),
                    navega("btnLast", "Último", &GradeBase::Ultimo)})});
    botao("btnF6", "Anexar ao Cadastro", [this] { btnF6Click(); });
    botaoPrincipal("btnF7", "Importar", [this] { btnF7Click(); });
    botaoFechar("btnEsc");
    aoSinal(boxVinculaCodbar, &QCheckBox::clicked, [this] { boxVinculaCodbarClick(); });
    SetTamanho(1180, 700);
}

Recebimento TFormCompraRecebimentoXML::recebimento() const
{
    return RecebimentoDaNota(BancoCentral(), m_nota, grid->linhas(), m_local);
}

void TFormCompraRecebimentoXML::FormShow()
{
    boxVinculaCodbar->setChecked(AcessaFlagDB(BancoCentral(), flagVinculaCodbar).trimmed() != "0");
    Foca(grid);
}

void TFormCompraRecebimentoXML::status(const QString& texto, const QColor& cor)
{
    lblStatus->setText(texto);
    pinta(lblStatus, cor);
}

void TFormCompraRecebimentoXML::boxVinculaCodbarClick()
{
    const StatusEmCurso salvando("Salvando...");
    AcessaFlagDB(BancoCentral(), flagVinculaCodbar, boxVinculaCodbar->isChecked() ? "1" : "0");
}

void TFormCompraRecebimentoXML::btnF1Click()
{
    ExigePortalConfigurado();
    TFormFisco_nfeSiteSefaz consulta;
    consulta.exibe();
    Importar(consulta.arquivo());
}

void TFormCompraRecebimentoXML::btnF2Click()
{
    static QString ultimaPasta;
    const QString arquivo = SelectArq("Arquivo XML da NF-e", {"xml"}, ultimaPasta);
    if (arquivo.isEmpty())
        AbortaComMsg("Procedimento não confirmado pelo usuário.");
    ultimaPasta = QFileInfo(arquivo).absolutePath();
    Importar(arquivo);
}

void TFormCompraRecebimentoXML::Importar(const QString& arquivo)
{
    NotaDoFornecedor lida = LeNotaDoFornecedor(arquivo);
    grid->Limpa();
    m_nota = std::move(lida);
    m_avisouDaGuia = false;
    mostraCabecalho();
    mostraFornecedor(FornecedorDaNota(BancoCentral(), m_nota.emitente));
    classifica(ItensParaAssociar(m_nota));
    Foca(grid);
    AvisaSeDeOutraEmpresa(m_nota);
}

void TFormCompraRecebimentoXML::mostraCabecalho()
{
    const ParteDaNota& emitente = m_nota.emitente;
    edtNumero->setText(QString::number(m_nota.numero));
    edtEmissao->setText(FormataData(m_nota.emissao));
    edtValor->setText(CurrToStr2(m_nota.totais.total));
    edtNatureza->setText(m_nota.natureza);
    edtEmissor->setText(emitente.nome);
    RotuloDe(edtCNPJ)->setText(RotuloCpfCnpj(emitente.cpfCnpj) + ":");
    edtCNPJ->setText(emitente.cpfCnpj);
    edtIE->setText(emitente.ie);
    edtEndereco->setText(emitente.endereco());
}

void TFormCompraRecebimentoXML::mostraFornecedor(int fornecedor)
{
    m_fornecedor = fornecedor;
    for (TVisor* visor : {edtEmissor, edtCNPJ, edtIE})
        pinta(visor, fornecedor == 0 ? Cores::vermelho : QColor());
    if (fornecedor == 0)
        return status("Fornecedor desconhecido - Não é possível determinar a posição da Nota Fiscal.", Cores::vermelho);
    const QString posicao = PosicaoDaNota(BancoCentral(), m_nota, fornecedor);
    if (posicao.isEmpty())
        return status("Nota Fiscal não cadastrada.", Cores::vermelho);
    status("Nota Fiscal já cadastrada  ::  Posição:  " + TextoDoCodigo("compra", "posicao", posicao) + ".",
           Cores::azul);
}

void TFormCompraRecebimentoXML::classifica(ItensAssociados itens, int atual)
{
    ClassificaItens(BancoCentral(), itens, m_fornecedor);
    grid->DefineLinhas(itens);
    grid->vaiPara(atual);
}

bool TFormCompraRecebimentoXML::confereFornecedor()
{
    if (m_fornecedor == 0
        && PerguntaSimNao("Não é possível efetuar anexo com fornecedor desconhecido.\nConfirma cadastramento?"))
        mostraFornecedor(CadastraFornec(BancoCentral(), m_nota.emitente));
    return m_fornecedor != 0;
}

void TFormCompraRecebimentoXML::btnF6Click()
{
    if (grid->Vazia())
        AbortaComMsg("Registro de Item não encontrado.");
    const bool fornecedorNovo = m_fornecedor == 0;
    if (!confereFornecedor())
        return;
    // This line's product would be there twice: go on with one that lacks it, if there is any.
    if (fornecedorNovo && !semProduto(*grid->atual()) && !grid->Localiza(semProduto))
        return;
    const auto opcao = EscolheOpcao({.titulo = "Opções:",
                                     .opcoes = {"&1. Iniciar novo cadastro com base nos dados do XML.",
                                                "&2. Anexar um item já cadastrado ao registro."}});
    if (!opcao)
        return;
    const bool faltava = semProduto(*grid->atual());
    opcao->indice == 0 ? cadastraProduto() : anexaProduto();
    // F6 again is for the next that lacks its product, not for this one.
    if (faltava && !semProduto(*grid->atual()))
        grid->Localiza(semProduto);
}

void TFormCompraRecebimentoXML::cadastraProduto()
{
    const ItemDoFornecedor item = *grid->atual();
    if (!m_avisouDaGuia && PodeTerStPorGuia(item)) {
        m_avisouDaGuia = true;
        Alo("Este item veio de outro estado sem substituição tributária.\nSe a loja a paga por guia, escolha \"Subst. "
            "Tributária\" na página Tributação.");
    }
    const int novo = AbreTela(TelaCadastroProduto{-1, GravaCadastroInicial(item)});
    grid->SubstituiLinha(grid->indiceAtual(), {item});
    classifica(grid->linhas(), grid->indiceAtual());
    // Its barcode links it, when it was given the invoice's.
    if (novo > 0 && grid->atual()->produto != novo)
        vincula({item, novo, CarregaEstoque(BancoCentral(), novo).nome.trimmed(), TipoDeVinculo::manual},
                ChaveDoVinculo::Fornecedor);
}

void TFormCompraRecebimentoXML::anexaProduto()
{
    const auto produto = est_PesquisaProduto(BancoCentral(), {.condicaoAuxiliar = produtosOferecidos()});
    if (!produto)
        return;
    const ItemAssociado item{ItemDoFornecedor(*grid->atual()), produto->codigo, produto->nome.trimmed(),
                             TipoDeVinculo::manual};
    // F6 has moved on after the last link, and may be meant for putting that one right.
    if (!PerguntaSimNao("Confirma estabelecimento do vínculo?\nObs.: Este vínculo será armazenado para futuras "
                        "consultas.\n"
                        + item.xProd.trimmed() + " entra como " + item.associadoEm() + '.'))
        return;
    const auto podeLevarOCodBarras = [&] {
        const auto dono = OutroDonoDoCodBarras(BancoCentral(), item);
        return !dono
            || PerguntaDefNao(
                QString("O código de barras %1 é do produto %2.%3.\nPassando-o para %4, os caixas deixam de "
                        "vender aquele por ele.\nDeseja passá-lo?")
                    .arg(item.codBarras())
                    .arg(dono->produto)
                    .arg(dono->nome, item.associadoEm()));
    };
    const bool peloCodBarras = item.temCodBarrasDeCadastro() && boxVinculaCodbar->isChecked()
        && vinculaPeloCodBarras(item, CarregaEstoque(BancoCentral(), produto->codigo)) && podeLevarOCodBarras();
    vincula(item, peloCodBarras ? ChaveDoVinculo::CodBarras : ChaveDoVinculo::Fornecedor);
}

void TFormCompraRecebimentoXML::vincula(const ItemAssociado& item, ChaveDoVinculo chave)
{
    grid->SubstituiLinha(grid->indiceAtual(), item);
    GravaVinculo(BancoCentral(), item, m_fornecedor, chave);
    // Other lines may have the same code.
    classifica(grid->linhas(), grid->indiceAtual());
}

void TFormCompraRecebimentoXML::exigeVinculos()
{
    if (grid->Localiza(semProduto))
        AbortaComMsg("Item não cadastrado ou não referenciado.\n" + grid->atual()->xProd
                     + "\nTecle F6 para cadastrá-lo ou anexá-lo a um produto.");
}

void TFormCompraRecebimentoXML::btnF7Click()
{
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    exigeVinculos();
    GravaVinculosDaNota(BancoCentral(), m_nota.chave, grid->linhas());
    mostraFornecedor(FornecedorDaNota(BancoCentral(), m_nota.emitente));
    if (m_fornecedor == 0)
        AbortaComMsg("Não é possível dar continuidade a solicitação.\nFornecedor não cadastrado na base de dados.\n"
                     "Tecle F6 para cadastrá-lo com os dados do XML.");
    CompletaFornecedor(BancoCentral(), m_fornecedor, m_nota.emitente);
    if (tConfig::EstQuantLoc())
        m_local = est_SolicitaPontoDeEstoque(est_CarregaLocaisEstoque(BancoCentral()));
    conclui();
}
