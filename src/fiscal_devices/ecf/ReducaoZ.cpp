/*
 * Issues the Z reduction and turns the reduction files in the program folder into movement files.
 * EmiteReducaoZ closes the day on the printer and then calls ProcessaUltimaReducaoZ, which
 * InicializaEcf also reaches at each full start, so work left pending is taken up again. The
 * `reduc_*.txt` files are the queue: one stays until its movement file exists, and the newest
 * stays even then.
 */
#include "fiscal_devices/ecf/ReducaoZ.h"

#include "core/Dados.h"
#include "core/FalhaDeConexao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/paf/MovimentoPorEcf.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "till_state/RotinasCaixa.h"

#include <QFileInfo>

namespace {

constexpr int administrador = 1;

/// Whether the reduction's movement file exists afterwards.
bool garanteMovimento(Caixa& caixa, const QString& reducao)
{
    const QDate dia = LeData(LeChaveReducaoZ(reducao, "DTMOVTO"));
    const QString serie = LeChaveReducaoZ(reducao, "NSERIAL");
    MostraMensagemPDV(caixa, "PROCESSANDO REGISTROS DE MOVIMENTAÇÃO DO PAF-ECF",
                      "DIA " + FormataData(dia) + " - ECF " + serie + " ...");
    const int codigo = CodigoDoEcf(serie);
    if (codigo < 1) {
        AbortaComMsg(
            "Falha ao gerar registro de movimentação do PAF-ECF.\nNão foi possível determinar o código de cadastro do ECF "
            + serie + ".\nVerifique se o ECF está cadastrado e atualize os registros Off-Line.");
    }
    const QString arquivo = PastaSistema() + "Registros PAF-ECF/" + NomeDoMovimento(caixa, serie, {dia, dia}) + ".txt";
    // A movement file already there is not generated again. Off-line the answer is false, which
    // makes the caller keep the reduction for another run.
    return QFileInfo::exists(arquivo) || (EstaOnLine() && GeraMovimentoPorEcf(caixa, codigo, arquivo, {dia, dia}));
}

} // namespace

void EmiteReducaoZ(Caixa& caixa)
{
    MostraMensagemPDV(caixa, "AGUARDE A EMISSÃO", "DA REDUÇÃO Z...");
    OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
    // Read before the reduction is issued, because afterwards it is no longer pending; it chooses
    // the closing message.
    const bool atrasada = Ecf(caixa).ecf_ReducaoZPendente();
    if (!Ecf(caixa).ecf_ReducaoZ())
        AbortaComMsg("Falha na emissão da Redução Z.");
    caixa.ecf.EcfDisponivel = false;
    // A till that still asked for yesterday's reduction would be given today's, and block the printer for the day.
    caixa.ecf.MsgSituacaoEcf.clear();
    LeGravaIniPDV("MOD02", "1");
    ProcessaUltimaReducaoZ(caixa);
    MostraMensagemPDV(caixa, "REDUÇÃO Z CONLCUÍDA COM ÊXITO.",
                      atrasada ? "O CAIXA PODE VENDER." : "TERMINAL DISPONÍVEL APENAS PARA CONSULTA.");
}

void ProcessaUltimaReducaoZ(Caixa& caixa)
{
    try {
        MostraMensagemPDV(caixa, "AGUARDE, VERIFICANDO OS DADOS", "DA ÚLTIMA REDUÇÃO Z...");
        Ecf(caixa).ecf_PegaDadosUltReducao(PastaSistema() + "reducz.txt", caixa.ecf.CodigoEcf);
        const QStringList reducoes = ArquivosDeReducaoZ();
        // With reductions 10, 11 and 12 and all movements written, 10 and 11 are deleted and 12
        // stays. If 11 has no movement yet, only 10 goes. An exception leaves the remaining files
        // for the next run.
        for (const QString& reducao : reducoes) {
            // The last one vouches for the grand total when the auxiliary file has to be rebuilt.
            if (garanteMovimento(caixa, reducao) && reducao != reducoes.last())
                deleteFile2(reducao);
        }
    } catch (const std::exception& falha) {
        // Any other was told already.
        const auto* erro = dynamic_cast<const Erro*>(&falha);
        const QString aviso =
            "Falha ao armazenar os dados da última Redução Z." + (erro ? "\n" + AvisoDaFalha(*erro) : QString());
        // For user 1 this throws out of the handler, and validaUltimaReducao ends the start-up.
        // Others get the warning and a normal return.
        if (CodUsuarioLogado() == administrador)
            AbortaComMsg(aviso);
        MsgAtencao(aviso);
    }
}

QStringList ArquivosDeReducaoZ()
{
    // The map sorts by movement date and then by CRZ as a number, so on one date 9 comes before
    // 10. Being a multimap, it keeps files whose date and CRZ are equal.
    QMultiMap<std::pair<QDate, int>, QString> emOrdem;
    for (const QString& arquivo : ListaArquivos(PastaSistema(), "reduc_*.txt"))
        emOrdem.insert({LeData(LeChaveReducaoZ(arquivo, "DTMOVTO")), StrToInt2(LeChaveReducaoZ(arquivo, "CRZ"))},
                       arquivo);
    return emOrdem.values();
}

QString LeChaveReducaoZ(const QString& arquivo, const QString& chave)
{
    return LerGravarIni(arquivo, "REDUCZ", chave).trimmed();
}
