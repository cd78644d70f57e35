#pragma once

#include "core/fiscal/CodigosDaNota.h"
#include "nfce/document/Versoes.h"
#include "nfce/document/leiaute/TDfeXMLDataSetNFCe.h"
#include "platform/Currency.h"

#include <functional>

class NotaEmExame;

using Nota = const NotaEmExame&;
using Condicao = std::function<bool(Nota)>;

/// What the rules ask of a note. Fields are read from the current item or payment; lists of fields and of codes are
/// separated by blanks. A value that is not the number it should be throws.
class NotaEmExame {
public:
    NotaEmExame(const TDfeXMLDataSetNFCe& dados, TVersaoManual manual)
        : m_dados(dados)
        , m_manual(manual)
    {
    }

    TVersaoManual manual() const { return m_manual; }

    const QString& operator[](std::string_view campo) const { return m_dados.Campo(campo).texto(); }
    bool entre(std::string_view campo, std::string_view codigos) const;
    bool vazio(std::string_view campo) const { return (*this)[campo].isEmpty(); }
    bool temAlgum(std::string_view campos) const;
    bool temTodos(std::string_view campos) const;

    /// Neither empty nor "NULL".
    bool informado(std::string_view campo) const;

    int inteiro(std::string_view campo) const;

    /// An empty field is 0.
    Currency numero(std::string_view campo) const;

    /// As `numero`, with the ten decimals that a unit price may have.
    Fracao unitario(std::string_view campo) const;

    Currency somaDe(std::string_view campos) const;
    Currency somaDosItens(std::string_view campo, const Condicao& quais = {}) const;
    Currency somaDosPagamentos() const;

    bool algumRegistro(std::string_view parte, const Condicao& condicao) const;
    size_t registros(std::string_view parte) const { return m_dados.Parte(parte).RecordCount(); }

    /// Whether any record of the part holds data.
    bool GrupoPreenchido(std::string_view parte) const;

    bool EhNFCe() const { return (*this)["mod_B06"] == modeloNFCe; }
    bool TemDestinatario() const { return informado("CPF_E03") || informado("CNPJ_E02"); }
    bool TemEnderecoDestinatario() const { return !vazio("xLgr_E06"); }
    QString chave() const { return (*this)["Id_A03"].mid(3, 44); }

    /// Whether the item's CFOP begins with one of these digits.
    bool cfopComeca(std::string_view digitos) const;

private:
    const TDfeXMLDataSetNFCe& m_dados;
    TVersaoManual m_manual;
};
