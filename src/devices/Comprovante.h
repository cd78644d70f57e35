#pragma once

#include "devices/ImpressoraComprovante.h"

#include <QDateTime>

// A non-fiscal receipt, composed one at a time. Failures are shown to the operator, never thrown.
//
//     AbreComprovante("SANGRIA", Cabecalho::DaLoja);
//     EscreveLinhaComprovante("Valor: " + CurrToStr2(valor));
//     FechaComprovante();
//     if (ImprimeComprovante())
//         CortaPapel();

inline constexpr int colunasComprovante = 47;

enum class Cabecalho { Nenhum, DaLoja };
enum class Avanco { Nao, Sim };

/// The logged user as receipts sign: "2.MARIA".
QString OperadorDoComprovante();

/// The lines that a text takes on the paper. Line breaks are honoured, and other control characters become blanks.
QStringList LinhasDeComprovante(const QString& texto);

/// Discards the previous receipt and writes the title and the time.
void AbreComprovante(const QString& titulo, Cabecalho cabecalho);

/// Whether the paper is known to have come out before. Whoever makes a dish or a delivery from it does so once.
enum class JaImpresso { Sim, Talvez };

/// For the length of a scope, receipts say below their date that they are reprints, and of when the original is.
class ComoReimpressao {
public:
    explicit ComoReimpressao(const QDateTime& original, JaImpresso antes = JaImpresso::Sim);
    ~ComoReimpressao();
    ComoReimpressao(const ComoReimpressao&) = delete;
    ComoReimpressao& operator=(const ComoReimpressao&) = delete;
};

/// The text, without accents, in as many lines as it takes; an empty one leaves a blank line. False with no receipt
/// open.
bool EscreveLinhaComprovante(const QString& texto = {});
void EscreveLinhaCentralizada(const QString& texto);
void ImprimeLinhaSeparadora(QChar caractere);

void FechaComprovante(const QString& operador = OperadorDoComprovante());

/// Asks before each copy after the first, and after a failure whether to try again. False when the operator gave up;
/// what that leads to, such as "a venda será cancelada.", is said in the question.
bool ImprimeComprovante(int vias = 1, Avanco avanco = Avanco::Sim, const QString& seDesistir = {});

/// A question's last words, on what "Não" leads to; none when it does no harm.
QString RespondendoNao(const QString& consequencia);

/// The usual end of a receipt: the footer, one copy and the cut.
bool ConcluiComprovante(const QString& operador = OperadorDoComprovante(), const QString& seDesistir = {});
