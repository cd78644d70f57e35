#include "simulators/devices/ecf/MemoriaEcf.h"

#include "platform/Arquivos.h"
#include "platform/Erro.h"

#include <QDataStream>
#include <QFileInfo>

namespace {

/// Writes the fields to the stream or reads them from it, so that each record lists them once.
class Fluxo {
public:
    Fluxo(QByteArray& bytes, QIODevice::OpenMode modo)
        : m_dados(&bytes, modo)
        , m_gravando(modo == QIODevice::WriteOnly)
    {
        m_dados.setVersion(QDataStream::Qt_6_0);
    }

    bool integro() const { return m_dados.status() == QDataStream::Ok; }

    void passa(MemoriaEcf& m)
    {
        campos(m.numeroDeSerie, m.ncaixa, m.cliche, m.coo, m.ccf, m.gnf, m.grg, m.cdc, m.crz, m.cro, m.gt,
               m.gtDaUltimaReducao, m.diaEmMovimento, m.diaReduzido, m.ultimoDocumento, m.aliquotas, m.totais, m.fase,
               m.cupom.coo, m.cupom.itens, m.cupom.descAcres, m.cupom.pagamentos, m.cupom.cancelado, m.cupomCancelavel,
               m.cooVinculavel, m.vinculaveis);
    }

private:
    void campos(auto&... valores) { (passa(valores), ...); }

    void passa(auto& valor) { m_gravando ? void(m_dados << valor) : void(m_dados >> valor); }

    void passa(Currency& valor)
    {
        qint64 bruto = valor.bruto();
        passa(bruto);
        valor = Currency::deBruto(bruto);
    }

    void passa(TotaisEcf& totais)
    {
        QStringList chaves = totais.keys();
        passa(chaves);
        for (const QString& chave : chaves)
            passa(totais[chave]);
    }

    void passa(QList<ItemVirtual>& itens)
    {
        auto quantos = quint16(itens.size());
        passa(quantos);
        itens.resize(quantos);
        for (ItemVirtual& item : itens)
            campos(item.totalizador, item.bruto, item.descAcres, item.cancelado);
    }

    QDataStream m_dados;
    const bool m_gravando;
};

void somaAjuste(TotaisEcf& totais, const ItemVirtual& item, Currency descAcres, bool cancelado)
{
    const QString imposto = item.totalizador.startsWith(u'S') ? "_ISS" : "_ICM";
    // A surcharge went into the grand total, so it is cancelled too; a discount never did.
    if (cancelado)
        totais["CANC" + imposto] += std::max(descAcres, Currency());
    else
        totais[(descAcres < 0 ? "DESC" : "ACRES") + imposto] += descAcres.abs();
}

} // namespace

Currency CupomVirtual::subtotal() const
{
    return std::accumulate(itens.begin(), itens.end(), Currency(),
                           [](Currency soma, const ItemVirtual& item) { return soma + item.liquido(); });
}

Currency CupomVirtual::pago() const
{
    return std::accumulate(pagamentos.begin(), pagamentos.end(), Currency());
}

TotaisEcf CupomVirtual::totais() const
{
    TotaisEcf somas;
    Currency base = subtotal();
    Currency porRatear = descAcres;
    for (const ItemVirtual& item : itens) {
        const Currency parte = item.liquido() > 0 ? RoundToCurr(2, porRatear * item.liquido() / base) : Currency();
        base -= item.liquido();
        porRatear -= parte;
        const bool fora = cancelado || item.cancelado;
        somaAjuste(somas, item, item.descAcres, fora);
        somaAjuste(somas, item, parte, fora);
        if (fora)
            somaAjuste(somas, item, item.bruto, true);
        else
            somas[item.totalizador] += item.liquido() + parte;
    }
    if (!cancelado) {
        for (const auto& [forma, valor] : pagamentos.asKeyValueRange())
            somas[meioDePagamento + forma] += valor;
        somas[meioDePagamento + "TROCO"] += pago() - total();
    }
    return somas;
}

Currency MemoriaEcf::vendaLiquida() const
{
    return vendaBruta() - totais["CANC_ICM"] - totais["CANC_ISS"] - totais["DESC_ICM"] - totais["DESC_ISS"];
}

void MemoriaEcf::soma(const TotaisEcf& parcelas, int sinal)
{
    for (const auto& [totalizador, valor] : parcelas.asKeyValueRange())
        totais[totalizador] += valor * sinal;
}

std::optional<MemoriaEcf> MemoriaEcf::le(const QString& arquivo)
{
    if (!QFileInfo::exists(arquivo))
        return std::nullopt;
    QByteArray bytes = LeArquivo(arquivo);
    Fluxo fluxo(bytes, QIODevice::ReadOnly);
    MemoriaEcf memoria;
    fluxo.passa(memoria);
    if (!fluxo.integro())
        throw Erro("A memória do ECF virtual está danificada: " + arquivo);
    return memoria;
}

void MemoriaEcf::grava(const QString& arquivo)
{
    QByteArray bytes;
    Fluxo(bytes, QIODevice::WriteOnly).passa(*this);
    GravaArquivo(arquivo, bytes);
}
