/*
 * Reads the settings of the checkout scale and asks it for a weight. `ConfiguraBalanca` loads the
 * label settings every time, but those of the equipment only when the scale is in use. `LePeso`
 * takes the resulting record, sends one request through the port and gathers bytes until a whole
 * answer stands among them. The answer then becomes either a weight in kilograms or the reason why
 * there is none.
 */
#include "devices/Balanca.h"

#include "core/Configuracao.h"
#include "core/FalhaDeConexao.h"
#include "core/IniPDV.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Texto.h"

#include <QDeadlineTimer>

using namespace std::chrono_literals;

namespace {

constexpr char ENQ = 5;
constexpr char STX = 2;
constexpr char ETX = 3;
// Sets both the length of an answer and the most decimals that `leDivisor` accepts.
constexpr int digitosDoPeso = 5;

QString valorDe(const QString& chave)
{
    return LeGravaIniPDV(chave).trimmed().toUpper();
}

/// The digits of a number in `config.ini`, as they stand; empty without one.
QString numeroDe(const char* chave)
{
    return NumeroNoTexto(LerConfig(chave), 0);
}

// Takes only the three listed speeds and falls back to 4800. The warning is given for a serial
// reader alone, so `leitor` must be known before the call.
int leVelocidade(LeitorBalanca leitor)
{
    const int velocidade = IniPDVInteira("BitsSegundoBalanca");
    if (QList{2400, 4800, 9600}.contains(velocidade))
        return velocidade;
    if (leitor == LeitorBalanca::Serial) {
        MsgAtencao("Configuração de Bits por Segundo da balança desconhecido: '" + valorDe("BitsSegundoBalanca")
                   + "'.\nFoi adotado a configuração de 4800.");
    }
    return 4800;
}

int leBits()
{
    const int bits = IniPDVInteira("BitsDadosBalanca");
    if (bits == 7 || bits == 8)
        return bits;
    MsgAtencao("Configuração para Bits de Dados da balança desconhecida: '" + valorDe("BitsDadosBalanca")
               + "'.\nFoi adotado a configuração de 8.");
    return 8;
}

// The position in the list is cast to the enumeration, so the two must change together. An empty
// setting is not in the list either and ends in the warning.
Paridade leParidade()
{
    const QString valor = valorDe("ParidadeBalanca");
    // In the order of the enumeration.
    if (const auto posicao = QStringList{"NONE", "EVEN", "ODD", "SPACE"}.indexOf(valor); posicao >= 0)
        return Paridade(posicao);
    MsgAtencao("Configuração de Paridade da balança desconhecida: '" + valor
               + "'.\nFoi adotado a configuração \"NONE\".");
    return Paridade::Nenhuma;
}

// Gives the power of ten that turns the digits, once multiplied by `fatorPeso`, into kilograms.
// Without a setting, factor 1 gives 1000 and factor 10 gives 10000, so "01250" is 1.25 kg either
// way: 1250 / 1000 or 12500 / 10000.
int leDivisor(int fatorPeso)
{
    const QString valor = valorDe("NDecimaisBalanca");
    // The scale sends grams, so whatever they are multiplied by is taken back here.
    const int decimais = valor.isEmpty() ? (fatorPeso == 10 ? 4 : 3) : StrToIntEstrito(valor);
    // Keeps the divisor between 1 and 100000. The error ends in `ConfiguraBalanca`, which warns
    // and returns nothing.
    if (decimais < 0 || decimais > digitosDoPeso)
        throw Erro("NDecimaisBalanca");
    int divisor = 1;
    for (int i = 0; i < decimais; ++i)
        divisor *= 10;
    return divisor;
}

// The order matters: `leVelocidade` needs the reader and `leDivisor` needs the factor. A model
// that is not recognised leaves the reader as `Desconhecido`, which `LePeso` refuses.
void leEquipamento(ConfigBalanca& balanca)
{
    const QString modelo = valorDe("BALANCADLL");
    const bool filizola = modelo == "FILIZOLA (CS)";
    // This model counts only when a parenthesis follows its name; the bare name is not recognised.
    const bool urano = modelo.contains('(') && modelo.section('(', 0, 0).trimmed() == "URANO";
    if (modelo == "P05" || urano || filizola)
        balanca.leitor = LeitorBalanca::Serial;
    else if (modelo == "PCSCALE")
        balanca.leitor = LeitorBalanca::PcScale;
    balanca.fatorPeso = filizola ? 10 : 1;
    balanca.porta = LeGravaIniPDV("PortaBalanca").trimmed();
    balanca.linha = {.velocidade = leVelocidade(balanca.leitor), .bits = leBits(), .paridade = leParidade()};
    balanca.divisor = leDivisor(balanca.fatorPeso);
}

/// The five characters of the first whole answer, whatever noise came before it.
std::optional<QString> respostaEm(const QByteArray& bytes)
{
    // An answer takes seven bytes: STX, five characters and ETX. With one byte of noise before
    // "01250" there are eight, and the match comes at i = 1, where the ETX is at index 7. Until
    // the ETX has arrived, nothing is returned and the caller reads on.
    for (qsizetype i = 0; i + digitosDoPeso + 1 < bytes.size(); ++i) {
        if (bytes[i] == STX && bytes[i + digitosDoPeso + 1] == ETX)
            return De1252(bytes.mid(i + 1, digitosDoPeso));
    }
    return std::nullopt;
}

// Five digits are a weight, and three repeated letters tell why there is none. Anything else
// counts as no answer. The number becomes `Currency` before the division, so the fraction of a
// kilogram is kept.
LeituraBalanca interpreta(const QString& resposta, const ConfigBalanca& balanca)
{
    if (SoTemDigitos(resposta))
        return {SituacaoPeso::Estavel, Currency(resposta.toInt()) * balanca.fatorPeso / balanca.divisor};
    if (resposta == "IIIII")
        return {SituacaoPeso::Instavel};
    if (resposta == "NNNNN")
        return {SituacaoPeso::Negativo};
    return {resposta == "SSSSS" ? SituacaoPeso::Excedido : SituacaoPeso::SemResposta};
}

} // namespace

std::optional<ConfigBalanca> ConfiguraBalanca()
{
    try {
        ConfigBalanca balanca{
            .CALCBALANCA = numeroDe("CALCBALANCA"),
            .DigVerificBalanca = numeroDe("DigVerificBalanca"),
            .CodProdBalanca1 = numeroDe("CodProdBalanca1"),
            .CodProdBalanca2 = numeroDe("CodProdBalanca2"),
            .pesoFormatoBalanca1 = numeroDe("pesoFormatoBalanca1"),
            .pesoFormatoBalanca2 = numeroDe("pesoFormatoBalanca2"),
        };
        // The setting is in grams: 5 becomes 0.005 kg. Zero keeps the default of the structure.
        if (const Currency gramas = ConfigValor("margemPeso"); gramas != 0)
            balanca.margemPeso = gramas / 1000;
        // Whatever begins with S has always turned it on.
        const bool ligada = IniPDVLigada("balanca") || valorDe("balanca").startsWith('S');
        // The switch alone is not enough: `CALCBALANCA` must also be "0" or "1".
        balanca.emUso = ligada && (balanca.CALCBALANCA == "0" || balanca.CALCBALANCA == "1");
        // A till without a scale skips this, and so gets no warnings about speed, bits or parity.
        if (balanca.emUso)
            leEquipamento(balanca);
        return balanca;
    } catch (const Erro& erro) {
        MsgAtencao("Não foi possível configurar a balança.\n" + AvisoDaFalha(erro));
        // Differs from a record with `emUso` false, which is a good configuration of a till that
        // has no scale.
        return std::nullopt;
    }
}

QString LeituraBalanca::problema() const
{
    switch (situacao) {
    case SituacaoPeso::Instavel:
        return "Peso instável na balança.";
    case SituacaoPeso::Negativo:
        return "Peso negativo na balança.";
    case SituacaoPeso::Excedido:
        return "Peso acima da capacidade da balança.";
    case SituacaoPeso::SemResposta:
        return "A balança não respondeu.";
    case SituacaoPeso::Estavel:
        // A stable reading can still be zero, so the weight itself is checked below.
        break;
    }
    return peso > 0 ? QString() : "Não há peso na balança.";
}

// Sends a single request and then only listens. The port is closed on every way out, exceptions
// included, when `porta` leaves the scope.
LeituraBalanca LePeso(const ConfigBalanca& balanca)
{
    if (balanca.leitor == LeitorBalanca::Desconhecido)
        throw Erro("O modelo da balança (BALANCADLL) não está configurado.");
    Porta porta = Porta::paraConversa(balanca.porta, balanca.linha);
    porta.escreve({&ENQ, 1});
    QByteArray recebidos;
    // One deadline covers all the reads, and each waits only for the time that is left. The bytes
    // are accumulated because an answer may arrive in pieces.
    for (const QDeadlineTimer prazo(1s); !prazo.hasExpired();) {
        recebidos += porta.le(std::chrono::milliseconds(prazo.remainingTime()));
        if (const auto resposta = respostaEm(recebidos))
            return interpreta(*resposta, balanca);
    }
    // The default reading is `SemResposta`, with no weight.
    return {};
}
