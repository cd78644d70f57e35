/*
 * Cleans free text and formats amounts for the fields of a request, with one character filter
 * behind the three text functions.
 */
#include "nfe/envio/txt/Textos.h"

#include "core/fiscal/TextosNFe.h"
#include "platform/Texto.h"

namespace {

QString comBrancos(const QString& texto)
{
    // Composed form keeps an accented letter as one accepted character. A CRLF pair becomes one
    // blank, not two.
    QString limpo = texto.normalized(QString::NormalizationForm_C).replace("\r\n", " ");
    for (QChar& letra : limpo) {
        const bool aceita = (letra >= u' ' && letra <= u'~' && letra != u'|') || (letra >= u'¡' && letra <= u'ÿ');
        if (!aceita)
            letra = u' ';
    }
    return limpo;
}

} // namespace

QString TextoNFeComBrancos(const QString& texto, int maximo)
{
    return comBrancos(texto).left(maximo);
}

QString TextoNFe(const QString& texto, int maximo)
{
    // The second trim removes a blank that the cut may leave at the end.
    return comBrancos(texto).trimmed().left(maximo).trimmed();
}

QString TextoNFeSemAcentos(const QString& texto, int maximo)
{
    return TextoNFe(RetiraAcentos(comBrancos(texto)), maximo);
}

QString CampoNFe(const Celula& valor)
{
    return ValorNFe(2, valor.valor());
}

QString ProdutoDoItem(const Linha& item)
{
    return item["codprod"].texto() + "." + item["nome"].texto();
}
