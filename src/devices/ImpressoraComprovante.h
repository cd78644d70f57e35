#pragma once

#include <QStringList>

/// The receipt's header and footer, from `config.ini`.
struct tPrn_Config {
    QString endereco; ///< With the number and the complement.
    QString bairro;
    QString cidade;
    QString estado;
    QString cep;
    QString fone;
    QString numero;
    QString complemento;
    QString mensagem1;
    QString mensagem2;
    bool cabecalho = false; ///< Receipts may carry the store's header and the footer messages.
    int avanco = 1;         ///< Blank lines fed after a receipt.
};

enum class ModoImpressao { Spool, Sistema, Porta, Mp2032 };

/// The non-fiscal receipt printer, as configured. An empty command is one that the printer does not have.
struct ImpressoraComprovante {
    tPrn_Config dados;
    ModoImpressao modo = ModoImpressao::Spool;
    QString saida; ///< The file or port; for a system printer its name, empty for the default one.
    int velocidade = 0;
    QByteArray prefixo; ///< Goes before each line, to choose the type.
    QByteArray corte;
    QByteArray gaveta;
};

/// Loads the settings, warning of those it does not recognise. The kitchen's printer is on `ECF_SPOOL2`, also
/// where receipts go to a printer of the system.
void ConfiguraImpressoraComprovante(bool cozinha = false);

/// The settings in force, loaded at the first use when nobody did.
const ImpressoraComprovante& ImpressoraAtual();

/// Prints lines that are ready for the paper; throws `Erro` when the printer does not take them.
void EnviaLinhasImpressora(const QList<QByteArray>& linhas);

/// Does nothing on a printer without a cutter. A failure is shown.
void CortaPapel();

/// Opens the drawer that hangs on the receipt printer, if any. A failure is shown.
void AbreGavetaDaImpressora();
