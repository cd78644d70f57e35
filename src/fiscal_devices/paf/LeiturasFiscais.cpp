#include "fiscal_devices/paf/LeiturasFiscais.h"

#include "core/Operador.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/paf/Ead.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QFile>

namespace {

const QString falhaDeLeitura =
    "Falha na leitura do ECF.\nVerifique a impressora e se há movimento no intervalo informado.";

bool emAtoCotepe(const PedidoDeLeitura& pedido)
{
    return pedido.comando == ComandoFiscal::LMFC && pedido.metodo == MetodoDeLeitura::AtoCotepe1704;
}

QString arquivoDe(const PedidoDeLeitura& pedido)
{
    const char* nomes[] = {"LMFC.txt", "LMFS.txt", "espelhoMFD.txt", "arqMFD.txt"};
    return PastaSistema() + (emAtoCotepe(pedido) ? "AtoCotepe1704.txt" : nomes[int(pedido.comando)]);
}

std::pair<QString, QString> limites(const PedidoDeLeitura& pedido, int digitos, const QString& formatoDaData)
{
    if (pedido.porNumero)
        return {ComZeros(digitos, pedido.primeiro), ComZeros(digitos, pedido.ultimo)};
    return {pedido.periodo.inicio.toString(formatoDaData), pedido.periodo.fim.toString(formatoDaData)};
}

bool leMemoria(ImpressoraFiscal& ecf, const PedidoDeLeitura& pedido, bool paraArquivo)
{
    const LeituraMF tipo = pedido.comando == ComandoFiscal::LMFC ? LeituraMF::Completa : LeituraMF::Simplificada;
    return pedido.porNumero
        ? ecf.ecf_LeituraMemoriaFiscalReducao(pedido.primeiro, pedido.ultimo, tipo, paraArquivo)
        : ecf.ecf_LeituraMemoriaFiscalData(pedido.periodo.inicio, pedido.periodo.fim, tipo, paraArquivo);
}

/// The file that the driver wrote; empty when it failed.
QString leParaArquivo(Caixa& caixa, const PedidoDeLeitura& pedido)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    if (emAtoCotepe(pedido)) {
        const auto [inicio, fim] = limites(pedido, 1, "dd/MM/yyyy");
        return ecf.ecf_AtoCotepe1704(inicio, fim) ? LeRetornoEcf(caixa, "ArqAtoCopete1704") : QString();
    }
    const QString& saida = caixa.ecf.ArquivoSaidaEcf;
    deleteFile2(saida);
    if (LeMemoriaFiscal(pedido.comando))
        return leMemoria(ecf, pedido, true) ? saida : QString();
    const auto [inicio, fim] = limites(pedido, 6, "dd/MM/yy");
    const bool lido = pedido.comando == ComandoFiscal::EspelhoMFD ? ecf.ecf_DownLoadDaMFD(saida, inicio, fim)
                                                                  : ecf.ecf_ArqMFD(saida, inicio, fim);
    return lido ? saida : QString();
}

bool assina(const QString& arquivo)
{
    MsgStatus("AGUARDE, PREPARANDO EAD...");
    if (!PreparaArquivoEAD(arquivo))
        return false;
    MsgStatus("AGUARDE, EFETIVANDO EAD...");
    return AplicaRegistroEAD(arquivo);
}

} // namespace

void ValidaLeituraFiscal(const PedidoDeLeitura& pedido)
{
    if (!pedido.porNumero)
        ExigePeriodoPassado(pedido.periodo);
    else if (pedido.ultimo < pedido.primeiro)
        AbortaComMsg("Código inicial não pode ser maior que final.");
}

void ExecutaLeituraFiscal(Caixa& caixa, const PedidoDeLeitura& pedido)
{
    const StatusEmCurso status("AGUARDE, PROCESSANDO...");
    if (LeMemoriaFiscal(pedido.comando) && pedido.metodo == MetodoDeLeitura::Impressao) {
        if (!leMemoria(Ecf(caixa), pedido, false))
            MsgAtencao(falhaDeLeitura);
        return;
    }
    const QString arquivo = arquivoDe(pedido);
    deleteFile2(arquivo);
    const QString lido = leParaArquivo(caixa, pedido);
    if (lido.isEmpty() || !QFile::rename(lido, arquivo))
        MsgAtencao(falhaDeLeitura);
    else if (!assina(arquivo))
        MsgAtencao("Falha ao gerar Registro EAD.");
    else
        Alo("Solicitação concluída com sucesso em " + arquivo + ".");
}
