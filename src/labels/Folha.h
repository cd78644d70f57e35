#pragma once

#include "labels/Expressao.h"
#include "labels/Layout.h"
#include "platform/relatorio/Impresso.h"

/// Draws records in a layout: labels down each column and then across, with a document's header and footer.
class TFormEtiq_Relat {
public:
    /// Ends with a message when a component has no band or its expression cannot be read.
    explicit TFormEtiq_Relat(const Layout& layout);

    /// At least one record, after that many blank labels. `promocoes` is a block that follows the footer.
    Impresso monta(const Resultado& registros, int emBranco, const QList<Banda>& promocoes = {}) &&;

private:
    struct Componente : ComponenteDoLayout {
        std::optional<Expressao> expressao;
        QImage figura;
    };
    /// One of the layout's three bands.
    struct Modelo {
        double altura = 0;
        std::vector<Componente> componentes;

        void acumula(const Linha& registro);
    };
    /// A band as drawn for one record. What hangs over its edge takes no room.
    struct Faixa {
        Banda desenho;
        double altura = 0;
    };

    void etiq_RegistraComponentes(const QString& tipo);
    Modelo& etiq_BandaComponente(const ComponenteDoLayout& componente);

    /// Without a record it is a blank label, which has only frames and pictures.
    Faixa desenha(const Modelo& modelo, const std::optional<Linha>& registro) const;
    void escreve(Faixa& faixa, const Componente& texto, const Linha& registro) const;
    void poeBarras(Banda& banda, const Componente& barras, const Linha& registro) const;

    Faixa rodapeDaPagina() const;
    void abrePagina();
    void fechaPagina();
    /// Goes to the next column or page unless that much fits here. `proximo` is what a new page's header describes.
    void garanteLugar(double altura, const Linha& proximo);
    void poe(const Faixa& faixa);

    const Layout m_layout;
    Modelo qrCabecalho;
    Modelo QRBanda;
    Modelo qrRodape;
    QList<Banda> chBandPromocao; ///< Printed with each page's footer.

    Impresso m_impresso;
    std::optional<Linha> m_registro; ///< What the header and footer read.
    double m_margemInferior;
    int m_coluna = 0;
    double m_topo = 0;
    double m_fundo = 0;
    double m_y = 0;
};
