#include "support/IdasEVoltas.h"

#include "support/Medicao.h"

#include <QRegularExpression>

#include <ostream>

namespace {

/// A row that is written or locked, or a number drawn from a sequence of which each till needs the next.
bool trava(const QString& instrucao)
{
    static const QRegularExpression travas(
        "^(INSERT|UPDATE|DELETE|LOCK)|FOR (NO KEY )?UPDATE|FOR (KEY )?SHARE|"
        "usp_(Trava|PegaNumero|Atu|Escrit|Inc|Entrega|NovoCredito|QuitaCredito|wflagdb)",
        QRegularExpression::CaseInsensitiveOption);
    return travas.match(instrucao.trimmed()).hasMatch();
}

} // namespace

IdasEVoltas ContaIdasEVoltas(Banco& banco, CaboDeRede& cabo, const std::function<void()>& ato)
{
    if (banco.endereco().servidor != cabo.endereco().servidor || banco.endereco().porta != cabo.endereco().porta)
        banco.conecta(cabo.endereco());
    IdasEVoltas idas;
    std::optional<int> travadaEm;
    // Told before it is sent: what holds a lock from this trip on has waited for it once.
    const auto anterior = banco.aoExecutar;
    banco.aoExecutar = [&](const QString& instrucao) {
        if (anterior)
            anterior(instrucao);
        const bool fim = instrucao == "COMMIT" || instrucao == "ROLLBACK";
        if (fim && travadaEm)
            idas.comTravas = std::max(idas.comTravas, cabo.idasEVoltas() - *travadaEm);
        if (fim)
            travadaEm.reset();
        else if (!travadaEm && trava(instrucao))
            travadaEm = cabo.idasEVoltas();
    };
    const int antes = cabo.idasEVoltas();
    ato();
    idas.todas = cabo.idasEVoltas() - antes;
    banco.aoExecutar = anterior;
    return idas;
}

void FiguraDeIdasEVoltas(const QString& ato, const IdasEVoltas& idas, const IdasEVoltas& limite)
{
    FiguraAte("trips." + ato, idas.todas, "trips", limite.todas);
    if (limite.comTravas > 0)
        FiguraAte("trips." + ato + "_locked", idas.comTravas, "trips", limite.comTravas);
}

void PrintTo(const IdasEVoltas& idas, std::ostream* saida)
{
    *saida << idas.todas << " trips, " << idas.comTravas << " with locks";
}
