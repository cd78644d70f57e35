/*
 * Takes the program from configuration to an open till screen and undoes the global hooks at the
 * end. The start runs in two halves: carrega reads the settings, opens the database and builds the
 * Caixa and the Pdv on top of it, then, after the login, abreCaixa builds the main form and runs
 * the opening tasks. The halves share the three owned objects, each of which refers to the one
 * made before it.
 */
#include "app/forms/Aplicacao.h"

#include "app/ImpressoraConfigurada.h"
#include "app/Partida.h"
#include "app/dispositivos/CriaDispositivos.h"
#include "app/forms/FormSplash.h"
#include "app/forms/Retaguarda.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormPadraoECF.h"
#include "fiscal_devices/forms/DialogosTefNaTela.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"
#include "fiscal_devices/paf/RequisitoIX.h"
#include "fiscal_files/TabelasOnLine.h"
#include "nfce/GuardaNotas.h"
#include "nfe/forms/FormFisco_NfCon.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/itens/Restauracao.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "schema/forms/FormSuporteAtuBancoDados.h"
#include "stock/CodbarGradeCor.h"
#include "stock/FiltroDeProdutos.h"
#include "till_state/Manutencao.h"
#include "till_state/Modo.h"
#include "till_state/forms/FormLiberacaoSupervisorECF.h"

// The hooks capture references to the till, so they are cleared here, in the destructor's body,
// which runs before the members are destroyed.
Aplicacao::~Aplicacao()
{
    DefineGanchosDoCaixa({});
    DefineReacaoAConexaoPerdida({});
}

bool Aplicacao::parte(const QString& primeiroArgumento)
{
    // Comes before the menus are assembled in abreCaixa, which drop the entries whose screen is
    // not registered by then.
    RegistraTodasAsTelas();
    // The till does not exist yet; capturing this lets the function read m_caixa when it is
    // called, which must be after carrega has made it.
    RegistraListaDeNotasFiscais([this] { return m_caixa->ecf.CodigoEcf; });
    SessaoAtual().aposLogin = est_DesativaFiltroPesquisa;
    return Protege([&] {
        // The login is shown only if loading succeeded, as it needs the till. Either refusal
        // throws, which makes Protege, and so this method, answer false.
        if (!carrega(primeiroArgumento) || !TFormLoginPaf(*m_caixa).exibe())
            throw Abortado();
        abreCaixa();
    });
}

bool Aplicacao::carrega(const QString& primeiroArgumento)
{
    TFormSplash splash;
    splash.etapa("Lendo a configuração...");
    CarregaConfiguracao();
    est_ConfereCodBarGradeCor();
    if (ConfigInteira("COMPRAPORT") == 0)
        splash.etapa("Portador para compra não configurado.");

    splash.etapa("Acessando a Base de Dados...");
    const QString falha = AbreBancoCentral();
    // The check applies to the central database, so off-line it is skipped and start-up goes on.
    if (EstaOnLine() && !ConfereBancoNaPartida(BancoCentral(), [] { AtualizaTabelasOnLine(BancoCentral()); }))
        return false;

    splash.etapa("Abrindo os arquivos off-line...");
    // Made before the off-line notice and the loading of the store, since both read its dmECF. The
    // fiscal printer waits until the store is loaded.
    m_caixa = std::make_unique<Caixa>(BancoCentral());
    if (!EstaOnLine())
        AvisaModoOffLine(m_caixa->dmECF, falha);
    CarregaLoja(m_caixa->dmECF);
    InstalaImpressoraFiscal(*m_caixa);
    m_pdv = std::make_unique<Pdv>(*m_caixa);
    ConfiguraCaixa(*m_pdv, primeiroArgumento);
    // Needs both m_caixa and m_pdv, to which the hooks keep references.
    ligaGanchos();
    splash.etapa("CARREGANDO OS REGISTROS EXIGIDOS NO REQUISITO IX DO PAF-ECF...");
    // Has a Protege of its own, so a failure to make this file does not stop the start.
    Protege([] { GeraArquivoRequisitoIX(); });
    return true;
}

void Aplicacao::ligaGanchos()
{
    Caixa& caixa = *m_caixa;
    caixa.pedeLiberacao = TFormLiberacaoSupervisorECF::pede;
    caixa.ecf.reiniciaPDV = [this] { ReiniciaPDV(*m_pdv); };
    caixa.ecf.exportaMovimento = [&caixa] { ExportaMovimento(caixa, false); };
    DefineReacaoAConexaoPerdida([&caixa] { AtivaModoOffLine(caixa); });
    DefineGanchosDoCaixa({.caixaAberto = [&caixa] { return caixa.controle() != 0; },
                          .abreMenuFiscal = [&caixa] { AbreMenuFiscal(caixa); }});
}

void Aplicacao::abreCaixa()
{
    Pdv& pdv = *m_pdv;
    Caixa& caixa = pdv.caixa;
    m_formPrin = std::make_unique<TFormPrin>(pdv);
    MontaRetaguarda(*m_formPrin);
    // Each task below has its own Protege, so one that fails does not take the following ones with
    // it.
    m_formPrin->abre([&] {
        // None of these may keep the till from selling.
        Protege([&] { pdv.dispositivos = CriaDispositivos(caixa, DialogosTefNaTela()); });
        // An interrupted closing is concluded before the till is reset and before a restoration is
        // offered, so those two steps meet a sale that is already settled if it could be.
        Protege([&] { ConcluiFechamentoInterrompido(pdv); });
        Protege([&] { AvisaCancelamentoInterrompido(caixa); });
        Protege([&] { AtualizaBaseOffLine(caixa, true); });
        // After the package, which is what names the store and its certificate.
        if (caixa.ModoNFCe)
            Protege([&] {
                pdv.NFCeCaixa.Inicializa();
                pdv.NFCeCaixa.avisaDoVencimento();
            });
        Protege([] { AvisaGuardaNotasIncompleta(); });
        Protege([&] { ReiniciaPDV(pdv); });
        Protege([&] { OfereceRestauracao(pdv); });
    });
}
