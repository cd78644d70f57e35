#include "nfe/forms/FormFisco_NfReg.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/Tabelas.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "nfe/envio/Envio.h"
#include "nfe/forms/DialogosDaNota.h"
#include "nfe/forms/FormFisco_NfRegItem.h"
#include "nfe/nota/PrecosLiberados.h"
#include "nfe/nota/RateioDaNota.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Relogio.h"

int TFormFisco_NfReg::executa()
{
    if (m_pedido.exibir) {
        exibe();
    } else {
        SetFecharAoFinalizar();
        Protege([this] {
            FormShow();
            btnF7Click();
        });
    }
    return m_resposta;
}

void TFormFisco_NfReg::FormShow()
{
    Banco& banco = BancoCentral();
    if (m_pedido.codigo != 0) {
        m_versao = VersaoDeDocumento(banco, TipoDeDocumento::NotaFiscal, m_pedido.codigo);
        abre(CarregaNota(banco, m_pedido.codigo), CarregaItensDaNota(banco, m_pedido.codigo), false);
        if (editavel())
            guardaRetrato();
    } else if (!m_pedido.geracao.itens.isEmpty()) {
        const StatusEmCurso status("Aguarde, incorporando os itens...");
        const NotaFiscal nota = NotaDaGeracao(banco, m_pedido.geracao);
        abre(nota, IncorporaItens(banco, m_pedido.geracao.itens, nota.partes), false);
        m_gerada = true;
    } else {
        novo();
    }
}

void TFormFisco_NfReg::ProcAfterNovo()
{
    // Whoever was only to make the invoice that was handed over is done.
    if (!UsuarioTemAcesso("nFiscoIncluirNF"))
        throw Abortado();
    abre(NovaNota(BancoCentral()), {}, true);
}

void TFormFisco_NfReg::abre(const NotaFiscal& nota, const ItensDaNota& itens, bool digitada)
{
    m_nota = nota;
    if (nota.codigo == 0)
        m_nota.codEcf = m_pedido.codEcf;
    m_gerada = m_rateioAplicado = false;
    m_percVariacao = 0;
    m_liberados = itens;
    m_comOperacoes = digitada && ConfigLigada("NfeCadOp");
    mostraNota();
    edtOpClick();
    defineItens(itens, 0);
    FocusPrin();
}

void TFormFisco_NfReg::defineItens(const ItensDaNota& itens, int atual)
{
    grid->DefineLinhas(itens);
    grid->vaiPara(atual);
    atuTotal();
}

std::optional<tNfe_Operacoes> TFormFisco_NfReg::operacao()
{
    if (!m_comOperacoes)
        return std::nullopt;
    if (edtOp->currentIndex() < 0)
        AbortaComMsg("Operação em Nota Fiscal não selecionada.");
    return m_operacoes[edtOp->currentIndex()];
}

void TFormFisco_NfReg::edtOpClick()
{
    if (m_comOperacoes && edtOp->currentIndex() >= 0)
        edtOperacao->setCurrentIndex(OperacaoDeEntrada(*operacao()) ? 0 : 1);
}

void TFormFisco_NfReg::edtModeloClick()
{
    edtNumero->setEnabled(modelo() != modeloNFe);
    edtNumero->setText(edtNumero->isEnabled() ? "" : "INCLUSÃO");
}

void TFormFisco_NfReg::edtModeloExit()
{
    if (m_pedido.somenteNFe && m_nota.codigo == 0 && modelo() != modeloNFe)
        recusa(edtModelo, R"(Lançamento disponível somente em NF-e (Modelo "55").)");
}

void TFormFisco_NfReg::edtRespExit()
{
    Banco& banco = BancoCentral();
    PartesDaNota& partes = m_nota.partes;
    SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNome}, {"estado", edtUfCli}},
                {.cadastro = TFormRegCliente::CheckForm()});
    const int anterior = partes.pessoa.codigo;
    partes.pessoa = CarregaPessoaDaNota(banco, edtResp->inteiro());
    if (partes.pessoa.codigo == anterior)
        return;
    SetarEnderecoEntrega(0);
    // A stored invoice has a number of its branch's.
    if (m_nota.codigo != 0)
        return;
    const tMdlFilial filial = fisco_FilialDaNota(banco, partes.pessoa.codigo, m_gerada ? m_pedido.geracao.filial : 0);
    if (std::exchange(partes.filial, filial).codigo != filial.codigo) {
        edtObsF->setPlainText(ObsFiscoPadrao(filial));
        defineColunas();
    }
}

void TFormFisco_NfReg::acertaHoraDaSaida()
{
    if (!edtDtSaida->Data().isValid())
        edtHoraSai->SetHora({});
    else if (!edtHoraSai->Hora().isValid())
        edtHoraSai->SetHora(Agora().time());
}

void TFormFisco_NfReg::btnEnderecoEntregaClick()
{
    VerificaEdits({edtResp});
    const auto endereco = MostraConsulta(EnderecosDeEntrega(BancoCentral(), edtResp->inteiro(), m_nota.codEndereco),
                                         Dados::tCliEnd.titulo, Dados::tCliEnd.nome);
    SetarEnderecoEntrega(endereco ? (*endereco)["codigo"].inteiro() : 0);
}

void TFormFisco_NfReg::conferePessoa()
{
    // His record may have been completed since he was chosen.
    edtRespExit();
    VerificaPessoaDaNota(m_nota.partes.pessoa, modelo() == modeloNFe);
}

bool TFormFisco_NfReg::cadItem(bool editar)
{
    VerificaEdits({edtResp});
    if (editar)
        VerificaPessoaDaNota(m_nota.partes.pessoa, false);
    else
        conferePessoa();
    leNota();

    int linha = grid->indiceAtual();
    TFormFisco_NfRegItem dialogo(
        {.partes = m_nota.partes,
         .item = editar ? std::optional(*grid->atual()) : std::nullopt,
         .operacao = operacao(),
         .percVariacao = m_percVariacao,
         .cfopReferenciado = m_nota.anexos.isEmpty() || grid->Vazia() ? 0 : grid->atual()->cfop,
         .somenteLeitura = !editavel()});
    if (!dialogo.exibe())
        return false;
    ItensDaNota itens = grid->linhas();
    if (editar)
        itens[linha] = CompletaItem(dialogo.item(), m_nota.partes);
    else
        linha = cadGrade(itens, dialogo.item(), m_nota.partes);
    defineItens(itens, linha);
    Foca(grid);
    return true;
}

void TFormFisco_NfReg::btnF4Click()
{
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    cadItem(true);
}

void TFormFisco_NfReg::btnF6Click()
{
    if (!grid->Vazia())
        AbortaComMsg("Não é possível referenciar Cupons Fiscais com item já lançado.");
    VerificaEdits({{edtResp, "Cliente"}});
    if (modelo() == modeloNFe)
        conferePessoa();
    TFormFisco_nfRegReferenciada dialogo(edtResp->inteiro());
    if (!dialogo.exibe())
        return;
    leNota();
    m_nota.versoes = VersaoDeDocumento::leVarias(BancoCentral(), TipoDeDocumento::Pedido, dialogo.vendas()).values();
    defineItens(ItensDosCupons(BancoCentral(), dialogo.vendas(), m_nota.partes), 0);
    m_nota.anexos.clear();
    for (const int venda : dialogo.vendas())
        m_nota.anexos << tCodAnexo{venda};
}

void TFormFisco_NfReg::procAposExcluir()
{
    // With none of their items left, the coupons are not in this invoice.
    if (grid->Vazia() && !m_gerada) {
        m_nota.anexos.clear();
        m_nota.versoes.clear();
    }
    atuTotal();
}

void TFormFisco_NfReg::lblClickVariacaoItemClick()
{
    const QString resposta =
        PedeTexto("Informe o percentual de variação abaixo:\nEle reduz o preço dos próximos itens.")
            .value_or(QString())
            .trimmed();
    const std::optional<Currency> percentual =
        resposta.isEmpty() ? std::nullopt : TentaStrToCurr(ComVirgula(resposta, 4));
    const bool valido = percentual && percentual->abs() < 100;
    m_percVariacao = valido ? -percentual->abs() : 0;
    if (!valido)
        Alo(resposta.isEmpty() ? "Não informado." : "Dados informado é inválido.");
}

void TFormFisco_NfReg::ToolButton4Click()
{
    if (grid->Vazia())
        AbortaComMsg("Não existe itens na nota para ratear o valor.");
    if (m_rateioAplicado
        && !PerguntaSimNao("Rateio já foi utilizado.Deseja limpar e aplicar um novo valor?\n"
                           "Todos os descontos e outros valores dos itens serão zerados."))
        return;
    TFormFiscoNFRateioDescAcres dialogo;
    if (!dialogo.exibe())
        return;
    ItensDaNota itens = grid->linhas();
    if (m_rateioAplicado)
        RateioDesconto(BancoCentral(), itens, m_nota.partes, 0);
    RateioDesconto(BancoCentral(), itens, m_nota.partes, dialogo.valor());
    defineItens(itens, grid->indiceAtual());
    m_rateioAplicado = true;
}

void TFormFisco_NfReg::procSubProcesso()
{
    Banco& banco = BancoCentral();
    atuTotal();
    leNota();
    edtModeloExit();
    VerificaEdits({edtSerie, edtEmissao, {edtResp, "Cliente"}, {edtUfCli, "Estado"}});
    fisco_ChecaNfVinculada(banco, m_nota.anexos);
    if (m_nota.transporte.comFrete() && m_nota.transporte.transportador == 0 && !m_nota.transporte.uf.isEmpty())
        recusa(pnlTransporte->edtTransport, "Favor informar os dados da Transportadora.");
    VerificaDatasDaNota(m_nota);
    if (m_nota.modelo != modeloNFe) {
        VerificaEdits({edtNumero});
        if (m_nota.numero == 0)
            recusa(edtNumero, "Favor informar o número da nota.");
        VerificaNumeroDaNota(banco, m_nota);
    }
    if (const auto recusado = verificaInfoGrid(grid->linhas(), m_nota.partes, m_nota.transporte.comFrete())) {
        Foca(grid);
        grid->vaiPara(recusado->indice);
        AbortaComMsg(recusado->motivo);
    }
    if (const auto escolhida = operacao())
        m_nota.natureza = escolhida->descricao;
    LiberaPrecosDaNota(banco, m_nota, m_liberados, grid->linhas());
}

void TFormFisco_NfReg::processaF7()
{
    m_gravada = GravaNota(BancoCentral(), m_nota, grid->linhas(), m_versao);
}

bool TFormFisco_NfReg::ofereceEnvio() const
{
    const bool deOutroModulo = m_nota.codigo == 0 && !m_nota.anexos.isEmpty();
    return deOutroModulo && m_nota.modelo == modeloNFe && isVisible();
}

QString TFormFisco_NfReg::avisoDeFinalizado() const
{
    const bool ficaPorEnviar = m_nota.modelo == modeloNFe && !ofereceEnvio();
    return TFormRegLancto::avisoDeFinalizado()
        + (ficaPorEnviar ? "\nA NF-e ainda não foi enviada à SEFAZ: na lista de notas, Ctrl+F a mostra, e F7, "
                           "Processar NF-e, a envia."
                         : "");
}

void TFormFisco_NfReg::procPosFinalizacao()
{
    if (m_gerada || m_pedido.geracao.itens.isEmpty())
        m_resposta = m_gravada;
    if (ofereceEnvio() && PerguntaSimNao("Deseja processar a NF-e junto ao Sefaz neste momento?"))
        ProcessaNFe(BancoCentral(), m_gravada, {.imprimeDanfe = true, .visualizaBoletos = true});
}
