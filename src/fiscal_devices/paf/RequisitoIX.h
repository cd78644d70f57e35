#pragma once

#include <QString>

/// `RequisitoIX.txt` in the program folder: the files that the program consists of, each with its MD5.
QString ArquivoRequisitoIX();

/// Writes it afresh, as each start must, and answers whether it was signed.
bool GeraArquivoRequisitoIX();
