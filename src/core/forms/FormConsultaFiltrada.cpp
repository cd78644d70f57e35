/*
 * Offers a list's filters one at a time, beside a period that starts as today. ofereceFiltros must
 * run first, as it hands over the filters and the controls they use. boxFiltroClick then shows
 * what the chosen filter asks for, edtCodigoExit looks its code up, and filtroEscolhido gathers
 * what was entered.
 */
#include "core/forms/FormConsultaFiltrada.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

using enum FiltroDeLista::Pede;

TFormConsultaFiltrada::TFormConsultaFiltrada(const QString& titulo, const QString& tabela)
    : TFormConsultaModulos(titulo, tabela)
{
    edtDt1->SetData(Hoje());
    edtDt2->SetData(Hoje());
}

void TFormConsultaFiltrada::ofereceFiltros(FiltrosDeLista filtros, TAlignEdit* codigo, TVisor* nome,
                                           const OutrosCampos& outros)
{
    m_filtros = std::move(filtros);
    m_codigo = codigo;
    m_nome = nome;
    m_campos = outros;
    m_campos[Codigo] = codigo;
    for (const FiltroDeLista& oferecido : m_filtros)
        boxFiltro->addItem(oferecido.titulo);
    boxFiltro->setMaxVisibleItems(boxFiltro->count());
    // Called directly before the change is connected, to set up the controls of the first filter.
    boxFiltroClick();
    aoMudar(boxFiltro, [this] { boxFiltroClick(); });
    aoSair(m_codigo, [this] { edtCodigoExit(); });
}

void TFormConsultaFiltrada::filtraCliente(int cliente)
{
    DesativarUltDados();
    // Choosing the filter makes boxFiltroClick clear the code, so the code is set after it.
    // PreencheBusca then finds the name without opening a list.
    ComboBoxLocate(boxFiltro, "Cliente");
    m_codigo->SetInteiro(cliente);
    PreencheBusca(Dados::tPessoa, {{"codigo", m_codigo}, {"nome", m_nome}});
}

QString TFormConsultaFiltrada::semRegistros() const
{
    return TFormConsultaModulos::semRegistros()
        + QString("\nPeríodo: %1 a %2.").arg(FormataData(edtDt1->Data()), FormataData(edtDt2->Data()));
}

FiltroEscolhido TFormConsultaFiltrada::filtroEscolhido() const
{
    const auto campo = m_campos.find(filtro().pede);
    const QString digitado = campo != m_campos.end() ? ValorDoControle(campo->second).texto() : QString();
    // toInt gives 0 for text that is no number, so such a filter has to be read from texto.
    return {.filtro = filtro(),
            .codigo = digitado.toInt(),
            .texto = digitado,
            .valorInicial = edtV1->Valor(),
            .valorFinal = edtV2->Valor()};
}

void TFormConsultaFiltrada::boxFiltroClick()
{
    // The filter of the last search may not be offered any more.
    if (boxFiltro->currentIndex() < 0)
        return boxFiltro->setCurrentIndex(0);

    // Hidden fields are emptied too, so that a value typed for one filter doesn't pass to the
    // next. An Opcao field keeps its choice.
    for (const auto& [pedido, campo] : m_campos) {
        RotuloDe(campo)->setText(filtro().titulo + ":");
        campo->setVisible(filtro().pede == pedido);
        if (pedido != Opcao)
            LimpaControle(campo);
    }
    m_nome->clear();
    m_nome->setVisible(filtro().tabela.has_value());
    for (TEditNum* valor : {edtV1, edtV2}) {
        valor->SetValor(0);
        valor->setVisible(filtro().pede == Valores);
    }
}

void TFormConsultaFiltrada::edtCodigoExit()
{
    const FiltroDeLista& escolhido = filtro();
    if (!escolhido.tabela)
        return;
    DestinosDeBusca destinos{{"codigo", m_codigo}};
    if (!escolhido.nomeDoCodigo)
        destinos.push_back({escolhido.colunaDoNome, m_nome});
    // The list may replace or clear the code, so nomeDoCodigo gets it only after this call.
    SQL_Browser(*escolhido.tabela, destinos, {.filtro = escolhido.restricao});
    if (escolhido.nomeDoCodigo)
        m_nome->setText(escolhido.nomeDoCodigo(BancoCentral(), m_codigo->inteiro()));
}
