// The virtual printer's X reading and Z reduction, and the readings of its fiscal memory and of its tape.

#include "fiscal_devices/paf/RegistroPaf.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "simulators/devices/ecf/EcfVirtual.h"

#include <QFileInfo>

namespace {

const QString secao = "REDUCZ";

/// The totalisers that are no rates: their key in the memory, their key in a reduction and their printed name.
const std::tuple<QString, QString, QString> totalizadoresFixos[] = {{"CANC_ICM", "CANC_ICM", "CANCELAMENTO ICMS"},
                                                                    {"CANC_ISS", "CANC_ISS", "CANCELAMENTO ISSQN"},
                                                                    {"DESC_ICM", "DESC_ICM", "DESCONTO ICMS"},
                                                                    {"DESC_ISS", "DESC_ISS", "DESCONTO ISSQN"},
                                                                    {"ACRES_ICM", "ACRES_ICM", "ACRÉSCIMO ICMS"},
                                                                    {"ACRES_ISS", "ACRES_ISS", "ACRÉSCIMO ISSQN"},
                                                                    {"I", "II1_ICM", "I1 ISENTO"},
                                                                    {"F", "FF1_ICM", "F1 SUBSTITUIÇÃO"},
                                                                    {"N", "NN1_ICM", "N1 NÃO INCIDÊNCIA"}};

Currency valorDe(const Ini& reducao, const QString& chave)
{
    return StrToCurr2(reducao.le(secao, chave));
}

// Reads from a reduction, so the X reading, the Z reduction and the fiscal memory print the same
// lines. Rates are numbered from 1 without gaps, and the first missing TRIBUTO ends the list.
QStringList detalhesDe(const Ini& reducao)
{
    QStringList linhas;
    for (int n = 1; reducao.tem(secao, "TRIBUTO" + QString::number(n)); ++n) {
        const QString indice = QString::number(n);
        linhas << FitaEcf::par(ComZeros(2, n) + (reducao.le(secao, "TTRIBUTO" + indice) == "S" ? 'S' : 'T')
                                   + CurrToStr2(valorDe(reducao, "TRIBUTO" + indice)) + '%',
                               valorDe(reducao, "VTRIBUTO" + indice));
    }
    for (const auto& [naMemoria, chave, nome] : totalizadoresFixos)
        linhas << FitaEcf::par(nome, valorDe(reducao, chave));
    return linhas;
}

/// The day so far, in the form of a reduction file.
Ini reducaoDe(const MemoriaEcf& m, const QString& arquivo)
{
    // The file may be that of the last reduction, as in an X reading; erasing the section keeps
    // its rates from mixing with the day's. Nothing reaches the disk unless the caller calls
    // salva, as ecf_ReducaoZ does.
    Ini reducao(arquivo);
    reducao.apagaSecao(secao);
    const auto grava = [&](const QString& chave, const QString& valor) { reducao.grava(secao, chave, valor); };
    const auto gravaValor = [&](const QString& chave, Currency valor) {
        grava(chave, valor.texto(2).replace(u'.', u','));
    };
    grava("NSERIAL", m.numeroDeSerie);
    grava("NCAIXA", QString::number(m.ncaixa));
    grava("DTMOVTO", FormataData(m.diaEmMovimento));
    // Holds the COO; in a Z reduction abreDocumento has already advanced it, so it is the number
    // of the reduction's own document.
    grava("NREDUC", QString::number(m.coo));
    grava("DTEMISSAO", FormataDataHora(m.ultimoDocumento));
    grava("VERSAOSB", "01.00.00");
    grava("VERSAOSBDT", "02/01/2020 08:00:00");
    grava("MFADICIONAL", {});
    grava("CRZ", QString::number(m.crz));
    grava("CRO", QString::number(m.cro));
    grava("PARAMDESCISS", "S");
    grava("NUSUARIO", "1");
    gravaValor("GT", m.gt);
    gravaValor("VNDBRUTO", m.vendaBruta());
    gravaValor("VCONTABIL", m.vendaLiquida());
    for (const auto& [naMemoria, chave, nome] : totalizadoresFixos)
        gravaValor(chave, m.totais[naMemoria]);
    for (const char* semUso : {"II2_ICM", "FF2_ICM", "NN2_ICM"})
        gravaValor(semUso, 0);
    int n = 0;
    for (const QString& aliquota : m.aliquotas) {
        const QString indice = QString::number(++n);
        grava("TTRIBUTO" + indice, aliquota.startsWith(u'S') ? "S" : "I");
        gravaValor("TRIBUTO" + indice, Currency::deInteiro(aliquota.mid(1).toInt(), 2));
        gravaValor("VTRIBUTO" + indice, m.totais[aliquota]);
    }
    // One type past the last rate, with no TRIBUTO beside it, so detalhesDe stops before it.
    grava("TTRIBUTO" + QString::number(n + 1), "N");
    return reducao;
}

/// "31/12/2026" or "31/12/26"; invalid for a counter.
QDate dataDoLimite(QString limite)
{
    // Index 6 is just after the second slash, so 31/12/26 becomes 31/12/2026. A COO such as 000123
    // fails to parse, which documentosEntre uses to tell the two kinds of limit apart.
    return LeData(limite.size() == 8 ? limite.insert(6, "20") : limite);
}

} // namespace

QString EcfVirtual::arquivoDaReducao(int crz) const
{
    return pasta() + "reducoes/" + ComZeros(4, crz) + ".ini";
}

// The totals pass through reducaoDe and detalhesDe, so the printed day and the reduction file come
// from the same values. A Z reduction must call it before emptying the totals.
QStringList EcfVirtual::totaisDoDia() const
{
    const MemoriaEcf& m = m_memoria;
    QStringList linhas{"MOVIMENTO DO DIA: " + FormataData(m.diaEmMovimento), FitaEcf::centro("CONTADORES")};
    const std::pair<const char*, int> contadores[] = {{"CRZ", m.crz}, {"CRO", m.cro}, {"CCF", m.ccf},
                                                      {"GNF", m.gnf}, {"GRG", m.grg}, {"CDC", m.cdc}};
    for (const auto& [nome, valor] : contadores)
        linhas << FitaEcf::par(nome, ComZeros(6, valor));
    linhas << FitaEcf::centro("TOTALIZADORES FISCAIS") << FitaEcf::par("TOTALIZADOR GERAL", m.gt)
           << FitaEcf::par("VENDA BRUTA DIÁRIA", m.vendaBruta()) << FitaEcf::par("VENDA LÍQUIDA", m.vendaLiquida())
           << detalhesDe(reducaoDe(m, arquivoDaReducao(m.crz)));
    const std::pair<QString, QString> grupos[] = {{naoFiscal, "TOTALIZADORES NÃO FISCAIS"},
                                                  {meioDePagamento, "MEIOS DE PAGAMENTO"}};
    for (const auto& [prefixo, titulo] : grupos) {
        linhas << FitaEcf::centro(titulo);
        for (const auto& [chave, valor] : m.totais.asKeyValueRange()) {
            if (chave.startsWith(prefixo))
                linhas << FitaEcf::par(chave.mid(1), valor);
        }
    }
    return linhas;
}

// Does not start the day's movement, so a reading before the first sale leaves no reduction
// pending for the next day.
bool EcfVirtual::ecf_LeituraX()
{
    if (!podeAbrirDocumento())
        return false;
    abreDocumento("LEITURA X");
    return encerraDocumento(totaisDoDia());
}

// Skips the overdue test, since this is what clears an overdue day, but refuses a day already
// reduced.
bool EcfVirtual::ecf_ReducaoZ()
{
    if (ecf_Bloqueado() || !podeImprimir(FaseEcf::Livre))
        return false;
    MemoriaEcf& m = m_memoria;
    // A day without movement is dated today, so that its reduction has a date and closes it.
    iniciaMovimento();
    abreDocumento("REDUÇÃO Z");
    // The counter advances first because it names the file, and both the file and the lines are
    // made before the day's date and totals are cleared.
    ++m.crz;
    reducaoDe(m, arquivoDaReducao(m.crz)).salva();
    const QStringList linhas = totaisDoDia();
    // It is the movement's day that gets closed: reducing the 5th on the 6th leaves the 6th open
    // for sales, while reducing the 6th on the 6th blocks the printer until the 7th.
    m.diaReduzido = std::exchange(m.diaEmMovimento, {});
    // The grand total carries on and the list of rates stays; only the totalisers go back to zero.
    m.gtDaUltimaReducao = m.gt;
    m.totais.clear();
    return encerraDocumento(linhas);
}

bool EcfVirtual::ecf_PegaDadosUltReducao(const QString& arquivo, int codigoEcf)
{
    if (!ecf_Ligado() || m_memoria.crz == 0)
        return false;
    const QByteArray reducao = LeArquivo(arquivoDaReducao(m_memoria.crz));
    GravaArquivo(arquivo, reducao);
    // A second copy goes beside the first, named by printer and reduction: printer 1 and CRZ 7
    // give reduc_001_0007.txt.
    GravaArquivo(QFileInfo(arquivo).path() + "/reduc_" + ComZeros(3, codigoEcf) + '_' + ComZeros(4, m_memoria.crz)
                     + ".txt",
                 reducao);
    return true;
}

QList<Ini> EcfVirtual::reducoes(int primeira, int ultima) const
{
    QList<Ini> lidas;
    // The range is cut to the reductions made so far: with a CRZ of 7, 0 to 9999 reads 1 to 7. A
    // reversed range reads none.
    for (int crz = std::max(1, primeira); crz <= std::min(ultima, m_memoria.crz); ++crz)
        lidas << Ini(arquivoDaReducao(crz));
    return lidas;
}

QList<Ini> EcfVirtual::reducoes(QDate inicio, QDate fim) const
{
    QList<Ini> lidas = reducoes(1, m_memoria.crz);
    lidas.removeIf([&](const Ini& reducao) {
        // Compares the day of the movement, not that of issue, and takes in both ends of the
        // period.
        const QDate dia = LeData(reducao.le(secao, "DTMOVTO"));
        return dia < inicio || dia > fim;
    });
    return lidas;
}

bool EcfVirtual::ecf_LeituraMemoriaFiscalData(QDate inicio, QDate fim, LeituraMF tipo, bool paraArquivo)
{
    return leMemoriaFiscal(reducoes(inicio, fim), tipo, paraArquivo);
}

bool EcfVirtual::ecf_LeituraMemoriaFiscalReducao(int primeira, int ultima, LeituraMF tipo, bool paraArquivo)
{
    return leMemoriaFiscal(reducoes(primeira, ultima), tipo, paraArquivo);
}

bool EcfVirtual::leMemoriaFiscal(const QList<Ini>& lidas, LeituraMF tipo, bool paraArquivo)
{
    // A file needs the printer on, while paper needs it idle too; neither asks about the day, so
    // the fiscal memory can be read with the day closed or a reduction pending.
    if (lidas.isEmpty() || !(paraArquivo ? ecf_Ligado() : podeImprimir(FaseEcf::Livre)))
        return false;
    const bool completa = tipo == LeituraMF::Completa;
    const QString titulo = completa ? "LEITURA MEMÓRIA FISCAL" : "LEITURA MEMÓRIA FISCAL SIMPLIFICADA";
    QStringList linhas;
    Currency vendaBruta;
    for (const Ini& reducao : lidas) {
        vendaBruta += valorDe(reducao, "VNDBRUTO");
        if (completa) {
            linhas << FitaEcf::par("CRZ:" + ComZeros(4, reducao.le(secao, "CRZ").toInt()), reducao.le(secao, "DTMOVTO"))
                   << FitaEcf::par("VENDA BRUTA DIÁRIA", valorDe(reducao, "VNDBRUTO")) << detalhesDe(reducao)
                   << FitaEcf::regua();
        }
    }
    linhas << FitaEcf::par("REDUÇÕES NO PERÍODO", QString::number(lidas.size()))
           << FitaEcf::par("VENDA BRUTA DO PERÍODO", vendaBruta);
    // Going to a file opens no document, so the COO does not advance and the tape is left alone.
    if (paraArquivo) {
        GravaLinhas(m_pastaDeRetorno + "retorno.txt",
                    m_memoria.cliche + QStringList{FitaEcf::centro(titulo), "FAB:" + m_memoria.numeroDeSerie} + linhas);
        return true;
    }
    abreDocumento(titulo);
    return encerraDocumento(linhas);
}

QList<DocumentoDaFita> EcfVirtual::documentosEntre(const QString& inicio, const QString& fim)
{
    // An empty list also stands for a printer that is off; the callers then write no file and
    // answer false.
    if (!ecf_Ligado())
        return {};
    QList<DocumentoDaFita> documentos = m_fita.documentos();
    documentos.removeIf(
        [&, primeiroDia = dataDoLimite(inicio), ultimoDia = dataDoLimite(fim)](const DocumentoDaFita& documento) {
            // The first limit decides for both: dates compare with the day of the document,
            // otherwise both count as COO, so 000010 to 000020 takes documents 10 to 20. Both ends
            // are included.
            if (primeiroDia.isValid())
                return documento.momento.date() < primeiroDia || documento.momento.date() > ultimoDia;
            return documento.coo < inicio.toInt() || documento.coo > fim.toInt();
        });
    return documentos;
}

bool EcfVirtual::ecf_DownLoadDaMFD(const QString& arquivo, const QString& inicio, const QString& fim)
{
    QStringList linhas;
    for (const DocumentoDaFita& documento : documentosEntre(inicio, fim))
        linhas << documento.linhas << QString();
    if (!linhas.isEmpty())
        GravaLinhas(arquivo, linhas);
    return !linhas.isEmpty();
}

QString EcfVirtual::identificacaoEmArquivo() const
{
    const CadastroEcf eu = descreve(m_memoria);
    return RegistroPaf("E01")
        .texto(20, eu.numeroDeSerie)
        .texto(7, eu.tipo)
        .texto(20, eu.marca)
        .texto(20, eu.modelo)
        .numero(3, eu.ncaixa);
}

bool EcfVirtual::ecf_ArqMFD(const QString& arquivo, const QString& inicio, const QString& fim)
{
    QStringList linhas;
    for (const DocumentoDaFita& documento : documentosEntre(inicio, fim)) {
        // Each printed line becomes a record of its own that repeats the COO and time of its
        // document.
        for (const QString& linha : documento.linhas)
            linhas << RegistroPaf("MFD")
                          .numero(6, documento.coo)
                          .dataHora(documento.momento)
                          .fixo(rStr(FitaEcf::colunas, linha));
    }
    if (!linhas.isEmpty())
        GravaLinhas(arquivo, QStringList{identificacaoEmArquivo()} + linhas);
    return !linhas.isEmpty();
}

bool EcfVirtual::ecf_AtoCotepe1704(const QString& inicio, const QString& fim)
{
    // inicio alone decides whether both limits are dates or reduction counters.
    const QList<Ini> lidas =
        LeData(inicio).isValid() ? reducoes(LeData(inicio), LeData(fim)) : reducoes(inicio.toInt(), fim.toInt());
    if (!ecf_Ligado() || lidas.isEmpty())
        return false;
    QStringList linhas{identificacaoEmArquivo()};
    for (const Ini& reducao : lidas) {
        linhas << RegistroPaf("E12")
                      .digitos(6, reducao.le(secao, "CRZ"))
                      .digitos(6, reducao.le(secao, "NREDUC"))
                      .digitos(6, reducao.le(secao, "CRO"))
                      .data(LeData(reducao.le(secao, "DTMOVTO")))
                      .valor(14, valorDe(reducao, "VNDBRUTO"));
    }
    const QString arquivo = m_pastaDeRetorno + "cotepe1704.txt";
    GravaLinhas(arquivo, linhas);
    // The answer is the path of the file, not its contents, and goes to the file chosen by
    // ecf_SetArqRetorno.
    return responde({{"ArqAtoCopete1704", arquivo}});
}
