/*
 * Keeps rows of text under a fixed list of fields, cutting values to the field size as they enter.
 * Both adding and changing pass through the same cut, so stored rows already respect the limits.
 */
#include "nfce/document/danfce/TDfeDataSet.h"

TDfeDataSet::TDfeDataSet(QString nome, const QString& campos, const std::vector<Campo>& especiais)
    : m_nome(std::move(nome))
{
    for (const QString& campo : campos.split(' ')) {
        const auto especial = std::ranges::find(especiais, campo, &Campo::nome);
        m_campos.push_back(especial == especiais.end() ? Campo{campo} : *especial);
    }
}

void TDfeDataSet::acrescenta(const Linha& linha)
{
    m_linhas << cortada(linha);
}

// The index must be that of an existing row. Inserting replaces the value of this field and leaves
// the others as they were.
void TDfeDataSet::altera(qsizetype linha, const QString& campo, const QString& valor)
{
    m_linhas[linha].insert(cortada({{campo, valor}}));
}

void TDfeDataSet::limpa()
{
    m_linhas.clear();
    for (TDfeDataSet* detalhe : m_detalhes)
        detalhe->limpa();
}

TDfeDataSet::Linha TDfeDataSet::cortada(Linha linha) const
{
    for (const Campo& campo : m_campos) {
        if (const auto valor = linha.find(campo.nome); valor != linha.end() && !campo.inteiro)
            valor->truncate(campo.tamanho);
    }
    return linha;
}
