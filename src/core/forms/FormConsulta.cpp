/*
 * Lets the operator search a list and choose rows, and fills controls from the record found.
 * TFormConsulta keeps its request in m_pedido: a change of text or field starts m_pausa, pesquisa
 * empties the grid, and lePagina reads page after page from the source. Its choices pass through
 * confirma, which finishes the form. Of the functions after it, SQL_Browser looks a typed code up
 * and opens the list only when that finds nothing; PreencheBusca and PreencheBuscas never open it.
 */
#include "core/forms/BuscasLigadas.h"

#include "core/Dados.h"
#include "core/PesquisaDeVarios.h"
#include "platform/Formatos.h"

#include <QApplication>
#include <QHeaderView>

using namespace std::chrono_literals;

namespace {

constexpr int linhasPorPagina = 200;

class TFormConsultaPequena : public TFormPadrao {
public:
    explicit TFormConsultaPequena(const QString& titulo)
        : TFormPadrao(titulo)
    {
        monta({dbGrid});
        botaoFechar();
        aoEscolher(dbGrid, [this] { conclui(); });
    }

    TGradeConsulta* dbGrid = cria<TGradeConsulta>("dbGrid");
};

// Without a row the controls are cleared, so that nothing of an earlier record stays. A label gets
// the words that a column's rule makes of its code, while an entry gets the stored value.
void preenche(const TabelaDeDados& tabela, const DestinosDeBusca& destinos, const std::optional<Linha>& linha)
{
    for (const auto& [coluna, controle] : destinos) {
        if (!linha)
            LimpaControle(controle);
        else if (const auto regra = DescreveCampo(tabela.nome, coluna).texto; regra && qobject_cast<QLabel*>(controle))
            PreencheControle(controle, Celula(regra((*linha)[coluna].texto()).toUtf8()));
        else
            PreencheControle(controle, (*linha)[coluna], linha->tipo(coluna));
    }
}

/// Nothing when no code was typed.
std::optional<RegistroProcurado> procuradoEm(const TabelaDeDados& tabela, const DestinoDeBusca& codigo,
                                             const Sql& filtro = {})
{
    if (ControleVazio(codigo.controle))
        return std::nullopt;
    const auto* numero = dynamic_cast<const TEditNum*>(codigo.controle);
    const QString digitado = numero ? CurrToStr(numero->Valor()) : ValorDoControle(codigo.controle).texto();
    return RegistroProcurado{tabela, codigo.coluna, digitado, filtro};
}

// A blank code costs no query. One record is asked for, so the first element of the answer is its
// row, or nothing.
std::optional<Linha> procura(const TabelaDeDados& tabela, const DestinoDeBusca& codigo, const Sql& filtro)
{
    const auto procurado = procuradoEm(tabela, codigo, filtro);
    return procurado ? PesquisaRegistros(BancoCentral(), {*procurado}).front() : std::nullopt;
}

/// All but the code itself.
void preencheAoLado(const TabelaDeDados& tabela, const DestinosDeBusca& destinos, const std::optional<Linha>& linha)
{
    preenche(tabela, {destinos.begin() + 1, destinos.end()}, linha);
}

/// What the operator typed for whom he means; nothing when the control holds something else than a record's code.
QString buscadoEm(const QWidget* controle)
{
    const auto* codigo = dynamic_cast<const TAlignEdit*>(controle);
    return codigo && codigo->aceitaNome() && codigo->texto() != "0" ? codigo->texto() : QString();
}

} // namespace

TFormConsulta::TFormConsulta(const QString& titulo, FonteDeConsulta fonte)
    : TFormPadrao(titulo)
    , m_fonte(std::move(fonte))
{
    setWindowTitle("Consulta");
    monta({EmLinha({{"Pesquisar:", edtPesquisa}, {"No campo (F2):", boxCampo, 20}}), dbGrid});
    TBotao* btnF7 = botaoPrincipal("btnF7", "Selecionar", [this] {
        // Read before the pending search runs, since that stops the timer. If "ana" and Enter come
        // within 200 ms, a single match is chosen at once, but three matches only appear and wait
        // for a second Enter.
        const bool mudouAgora = m_pausa.isActive();
        pesquisaSePendente();
        // Several rows that this very key brought up were never seen: nobody chose the first.
        if (!mudouAgora || dbGrid->quantidade() == 1)
            confirma(dbGrid->selecionadas());
    });
    botaoFechar("btnCancelar", "Cancelar");
    if (!m_fonte.tabela.isEmpty() && PodeEscolherColunas()) {
        botao("btnF4", "Campos", [this] {
            m_colunas.escolheCampos();
            ofereceCampos();
        });
    }
    SetTamanho(940, 620);

    dbGrid->DefineCampos(m_fonte.campos);
    dbGrid->SetIndexar(true);
    // The grid may hold only the first pages, so a new order goes into the request and the source
    // is read again from the start.
    dbGrid->aoOrdenar = [this](int coluna, Qt::SortOrder sentido) {
        m_pedido.ordem = dbGrid->nomeDaColuna(coluna);
        m_pedido.decrescente = sentido == Qt::DescendingOrder;
        pesquisa();
    };
    // The list is read again when the typing pauses, not at every letter.
    m_pausa.setSingleShot(true);
    m_pausa.setInterval(200ms);
    aoSinal(&m_pausa, &QTimer::timeout, [this] { pesquisa(); });
    aoMudar(edtPesquisa, [this] { m_pausa.start(); });
    aoMudar(boxCampo, [this] { m_pausa.start(); });
    aoTeclar(Qt::Key_F2, [this] { boxCampo->setCurrentIndex((boxCampo->currentIndex() + 1) % boxCampo->count()); });
    aoTeclar(edtPesquisa, Qt::Key_Return, [btnF7] { btnF7->click(); });
    aoEscolher(dbGrid, [this] { confirma(dbGrid->selecionadas()); });
}

void TFormConsulta::permiteNovo(std::function<std::optional<Linha>()> cria)
{
    botao("btnF5", "Novo", [this, cria = std::move(cria)] {
        if (const auto nova = cria())
            confirma({*nova});
    });
}

void TFormConsulta::permiteVarios()
{
    dbGrid->SetMultiSelecao();
    botao("btnF8", "Selecionar todos", [this] {
        // A search still waiting must run first, or the rows taken would be those of the previous
        // text. The request is then repeated from row 0 without the page limit.
        pesquisaSePendente();
        confirma(m_fonte.pagina(m_pedido, 0, std::numeric_limits<int>::max()));
    });
}

// Call it before the list is shown: ofereceCampos takes the column from the source only while the
// field combo is still empty.
void TFormConsulta::pesquisaPor(const QString& texto, const QString& coluna)
{
    edtPesquisa->setText(texto);
    if (!coluna.isEmpty())
        m_fonte.colunaDeBusca = coluna;
}

std::vector<Linha> TFormConsulta::escolheVarios()
{
    return exibe() ? m_escolhidas : std::vector<Linha>();
}

std::optional<Linha> TFormConsulta::escolhe()
{
    return exibe() ? std::optional(m_escolhidas.front()) : std::nullopt;
}

void TFormConsulta::FormShow()
{
    // The columns are loaded first because the field combo offers the visible ones, and the search
    // then reads its field from that combo.
    if (!m_fonte.tabela.isEmpty()) {
        m_colunas.Carregar();
        dbGrid->usaCoresDe(m_fonte.tabela);
    }
    ofereceCampos();
    pesquisa();
}

void TFormConsulta::FormClose()
{
    // A search must not start from the timer once the list is closed.
    m_pausa.stop();
    m_colunas.salvaSeMudou();
}

bool TFormConsulta::FormKeyDown(QKeyCombination tecla)
{
    static const QList<Qt::Key> daLista = {Qt::Key_Up, Qt::Key_Down, Qt::Key_PageUp, Qt::Key_PageDown};
    if (focusWidget() != edtPesquisa || !daLista.contains(tecla.key()))
        return TFormPadrao::FormKeyDown(tecla);
    // The focus stays in the search entry while these keys move in the grid. A waiting search runs
    // first, so that the move is made among the rows of the current text.
    pesquisaSePendente();
    QKeyEvent repassada(QEvent::KeyPress, tecla.key(), tecla.keyboardModifiers());
    QApplication::sendEvent(dbGrid, &repassada);
    return true;
}

void TFormConsulta::ofereceCampos()
{
    // The field in use survives a change of columns. On the first filling the combo is empty, and
    // the source's usual column counts.
    const QString anterior = boxCampo->count() > 0 ? CodigoDoCombo(boxCampo) : m_fonte.colunaDeBusca;
    boxCampo->clear();
    for (const int coluna : dbGrid->colunasVisiveis()) {
        // A code shown in words cannot be found by those words.
        if (const DescricaoCampo& campo = dbGrid->campos()[coluna]; !campo.texto || boxCampo->count() == 0)
            boxCampo->addItem(campo.rotulo, campo.nome);
    }
    // The column that the list was opened on is searched even by a user who hides it.
    const auto campo = std::ranges::find(dbGrid->campos(), anterior, &DescricaoCampo::nome);
    if (boxCampo->findData(anterior) < 0 && campo != dbGrid->campos().end())
        boxCampo->addItem(campo->rotulo, campo->nome);
    // findData answers -1 for a column that could not be offered, and the first field is then
    // used.
    boxCampo->setCurrentIndex(std::max(0, boxCampo->findData(anterior)));
}

void TFormConsulta::pesquisa()
{
    m_pausa.stop();
    m_pedido.coluna = CodigoDoCombo(boxCampo);
    m_pedido.texto = edtPesquisa->texto();
    // Dropped before the grid is emptied, so that nothing the grid does meanwhile reads another
    // page.
    dbGrid->buscaMais = nullptr;
    dbGrid->Limpa();
    lePagina();
}

void TFormConsulta::pesquisaSePendente()
{
    if (m_pausa.isActive())
        pesquisa();
}

void TFormConsulta::lePagina()
{
    // The rows already shown are the offset: 0, then 200, then 400. That holds only while m_pedido
    // stays the same, so a changed request has to go through pesquisa.
    const std::vector<Linha> pagina = m_fonte.pagina(m_pedido, dbGrid->quantidade(), linhasPorPagina);
    // A full page is taken to mean that more may follow. With exactly 200 rows the status says
    // "Primeiros 200" although none do.
    const bool haMais = pagina.size() == linhasPorPagina;
    dbGrid->AdicionaLinhas(pagina);
    if (haMais)
        dbGrid->buscaMais = [this] { lePagina(); };
    if (!dbGrid->Vazia())
        Status(QString(haMais ? "Primeiros %1 Registro(s)." : "%1 Registro(s).").arg(dbGrid->quantidade()));
    else if (m_pedido.texto.isEmpty() || boxCampo->count() < 2)
        Status("Registro não encontrado.");
    else
        Status("Registro não encontrado em " + boxCampo->currentText() + ". F2 muda o campo."
               + (findChild<TBotao*>("btnF4") ? " F4 acrescenta outros." : ""));
}

void TFormConsulta::confirma(std::vector<Linha> linhas)
{
    m_escolhidas = std::move(linhas);
    if (!m_escolhidas.empty())
        conclui();
}

std::optional<Linha> MostraConsulta(const Resultado& resultado, const QString& titulo, const QString& tabela)
{
    return MostraConsulta(resultado, titulo, DescreveCampos(resultado, tabela));
}

std::optional<Linha> MostraConsulta(const Resultado& resultado, const QString& titulo, DescricoesDeCampos campos)
{
    return TFormConsulta(titulo, ConsultaDoResultado(resultado, std::move(campos))).escolhe();
}

std::optional<Linha> MostraConsultaPequena(const Resultado& resultado, const QString& titulo, const QString& tabela)
{
    TFormConsultaPequena form(titulo);
    form.dbGrid->exibe(resultado, tabela);
    // While it is stretched, the last column doesn't follow its contents, and then ends outside the window.
    form.dbGrid->horizontalHeader()->setStretchLastSection(false);
    form.dbGrid->resizeColumnsToContents();
    return form.exibe() ? std::optional(*form.dbGrid->atual()) : std::nullopt;
}

std::optional<Linha> SQL_Browser(const TabelaDeDados& tabela, const DestinosDeBusca& destinos,
                                 const OpcoesDeBusca& opcoes)
{
    std::optional<Linha> linha = procura(tabela, destinos.at(0), opcoes.filtro);
    if (!linha) {
        OpcoesDeBusca daLista = opcoes;
        if (daLista.pesquisa.isEmpty())
            daLista.pesquisa = buscadoEm(destinos.at(0).controle);
        linha = EscolheRegistro(tabela, daLista);
    }
    // The code is filled as well, since the list may have answered another record. Giving up the
    // list clears it.
    preenche(tabela, destinos, linha);
    return linha;
}

std::optional<Linha> PreencheBusca(const TabelaDeDados& tabela, const DestinosDeBusca& destinos, const Sql& filtro)
{
    const std::optional<Linha> linha = procura(tabela, destinos.at(0), filtro);
    // The code stays as typed, even when unknown, and only the controls beside it are cleared.
    preencheAoLado(tabela, destinos, linha);
    return linha;
}

// Several lookups go to the database in one call. comCodigo runs parallel to procurados: with the
// second of three codes blank, linhas[1] belongs to the third. This relies on PesquisaRegistros
// answering in the order asked, with one entry for each record.
void PreencheBuscas(const std::vector<BuscaLigada>& buscas)
{
    std::vector<RegistroProcurado> procurados;
    std::vector<const BuscaLigada*> comCodigo;
    for (const BuscaLigada& busca : buscas) {
        if (const auto procurado = procuradoEm(busca.tabela, busca.destinos.at(0))) {
            procurados.push_back(*procurado);
            comCodigo.push_back(&busca);
        } else {
            preencheAoLado(busca.tabela, busca.destinos, std::nullopt);
        }
    }
    const auto linhas = PesquisaRegistros(BancoCentral(), procurados);
    for (size_t indice = 0; indice < linhas.size(); ++indice)
        preencheAoLado(comCodigo[indice]->tabela, comCodigo[indice]->destinos, linhas[indice]);
}

std::optional<Linha> EscolheRegistro(const TabelaDeDados& tabela, const OpcoesDeBusca& opcoes)
{
    TFormConsulta consulta(tabela.titulo, ConsultaDaTabela(BancoCentral(), tabela, opcoes.filtro));
    consulta.pesquisaPor(opcoes.pesquisa, opcoes.coluna);
    if (opcoes.cadastro) {
        // The references captured here hold because the list is shown and closed within this
        // function. A code of 0 yields no row, and the list then stays open.
        consulta.permiteNovo([&]() -> std::optional<Linha> {
            const int codigo = opcoes.cadastro();
            if (codigo == 0)
                return std::nullopt;
            return PesquisaRegistro(BancoCentral(), tabela, "codigo", QString::number(codigo), opcoes.filtro);
        });
    }
    return consulta.escolhe();
}

std::vector<Linha> EscolheRegistros(const TabelaDeDados& tabela, const Sql& filtro)
{
    TFormConsulta consulta(tabela.titulo, ConsultaDaTabela(BancoCentral(), tabela, filtro));
    consulta.permiteVarios();
    return consulta.escolheVarios();
}
