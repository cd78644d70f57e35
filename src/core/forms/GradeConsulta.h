#pragma once

#include "core/Campos.h"
#include "core/forms/Grade.h"
#include "platform/relatorio/Listagem.h"

/// A grid over the rows of a query.
class TGradeConsulta : public tGrade<Linha> {
public:
    /// Makes a column of each field.
    void DefineCampos(DescricoesDeCampos campos);
    const DescricoesDeCampos& campos() const { return m_campos; }

    /// Shows a query's rows with the usual look of the table's columns.
    void exibe(const Resultado& resultado, const QString& tabela = {});

    /// Colours the rows by the shop's rules for that table.
    void usaCoresDe(const QString& tabela);

    QString nomeDaColuna(int coluna) const override { return m_campos[coluna].nome; }

private:
    DescricoesDeCampos m_campos;
};

/// What a grid shows, ready for `RelatorioDataSet`. Columns are named as `nomeDaColuna` does, case ignored.
Listagem ListagemDaGrade(const GradeBase& grade, const QStringList& totais = {}, const QStringList& grupos = {});
