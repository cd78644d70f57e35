#pragma once

#include "core/Preferencias.h"
#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"

#include <QListWidget>

/// The logged user's choice, order and widths of a grid's columns, kept in the central database.
class tPosicaoCamposGrid {
public:
    tPosicaoCamposGrid(GradeBase* grade, QString id, DonoDasColunas dono = DonoDasColunas::Grade);

    const QString& id() const { return m_id; }
    void setId(const QString& id) { m_id = id; }

    /// Shows only the saved columns. With none saved that the grid has, the grid stays as it is.
    void Carregar();
    void Salvar();
    /// Saves when the operator has moved or resized a column since `Carregar`.
    void salvaSeMudou();
    /// Lets the user tick the columns to show, and saves the choice.
    void escolheCampos();

private:
    QList<ColunaSalva> colunas() const;

    GradeBase* m_grade;
    QString m_id;
    DonoDasColunas m_dono;
    QList<ColunaSalva> m_carregado;
};

/// Chooses which of a grid's columns show; confirming applies the choice.
class TFormConsultaDispFields : public TFormPadrao {
public:
    explicit TFormConsultaDispFields(GradeBase* grade);

private:
    void salva();

    GradeBase* m_grade;
    QListWidget* lstCampos = cria<QListWidget>("lstCampos");
};
