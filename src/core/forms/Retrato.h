#pragma once

#include <QStringList>
#include <QWidget>

/// What the controls hold, line by line in a grid, to tell whether the operator changed anything there since.
QStringList Retrato(const QWidgetList& controles);

/// Asks whoever leaves what he has changed there. Enter keeps it.
[[nodiscard]] bool ConfirmaAbandono(const QString& oQue = "o lançamento");
