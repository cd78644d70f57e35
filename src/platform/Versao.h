#pragma once

#include <QString>

/// The program's version, such as "1.0.0".
QString VersaoPrograma();
