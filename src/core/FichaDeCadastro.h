#pragma once

#include "core/Tabelas.h"
#include "platform/Banco.h"

#include <QMap>

/// A value that a registry does not accept, and the column it was meant for.
class CampoRecusado : public Erro {
public:
    CampoRecusado(QString coluna, const QString& mensagem)
        : Erro(mensagem)
        , coluna(std::move(coluna))
    {
    }

    const QString coluna;
};

/// A column that a registry can write.
struct ColunaDeCadastro {
    TipoColuna tipo;
    int tamanho; ///< The most characters a text holds; 0 for no limit.
};

/// By name, in lower case.
QMap<QString, ColunaDeCadastro> ColunasDeCadastro(Banco& banco, const QString& tabela);

/// A record of a registry being entered or changed. Its key is the column `codigo`.
class FichaDeCadastro {
public:
    /// Without an original it is a new record, whose columns take their defaults unless defined.
    FichaDeCadastro(Banco& banco, TabelaDeDados tabela, std::optional<Linha> original = {});

    bool nova() const { return !m_original; }
    /// 0 until a new record is given its number.
    int codigo() const { return (*this)["codigo"].inteiro(); }
    bool temColuna(const QString& coluna) const { return m_colunas.contains(coluna.toLower()); }

    /// The value defined, else the original's; NULL for one that a new record has not been given.
    Celula operator[](const QString& coluna) const;
    /// A blank value for a number is 0, and for a date NULL.
    void define(const QString& coluna, const Parametro& valor);

    /// Tidies postal codes and telephones, and throws `CampoRecusado` at the first value that is missing or malformed.
    void valida();
    /// Gives a new record the next number of the sequence named as the table, once.
    void numera();
    /// Inserts the record, or writes only the columns that changed, so that what another till wrote meanwhile in the
    /// others stands. The change log is written with it, inside the caller's transaction if there is one.
    void grava();
    /// The columns that differ from the record as it was read; of a new one, all that were set.
    QStringList alteradas() const;

private:
    void validaContato(const QString& coluna);
    QString textoParaLog(const QString& coluna, const Celula& valor) const;

    Banco* m_banco;
    TabelaDeDados m_tabela;
    QMap<QString, ColunaDeCadastro> m_colunas;
    std::optional<Linha> m_original;
    QMap<QString, Celula> m_valores;
};

enum class PassoNoCadastro { Primeiro, Anterior, Mesmo, Proximo, Ultimo };

/// The record at that step from a code, in code order, among those that meet the filter.
std::optional<Linha> LeDoCadastro(Banco& banco, const TabelaDeDados& tabela, PassoNoCadastro passo, int codigo,
                                  const Sql& filtro = {});

/// Deletes a record and logs that.
void ExcluiDoCadastro(Banco& banco, const TabelaDeDados& tabela, int codigo);

/// A line of the change log.
struct AlteracaoDeCadastro {
    QDateTime momento;
    QString usuario;
    QString campo;
    QString anterior;
    QString atual;
};

/// Logs one change, as the logged user.
void IncluiLogCad(Banco& banco, const QString& tabela, int codigo, const QString& campo, const QString& anterior = {},
                  const QString& atual = {});

/// From the latest.
QList<AlteracaoDeCadastro> LeLogCad(Banco& banco, const QString& tabela, int codigo);
