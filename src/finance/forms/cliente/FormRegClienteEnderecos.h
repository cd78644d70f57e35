/*
 * Declares the window for a customer's addresses, built on a base that supplies the main grid and
 * the F3 and F7 actions. The active addresses use that grid, and a second one of the same row type
 * holds the cancelled.
 */
#pragma once

#include "core/forms/FormRegLancto.h"
#include "finance/cliente/Enderecos.h"

/// A customer's other addresses. New ones are saved by F7; cancelling or bringing one back is saved at once.
class TFormRegClienteEnderecos : public TFormRegLancto<EnderecoCliente> {
public:
    explicit TFormRegClienteEnderecos(int cliente);

private:
    void FormShow() override;
    void btnF3Click() override;
    void processaF7() override;

    // Reloads both lists from the database, keeping the new rows of the main grid.
    void AtualizaConsulta();
    void limparGets();
    void inclui();
    void reativa();
    // Writes the change, reloads the lists and returns the focus to the main grid.
    void defineAtivo(int codigo, bool ativo);

    const int m_cliente;
    TCombo* edtTipo = cria<TCombo>("edtTipo", TiposDeEndereco());
    TAlignEdit* edtEndereco = cria<TAlignEdit>("edtEndereco", {.maximo = 60, .maiusculas = true});
    TAlignEdit* edtNumero = cria<TAlignEdit>("edtNumero", {.maximo = 6, .numerico = true});
    TAlignEdit* edtCompto = cria<TAlignEdit>("edtCompto", {.maximo = 60, .maiusculas = true});
    TAlignEdit* edtBairro = cria<TAlignEdit>("edtBairro", {.maximo = 60, .maiusculas = true});
    TEditCodigo* edtMunicipio = cria<TEditCodigo>("edtMunicipio");
    TVisor* edtCidade = cria<TVisor>("edtCidade");
    TVisor* edtUf = cria<TVisor>("edtUf");
    TEditMascara* edtCep = cria<TEditMascara>("edtCep", QString("99.999-999"));
    // Hidden, along with btnReativar, while no address is cancelled.
    tGrade<EnderecoCliente>* gridCancelados = cria<tGrade<EnderecoCliente>>("gridCancelados");
    TBotao* btnReativar = botao(
        "btnReativar", "Re-Ativar", [this] { reativa(); }, Qt::Key_F4);
};
