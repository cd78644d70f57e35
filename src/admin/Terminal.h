#pragma once

#include "core/Operador.h"

/// A line of the command's answer, on standard output.
void Escreve(const QString& texto);
/// A line on standard error.
void Avisa(const QString& texto);

/// A secret, never blank: typed twice and unseen at a terminal, or else the next line of standard input.
QString PedeSenha(const QString& oQue);

/// Stands for the operator when a command calls the till's rules: messages go to standard error, and every question
/// is refused, since a command may be running from a script.
class OperadorDeTerminal : public Operador {
public:
    void atencao(const QString& texto) override { Avisa(texto); }
    void informa(const QString& texto) override { Avisa(texto); }
    void erro(const QString& texto) override { Avisa(texto); }
    void notifica(const QString& texto) override { Avisa(texto); }
    bool pergunta(const QString&, bool) override { return false; }
    std::optional<OpcaoEscolhida> escolhe(const Escolha&) override { return std::nullopt; }
    int liberacaoSupervisor(const QString&) override { return 0; }
    std::optional<QString> motivo(int) override { return std::nullopt; }
    void status(const Andamento&) override {}
    void travaTeclado(bool) override {}
    void aguarda(std::chrono::milliseconds tempo) override;
};
