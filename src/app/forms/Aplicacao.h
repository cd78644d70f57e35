#pragma once

#include "pos/forms/FormPrin.h"

/// The whole program, wired together. Destroying it closes the till; another may then start on the same folder.
class Aplicacao {
public:
    Aplicacao() = default;
    ~Aplicacao();
    Aplicacao(const Aplicacao&) = delete;
    Aplicacao& operator=(const Aplicacao&) = delete;

    /// Takes the program from its folder to the till screen, with an operator logged in and any interrupted sale dealt
    /// with. False when it must end; the operator knows why.
    bool parte(const QString& primeiroArgumento = {});

    // Both exist once `parte` has answered true.
    TFormPrin& formPrin() { return *m_formPrin; }
    Pdv& pdv() { return *m_pdv; }

private:
    bool carrega(const QString& primeiroArgumento);
    void ligaGanchos();
    void abreCaixa();

    std::unique_ptr<Caixa> m_caixa;
    std::unique_ptr<Pdv> m_pdv;
    std::unique_ptr<TFormPrin> m_formPrin;
};
