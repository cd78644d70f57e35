#pragma once

#include "fiscal_devices/ecf/CadastroEcf.h"
#include "fiscal_devices/ecf/ImpressoraFiscal.h"
#include "platform/Ini.h"
#include "simulators/devices/ecf/FitaEcf.h"
#include "simulators/devices/ecf/MemoriaEcf.h"

enum class FalhaEcf {
    Nenhuma,
    Desligada,     ///< It answers nothing, and on coming back ends the report it had open.
    SemPapel,      ///< It answers queries and refuses to print.
    SemComunicacao ///< It answers nothing, and keeps its place.
};

/// A fiscal printer that lives in the program folder's `simuladores/ecf/`: its memory, its reductions and its paper
/// tape, `fita.txt`. It refuses what a real one refuses, and its documents have no fiscal value.
class EcfVirtual : public ImpressoraFiscal {
public:
    /// The `FABRICANTE` of `ecf_uso.ini` that chooses it.
    static inline const QString fabricante = "VIRTUAL";

    EcfVirtual();

    /// Puts a new printer in the folder, or finds the same one there, and describes it. Another one is refused.
    static CadastroEcf instala(const QString& numeroDeSerie, int ncaixa);

    /// Lasts until `Nenhuma`, and reaches a printer that another process is using.
    static void provoca(FalhaEcf falha);
    /// After so many more commands that print, refuses the next few.
    void provocaPassageira(FalhaEcf falha, int depoisDe = 0, int vezes = 1);

    /// Has it round every item down, whatever the till asks for.
    void arredondaSempreAMenor() { m_sempreAMenor = true; }

    const FitaEcf& fita() const { return m_fita; }
    const MemoriaEcf& memoria() const { return m_memoria; }
    int aberturasDaGaveta() const { return m_aberturasDaGaveta; }

    bool simulada() const override { return true; }

    bool ecf_Inicializa(const QString& marca, const QString& serial, const QString& pasta) override;
    bool ecf_SetUF(const QString& uf) override;
    int ecf_DllVersao() override { return versaoEsperada; }
    bool ecf_SetHorarioVerao(bool verao) override;
    bool ecf_Ligado() override;
    bool ecf_SetArqRetorno(const QString& arquivo) override;
    bool ecf_TipoMFD() override { return ecf_Ligado(); }
    bool ecf_NumeroCaixa() override;
    bool ecf_CodigoModeloFiscal() override;
    bool ecf_NumeroUsuario() override;
    bool ecf_NumeroSerial() override;
    bool ecf_Modelo() override;
    bool ecf_IE() override;
    bool ecf_SetPafMd5(const QString& md5) override;
    bool ecf_Bloqueado() override;
    bool ecf_ReducaoZPendente() override;
    void set_ieCnpj(const QString& ie, const QString&) override { m_inscEst = ie; }
    void set_ConcessaoDF(bool concessao) override { m_concessaoDF = concessao; }

    bool ecf_AbreCupom() override;
    QDateTime ecf_DataHora() override;
    bool ecf_VendeItem(const tItemEcf& item) override;
    Currency ecf_SubtotalCupom() override;
    bool ecf_CancelaItemGenerico(int item) override;
    void set_CpfCliente(const QString& cpfcgc) override { m_cpfCliente = cpfcgc; }
    void set_vIcmCupom(Currency icms) override { m_icmsDoCupom = icms; }
    bool ecf_IniciaFechamentoCupom(AjusteDoCupom tipo, Currency valor) override;
    bool ecf_TratarDesligamento() override { return m_semResposta; }
    bool ecf_EfetuaFormaPagto(const QString& forma, Currency valor) override;
    bool ecf_TerminaFechamentoCupom(const QString& mensagem) override;
    bool ecf_CancelaCupom() override;
    bool ecf_CupomEncerrado(int coo) override;

    int ecf_NumeroCupom() override { return contador(m_memoria.coo); }
    int ecf_NumeroCCF() override { return contador(m_memoria.ccf); }
    int ecf_NumeroGNF() override { return contador(m_memoria.gnf); }
    int ecf_NumeroGRG() override { return contador(m_memoria.grg); }
    int ecf_NumeroCDC() override { return contador(m_memoria.cdc); }
    QDateTime ecf_UltDataHoraDocumento() override;
    std::optional<Currency> ecf_GtAtu() override;

    bool ecf_AbreComprovanteNaoFiscalVinculado(const QString& forma, Currency valor, int coo) override;
    bool ecf_UsaComprovanteNaoFiscalVinculado(const QString& texto) override;
    bool ecf_FechaComprovanteNaoFiscalVinculado() override { return fechaTexto(FaseEcf::Vinculado); }
    bool ecf_RelatorioGerencial(const QString& texto, const QString& titulo) override;
    bool ecf_FechaRelatorioGerencial() override { return fechaTexto(FaseEcf::Gerencial); }

    bool ecf_Suprimento(Currency valor) override { return comprovanteNaoFiscal("Suprimento", valor, "Dinheiro"); }
    bool ecf_Sangria(Currency valor) override { return comprovanteNaoFiscal("Sangria", valor, {}); }
    bool ecf_RecebimentoNaoFiscal(const QString& descricao, Currency valor, const QString& forma) override;
    bool ecf_AbrirGaveta() override;

    bool ecf_LeituraX() override;
    bool ecf_ReducaoZ() override;
    bool ecf_PegaDadosUltReducao(const QString& arquivo, int codigoEcf) override;
    bool ecf_LeituraMemoriaFiscalData(QDate inicio, QDate fim, LeituraMF tipo, bool paraArquivo) override;
    bool ecf_LeituraMemoriaFiscalReducao(int primeira, int ultima, LeituraMF tipo, bool paraArquivo) override;
    bool ecf_DownLoadDaMFD(const QString& arquivo, const QString& inicio, const QString& fim) override;
    bool ecf_ArqMFD(const QString& arquivo, const QString& inicio, const QString& fim) override;
    bool ecf_AtoCotepe1704(const QString& inicio, const QString& fim) override;

    bool ecf_DestravaImpressora() override;
    void ecf_FecharPortaSerial() override { m_portaAberta = false; }

private:
    static QString pasta();
    static CadastroEcf descreve(const MemoriaEcf& memoria);

    int contador(const int& valor) { return ecf_Ligado() ? valor : 0; }
    bool responde(const QMap<QString, QString>& valores);
    /// Whether it is on, has paper and is in that phase.
    bool podeImprimir(FaseEcf fase);
    /// The same while idle, on a day that is neither closed nor overdue.
    bool podeAbrirDocumento();
    bool emTexto() const { return m_memoria.fase == FaseEcf::Gerencial || m_memoria.fase == FaseEcf::Vinculado; }

    void abreDocumento(const QString& titulo, const QString& contadores = {});
    /// These two keep the memory first, and answer true for the command that they end.
    bool imprime(const QStringList& textos);
    bool encerraDocumento(QStringList textos);

    void iniciaMovimento();
    bool fechaTexto(FaseEcf fase);
    bool comprovanteNaoFiscal(const QString& operacao, Currency valor, const QString& forma);

    QString arquivoDaReducao(int crz) const;
    QStringList totaisDoDia() const;
    QList<Ini> reducoes(int primeira, int ultima) const;
    QList<Ini> reducoes(QDate inicio, QDate fim) const;
    bool leMemoriaFiscal(const QList<Ini>& reducoes, LeituraMF tipo, bool paraArquivo);
    QList<DocumentoDaFita> documentosEntre(const QString& inicio, const QString& fim);
    QString identificacaoEmArquivo() const;

    MemoriaEcf m_memoria;
    FitaEcf m_fita;

    bool m_portaAberta = false;
    bool m_sempreAMenor = false;
    bool m_semResposta = false;
    bool m_faltouEnergia = false;
    struct {
        FalhaEcf falha = FalhaEcf::Nenhuma;
        int depoisDe = 0;
        int vezes = 0;
    } m_passageira;

    QString m_pastaDeRetorno;
    QString m_arquivoDeRetorno;
    QString m_md5;
    QString m_inscEst;
    QString m_cpfCliente;
    Currency m_icmsDoCupom;
    bool m_verao = false;
    bool m_concessaoDF = false;
    int m_aberturasDaGaveta = 0;
};
