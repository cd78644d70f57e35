#include "devices/Porta.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QRegularExpression>
#include <QScopeGuard>

#include <cstring>
#include <fcntl.h>
#include <linux/major.h>
#include <map>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <termios.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr std::chrono::milliseconds limiteParado = 5s;

/// The USB driver reports a piece only when the printer has all of it, and drops what is left of it on closing.
constexpr qsizetype bytesPorVez = 512;

Erro falha(const QString& funcao, const QString& porta, int codigo)
{
    return Erro(QString("FALHA: Função: [%1] - Porta de comunicacao: [%2] - Retorno: [%3]")
                    .arg(funcao, porta, QString::fromLocal8Bit(std::strerror(codigo))));
}

int modoDeEscrita(const QString& nome)
{
    // An unplugged printer must fail, not turn into a file that swallows the receipts.
    return O_WRONLY | (CaminhoDaPorta(nome).startsWith("/dev/") ? 0 : O_CREAT);
}

tcflag_t bitsDaParidade(Paridade paridade)
{
    switch (paridade) {
    case Paridade::Par:
        return PARENB;
    case Paridade::Impar:
        return PARENB | PARODD;
    case Paridade::Espaco:
        return PARENB | CMSPAR;
    case Paridade::Nenhuma:
        break;
    }
    return 0;
}

/// Answers 0, or the system's error.
int configuraLinha(int descritor, const LinhaSerial& linha)
{
    static const std::map<int, speed_t> velocidades = {
        {1200, B1200},   {2400, B2400},   {4800, B4800},   {9600, B9600},
        {19200, B19200}, {38400, B38400}, {57600, B57600}, {115200, B115200},
    };
    termios opcoes{};
    if (tcgetattr(descritor, &opcoes) != 0)
        return errno;
    // Commands are binary: nothing may be translated on the way, whatever the speed.
    cfmakeraw(&opcoes);
    opcoes.c_cflag |= CLOCAL | CREAD;
    if (linha.velocidade > 0) {
        if (!velocidades.contains(linha.velocidade))
            return EINVAL;
        cfsetspeed(&opcoes, velocidades.at(linha.velocidade));
        opcoes.c_cflag &= ~(CSIZE | PARENB | PARODD | CMSPAR | CSTOPB | CRTSCTS);
        opcoes.c_cflag |= (linha.bits == 7 ? CS7 : CS8) | bitsDaParidade(linha.paridade);
        opcoes.c_cflag |= linha.controleDeFluxo ? CRTSCTS : 0;
    }
    return tcsetattr(descritor, TCSANOW, &opcoes) == 0 && tcflush(descritor, TCIFLUSH) == 0 ? 0 : errno;
}

} // namespace

QString CaminhoDaPorta(const QString& nome)
{
    static const QRegularExpression numerada(R"(^(LPT|COM)([1-9]\d*):?$)");
    const auto partes = numerada.match(nome.trimmed().toUpper());
    if (!partes.hasMatch())
        return QDir(PastaSistema()).absoluteFilePath(nome.trimmed());
    const QString indice = QString::number(partes.captured(2).toInt() - 1);
    if (partes.captured(1) == "COM")
        return "/dev/ttyS" + indice;
    return QFileInfo::exists("/dev/usb/lp" + indice) ? "/dev/usb/lp" + indice : "/dev/lp" + indice;
}

Porta Porta::paraEscrita(const QString& nome, const LinhaSerial& linha)
{
    return {nome, modoDeEscrita(nome) | O_APPEND, linha};
}

bool Porta::enviaTrabalho(const QString& nome, QByteArrayView bytes, const Insistencia& insiste)
{
    Porta porta(nome, modoDeEscrita(nome) | O_TRUNC, {});
    if (!porta.envia(bytes, insiste))
        return false;
    if (close(std::exchange(porta.m_descritor, -1)) != 0)
        throw falha("FecharPorta()", nome, errno);
    return true;
}

Porta Porta::paraConversa(const QString& nome, const LinhaSerial& linha)
{
    return {nome, O_RDWR, linha};
}

Porta::Porta(const QString& nome, int modo, const LinhaSerial& linha)
    : m_nome(nome)
    , m_descritor(open(QFile::encodeName(CaminhoDaPorta(nome)), modo | O_NONBLOCK | O_NOCTTY | O_CLOEXEC, 0644))
{
    if (m_descritor < 0)
        throw falha("AbrirPorta()", nome, errno);
    if (const int erro = isatty(m_descritor) ? configuraLinha(m_descritor, linha) : 0) {
        close(m_descritor);
        throw falha("AbrirPorta()", nome, erro);
    }
}

Porta::~Porta()
{
    if (m_descritor >= 0)
        close(m_descritor);
}

void Porta::escreve(QByteArrayView bytes)
{
    if (!envia(bytes, [] { return false; }))
        throw falha("EscreverPorta()", m_nome, ETIMEDOUT);
}

bool Porta::envia(QByteArrayView bytes, const Insistencia& insiste)
{
    // What the device never took would hold up the closing of the port.
    auto descarta = qScopeGuard([this] { tcflush(m_descritor, TCOFLUSH); });
    QDeadlineTimer prazo(limiteParado);
    for (qsizetype faltavam = bytes.size() + 1;;) {
        const qsizetype aceitos = escrevePedaco(bytes.first(std::min(bytes.size(), bytesPorVez)));
        bytes = bytes.sliced(aceitos);
        const qsizetype faltam = bytes.size() + aCaminho();
        if (faltam == 0)
            break;
        if (faltam < faltavam) {
            faltavam = faltam;
            prazo.setRemainingTime(limiteParado);
        } else if (prazo.hasExpired()) {
            if (!insiste())
                return false;
            prazo.setRemainingTime(limiteParado);
        }
        // A driver may say that it is ready and still take nothing.
        if (aceitos == 0)
            Aguarda(5ms);
    }
    descarta.dismiss();
    return true;
}

/// How many bytes the driver accepted; 0 while the device is busy, or has stopped.
qsizetype Porta::escrevePedaco(QByteArrayView pedaco) const
{
    const ssize_t escritos = pedaco.isEmpty() ? 0 : write(m_descritor, pedaco.data(), pedaco.size());
    if (escritos < 0 && errno != EAGAIN && errno != EINTR && !faltaPapel(errno))
        throw falha("EscreverPorta()", m_nome, errno);
    return std::max<ssize_t>(escritos, 0);
}

/// The parallel port's driver makes an error of a printer that is off-line or out of paper. The others only wait.
bool Porta::faltaPapel(int erro) const
{
    struct stat dispositivo = {};
    return (erro == ENOSPC || erro == EIO) && fstat(m_descritor, &dispositivo) == 0
        && major(dispositivo.st_rdev) == LP_MAJOR;
}

/// What the driver has accepted and not yet delivered: a serial port's bytes, or 1 for a piece under way.
int Porta::aCaminho() const
{
    int bytes = 0;
    if (ioctl(m_descritor, TIOCOUTQ, &bytes) == 0)
        return bytes;
    return aguarda(POLLOUT, 0ms) ? 0 : 1;
}

QByteArray Porta::le(std::chrono::milliseconds espera)
{
    char recebidos[256];
    const ssize_t quantos = aguarda(POLLIN, espera) ? read(m_descritor, recebidos, sizeof recebidos) : 0;
    return {recebidos, std::max<ssize_t>(quantos, 0)};
}

bool Porta::aguarda(short evento, std::chrono::milliseconds espera) const
{
    pollfd vigiado{.fd = m_descritor, .events = evento};
    int prontos = 0;
    do {
        prontos = poll(&vigiado, 1, int(espera.count()));
    } while (prontos < 0 && errno == EINTR);
    return prontos > 0;
}
