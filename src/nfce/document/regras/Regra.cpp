/*
 * Builds the list of refusal rules for one manual and supplies the condition builders that the
 * rule tables are written with. CarregaRegras walks the six tables in catalogue order, drops rules
 * whose vigencia excludes the manual and passes the rest through naRedacaoDe for the wording of
 * that time. The builders return closures, so a note is examined only when a rule's rejeita is
 * called.
 */
#include "nfce/document/regras/Regra.h"

#include "nfce/document/Codigos.h"

namespace {

TDfeNFCeRule naRedacaoDe(TVersaoManual manual, TDfeNFCeRule regra)
{
    // The bound is inclusive: with ate = vm50a, a vm50a note still gets the old wording. A null
    // Name or Mensagem keeps the current one.
    if (regra.antiga && manual <= regra.antiga->ate) {
        regra.Name = regra.antiga->Name ? regra.antiga->Name : regra.Name;
        regra.Mensagem = regra.antiga->Mensagem ? regra.antiga->Mensagem : regra.Mensagem;
    }
    return regra;
}

} // namespace

Regras CarregaRegras(TVersaoManual manual)
{
    // Built once, on the first call; callers receive filtered copies, so rewording a rule never
    // alters the catalogue.
    static const Regras catalogo[]{
        RegrasDeIdentificacao(),       RegrasDasPessoas(),    RegrasDosItens(), RegrasDosTotais(),
        RegrasDeTransporteECobranca(), RegrasComplementares()};
    Regras regras;
    for (const TDfeNFCeRule& regra : catalogo | std::views::join) {
        if (manual >= regra.vigencia.desde && manual <= regra.vigencia.ate)
            regras.push_back(naRedacaoDe(manual, regra));
    }
    return regras;
}

Condicao naNFCe(Condicao condicao)
{
    return [=](Nota n) { return n.EhNFCe() && condicao(n); };
}

Condicao emAlgumItem(Condicao condicao)
{
    return [=](Nota n) { return n.algumRegistro("H", condicao); };
}

Condicao emAlgumItemDaNFCe(Condicao condicao)
{
    return naNFCe(emAlgumItem(std::move(condicao)));
}

Condicao emAlgumPagamento(Condicao condicao)
{
    return [=](Nota n) { return n.algumRegistro("YA", condicao); };
}

Condicao vale(std::string_view campo, std::string_view codigos)
{
    // The closure holds views, not text, so campo and codigos must outlive the rule, as string
    // literals do.
    return [=](Nota n) { return n.entre(campo, codigos); };
}

Condicao naoVale(std::string_view campo, std::string_view codigos)
{
    return std::not_fn(vale(campo, codigos));
}

Condicao temAlgum(std::string_view campos)
{
    return [=](Nota n) { return n.temAlgum(campos); };
}

Condicao temGrupo(std::string_view parte)
{
    return [=](Nota n) { return n.GrupoPreenchido(parte); };
}

Condicao difereDosItens(std::string_view total, std::string_view campo, Condicao quais)
{
    return [=](Nota n) { return !ValorNaTolerancia(0.50_rs, n.somaDosItens(campo, quais), n.numero(total)); };
}

bool EntregaADomicilio(Nota n)
{
    return n["indPres_B25b"] == "4";
}

bool TemTransportador(Nota n)
{
    return n.temAlgum("CNPJ_X04 CPF_X05 xNome_X06 IE_X07 xMun_X09 xEnder_X08");
}

Currency TotalEsperado(Nota n)
{
    const bool faturamentoDireto = n.algumRegistro("H", vale("tpOp_J02", "2"));
    Currency total =
        n.somaDe("vProd_W07 vFrete_W08 vSeg_W09 vOutro_W15 vII_W11 vIPI_W12 vServ_W18") - n.numero("vDesc_W10");
    if (n.manual() == vm60)
        total -= n.numero("vICMSDeson_W04a");
    // One item with tpOp_J02 = 2 is enough to keep these amounts out of the whole total.
    if (!faturamentoDireto)
        total += n.somaDe(n.manual() == vm60 ? "vST_W06 vFCPST_W06a vIPIDevol_W12a" : "vST_W06");
    return total;
}
