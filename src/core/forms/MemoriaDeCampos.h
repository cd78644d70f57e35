#pragma once

#include <QString>

class QWidget;

// What was last typed in a form, kept on this machine in a file named after it.

/// Saves the value of each named entry inside the panel, passwords excepted.
void GuardarDadosInfo(QWidget* painel, const QString& nome);

/// Puts the saved values back; controls with none saved, or hidden by an earlier one, stay as they are.
void RecuperarDadosInfo(QWidget* painel, const QString& nome);
