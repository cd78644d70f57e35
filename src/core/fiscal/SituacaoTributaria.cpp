/*
 * Reads tax codes and the letters for how goods are taxed. The regime, or the current store when
 * it is outside 1 to 3, decides whether a code is read as origin plus CST or as a CSOSN.
 * `fisco_Cst` and `fisco_CodTributario` then give the letter and the flags that the yes-or-no
 * questions test. Bad input meets a warning, an empty answer or an aborted operation, depending on
 * the function.
 */
#include "core/fiscal/SituacaoTributaria.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CodTributario.h"

namespace {

using namespace SituacaoTributaria;

bool usaCsosn(int regime)
{
    return regime < 1 || regime > 3 ? PegaFilialAtual().isSimplesNacional() : regime == 1;
}

bool origemValida(QChar origem)
{
    return origem >= u'0' && origem <= u'8';
}

QString traduz(const QString& texto, const QStringList& de, const QStringList& para, const QString& recusa)
{
    if (!texto.isEmpty() && !de.contains(texto))
        AbortaComMsg(recusa + u'\'' + texto + "'.");
    // An empty text is not found, so the index is -1 and `value` answers an empty string.
    return para.value(de.indexOf(texto));
}

QString leCst(const QString& codigo, OperacaoFiscal operacao)
{
    // Needs a code that is not empty, which `fisco_CstTributacao` sees to before it calls.
    if (!origemValida(codigo.front())) {
        MsgAtencao("Primeiro dígito do CST é inválido:  '" + codigo.left(1) + "'.");
        return {};
    }
    // "060" has origin 0 and CST 60.
    const QString cst = codigo.mid(1, 2);
    const CodTributario& tributo = fisco_Cst(cst);
    // A deferred tax on goods coming in counts as exempt, whatever letter the CST has.
    if (tributo.tem(Icms::Diferido) && operacao == OperacaoFiscal::Entrada)
        return isenta;
    if (!cst.isEmpty() && !tributo.conhecido())
        MsgAtencao("Parâmetro de CST inválido:  '" + cst + "'");
    return tributo.letra;
}

QString leCsosn(const QString& codigo, bool parar)
{
    const CodTributario& tributo = fisco_CodTributario(codigo, true);
    if (!tributo.conhecido()) {
        MsgAtencao("Parâmetro de CSOSN inválido: '" + codigo + "'");
        if (parar)
            throw Abortado();
    }
    return tributo.letra;
}

} // namespace

QStringList fisco_DescricoesTributo()
{
    return {"Tributado", "Isento", "Não Tributado", "Subst. Tributária"};
}

QString fisco_CheckDescTributo(const QString& letra)
{
    return traduz(letra, todas, fisco_DescricoesTributo(), "Parâmetro inválido em fisco_CheckDescTributo: ");
}

QString fisco_CheckCodTributo(const QString& descricao)
{
    return traduz(descricao, fisco_DescricoesTributo(), todas, "Parâmetro inválido em fisco_CheckCodTributo: ");
}

QString fisco_CstTributacao(const QString& codigo, const LeituraDeCst& leitura)
{
    const QString limpo = codigo.trimmed();
    if (limpo.isEmpty())
        return {};
    if (leitura.gerandoSped || !usaCsosn(leitura.regime))
        return leCst(limpo, leitura.operacao);
    return leCsosn(limpo, leitura.pararEmCsosnRuim);
}

bool fisco_CodTributarioValido(const QString& codigo, int regime)
{
    const bool simples = usaCsosn(regime);
    // A CSOSN has no origin digit, so the first character is checked only for a CST.
    return codigo.size() == 3 && (simples || origemValida(codigo.front()))
        && fisco_CodTributario(codigo, simples).conhecido();
}

bool fisco_SoCreditoDoComprador(const QString& codigo, bool simples)
{
    return fisco_CodTributario(codigo, simples).tem(Icms::SoCredito);
}

bool fisco_SemIcmsProprio(const QString& codigo, bool simples)
{
    // Outside the Simples Nacional the answer is false whatever the code.
    return simples && !fisco_CodTributario(codigo, simples).tem(Icms::Outros);
}

bool fisco_IsentoDeIcms(const QString& codigo, bool simples)
{
    return fisco_CodTributario(codigo, simples).tem(Icms::Isento);
}

Currency AliquotaInterestadual(Currency aliquota, const QString& cst)
{
    static const QString origensDeFora = "1238";
    constexpr Currency maiorDeImportado = 4;
    // With a rate of 12, a code "100" gives 4 and "000" keeps 12; a rate already under 4 is not
    // raised.
    return !cst.isEmpty() && origensDeFora.contains(cst.front()) ? std::min(aliquota, maiorDeImportado) : aliquota;
}

QStringList fisco_MotivosDesoneracao(const QString& codigo)
{
    return fisco_Cst(codigo.mid(1, 2)).motivosDeson;
}

bool fisco_ClienteNaoContribuinte(Banco& banco, int cliente)
{
    return banco.escalar("SELECT naocontribuinte FROM cliente WHERE codigo = $1", {cliente}).logico();
}
