#include "core/fiscal/SituacaoTributaria.h"

#include "core/Operador.h"
#include "core/Sessao.h"

namespace {

using namespace SituacaoTributaria;

const QMap<QString, QString> letraDoCst{{"00", tributada},   {"10", substituida}, {"20", tributada},
                                        {"30", substituida}, {"40", isenta},      {"41", naoTributada},
                                        {"50", isenta},      {"51", tributada},   {"60", substituida},
                                        {"70", substituida}, {"90", tributada}};
const QMap<QString, QString> letraDoCsosn{
    {"101", tributada},   {"102", isenta}, {"103", isenta},       {"201", substituida}, {"202", substituida},
    {"203", substituida}, {"300", isenta}, {"400", naoTributada}, {"500", substituida}, {"900", tributada}};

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
    return para.value(de.indexOf(texto));
}

QString leCst(const QString& codigo, OperacaoFiscal operacao)
{
    if (!origemValida(codigo.front())) {
        MsgAtencao("Primeiro dígito do CST é inválido:  '" + codigo.left(1) + "'.");
        return {};
    }
    const QString cst = codigo.mid(1, 2);
    if (cst == "51" && operacao == OperacaoFiscal::Entrada)
        return isenta;
    if (!cst.isEmpty() && !letraDoCst.contains(cst))
        MsgAtencao("Parâmetro de CST inválido:  '" + cst + "'");
    return letraDoCst.value(cst);
}

QString leCsosn(const QString& codigo, bool parar)
{
    if (!letraDoCsosn.contains(codigo)) {
        MsgAtencao("Parâmetro de CSOSN inválido: '" + codigo + "'");
        if (parar)
            throw Abortado();
    }
    return letraDoCsosn.value(codigo);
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
    if (usaCsosn(regime))
        return letraDoCsosn.contains(codigo);
    return codigo.size() == 3 && origemValida(codigo.front()) && letraDoCst.contains(codigo.mid(1));
}

bool fisco_SoCreditoDoComprador(const QString& codigo, bool simples)
{
    return simples && (codigo == "101" || codigo == "201");
}

bool fisco_SemIcmsProprio(const QString& codigo, bool simples)
{
    return simples && codigo != "900";
}

bool fisco_IsentoDeIcms(const QString& codigo, bool simples)
{
    const QStringList isentos = simples ? QStringList{"103", "300", "400"} : QStringList{"40", "41"};
    return isentos.contains(simples ? codigo : codigo.mid(1));
}

QStringList fisco_MotivosDesoneracao(const QString& codigo)
{
    const QString cst = codigo.mid(1, 2);
    const QString amazonia =
        "6-Utilitários e Motocicletas da Amazônia Ocidental e Áreas de Livre Comércio (Resolução 714/88 e 790/94";
    if (cst == "20" || cst == "70" || cst == "90")
        return {"3-Uso na agropecuária", "9-Outros"};
    if (cst == "30")
        return {amazonia + " –CONTRAN e suas alterações)", "7-SUFRAMA", "9-Outros"};
    if (cst == "40" || cst == "41" || cst == "50") {
        return {"1-Táxi",    "3-Produtor Agropecuário", "4-Frotista/Locadora",    "5-Diplomático/Consular", amazonia,
                "7-SUFRAMA", "8-Venda a Órgão Público", "9-Outros. (NT 2011/004)"};
    }
    return {};
}

bool fisco_ClienteNaoContribuinte(Banco& banco, int cliente)
{
    return banco.escalar("SELECT naocontribuinte FROM cliente WHERE codigo = $1", {cliente}).logico();
}
