#include "fiscal_devices/tef/discado/ArquivoTef.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

#include <QFileInfo>

using namespace std::chrono_literals;

namespace {

constexpr int tentativasDeLeitura = 9;
constexpr int maiorId = 7'000'000;
constexpr int maiorIndice = 999;

QString semAspas(QString linha)
{
    if (linha.startsWith('"'))
        linha.remove(0, 1);
    if (linha.endsWith('"'))
        linha.chop(1);
    return linha.trimmed().isEmpty() ? " " : linha;
}

} // namespace

ArquivoTef ArquivoTef::le(const QString& arquivo)
{
    for (int tentativa = 0; tentativa < tentativasDeLeitura; ++tentativa) {
        if (!QFileInfo::exists(arquivo))
            return {};
        try {
            return {LeLinhas(arquivo)};
        } catch (const Erro&) {
            Aguarda(500ms);
        }
    }
    MsgAtencao("Falha ao tentar efetivar leitura em \"" + arquivo + "\".");
    return {};
}

QString ArquivoTef::campo(const QString& numero) const
{
    const QString inicio = numero + " = ";
    for (const QString& linha : linhas) {
        if (linha.startsWith(inicio))
            return linha.mid(inicio.size());
    }
    return {};
}

int ArquivoTef::inteiro(const QString& numero) const
{
    return StrToInt2(campo(numero).trimmed());
}

Currency ArquivoTef::centavos(const QString& numero) const
{
    return Currency::deInteiro(campo(numero).trimmed().toLongLong(), 2);
}

void ArquivoTef::poe(const QString& numero, const QString& valor)
{
    linhas << numero + " = " + QString(valor).replace('\r', ' ').replace('\n', ' ');
}

QStringList ArquivoTef::via(int numero, bool resumida) const
{
    // Each of these fields counts the lines that the next one holds.
    QList<int> contadores = numero == 1 ? QList{710, 712} : QList{714};
    contadores.insert(resumida ? contadores.size() : 0, 28);
    QStringList texto;
    for (const int contador : contadores) {
        const int quantas = std::min(inteiro(ComZeros(3, contador) + "-000"), maiorIndice);
        for (int i = 1; i <= quantas; ++i)
            texto << semAspas(campo(ComZeros(3, contador + 1) + '-' + ComZeros(3, i)));
        if (quantas > 0)
            break;
    }
    return texto;
}

int ProximoIdTef()
{
    const QString arquivo = PastaSistema() + "cont_tef.txt";
    int id = QFileInfo::exists(arquivo) ? StrToInt2(LeLinhas(arquivo).value(0).trimmed()) : 0;
    if (id <= 0 || id > maiorId)
        id = 1;
    GravaLinhas(arquivo, {QString::number(id + 1)});
    return id;
}
