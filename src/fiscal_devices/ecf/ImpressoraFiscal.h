#pragma once

#include "till_state/EstadoVenda.h"

enum class AjusteDoCupom { Acrescimo, Desconto };
enum class LeituraMF { Completa, Simplificada };

/// The driver of a fiscal printer (ECF). True means done; a counter, amount or moment that could not be read is 0 or
/// invalid. Queries that answer only true or false leave their values in the return file, and readings to file go to
/// `retornoEcf/retorno.txt`.
///
/// This base is the driver of a till that has none: it refuses everything.
class ImpressoraFiscal {
public:
    static constexpr int versaoEsperada = 1020;

    virtual ~ImpressoraFiscal() = default;

    /// Its documents have no fiscal value.
    virtual bool simulada() const { return false; }

    // Start-up
    virtual bool ecf_Inicializa(const QString& /*fabricante*/, const QString& /*serial*/, const QString& /*pasta*/)
    {
        return false;
    }
    virtual bool ecf_SetUF(const QString&) { return false; }
    virtual int ecf_DllVersao() { return 0; }
    virtual bool ecf_SetHorarioVerao(bool) { return false; }
    virtual bool ecf_Ligado() { return false; }
    virtual bool ecf_SetArqRetorno(const QString&) { return false; }
    virtual bool ecf_TipoMFD() { return false; }
    virtual bool ecf_NumeroCaixa() { return false; }        ///< `NUMEROCAIXA`
    virtual bool ecf_CodigoModeloFiscal() { return false; } ///< `CodModeloFiscal`
    virtual bool ecf_NumeroUsuario() { return false; }      ///< `NumeroUsuario`
    virtual bool ecf_NumeroSerial() { return false; }       ///< `NUMEROSERIE`
    virtual bool ecf_Modelo() { return false; }             ///< `MARCA`, `MODELO` and `TIPO`
    virtual bool ecf_IE() { return false; }                 ///< `IE`
    virtual bool ecf_SetPafMd5(const QString&) { return false; }
    /// Today's Z reduction is done: no document until midnight.
    virtual bool ecf_Bloqueado() { return false; }
    virtual bool ecf_ReducaoZPendente() { return false; }
    virtual void set_ieCnpj(const QString& /*ie*/, const QString& /*cnpj*/) {}
    virtual void set_ConcessaoDF(bool) {}

    // The coupon, in the order of its phases
    virtual bool ecf_AbreCupom() { return false; }
    virtual QDateTime ecf_DataHora() { return {}; }
    virtual bool ecf_VendeItem(const tItemEcf&) { return false; }
    virtual Currency ecf_SubtotalCupom() { return 0; }
    virtual bool ecf_CancelaItemGenerico(int /*item*/) { return false; }
    virtual void set_CpfCliente(const QString&) {}
    virtual void set_vIcmCupom(Currency) {}
    virtual bool ecf_IniciaFechamentoCupom(AjusteDoCupom, Currency) { return false; }
    /// Whether the last failure was a lost connection.
    virtual bool ecf_TratarDesligamento() { return false; }
    virtual bool ecf_EfetuaFormaPagto(const QString& /*forma*/, Currency) { return false; }
    virtual bool ecf_TerminaFechamentoCupom(const QString& /*mensagem*/) { return false; }
    /// The open coupon, or else the last one while only its linked receipts followed it.
    virtual bool ecf_CancelaCupom() { return false; }
    /// Whether the last coupon has that COO, and was closed and not cancelled.
    virtual bool ecf_CupomEncerrado(int /*coo*/) { return false; }

    // Counters
    virtual int ecf_NumeroCupom() { return 0; } ///< COO
    virtual int ecf_NumeroCCF() { return 0; }
    virtual int ecf_NumeroGNF() { return 0; }
    virtual int ecf_NumeroGRG() { return 0; }
    virtual int ecf_NumeroCDC() { return 0; }
    virtual QDateTime ecf_UltDataHoraDocumento() { return {}; }
    /// The grand total, for which 0 is a true answer.
    virtual std::optional<Currency> ecf_GtAtu() { return std::nullopt; }

    // Linked receipts and management reports
    virtual bool ecf_AbreComprovanteNaoFiscalVinculado(const QString& /*forma*/, Currency, int /*coo*/)
    {
        return false;
    }
    virtual bool ecf_UsaComprovanteNaoFiscalVinculado(const QString&) { return false; }
    virtual bool ecf_FechaComprovanteNaoFiscalVinculado() { return false; }
    /// The first text opens the report.
    virtual bool ecf_RelatorioGerencial(const QString& /*texto*/, const QString& /*titulo*/) { return false; }
    virtual bool ecf_FechaRelatorioGerencial() { return false; }

    // Cash
    virtual bool ecf_Suprimento(Currency) { return false; }
    virtual bool ecf_Sangria(Currency) { return false; }
    virtual bool ecf_RecebimentoNaoFiscal(const QString& /*descricao*/, Currency, const QString& /*forma*/)
    {
        return false;
    }
    virtual bool ecf_AbrirGaveta() { return false; }

    // Readings
    virtual bool ecf_LeituraX() { return false; }
    virtual bool ecf_ReducaoZ() { return false; }
    /// Writes the last reduction to the file, and as a `reduc_*.txt` beside it.
    virtual bool ecf_PegaDadosUltReducao(const QString& /*arquivo*/, int /*codigoEcf*/) { return false; }
    virtual bool ecf_LeituraMemoriaFiscalData(QDate, QDate, LeituraMF, bool /*paraArquivo*/) { return false; }
    virtual bool ecf_LeituraMemoriaFiscalReducao(int, int, LeituraMF, bool /*paraArquivo*/) { return false; }
    /// In these two the limits are dates, "31/12/26", or COOs, "000123".
    virtual bool ecf_DownLoadDaMFD(const QString& /*arquivo*/, const QString& /*inicio*/, const QString& /*fim*/)
    {
        return false;
    }
    virtual bool ecf_ArqMFD(const QString& /*arquivo*/, const QString& /*inicio*/, const QString& /*fim*/)
    {
        return false;
    }
    /// The limits are dates, "31/12/2026", or reduction counters. `ArqAtoCopete1704` names the file.
    virtual bool ecf_AtoCotepe1704(const QString& /*inicio*/, const QString& /*fim*/) { return false; }

    /// Closes a report or linked receipt left open.
    virtual bool ecf_DestravaImpressora() { return false; }
    virtual void ecf_FecharPortaSerial() {}
};
