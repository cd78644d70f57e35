/*
 * Lets the cashier pick one open document, or mark several pre-sales, and gives back their codes.
 * A typed number is looked up in the listed rows first and through m_busca only when it is not
 * there; the row found becomes the current one. In single mode Enter confirms the current row at
 * once, while in merge mode it adds or removes a mark and F7 ends the choice. Both modes leave
 * their answer in m_escolhidos.
 */
#include "pos/forms/itens/FormPreVendaSelect.h"

namespace {

using Documento = DocumentoEmAberto;

QString tituloDe(const TelaPreVendaSelect& pedido)
{
    return pedido.varios ? "Mesclar Pré-Vendas" : pedido.tipo == TipoDavPre::Dav ? "DAV" : "Pré-Venda";
}

} // namespace

TFormPreVendaSelect::TFormPreVendaSelect(const TelaPreVendaSelect& pedido)
    : TFormPadraoECF(tituloDe(pedido),
                     pedido.varios ? "Marque cada pré-venda com Enter." : "Digite o número ou escolha na lista.")
    , m_varios(pedido.varios)
    , m_busca(pedido.busca)
{
    using Coluna = tGrade<Documento>::Coluna;
    const bool dav = pedido.tipo == TipoDavPre::Dav;
    edtNumero->SetLargura(12);
    edtNumero->setMaxLength(10);
    monta({{dav ? "Número:" : "Comanda ou número:", edtNumero}, grid});
    std::vector<Coluna> colunas{{"Número", &Documento::numero, 7},
                                dav ? Coluna{"Operação", &Documento::operacao, 12}
                                    : Coluna{"Comanda", &Documento::comanda, 7},
                                {"Emissão", &Documento::emissao, 17},
                                {"Cliente", &Documento::nomeCliente},
                                {"Total", &Documento::total, 9}};
    if (m_varios) {
        // The tick is worked out from m_escolhidos and not kept in the row, so escolhe has only to
        // repaint the grid after a change.
        const auto marca = [this](const Documento& d) { return QString(m_escolhidos.contains(d.codigo) ? "✓" : ""); };
        colunas.insert(colunas.begin(), Coluna{"", marca, 2});
    }
    grid->DefineColunas(colunas);
    grid->DefineLinhas(pedido.documentos);
    // The keyboard stays in edtNumero; that is why Up and Down are passed on to the grid below.
    grid->setFocusPolicy(Qt::NoFocus);
    aoEscolher(grid, [this] { escolhe(); });
    aoTeclar(Qt::Key_Return, [this] { escolhe(); });
    aoTeclar(Qt::Key_Up, [this] { grid->Anterior(); });
    aoTeclar(Qt::Key_Down, [this] { grid->Proximo(); });
    SetTamanho(900, 560);
}

// A comanda wins over a document number: typing 12 goes to the row with comanda 12 even if another
// row has number 12.
bool TFormPreVendaSelect::localiza(int numero)
{
    return grid->Localiza([&](const Documento& d) { return d.comanda == numero; })
        || grid->Localiza([&](const Documento& d) { return d.numero == numero; });
}

void TFormPreVendaSelect::vaiAoNumeroDigitado()
{
    const int numero = edtNumero->inteiro();
    if (edtNumero->texto().isEmpty())
        return;
    if (numero != 0 && !localiza(numero))
        grid->AdicionaLinhas(m_busca(numero));
    // Searched again because m_busca may have added the row just now. Zero is refused without any
    // search.
    if (numero == 0 || !localiza(numero))
        recusa(edtNumero, "Não há documento em aberto com o número " + edtNumero->texto() + ".");
    edtNumero->clear();
}

void TFormPreVendaSelect::escolhe()
{
    if (!m_varios)
        return btnF7->click();
    vaiAoNumeroDigitado();
    // removeOne answers true when the code was already marked, so a second Enter on the same row
    // takes the mark off.
    if (grid->atual() && !m_escolhidos.removeOne(grid->atual()->codigo))
        m_escolhidos << grid->atual()->codigo;
    grid->viewport()->update();
}

void TFormPreVendaSelect::btnF7Click()
{
    if (!m_varios) {
        vaiAoNumeroDigitado();
        // With no current row m_escolhidos stays empty, and so does the answer.
        if (grid->atual())
            m_escolhidos = {grid->atual()->codigo};
    }
    conclui();
}
