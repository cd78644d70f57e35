/*
 * Builds the row of import buttons and runs what they start: the user picks a source, stock points
 * are settled, and lines are loaded into m_mov, from which the form is redrawn. The handlers wrap
 * their loading step in a closure and pass it to importa, directly or through importaNosPontos,
 * which also puts the chosen points on the lines. The header's fields go into m_mov before the
 * closure runs and are shown again from it afterwards. A failed import ends in Abortado, so what
 * follows the call runs only after success.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormPedeTexto.h"
#include "movements/forms/interna/DialogosMovInterna.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/interna/IntercambioMovInterna.h"
#include "movements/interna/PedidoMovInterna.h"

namespace {

/// Where "Importação de Movimentação Interna" takes the lines from, in the order offered.
enum Origem { Pacote, EmTransito, OutraMovimentacao };

} // namespace

QWidget* TFormEstMovInterna::montaImportacoes()
{
    const auto importacao = [this](const char* nome, const QString& rotulo, QKeyCombination tecla,
                                   void (TFormEstMovInterna::*acao)(), const QString& dica) {
        TBotao* novo = criaBotao(
            nome, rotulo,
            [this, acao] {
                // These buttons take no focus, so clicking one does not leave the field being
                // edited. Its check has to be run here, before the import reads the form.
                validaCampoEmEdicao();
                (this->*acao)();
            },
            tecla);
        novo->setToolTip(dica);
        novo->setFocusPolicy(Qt::NoFocus);
        return novo;
    };
    using Form = TFormEstMovInterna;
    TBotao* movimento = importacao("btnImportaMov", "Movimento", Qt::Key_F4, &Form::btnImportaMovClick,
                                   "Importação de Movimentação Interna");
    TBotao* coletor =
        importacao("ToolButton4", "Coletor", Qt::Key_F5, &Form::importaDoColetor, "Importar de Coletor de Dados.");
    TBotao* csv = importacao("btnImportaCSV", "CSV", Qt::Key_F6, &Form::btnImportaCSVClick,
                             "Importa produtos, quantidades e valores de um arquivo CSV.");
    TBotao* compra = importacao("btnImportItensCompra", "Compra", Qt::Key_F8, &Form::btnImportItensCompraClick,
                                "Importar itens da Compra");
    TBotao* pedido = importacao("btnImportaPedido", "Pedido", Qt::Key_F9, &Form::btnImportaPedidoClick,
                                "Importar Itens do Pedido de Compra");
    TBotao* fornecedor = importacao("ToolButton1", "Fornecedor", Qt::Key_F10, &Form::importaDoFornecedor,
                                    "Importa itens de Pedido do Fornecedor");
    TBotao* vendidos = importacao("btnTransItensVendidos", "Vendidos", Qt::Key_F11, &Form::btnTransItensVendidosClick,
                                  "Utilizar itens vendidos em outra filial.");
    TBotao* arquivo = importacao("btnLerArquivo", "Arquivo", Qt::CTRL | Qt::Key_L, &Form::leArquivo,
                                 "Ler o arquivo enviado por outra filial.");
    // Movimento and Arquivo are left out on purpose: they remain available when the type is bound
    // to another store's exit.
    m_importacoesLivres = {coletor, csv, compra, pedido, fornecedor, vendidos};

    QBoxLayout* fila =
        EmLinha({new TRotulo("Importar:"), movimento, coletor, csv, compra, pedido, fornecedor, vendidos, arquivo});
    fila->setSpacing(6);
    QWidget* painel = Bloco({fila});
    DefinePapel(painel, "atalhos");
    // Only a new entry can be filled from another movement; only a saved one has the number that
    // sending a file needs.
    movimento->setVisible(m_salvo == 0);
    csv->setVisible(CodUsuarioLogado() == 1 || ConfigLigada("ControleDepFechado"));
    vendidos->setVisible(MultiLojas() && ConfigLigada("EstItensVendidosEmMovInterna"));
    if (m_salvo != 0) {
        botao(
            "btnEnviarArquivo", "Enviar arquivo",
            [this] {
                if (EnviaArquivoMovInterna(BancoCentral(), m_salvo))
                    Alo("Arquivo enviado.");
            },
            Qt::CTRL | Qt::Key_E);
    }
    return painel;
}

void TFormEstMovInterna::importa(const std::function<void()>& importacao, qsizetype mantidas)
{
    // Typed lines are at risk only when the import keeps fewer lines than there are. With 3 lines
    // and mantidas 3 nothing is asked; with mantidas 0 and 2 of them typed, the question names 2
    // items. Refusing leaves before anything has changed.
    const int digitados = mantidas == m_mov.itens.size() ? 0 : m_mov.digitados();
    if (digitados > 0
        && !PerguntaDefNao((digitados == 1 ? QString("A importação apaga 1 item que foi digitado.")
                                           : QString("A importação apaga %1 itens que foram digitados.").arg(digitados))
                           + "\nDeseja continuar?"))
        throw Abortado();
    leCabecalho();
    // The failure is held back as false so that the screen can be redrawn from whatever m_mov now
    // holds. Abortado is thrown only after that, to stop the caller.
    const bool concluiu = Protege(importacao);
    mostraCabecalho();
    mostraProduto({});
    mostraItens();
    Foca(edtCodigo->isEnabled() ? static_cast<QWidget*>(edtCodigo) : grid);
    if (!concluiu)
        throw Abortado();
    // Lines that came from a shipment (origem other than 0) are locked in a new entry; in a saved
    // movement they stay editable.
    AtivarEdicaoDeItens(m_mov.origem == 0 || m_salvo != 0);
}

void TFormEstMovInterna::importaNosPontos(const std::function<void()>& importacao, qsizetype mantidas)
{
    importa(
        [&] {
            // Asked inside the closure, so that it comes after the question about typed lines and
            // before m_mov is touched. Giving up here is handled like any failed import.
            const PontosEscolhidos pontos = exigePontos({boxEstLocal, boxEstLocalDest});
            importacao();
            PoeNosPontos(m_mov, pontos, mantidas);
        },
        mantidas);
}

void TFormEstMovInterna::btnImportaMovClick()
{
    VerificaEdits({{edtMovto, "Movimento"}});
    QStringList opcoes{"&1. Via arquivo magnético.", "&2. Via Web. (remessa de outra loja)"};
    // The position chosen is compared with Origem, so the optional choice must stay last: leaving
    // it out does not shift the other two.
    if (!m_mov.tipo.vinculoSaida)
        opcoes << "&3. Outra Movimentação Interna.";
    if (const auto escolhida = EscolheOpcao({.titulo = "Informe o modelo utilizado na exportação", .opcoes = opcoes}))
        importaDaOrigem(escolhida->indice);
    else
        desisteDaOrigem();
}

void TFormEstMovInterna::importaDaOrigem(int opcao)
{
    if (opcao == OutraMovimentacao) {
        const int outro = TFormPesquisaMovInterna().escolhe();
        if (outro == 0)
            return;
        // A movement of this same branch needs only the destination asked for; one from another
        // branch needs both points. Hidden boxes are not asked for in either case.
        const bool daqui = CarregaRemessa(BancoCentral(), outro).filial == m_mov.filial;
        const PontosEscolhidos pontos =
            exigePontos(daqui ? QList{boxEstLocalDest} : QList{boxEstLocal, boxEstLocalDest});
        return importa([&] { ImportarMov(BancoCentral(), m_mov, outro, pontos); });
    }
    // What another store sent is received as it came.
    const auto recebe = [this](const std::function<void()>& importacao, qsizetype mantidas = 0) {
        // A failed reception ends here, leaving m_exigeOrigem as it was, so the origin is still
        // demanded. The lock below comes after importa has set its own editing state and overrides
        // it.
        if (!Protege([&] { importaNosPontos(importacao, mantidas); }))
            return;
        m_exigeOrigem = false;
        AtivarEdicaoDeItens(false);
    };
    if (opcao == Pacote) {
        const QString arquivo = SelectArq("Arquivo de exportação da Movimentação Interna", {"EXP"});
        if (!arquivo.isEmpty())
            recebe([&] { ImportarArq(BancoCentral(), m_mov, arquivo); }, m_mov.itens.size());
    } else if (TFormEstMovInterna_Import dialogo; dialogo.exibe()) {
        recebe([&] { ImportarWeb(BancoCentral(), m_mov, dialogo.numero()); });
    }
}

void TFormEstMovInterna::desisteDaOrigem()
{
    AtivarEdicaoDeItens(true);
    // Giving up is only an invalid choice unless the type demanded an origin. In that case the
    // type itself is withdrawn, since it cannot stand without one.
    if (!std::exchange(m_exigeOrigem, false))
        AbortaComMsg("Opção não informada ou inválida.");
    m_mov.tipo = {};
    aplicaTipo();
    // Has to follow the clearing of the type: mostraItens reads the type's code to decide whether
    // edtMovto can be edited again.
    mostraItens();
    recusa(edtMovto, "Por favor, informe o documento de Origem!");
}

void TFormEstMovInterna::btnImportaCSVClick()
{
    if (TFormEstMovInterna_ImportCSV dialogo; dialogo.exibe())
        importaNosPontos([&] { ImportaCsv(BancoCentral(), m_mov, dialogo.arquivo()); });
}

void TFormEstMovInterna::importaDoColetor()
{
    // The collector import receives the points itself instead of having them put on the lines
    // afterwards, so they must be chosen before the file is.
    VerificaEdits({{edtMovto, "Movimento"}, boxEstLocal, {boxEstLocalDest, "Transf.Recursivo"}});
    confereReferencias();
    if (const QString arquivo = SelectArq("Arquivo do Coletor de Dados", {"txt"}); !arquivo.isEmpty())
        importa([&] { ImportaColetor(BancoCentral(), m_mov, arquivo, pontosEscolhidos()); });
}

void TFormEstMovInterna::btnImportItensCompraClick()
{
    if (const int compra = TFormPesquisaCompra().escolhe())
        importaNosPontos([&] { ImportaItensDaCompra(BancoCentral(), m_mov, compra); });
}

void TFormEstMovInterna::btnImportaPedidoClick()
{
    if (const int pedido = TFormPesquisaPedidoCompra().escolhe())
        importaNosPontos([&] { ImportaPedidoDeCompra(BancoCentral(), m_mov, pedido); });
}

void TFormEstMovInterna::importaDoFornecedor()
{
    // The order check below reads m_mov, not the fields, and runs before the user is asked for a
    // number.
    leCabecalho();
    ConferePedidoDoParceiro(m_mov);
    TFormPedeTexto pergunta("Informe o número do pedido.");
    pergunta.setWindowTitle("Busca de Pedido.");
    if (pergunta.exibe())
        importaNosPontos([&] { ImportaPedidoDoParceiro(BancoCentral(), m_mov, pergunta.texto().trimmed()); });
}

void TFormEstMovInterna::btnTransItensVendidosClick()
{
    if (TFormEstMovInterna_ItensVendidosPorFilial dialogo; dialogo.exibe())
        importaNosPontos([&] { ImportaItensVendidos(BancoCentral(), m_mov, dialogo.vendas()); });
}

void TFormEstMovInterna::leArquivo()
{
    if (const QString arquivo = SelectArq("Arquivo da Movimentação Interna", {"txt"}); !arquivo.isEmpty())
        importaNosPontos([&] { CarregaArquivoMovInterna(BancoCentral(), m_mov, arquivo); });
}
