#pragma once

#include "labels/ImpressaoDeEtiquetas.h"
#include "platform/Arquivos.h"
#include "sales/support/TesteDeVendas.h"

/// The codes of the sample layouts.
namespace LayoutDeExemplo {
inline constexpr int gondola = 1, porQuantidade = 2, porSituacao = 3, termica = 4, cartao = 5, fornecedor = 6, dav = 7,
                     pedido = 8, consignacao = 9, movimentacao = 10;
}

inline void CarregaLayoutsDeExemplo(Banco& banco)
{
    banco.executaRoteiro(QString::fromUtf8(LeArquivo(":/layouts/exemplos.sql")));
}

/// The demonstration shop with the sample layouts.
class TesteDeEtiquetas : public TesteDeVendas {
protected:
    TesteDeEtiquetas() { CarregaLayoutsDeExemplo(banco); }

    /// The text of the print.
    QString imprime(const PedidoDeEtiquetas& pedido)
    {
        etiq_ImprimeEtiquetas(banco, pedido);
        return impressos.texto();
    }
};
