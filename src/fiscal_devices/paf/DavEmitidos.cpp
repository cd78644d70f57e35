#include "fiscal_devices/paf/DavEmitidos.h"

#include "core/Campos.h"
#include "core/Operador.h"
#include "core/PosicaoDav.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/paf/ArquivoPaf.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

Resultado davsDe(Banco& banco, const PeriodoPaf& periodo)
{
    return banco.AbreSQL(R"(
        SELECT d.codoff, d.emissao, d.nome AS operacao, d.flagop, d.total, d.ecfcoo, d.posicao, e.ncaixa, c.nome, c.cpfcgc
        FROM dav d LEFT JOIN fc_ecf e ON e.codigo = d.ecfcod LEFT JOIN cliente c ON c.codigo = d.resp
        WHERE d.emissao >= $1 AND d.emissao < $2 AND d.codfil = $3 ORDER BY d.codigo)",
                         {periodo.inicio, periodo.fim.addDays(1), CodFilialAtual()});
}

Resultado itensDe(Banco& banco, const PeriodoPaf& periodo)
{
    return banco.AbreSQL("SELECT i.*, d.codoff, d.emissao, e.nome, e.un, e.icms_sai, a.valor AS aliq "
                         "FROM dav d JOIN dav_i i ON i.codigo = d.codigo LEFT JOIN"
                         + SqlTabelaEstoqueFilial()
                         + Sql("e ON e.codigo = i.codprod LEFT JOIN aliquota a ON a.codigo = e.aliquota "
                               "WHERE d.emissao >= $1 AND d.emissao < $2 AND d.codfil = $3 ORDER BY d.codigo, i.seq",
                               {periodo.inicio, periodo.fim.addDays(1), CodFilialAtual()}));
}

QString registroD2(const Linha& dav, const QString& camposDoEcf)
{
    return RegistroComCnpj("D2")
        .fixo(camposDoEcf)
        .numero(6, 0)
        .texto(13, dav["codoff"].texto())
        .data(dav["emissao"].dataHora().date())
        .texto(30, dav["operacao"].texto())
        .valor(8, dav["total"].valor())
        .numero(6, dav["ecfcoo"].inteiro())
        .numero(3, dav["ncaixa"].inteiro())
        .texto(40, dav["nome"].texto())
        .digitos(14, dav["cpfcgc"].texto());
}

QString registroD3(const Linha& item)
{
    const Currency quant = item["quant"].valor();
    const Currency unitario = item["unitario"].valor();
    const Currency descAcres = item["descacres"].valor();
    const QString cst = item["icms_sai"].texto().trimmed();
    const QString tributacao =
        cst == SituacaoTributaria::tributada ? QString(RegistroPaf("T").valor(4, item["aliq"].valor())) : cst + '1';
    return RegistroPaf("D3")
        .numero(13, item["codoff"].inteiro())
        .data(item["emissao"].dataHora().date())
        .numero(3, item["seq"].inteiro())
        .texto(14, item["codprod"].texto())
        .texto(100, item["nome"].texto())
        .quantidade(7, quant)
        .texto(3, item["un"].texto())
        .preco(quant, unitario, descAcres)
        .valor(14, quant * unitario + descAcres)
        .texto(5, tributacao)
        .simNao(item["posicao"].texto() == PosicaoDav::cancelado);
}

QStringList registros(Caixa& caixa, const PeriodoPaf& periodo)
{
    const Resultado davs = davsDe(caixa.banco, periodo);
    const Resultado itens = itensDe(caixa.banco, periodo);
    const QString camposDoEcf = CamposDoEcf(caixa);
    QStringList linhas{RegistroInicial(caixa.banco, "D1")};
    for (const Linha& dav : davs)
        linhas << registroD2(dav, camposDoEcf);
    for (const Linha& item : itens)
        linhas << registroD3(item);
    return linhas << RegistroFinal("D9", davs.tamanho()).numero(6, itens.tamanho());
}

QString textoDe(const Linha& dav)
{
    const QString documento = ComZeros(13, dav["codoff"].inteiro()) + ' '
        + FormataData(dav["emissao"].dataHora().date()) + ' ' + TextoDoCodigo("dav", "flagop", dav["flagop"].texto());
    const int coo = dav["ecfcoo"].inteiro();
    const QString contadores = "COO DAV: " + rStr(6, dav["posicao"].texto() == PosicaoDav::aberto ? "N.E." : "N.F.")
        + "COO VIN: " + rStr(6, coo == 0 ? "N.C." : ComZeros(6, coo));
    return documento.trimmed().left(colunasEcf) + '\n' + contadores
        + CurrToStr2(dav["total"].valor()).rightJustified(colunasEcf - contadores.size()) + '\n' + ReguaEcf();
}

} // namespace

bool GeraArquivoDavEmitidos(Caixa& caixa, const PeriodoPaf& periodo)
{
    const QString arquivo = PastaSistema() + "Dav_Emitidos.txt";
    const bool gerado =
        GravaArquivoPaf(arquivo, "Arquivo Eletrônico de DAV Emitidos", [&] { return registros(caixa, periodo); });
    if (gerado)
        MsgAtencao("Solicitação concluída com êxito.\nArquivo gerado em \"" + arquivo + "\".");
    return gerado;
}

void ImprimeDavEmitidosGerencial(Caixa& caixa, const PeriodoPaf& periodo)
{
    const Resultado davs = davsDe(caixa.banco, periodo);
    if (davs.vazio())
        AbortaComMsg("Registro não encontrado.");
    QStringList textos{CentralizaTexto("DAV EMITIDOS") + '\n' + ReguaEcf() + "\nPeríodo: " + TextoDoPeriodo(periodo)
                       + '\n' + ReguaEcf(u'=') + '\n'};
    for (const Linha& dav : davs)
        textos << textoDe(dav);
    textos << "N.E.: Não Emitido\nN.F.: Emitido em Impressora Não-Fiscal\nN.C.: Não Concretizado";
    ExigeImpresso(ImprimeGerencialEcf(caixa, textos, "DAV EMITIDOS"));
}
