/*
 * Keeps the off-line store current and small: it installs a published package, packs the tables
 * and purges old exported movement. The idle check compares the published stamp with the local one
 * and hands over to the update, which installs first, then packs, then indexes the products. The
 * purge is separate and runs in one write group, deleting the owning rows before the sales, items
 * and payments that hang on them. A package that failed is remembered in `caixa.pacoteRecusado`,
 * so the idle check leaves it alone until its identity changes.
 */
#include "till_state/Manutencao.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "offline/Pacote.h"
#include "platform/Relogio.h"
#include "till_state/Modo.h"

#include <QFileInfo>

namespace {

constexpr int diasGuardados = 6;
constexpr auto diaDaLimpeza = "LIMPEZA";

/// Changes with the stamp, and also when a package that arrived in part is completed.
QString identificaPacotePublicado()
{
    const QFileInfo pacote(PastaDePublicacao() + arquivoDoPacote);
    return QString("%1 %2 %3")
        .arg(LeVersaoOffLineServidor())
        .arg(pacote.size())
        .arg(pacote.lastModified().toMSecsSinceEpoch());
}

bool instalaPacote(Caixa& caixa)
{
    try {
        // The restore follows even when no package was taken, but only the installation decides
        // the result. An error in either step gives false.
        const bool instalou = AtualizaArquivosOffLine(caixa.dmECF);
        RestauraTabelasDoPacote(caixa.dmECF);
        return instalou;
    } catch (const Erro& erro) {
        MsgAtencao("Não foi possível atualizar os arquivos off-line.\n" + erro.mensagem());
        // Without this the idle check would try the same package, and show the same warning, each
        // time it ran.
        caixa.pacoteRecusado = identificaPacotePublicado();
        return false;
    }
}

void CompactaTabelaDbf(ArquivoDbf& tabela)
{
    try {
        tabela.compacta();
    } catch (const Erro& erro) {
        MsgAtencao(QString("Falha ao aplicar o \"PACK\" em %1.\n%2").arg(tabela.nome(), erro.mensagem()));
    }
}

/// So that the day's first customer does not wait for them.
void indexaProdutos(BaseOffLine& base)
{
    if (base.estcod.suspeita())
        return;
    base.estcod.indexa(base.estcod.colunaDe(&EstcodDbf::ean));
    base.estcod.indexa(base.estcod.colunaDe(&EstcodDbf::codigo));
}

void apagaMovimentoAntigo(BaseOffLine& base, const QDateTime& limite)
{
    const int aberto = base.LeUltreg("PROCESSO");
    // The list needs a name of its own: both iterators must come from the same container.
    const QList<int> lista = base.processosPendentes();
    const QSet<int> pendentes(lista.begin(), lista.end());
    auto antigas = base.movpdv.emQue(&MovpdvDbf::dtstatus,
                                     [&](const QDateTime& momento) { return !momento.isValid() || momento < limite; });
    // What is left in `antigas` is deleted. With a valid stamp, `chavepri` 0 keeps a row, while 57
    // or `semCentral` lets it go unless its code is pending. A row without a valid stamp is kept
    // only by the open period. `aberto` 0 means no open period, so it must not match rows whose
    // `controle` is 0.
    std::erase_if(antigas, [&](const MovpdvDbf& linha) {
        const bool doCaixaAberto = aberto != 0 && linha.controle == aberto;
        const bool porExportar =
            (linha.chavepri <= 0 && linha.chavepri != MovpdvDbf::semCentral) || pendentes.contains(linha.codigo);
        return doCaixaAberto || (linha.dtstatus.isValid() && porExportar);
    });
    base.movpdv.apaga(antigas);
}

void apagaDocumentosAntigos(BaseOffLine& base, const QDateTime& limite)
{
    // Stops at the first document that must stay, so those after it are left even when they are
    // old. An undated document counts as in use only when it is the last record.
    for (const int registro : base.ecfop.registros()) {
        const EcfOpDbf documento = base.ecfop.linha(registro);
        // The last document may still be open on the printer, and is stamped when it ends.
        const bool emUso =
            documento.data.isValid() ? documento.data >= limite : registro == base.ecfop.ultimoRegistro();
        if (documento.transf != "1" || emUso)
            return;
        base.ecfop.apaga(documento);
    }
}

/// From the column's index: the purge may follow every sale, and must not read a week of items each time.
template <class L>
QSet<int> numerosEm(TabelaDbf<L>& tabela, int L::*campo)
{
    QSet<int> numeros;
    for (const ValorDbf& valor : tabela.distintos(tabela.colunaDe(campo)))
        numeros << std::get<int>(valor);
    return numeros;
}

template <class L>
void apagaOrfas(TabelaDbf<L>& tabela, int L::*vinculo, const QSet<int>& donas)
{
    // The numbers are gathered in a set of their own first, so deleting rows cannot disturb the
    // walk.
    for (const int numero : numerosEm(tabela, vinculo)) {
        if (!donas.contains(numero))
            tabela.apagaOnde(vinculo, numero);
    }
}

/// The series goes on from its highest number, which a server restored from a copy may not know either.
void apagaVendasOrfas(BaseOffLine& base, const QSet<int>& processos)
{
    for (const int codigo : numerosEm(base.venda, &VendaDbf::codigo)) {
        if (processos.contains(codigo))
            continue;
        // Must come before the deletion, which removes the rows it reads.
        for (const VendaDbf& venda : base.venda.onde(&VendaDbf::codigo, codigo))
            base.guardaNumeroNFCe(venda);
        base.venda.apagaOnde(&VendaDbf::codigo, codigo);
    }
}

} // namespace

void AtualizaBaseOffLine(Caixa& caixa, bool compactar)
{
    const auto fechaStatus = qScopeGuard([] { MsgStatus({}); });
    // The installation stands on the left so that it runs even when packing was asked for anyway.
    if (instalaPacote(caixa) || compactar) {
        CompactaBaseOffLine(caixa.dmECF);
        indexaProdutos(caixa.dmECF);
    }
}

void VerificaAtualizacaoOffLine(Caixa& caixa)
{
    if (!EstaOnLine())
        return AtivaModoOffLine(caixa);
    const QString publicada = LeVersaoOffLineServidor();
    // Any difference from the local stamp counts, not just a higher one.
    if (publicada.isEmpty() || publicada == LeVersaoOffLineLocal()
        || identificaPacotePublicado() == caixa.pacoteRecusado)
        return;
    const StatusEmCurso status("Aguarde, verificando atualizações para Caixa Off-Line...");
    AtualizaBaseOffLine(caixa, true);
}

void CompactaBaseOffLine(BaseOffLine& base)
{
    const StatusEmCurso status("Aguarde...");
    try {
        // When this step fails, no table is packed.
        base.descarrega();
    } catch (const Erro& erro) {
        return MsgAtencao("Falha ao aplicar o pack na base off-line.\n" + erro.mensagem());
    }
    int feitas = 0;
    for (ArquivoDbf* tabela : base.tabelas()) {
        // Multiplies before the integer division. With 20 tables the first shows 0, the eleventh
        // 50 and the last 95.
        OperadorAtual().status({.texto = "Aguarde...",
                                .detalhe = "Acessando " + tabela->nome(),
                                .percentual = 100 * feitas++ / int(base.tabelas().size())});
        CompactaTabelaDbf(*tabela);
    }
}

void LimpaBaseOffLine(BaseOffLine& base)
{
    // Counts back from the present time of day: at 15:00 on the 20th the limit is 15:00 on the
    // 14th.
    const QDateTime limite = Agora().addDays(-diasGuardados);
    GrupoDeGravacao grupo(base);
    // It reads the whole of the open period, which may be months long, and the purge follows every sale.
    if (const int hoje = int(Hoje().toJulianDay()); base.LeUltreg(diaDaLimpeza) != hoje) {
        apagaMovimentoAntigo(base, limite);
        // Belongs to the same group as the deletions, so the day is noted together with them.
        base.GravaUltreg(diaDaLimpeza, hoje);
    }
    apagaDocumentosAntigos(base, limite);
    // Read after the purge above, so the codes just deleted are missing and their sales and items
    // become orphans in this same run.
    const QSet<int> processos = numerosEm(base.movpdv, &MovpdvDbf::codigo);
    apagaVendasOrfas(base, processos);
    // Deliveries hang on the sale, not on the period row, so the orphan sales must be gone first.
    apagaOrfas(base.entrega, &EntregaDbf::nvenda, numerosEm(base.venda, &VendaDbf::codigo));
    base.itens.apagaOnde(&ItemDbf::codigo, 0);
    apagaOrfas(base.itens, &ItemDbf::nvenda, processos);
    apagaOrfas(base.itens_fu, &ItemFuncionarioDbf::codigo, processos);
    apagaOrfas(base.credito, &CreditoDbf::nvenda, processos);
    apagaOrfas(base.receber, &ReceberDbf::codigo, processos);
    apagaOrfas(base.rec_ct, &RecCtDbf::codigo, processos);
    grupo.confirma();
}
