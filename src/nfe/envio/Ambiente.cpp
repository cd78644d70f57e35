/*
 * Works out who issues an invoice and which folders are used to exchange files with the
 * transmitter. The issuer comes from the invoice's branch, or from the installation's settings
 * when the branch cannot be loaded. Its CNPJ then completes the configured folder names, and each
 * folder has to exist before the caller gets the set. The operator is told the environment on the
 * way, before the folders are checked.
 */
#include "nfe/envio/Ambiente.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

namespace {

void defineCidade(tContribuinte& dados, const tMdlCidade& cidade)
{
    dados.cidade = cidade.nome;
    dados.uf = cidade.uf.trimmed();
    dados.ibge = cidade.ibge;
}

EmitenteNFe daInstalacao(Banco& banco)
{
    // The flags mei and incompleto keep their default of false here, as only a branch's record is
    // examined for them.
    EmitenteNFe emitente{.dados = DadosEmpresa(), .regime = PegaFilialAtual().enquadFisco};
    if (const auto cidade = CarregaCidade(banco, ConfigInteira("CadCidade")))
        defineCidade(emitente.dados, *cidade);
    return emitente;
}

EmitenteNFe daFilial(Banco& banco, const tMdlFilial& filial)
{
    tContribuinte dados{.filial = filial.codigo,
                        .razaoSocial = filial.nome.trimmed(),
                        .fantasia = filial.fantasia.trimmed(),
                        .cnpj = filial.cnpj,
                        .inscEst = filial.inscEst,
                        .inscMunicipal = filial.inscMunicipal,
                        .endereco = filial.endereco.trimmed(),
                        .numero = QString::number(filial.numero),
                        .complem = filial.complem.trimmed(),
                        .bairro = filial.bairro.trimmed(),
                        .cep = filial.cep,
                        .fone = filial.fone,
                        .email = filial.email};
    defineCidade(dados, filial.cidade);
    // One empty entry marks the issuer as incomplete. CNPJ, CEP and telephone are reduced to
    // digits first, so a mask without numbers, such as "../-", counts as empty.
    const QStringList exigidos{dados.razaoSocial, dados.fantasia,      soNumero(dados.cnpj), dados.endereco,
                               dados.bairro,      soNumero(dados.cep), soNumero(dados.fone)};
    return {.dados = dados,
            .regime = filial.enquadFisco,
            .mei = banco.escalar("SELECT mei FROM filiais WHERE codigo = $1", {filial.codigo}).logico(),
            .incompleto = exigidos.contains("") || filial.cidade.codigo <= 0};
}

QString pastaExistente(const QString& configurada, const QString& falha)
{
    // A relative setting is resolved against the system folder; an absolute one stays as it is.
    const QString pasta = QDir(PastaSistema()).absoluteFilePath(configurada);
    // The empty setting needs its own test: it would resolve to the system folder itself, which
    // exists and would pass.
    if (configurada.isEmpty() || !QFileInfo(pasta).isDir()) {
        MsgAtencao(falha + u'\'' + configurada + u'\'');
        AbortaComMsg(QString("Não foi possível carregar o ambiente para emissão da Nota Fiscal Eletrônica.\n")
                     + (configurada.isEmpty() ? "" : "Repita no computador em que está o transmissor de NF-e."));
    }
    // Cleaning drops a trailing slash, so the setting may be written with or without one. Callers
    // append file names directly and rely on the slash added here.
    return QDir::cleanPath(pasta) + u'/';
}

} // namespace

int NfeTipoEmissao()
{
    // An unset, zero or negative setting becomes 1, the normal issue type of the NF-e layout.
    return std::max(ConfigInteira("nfeTpEmis"), 1);
}

EmitenteNFe EmitenteDaNota(Banco& banco, int nota)
{
    const int codigo =
        nota ? banco.escalar("SELECT codfil FROM fc_nf WHERE codigo = $1", {nota}).inteiro() : CodFilialAtual();
    const auto filial = CarregaFilial(banco, codigo);
    return filial ? daFilial(banco, *filial) : daInstalacao(banco);
}

QString PastasDoTransmissor::xmlAutorizado(const QString& chave, QDate emissao) const
{
    return backup + "Autorizados/" + emissao.toString("yyyyMM") + u'/' + chave + "-procNFe.xml";
}

void AvisaAmbienteNFe()
{
    static bool avisado = false;
    // The flag is set before the message opens, so a call made meanwhile does not show it again.
    if (!std::exchange(avisado, true)) {
        MsgAtencao(QString("Atenção para a posição da configuração do seu ambiente de Nota Fiscal Eletrônica!\n"
                           "Ambiente:  ")
                   + (NfeEmProducao() ? "PRODUÇÃO" : "HOMOLOGAÇÃO"));
    }
}

PastasDoTransmissor ConfiguraUniNFe(Banco& banco, int nota)
{
    const QString cnpj = soNumero(EmitenteDaNota(banco, nota).dados.cnpj);
    AvisaAmbienteNFe();
    // The marker is accepted in any letter case and replaced by digits only, which lets branches
    // share one setting: "envio/#cnpj" gives each CNPJ its own folder. The installation folder
    // below is read without this replacement.
    const auto doEmitente = [&](const QString& chave) {
        return LerConfig(chave).trimmed().replace("#CNPJ", cnpj, Qt::CaseInsensitive);
    };
    // The folders are checked in the order written, so the first bad one is the one reported.
    return {
        .instalacao = pastaExistente(LerConfig("NfeInstal").trimmed(),
                                     "Diretório de instalação Uninfe não configurado ou inválido.\n"),
        .envio =
            pastaExistente(doEmitente("NfeEnvio"), "Diretório de envio do NF-e Unimake não configurado ou inválido.\n"),
        .retorno = pastaExistente(doEmitente("NfeRetorno"),
                                  "Diretório de retorno do NF-e Unimake não configurado ou inválido.\n"),
        .backup = pastaExistente(doEmitente("NfeBackup"),
                                 "Diretório de backup do NF-e Unimake não configurado ou inválido.\n"),
    };
}
