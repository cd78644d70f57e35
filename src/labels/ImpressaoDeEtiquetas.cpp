/*
 * Turns a print request into labels or documents on paper. The request is checked first, then its
 * layout is loaded and decides the path. A drawn layout goes through `desenha`, which joins
 * records, start place and printer into an `Impresso`, and then `emite`, which previews or prints
 * it. A template layout skips both and is filled and sent to its device. Both paths take their
 * records from `dadosDe`, which stops the print when the query finds none.
 */
#include "labels/ImpressaoDeEtiquetas.h"

#include "core/Impressao.h"
#include "core/Operador.h"
#include "core/VisualizacaoImpressa.h"
#include "devices/ImpressoraComprovante.h"
#include "labels/BlocoDePromocoes.h"
#include "labels/Folha.h"
#include "labels/LinguagemDeImpressora.h"
#include "stock/TelasDeEtiquetas.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QScopeGuard>

namespace {

/// The installed printer of that name, whatever its case; empty, after a warning, when there is none.
QString etiq_IndiceImpressora(const QString& nome)
{
    // The last match wins if two installed names differ only by case or outer spaces.
    QString achada;
    for (const QString& instalada : ImpressorasInstaladas()) {
        if (instalada.trimmed().compare(nome, Qt::CaseInsensitive) == 0)
            achada = instalada;
    }
    if (achada.isEmpty())
        MsgAtencao("Impressora configurada não encontrada (" + nome
                   + ").\nSerá usada a impressora padrão, até que aquela seja instalada neste computador.");
    return achada;
}

Resultado dadosDe(Banco& banco, const Layout& layout, const PedidoDeEtiquetas& pedido)
{
    MsgStatus("Aguarde, processando...");
    const Resultado dados = DadosDoLayout(banco, layout, pedido.fonte, pedido.registros, pedido.momento);
    if (dados.vazio())
        AbortaComMsg("Registro não encontrado.");
    return dados;
}

Impresso desenha(Banco& banco, const Layout& layout, const PedidoDeEtiquetas& pedido)
{
    MsgStatus("Calculando posicionamento entre coluna x linha ...");
    // Checked before the query and the drawing, so a place outside the sheet ends the print early.
    const int emBranco = layout.lugaresAntesDe(pedido.coluna, pedido.linha);

    MsgStatus("Ajustando os parâmetros de configuração da página...");
    const QString impressora =
        layout.impressora.isEmpty() ? pedido.impressora : etiq_IndiceImpressora(layout.impressora);
    TravaTeclado(true);
    // Releases the keyboard on every way out of the function, an exception from the query or the
    // drawing included.
    const auto destrava = qScopeGuard([] { TravaTeclado(false); });

    MsgStatus("Registrando os componentes da etiqueta...");
    TFormEtiq_Relat folha(layout);
    // `first()` needs a non-empty list, which `etiq_ImprimeEtiquetas` has already checked. Only
    // the first record's promotions are fetched, even when several are selected.
    const QList<Banda> promocoes =
        pedido.fonte == FonteDoLayout::dav ? BlocoDePromocoes(banco, pedido.registros.first().codigo) : QList<Banda>();
    Impresso impresso = std::move(folha).monta(dadosDe(banco, layout, pedido), emBranco, promocoes);
    impresso.impressora = impressora;
    return impresso;
}

/// The service-order module prints on a roll, so it cuts the paper after a preview too.
bool moduloDeServicos()
{
    return QFileInfo(QCoreApplication::applicationFilePath()).completeBaseName().toUpper() == "OS";
}

bool emite(Impresso impresso, bool direto, int copias)
{
    // Here the copies travel inside the `Impresso` as `vias`, and the answer comes from the
    // preview.
    if (!direto && !moduloDeServicos()) {
        impresso.vias = copias;
        return VisualizarEImprimir(impresso);
    }
    // Each copy is a job of its own with its own cut: 3 copies give 3 prints and 3 cuts.
    for (int copia = 0; copia < copias; ++copia) {
        ConfiguraImpressoraComprovante();
        if (direto)
            ImprimirDireto(impresso, {.impressora = impresso.impressora});
        else
            VisualizarRelatorio(impresso);
        CortaPapel();
    }
    return true;
}

} // namespace

bool etiq_ImprimeEtiquetas(Banco& banco, const PedidoDeEtiquetas& pedido)
{
    if (pedido.registros.isEmpty())
        AbortaComMsg("Não há registro selecionado para emissão.");
    ConfereFonte(pedido.fonte);
    const StatusEmCurso status("Processando tratamento...");
    const Layout layout = CarregaLayout(banco, pedido.layout);
    if (!layout.linguagemDeImpressora)
        return emite(desenha(banco, layout, pedido), pedido.direto || layout.semVisualizar, std::max(1, pedido.copias));
    // A template ignores `coluna`, `linha`, `copias` and `direto`.
    EnviaModeloPreenchido(layout, dadosDe(banco, layout, pedido));
    return true;
}
