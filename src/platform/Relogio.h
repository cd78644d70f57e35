#pragma once

#include <QDateTime>

// The program's one clock. Every date and time that reaches a sale or a document comes from here.

QDateTime Agora();
QDate Hoje();

/// Makes the clock read this moment now and run on from it. The machine's own clock is left alone.
void AjustaRelogio(const QDateTime& momento);

/// Back to the machine's time.
void RestauraRelogio();
