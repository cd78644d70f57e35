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
        if (!PorEspecie<bool>().de(especie.toUpper()))
            throw ErroDeUso("--payment takes DN, TK, CR, CH, CT or CC.");
        nomes["PAGTO" + especie] = nome;
    }
    return nomes;
}

void registra(const Argumentos& argumentos)
{
    if (!argumentos.tem("virtual"))
        throw ErroDeUso(
            "Only the virtual printer has a driver; its documents have no fiscal value. Say --virtual to use it.");
    const QString serie = argumentos.exigido("serial").toUpper();
    if (!QRegularExpression("^[A-Z0-9]{1,20}$").match(serie).hasMatch())
        throw ErroDeUso("--serial takes up to 20 letters and digits.");
    const int ncaixa = argumentos.inteiro("till", 1, 999);
    const auto nomes = nomesDePagamento(argumentos);

    Banco& banco = AbreInstalacao();
    const CadastroEcf ecf = EcfVirtual::instala(serie, ncaixa);
    const int codigo = CadastraEcf(banco, ecf);
    VinculaEcf(ecf);
    for (const auto& [chave, nome] : nomes.asKeyValueRange())
        LeGravaIniUsoEcf(chave, nome);
    PublicaPacoteOffLine(banco, CodFilialAtual());
    Escreve(QString("Virtual printer %1 is registered under code %2. Its tape is simuladores/ecf/fita.txt.")
                .arg(serie)
                .arg(codigo));
}

void provoca(const Argumentos& argumentos)
{
    const QMap<QString, FalhaEcf> falhas{{"none", FalhaEcf::Nenhuma},
                                         {"off", FalhaEcf::Desligada},
                                         {"paper", FalhaEcf::SemPapel},
                                         {"link", FalhaEcf::SemComunicacao}};
    const auto falha = falhas.find(argumentos.posicionais().first());
    if (falha == falhas.end())
        throw ErroDeUso("The fault is one of: off, paper, link, none.");
    EcfVirtual::provoca(*falha);
}

} // namespace

Comando ComandoEcfRegister()
{
    return {.nome = "ecf register",
            .resumo = "Registers a fiscal printer and ties this till to it.",
            .opcoes = {{"virtual", "The simulated printer, for trials and training."},
                       {"serial", "Its serial number.", "text"},
                       {"till", "Its till number; by default this till's.", "number",
                        QString::number(std::max(1, LeConfiguracaoCaixa().NCAIXA))},
                       {"payment", "The printer's name for a species, such as CT=Cartoes; may be repeated.",
                        "SPECIES=NAME"}},
            .executa = registra};
}

Comando ComandoEcfFault()
{
    return {.nome = "ecf fault",
            .resumo = "Switches the virtual printer off, takes its paper or its link away, or mends it.",
            .sintaxe = "off|paper|link|none",
            .posicionais = 1,
            .executa = provoca};
}
