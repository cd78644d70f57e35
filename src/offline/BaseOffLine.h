#pragma once

#include "offline/TabelasCadastro.h"
#include "offline/TabelasMovimento.h"
#include "platform/dbase/TabelaDbf.h"

/// The program folder's `off/`.
QString PastaOffLine();

/// The off-line store: the tables in `off/` that keep the shop selling while the server is down. Each write is on disk
/// when it returns; writes that belong together go in one group:
///
///     GrupoDeGravacao grupo(caixa.dmECF);
///     caixa.dmECF.venda.grava(cabecalho);
///     caixa.dmECF.movpdv.inclui({.codigo = cabecalho.codigo, .especie = "DN", .valor = 45_rs});
///     grupo.confirma();
class BaseOffLine : public PastaDbf {
public:
    explicit BaseOffLine(const QString& pasta = PastaOffLine());

    TabelaDbf<MovpdvDbf> movpdv{*this, "movpdv"};
    TabelaDbf<VendaDbf> venda{*this, "venda"};
    TabelaDbf<ItemDbf> itens{*this, "itens"};
    TabelaDbf<ItemFuncionarioDbf> itens_fu{*this, "itens_fu"};
    TabelaDbf<ReceberDbf> receber{*this, "receber"};
    TabelaDbf<RecCtDbf> rec_ct{*this, "rec_ct"};
    TabelaDbf<CreditoDbf> credito{*this, "credito"};
    TabelaDbf<EntregaDbf> entrega{*this, "entrega"};
    TabelaDbf<EcfOpDbf> ecfop{*this, "ecfop"};
    TabelaDbf<UltregDbf> ultreg{*this, "ultreg"};

    TabelaDbf<EstcodDbf> estcod{*this, "estcod"};
    TabelaDbf<TabPrecoDbf> tabpreco{*this, "tabpreco"};
    TabelaDbf<IpromocDbf> ipromoc{*this, "ipromoc"};
    TabelaDbf<PrecoPorQuantDbf> est_precoporquant{*this, "est_precoporquant"};
    TabelaDbf<EstsitDbf> estsit{*this, "estsit"};
    TabelaDbf<CodigoNomeDbf> grade{*this, "grade"};
    TabelaDbf<CodigoNomeDbf> cor{*this, "cor"};
    TabelaDbf<CodigoNomeDbf> funario{*this, "funario"};
    TabelaDbf<ClienteDbf> cliente{*this, "cliente"};
    TabelaDbf<CliSegtoDbf> clisegto{*this, "clisegto"};
    TabelaDbf<CliSegtoTabDbf> clisegtotab{*this, "clisegtotab"};
    TabelaDbf<PlanoveDbf> planove{*this, "planove"};
    TabelaDbf<AliqDbf> aliq{*this, "aliq"};
    TabelaDbf<AdmcDbf> admc{*this, "admc"};
    TabelaDbf<TefAdmcDbf> sys_tefadmc{*this, "sys_tefadmc"};
    TabelaDbf<ItemSeDbf> itemse{*this, "itemse"};
    TabelaDbf<UsuarioDbf> usuario{*this, "usuario"};
    TabelaDbf<FilialDbf> filiais{*this, "filiais"};

    /// The lines of one fiscal document, cancelled ones included.
    std::vector<ItemDbf> itensDoDocumento(int ecfcod, int coo);
    std::optional<EcfOpDbf> LocalizaEcfOp(int ecfcod, int coo);
    /// The codes that have a `movpdv` row not yet exported, oldest first.
    QList<int> processosPendentes();
    /// When the oldest of them took place.
    std::optional<QDateTime> pendenteDesde();
    /// Since when sales are in this till alone; none when the server has them all. What the last export sent stays
    /// pending until the next one confirms it, and does not count.
    std::optional<QDateTime> vendasSoAquiDesde();
    /// Notes that the server has every process up to this one.
    void anotaEnvio(int codigo);
    std::optional<VendaDbf> vendaDaNFCe(int serie, int numero);
    /// The highest NFC-e number of the series among the sales made here; 0 when there is none.
    int maiorNumeroNFCe(int serie);
    /// Keeps a sale's number for `maiorNumeroNFCe`, before its row is deleted.
    void guardaNumeroNFCe(const VendaDbf& venda);

    /// A register of `ultreg`; 0 when it has no row. Names ignore case and surrounding blanks.
    int LeUltreg(const QString& nome);
    void GravaUltreg(const QString& nome, int valor);
    /// Adds 1 to a counter and gives the result: "NVENDA" numbers the movements, "CONTROLE" the cash periods.
    int ProximoNumeroUltreg(const QString& nome);

    /// Leaves the .dbf files complete on disk without the journal. Nothing's safety depends on it: it is for when the
    /// program ends or the files are to be copied. Inside a group, both do nothing.
    void GravaTabelasDbf();
    /// The same, and lets go of the files. They open again by themselves, with their indexes kept.
    void FechaTabelasDbf();
};
