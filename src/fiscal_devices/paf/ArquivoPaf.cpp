#include "fiscal_devices/paf/ArquivoPaf.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/paf/Ead.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

bool ProdutosAlteradosPaf(Banco& banco)
{
    return banco
        .linha(
            "SELECT 1 FROM estoque e FULL JOIN estinc i ON i.codigo = e.codigo WHERE e.codigo IS NULL OR i.codigo IS NULL LIMIT 1")
        .has_value();
}

RegistroPaf RegistroComCnpj(const QString& tipo)
{
    return RegistroPaf(tipo).digitos(14, DadosEmpresa().cnpj);
}

RegistroPaf RegistroInicial(Banco& banco, const QString& tipo)
{
    const tContribuinte empresa = DadosEmpresa();
    return RegistroComCnpj(tipo)
        .texto(14, soNumero(empresa.inscEst))
        .texto(14, soNumero(empresa.inscMunicipal))
        .texto(50, empresa.razaoSocial, ProdutosAlteradosPaf(banco));
}

RegistroPaf RegistroFinal(const QString& tipo, qsizetype registros)
{
    return RegistroComCnpj(tipo).texto(14, soNumero(DadosEmpresa().inscEst)).numero(6, registros);
}

QString CamposDoEcf(Caixa& caixa, bool marcado)
{
    Ecf(caixa).ecf_Modelo();
    return RegistroPaf({})
        .texto(20, caixa.ecf.NumeroSerieEcf)
        .fixo(" ")
        .texto(7, LeRetornoEcf(caixa, "TIPO"))
        .texto(20, LeRetornoEcf(caixa, "MARCA"))
        .texto(20, LeRetornoEcf(caixa, "MODELO"), marcado);
}

QStringList RegistrosDeProdutos(QChar letra, const Resultado& produtos,
                                const std::function<void(RegistroPaf&, const Linha&)>& completa)
{
    const QString gerando = QString("PAF-ECF >> GERANDO REGISTRO ") + letra;
    MsgStatus(gerando + "2...");
    const RegistroPaf inicio = RegistroComCnpj(letra + QString("2"));
    QStringList registros;
    int mostrado = -1;
    for (const Linha& produto : produtos) {
        RegistroPaf registro = inicio;
        completa(registro.texto(14, produto["codigo"].texto()).texto(50, produto["nome"].texto()), produto);
        registros << registro;
        if (const int feito = int(registros.size() * 100 / produtos.tamanho()); std::exchange(mostrado, feito) != feito)
            MsgStatus(gerando + "2 - " + QString::number(feito) + "% ...", feito);
    }
    MsgStatus(gerando + "9...");
    return registros << RegistroFinal(letra + QString("9"), produtos.tamanho());
}

bool GravaArquivoPaf(const QString& arquivo, const QString& titulo, const std::function<QStringList()>& registros)
{
    try {
        deleteFile2(arquivo);
        GravaLinhas(arquivo, registros());
    } catch (const Erro&) {
        MsgAtencao("Falha ao gerar " + titulo + (titulo.endsWith(u'.') ? "" : "."));
        throw;
    }
    const bool assinado = AplicaRegistroEAD(arquivo);
    if (!assinado)
        MsgAtencao("Falha ao gerar Registro EAD.");
    return assinado;
}
