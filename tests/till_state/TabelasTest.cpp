/*
 * Checks the till's local DBF tables: their format on disk, the upgrade of older layouts, field
 * limits, lookups, groups of writes, locks and the purge of old rows. Many tests write through
 * base and read through a second BaseOffLine, which has to rely on what reached the disk. Groups
 * left without confirma are undone, and the clock is moved where the result depends on the date.
 */
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "till_state/Manutencao.h"
#include "till_state/RotinasCaixa.h"
#include "till_state/support/TesteComCaixa.h"

using testing::ElementsAre;

namespace {

using Tabelas = TesteComCaixaSemBanco;

// Takes one field from each row. The result holds copies, so linhas may be a temporary.
template <class L, class T>
std::vector<T> coluna(const std::vector<L>& linhas, T L::*campo)
{
    const auto valores = linhas | std::views::transform(campo);
    return {valores.begin(), valores.end()};
}

/// `cor` as an older program wrote it, and with a column of somebody else's.
struct CorAntiga : LinhaDbf {
    QString nome;
    QString alheio;

    static const ColunasDbf& colunas()
    {
        // There is no code column, and the name has only 5 characters; the current layout has to
        // add the one and widen the other.
        static const ColunasDbf lista = {{"NOME", &CorAntiga::nome, 5}, {"ALHEIO", &CorAntiga::alheio, 3}};
        return lista;
    }
};

/// `entrega` up to version 1.9.0.
struct EntregaAntiga : LinhaDbf {
    int nvenda = 0;
    QString tel1;
    QString complemento;

    static const ColunasDbf& colunas()
    {
        // DBF limits column names to 10 characters, hence COMPLEMENT. The widths of 15 and 30 are
        // each one short of the values that the test adds later.
        static const ColunasDbf lista = {{"NVENDA", &EntregaAntiga::nvenda},
                                         {"TEL1", &EntregaAntiga::tel1, 15},
                                         {"COMPLEMENT", &EntregaAntiga::complemento, 30}};
        return lista;
    }
};

TEST_F(Tabelas, AnotherProgramReadsThem)
{
    // 253 letters and 11 more characters make 264, over the 254 that a DBF character field holds,
    // with accents and a line break included.
    const QString obs = QString("ç").repeated(253) + " linha\ndois";
    // The script counts the files in the folder, so each table needs to have one by now.
    CompactaBaseOffLine(base);
    // Sale 1 is added and deleted at once: the other reader must skip it, as the script accepts
    // exactly one sale.
    base.venda.apaga(base.venda.inclui({.codigo = 1}));
    base.venda.inclui({.codigo = 2,
                       .descacres = -5.125_rs,
                       .cancelado = QDateTime({2026, 12, 31}, {23, 59, 58}),
                       .davpres = {12, 112},
                       .obs = obs,
                       .entrega = true,
                       .nfce_motivo = "Rejeição"});
    base.receber.inclui({.transf = true, .vencto = QDate(2027, 1, 5)});

    const Execucao lido = Executa("/usr/bin/python3",
                                  {"-X", "utf8", "-c", R"(
import dbfread, glob, sys
t = {f.split('/')[-1]: list(dbfread.DBF(f)) for f in glob.glob(sys.argv[1] + '*.dbf')}
[v], [r] = t['venda.dbf'], t['receber.dbf']
print(len(t), *(v[c] for c in 'CODIGO DESCACRES CANCELADO DAVPRES ENTREGA NFCE_MOTIV'.split()), r['TRANSF'], r['VENCTO']))",
                                   base.caminho()});
    // The errors are joined to the output, so that a failure of the script shows its reason. True
    // reads as S in one column and as 1 in the other.
    EXPECT_EQ(lido.saida + lido.erros,
              QString("%1 2 -5.125 31/12/2026 23:59:58 ;12;112 S Rejeição 1 2027-01-05\n").arg(base.tabelas().size()));

    const VendaDbf venda = BaseOffLine().venda.ultima().value();
    EXPECT_EQ(venda.obs, obs);
    EXPECT_THAT(venda.davpres, ElementsAre(12, 112));
    EXPECT_FALSE(venda.nfce_dthora.isValid());
}

TEST_F(Tabelas, MissingColumnsAreAddedAndUnknownOnesKept)
{
    {
        // The block closes the old folder object before the new layout opens the same files.
        PastaDbf antiga(base.caminho());
        TabelaDbf<CorAntiga>(antiga, "cor").inclui({.nome = "AZUL", .alheio = "xyz"});
    }
    BaseOffLine nova;
    // The new name has 12 characters and the old column 5, so the change works only if the column
    // was widened.
    nova.cor.alteraOnde(&CodigoNomeDbf::nome, "AZUL", [](auto& cor) { cor.codigo = 4, cor.nome += " MARINHO"; });
    EXPECT_EQ(nova.cor.localiza(&CodigoNomeDbf::codigo, 4).value().nome, "AZUL MARINHO");
    // Read again through the old layout, the column that the program does not know still has its
    // value after the row was rewritten.
    EXPECT_EQ(TabelaDbf<CorAntiga>(nova, "cor").ultima()->alheio, "xyz");
}

TEST_F(Tabelas, AnEarlierVersionsDeliveriesAreKeptAndTheirFieldsWiden)
{
    {
        PastaDbf antiga(base.caminho());
        TabelaDbf<EntregaAntiga>(antiga, "entrega").inclui({.nvenda = 7, .tel1 = "3333-4444", .complemento = "AP 12"});
    }
    const QString complemento = "ED. SOLAR DAS PALMEIRAS AP 1204";
    BaseOffLine nova;
    // The telephone has 16 characters for a column of 15, and the complement 31 for one of 30.
    nova.entrega.inclui({.nvenda = 8, .tel1 = "(011) 98765-4321", .complemento = complemento});
    const auto lidas = BaseOffLine().entrega.todas();
    EXPECT_THAT(coluna(lidas, &EntregaDbf::nvenda), ElementsAre(7, 8));
    EXPECT_THAT(coluna(lidas, &EntregaDbf::tel1), ElementsAre("3333-4444", "(011) 98765-4321"));
    EXPECT_THAT(coluna(lidas, &EntregaDbf::complemento), ElementsAre("AP 12", complemento));
}

TEST_F(Tabelas, ATextIsCutButANumberOrAHashIsRefused)
{
    // The amount uses the field's full width. One more digit, in the next amount, is refused,
    // since a number cut short would be a wrong one.
    base.movpdv.inclui({.valor = -9'999'999'999.9999_rs, .motivo = QString(40, 'm')});
    EXPECT_EQ(base.movpdv.ultima()->motivo, QString(25, 'm'));
    EXPECT_THAT(falhaDe([&] { base.movpdv.inclui({.valor = -10'000'000'000_rs}); }), Contem("VALOR"));
    // A cut hash would never match again, so it is refused, unlike the text of motivo, which is
    // shortened to 25.
    EXPECT_THAT(falhaDe([&] { base.cliente.inclui({.senha = QString(255, 'h')}); }), Contem("SENHA"));
    // Only the first row counts: a refused one must leave nothing in its table.
    EXPECT_EQ(base.movpdv.quantidade() + base.cliente.quantidade(), 1);
}

TEST_F(Tabelas, LookupsFollowEditsDeletionsAndUndoneGroups)
{
    for (const int codigo : {1, 2, 1, 3})
        base.movpdv.inclui({.codigo = codigo, .valor = base.movpdv.quantidade()});
    const auto valoresDe = [&](int codigo) {
        return coluna(base.movpdv.onde(&MovpdvDbf::codigo, codigo), &MovpdvDbf::valor);
    };
    EXPECT_THAT(base.processosPendentes(), ElementsAre(1, 2, 3));

    MovpdvDbf desfeita;
    GrupoDeGravacao grupo(base);
    // The row with amount 1 moves from code 2 to code 1, so code 1 now has the amounts 0, 1 and 2.
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, 2, [](MovpdvDbf& linha) { linha.codigo = 1; });
    {
        // The inner group deletes those three and adds the 9, which is visible inside it. It ends
        // without confirma, so the three return and the 9 goes, while the outer group's change
        // stays.
        GrupoDeGravacao interno(base);
        base.movpdv.apagaOnde(&MovpdvDbf::codigo, 1);
        desfeita = base.movpdv.inclui({.codigo = 1, .valor = 9});
        EXPECT_THAT(valoresDe(1), ElementsAre(9));
    }
    base.movpdv.inclui({.chavepri = 70, .codigo = 4});
    // Another reader still finds code 2, because the outer group has not been confirmed.
    EXPECT_TRUE(BaseOffLine().movpdv.existe(&MovpdvDbf::codigo, 2));
    grupo.confirma();

    EXPECT_THAT(valoresDe(1), ElementsAre(0, 1, 2));
    // Code 2 became 1, and code 4 is not pending, as its row was given a chavepri.
    EXPECT_THAT(base.processosPendentes(), ElementsAre(1, 3));
    // This row existed only in the undone group; saving it must fail and not write over whatever
    // took its place.
    EXPECT_THAT(falhaDe([&] { base.movpdv.grava(desfeita); }), Contem("não existe mais"));

    // Another program's change is seen.
    BaseOffLine().movpdv.inclui({.codigo = 1, .valor = 8});
    EXPECT_THAT(valoresDe(1), ElementsAre(0, 1, 2, 8));
}

TEST_F(Tabelas, PackingDropsDeletedRowsAndSkipsATableWithoutAny)
{
    MovpdvDbf primeira = base.movpdv.inclui({.codigo = 1});
    base.movpdv.inclui({.codigo = 2});
    // With no deleted row there is nothing to gain, so the table is not rewritten.
    EXPECT_FALSE(base.movpdv.compacta());
    const qint64 tamanho = QFileInfo(base.caminho() + "movpdv.dbf").size();
    base.movpdv.apaga(primeira);
    EXPECT_TRUE(base.movpdv.compacta());
    EXPECT_LT(QFileInfo(base.caminho() + "movpdv.dbf").size(), tamanho);
    // Packing moves the rows, so a row object from before must not be written at its old position.
    EXPECT_THAT(falhaDe([&] { base.movpdv.grava(primeira); }), Contem("não existe mais"));
    EXPECT_THAT(coluna(BaseOffLine().movpdv.todas(), &MovpdvDbf::codigo), ElementsAre(2));
}

TEST_F(Tabelas, AHeldTableIsWaitedForUntilTheOperatorGivesUp)
{
    // The counter's name is taken without regard to spaces or case: this call and the one for
    // NVENDA below draw from the same sequence, 1 and then 2.
    EXPECT_EQ(base.ProximoNumeroUltreg(" nvenda"), 1);
    Descritor outroPrograma(base.caminho() + "ultreg.dbf");
    // ASSERT ends the test here, since without the lock the operator would be asked nothing.
    ASSERT_TRUE(outroPrograma.trava());
    operador.escolhera("Não é possível editar \"ultreg\".", OpcaoEscolhida{0});
    // No choice means that the operator gives up, which turns the wait into an error.
    operador.escolhera("para tentar novamente.", std::nullopt);
    EXPECT_THAT(falhaDe([&] { base.ProximoNumeroUltreg("NVENDA"); }), Contem("em uso"));
    outroPrograma.destrava();
    // The failed attempt used up no number.
    EXPECT_EQ(base.ProximoNumeroUltreg("NVENDA"), 2);
}

TEST_F(Tabelas, FiscalDocumentsAreToldApartByPrinterAndSeries)
{
    base.itens.inclui({.item = 1, .ecfcod = 0, .ecfcoo = 5});
    base.itens.inclui({.item = 2, .ecfcod = 3, .ecfcoo = 5});
    // Both rows have document number 5, so the printer's code has to tell them apart.
    EXPECT_THAT(coluna(base.itensDoDocumento(3, 5), &ItemDbf::item), ElementsAre(2));
    for (const auto& [serie, numero] : {std::pair(1, 118), {2, 500}, {1, 9}, {0, 0}})
        base.venda.inclui({.nfce_num = numero, .nfce_ser = serie});
    // The highest number counts, not the last one added, which is 9; the 500 belongs to another
    // series. A series without sales gives 0.
    EXPECT_EQ(base.maiorNumeroNFCe(1), 118);
    EXPECT_EQ(base.maiorNumeroNFCe(3), 0);
}

TEST_F(Tabelas, ThePurgeKeepsWhatIsRecentUnexportedOrOfTheOpenPeriod)
{
    // The limit lies between these two ages: 7 days is old enough to go and 5 is not.
    const QDateTime velho = Agora().addDays(-7), recente = Agora().addDays(-5);
    StatusCaixaAberto(caixa, 9);
    // Period 9 is open. Code 1 goes; 2 stays whole because one of its rows has chavepri -1; 3 is
    // recent; 4 is of the open period. Code 5 also has -1 but no dtstatus, and goes, as does 6,
    // marked semCentral.
    const MovpdvDbf movimento[] = {
        {.chavepri = 5, .codigo = 1, .controle = 8, .dtstatus = velho},
        {.chavepri = -1, .codigo = 2, .controle = 8, .dtstatus = velho},
        {.chavepri = 5, .codigo = 2, .controle = 8, .dtstatus = velho},
        {.chavepri = 5, .codigo = 3, .controle = 8, .dtstatus = recente},
        {.chavepri = 5, .codigo = 4, .controle = 9, .dtstatus = velho},
        {.chavepri = -1, .codigo = 5, .controle = 8},
        {.chavepri = MovpdvDbf::semCentral, .codigo = 6, .controle = 8, .dtstatus = velho},
    };
    for (const auto& linha : movimento)
        base.movpdv.inclui(linha);
    for (int codigo = 1; codigo <= 5; ++codigo) {
        // Codes 1 to 5 get the numbers 119 down to 115, so the highest belongs to sale 1, which
        // the purge removes.
        base.venda.inclui({.codigo = codigo, .nfce_num = 120 - codigo, .nfce_ser = 4});
        base.entrega.inclui({.nvenda = codigo});
        base.itens.inclui({.nvenda = codigo, .codigo = codigo == 3 ? 0 : 7});
        base.receber.inclui({.codigo = codigo});
        base.rec_ct.inclui({.codigo = codigo});
        base.itens_fu.inclui({.codigo = codigo});
        base.credito.inclui({.nvenda = codigo});
        base.ecfop.inclui(
            {.coo = codigo, .data = codigo == 2 ? QDateTime() : velho, .transf = codigo == 3 ? "0" : "1"});
    }

    LimpaBaseOffLine(base);
    EXPECT_THAT(coluna(base.movpdv.todas(), &MovpdvDbf::codigo), ElementsAre(2, 2, 3, 4));
    // The tables that belong to a sale follow the movement: whatever code stays there keeps its
    // rows here.
    for (const auto& restantes :
         {coluna(base.venda.todas(), &VendaDbf::codigo), coluna(base.entrega.todas(), &EntregaDbf::nvenda),
          coluna(base.receber.todas(), &ReceberDbf::codigo), coluna(base.rec_ct.todas(), &RecCtDbf::codigo),
          coluna(base.itens_fu.todas(), &ItemFuncionarioDbf::codigo),
          coluna(base.credito.todas(), &CreditoDbf::nvenda)})
        EXPECT_THAT(restantes, ElementsAre(2, 3, 4));
    // Sale 3 stays, but its item has product code 0 and goes.
    EXPECT_THAT(coluna(base.itens.todas(), &ItemDbf::nvenda), ElementsAre(2, 4));
    // Rows 1 and 2 go, the second of them without a date. Row 3, marked 0, stays, and so do 4 and
    // 5 after it.
    EXPECT_THAT(coluna(base.ecfop.todas(), &EcfOpDbf::coo), ElementsAre(3, 4, 5));
    EXPECT_EQ(base.maiorNumeroNFCe(4), 119) << "the series goes on from a sale that is gone";

    // Old rows are looked for once a day.
    base.movpdv.inclui(movimento[0]);
    // This purge falls on the same day as the first, so the old row just added is left until the
    // clock moves on a day.
    LimpaBaseOffLine(base);
    EXPECT_TRUE(base.movpdv.existe(&MovpdvDbf::codigo, 1));
    AjustaRelogio(Agora().addDays(1));
    LimpaBaseOffLine(base);
    EXPECT_FALSE(base.movpdv.existe(&MovpdvDbf::codigo, 1));
}

} // namespace
