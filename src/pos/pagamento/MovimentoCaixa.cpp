/*
 * Writes and reads the till's movement rows, which novoMovimento builds from the sale held in
 * caixa. Payment rows are signed, and a card's row rewrites the sale's rec_ct rows in the same
 * group; drawer openings may take their data from a pending opening instead. The other functions
 * look for the last movement or the "NN" rows, and supply the codes and names that go with a row.
 */
#include "pos/pagamento/MovimentoCaixa.h"

#include "core/Campos.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "pos/pagamento/Assinaturas.h"
#include "till_state/RotinasCaixa.h"

#include <QScopedValueRollback>

namespace {

// A number drawn here stays in caixa.venda, so the later rows of the operation share it. The
// reason is cut to the length of its column.
MovpdvDbf novoMovimento(Caixa& caixa, const QString& movto, const QString& especie, Currency valor)
{
    EstadoVenda& venda = caixa.venda;
    if (venda.numero == 0)
        venda.numero = ProximoNumeroVenda(caixa);
    return {
        .codigo = venda.numero,
        .controle = caixa.controle(),
        .dtstatus = caixa.dataHoraMovimento,
        .movto = movto,
        .ncaixa = caixa.config.NCAIXA,
        .especie = especie,
        .valor = valor,
        .coduser = CodUsuarioLogado(),
        .codsup = venda.supervisor,
        .motivo = venda.motivo.trimmed().left(MovpdvDbf::tamanhoMotivo),
        .coo = CooDaOperacao(caixa),
        .ecfcod = caixa.ecf.EcfDesligado ? 0 : caixa.ecf.CodigoEcf,
        .codfil = CodFilialAtual(),
        .codop = venda.codop,
    };
}

void gravaCartoes(Caixa& caixa)
{
    // The whole set is rewritten: with two card rows in one sale, the second call would otherwise
    // repeat the cards of the first.
    caixa.dmECF.rec_ct.apagaOnde(&RecCtDbf::codigo, caixa.venda.numero);
    for (const tParcelasCt& cartao : std::as_const(caixa.pagamento.ParcelasCt)) {
        // The export would refuse a card without an administrator, and the whole sale with it.
        if (cartao.administradora == 0)
            continue;
        caixa.dmECF.rec_ct.inclui({.codigo = caixa.venda.numero,
                                   .adm = cartao.administradora,
                                   .autoriza = cartao.autorizacao,
                                   .parcela = cartao.parcelas,
                                   .valor = cartao.valor});
    }
}

// Codes are compared trimmed and in capitals, so "nn " counts as "NN".
std::vector<MovpdvDbf> marcasDe(BaseOffLine& dmECF, int venda)
{
    std::vector<MovpdvDbf> linhas = dmECF.movpdv.onde(&MovpdvDbf::codigo, venda);
    std::erase_if(linhas,
                  [](const MovpdvDbf& linha) { return linha.especie.trimmed().toUpper() != Especie::naoFinalizada; });
    return linhas;
}

} // namespace

void GravaMovimentoCaixa(Caixa& caixa, const QString& movto, const QString& especie, Currency valor)
{
    // Negative amounts pass: CreditoDoTroco expects change kept as credit to be stored below zero.
    if (valor == 0)
        return;
    if (caixa.venda.motivo.trimmed().isEmpty())
        caixa.venda.motivo = "Não informado.";

    GrupoDeGravacao grupo(caixa.dmECF);
    MovpdvDbf movimento = novoMovimento(caixa, movto, especie, valor);
    // Signed once the row is filled in; a signed field changed after this would no longer match.
    movimento.assinatura = AssinaturaMovpdv(movimento);
    caixa.dmECF.movpdv.inclui(movimento);
    if (especie == Especie::cartao)
        gravaCartoes(caixa);
    grupo.confirma();
}

void GravaMovimentoGaveta(Caixa& caixa, const QString& movto, const QString& especie, Currency valor)
{
    if (caixa.gavetaPendente) {
        caixa.venda.motivo = caixa.gavetaPendente->motivo;
        caixa.venda.supervisorOperacao = caixa.gavetaPendente->supervisor;
        caixa.dataHoraMovimento = caixa.gavetaPendente->momento;
    }
    GrupoDeGravacao grupo(caixa.dmECF);
    MovpdvDbf movimento = novoMovimento(caixa, movto, especie, valor);
    movimento.codsup = caixa.venda.supervisorOperacao;
    caixa.dmECF.movpdv.inclui(movimento);
    grupo.confirma();
}

void GravaAberturaGavetaPendente(Caixa& caixa)
{
    if (!caixa.gavetaPendente)
        return;
    // Writing the pending opening overwrites the reason and the supervisor and may draw a number.
    // All of that is put back on return, so the next operation doesn't inherit it. The moment in
    // caixa.dataHoraMovimento lies outside venda and isn't restored.
    const QScopedValueRollback ociosa(caixa.venda);
    GravaMovimentoGaveta(caixa, MovtoCaixa::gaveta, Especie::naoFinalizada, 0);
    // Cleared only once the row is confirmed, so an error keeps the opening pending.
    caixa.gavetaPendente.reset();
}

QString MovimentoDaOperacao(const EstadoVenda& venda)
{
    return venda.modoDevolucao  ? MovtoCaixa::devolucao
        : venda.modoRecebimento ? MovtoCaixa::recebimento
                                : MovtoCaixa::venda;
}

// With no current fiscal document and no COO in the sale, operation 57 carries 57.
int CooDaOperacao(const Caixa& caixa)
{
    if (caixa.ecf.CooDocumentoAtual > 0)
        return caixa.ecf.CooDocumentoAtual;
    return caixa.venda.coo > 0 ? caixa.venda.coo : caixa.venda.numero;
}

std::optional<MovpdvDbf> UltimoMovimento(BaseOffLine& dmECF)
{
    // Goes from the last row back. The answer is empty when there are no rows or just drawer
    // openings.
    for (const int registro : dmECF.movpdv.registros() | std::views::reverse) {
        if (MovpdvDbf linha = dmECF.movpdv.linha(registro); linha.movto != MovtoCaixa::gaveta)
            return linha;
    }
    return std::nullopt;
}

bool VendaNaoFinalizada(BaseOffLine& dmECF, int venda)
{
    return !marcasDe(dmECF, venda).empty();
}

void ApagaRegistroNaoFinalizado(BaseOffLine& dmECF, int venda)
{
    dmECF.movpdv.apaga(marcasDe(dmECF, venda));
}

QString NomeEspecie(const QString& especie)
{
    if (Especie::dePagamento.contains(especie) || especie == Especie::troco || especie == Especie::naoFinalizada)
        return TextoDaEspecie(especie);
    MsgAtencao("Espécie desconhecida: '" + especie + "'");
    return {};
}
