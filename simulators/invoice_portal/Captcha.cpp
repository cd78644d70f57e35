#include "simulators/invoice_portal/Captcha.h"

namespace {

/// Seven rows of five dots.
const std::map<QChar, std::array<int, 7>> desenhos{
    {u'A', {14, 17, 17, 31, 17, 17, 17}}, {u'E', {31, 16, 16, 30, 16, 16, 31}}, {u'H', {17, 17, 17, 31, 17, 17, 17}},
    {u'R', {30, 17, 17, 30, 20, 18, 17}}, {u'a', {0, 0, 14, 1, 15, 17, 15}},    {u'd', {1, 1, 13, 19, 17, 17, 15}},
    {u'e', {0, 0, 14, 17, 31, 16, 14}},   {u'n', {0, 0, 22, 25, 17, 17, 17}},   {u'3', {30, 1, 1, 14, 1, 1, 30}},
    {u'4', {2, 6, 10, 18, 31, 2, 2}},     {u'7', {31, 1, 2, 4, 8, 8, 8}},
};

constexpr int ponto = 6, largura = 32 * ponto, altura = 10 * ponto;

QChar umDe(const QString& letras)
{
    return letras[QRandomGenerator::global()->bounded(letras.size())];
}

bool temTinta(const QString& texto, int x, int y)
{
    const int coluna = x / ponto - 1, letra = coluna / 6;
    const int linha = y / ponto - 1 - letra % 2;
    if (coluna < 0 || letra >= texto.size() || linha < 0 || linha >= 7)
        return false;
    return desenhos.at(texto[letra])[linha] << 1 >> (5 - coluna % 6) & 1;
}

} // namespace

QString SorteiaCaptcha()
{
    return QString(umDe("AEHR")) + umDe("aden") + umDe("347") + umDe("AEHR") + umDe("aden");
}

QByteArray ImagemDoCaptcha(const QString& texto)
{
    const QByteArray tamanho = QByteArray(1, char(largura)) + '\0' + char(altura) + '\0';
    const QByteArray cores = QByteArray::fromHex("eef1f5203050").leftJustified(128 * 3, '\0');
    QByteArray gif = "GIF87a" + tamanho + QByteArray::fromHex("f60000") + cores;
    gif += QByteArray::fromHex("2c00000000") + tamanho + QByteArray::fromHex("0007");

    // With 128 colours each code is one byte, as long as the table is cleared before it grows.
    constexpr int porBloco = largura / 2;
    for (int inicio = 0; inicio < largura * altura; inicio += porBloco) {
        gif += char(porBloco + 1);
        gif += '\x80';
        for (int i = inicio; i < inicio + porBloco; ++i)
            gif += char(temTinta(texto, i % largura, i / largura));
    }
    return gif + QByteArray::fromHex("0181003b");
}
