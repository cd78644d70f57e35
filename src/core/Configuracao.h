#pragma once

#include "core/Embaralhador.h"
#include "core/IniEmbaralhado.h"
#include "platform/Banco.h"

#include <QMap>

// The parameters of `config.ini` in the program folder. Keys ignore case, and a missing key reads as empty.

QString LerConfig(const QString& chave);
/// A switch is on only with the exact text "TRUE".
bool ConfigLigada(const QString& chave);
/// What people write for one: TRUE, Sim, S, FALSE, Não, N... A comment may follow. Nothing for any other text.
std::optional<bool> InterruptorDigitado(const QString& texto);
int ConfigInteira(const QString& chave);
Currency ConfigValor(const QString& chave);

/// Writes the parameters to the file, readable by its owner only, and puts them in force.
void GravaConfig(const QMap<QString, QString>& parametros);
void GravaConfig(const QString& chave, const QString& valor);
QString ArquivoDeConfiguracao();
/// The parameters as they stand in a folder's file.
IniEmbaralhado ConfigIni(const QString& pasta);

/// The central database: keys `BancoServidor`, `BancoPorta`, `BancoNome` and `BancoUsuario`.
EnderecoBanco EnderecoDoBancoCentral();
/// Makes this program folder a till of that store in that database.
void ConfiguraInstalacao(const EnderecoBanco& banco, int filial);

/// The folder that the shop's machines share, ending in "/"; empty when there is none. It is `PATHSERVIDOR`, else key
/// `PathOnLine` of section `OUTROS`, else `PATHONLINE`.
QString PegaPathOnLine();

/// Replaces this machine's parameters by those of the shared folder's `config.ini`, when there is one. A damaged
/// shared file throws and changes nothing.
void AtualizaConfigDaPastaOnLine();

/// The parameters that many areas read, typed.
class tConfig {
public:
    /// Reads the file again. It is otherwise read once, at the first use.
    static void Carrega();

    // The installation
    static int IdEstabelecimento() { return ConfigInteira("IdEstabelecimento"); } ///< Its branch code.
    static bool ModoAtacado() { return ConfigLigada("MODATACADO"); }
    static bool UsaVendedor() { return ModoAtacado() || EcfVendor(); }
    static QString PastaImagens();

    // The till
    static int EcfTipoEmissaoFiscal()
    {
        return ConfigInteira("EcfTipoEmissaoFiscal");
    } ///< 4 NFC-e, 5 no fiscal document.
    static int EcfComprovanteTroca() { return ConfigInteira("EcfComprovanteTroca"); }
    static bool EcfEmissaoIncondicionalCredito() { return ConfigLigada("EcfEmissaoIncondicionalCredito"); }
    static bool EcfEmitirCarne() { return ConfigLigada("EcfEmitirCarne"); }
    static bool EcfEmitirDuplicata() { return ConfigLigada("EcfEmitirDuplicata"); }
    static bool EcfPlanoVeAtivo() { return ConfigLigada("Ecf_PlanoVeAtivo"); }
    static bool EcfVendor() { return ConfigLigada("Ecf_Vendor"); }
    static bool EcfUsoOffLine() { return ConfigLigada("EcfUsoOffLine"); }
    static bool EcfSolicitarSupDescAcresRecebimento() { return ConfigLigada("EcfSolicitarSupDescAcresRecebimento"); }
    /// A supervisor releases each discount, and the cash operations.
    static bool EcfSupOp() { return ConfigLigada("ECF_SUPOP"); }
    static bool EcfBloqueioCliVencido() { return ConfigLigada("EcfBloqueioCliVencido"); }
    static bool EcfBloqueioCliBloq() { return ConfigLigada("EcfBloqueioCliBloq"); }
    static bool EcfInformarNumInterno() { return ConfigLigada("EcfInformarNumInterno"); }
    static bool EcfVerao() { return ConfigLigada("ecf_verao"); }
    static bool BarRestPerguntaSeTemAcres() { return ConfigLigada("BarRestPerguntaSeTemAcres"); }
    static bool BarRestLancamentoSimplificado() { return ConfigLigada("BarRestLancamentoSimplificado"); }
    static bool PdvOcultarAcresReimprimirVenda() { return ConfigLigada("PdvOcultarAcresReimprimirVenda"); }
    static Currency PdvAcresAuto() { return ConfigValor("PdvAcresAuto"); }  ///< A percentage.
    static bool PdvGerarBoleto() { return ConfigLigada("PdvGerarBoleto"); } ///< The till offers boletos.
    // The largest discounts, as percentages; `LimitesDescontoDaLoja` says what they allow.
    static Currency PdvDescMaxVnd() { return ConfigValor("PdvDescMaxVnd"); }
    static Currency PdvDescMaxItem() { return ConfigValor("PdvDescMaxItem"); }
    /// A product's subgroup may allow a discount of its own.
    static bool EstDescMaxItemSubgrupo() { return ConfigLigada("EstDescMaxItemSubgrupo"); }
    static int PdvNMaxParcela() { return ConfigInteira("PdvNMaxParcela"); }
    static int PdvNDias() { return ConfigInteira("PdvNDias"); }
    static int GrCodigoContaEcf() { return ConfigInteira("GrCodigoContaEcf"); }
    static bool DevSemCupom() { return ConfigLigada("DevSemCupom"); }
    /// For this run only.
    static void SetDevSemCupom(bool ligado);

    // Cards
    static int EcfTefOperadora()
    {
        return ConfigInteira("EcfTefOperadora");
    } ///< 0 or 1 file exchange, 3 Cappta, 4 Scope.
    /// Who finances instalments: 1 the administrator, 2 the store, 0 the operator chooses.
    static int EcfTefGeralTipoParcelamento() { return ConfigInteira("EcfTefGeralTipoParcelamento"); }
    static int TefMaxParcelas() { return std::max(1, ConfigInteira("TefMaxParcelas")); }
    static bool TefHabDebParcelado() { return ConfigLigada("TefHabDebParcelado"); }
    static QString GetCardEmpresa() { return LerConfig("GetCardEmpresa"); }
    static QString GetCardFilial() { return LerConfig("GetCardFilial"); }
    static int TefScopeCupomResumido() { return ConfigInteira("TefScopeCupomResumido"); }

    // Products and stock
    static bool AtTabPreco() { return ConfigLigada("AtTabPreco"); }
    static bool EstEmbalagemPorItem() { return ConfigLigada("EstEmbalagemPorItem"); }
    static bool EstGradeCor() { return ConfigLigada("Est_GradeCor"); }
    static bool EstLote() { return ConfigLigada("EST_LOTE"); }
    static bool EstLoteNegativo() { return ConfigLigada("Est_LoteNegativo"); }
    static bool EstLoteVencidoBloquear() { return ConfigLigada("EstLoteVencidoBloquear"); }
    static bool EstEstoqueDeposito() { return ConfigLigada("EST_ESTOQUEDEPOSITO"); }
    static bool EstQuantLoc() { return ConfigLigada("EST_QUANTLOC") && EstEstoqueDeposito(); }
    static bool EstCodAux() { return ConfigLigada("EstCodAux"); }
    static bool EstComissaoItem() { return ConfigLigada("EstComissaoItem"); }
    static bool EstInfoFabricItem() { return ConfigLigada("Est_InfoFabricItem"); }
    static bool EstInfoFornecItem() { return ConfigLigada("EstInfoFornecItem"); }
    static bool EstInfoLoc() { return ConfigLigada("Est_InfoLoc"); }
    static bool EstArtigo() { return ConfigLigada("EstArtigo"); }
    static bool EstIndexador() { return ConfigLigada("Est_Indexador"); }
    static bool EstNoBalanca() { return ConfigLigada("EstNoBalanca"); }
    static bool EstCtrlConsumoItem() { return ConfigLigada("EstCtrlConsumoItem"); }
    static bool NaoCalcQuantTipo01() { return ConfigLigada("NaoCalcQuantTipo01"); }
    static bool AtivaPesqRapidaConsModular() { return ConfigLigada("AtivaPesqRapidaConsModular"); }
    static int TipoIntegracaoFiscal() { return ConfigInteira("TipoIntegracaoFiscal"); }

    // Purchasing
    static bool CompraCustoPorFilial() { return ConfigLigada("CompraCustoPorFilial"); }
    static bool CompraFormarPrecoVendaComImpostos() { return ConfigLigada("CompraFormarPrecoVendaComImpostos"); }
    static bool CompraDeduzCreditoPrecific() { return ConfigLigada("CompraDeduzCreditoPrecific"); }
    static bool CompraOpAtuCusto() { return ConfigLigada("CompraOpAtuCusto"); }

    // Orders, DAV and services
    static bool AtPedInfoRep() { return ConfigLigada("AtPedInfoRep"); }
    static bool AtImpedirVndEstNeg() { return ConfigLigada("AtImpedirVndEstNeg"); }
    static bool AtPermiteItemCustoMaiorVenda() { return ConfigLigada("AtPermiteItemCustoMaiorVenda"); }
    static bool AtAlterVendPed() { return ConfigLigada("At_AlterVendPed"); }
    static bool AtAlterVendPedFechadoSup() { return ConfigLigada("At_AlterVendPedFechadoSUP"); }
    static bool AtImpressaoConfiguradaPedido() { return ConfigLigada("AtImpressaoConfiguradaPedido"); }
    static bool AFVAtivo() { return ConfigLigada("AFVAtivo"); }
    /// A DAV names no location, so its goods leave the store where the deposit is kept by location.
    static bool DavAtuEstDep() { return ConfigLigada("Dav_AtuEstDep") && EstEstoqueDeposito() && !EstQuantLoc(); }
    static bool DavEmbalagemProdAcab() { return ConfigLigada("Dav_EmbalagemProdAcab"); }
    /// An order's prints and invoice have net prices, in place of its discounts.
    static bool PedidoComPrecoLiquido() { return ConfigLigada("AtNoDescImpressao"); }
    static bool NaoGeraNFeBonificacao() { return ConfigLigada("NaoGeraNFeBonificacao"); }
    static bool Servico() { return ConfigLigada("Servico"); }
    static bool AtivaSeTempoTamanho() { return ConfigLigada("AtivaSeTempoTamanho"); }
    static bool OsVincularModeloCadastro() { return ConfigLigada("OsVincularModeloCadastro"); }
    static bool AtPedDep() { return ConfigLigada("AtPedDep") && EstEstoqueDeposito() && !EstQuantLoc(); }
    /// The kind of serviced item: 0 none, 1 vehicles, 2 animals.
    static int ServCtrl() { return Servico() ? ConfigInteira("ServCtrl") : 0; }
    static QString NomeItemSe();
    static QString NomeItensSe();

    // Customers and receivables
    static int SegtoPadrao() { return ConfigInteira("SegtoPadrao"); }
    // The bearers of what is charged on account and by cheque.
    static int PortadorDaCarteira() { return ConfigInteira("PORTCC"); }
    static int PortadorDoCheque() { return ConfigInteira("PORTCH"); }
    static int RecCarencia() { return ConfigInteira("RecCarencia"); } ///< Days of grace.
    static Currency RecMulta() { return ConfigValor("RecMulta"); }    ///< A percentage.
    static Currency RecJuros() { return ConfigValor("RecJuros"); }    ///< A percentage a day.
    static int RecCarenciaParaBloqueio() { return ConfigInteira("RecCarenciaParaBloqueio"); }

    // Fiscal documents
    /// The shop is a manufacturer, which sells its own production.
    static bool Industria();
    /// An order's unpaid instalments are evened out to its invoice.
    static bool ParcelasSeguemNFe() { return NFLumarel(); }
    /// ICMS substitution for another state is at one rate, whatever the state's own.
    static bool AliquotaDeStFixa() { return NFLumarel(); }
    static QString NfeSerie();
    /// The series left out of all NFC-e work.
    static QList<int> SeriesForaNFCe();
    static bool FiscalDesabVerificacaoSPED() { return ConfigLigada("FiscalDesabVerificacaoSPED"); }
    static bool GuardaNotasNFCe() { return ConfigLigada("GuardaNotasNFCe"); }
    static bool GuardaNotasNFe() { return ConfigLigada("GuardaNotasNFe"); }
    static bool GuardaNotasCompras() { return ConfigLigada("GuardaNotasCompras"); }
    static QString EmailGuardaNotas() { return LerConfig("EmailGuardaNotas"); }
    static QString SenhaGuardaNotas() { return LerConfig("SenhaGuardaNotas"); }
    static bool GuardaNotasConfigurada() { return !EmailGuardaNotas().isEmpty() && !SenhaGuardaNotas().isEmpty(); }

private:
    static bool NFLumarel() { return ConfigLigada("NFLumarel"); }
};
