#pragma once

#include <QString>

/// The text by which printers, fiscal reports and invoices name this build of the program.
inline const QString PafMd5 = "7C1E94B05AD2F6388E40C7B19D5A2F63";
