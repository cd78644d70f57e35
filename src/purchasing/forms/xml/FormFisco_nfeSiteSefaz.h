#pragma once

#include "core/forms/FormConfRelat2.h"
#include "purchasing/xml/Portal.h"

#include <QProgressBar>

/// Fetches an NF-e from the national portal, by its access key and the answer to a captcha.
class TFormFisco_nfeSiteSefaz : public TFormConfRelat2 {
public:
    TFormFisco_nfeSiteSefaz();

    /// The invoice's XML; empty when none was fetched.
    const QString& arquivo() const { return m_arquivo; }

private:
    void FormShow() override;
    void ProcessarRelat() override;

    void NovaConsulta();
    void Label3Click();
    void mostraProgresso(int feitas, int maximo);
    /// Runs a step of the visit and, however it ends, shows the captcha that it left.
    void noPortal(const std::function<void()>& passo);

    std::optional<ConsultaAoPortal> m_consulta;
    QString m_arquivo;

    TAlignEdit* edtChaveNFe = cria<TAlignEdit>("edtChaveNFe", {.maximo = 60});
    TAlignEdit* edtCaptcha = cria<TAlignEdit>("edtCaptcha", {.maximo = 20});
    QLabel* Image2 = cria<TRotulo>("Image2");
    QProgressBar* ProgressBar1 = cria<QProgressBar>("ProgressBar1");
    QLabel* lblImportante = cria<TRotulo>("lblImportante", "Importante!");
    QLabel* lblRodape = cria<TRotulo>(
        "lblRodape",
        "A disposição dos dados no site da sefaz pode mudar sem prévio aviso, não garantindo a obtenção de todas as "
        "informações. Por isso, sempre opte em obter o XML original da sua Nota Fiscal.");
};
