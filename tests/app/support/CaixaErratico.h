#pragma once

#include "app/support/Conciliacao.h"
#include "app/support/TesteNoBalcao.h"
#include "platform/Formatos.h"

#include <random>

/// Dice that fall the same way for the same seed, on any machine.
class Sorte {
public:
    explicit Sorte(int semente)
        : m_gerador(semente)
    {
    }

    /// From 0 to `limite` - 1.
    int ate(qsizetype limite) { return int(m_gerador() % limite); }
    bool chance(int porCento) { return ate(100) < porCento; }
    QString um(const QStringList& opcoes) { return opcoes.at(ate(opcoes.size())); }
    /// An amount as it is typed, from 0,01 to that many reais.
    QString quantia(int reais) { return CurrToStr2(Currency::deInteiro(1 + ate(reais * 100), 2)); }

private:
    std::mt19937 m_gerador;
};

/// Mostly says yes, and keeps a diary of all that was done, asked and shown.
class OperadorErratico : public OperadorRoteirizado {
public:
    explicit OperadorErratico(Sorte& sorte)
        : m_sorte(sorte)
    {
    }

    void atencao(const QString& texto) override;
    void informa(const QString& texto) override { anota("informa: " + texto); }
    void erro(const QString& texto) override;
    void notifica(const QString& texto) override { informa(texto); }
    bool pergunta(const QString& texto, bool padrao) override;
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override;
    int liberacaoSupervisor(const QString& mensagem) override;
    std::optional<QString> motivo(int) override { return "Cliente desistiu da compra"; }

    void anota(const QString& texto) { diario << texto.simplified(); }
    /// True that often, and never once the cashier has settled down.
    bool hesita(int porCento) { return !ajuizado && m_sorte.chance(porCento); }

    bool ajuizado = false;
    QStringList diario;
    QStringList falhas; ///< Messages that no order of keys should bring about.

private:
    Sorte& m_sorte;
};

/// A cashier who does ordinary things in no sensible order, and backs out of any dialog. The seed decides everything:
/// the fiscal document, the card client, the shop's settings and each key.
class CaixaErratico : public TesteNoBalcao {
protected:
    explicit CaixaErratico(int semente, int caixas = 1);
    void TearDown() override;

    void abreALoja();
    void trabalha(int acoes);
    /// Brings everything back, ends the sale under way, closes the register, exports and sends the pending notes.
    void encerraODia();

    QStringList pastas() const;

    const bool comNFCe;
    FeitoNoEscritorio escritorio;

private:
    enum class Quando { Sempre, OffLine, Fechado, Aberto, Livre, EmVenda };
    struct Acao {
        const char* nome;
        Quando quando;
        int peso;
        Passo faz;
    };

    /// Nobody looks at these screens, and painting them would take much of the day.
    struct SemPintura : QObject {
        bool eventFilter(QObject*, QEvent* evento) override
        {
            return evento->type() == QEvent::Paint || evento->type() == QEvent::UpdateRequest;
        }
    };

    QMap<QString, QString> sorteiaParametros();
    void criaDavs();
    void criaContas();

    std::vector<Acao> repertorio();
    bool cabe(Quando quando);
    void lancaItem();
    void cancelaVendaFechada(const QString& itemDeMenu);
    void cortaOCabo(bool corta);
    void alternaServidor();
    void alternaSefaz();
    void alternaImpressora();
    void atualizaStatus();
    void mudaNaRetaguarda();
    void vaiAoCaixa(int caixa);
    struct VendaDoCaixa {
        int codigo = 0; ///< Central.
        FeitoNoEscritorio::Venda noCaixa;
    };
    std::optional<VendaDoCaixa> vendaNoEscritorio(bool semDocumento = false);
    void cancelaNoEscritorio();
    void trocaClienteNoEscritorio();
    void substituiItemNoEscritorio();

    template <class Form>
    void naTela(const Passo& tentativa, int desistencia = 12);
    void aprendeItens();
    void aprendePagamento();
    void aprendeCartoes();
    void aprendeOperacoesDeCaixa();
    void escolheEspecie();
    void digita(const QString& teclas);
    void confirma(const QString& teclas = {});
    void desce(int linhas);

    Caixa& caixa() { return programa->pdv().caixa; }
    RedeDeCartoes& rede() { return redeDo(m_caixa); }
    RedeDeCartoes& redeDo(int caixa) { return std::next(cartoes.begin(), caixa - 1)->rede; }

    const Operadora m_operadora;
    SemPintura m_semPintura;
    Sorte m_sorte;
    OperadorErratico m_operador{m_sorte};
    UsaOperador m_emUso{m_operador};
    const int m_caixas;
    int m_caixa = 1;
    bool m_semCabo = false;
    std::map<int, std::map<int, int>> m_vendaDoCartao; ///< By till and the card transaction's number.
};
