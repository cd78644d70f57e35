#include "fiscal_devices/tef/DiarioTef.h"

#include "platform/Formatos.h"
#include "platform/Ini.h"

namespace {

const QStringList nomesDasDecisoes{"ABERTA", "CONFIRMAR", "DESFAZER"};

/// A decision that the disk refused holds all the same while the program runs.
std::optional<DiarioTef> porGravar;

QString arquivo()
{
    return PastaSistema() + "tef_pendente.ini";
}

} // namespace

std::optional<DiarioTef> DiarioTef::le()
{
    if (porGravar)
        return porGravar;
    const Ini ini(arquivo());
    const auto decisao = nomesDasDecisoes.indexOf(ini.le("TEF", "DECISAO"));
    if (decisao < 0)
        return std::nullopt;
    return DiarioTef{StrToInt2(ini.le("TEF", "VENDA")), DecisaoTef(decisao)};
}

void DiarioTef::apaga()
{
    deleteFile2(arquivo());
    porGravar.reset();
    SincronizaPasta(PastaSistema());
}

bool DiarioTef::mandaConfirmar()
{
    return le().value_or(DiarioTef()).decisao == DecisaoTef::Confirmar;
}

void DiarioTef::grava() const
{
    if (decisao != DecisaoTef::Aberta)
        porGravar = *this;
    GravaLinhas(arquivo(), {"[TEF]", "VENDA=" + QString::number(venda), "DECISAO=" + nomesDasDecisoes[int(decisao)]});
    porGravar.reset();
}
