#include "app/Partida.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/FalhaDeConexao.h"
#include "core/Operador.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "offline/FilialOffLine.h"

#include <QFileInfo>

namespace {

constexpr int usuarioMestre = 1;

void mostraInstrucao(const QString& instrucao)
{
    if (CodUsuarioLogado() == usuarioMestre && !instrucao.isEmpty())
        Alo(instrucao.simplified());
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
                       + "\n\nEnquanto isso, os novos preços e configurações da loja não chegam a este computador.");
    }
    if (tConfig::IdEstabelecimento() > 0)
        return;
    const QString arquivo = ArquivoDeConfiguracao();
    throw Erro(QString("O arquivo de configuração \"%1\" %2.\nConfigure este caixa com o comando \"pdv-admin init\".")
                   .arg(arquivo, QFileInfo::exists(arquivo) ? "está danificado ou incompleto" : "não foi encontrado"));
}

void AbreBancoCentral()
{
    BancoCentral().aoExecutar = ConfigLigada("DEBUG") ? mostraInstrucao : nullptr;
    try {
        BancoCentral().conecta(EnderecoDoBancoCentral());
        DefineStatusConexao(Conexao::OnLine);
    } catch (const ConexaoPerdida& erro) {
        DefineStatusConexao(Conexao::OffLine);
        MsgAtencao(AvisoDaFalha(erro) + "\n\nO caixa vai trabalhar em modo Off-Line.");
    }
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
