#include "devices/Porta.h"

#include "platform/Arquivos.h"
#include "platform/Erro.h"

#include <QDir>
#include <QRegularExpression>

#include <cstring>
#include <fcntl.h>
#include <map>
#include <poll.h>
#include <termios.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

constexpr auto esperaDeEscrita = 5s;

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

void Porta::enviaTrabalho(const QString& nome, QByteArrayView bytes)
{
    Porta porta(nome, modoDeEscrita(nome) | O_TRUNC, {});
    porta.escreve(bytes);
    if (close(std::exchange(porta.m_descritor, -1)) != 0)
        throw falha("FecharPorta()", nome, errno);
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
    // The USB printer driver drops a write still under way when the file is closed, so the last one is waited for too.
    while (aguarda(POLLOUT, esperaDeEscrita)) {
        if (bytes.isEmpty())
            return;
        const ssize_t escritos = write(m_descritor, bytes.data(), bytes.size());
        if (escritos < 0 && errno != EAGAIN && errno != EINTR)
            throw falha("EscreverPorta()", m_nome, errno);
        bytes = bytes.sliced(std::max<ssize_t>(escritos, 0));
    }
    tcflush(m_descritor, TCOFLUSH);
    throw falha("EscreverPorta()", m_nome, ETIMEDOUT);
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
