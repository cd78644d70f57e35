#include "sales_list/ManutencaoNFCe.h"

#include "core/Internet.h"
#include "core/Operador.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "core/fiscal/ClasseDoCStat.h"
#include "core/fiscal/CodigosDaNota.h"
#include "fiscal_files/Escrituracao.h"
#include "nfce/ArquivosNFCe.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

constexpr int maximoDeFalhasExibidas = 5;

void exigeInternet()
{
    if (!TemInternet())
        AbortaComMsg("Sem conexão com Internet.");
}

/// Neither sending nor voiding is possible any more.
bool encerrada(const QString& cStat)
{
    return CStatAutorizado(cStat) || CStatDesfeito(cStat) || CStatDenegado(cStat);
}

bool desconhecida(const QString& cStat)
{
    return cStat.isEmpty() || cStat == cStatNaoConsta;
}

QString justificativaDaRetaguarda(const QString& operacao)
{
    return QString::number(CodUsuarioLogado()) + "." + NomeUsuarioLogado() + " - " + operacao + " via retaguarda.";
}

QString justificativaDaAtualizacao()
{
    return ComZeros(4, CodUsuarioLogado()) + " " + NomeUsuarioLogado() + " - Atualizacao Status PV.";
}

void mostraAndamento(int feitas, qsizetype total)
{
    MsgStatus(QString("Processando %1 de %2...").arg(feitas).arg(total), static_cast<int>(feitas * 100 / total));
}

/// A till that does not know that a note was authorised cancels its sale as one whose note was never sent.
void avisaNotaSemVenda(int numero, int serie)
{
    MsgAtencao(QString("A NFC-e nº %1, série %2, está autorizada, mas a sua venda foi cancelada.\n"
                       "Cancele-a nesta lista (F4, \"Cancelamento NFC-e\").")
                   .arg(numero)
                   .arg(serie));
}

/// Its printed copy may be in a customer's hands, so it is for a person to say that the number was not used.
void avisaNotaRetida(int numero, int serie)
{
    MsgAtencao(QString("A NFC-e nº %1, série %2, ficou em contingência, e a sua venda foi cancelada.\n"
                       "Ela não será enviada: inutilize a sua numeração nesta lista (F4, \"Inutilização de venda\").")
                   .arg(numero)
                   .arg(serie));
}

/// The authority took its contingency note for too old, and the sale got another.
QString cupomSemValor(const EventoNFCe& nova)
{
    return QString("A NFC-e nº %1, série %2, foi emitida de novo, com outra chave e a data de %3.\n"
                   "O cupom que o cliente recebeu não vale: entregue-lhe o novo (F7).")
        .arg(nova.numero)
        .arg(nova.serie)
        .arg(FormataData(nova.dataHora.date()));
}

/// What a status pass came to.
struct Balanco {
    int autorizadas = 0;
    int inutilizadas = 0;
    QStringList deOutroMes;
    QStringList falhas;

    void conta(const EventoNFCe& antes, const EventoNFCe& depois)
    {
        autorizadas += !CStatAutorizado(antes.cStat) && CStatAutorizado(depois.cStat);
        inutilizadas += !CStatInutilizado(antes.cStat) && CStatInutilizado(depois.cStat);
    }

    void relata() const
    {
        const auto linha = [](int quantas, const QString& feito) {
            return quantas == 0 ? QString()
                                : QString("%1 NFC-e %2%3.").arg(quantas).arg(feito, quantas == 1 ? "" : "s");
        };
        QStringList linhas{linha(autorizadas, "autorizada"), linha(inutilizadas, "inutilizada")};
        linhas.removeAll("");
        linhas << deOutroMes;
        if (!falhas.isEmpty())
            linhas << QString("%1 NFC-e sem atualização:").arg(falhas.size()) << falhas.mid(0, maximoDeFalhasExibidas);
        if (!linhas.isEmpty())
            falhas.isEmpty() ? Alo(linhas.join(u'\n')) : MsgAtencao(linhas.join(u'\n'));
    }
};

} // namespace

struct tManutencaoNFCe::Nota {
    int venda = 0;
    int numero = 0; ///< 0 when the sale has no NFC-e.
    int serie = 0;
    int filial = 0;
    QDateTime data; ///< The sale's.
    QString chave;
    bool vendaCancelada = false;
    EventoNFCe evento;

    /// Said when it comes to be authorised now.
    QString avisoDoMes(const EventoNFCe& depois) const
    {
        const bool agora = !CStatAutorizado(evento.cStat) && CStatAutorizado(depois.cStat);
        return agora ? AvisoDeOutroMes(depois.chave, data) : QString();
    }

    bool excluida() const { return SerieForaDaNFCe(serie); }
    /// Homologation and production know nothing of each other's notes, and number them apart.
    bool deOutroAmbiente() const
    {
        return !evento.chave.isEmpty() && (evento.homologacao ? tNFCe::EmProducao() : tNFCe::EmHomologacao());
    }
    /// A trial note, in a shop that has since gone into production.
    bool semValorFiscal() const { return evento.homologacao && deOutroAmbiente(); }
    QString cStatDaEmissao() const { return evento.registro == ClasseDoCStat::autorizada ? evento.cStat : QString(); }

    /// A rejected note may be mended and sent again; one that failed in any other way has lost its number.
    bool perdeuONumero() const
    {
        const QString emissao = cStatDaEmissao();
        const bool falhou = !emissao.isEmpty() && !CStatPendente(emissao) && !MotivoDeRejeicao(evento.xMotivo);
        return falhou || excluida() || vendaCancelada;
    }
};

/// A booking that fails leaves a note authorised, which no later pass looks at: this is the time to tell.
struct tManutencaoNFCe::Resultado {
    QString doCupom; ///< See `atualiza`.
    EventoNFCe depois;
    std::exception_ptr falha;
};

tManutencaoNFCe::Nota tManutencaoNFCe::le(int venda)
{
    const auto linha = m_banco.linha(
        "SELECT nfce_num, nfce_ser, nfce_chv, codfil, data, cancelado FROM venda WHERE codigo = $1", {venda});
    if (!linha)
        throw Erro("Registro não encontrado.");
    const EventoNFCe evento = EventoDaVenda(m_banco, venda).value_or(EventoNFCe());
    const QString chave = (*linha)["nfce_chv"].texto().trimmed();
    return {.venda = venda,
            .numero = (*linha)["nfce_num"].inteiro(),
            .serie = (*linha)["nfce_ser"].inteiro(),
            .filial = (*linha)["codfil"].inteiro(),
            .data = (*linha)["data"].dataHora(),
            .chave = chave.isEmpty() ? evento.chave : chave,
            .vendaCancelada = !(*linha)["cancelado"].nulo(),
            .evento = evento};
}

QString tManutencaoNFCe::consulta(const Nota& nota)
{
    if (!nota.evento.chave.isEmpty())
        tNFCe::ExigeMesmoAmbiente(nota.evento.homologacao);
    const QString cStat = m_nfce.ConsultaCStat(nota.chave);
    if (CStatIndisponivel(cStat))
        throw Erro("A SEFAZ não está atendendo (cStat " + cStat + ").");
    return cStat;
}

void tManutencaoNFCe::AtuStatusNFCe(int venda)
{
    exigeInternet();
    const EsperaPastaCompartilhada pedida;
    const StatusEmCurso status("Processando NFC-e...");
    const Nota nota = le(venda);
    const Resultado feito = processa(nota);
    QStringList avisos{feito.doCupom, nota.avisoDoMes(feito.depois)};
    avisos.removeAll("");
    if (!avisos.isEmpty())
        MsgAtencao(avisos.join(u'\n'));
    if (feito.falha)
        std::rethrow_exception(feito.falha);
}

EventoNFCe tManutencaoNFCe::eventoAtual(int venda)
{
    return EventoDaVenda(m_banco, venda).value_or(EventoNFCe());
}

void tManutencaoNFCe::AtuStatusNFCe(const std::vector<Linha>& vendas)
{
    exigeInternet();
    const EsperaPastaCompartilhada pedida;
    const StatusEmCurso status("Aguarde...");
    Balanco balanco;
    int feitas = 0;
    for (const Linha& venda : vendas) {
        mostraAndamento(++feitas, std::ssize(vendas));
        if (CStatAutorizado(venda["cstat"].texto())) {
            if (venda["cancelado"].nulo())
                continue;
            if (const Nota nota = le(venda["codigo"].inteiro()); !nota.deOutroAmbiente() && !nota.excluida())
                avisaNotaSemVenda(nota.numero, nota.serie);
            continue;
        }
        try {
            const Nota nota = le(venda["codigo"].inteiro());
            const Resultado feito = processa(nota);
            if (!feito.doCupom.isEmpty())
                MsgAtencao(feito.doCupom);
            balanco.conta(nota.evento, feito.depois);
            const QString doMes = nota.avisoDoMes(feito.depois);
            if (!doMes.isEmpty() && !balanco.deOutroMes.contains(doMes))
                balanco.deOutroMes << doMes;
            if (feito.falha)
                std::rethrow_exception(feito.falha);
        } catch (const Erro& erro) {
            if (dynamic_cast<const ConexaoPerdida*>(&erro) || !m_nfce.AtualizaStatusServico()) {
                balanco.relata();
                throw;
            }
            balanco.falhas << "Venda " + venda["codoff"].texto() + ": " + erro.mensagem();
        }
    }
    balanco.relata();
    MsgStatus("Finalizando...");
    tNFCe::TransfereXmls();
}

tManutencaoNFCe::Resultado tManutencaoNFCe::processa(const Nota& nota)
{
    Resultado feito;
    try {
        feito.doCupom = atualiza(nota);
    } catch (const ConexaoPerdida&) {
        throw;
    } catch (...) {
        feito.falha = std::current_exception();
    }
    feito.depois = eventoAtual(nota.venda);
    return feito;
}

QString tManutencaoNFCe::atualiza(const Nota& nota)
{
    if (nota.numero == 0)
        return {};
    const QString naSefaz = consulta(nota);
    if (encerrada(naSefaz)) {
        // A cancellation's own record has its protocol and date, which a consultation may lack.
        if (!CStatCancelado(naSefaz) || !CStatCancelado(nota.evento.cStat))
            m_nfce.ConsultaESalvaEvento(nota.chave, nota.venda);
        escritura(nota);
        if (nota.vendaCancelada && CStatAutorizado(naSefaz))
            avisaNotaSemVenda(nota.numero, nota.serie);
        return {};
    }
    if (encerrada(nota.evento.cStat) || nota.evento.registro == ClasseDoCStat::cancelada
        || (nota.vendaCancelada && CStatSemEfeito(nota.evento.cStat)))
        return {};
    if (nota.evento.cStat == cStatNumeroDeOutraNota && !nota.excluida()) {
        exigeNFe(nota);
        return {};
    }
    if (!nota.perdeuONumero())
        return envia(nota);
    if (CStatPendente(nota.cStatDaEmissao()) && m_nfce.NotaPodeExistir(nota.venda)) {
        if (!nota.excluida())
            avisaNotaRetida(nota.numero, nota.serie);
        return {};
    }
    MsgStatus(QString("Inutilizando venda: %1...").arg(nota.venda));
    inutiliza(nota, justificativaDaAtualizacao());
    return {};
}

/// Sent again, the sale could only end with the note of the other.
void tManutencaoNFCe::exigeNFe(const Nota& nota)
{
    if (!m_banco.linha("SELECT 1 FROM usp_NfVinculada($1) WHERE nfe_sit = 'A'", {nota.venda}))
        throw Erro(
            "O número da sua NFC-e é de outra nota (539). Gere a NF-e da venda (Ctrl+N), ou cancele-a e venda de novo.");
}

QString tManutencaoNFCe::envia(const Nota& nota)
{
    MsgStatus(QString("Enviando venda: %1...").arg(nota.venda));
    const bool emitida = eEscritura(nota, [&] { return m_nfce.EmiteNFCe(nota.venda); });
    tNFCe::TransfereXmls();
    return emitida && nota.evento.cStat == cStatForaDoPrazo ? cupomSemValor(eventoAtual(nota.venda)) : QString();
}

/// Makes a request and books what was learned on the way, however it ended: an earlier note of the sale may turn out to
/// be authorised, and stand when its cancellation is refused.
bool tManutencaoNFCe::eEscritura(const Nota& nota, const std::function<bool()>& pedido)
{
    bool atendido = false;
    std::exception_ptr falha;
    try {
        atendido = pedido();
    } catch (const ConexaoPerdida&) {
        throw;
    } catch (...) {
        falha = std::current_exception();
    }
    // One known to be authorised is in the book already.
    if (!CStatAutorizado(nota.evento.cStat))
        escritura(nota);
    if (falha)
        std::rethrow_exception(falha);
    return atendido;
}

/// By what is recorded now, which may be newer than the note as it was read.
void tManutencaoNFCe::escritura(const Nota& nota)
{
    const auto evento = EventoDaVenda(m_banco, nota.venda);
    if (evento && CStatVaiAoLivro(evento->cStat) && !nota.excluida())
        Escrit_EscrituraNFCe(m_banco, nota.venda);
}

bool tManutencaoNFCe::CancelarNFCe(int venda)
{
    const Nota nota = le(venda);
    if (nota.numero == 0)
        return false;
    if (!CStatDesfeito(nota.evento.cStat)) {
        exigeInternet();
        const StatusEmCurso status("Processando cancelamento NFC-e...");
        if (desconhecida(consulta(nota))) {
            Alo(QString(nota.chave.isEmpty() ? "Venda sem Chave NFC-e."
                                             : "Rejeição 217: NFC-e não consta na base de dados da SEFAZ.")
                + "\nO indicado neste caso é Inutilizar o cupom."
                + (nota.vendaCancelada ? "" : "\nMas a venda continua valendo: \"Processar NFC-e\" envia a sua nota."));
            return false;
        }
        if (!cancela(nota))
            return false;
    }
    cancelaNoLivro(nota);
    return true;
}

bool tManutencaoNFCe::InutilizarNFCe(int venda)
{
    exigeInternet();
    const Nota nota = le(venda);
    if (nota.numero == 0)
        return false;
    const StatusEmCurso status(QString("Inutilizando venda: %1...").arg(venda));
    const QString naSefaz = consulta(nota), situacao = desconhecida(naSefaz) ? nota.evento.cStat : naSefaz;
    if (CStatDesfeito(situacao))
        return false;
    if (encerrada(situacao)) {
        throw Erro(QString("A NFC-e nº %1 não foi inutilizada: ela já está autorizada ou denegada na SEFAZ.\n"
                           "\"Processar NFC-e\" (F4) atualiza a sua situação.")
                       .arg(nota.numero));
    }
    return inutiliza(nota, justificativaDaAtualizacao());
}

bool tManutencaoNFCe::DesfazNFCe(int venda)
{
    const Nota nota = le(venda);
    // A number that another note has is booked as that one.
    if (nota.numero == 0 || nota.evento.cStat == cStatNumeroDeOutraNota)
        return true;
    if (!desfaz(nota) && !nota.excluida())
        return false;
    cancelaNoLivro(nota);
    return true;
}

bool tManutencaoNFCe::desfaz(const Nota& nota)
{
    if (CStatDesfeito(nota.evento.cStat) || nota.semValorFiscal()
        || (nota.excluida() && !CStatAutorizado(nota.evento.cStat)))
        return true;
    exigeInternet();
    const StatusEmCurso status("Processando NFC-e...");
    const QString naSefaz = consulta(nota);
    if (desconhecida(naSefaz))
        return inutiliza(nota, justificativaDaRetaguarda("Inutilizacao"));
    // A denied note is worth nothing, and can be neither cancelled nor voided.
    return CStatDenegado(naSefaz) || cancela(nota);
}

bool tManutencaoNFCe::cancela(const Nota& nota)
{
    return eEscritura(nota, [&] {
        if (m_nfce.CancelaPorChave({.venda = nota.venda,
                                    .chave = nota.chave,
                                    .protocolo = nota.evento.nProt,
                                    .justificativa = justificativaDaRetaguarda("Cancelamento")}))
            return true;
        // The note stands, and perhaps only the authority has recorded it.
        if (!CStatAutorizado(EventoDaVenda(m_banco, nota.venda).value_or(EventoNFCe()).cStat))
            m_nfce.ConsultaESalvaEvento(nota.chave, nota.venda);
        return false;
    });
}

bool tManutencaoNFCe::inutiliza(const Nota& nota, const QString& justificativa)
{
    // Numbers are voided under this store's CNPJ, where the same number is another sale's.
    if (nota.filial != CodFilialAtual())
        throw Erro("A numeração desta NFC-e só pode ser inutilizada na filial que fez a venda.");
    return eEscritura(nota, [&] {
        return m_nfce.CancelaNFCe({.venda = nota.venda,
                                   .chave = nota.chave,
                                   .serie = nota.serie,
                                   .numeroInicial = nota.numero,
                                   .numeroFinal = nota.numero,
                                   .justificativa = justificativa});
    });
}

void tManutencaoNFCe::cancelaNoLivro(const Nota& nota)
{
    // The number of a trial note may be a real one's by now, and so is its booking.
    if (nota.semValorFiscal()
        && m_banco.linha("SELECT FROM eventos_nfce WHERE codfil = $1 AND serie = $2 AND numero = $3 AND ambiente = 'P'",
                         {nota.filial, nota.serie, nota.numero}))
        return;
    CancelaEscritNFCe(m_banco, {.numero = nota.numero, .serie = nota.serie, .filial = nota.filial});
}

void tManutencaoNFCe::RefazLivroSaida(const std::vector<Linha>& vendas)
{
    if (SessaoAtual().multiAnalise)
        AbortaComMsg("Não é permitido gerar os registros de saída em Multi-Análises.\nDesabilite para prosseguir.");
    const StatusEmCurso status("Aguarde...");
    int feitas = 0;
    for (const Linha& venda : vendas) {
        mostraAndamento(++feitas, std::ssize(vendas));
        if (venda["modelo"].texto() == modeloNFCe && !venda["chv_nfe"].texto().isEmpty())
            escritura(le(venda["codigo"].inteiro()));
    }
}

void tManutencaoNFCe::VisualizaDanfce(const QString& chave)
{
    const StatusEmCurso status("Aguarde DANFE NFC-e...");
    m_nfce.VisualizaDanfce(chave);
}
