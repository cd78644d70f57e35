/*
 * Edits the record of a customer, supplier or carrier over several pages. The constructor builds
 * the pages and connects the handlers; from then on the base form calls the overridden methods as
 * records are shown, edited, saved or deleted. The ajusta methods derive labels, visibility and
 * enabled state from the edit mode, the CPF/CNPJ and the relationship, so they run again whenever
 * one of these changes. Before a save, duplicates and required fields are checked and derived
 * columns are filled in; a refusal leaves by an exception.
 */
#include "finance/forms/cliente/FormRegCliente.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Internet.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/InscricaoEstadual.h"
#include "finance/Pessoa.h"
#include "finance/cliente/CadastroCliente.h"
#include "finance/cliente/SenhaCliente.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

// The zero-filled number skips the usual validation because confereObrigatorios tells the operator
// to type it when a supplier or carrier gave none.
void TFormRegCliente::TEditDocumento::valida()
{
    if (text() != "000.000.000-00")
        TEditCPFCGC::valida();
}

TFormRegCliente::TFormRegCliente(int codigo, const QString& relacao)
    : TFormReg("Cliente", Dados::tPessoa, codigo)
    , m_relacao(relacao)
{
    // The options must be there before a record is shown, as cliDtSetAfterScroll selects one of
    // them by its text.
    boxTpCad->addItems(Relacionamentos());
    montaPrincipal();
    montaComercial();
    montaOutros();
    monta({abas, lblDatas, montaAcoes()});
    DefinePapel(lblDatas, "dica");
    ligaBuscas();

    aoSair(edtCpfCgc, [this] { ajustaCamposCpfCgc(); });
    aoSair(edtOrdEmbarque, [this] { confereEmbarque(); });
    aoMudar(boxTpCad, [this] { ajustaRelacionamento(); });
    aoMudar(edtSite, [this] { btnSite->setVisible(!edtSite->texto().isEmpty()); });
    aoMudar(edtNaoContribuinte, [this] {
        // Outside editing, a ticked box leaves the text of the displayed record alone.
        if (editando() && edtNaoContribuinte->isChecked())
            edtInscEstRg->clear();
        ajustaCamposCpfCgc();
    });
    // Worked out when the hint is asked for, since the document may have changed from CPF to CNPJ
    // meanwhile.
    dica(edtInscEstRg, [this] {
        return EhCnpj(edtCpfCgc->text())
            ? QString()
            : QString("De produtor rural, informe a inscrição estadual: é ela que vai na NF-e.");
    });
    for (TAlignEdit* edit : {edtEmail, edtSite}) {
        // textEdited is emitted for typing and not for setText, so the handler doesn't trigger
        // itself. setText sends the cursor to the end; without restoring it, a correction in the
        // middle of an address would jump there after each key.
        aoSinal(edit, &QLineEdit::textEdited, [edit] {
            const int cursor = edit->cursorPosition();
            edit->setText(edit->text().toLower());
            edit->setCursorPosition(cursor);
        });
    }
    SetTamanho(1010, 700);
}

// Without permission the result is an empty function, which a caller can test before offering the
// registration. Otherwise it opens the form on code -1 and gives the last key. The relationship is
// captured by value because the function outlives this call.
std::function<int()> TFormRegCliente::CheckForm(const QString& relacao)
{
    if (!PermiteCadastroCliente())
        return {};
    return [relacao] {
        TFormRegCliente form(-1, relacao);
        form.exibe();
        return form.getUltValorChavePri();
    };
}

void TFormRegCliente::montaPrincipal()
{
    btnSite = criaBotao(
        "btnSite", "Abrir", [this] { AcessarSite(edtSite->texto()); }, Qt::CTRL | Qt::Key_W);
    // Keeps the button out of the Tab order, and a click on it doesn't take the focus from the
    // field being edited.
    btnSite->setFocusPolicy(Qt::NoFocus);
    btnSite->hide();
    AdicionaAba(abas, "Principal",
                {
                    EmLinha({{"Código:", edtCodigo}, {"Nome/Razão Social:", edtNome}, {"Fantasia:", edtFantasia, 32}}),
                    EmLinha({{"Relacionamento:", boxTpCad},
                             {"CPF/CNPJ:", edtCpfCgc},
                             {"RG:", edtInscEstRg, 20},
                             edtNaoContribuinte}),
                    EmLinha({{"Endereço:", edtEndereco},
                             {"Número:", edtNumero, 7},
                             {"Complemento:", edtComplem, 16},
                             {"Bairro:", edtBairro, 24}}),
                    EmLinha({{"Município:", edtMunicipio},
                             {"Cidade:", lblCidade},
                             {"UF:", lblUf, 3},
                             {"CEP:", edtCep},
                             {"Referência:", edtRefcia}}),
                    EmLinha({{"Telefone:", edtFone1, 16},
                             {"Telefone2:", edtFone2, 16},
                             {"Fax:", edtFax, 16},
                             {"Contato:", edtContato}}),
                    EmLinha({{"E-mail:", edtEmail}, {"Site:", edtSite}, btnSite}),
                });
}

void TFormRegCliente::montaComercial()
{
    AdicionaAba(abas, "Crédito e Vendas",
                {
                    EmLinha({{"Sexo:", edtSexo},
                             {"Nascimento:", edtNascimento},
                             {"Cônjuge:", edtConjuge},
                             {"Pai:", edtPai},
                             {"Mãe:", edtMae}}),
                    EmLinha({{"Emprego:", edtEmprego}, {"Telefone do Emprego:", edtFonEmp, 18}, {"Renda:", edtRenda}}),
                    EmLinha({{"Crédito p/ Venda:", edtPosicao},
                             {"Limite (0-Sem Limite):", edtLimite},
                             {"Consulta SPC:", edtSPC},
                             {"Dias Prazo (só anotação):", edtDiasVnd, 9},
                             {"Segmento:", edtSegto},
                             {"", lblSegto}}),
                    EmLinha({{"Filial p/ NF (0-Sem Tratamento):", edtCodfilNf, 26},
                             {"", lblFilialNf},
                             {"Vendedor:", edtAt_Funario},
                             {"", lblFunario}}),
                    EmLinha({{"Rota:", edtAt_Rota},
                             {"", lblRota},
                             {"Ord. Embarque:", edtOrdEmbarque, 12},
                             {"Banco:", edtAt_Banco},
                             {"", lblBanco}}),
                    EmLinha({{"Mora Diária:", edtMoraD},
                             {"Senha p/ Cotação:", edtSenhaCot, 16},
                             {"Placa:", edtTrans_Placa, 10},
                             {"UF:", edtTrans_UF, 3},
                             {"RNTC:", edtTrans_RNTC, 18}}),
                });
}

void TFormRegCliente::ligaBuscas()
{
    // Remembers the seller before the field can change, for confereTrocaDeVendedor to compare with
    // on the way out.
    aoEntrar(edtAt_Funario, [this] { m_vendedorAnterior = edtAt_Funario->inteiro(); });
    ligaBusca(Dados::tFunario, {{"codigo", edtAt_Funario}, {"nome", lblFunario}});
    // After the lookup, which may be where the other seller is chosen.
    aoSair(edtAt_Funario, [this] { confereTrocaDeVendedor(); });

    ligaBusca(Dados::tCidades, {{"codigo", edtMunicipio}, {"nome", lblCidade}, {"uf", lblUf}});
    ligaBusca(Dados::tCliSegto, {{"codigo", edtSegto}, {"nome", lblSegto}});
    ligaBusca(Dados::tRota, {{"codigo", edtAt_Rota}, {"nome", lblRota}});
    ligaBusca(Dados::tChPagB, {{"codigo", edtAt_Banco}, {"nome", lblBanco}});
    ligaBusca(Dados::tFiliais, {{"codigo", edtCodfilNf}, {"nome", lblFilialNf}});
    // Connected after the lookup, so that for branch 0 the "Sem Tratamento" text is written over
    // whatever the lookup left.
    aoSair(edtCodfilNf, [this] { ajustaCampos(); });
}

void TFormRegCliente::FormShow()
{
    // This visibility also counts on saving: ProcBeforePost skips the boarding order check when
    // that field is hidden, and clears a branch that is hidden.
    const bool atacado = tConfig::ModoAtacado();
    AcessarVisible({edtCodfilNf, lblFilialNf}, atacado && MultiLojas());
    AcessarVisible({edtAt_Funario, lblFunario, edtAt_Rota, lblRota, edtOrdEmbarque, edtAt_Banco, lblBanco}, atacado);
    edtDiasVnd->setVisible(!atacado && !tConfig::EcfPlanoVeAtivo());
}

void TFormRegCliente::AtualizarFuncoes()
{
    TFormReg::AtualizarFuncoes();
    AcessarEnabled(m_botoesDeOutros, editando());
    // Opposite to the other buttons: dependants open while the record is not being edited.
    btnDependentes->setEnabled(!editando());
    ajustaCampos();
}

void TFormRegCliente::ajustaCampos()
{
    ajustaCamposCpfCgc();
    ajustaRelacionamento();
    if (edtCodfilNf->inteiro() == 0)
        lblFilialNf->setText(" Sem Tratamento");
}

void TFormRegCliente::ajustaCamposCpfCgc()
{
    // A CNPJ disables the personal fields and renames two others, so the same entry holds an RG
    // for a person and a state registration for a company. That entry stays disabled for either
    // while the non-contributor box is ticked.
    const bool empresa = EhCnpj(edtCpfCgc->text());
    AcessarEnabled({edtSexo, edtNascimento, edtConjuge, edtPai, edtMae, edtEmprego, edtFonEmp}, editando() && !empresa);
    RotuloDe(edtRenda)->setText(empresa ? "Faturamento:" : "Renda:");
    RotuloDe(edtInscEstRg)->setText(empresa ? "Insc.Estadual:" : "RG:");
    edtInscEstRg->setEnabled(editando() && !edtNaoContribuinte->isChecked());
}

void TFormRegCliente::ajustaRelacionamento()
{
    // Seller, route, bank and boarding order belong to customers, so they are disabled for
    // suppliers, manufacturers and carriers. They are not hidden here because FormShow decides
    // their visibility by sales mode.
    const bool fornecedor = FornecedorOuFabricante(tpCad());
    const bool transportadora = tpCad() == TipoCadastro::transportadora;
    AcessarVisible({edtMoraD, edtSenhaCot}, fornecedor);
    AcessarEnabled({edtAt_Funario, edtAt_Rota, edtAt_Banco, edtOrdEmbarque},
                   editando() && !fornecedor && !transportadora);
    AcessarVisible({edtTrans_Placa, edtTrans_UF, edtTrans_RNTC}, transportadora);
    btnVeiculos->setVisible(transportadora && ConfigLigada("At_VincularVeiculoTransp"));
}

QString TFormRegCliente::tpCad() const
{
    // With nothing selected the type is empty and ClassificaTpCad isn't called, so the fields can
    // be adjusted before a relationship is chosen.
    return boxTpCad->currentIndex() < 0 ? QString() : ClassificaTpCad(boxTpCad->currentText());
}

void TFormRegCliente::exibeDatas()
{
    const std::pair<QString, QString> datas[] = {
        {"cadastro", "Cadastro: "}, {"ultaltera", "Última alteração: "}, {"dtultvnd", "Última compra: "}};
    QStringList textos;
    for (const auto& [coluna, rotulo] : datas) {
        // A date that was never filled in is left out with its label: somebody who hasn't bought
        // yet shows two dates instead of three.
        if (registro() && !(*registro())[coluna].nulo())
            textos << rotulo + FormataData((*registro())[coluna].data());
    }
    lblDatas->setText(textos.join("      "));
    SetTitulo(windowTitle(), registro() ? edtCodigo->text() + " - " + edtNome->text() : "Novo registro");
}

void TFormRegCliente::cliDtSetAfterScroll()
{
    abas->setCurrentIndex(0);
    descartaOutros();
    exibeDatas();
    // Taken from the new record, or a change of seller would be compared with the previous
    // customer's.
    m_vendedorAnterior = edtAt_Funario->inteiro();
    // Emptied first, so that a relationship that can't be selected leaves the box blank instead of
    // showing the previous record's.
    boxTpCad->setCurrentIndex(-1);
    // A relationship that is not offered is told, and the record stays open to be given another.
    Protege(
        [this] { boxTpCad->setCurrentText(ClassificaTpCad(registro() ? (*registro())["tpcad"].texto() : m_relacao)); });
    // Last, because it reads the relationship just selected.
    ajustaCampos();
}

void TFormRegCliente::mF3Click()
{
    // Stops before the base form goes on with the deletion; ProcAfterDelete repeats the test.
    if (registro())
        ExigePessoaSemMovimento(BancoCentral(), codigoAtual());
    TFormReg::mF3Click();
}

void TFormRegCliente::mF4Click()
{
    // The question is asked for this one record; any other goes straight to editing.
    if (codigoAtual() != consumidorSemCadastro
        || PerguntaDefNao("Este cadastro recebe as vendas sem cliente.\nPara cadastrar um cliente, use F5.\n"
                          "Deseja alterá-lo?"))
        TFormReg::mF4Click();
}

void TFormRegCliente::ProcAfterDelete(int codigo)
{
    // Again: somebody may have sold to this person while the question was on the screen.
    ExigePessoaSemMovimento(BancoCentral(), codigo);
}

void TFormRegCliente::travaCpfCgc(bool travado)
{
    edtCpfCgc->setReadOnly(travado);
    // A locked field is skipped by Tab but still takes a click, so its number can be selected and
    // copied.
    edtCpfCgc->setFocusPolicy(travado ? Qt::ClickFocus : Qt::StrongFocus);
}

void TFormRegCliente::ProcIns()
{
    // An earlier edit may have left the field locked.
    travaCpfCgc(false);
    edtMunicipio->setText(QString::number(ConfigInteira("CADCIDADE")));
    // Setting the code by program doesn't go through leaving the field, so city name and state
    // have to be looked up here.
    PreencheBusca(Dados::tCidades, {{"codigo", edtMunicipio}, {"nome", lblCidade}, {"uf", lblUf}});
    // A negative setting becomes 0, which the screen labels as no limit: -1 gives 0, 500 stays
    // 500.
    edtLimite->SetValor(std::max(0, ConfigInteira("LimiteInicialCadPessoa")));
    edtPosicao->setCurrentIndex(0);
    ficha().define("cadastro", Agora());
    ficha().define("codfil", tConfig::IdEstabelecimento());
}

void TFormRegCliente::ProcBeforeEdit()
{
    // The document is locked once it identifies somebody. One that doesn't can still be replaced,
    // and so can that of the record for sales without a customer.
    travaCpfCgc(codigoAtual() != consumidorSemCadastro && CpfCgcIdentifica(edtCpfCgc->text()));
}

void TFormRegCliente::ProcSetValueFields()
{
    const QString cpfCgc = edtCpfCgc->texto();
    // The current code goes along so that a record isn't taken for a duplicate of itself.
    if (!CpfCgcDeOutroCliente(BancoCentral(), codigoAtual(), cpfCgc))
        return;
    MsgAtencao("Cliente já cadastrado com CPF/CNPJ informado.");
    MostraConsulta(BancoCentral().AbreSQL(ClientesComCpfCgc(cpfCgc)), "Registros com CPF/CNPJ " + cpfCgc);
    Foca(edtCpfCgc);
    // The message and the list return normally; it is this exception that keeps the record from
    // being saved.
    throw Abortado();
}

void TFormRegCliente::ProcBeforePost()
{
    // Applies to new records alone: an old one without a segment keeps it that way.
    if (ficha().nova() && edtSegto->inteiro() == 0)
        ficha().define("segto", tConfig::SegtoPadrao());
    // A branch that can't be seen mustn't remain in force, so a stored one is replaced with null.
    // An old record already at 0 is left untouched.
    if (EstaOculto(edtCodfilNf) && (ficha().nova() || ficha()["codfilnf"].inteiro() != 0))
        ficha().define("codfilnf", std::nullopt);
    // No document is stored as null, not as an empty text.
    if (edtCpfCgc->texto().isEmpty())
        ficha().define("cpfcgc", std::nullopt);
    protegeSenhaDeCotacao();
    confereObrigatorios();
    if (!EstaOculto(edtOrdEmbarque))
        confereEmbarque();
    ficha().define("ultaltera", Agora());
    ficha().define("useratu", CodUsuarioLogado());
    // Stores the classification, not the wording shown in the box.
    ficha().define("tpcad", tpCad());
}

void TFormRegCliente::protegeSenhaDeCotacao()
{
    // Until it is typed over, the entry holds the stored hash.
    const QString senha = edtSenhaCot->texto();
    // An untouched entry returns here. Going on would treat the stored hash as a new password, to
    // be refused as not numeric or hashed a second time. A blank entry changes nothing here
    // either.
    if (senha.isEmpty() || (registro() && senha == (*registro())["senhacot"].texto()))
        return;
    if (!SoTemDigitos(senha))
        recusa(edtSenhaCot, "O Campo \"Senha p/ Cotação\" deve ser numérico.");
    ficha().define("senhacot", CodificaSenhaCliente(senha));
}

void TFormRegCliente::confereObrigatorios()
{
    // A zero is no city and no house number.
    const auto exigeNumero = [this](TAlignEdit* edit) {
        // Writing the number back puts "00" in the same form as 0 before VerificaEdits looks at
        // it.
        edit->SetInteiro(edit->inteiro());
        VerificaEdits({edit});
    };
    VerificaEdits({boxTpCad});
    // The record for sales without a customer needs a relationship and nothing more.
    if (codigoAtual() == consumidorSemCadastro)
        return;
    // Manufacturers are not included, although ajustaRelacionamento groups them with suppliers.
    if (tpCad() == TipoCadastro::fornecedor || tpCad() == TipoCadastro::transportadora) {
        if (edtCpfCgc->texto().isEmpty())
            recusa(edtCpfCgc, "Favor informar o campo \"CPF/CNPJ\".\nSe ele não o deu, digite 000.000.000-00.");
        exigeNumero(edtMunicipio);
    }
    // Whatever its name suggests, switching this setting on makes the CPF/CNPJ required.
    if (ConfigLigada("PessoaSemCPF") && edtCpfCgc->texto().isEmpty())
        recusa(edtCpfCgc, "Favor informar o CPF/CNPJ.");
    if (ConfigLigada("Dav_validarEndereco")) {
        VerificaEdits({edtEndereco});
        exigeNumero(edtNumero);
        exigeNumero(edtMunicipio);
        VerificaEdits({edtBairro, edtRefcia, edtFone1, edtFone2, edtCep});
        // Counts digits alone, so a partly filled mask is caught: 12345-67 has seven and is
        // refused.
        if (edtCep->digitos().size() != 8)
            recusa(edtCep, "CEP inválido.");
    }
    if (EhCnpj(edtCpfCgc->text())) {
        // The city comes first because the state used below is filled in by its lookup. A blank
        // state registration is accepted; one that was typed must be valid for that state.
        exigeNumero(edtMunicipio);
        if (!edtInscEstRg->texto().isEmpty() && !fisco_ValidaInscEstadual(edtInscEstRg->texto(), lblUf->text()))
            recusa(edtInscEstRg, "Inscrição Estadual informada é inválida.");
    }
}

// Runs on leaving the field and again on saving, since the route may have changed in between or
// another user may have taken the position.
void TFormRegCliente::confereEmbarque()
{
    const auto conflito =
        ConfereOrdemDeEmbarque(BancoCentral(), codigoAtual(), edtAt_Rota->inteiro(), edtOrdEmbarque->inteiro());
    if (!conflito)
        return;
    // The free position is written before refusing, so the operator finds it in the field: if 5 is
    // taken and 8 is free, it shows 8, and the next check runs on 8.
    edtOrdEmbarque->SetInteiro(conflito->ordemLivre);
    recusa(edtOrdEmbarque, "Já existe um cliente para essa Rota com essa Ordem de Embarque. " + conflito->ocupante);
}

void TFormRegCliente::confereTrocaDeVendedor()
{
    // Nothing is checked when there was no seller before or the code is the same. The query for
    // open visits comes last, so it runs for a real change alone.
    if (m_vendedorAnterior == 0 || edtAt_Funario->inteiro() == m_vendedorAnterior
        || !TemVisitasEmAberto(BancoCentral(), codigoAtual()))
        return;
    // Puts back both code and name before stopping. The message reads the field after that, so it
    // names the original seller: on a change from 12 to 15, it speaks of 12.
    edtAt_Funario->SetInteiro(m_vendedorAnterior);
    PreencheBusca(Dados::tFunario, {{"codigo", edtAt_Funario}, {"nome", lblFunario}});
    AbortaComMsg("Não é possível alterar o vendedor " + edtAt_Funario->text()
                 + " enquanto existir visitas em aberto para este cliente.");
}
