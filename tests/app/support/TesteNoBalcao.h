#pragma once

#include "app/support/TesteComPrograma.h"

/// The whole program, with the keys that a cashier presses to close a sale.
class TesteNoBalcao : public TesteComPrograma {
protected:
    using TesteComPrograma::TesteComPrograma;
    using Passo = std::function<void()>;

    struct Condicoes {
        int cliente = 0;
        int plano = 0;
        bool boleto = false;
    };

    /// Presses a species' key in the payment form, types in its dialog and confirms.
    template <class Form>
    static Passo especie(const char* tecla, const QString& teclas = {})
    {
        return [=] {
            confirmara<Form>(teclas);
            tela::digita(tecla);
        };
    }

    /// F7, the plan dialog, and those steps in the payment form.
    static void paga(const Condicoes& condicoes, const std::vector<Passo>& especies);
    /// The steps for the next payment form.
    static void pagara(const std::vector<Passo>& especies);
    static void vendeEmDinheiro(const QString& itens, const QString& entregue = {});

    /// F9 on the latest sale in the till's list.
    void cancelaAUltimaNFCe();
    /// Another user sends the notes that wait, from the sales list.
    void enviaNotasPendentes();

    /// Types a DAV in the office's list, and issues it on A4.
    void emiteDav(const Passo& digitacao);

    /// Checks that these messages and no other were shown since the last check, and that the till is idle.
    void viu(const QStringList& trechos);
};
