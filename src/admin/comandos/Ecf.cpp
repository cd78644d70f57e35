/*
 * Registers the simulated fiscal printer for this till, or provokes a fault in it. registra checks
 * all its options before it opens the database, then installs the device, records it, links the
 * till to it and publishes the package. provoca speaks to the simulator alone and needs no
 * database.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "offline/Publicacao.h"
#include "simulators/devices/ecf/EcfVirtual.h"

#include <QRegularExpression>

namespace {

QMap<QString, QString> nomesDePagamento(const Argumentos& argumentos)
{
    QMap<QString, QString> nomes;
    for (const QString& atribuicao : argumentos.textos("payment")) {
        const auto [especie, nome] = ChaveEValor(atribuicao);
        // Only whether the kind is found matters here; the bool is a filler type. The kind is
        // compared in upper case.
        if (!PorEspecie<bool>().de(especie.toUpper()))
            throw ErroDeUso("--payment aceita DN, TK, CR, CH, CT ou CC.");
        // "CT=Cartoes" becomes the key "PAGTOCT" with the value "Cartoes". If a kind is repeated,
        // the last name stays.
        nomes["PAGTO" + especie] = nome;
    }
    return nomes;
}

void registra(const Argumentos& argumentos)
{
    if (!argumentos.tem("virtual"))
        throw ErroDeUso(
            "Só há a impressora virtual, cujos documentos não têm valor fiscal. Para usá-la, diga --virtual.");
    // Raised to upper case before the check, so "ab12" is accepted and registered as "AB12".
    const QString serie = argumentos.exigido("serial").toUpper();
    if (!QRegularExpression("^[A-Z0-9]{1,20}$").match(serie).hasMatch())
        throw ErroDeUso("--serial aceita até 20 letras e dígitos.");
    const int ncaixa = argumentos.inteiro("till", 1, 999);
    // Read before AbreInstalacao, so a wrong --payment installs and registers nothing.
    const auto nomes = nomesDePagamento(argumentos);

    Banco& banco = AbreInstalacao();
    const CadastroEcf ecf = EcfVirtual::instala(serie, ncaixa);
    const int codigo = CadastraEcf(banco, ecf);
    // The record goes to the central database first; only then is this till linked and given its
    // payment names.
    VinculaEcf(ecf);
    for (const auto& [chave, nome] : nomes.asKeyValueRange())
        LeGravaIniUsoEcf(chave, nome);
    PublicaPacoteOffLine(banco, CodFilialAtual());
    Escreve(QString("A impressora virtual %1 tem o código %2. A fita dela é simuladores/ecf/fita.txt.")
                .arg(serie)
                .arg(codigo));
}

void provoca(const Argumentos& argumentos)
{
    const QMap<QString, FalhaEcf> falhas{{"none", FalhaEcf::Nenhuma},
                                         {"off", FalhaEcf::Desligada},
                                         {"paper", FalhaEcf::SemPapel},
                                         {"link", FalhaEcf::SemComunicacao}};
    // first() needs a non-empty list, which the `posicionais = 1` of ComandoEcfFault ensures
    // before this runs. The words are matched by exact case, so "Off" is refused.
    const auto falha = falhas.find(argumentos.posicionais().first());
    if (falha == falhas.end())
        throw ErroDeUso("A falha é uma destas: off, paper, link, none.");
    EcfVirtual::provoca(*falha);
}

} // namespace

Comando ComandoEcfRegister()
{
    // The default of --till is this till's own number, raised to 1 when it is lower: 0 becomes "1"
    // and 7 stays "7". It is read whenever the command list is built, not only for this command.
    return {
        .nome = "ecf register",
        .resumo = "Cadastra uma impressora fiscal e liga este caixa a ela.",
        .opcoes = {{"virtual", "A impressora simulada, para ensaios e treino."},
                   {"serial", "O número de série dela.", "texto"},
                   {"till", "O número do caixa dela; o deste, se não for dito.", "número",
                    QString::number(std::max(1, LeConfiguracaoCaixa().NCAIXA))},
                   {"payment", "O nome que ela dá a um pagamento, como CT=Cartoes. Pode repetir-se.", "ESPECIE=NOME"}},
        .executa = registra};
}

Comando ComandoEcfFault()
{
    return {.nome = "ecf fault",
            .resumo = "Desliga a impressora virtual, tira-lhe o papel ou o cabo, ou a conserta.",
            .sintaxe = "off|paper|link|none",
            .posicionais = 1,
            .executa = provoca};
}
