#pragma once

#include "core/forms/FormPadrao.h"
#include "pos/Comandos.h"
#include "pos/Pdv.h"
#include "pos/forms/Letreiro.h"
#include "pos/forms/ListaDeItens.h"

#include <QMenuBar>
#include <QTimer>

/// The till screen, and the program's main window. It shows what the rules tell it through `TelaCaixa`; its looks are
/// in FormPrinTela.cpp and its menus in FormPrinMenus.cpp. Each menu item is a `QAction` found by its name.
class TFormPrin : public TFormPadrao, private TelaCaixa {
public:
    explicit TFormPrin(Pdv& pdv);
    ~TFormPrin() override;

    /// Shows the window and runs the last steps of start-up on it, holding the timer and the commands meanwhile.
    void abre(const Acao& preparo);

    /// An entry of the back-office menu. It runs between sales, and only with the server.
    struct EntradaDaRetaguarda {
        QString nome;
        QString legenda;
        Acao acao;
        std::function<bool()> oferecida; ///< Without it, always.
        std::function<bool()> marcada;   ///< Makes it checkable.
    };

    /// Adds a submenu, which shows while it has an entry to offer.
    void acrescentaRetaguarda(const QString& nome, const QString& legenda,
                              const std::vector<EntradaDaRetaguarda>& entradas);
    void acrescentaRetaguarda(const EntradaDaRetaguarda& entrada) { acrescentaEntrada(m_retaguarda, entrada); }

private:
    /// When a menu item or a key may be used.
    enum class Quando { Sempre, Livre, Aberto, AbertoELivre, EmVenda };

    struct ItemDeMenu {
        QString nome;
        QString legenda;
        Quando quando;
        Acao acao;
        std::function<bool()> oferecido; ///< Without it, always.
        QKeyCombination tecla;
        std::function<bool()> marcado;
    };

    // FormPrin.cpp
    bool FormKeyDown(QKeyCombination tecla) override;
    bool FormCloseQuery() override;
    bool eventFilter(QObject* alvo, QEvent* evento) override;
    void LancaProduto();
    void pesquisaProduto();
    void exigeCodigoLancado();
    void cancelaItem();
    void exportaNaOciosidade();
    void Timer1Timer();
    bool parada() const;

    // FormPrinMenus.cpp
    void montaMenuCaixa();
    void montaMenuVenda();
    void montaMenuOffLine();
    void montaMenuUtilitarios();
    QMenu* novoMenu(const QString& nome, const QString& legenda);
    QAction* acrescenta(QMenu* menu, ItemDeMenu item);
    void acrescentaEntrada(QMenu* menu, const EntradaDaRetaguarda& entrada);
    void executa(const ItemDeMenu& item);
    bool cabe(Quando quando) const;
    void atualizaComandos();

    // FormPrinTela.cpp
    void montaTela();
    QWidget* montaTopo();
    QWidget* montaLateral();
    QWidget* montaTeclas();
    QWidget* montaRodape();
    QFrame* painel(const QString& nome, QBoxLayout* arranjo, QMargins margens);
    template <class T>
    T* comLetra(int pixels, T* controle)
    {
        m_letras.emplace_back(controle, pixels);
        return controle;
    }
    void resizeEvent(QResizeEvent* evento) override;
    void aplicaEscala();
    void CarregaImagemParceiro();
    void mostraIdentificacao();
    void mostraLista();
    void pintaAgora();

    void mostraLetreiro(const Letreiro& letreiro) override;
    void mostraTotal(Currency total) override;
    void mostraTrocoAnterior(Currency troco) override;
    void acrescentaItem(const ItemDbf& item) override;
    void atualizaItem(const ItemDbf& item) override;
    void limpaVenda(bool caixaAberto) override;
    void acrescentaLinha(const QString& texto, Currency valor) override;
    void mostraTabelaPreco(const QString& tabela) override;
    void mostraDataMovimento(QDate data) override;
    void exibeCliente(bool visivel) override;
    void mostraLimiteCliente(const QString& texto) override { lblVndLimite->setText(texto); }
    void mostraModo(bool offLine, const QString& legendaDoMenu) override;
    void mostraContingencia(bool ligada) override { pnlInContingencia->setVisible(ligada); }
    void trazParaFrente() override;

    Pdv& m_pdv;
    Caixa& m_caixa = m_pdv.caixa;
    bool m_caixaAberto = false;
    int m_operacoes = 0; ///< How many commands are running, one inside the other.
    QDateTime m_ultimaEntrada;
    bool m_exportando = false; ///< The last tick has sent a part of what waits.
    SondaDoServidor m_sonda;
    QDateTime m_ultimaProcura; ///< Of a newly published package, while idle.
    QDate m_dia;               ///< On which the identification was last shown.
    std::vector<std::pair<QAction*, ItemDeMenu>> m_comandos;
    std::vector<std::pair<TBotao*, QAction*>> m_teclas;
    /// Type sizes and margins as they are at 1024×768; a larger window scales them.
    std::vector<std::pair<QWidget*, int>> m_letras;
    std::vector<std::pair<QLayout*, QMargins>> m_margens;
    double m_escala = 0;
    QTimer Timer1{this};

    QMenuBar* barraDeMenus = comLetra(15, cria<QMenuBar>("barraDeMenus"));
    QMenu* m_retaguarda = nullptr;
    QAction* menuOffLine = nullptr;
    TRotulo* lblSimulador = comLetra(14, cria<TRotulo>("lblSimulador"));
    TRotulo* pnlInContingencia = comLetra(14, cria<TRotulo>("pnlInContingencia", "NFC-e em contingência"));
    TRotulo* imgOnLine = comLetra(14, cria<TRotulo>("imgOnLine", "● ON-LINE"));
    TRotulo* imgOffLine = comLetra(14, cria<TRotulo>("imgOffLine", "● OFF-LINE"));

    TLetreiro* lblTitleGeral1 = comLetra(52, cria<TLetreiro>("lblTitleGeral1"));
    TLetreiro* lblTitle1_1 = comLetra(40, cria<TLetreiro>("lblTitle1_1"));
    TLetreiro* lblTitle2_1 = comLetra(32, cria<TLetreiro>("lblTitle2_1"));
    QFrame* pnlLetreiro = nullptr;

    ListaDeItens* listItems = comLetra(17, cria<ListaDeItens>("listItems"));
    QFrame* pnlEspera = nullptr;
    QLabel* imgParceiro = cria<TRotulo>("imgParceiro");
    TLetreiro* lblLoja = comLetra(36, cria<TLetreiro>("lblLoja", Qt::AlignHCenter));
    TLetreiro* lblDica = comLetra(19, cria<TLetreiro>("lblDica", Qt::AlignHCenter));
    TAlignEdit* edtCodigo = comLetra(26, cria<TAlignEdit>("edtCodigo", {.maximo = 90, .maiusculas = true}));

    QWidget* pnlLateral = nullptr;
    TRotulo* lblPapel = comLetra(14, cria<TRotulo>("lblPapel"));
    TLetreiro* lblUserName = comLetra(22, cria<TLetreiro>("lblUserName"));
    TLetreiro* lblVndNome = comLetra(22, cria<TLetreiro>("lblVndNome"));
    TLetreiro* lblVndLimite = comLetra(15, cria<TLetreiro>("lblVndLimite"));
    TLetreiro* lblDescTabPreco = comLetra(15, cria<TLetreiro>("lblDescTabPreco"));
    TLetreiro* lblItens = comLetra(30, cria<TLetreiro>("lblItens", Qt::AlignRight));
    TLetreiro* lblSubtotal = comLetra(30, cria<TLetreiro>("lblSubtotal", Qt::AlignRight));
    TRotulo* lblTipoAjuste = cria<TRotulo>("lblTipoAjuste", "Desconto");
    TLetreiro* lblAjuste = comLetra(30, cria<TLetreiro>("lblAjuste", Qt::AlignRight));
    TRotulo* lblTotal = comLetra(20, cria<TRotulo>("lblTotal"));
    TLetreiro* edtTot1 = comLetra(84, cria<TLetreiro>("edtTot1", Qt::AlignRight));
    TLetreiro* lblTrocoAnterior = comLetra(24, cria<TLetreiro>("lblTrocoAnterior", Qt::AlignRight));

    TLetreiro* lblCaixa = comLetra(14, cria<TLetreiro>("lblCaixa"));
    TRotulo* lblRelogio = comLetra(14, cria<TRotulo>("lblRelogio"));
};
