/*
 * Reads and updates the DBF tables of the off-line folder: pending movements, sales with their
 * items, and named counters. The ultreg table holds, under separate names, the highest code
 * already sent and the highest NFC-e number of each series. Both marks only rise when noted
 * through anotaEnvio and guardaNumeroNFCe, and the queries compare the rows with them. Changes are
 * flushed by GravaTabelasDbf, unless a group is open.
 */
#include "offline/BaseOffLine.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"

#include <QSet>

namespace {

// Returns a copy, so the result outlives a temporary list passed in; nothing when no row meets the
// condition.
template <class L, class Condicao>
std::optional<L> primeira(const std::vector<L>& linhas, Condicao condicao)
{
    const auto achada = std::ranges::find_if(linhas, condicao);
    return achada == linhas.end() ? std::nullopt : std::optional(*achada);
}

constexpr auto registroDoEnvio = "ENVIADO";

/// The register that remembers the highest number of a series.
QString registroDaSerie(int serie)
{
    return QString("NFCE_%1").arg(serie);
}

bool operadorInsiste(const QString& tabela)
{
    return EscolheOpcao(
               {.titulo = QString("Não é possível editar \"%1\".\nPressione \"Confirmar\" para tentar novamente.")
                              .arg(tabela),
                .opcoes = {"&Tentar novamente"}})
        .has_value();
}

} // namespace

QString PastaOffLine()
{
    return PastaSistema() + "off/";
}

BaseOffLine::BaseOffLine(const QString& pasta)
    : PastaDbf(pasta)
{
    insisteNaTabelaPresa = operadorInsiste;
}

// The lookup goes by the document number alone, which other ecfcod values may share, so their rows
// are dropped afterwards.
std::vector<ItemDbf> BaseOffLine::itensDoDocumento(int ecfcod, int coo)
{
    auto linhas = itens.onde(&ItemDbf::ecfcoo, coo);
    std::erase_if(linhas, [&](const ItemDbf& linha) { return linha.ecfcod != ecfcod; });
    return linhas;
}

std::optional<EcfOpDbf> BaseOffLine::LocalizaEcfOp(int ecfcod, int coo)
{
    return primeira(ecfop.onde(&EcfOpDbf::coo, coo), [&](const EcfOpDbf& linha) { return linha.ecfcod == ecfcod; });
}

// Each code comes once, in the order of its first pending record: records of 7, 9 and 7 give 7, 9.
QList<int> BaseOffLine::processosPendentes()
{
    QList<int> codigos;
    QSet<int> vistos;
    for (const int registro : movpdv.registrosCom(movpdv.colunaDe(&MovpdvDbf::chavepri), MovpdvDbf::pendente)) {
        const int codigo = std::get<int>(movpdv.valor(registro, movpdv.colunaDe(&MovpdvDbf::codigo)));
        if (!vistos.contains(codigo))
            codigos << codigo;
        vistos << codigo;
    }
    return codigos;
}

std::optional<QDateTime> BaseOffLine::pendenteDesde()
{
    std::optional<QDateTime> desde;
    for (const MovpdvDbf& movimento : movpdv.onde(&MovpdvDbf::chavepri, MovpdvDbf::pendente)) {
        if (!desde || movimento.dtstatus < *desde)
            desde = movimento.dtstatus;
    }
    return desde;
}

// Counts a pending movement only if it is a finalized sale with a code above the sent mark. With
// the mark at 40, sale 41 counts and sale 40 does not. Empty when none qualifies.
std::optional<QDateTime> BaseOffLine::vendasSoAquiDesde()
{
    const int enviado = LeUltreg(registroDoEnvio);
    std::optional<QDateTime> desde;
    for (const MovpdvDbf& movimento : movpdv.onde(&MovpdvDbf::chavepri, MovpdvDbf::pendente)) {
        const bool soAqui = movimento.codigo > enviado && movimento.movto == MovtoCaixa::venda
            && movimento.especie != Especie::naoFinalizada;
        if (soAqui && (!desde || movimento.dtstatus < *desde))
            desde = movimento.dtstatus;
    }
    return desde;
}

// A lower code leaves the mark alone, so codes may be noted in any order.
void BaseOffLine::anotaEnvio(int codigo)
{
    if (codigo > LeUltreg(registroDoEnvio))
        GravaUltreg(registroDoEnvio, codigo);
}

std::optional<VendaDbf> BaseOffLine::vendaDaNFCe(int serie, int numero)
{
    return primeira(venda.onde(&VendaDbf::nfce_num, numero),
                    [&](const VendaDbf& linha) { return linha.nfce_ser == serie; });
}

// The numbers of all series come mixed, so each candidate is checked against the series, from the
// highest down. With 10 stored and 15 belonging to another series, a 12 of this series is the
// answer; without it, 10 is.
int BaseOffLine::maiorNumeroNFCe(int serie)
{
    std::vector<int> numeros;
    for (const ValorDbf& numero : venda.distintos(venda.colunaDe(&VendaDbf::nfce_num)))
        numeros.push_back(std::get<int>(numero));
    std::ranges::sort(numeros, std::greater());
    const int guardado = LeUltreg(registroDaSerie(serie));
    for (const int numero : numeros) {
        if (numero > guardado && vendaDaNFCe(serie, numero))
            return numero;
    }
    return guardado;
}

// The parameter hides the table of the same name here.
void BaseOffLine::guardaNumeroNFCe(const VendaDbf& venda)
{
    const QString registro = registroDaSerie(venda.nfce_ser);
    if (venda.nfce_num > LeUltreg(registro))
        GravaUltreg(registro, venda.nfce_num);
}

// Names are trimmed and put in capitals, as when writing, so both find the same row. An unknown
// name reads as 0.
int BaseOffLine::LeUltreg(const QString& nome)
{
    const auto linha = ultreg.localiza(&UltregDbf::nome, nome.trimmed().toUpper());
    return linha ? linha->valor : 0;
}

// Changes the existing row of that name, or starts a new one if there is none.
void BaseOffLine::GravaUltreg(const QString& nome, int valor)
{
    const QString chave = nome.trimmed().toUpper();
    UltregDbf linha = ultreg.localiza(&UltregDbf::nome, chave).value_or(UltregDbf{.nome = chave});
    linha.valor = valor;
    ultreg.grava(linha);
}

// The first call for a new name gives 1.
int BaseOffLine::ProximoNumeroUltreg(const QString& nome)
{
    const int numero = LeUltreg(nome) + 1;
    GravaUltreg(nome, numero);
    return numero;
}

void BaseOffLine::GravaTabelasDbf()
{
    if (!emGrupo())
        descarrega();
}

// The flush has to come while the tables are still open.
void BaseOffLine::FechaTabelasDbf()
{
    GravaTabelasDbf();
    for (ArquivoDbf* tabela : tabelas())
        tabela->fecha();
}
