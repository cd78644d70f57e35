/*
 * Keeps the settings of the receipt printer and sends it lines and commands.
 * `ConfiguraImpressoraComprovante` builds them from the configuration and stores them in
 * `configurada`, which the sending functions reach through `ImpressoraAtual`. The mode decides the
 * path: a system printer gets receipts as drawn pages, while the others get bytes through a
 * `Porta`. Printing lets its errors out to the caller, whereas cutter and drawer commands go
 * through `Protege`.
 */
#include "devices/ImpressoraComprovante.h"

#include "core/Configuracao.h"
#include "core/Impressao.h"
#include "core/IniPDV.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "devices/Porta.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/relatorio/Relatorio.h"

namespace {

/// A printer model, with its commands in hexadecimal.
struct Modelo {
    const char* nome;
    const char* prefixo = "";
    const char* corte = "";
    const char* gaveta = "";
    bool sempre = false; ///< Cutter and drawer work without their switches.
    // Moves the printer to `ModoImpressao::Mp2032`, unless it is a printer of the system.
    bool mp2032 = false;
};

constexpr auto epson = "EPSON TM-SERIES";
constexpr auto gavetaMp2032 = "1B 76 8C";

// Names are compared with a setting already in capitals, so they must be in capitals here. An
// empty command ends up as empty bytes, which `enviaComando` does not send. The last entry has no
// commands at all and lets a till go without a model and without a warning.
constexpr Modelo modelos[] = {
    {epson, "1B 21 01", "1B 69 1B 71", "1B 70 00 96 96"},
    {"MP4000-TH", "", "", gavetaMp2032, true, true},
    {"MP4200-TH", "", "1B 6D", gavetaMp2032, true, true},
    {"MP2500-TH", "", "1B 77", gavetaMp2032, true},
    {"MP2500-TH2", "", "1B 77", gavetaMp2032, true},
    {"BEMATECH", "1B 48", "1B 77", "1B 76 80"},
    {"ELGIN", "1B 21 00", "1D 56 00", "1B 70 00 64 C8"},
    {"DARUMA DR700", "14", "1B 6D", "1B 70"},
    {"DIEBOLD IM113ID", "1B 50", "", "1B 76"},
    {"SWEDA", "0F", "1B 77", "1B 26 30 0C 30"},
    {"NENHUM"},
};

std::optional<ImpressoraComprovante> configurada;

// In other execution modes the problem passes in silence and the fallback is used all the same.
void avisaNoCaixa(const QString& texto)
{
    if (SessaoAtual().modoExecucao == 2)
        MsgAtencao(texto);
}

tPrn_Config leCabecalho()
{
    const tContribuinte loja = DadosEmpresa();
    return {
        .endereco = loja.endereco + SeHouver(", ", loja.numero) + SeHouver(" ", loja.complem),
        .bairro = loja.bairro,
        .cidade = loja.cidade,
        .estado = loja.uf,
        .cep = loja.cep,
        .fone = loja.fone,
        .numero = loja.numero,
        .complemento = loja.complem,
        .mensagem1 = LerConfig("MSGCUPOM1").trimmed(),
        .mensagem2 = LerConfig("MSGCUPOM2").trimmed(),
        .cabecalho = ConfigLigada("ECF_DADOSCABECALHO"),
        .avanco = std::max(1, ConfigInteira("PRINTLINHA")),
    };
}

// Only the first letter counts: "WINDOWS" begins with W, at position 1, and gives `Sistema`. An
// empty or unknown value keeps the mode of the previous load, which is `Spool` the first time.
ModoImpressao leModo(ModoImpressao anterior)
{
    const QString valor = LeGravaIniPDV("MODOIMP").trimmed().toUpper();
    // Must come before `front()`, which needs at least one character.
    if (valor.isEmpty())
        return anterior;
    // In the order of the enumeration.
    if (const auto posicao = QStringView(u"GWMB").indexOf(valor.front()); posicao >= 0)
        return ModoImpressao(posicao);
    MsgAtencao("Falha ao identificar o método de impressão.\nModoImp desconhecido: '" + valor + "'");
    return anterior;
}

// Capitals are ignored in the comparison, but the name returned is the one the system uses, not
// the one typed in the setting.
QString leImpressoraDoSistema()
{
    const QStringList achadas = ImpressorasInstaladas();
    const QString nome = LeGravaIniPDV("ECF_IMPRESSORA").trimmed();
    for (const QString& instalada : achadas) {
        if (instalada.compare(nome, Qt::CaseInsensitive) == 0)
            return instalada;
    }
    avisaNoCaixa("Não foi possível configurar a impressora para emissão de comprovantes.\n"
                 "Será utilizada a impressora padrão deste computador para esta finalidade.");
    return {};
}

QString leSpool(bool cozinha)
{
    const QString spool = LeGravaIniPDV(cozinha ? "ECF_SPOOL2" : "ECF_SPOOL").trimmed();
    // Not a path yet: `Porta` turns LPT1 into /dev/usb/lp0 when that exists, and into /dev/lp0
    // otherwise.
    return spool.isEmpty() ? "LPT1" : spool;
}

// Zero tells `Porta` to leave the speed, bits and flow control of the line as they are. A
// configured speed that `Porta` does not list is accepted here and fails when a serial port is
// opened.
int leVelocidade(ModoImpressao modo)
{
    if (modo == ModoImpressao::Mp2032)
        return 115200;
    if (modo != ModoImpressao::Porta)
        return 0;
    const int velocidade = IniPDVInteira("ECF_Velocidade");
    return velocidade > 0 ? velocidade : 57600;
}

// Needs the mode already read, because it may replace it. An unknown model leaves the mode alone
// and all commands empty, so the printer still prints but neither cuts nor opens the drawer.
void aplicaModelo(ImpressoraComprovante& impressora, const QString& nome)
{
    const auto modelo = std::ranges::find_if(modelos, [&](const Modelo& m) { return nome == m.nome; });
    if (modelo == std::end(modelos)) {
        avisaNoCaixa("Impressora paralela configurada é inválida.");
        return;
    }
    impressora.prefixo = QByteArray::fromHex(modelo->prefixo);
    // With the switch off the command stays empty, and from then on the printer counts as one
    // without a cutter. The drawer below works in the same way.
    if (modelo->sempre || IniPDVLigada("Ecf_Guilhotina"))
        impressora.corte = QByteArray::fromHex(modelo->corte);
    if (modelo->sempre || IniPDVLigada("Ecf_Gaveta"))
        impressora.gaveta = QByteArray::fromHex(modelo->gaveta);
    if (modelo->mp2032 && impressora.modo != ModoImpressao::Sistema)
        impressora.modo = ModoImpressao::Mp2032;
}

// Opens the port for each sending and closes it at the end, so no port is held between receipts.
void enviaBytes(const QByteArray& bytes)
{
    const ImpressoraComprovante& impressora = ImpressoraAtual();
    if (impressora.modo == ModoImpressao::Sistema) {
        EnviaBytesImpressora(bytes, impressora.saida);
        return;
    }
    const LinhaSerial linha{.velocidade = impressora.velocidade, .controleDeFluxo = true};
    Porta::paraEscrita(impressora.saida, linha).escreve(bytes);
}

/// The bytes with the ending that makes the printer act on them.
QByteArray comoLinha(const QByteArray& bytes)
{
    const ImpressoraComprovante& impressora = ImpressoraAtual();
    return impressora.modo == ModoImpressao::Spool ? bytes + "\r\n" : impressora.prefixo + bytes + '\n';
}

void enviaComando(const QByteArray& comando)
{
    // Covers both a model without the command and one whose switch is off.
    if (comando.isEmpty())
        return;
    const ModoImpressao modo = ImpressoraAtual().modo;
    // These two modes take the command bare. The others get it as a line, with the ending that
    // `comoLinha` adds.
    const bool puro = modo == ModoImpressao::Mp2032 || modo == ModoImpressao::Sistema;
    Protege([&] { enviaBytes(puro ? comando : comoLinha(comando)); });
}

// Draws each line as a band of its own. The type is monospaced because centring and columns were
// made with blanks and would not line up otherwise.
Impresso emPaginas(const QList<QByteArray>& linhas)
{
    // No longer than the longest page that the drivers of roll printers take.
    Papel papel = Papel::bobina();
    papel.altura = Papel::a4().altura;
    Relatorio relatorio("Comprovante", papel);
    const EstiloTexto estilo{.pontos = 7, .monoespacado = true};
    for (const QByteArray& linha : linhas) {
        Banda banda;
        banda.rotulo({0, 0, relatorio.largura(), estilo.alturaLinha()}, De1252(linha), estilo);
        relatorio.adiciona(banda);
    }
    return relatorio.conclui();
}

// Reads `configurada` directly, so it may be called only once that is set.
void imprimeApresentacaoEpson()
{
    Protege([] {
        enviaBytes(" www.epson.com.br\r\n" + configurada->prefixo + ' ' + Para1252(FormataDataHora(Agora())) + "\r\n");
    });
}

} // namespace

void ConfiguraImpressoraComprovante(bool cozinha)
{
    // Works on a local copy: if a step throws, the settings in force stay as they were.
    ImpressoraComprovante impressora{
        .dados = leCabecalho(),
        .modo = leModo(configurada ? configurada->modo : ModoImpressao::Spool),
    };
    // The system's printer is the counter's.
    if (cozinha && impressora.modo == ModoImpressao::Sistema && !LeGravaIniPDV("ECF_SPOOL2").trimmed().isEmpty())
        impressora.modo = ModoImpressao::Spool;
    const QString modelo = LeGravaIniPDV("Ecf_Modelo").trimmed().toUpper();
    // Comes before the output and the speed because it can change the mode they depend on. With
    // `MODOIMP` "M" and a model marked `mp2032`, the mode ends as `Mp2032` and the speed is
    // 115200, whatever `ECF_Velocidade` says.
    aplicaModelo(impressora, modelo);
    const bool doSistema = impressora.modo == ModoImpressao::Sistema;
    impressora.saida = doSistema ? leImpressoraDoSistema() : leSpool(cozinha);
    impressora.velocidade = leVelocidade(impressora.modo);
    // Has to be stored before the greeting, since `enviaBytes` calls `ImpressoraAtual`, which
    // would start the configuration again if nothing were stored.
    configurada = impressora;
    if (modelo == epson && !doSistema)
        imprimeApresentacaoEpson();
}

// The reference is to the shared settings. A later configuration overwrites them in place, so
// whoever needs the old values must copy them.
const ImpressoraComprovante& ImpressoraAtual()
{
    if (!configurada)
        ConfiguraImpressoraComprovante();
    return *configurada;
}

void EnviaLinhasImpressora(const QList<QByteArray>& linhas)
{
    const ImpressoraComprovante& impressora = ImpressoraAtual();
    if (impressora.modo == ModoImpressao::Sistema) {
        ImprimirDireto(emPaginas(linhas), {.impressora = impressora.saida});
        return;
    }
    // In spool mode "ABC" goes out as a zero byte, the three letters, CR and LF. The other modes
    // have no byte before the line that `comoLinha` builds.
    const QByteArray inicio = impressora.modo == ModoImpressao::Spool ? QByteArray(1, '\0') : QByteArray();
    QByteArray bytes;
    for (const QByteArray& linha : linhas)
        bytes += inicio + comoLinha(linha.isEmpty() ? " " : linha);
    // The receipt goes in one piece, so the port is opened only once for all its lines.
    enviaBytes(bytes);
}

void CortaPapel()
{
    enviaComando(ImpressoraAtual().corte);
}

void AbreGavetaDaImpressora()
{
    const ImpressoraComprovante& impressora = ImpressoraAtual();
    // In this mode the model's own command serves only to tell that there is a drawer to open;
    // what is sent is the command common to the mode.
    const bool pelaMp2032 = impressora.modo == ModoImpressao::Mp2032 && !impressora.gaveta.isEmpty();
    enviaComando(pelaMp2032 ? QByteArray::fromHex(gavetaMp2032) : impressora.gaveta);
}
