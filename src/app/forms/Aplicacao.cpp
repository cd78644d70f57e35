#include "app/forms/Aplicacao.h"

#include "app/ImpressoraConfigurada.h"
#include "app/Partida.h"
#include "app/forms/FormSplash.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "finance/forms/TelasFinanceiras.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "fiscal_files/TabelasOnLine.h"
#include "sales/forms/RegistroDeTelas.h"
#include "schema/forms/FormSuporteAtuBancoDados.h"
#include "stock/CodbarGradeCor.h"
#include "stock/FiltroDeProdutos.h"
#include "stock/forms/RegistroDeTelas.h"

bool Aplicacao::parte()
{
    RegistraTelasDeEstoque();
    RegistraTelasFinanceiras();
    RegistraTelasDeVendas();
    SessaoAtual().aposLogin = est_DesativaFiltroPesquisa;
    bool pronta = false;
    Protege([&] { pronta = carrega() && TFormLoginPaf(*m_caixa).exibe(); });
    return pronta;
}

bool Aplicacao::carrega()
{
    TFormSplash splash;
    splash.etapa("Lendo a configuração...");
    CarregaConfiguracao();
    est_ConfereCodBarGradeCor();

    splash.etapa("Acessando a Base de Dados...");
    AbreBancoCentral();
    if (EstaOnLine() && !ConfereBancoNaPartida(BancoCentral(), [] { AtualizaTabelasOnLine(BancoCentral()); }))
        return false;

    splash.etapa("Abrindo os arquivos off-line...");
    m_caixa = std::make_unique<Caixa>(BancoCentral());
    CarregaLoja(m_caixa->dmECF);
    InstalaImpressoraFiscal(*m_caixa);
    return true;
}
