#include "fiscal_devices/paf/ArquivosDeProdutos.h"

#include "core/AssinaturaDeProduto.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Iat.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/paf/ArquivoPaf.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

namespace {

bool gera(const QString& nome, const QString& titulo, const std::function<QStringList()>& registros)
{
    const QString arquivo = PastaSistema() + nome;
    const bool gerado = GravaArquivoPaf(arquivo, titulo, registros);
    if (gerado)
        MsgAtencao(titulo + " gerado com sucesso em: \n'" + arquivo + "'.");
    return gerado;
}

void completaP2(RegistroPaf& registro, const Linha& p)
{
    const ProdutoAssinado produto{.codigo = p["codigo"].inteiro(),
                                  .nome = p["nome"].texto(),
                                  .icmsSai = p["icms_sai"].texto().trimmed(),
                                  .venda = p["venda"].valor(),
                                  .aliquota = p["aliq"].valor()};
    const bool integro = p["incluido"].logico() && p["assinatura"].texto() == est_GeraAssinatura(produto);
    const QString tributo = p["icms_sai_loja"].texto().trimmed();
    registro.texto(6, p["un"].texto(), !integro)
        .fixo(p["iat"].texto() == Iat::trunca ? Iat::trunca : Iat::arredonda)
        .fixo(p["ippt"].texto() == "P" ? "P" : "T")
        .texto(1, tributo)
        .valor(4, tributo == SituacaoTributaria::tributada ? p["aliq_loja"].valor() : Currency())
        .valor(12, p["venda_loja"].valor());
}

void completaE2(RegistroPaf& registro, const Linha& p)
{
    registro.texto(6, p["un"].texto()).fixo(p["saldo"].valor() < 0 ? "-" : "+").quantidade(9, p["saldo"].valor());
}

QDateTime momentoDoEstoque(Caixa& caixa)
{
    const auto ultimo = caixa.dmECF.ecfop.ultima();
    if (!ultimo || !ultimo->data.isValid()) {
        const QDateTime doEcf = Ecf(caixa).ecf_DataHora();
        return doEcf.isValid() ? doEcf : Agora();
    }
    const auto doMesmoDia = [dia = ultimo->data.date()](const QDateTime& data) { return data.date() == dia; };
    return caixa.dmECF.ecfop.emQue(&EcfOpDbf::data, doMesmoDia).front().data;
}

/// The check code is of the product's own row; the figures are those that this store's tills charge.
Resultado tabelaDeProdutos(Banco& banco)
{
    const Sql daLoja = SqlTabelaEstoqueFilial() + "l ON l.codigo = e.codigo";
    return banco.AbreSQL(R"(
        SELECT e.codigo, e.nome, e.un, e.iat, e.ippt, e.icms_sai, a.valor AS aliq, e.venda, e.assinatura,
               x.codigo IS NOT NULL AS incluido, l.icms_sai AS icms_sai_loja, b.valor AS aliq_loja, l.venda AS venda_loja
        FROM estoque e LEFT JOIN estinc x ON x.codigo = e.codigo LEFT JOIN aliquota a ON a.codigo = e.aliquota JOIN)"
                         + daLoja + "LEFT JOIN aliquota b ON b.codigo = l.aliquota ORDER BY e.nome, e.codigo");
}

Resultado saldosEm(Banco& banco, const QDateTime& momento, const QList<int>& produtos)
{
    return banco.AbreSQL(R"(
        SELECT e.codigo, e.nome, e.un, i.saldo
        FROM estoque e
        LEFT JOIN (SELECT codigo, sum(qt) AS saldo FROM usp_Inventario($2, $1, 1, false) GROUP BY codigo) i
               ON i.codigo = e.codigo
        WHERE $3 OR e.codigo = ANY($4) ORDER BY e.nome, e.codigo)",
                         {CodFilialAtual(), momento.addSecs(-1), produtos.isEmpty(), produtos});
}

} // namespace

bool GeraArquivoTabProd(Banco& banco)
{
    return gera("tabprod.txt", "Arquivo Eletrônico Tab.Prod.", [&] {
        const StatusEmCurso status("PAF-ECF >> GERANDO REGISTRO INICIAL...");
        const QStringList inicial{RegistroInicial(banco, "P1")};
        return inicial + RegistrosDeProdutos(u'P', tabelaDeProdutos(banco), completaP2);
    });
}

bool GeraArquivoEstoque(Caixa& caixa, const QList<int>& produtos)
{
    return gera("Estoque.txt", "Arquivo Eletrônico do Estoque", [&] {
        const StatusEmCurso status("PAF-ECF >> GERANDO REGISTRO E1...");
        const QDateTime momento = momentoDoEstoque(caixa);
        const bool ecfAlterado = caixa.ecf.CodigoEcf > 0 && EcfAlteradoPaf(caixa.banco, caixa.ecf.CodigoEcf);
        const QStringList inicial{
            RegistroInicial(caixa.banco, "E1").fixo(CamposDoEcf(caixa, ecfAlterado)).dataHora(momento)};
        return inicial + RegistrosDeProdutos(u'E', saldosEm(caixa.banco, momento, produtos), completaE2);
    });
}
