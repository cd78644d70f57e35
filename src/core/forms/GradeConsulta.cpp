/*
 * Turns query rows into grid columns and a grid into a listing for reports. Field descriptions
 * come first: they make the columns, whose functions read each value out of its row when the grid
 * asks for it, and only then do rows go in. The listing takes just the visible columns, in their
 * order on screen, so it follows what was hidden or rearranged.
 */
#include "core/forms/GradeConsulta.h"

#include "core/Dados.h"
#include "core/Preferencias.h"

namespace {

TipoColuna tipoDe(const ValorExibido& valor)
{
    if (EhNumero(valor))
        return std::holds_alternative<Currency>(valor) ? TipoColuna::Decimal : TipoColuna::Inteiro;
    if (std::holds_alternative<QDate>(valor))
        return TipoColuna::Data;
    return std::holds_alternative<QDateTime>(valor) ? TipoColuna::DataHora : TipoColuna::Texto;
}

ValorListagem paraListagem(const ValorExibido& valor)
{
    if (std::holds_alternative<bool>(valor))
        return TextoExibido(valor);
    // An empty text becomes an empty cell, with no type of its own.
    if (valor == ValorExibido(QString()))
        return {};
    return std::visit([](const auto& conteudo) { return ValorListagem(conteudo); }, valor);
}

ColunaListagem colunaDe(const GradeBase& grade, int coluna)
{
    // The scan stops at the first value that is not a text: after two empty cells, a Currency in
    // the third row makes the column Decimal.
    const FormatoDeColuna& formato = grade.formatos()[coluna];
    ColunaListagem impressa{.titulo = formato.titulo,
                            .decimais = formato.decimais == decimaisDeQuantidade ? 3 : formato.decimais};
    // An empty cell is a text whatever its column holds.
    for (int linha = 0; linha < grade.quantidade() && impressa.tipo == TipoColuna::Texto; ++linha)
        impressa.tipo = tipoDe(grade.valor(linha, coluna));
    return impressa;
}

} // namespace

void TGradeConsulta::DefineCampos(DescricoesDeCampos campos)
{
    // The old rows must go first, or the new columns would be reading rows of another query.
    Limpa();
    m_campos = std::move(campos);
    std::vector<Coluna> colunas;
    // Each function keeps its own copy of the field, so it does not depend on `m_campos`.
    for (const DescricaoCampo& campo : m_campos)
        colunas.push_back(
            {campo.rotulo, [campo](const Linha& linha) { return campo.valor(linha); }, campo.largura, campo.decimais});
    DefineColunas(std::move(colunas));
    QList<int> visiveis;
    for (int coluna = 0; coluna < std::ssize(m_campos); ++coluna) {
        if (m_campos[coluna].visivel)
            visiveis << coluna;
    }
    SetColunasVisiveis(visiveis);
}

void TGradeConsulta::exibe(const Resultado& resultado, const QString& tabela)
{
    // In this order, since `DefineCampos` empties the grid.
    DefineCampos(DescreveCampos(resultado, tabela));
    DefineLinhas(resultado);
}

void TGradeConsulta::usaCoresDe(const QString& tabela)
{
    // The rules are read once, here, and kept by the function; a later change to them needs
    // another call.
    corDaLinha = [regras = CarregaCorCondicional(BancoCentral(), tabela)](const Linha& linha) {
        return AplicaCorCondicional(regras, linha);
    };
}

Listagem ListagemDaGrade(const GradeBase& grade, const QStringList& totais, const QStringList& grupos)
{
    const QList<int> colunas = grade.colunasVisiveis();
    Listagem listagem;
    for (const int coluna : colunas) {
        ColunaListagem& impressa = listagem.colunas.emplace_back(colunaDe(grade, coluna));
        impressa.totaliza = totais.contains(grade.nomeDaColuna(coluna), Qt::CaseInsensitive);
        impressa.agrupa = grupos.contains(grade.nomeDaColuna(coluna), Qt::CaseInsensitive);
    }
    for (int linha = 0; linha < grade.quantidade(); ++linha) {
        QList<ValorListagem>& celulas = listagem.linhas.emplace_back();
        for (const int coluna : colunas)
            celulas << paraListagem(grade.valor(linha, coluna));
    }
    return listagem;
}
