#include "fiscal_devices/tef/DiarioTef.h"

#include "platform/Formatos.h"
#include "platform/Ini.h"

namespace {

const QStringList nomesDasDecisoes{"ABERTA", "CONFIRMAR", "DESFAZER"};

QString arquivo()
{
    return PastaSistema() + "tef_pendente.ini";
}

} // namespace

std::optional<DiarioTef> DiarioTef::le()
{
    const Ini ini(arquivo());
    const auto decisao = nomesDasDecisoes.indexOf(ini.le("TEF", "DECISAO"));
    if (decisao < 0)
        return std::nullopt;
    return DiarioTef{StrToInt2(ini.le("TEF", "VENDA")), DecisaoTef(decisao)};
}

void DiarioTef::apaga()
{
    deleteFile2(arquivo());
    SincronizaPasta(PastaSistema());
}

bool DiarioTef::mandaConfirmar()
{
    return le().value_or(DiarioTef()).decisao == DecisaoTef::Confirmar;
}

void DiarioTef::grava() const
{
    GravaLinhas(arquivo(), {"[TEF]", "VENDA=" + QString::number(venda), "DECISAO=" + nomesDasDecisoes[int(decisao)]});
}
