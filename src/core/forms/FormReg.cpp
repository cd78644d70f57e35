/*
 * Drives a registry screen that consults, inserts, edits and deletes records of one table. An
 * engaged `m_ficha` means a change is in progress, and the enabled state of fields and buttons
 * follows from it; `m_registro` is the row last read for display. `m_valoresIniciais` holds the
 * field values as the record was shown, so that saving an edit writes just what differs. F7 copies
 * the fields to `m_ficha`, validates and numbers it, writes it in a transaction, and
 * `encerraEdicao` then returns the form to consulting.
 */
#include "core/forms/FormReg.h"

#include "core/Dados.h"
#include "core/Matriz.h"

namespace {

/// Runs a change to the registry in one transaction.
void altera(const std::function<void()>& alteracao)
{
    try {
        Transacao transacao(BancoCentral());
        alteracao();
        // Comes last, so an exception from the change skips it. Errors other than `ErroSQL` pass
        // through with their own message.
        transacao.confirma();
    } catch (const ErroSQL& erro) {
        throw Erro("Não foi possível processar a solicitação.\n" + erro.explicacao());
    }
}

} // namespace

TFormReg::TFormReg(const QString& titulo, const TabelaDeDados& tabela, int codigo)
    : TFormPadrao(titulo)
    , m_tabela(tabela)
    , m_codigoInicial(codigo)
{
    montaNavegador();
    aoTeclar(Qt::Key_F10, [this] { btnRefreshClick(); });
}

void TFormReg::montaNavegador()
{
    using enum PassoNoCadastro;
    const struct {
        const char* nome;
        const char* rotulo;
        Qt::Key tecla;
        PassoNoCadastro passo;
    } passos[] = {
        {"btnPrimeiro", "Primeiro", Qt::Key_Home, Primeiro},
        {"btnAnterior", "Anterior", Qt::Key_PageUp, Anterior},
        {"btnProximo", "Próximo", Qt::Key_PageDown, Proximo},
        {"btnUltimo", "Último", Qt::Key_End, Ultimo},
    };
    auto* fila = new QHBoxLayout(pnlNavigator);
    fila->setContentsMargins({});
    for (const auto& [nome, rotulo, tecla, passo] : passos) {
        TBotao* seta = criaBotao(
            nome, rotulo, [this, passo = passo] { navega(passo); }, tecla);
        // Clicking an arrow leaves the focus where it was.
        seta->setFocusPolicy(Qt::NoFocus);
        fila->addWidget(seta);
    }
    pnlTitulo->layout()->addWidget(pnlNavigator);
}

// The initial code picks the start: negative goes straight to an insertion, positive opens that
// record for editing, and 0 consults, keeping a record already loaded or else trying the last one.
void TFormReg::aposFormShow()
{
    preparaCampos();
    if (m_codigoInicial < 0)
        return mF5Click();
    if (m_codigoInicial > 0) {
        localiza(m_codigoInicial);
        mF4Click();
    } else if (!m_registro && !navega(PassoNoCadastro::Ultimo)) {
        exibeRegistro({});
    }
}

// Matches fields to columns by name, so "edtNome" stands for "nome". A field's limit can shrink to
// its column's size but not grow: 60 over a column of 40 becomes 40, while 30 stays 30.
void TFormReg::preparaCampos()
{
    m_colunas = ColunasDeCadastro(BancoCentral(), m_tabela.nome);
    for (QLineEdit* controle : findChildren<QLineEdit*>(QRegularExpression("^edt"))) {
        auto* edit = dynamic_cast<TAlignEdit*>(controle);
        if (!edit)
            continue;
        const QString coluna = edit->objectName().mid(3).toLower();
        if (coluna == "codigo") {
            edit->setReadOnly(true);
            edit->setFocusPolicy(Qt::NoFocus);
        }
        // A mask has a length of its own, punctuation included.
        if (const int tamanho = m_colunas.value(coluna).tamanho; tamanho > 0 && !dynamic_cast<TEditMascara*>(edit))
            edit->SetMaximo(std::min(edit->Maximo(), tamanho));
    }
}

ModoDoCadastro TFormReg::modo() const
{
    if (!m_ficha)
        return ModoDoCadastro::Consulta;
    return m_ficha->nova() ? ModoDoCadastro::Inclusao : ModoDoCadastro::Edicao;
}

// While a change is in progress the code is that of `m_ficha`; otherwise it is that of the row on
// display, or 0 with none.
int TFormReg::codigoAtual() const
{
    if (m_ficha)
        return m_ficha->codigo();
    return m_registro ? (*m_registro)["codigo"].inteiro() : 0;
}

// A code that is not found empties the screen, unlike `navega`, which leaves the current record in
// place.
bool TFormReg::localiza(int codigo)
{
    const std::optional<Linha> linha = LeDoCadastro(BancoCentral(), m_tabela, PassoNoCadastro::Mesmo, codigo);
    exibeRegistro(linha);
    return linha.has_value();
}

void TFormReg::btnRefreshClick()
{
    if (!editando())
        localiza(codigoAtual());
}

bool TFormReg::navega(PassoNoCadastro passo)
{
    const std::optional<Linha> linha = LeDoCadastro(BancoCentral(), m_tabela, passo, codigoAtual(), m_filtro);
    if (linha)
        exibeRegistro(linha);
    return linha.has_value();
}

// The one path by which a record, or none, reaches the screen. The fields are cleared first so
// that nothing of the previous record remains.
void TFormReg::exibeRegistro(std::optional<Linha> linha)
{
    m_registro = std::move(linha);
    LimparCampos();
    if (m_registro) {
        // Not touched when the form is emptied, so giving up an insertion can return to the record
        // that stood before it.
        m_ultimoExibido = (*m_registro)["codigo"].inteiro();
        PreencheFormulario(*m_registro);
        mostraZeros();
    }
    PreencheBuscas(m_buscas);
    // Taken after the zeros and the lookups are filled in, so that what the form itself wrote does
    // not pass for a change by the operator.
    m_valoresIniciais = valoresNaTela();
    AtualizarFuncoes();
    cliDtSetAfterScroll();
}

/// A code that the record lacks is shown as 0, for none: leaving a blank one opens its list.
void TFormReg::mostraZeros()
{
    for (const auto& [coluna, controle] : camposGravaveis().toStdMap()) {
        if (m_colunas[coluna].tipo == TipoColuna::Inteiro && qobject_cast<QLineEdit*>(controle)
            && ControleVazio(controle))
            PreencheControle(controle, Celula("0"));
    }
}

// Must run after `m_ficha` is set or reset. Buttons and lists in the body are left as they are, so
// they can still be used while consulting.
void TFormReg::AtualizarFuncoes()
{
    for (QWidget* controle : ControlesEmOrdem(pnlCorpo)) {
        if (!qobject_cast<QPushButton*>(controle) && !qobject_cast<QAbstractItemView*>(controle))
            controle->setEnabled(editando());
    }
    AcessarEnabled({bF6, bF7}, editando());
    AcessarEnabled({pnlNavigator, bF2, bF3, bF4, bF5}, !editando());
    mRegLog->setEnabled(!editando() && m_registro);
    if (editando()) {
        Status(m_ficha->nova() ? "Incluindo um novo registro." : "Editando o registro.");
    } else {
        Status(m_registro ? "Consultando." : "Nenhum registro.");
        // Left to Qt, the focus would land on whichever button came next, for a stray Enter to press.
        bF2->setFocus();
    }
}

void TFormReg::mF2Click()
{
    if (const auto linha = EscolheRegistro(m_tabela, {.filtro = m_filtro}))
        exibeRegistro(linha);
}

void TFormReg::mF3Click()
{
    if (!m_registro)
        AbortaComMsg("Registro para exclusão não encontrado.");
    if (!PerguntaDefNao("Confirma exclusão?"))
        return;
    const int codigo = codigoAtual();
    // The hook runs inside the transaction, so its failure keeps the deletion from being
    // confirmed.
    altera([&] {
        ExcluiDoCadastro(BancoCentral(), m_tabela, codigo);
        ProcAfterDelete(codigo);
    });
    m_ultimaChave = codigo;
    // `m_registro` still holds the deleted row, so both steps start from its code: the next record
    // is tried, then the previous, and with neither the form is emptied.
    if (!navega(PassoNoCadastro::Proximo) && !navega(PassoNoCadastro::Anterior))
        exibeRegistro({});
}

void TFormReg::mF4Click()
{
    // Reads the record again, so that the edit starts from what the database holds now and not
    // from an older display.
    if (!m_registro || !localiza(codigoAtual()))
        AbortaComMsg("Não há registro selecionado para editar.");
    ProcBeforeEdit();
    m_ficha.emplace(BancoCentral(), m_tabela, m_registro);
    AtualizarFuncoes();
    // Follows `AtualizarFuncoes`, because a disabled field cannot take the focus.
    FocusPrin();
    ProcAfterEdit();
}

void TFormReg::mF5Click()
{
    if (!m_tabela.cadastroDaMatriz.isEmpty() && !checkCadDescart(m_tabela.cadastroDaMatriz))
        AbortaComMsg("Não é possível efetuar o cadastro.\nSolicite o registro a matriz.");
    ProcBeforeIns();
    // Set before `exibeRegistro`, whose call to `AtualizarFuncoes` would otherwise leave the
    // fields disabled.
    m_ficha.emplace(BancoCentral(), m_tabela);
    exibeRegistro({});
    mostraZeros();
    FocusPrin();
    ProcIns();
    // Taken again so that the zeros and whatever `ProcIns` put in the fields count as starting
    // values.
    m_valoresIniciais = valoresNaTela();
}

void TFormReg::mF6Click()
{
    // The key that saves is the next one.
    if (alterado() && !PerguntaDefNao("As alterações deste registro não foram salvas.\nDeseja descartá-las?"))
        return;
    encerraEdicao(m_ultimoExibido, ModoDoCadastro::Consulta);
}

bool TFormReg::confirmaF7()
{
    return PerguntaSimNao("Confirma operação realizada neste registro?");
}

void TFormReg::mF7Click()
{
    ProcAoIniciarF7();
    if (!confirmaF7())
        return;
    ProcSetValueFields();
    // Numbered outside the transaction, which would otherwise hold every store's next record while a hook asks a
    // question.
    FichaDeCadastro antesDaCopia = ficha();
    try {
        copiaCampos();
        ficha().numera();
        // The saved copy keeps the number too. If 120 was drawn and the write fails, the fields go
        // back to their earlier state but the record remains 120.
        antesDaCopia.define("codigo", ficha().codigo());
        grava();
    } catch (...) {
        // The operator may yet put a field back as it was.
        m_ficha = antesDaCopia;
        throw;
    }
    m_ultimaChave = ficha().codigo();
    // `modo()` is evaluated before the call; once `encerraEdicao` resets `m_ficha` it would answer
    // `Consulta`.
    encerraEdicao(m_ultimaChave, modo());
}

// Leaves out the code, which is set by numbering, along with labels and fields that match no
// column.
QMap<QString, QWidget*> TFormReg::camposGravaveis() const
{
    QMap<QString, QWidget*> campos;
    for (QWidget* controle : edits()) {
        const QString coluna = controle->objectName().mid(3).toLower();
        if (coluna != "codigo" && m_colunas.contains(coluna) && !qobject_cast<QLabel*>(controle))
            campos.insert(coluna, controle);
    }
    return campos;
}

QMap<QString, QString> TFormReg::valoresNaTela() const
{
    QMap<QString, QString> valores;
    for (const auto& [coluna, controle] : camposGravaveis().toStdMap())
        valores.insert(coluna, ValorDoControle(controle).texto());
    return valores;
}

// An insertion skips empty fields but writes the "0" of `mostraZeros`. An edit skips a field that
// still reads "10" as it did at first, and does write one changed from "10" to empty.
void TFormReg::copiaCampos()
{
    const QMap<QString, QWidget*> campos = camposGravaveis();
    for (const auto& [coluna, valor] : valoresNaTela().toStdMap()) {
        // A control may hold less than its column, such as a date without its time: untouched, it writes nothing.
        if (ficha().nova() ? !valor.isEmpty() : valor != m_valoresIniciais.value(coluna))
            ficha().define(coluna, valor);
    }
    try {
        ficha().valida();
    } catch (const CampoRecusado& erro) {
        // A refusal about a column with no field here has nowhere to put the focus, so it goes on
        // to the caller.
        if (!campos.contains(erro.coluna))
            throw;
        recusa(campos[erro.coluna], erro.mensagem());
    }
}

void TFormReg::grava()
{
    // The record and its children share one transaction: a failure in either hook leaves none of
    // it confirmed.
    altera([this] {
        ProcBeforePost();
        ficha().grava();
        ProcGravaFilhos();
    });
}

// `gravado` is the mode that was saved, with `Consulta` meaning the change was given up. A form
// opened for one record or one insertion closes here; one opened to consult starts another
// insertion after saving one, unless the reload or `ProcAfterPost` failed.
void TFormReg::encerraEdicao(int codigo, ModoDoCadastro gravado)
{
    m_ficha.reset();
    AtualizarFuncoes();
    // What was saved stands, whatever goes wrong from here on.
    const bool semFalha = Protege([&] {
        localiza(codigo);
        ProcAfterPost(gravado);
    });
    if (m_codigoInicial != 0)
        done(gravado == ModoDoCadastro::Consulta ? Rejected : Accepted);
    else if (semFalha && gravado == ModoDoCadastro::Inclusao)
        mF5Click();
    // Written last, because `localiza` and `mF5Click` put their own text on that line.
    if (gravado != ModoDoCadastro::Consulta)
        Status(QString("Registro %1 salvo.").arg(codigo));
}

void TFormReg::mostraLog()
{
    TFormRegLogCad(m_tabela.nome, codigoAtual()).exibe();
}

bool TFormReg::FormCloseQuery()
{
    return !editando() || !alterado()
        || PerguntaDefNao("As alterações deste registro não foram salvas.\nDeseja sair assim mesmo?");
}

bool TFormReg::FormKeyDown(QKeyCombination tecla)
{
    if (TFormPadrao::FormKeyDown(tecla))
        return true;
    const bool proxima = tecla == (Qt::CTRL | Qt::Key_P);
    // Without tabs `viraPagina` answers false, and the key counts as not taken.
    return (proxima || tecla == (Qt::CTRL | Qt::Key_A)) && viraPagina(proxima ? 1 : -1);
}

// During a change, Enter on the last field presses F7's button. When consulting, or with the focus
// outside the entries, the base form's move applies.
void TFormReg::passaAoProximoCampo()
{
    QWidgetList campos = entradas();
    // Enter would not come out of a list again.
    campos.removeIf([](QWidget* controle) { return qobject_cast<QAbstractItemView*>(controle) != nullptr; });
    const qsizetype lugar = campos.indexOf(focusWidget());
    if (!editando() || lugar < 0)
        TFormPadrao::passaAoProximoCampo();
    else if (lugar + 1 < campos.size())
        Foca(campos[lugar + 1]);
    else
        bF7->click();
}

std::optional<Linha> TFormReg::reg_Browser(const TabelaDeDados& tabela, const DestinosDeBusca& destinos,
                                           const OpcoesDeBusca& opcoes)
{
    if (!editando())
        return std::nullopt;
    // A code of "0" means none, so the destinations are filled without opening the list.
    const bool nenhum = ValorDoControle(destinos.at(0).controle).texto() == "0";
    return nenhum ? PreencheBusca(tabela, destinos) : SQL_Browser(tabela, destinos, opcoes);
}

void TFormReg::ligaBusca(const TabelaDeDados& tabela, const DestinosDeBusca& destinos, const OpcoesDeBusca& opcoes)
{
    // The handler outlives this call, so it captures copies of the table, destinations and
    // options. The first destination is the field whose exit triggers the search, so the list must
    // not be empty.
    aoSair(destinos.at(0).controle, [=, this] { reg_Browser(tabela, destinos, opcoes); });
    m_buscas.push_back({tabela, destinos});
}

TFormRegLogCad::TFormRegLogCad(const QString& tabela, int codigo, const RotulosDoLog& rotulos)
    : TFormPadrao("Histórico de Alterações", "Registro " + QString::number(codigo))
{
    using Alteracao = AlteracaoDeCadastro;
    auto* dbGrid = cria<tGrade<Alteracao>>("dbGrid");
    // Columns are logged by their name, in capitals; anything else is already in words.
    const auto campo = [tabela](const Alteracao& alteracao) {
        // "NOME" equals its own capitals and is looked up as a column; "Nome do cliente" does not
        // and is shown as it stands.
        return alteracao.campo == alteracao.campo.toUpper() ? DescreveCampo(tabela, alteracao.campo).rotulo
                                                            : alteracao.campo;
    };
    dbGrid->DefineColunas({{"Data", &Alteracao::momento, 17},
                           {"Usuário", &Alteracao::usuario, 13},
                           {rotulos.campo, campo, 15},
                           {rotulos.anterior, &Alteracao::anterior},
                           {rotulos.atual, &Alteracao::atual}});
    dbGrid->DefineLinhas(LeLogCad(BancoCentral(), tabela, codigo));
    monta({dbGrid});
    botaoFechar();
    SetTamanho(940, 520);
}
