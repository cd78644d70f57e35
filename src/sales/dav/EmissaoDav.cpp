/*
 * Prints or previews DAVs and marks them as issued. The two entry points, one for a DAV just saved
 * and one for a row of a list, settle copies and mode and then meet in ImprimirDav. That chooses
 * between the fixed sheets and the shop's own layouts by a setting, and marks the DAV only if the
 * chosen path reports that something was shown or printed. Giving up in a menu leaves the DAV
 * open.
 */
#include "sales/dav/EmissaoDav.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Impressao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/TelasDeVendas.h"
#include "sales/dav/Dav.h"
#include "sales/dav/RelatDav.h"
#include "stock/TelasDeEtiquetas.h"

namespace {

// The numbers are those of the setting OpPrintDav, and also the menu index plus one in
// escolheFormato. Both places cast to this type, so reordering the values would change what shops
// and operators get.
enum class Formato { Nenhum = 1, A4 = 2, A5 = 3, Personalizado = 4 };

// A setting outside 2 to 4 counts as `Nenhum`, which for the caller means that the operator has to
// be asked, not that nothing is printed.
Formato formatoDaLoja()
{
    const int opcao = ConfigInteira("OpPrintDav");
    return opcao >= 2 && opcao <= 4 ? Formato(opcao) : Formato::Nenhum;
}

// Index 0 gives `Nenhum`, 1 gives `A4` and 2 gives `A5`; closing the menu is the same as choosing
// not to issue. The wording warns that issuing ends the editing where issued DAVs cannot be
// altered.
Formato escolheFormato(int numero)
{
    const bool editaEmitido = DavEmitidoAlteravel();
    const QString emissao = editaEmitido ? "." : " (Não permitindo edição no DAV).";
    const auto escolha = EscolheOpcao(
        {.titulo = "DAV nº " + ComZeros(10, numero),
         .opcoes = {editaEmitido ? "&1.Não emitir o DAV, permitindo a edição posterior." : "&1.Não emitir o DAV.",
                    "&2.Emitir o DAV em formato A4" + emissao, "&3.Emitir o DAV em formato A5" + emissao}});
    return escolha ? Formato(escolha->indice + 1) : Formato::Nenhum;
}

// Answers false only when the operator chose no format, and the DAV then stays as it was.
bool imprimeEmFolha(Banco& banco, int dav, const ModoDeEmissao& modo)
{
    const Resultado dados = DadosDoDav(banco, dav);
    if (dados.vazio())
        AbortaComMsg("Registro para emissão do DAV não encontrado.\nA operação não será concluída.");
    const Formato formato =
        formatoDaLoja() != Formato::Nenhum ? formatoDaLoja() : escolheFormato(dados[0]["codoff"].inteiro());
    if (formato == Formato::Nenhum)
        return false;
    // Only A4 and A5 get this far: `Nenhum` has just left, and ImprimirDav sends `Personalizado`
    // to imprimeEmLayout.
    Impresso impresso = formato == Formato::A4 ? RelatDavA4(dados) : RelatDavA5(dados);
    impresso.vias = modo.vias;
    if (modo.visualizar)
        VisualizarRelatorio(impresso);
    else
        ImprimirDireto(impresso, {.copias = modo.vias});
    return true;
}

/// The operation's own layout, else the only one there is, else the operator's choice; 0 for none.
int escolheLayout(Banco& banco, int dav, bool restrito)
{
    // With `restrito`, the layouts barred from preview are removed in the query, so an operation's
    // own layout may drop out too and the choice falls to the others.
    const Resultado layouts = banco.AbreSQL(R"(
        SELECT codigo, nome,
               codigo IN (SELECT o.codrelat FROM davpre d JOIN davop o ON o.codigo = d.davop WHERE d.codigo = $1) AS proprio
        FROM etiq_cad WHERE tabela = 'D' AND NOT ($2 AND flagbloqpreview = '1') ORDER BY sem_acento(nome), codigo)",
                                            {dav, restrito});
    if (layouts.vazio()) {
        Alo(AvisoDeLayoutAusente("do DAV"));
        return 0;
    }
    // The names follow the rows one to one, as the loop either returns or adds the name. That is
    // why the chosen index can be used on `layouts` directly.
    QStringList nomes;
    for (const Linha& layout : layouts) {
        if (layout["proprio"].logico() || layouts.tamanho() == 1)
            return layout["codigo"].inteiro();
        nomes << layout["nome"].texto();
    }
    const auto escolha = EscolheOpcao({.titulo = "Selecione uma opção para emissão do DAV", .opcoes = nomes});
    return escolha ? layouts[escolha->indice]["codigo"].inteiro() : 0;
}

// Once a layout is chosen and its screen returns, the DAV counts as issued; only the lack of a
// layout or of a choice answers false.
bool imprimeEmLayout(Banco& banco, int dav, const ModoDeEmissao& modo)
{
    const StatusEmCurso status("Aguarde a emissão do DAV...");
    const int layout = escolheLayout(banco, dav, modo.restrito);
    if (layout != 0)
        AbreTela(
            TelaImprimeLayoutDav{.layout = layout, .dav = dav, .visualizar = modo.visualizar, .copias = modo.vias});
    return layout != 0;
}

} // namespace

// A flag that reads as 0 or less still gives one copy.
int ViasDoDav(Banco& banco)
{
    return std::max(1, StrToInt2(AcessaFlagDB(banco, "VIASDAV")));
}

void ImprimirDav(Banco& banco, int dav, const ModoDeEmissao& modo)
{
    if (formatoDaLoja() == Formato::Personalizado ? imprimeEmLayout(banco, dav, modo)
                                                  : imprimeEmFolha(banco, dav, modo))
        AtuPosicaoEmitido(banco, dav);
}

// A shop with A4 or A5 is asked here, because no later menu would let the operator refuse. Without
// a fixed format, the format menu already offers not to issue; custom layouts go on to their own
// choice.
void EmiteDavGravado(Banco& banco, const tve_Venda& dav)
{
    const bool formatoFixo = formatoDaLoja() == Formato::A4 || formatoDaLoja() == Formato::A5;
    if (!formatoFixo
        || PerguntaSimNao("Confirma emissão do DAV?\n\n  Número:  " + QString::number(dav.codOff)
                          + "\n  Emissão:  " + FormataDataHora(dav.data) + "\n  Valor:  " + CurrToStr2(dav.total))) {
        // Only the copies are given, so `visualizar` keeps its default of true and the DAV opens
        // in preview.
        ImprimirDav(banco, dav.codigo, {.vias = ViasDoDav(banco)});
    }
}

void EmiteDavDaLista(Banco& banco, const Linha& dav)
{
    // A DAV with a coupon number belongs to a fiscal coupon already, and is refused before any
    // menu appears.
    if (dav["ecfcoo"].inteiro() > 0)
        AbortaComMsg("Não é possível re-imprimir DAV já confirmado ao Cupom Fiscal.");
    const QString vias = QString::number(ViasDoDav(banco));
    QStringList opcoes{"&1.Imprimir em " + vias + " Via(s)."};
    if (!ConfigLigada("Dav_NaoVisualizarImpressao"))
        opcoes << "&2.Visualizar";
    // The first option carries an editable text that starts with the shop's number of copies, and
    // so lets the operator change it for this print alone.
    const auto escolha =
        EscolheOpcao({.titulo = "DAV nº " + dav["codoff"].texto() + " em " + FormataDataHora(dav["emissao"].dataHora())
                          + " de R$ " + CurrToStr2(dav["total"].valor()),
                      .opcoes = opcoes,
                      .opcaoComTexto = 0,
                      .texto = vias});
    if (!escolha)
        return;
    // Index 1 exists only when preview was offered, so a shop that turned it off always gets false
    // here.
    const bool visualizar = escolha->indice == 1;
    // A typed number below 1 is raised to 1. A preview ignores the typed text and takes the shop's
    // number, and it also sets `restrito` so that layouts barred from preview are not offered.
    ImprimirDav(banco, dav["codigo"].inteiro(),
                {.visualizar = visualizar,
                 .vias = std::max(1, StrToInt2(visualizar ? vias : escolha->texto)),
                 .restrito = visualizar});
}
