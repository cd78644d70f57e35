#include "pos/exportacao/DavsDaVenda.h"

QList<int> DavsDaVenda(const VendaDbf& venda)
{
    return venda.davpre > 0 ? venda.davpres + QList{venda.davpre} : venda.davpres;
}

void FinalizaDavs(Banco& banco, const QList<int>& davs, const CupomDoDav& cupom)
{
    banco.ExecutaSQL(R"(UPDATE davpre SET posicao = 'F', ecfcod = $1, ecfcoo = $2, ecfccf = $3,
                                          posicaoant = CASE posicao WHEN 'F' THEN posicaoant ELSE posicao END
                        WHERE codigo = ANY($4))",
                     {cupom.ecfcod, cupom.coo, cupom.ccf, davs});
}

void VinculaDavsAVenda(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento, int chave)
{
    if (const QList<int> davs = DavsDaVenda(venda); !davs.isEmpty()) {
        banco.enfileira(R"(UPDATE davpre SET nvenda = $1, posicao = 'F', ecfcod = $3, ecfcoo = $4,
                                  ecfccf = coalesce((SELECT max(ccf) FROM fc_ecfops WHERE ecfcod = $3 AND coo = $4), ecfccf)
                           WHERE codigo = ANY($2))",
                        {chave, davs, movimento.ecfcod, movimento.coo});
    }
}

void ReabreDavs(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento)
{
    // The coupon tells this sale's closing from that of a later sale, which may have picked the DAV up again.
    if (const QList<int> davs = DavsDaVenda(venda); !davs.isEmpty()) {
        banco.enfileira(R"(UPDATE davpre SET posicao = posicaoant, ecfcod = NULL, ecfcoo = NULL, ecfccf = NULL
                           WHERE codigo = ANY($1) AND posicao = 'F' AND coalesce(nvenda, 0) = 0
                             AND ecfcod = $2 AND ecfcoo = $3)",
                        {davs, movimento.ecfcod, movimento.coo});
    }
}
