#pragma once

#include <QBoxLayout>
#include <QGroupBox>
#include <QLabel>
#include <QTabWidget>

#include <vector>

// A form's layout is written as it looks:
//
//     monta({
//         EmLinha({{"Código:", edtCodigo}, {"Nome:", edtNome}, {"UF:", edtUf, 3}}),
//         Quadro("Preços", {EmLinha({{"Custo:", edtCusto}, {"Venda:", edtVenda}})}),
//         grid,
//     });
//
// Tab and Enter follow that order.

/// One piece of a layout: a control, a control under its caption, or another layout.
class ItemDeTela {
public:
    ItemDeTela(QWidget* controle);
    ItemDeTela(QLayout* arranjo);
    /// The caption shows and hides with the control. The width is in characters; without one, a text takes the room
    /// there is, and an amount, a date or a code keeps its own.
    ItemDeTela(const QString& rotulo, QWidget* controle, int largura = 0);

    /// Empty room that pushes what follows it to the far end.
    static ItemDeTela folga() { return ItemDeTela(static_cast<QWidget*>(nullptr)); }

    void entraEm(QBoxLayout* arranjo) const;

private:
    QWidget* m_controle = nullptr;
    QLayout* m_arranjo = nullptr;
};

using ItensDeTela = std::initializer_list<ItemDeTela>;

QBoxLayout* EmLinha(ItensDeTela itens);
QBoxLayout* EmColuna(ItensDeTela itens);

/// A card with a title, which may be empty, and the items one under the other.
QGroupBox* Quadro(const QString& titulo, ItensDeTela itens);

/// The items one under the other, with no frame, to be shown, hidden or disabled together.
QWidget* Bloco(ItensDeTela itens);

/// Adds a page to the tabs and answers it.
QWidget* AdicionaAba(QTabWidget* abas, const QString& titulo, ItensDeTela itens);

/// The caption over a control; null when it has none.
QLabel* RotuloDe(const QWidget* controle);

/// The controls that take the focus, in the order they are laid out.
QWidgetList ControlesEmOrdem(QWidget* raiz);

/// Whether the control, or something it lies in, was hidden. One on a page that is not in front is not hidden.
bool EstaOculto(const QWidget* controle);

/// Puts the focus on the control, bringing its page to the front and selecting its text.
void Foca(QWidget* controle);

void AcessarEnabled(const QWidgetList& controles, bool habilitados);
void AcessarVisible(const QWidgetList& controles, bool visiveis);
