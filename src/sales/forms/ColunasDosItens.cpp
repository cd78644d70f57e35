/*
 * Chooses which columns a document's grid shows: ColunasUsadas leaves out optional ones that hold
 * nothing, and MostraColunasQueCabem hides dispensable ones until the rest fit a width of 960.
 */
#include "sales/forms/ColunasDosItens.h"

#include "core/forms/Estilo.h"

void MostraColunasQueCabem(GradeBase& grade, QList<int> colunas, const QStringList& dispensaveis)
{
    constexpr int larguraNaMenorTela = 960;
    constexpr int menorDescricao = 18;
    const auto ocupado = [&] {
        int largura = 0;
        // A column without a fixed width counts as 18 characters, the least the description may
        // take.
        for (const int coluna : std::as_const(colunas))
            largura +=
                grade.formatos()[coluna].largura > 0 ? grade.columnWidth(coluna) : LarguraDe(&grade, menorDescricao);
        return largura;
    };
    // A hidden column has no width.
    if (colunas != grade.colunasVisiveis())
        grade.SetColunasVisiveis(colunas);
    for (const QString& nome : dispensaveis) {
        // Measured again after each removal, so no more columns go than needed.
        if (ocupado() <= larguraNaMenorTela)
            break;
        colunas.removeOne(grade.colunaChamada(nome));
        grade.SetColunasVisiveis(colunas);
    }
}

QList<int> ColunasUsadas(const GradeBase& grade, const QStringList& opcionais)
{
    const auto usada = [&](int coluna) {
        for (int linha = 0; linha < grade.quantidade(); ++linha) {
            const ValorExibido valor = grade.valor(linha, coluna);
            const auto* numero = std::get_if<Currency>(&valor);
            // A numeric zero counts as unused, whatever its text shows. With no lines, all the
            // optional columns go.
            if (numero ? *numero != 0 : !grade.texto(linha, coluna).isEmpty())
                return true;
        }
        return false;
    };
    QList<int> colunas;
    for (int coluna = 0; coluna < std::ssize(grade.formatos()); ++coluna) {
        if (!opcionais.contains(grade.formatos()[coluna].titulo) || usada(coluna))
            colunas << coluna;
    }
    return colunas;
}
