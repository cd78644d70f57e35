#pragma once

#include "pos/Pdv.h"
#include "pos/exportacao/Exportacao.h"

/// The return to idle, which ends every operation of the till: settles what the fiscal printer and the card client
/// have pending, forgets the sale, exports when that is automatic, and says whether the till can sell.
void ReiniciaPDV(Pdv& pdv);

/// Puts the idle message in the till's title.
void MostraSituacaoDoCaixa(Pdv& pdv);

/// Takes a package newly published, and has its tables ready for the next item.
void TomaPacotePublicado(Caixa& caixa);

/// An export that nobody asked for: after a failure the movement waits for the next one, and a server that went away
/// puts the till off-line. Answers whether it is over: only a busy or a lost server is worth another try at once.
bool ExportaSemInterromper(Caixa& caixa, FilaNoCaixa fila = FilaNoCaixa::Nao, int esperada = 0);
