#pragma once

#include "core/forms/FormConfRelat2.h"
#include "fiscal_files/sped/Sped.h"

/// Asks for the kind and the period of a SPED file, and writes it.
class TFormFisco_SpedFisco : public TFormConfRelat2 {
public:
    TFormFisco_SpedFisco();

private:
    void ProcessarRelat() override;
    void boxArquivoClick();
    void btnArqModeloClick();
    void btnRelatQuebraSequenciaClick();
    void verificaCampos();
    bool contribuicoes() const { return boxArquivo->indice() == 1; }
    TBotao* link(const QString& nome, const QString& rotulo, Acao acao);

    bool m_modelo = false;
    TGrupoOpcoes* boxArquivo = cria<TGrupoOpcoes>(
        "boxArquivo", {.itens = {"SPED EFD :: ICMS/IPI", "SPED EFD - Contribuições :: PIS/Cofins"}, .colunas = 2});
    TRotulo* lblNorma = cria<TRotulo>("lblNorma");
    TEditDate* edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Passado);
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Passado);
    TCombo* boxOp = cria<TCombo>("boxOp", {"Remessa do Arquivo Original", "Remessa do Arquivo Substituto"});
    TCombo* boxPerfil = cria<TCombo>("boxPerfil", {"A", "B", "C"});
    TCombo* boxInventario = cria<TCombo>(
        "boxInventario",
        {"Não incluir o inventário no arquivo.", "01 - No final no período.",
         "02 - Na mudança de forma de tributação da mercadoria (ICMS).",
         "03 - Na solicitação da baixa cadastral, paralisação temporária e outras situações.",
         "04 - Na alteração de regime de pagamento – condição do contribuinte.", "05 - Por determinação dos fiscos."});
    TAlignEdit* edtCaminho = cria<TAlignEdit>("edtCaminho");
    TBotao* lblSiteSpedIcms = nullptr;
    TBotao* lblSiteSpedPisCof = nullptr;
};

/// The NFC-e that kept a file from being written.
class TFormErrosSped : public TFormPadrao {
public:
    explicit TFormErrosSped(const QStringList& erros);
};

/// Writes the file, or shows the NFC-e that keep it from being written. Answers whether it wrote it.
bool GeraSpedOuMostraErros(const OpcoesSped& opcoes);
