/*
 * Turns a collection account and an our-number into the digits that a boleto carries.
 * IdentificaNoBanco picks the layout by bank code, and the layout returns the printed fields along
 * with a free field of 25 digits. CodigoDeBarrasDoBoleto joins that field to bank, due date and
 * value, and LinhaDigitavel rearranges the finished barcode for typing. Every place in the barcode
 * is fixed, so the account data that enters the free field goes through digitos, which pads it or
 * throws.
 */
#include "finance/boleto/CodigoDoBoleto.h"

#include "core/Documentos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

#include <QRegularExpression>

namespace {

/// The number in exactly that many digits. Cutting it would send the money to someone else.
QString digitos(int largura, const QString& texto, const QString& nome)
{
    // Leading zeros go only while the number is too long: for four places "01234" becomes "1234",
    // while "12" is padded to "0012". Five significant digits throw.
    QString numero = soNumero(texto);
    while (numero.size() > largura && numero.startsWith(u'0'))
        numero.remove(0, 1);
    if (numero.isEmpty() || numero.size() > largura)
        throw Erro(QString("Não é possível gerar o boleto.\nO campo \"%1\" deve ter de 1 a %2 dígitos.")
                       .arg(nome)
                       .arg(largura));
    return lStr(largura, numero, u'0');
}

QString modulo11(const QString& numero)
{
    return QString::number(DigitoModulo11(numero));
}

QString modulo10(const QString& numero)
{
    // Weights 2 and 1 alternate from the right, and a product of two digits counts as the sum of
    // its digits. For "19", 9 x 2 = 18 counts 9 and 1 x 1 counts 1, so the sum is 10.
    int soma = 0;
    for (int i = 0; i < numero.size(); ++i) {
        const int produto = numero[numero.size() - 1 - i].digitValue() * (i % 2 == 0 ? 2 : 1);
        soma += produto / 10 + produto % 10;
    }
    // The outer remainder turns 10 into 0 when the sum is a multiple of ten, so the result stays a
    // single digit.
    return QString::number((10 - soma % 10) % 10);
}

QString comDigito(const QString& numero, const QString& digito)
{
    return digito.isEmpty() ? numero : numero + "-" + digito;
}

QString agenciaDe(const ContaCobranca& conta)
{
    return digitos(4, conta.agencia, "Agência");
}

QString agenciaEConta(const ContaCobranca& conta)
{
    return comDigito(agenciaDe(conta), conta.dvAgencia) + " / " + comDigito(conta.conta, conta.dvConta);
}

/// The layout for agreements of seven digits, with which the our-number begins.
IdentificacaoBancaria bancoDoBrasil(const ContaCobranca& conta, const QString& nossoNumero)
{
    if (!SoTemDigitos(conta.convenio))
        throw Erro(
            "Não é possível gerar o boleto.\nO convênio da conta de cobrança deve ser informado, só com dígitos.");
    const QString numero = digitos(17, nossoNumero, "Nosso Número");
    // It may be followed by its variation, as in "17-019".
    const QString carteira = digitos(2, conta.carteira.section(QRegularExpression("\\D"), 0, 0), "Carteira");
    // Six zeros, 17 digits of our-number and 2 of carteira fill the 25 places. The carteira is
    // printed as registered, with its variation.
    return {"Banco do Brasil", "001-9", "000000" + numero + carteira, numero, agenciaEConta(conta), conta.carteira};
}

IdentificacaoBancaria santander(const ContaCobranca& conta, const QString& nossoNumero)
{
    const QString cedente = digitos(7, conta.cedente, "Cedente");
    const QString numero = digitos(12, nossoNumero, "Nosso Número");
    const QString carteira = digitos(3, conta.carteira, "Carteira");
    // The free field adds up as 1 + 7 + 12 + 1 + 1 + 3 = 25. The check digit enters it without the
    // hyphen of the printed number.
    return {
        .nomeBanco = "Santander",
        .codigoBanco = "033-7",
        .campoLivre = "9" + cedente + numero + modulo11(numero) + "0" + carteira,
        .nossoNumero = comDigito(numero, modulo11(numero)),
        .agenciaCodigo = agenciaDe(conta) + " / " + cedente,
        .carteira = carteira,
    };
}

struct BeneficiarioDaCaixa {
    QString campo; ///< The seven places that it takes in the barcode.
    QString impresso;
};

/// A code of six digits shares its field with its check digit. One of seven, from 1100000 on, fills the field alone.
BeneficiarioDaCaixa beneficiarioDaCaixa(const QString& cedente)
{
    // Eight places tell the cases apart. "12345678" has no leading zero, so it is a code of seven
    // and its digit, printed "1234567-8"; "123456" is padded to "00123456", takes "0123456" in the
    // barcode and is printed "012345-6".
    const QString informado = digitos(8, cedente, "Cedente");
    if (!informado.startsWith(u'0'))
        return {informado.left(7), comDigito(informado.left(7), informado.right(1))};
    const QString campo = informado.right(7);
    // Comparing as text works because both sides have seven digits. From 1100000 on, a last digit
    // that checks the first six still means a code of six with its digit; otherwise all seven are
    // the code, and its digit is calculated for printing.
    const bool seteSemDigito = campo >= "1100000" && modulo11(campo.left(6)) != campo.right(1);
    return {campo, seteSemDigito ? comDigito(campo, modulo11(campo)) : comDigito(campo.left(6), campo.right(1))};
}

/// The SIGCB layout. The our-number begins with 1 (registered) or 2 (not), then 4 (printed by the beneficiary).
IdentificacaoBancaria caixa(const ContaCobranca& conta, const QString& nossoNumero)
{
    const bool semRegistro = QStringList{"SR", "2", "02", "24"}.contains(conta.carteira.toUpper());
    const QString modalidade = semRegistro ? "24" : "14";
    const auto [cedente, cedenteImpresso] = beneficiarioDaCaixa(conta.cedente);
    // A number of 17 characters already holds its modality and is used whole; a shorter one is
    // padded to 15 and gets the modality in front.
    const QString numero =
        nossoNumero.size() == 17 ? nossoNumero : modalidade + digitos(15, nossoNumero, "Nosso Número");
    // The two modality digits are spread between the pieces of the number. "14000000000012345"
    // gives "000", "1", "000", "4" and "000012345" after the seven places of the beneficiary: 24
    // digits, to which their own check digit adds the 25th.
    const QString livre = cedente + numero.mid(2, 3) + numero[0] + numero.mid(5, 3) + numero[1] + numero.mid(8);
    return {
        .nomeBanco = "CAIXA",
        .codigoBanco = "104-0",
        .campoLivre = livre + modulo11(livre),
        .nossoNumero = comDigito(numero, modulo11(numero)),
        .agenciaCodigo = agenciaDe(conta) + " / " + cedenteImpresso,
        .carteira = semRegistro ? "SR" : "RG",
    };
}

IdentificacaoBancaria bradesco(const ContaCobranca& conta, const QString& nossoNumero)
{
    const QString carteira = digitos(2, conta.carteira, "Carteira");
    const QString numero = digitos(11, nossoNumero, "Nosso Número");
    // The check digit covers the carteira too, so the same number has another digit under another
    // carteira. A remainder of 1 would give 10, which is no single digit, and is printed as "P"; a
    // remainder of 0 gives 0, and 4 gives 7.
    const int resto = RestoModulo11(QString(carteira + numero), 7);
    return {
        .nomeBanco = "Bradesco",
        .codigoBanco = "237-2",
        .campoLivre = agenciaDe(conta) + carteira + numero + digitos(7, conta.conta, "Conta") + "0",
        .nossoNumero = carteira + "/" + comDigito(numero, resto == 1 ? "P" : QString::number((11 - resto) % 11)),
        .agenciaCodigo = agenciaEConta(conta),
        .carteira = carteira,
    };
}

IdentificacaoBancaria sicoob(const ContaCobranca& conta, const QString& nossoNumero)
{
    const QString cedente = digitos(7, conta.cedente, "Cedente");
    const QString numero = digitos(7, nossoNumero, "Nosso Número");
    // It may be followed by its modality, as in "1/02".
    const QStringList partes = conta.carteira.split(QRegularExpression("\\D+"));
    const QString carteira = digitos(1, partes.value(0), "Carteira");
    // A carteira written without a modality, such as "1", gets "01".
    const QString modalidade = digitos(2, partes.value(1, "01"), "Modalidade");

    // These 21 digits are 4 of agency, 10 of beneficiary code (hence the "000") and 7 of number.
    // The weights repeat from the left, so a change in any width would shift them and alter the
    // digit.
    const QString verificado = agenciaDe(conta) + "000" + cedente + numero;
    constexpr int pesos[] = {3, 1, 9, 7};
    int soma = 0;
    for (int i = 0; i < verificado.size(); ++i)
        soma += verificado[i].digitValue() * pesos[i % 4];
    // Remainders 0 and 1 both give 0. A sum of 27 leaves 5, and the digit is 6.
    const QString digito = QString::number(soma % 11 < 2 ? 0 : 11 - soma % 11);
    return {
        .nomeBanco = "Sicoob",
        .codigoBanco = "756-0",
        .campoLivre = carteira + agenciaDe(conta) + modalidade + cedente + numero + digito + "001",
        .nossoNumero = comDigito(numero, digito),
        .agenciaCodigo = agenciaDe(conta) + " / " + cedente,
        .carteira = carteira,
    };
}

} // namespace

IdentificacaoBancaria IdentificaNoBanco(const ContaCobranca& conta, const QString& nossoNumero)
{
    // The keys have three digits, the form in which CarregaContaCobranca leaves nBanco.
    static const QHash<QString, decltype(&santander)> leiautes{
        {"001", bancoDoBrasil}, {"033", santander}, {"104", caixa}, {"237", bradesco}, {"756", sicoob},
    };
    // This must come before the lookup: for an unknown bank the constant hash would return a null
    // function pointer, and the next line would call it.
    if (!leiautes.contains(conta.nBanco))
        throw Erro("Não é possível gerar o boleto.\nNão há leiaute de boleto para o banco " + conta.nBanco + ".");
    return leiautes[conta.nBanco](conta, nossoNumero);
}

int FatorVencimento(QDate vencto)
{
    // daysTo answers 0 for an invalid date, which would pass for the base date itself; hence the
    // separate test of isValid.
    const qint64 dias = QDate(2000, 7, 3).daysTo(vencto);
    if (!vencto.isValid() || dias < 0)
        throw Erro("Não é possível gerar o boleto.\nData de vencimento inválida.");
    // The result stays between 1000 and 9999: day 8999 gives 9999 and day 9000 starts again at
    // 1000.
    return 1000 + dias % 9000;
}

QString CodigoDeBarrasDoBoleto(const QString& nBanco, QDate vencto, Currency valor, const QString& campoLivre)
{
    // The value goes in cents, so 123.45 becomes "0000012345". From 100,000,000.00 on it needs
    // eleven digits and throws; zero is accepted.
    const QString centavos = ComZeros(10, valor.paraInteiro(2));
    if (valor < 0 || centavos.size() > 10)
        throw Erro("Não é possível gerar o boleto.\nValor inválido: " + CurrToStr2(valor) + ".");
    // Without the check digit there are 3 + 1 + 4 + 10 + 25 = 43 digits.
    QString codigo = nBanco + "9" + QString::number(FatorVencimento(vencto)) + centavos + campoLivre;
    // The digit is calculated over those 43 before it goes in as the fifth, and a 0 is replaced by
    // 1.
    return codigo.insert(4, QString::number(std::max(1, DigitoModulo11(codigo))));
}

QString LinhaDigitavel(const QString& codigoDeBarras)
{
    // The check digit is appended before the point is inserted, so the point does not enter the
    // calculation.
    const auto campo = [](const QString& numero) { return QString(numero + modulo10(numero)).insert(5, u'.'); };
    // The free field starts at index 19 and is split 5, 10 and 10, each part closed by its own
    // digit. The barcode's general digit follows, then due-date factor and value: 10 + 11 + 11 + 1
    // + 14 = 47 digits.
    const QStringList campos{
        campo(codigoDeBarras.left(4) + codigoDeBarras.mid(19, 5)),
        campo(codigoDeBarras.mid(24, 10)),
        campo(codigoDeBarras.mid(34, 10)),
        codigoDeBarras.mid(4, 1),
        codigoDeBarras.mid(5, 14),
    };
    return campos.join(u' ');
}
