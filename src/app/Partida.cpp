#include "app/Partida.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/FalhaDeConexao.h"
#include "core/Operador.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "offline/FilialOffLine.h"
#include "offline/Pacote.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "till_state/Modo.h"

#include <QFileInfo>

namespace {

constexpr int usuarioMestre = 1;

void mostraInstrucao(const QString& instrucao)
{
    if (CodUsuarioLogado() == usuarioMestre && !instrucao.isEmpty())
        Alo(instrucao.simplified());
}

/// A till that was closed too soon after the last publication sells at the prices before it.
QString avisoDosPrecos()
{
    QString publicacao;
    Protege([&] { publicacao = PublicacaoDoPacoteLocal(); });
    return publicacao.isEmpty() ? QString() : "\nSem o servidor, valem os preços de " + publicacao + '.';
}

/// With a flat battery a machine wakes up years ago, and nobody corrects its clock without the server. Empty while it
/// is not behind what this till has already done.
QString avisoDoRelogio(BaseOffLine& dmECF)
{
    constexpr int tolerado = 60 * 60;
    QDateTime ultima;
    for (const MovpdvDbf& movimento : dmECF.movpdv.todas())
        ultima = std::max(ultima, movimento.dtstatus);
    if (!ultima.isValid() || Agora().secsTo(ultima) <= tolerado)
        return {};
    return QString("\n\nO relógio deste computador está atrasado: marca %1, e a última operação deste caixa é de %2.\n"
                   "Antes de vender, acerte-o, ou volte ao Modo On-Line, que usa a hora do servidor.")
        .arg(FormataDataHora(Agora()), FormataDataHora(ultima));
}

} // namespace

void CarregaConfiguracao()
{
    tConfig::Carrega();
    {
        const EsperaPastaCompartilhada naPartida;
        // A shared folder out of reach or damaged must not keep the till from selling with the settings it has.
        Protege(AtualizaConfigDaPastaOnLine);
        if (const QString falta = FaltaDaPastaCompartilhada(); !falta.isEmpty())
            MsgAtencao(falta
                       + "\n\nEnquanto isso, os novos preços e configurações da loja não chegam a este computador."
                       + avisoDosPrecos());
    }
    if (tConfig::IdEstabelecimento() > 0)
        return;
    const QString arquivo = ArquivoDeConfiguracao();
    throw Erro(QString("O arquivo de configuração \"%1\" %2.\nConfigure este caixa com o comando \"pdv-admin init\".")
                   .arg(arquivo, QFileInfo::exists(arquivo) ? "está danificado ou incompleto" : "não foi encontrado"));
}

QString AbreBancoCentral()
{
    BancoCentral().aoExecutar = ConfigLigada("DEBUG") ? mostraInstrucao : nullptr;
    try {
        BancoCentral().conecta(EnderecoDoBancoCentral());
        DefineStatusConexao(Conexao::OnLine);
        return {};
    } catch (const ConexaoPerdida& erro) {
        DefineStatusConexao(Conexao::OffLine);
        return AvisoDaFalha(erro);
    }
}

void AvisaModoOffLine(BaseOffLine& dmECF, const QString& falha)
{
    QString relogio;
    // A damaged table must not hide why the server is missing.
    Protege([&] { relogio = avisoDoRelogio(dmECF); });
    // Of a server that refuses, the notice has a second line, which says why.
    const bool recusado = falha.contains(u'\n');
    MsgAtencao(falha + "\n\nO caixa vai trabalhar em modo Off-Line.\n"
               + (recusado ? QString() : "O servidor ou a rede talvez ainda estejam iniciando. ") + comoVoltarOnLine
               + relogio);
}

void CarregaLoja(BaseOffLine& dmECF)
{
    if (EstaOnLine()) {
        AjustaRelogioServidor(BancoCentral());
        CarregaFilialAtual(BancoCentral());
        return;
    }
    const auto filial = CarregaFilialOffLine(dmECF, tConfig::IdEstabelecimento());
    if (!filial)
        throw Erro("Este caixa ainda não recebeu os arquivos off-line e não pode trabalhar sem a Base de Dados.");
    SessaoAtual().filial = *filial;
}
