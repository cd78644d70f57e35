#pragma once

#include <QHash>
#include <QStringList>

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

/// Hashes and compares the layout's ASCII names with case ignored.
struct NomeSemCaixa {
    size_t operator()(std::string_view nome) const;
    bool operator()(std::string_view a, std::string_view b) const;
};

template <class T>
using PorNome = std::unordered_map<std::string_view, T, NomeSemCaixa, NomeSemCaixa>;

/// A field as the layout dictionary describes it.
struct DefinicaoDeCampo {
    std::string nome; ///< The XML tag, "_" and the layout's id: "vBC_W03".
    int tamanho = 0;
    bool requerido = false;
    bool visivel = false;  ///< Only these are written and count as data.
    bool elemento = false; ///< Else an attribute.
    bool TagVazia = false; ///< Written even when empty.
    QString rotulo;
    QString Dica;
    QStringList ValoresPermitidos; ///< Empty for any value.
    QString Rec;
};

/// How a detail part, such as an item's taxes, follows the current record of its master.
struct LigacaoComMestre {
    QString NomeMestre; ///< Empty for a top-level part.
    QString CampoMestre;
    QString CampoChave;
};

class TXmlDataSetNFCe;

/// A field of a part's current record. Values are text, exactly as they go into the XML: `campo = "10.00"`.
class TDfeNFCeXMLField {
public:
    TDfeNFCeXMLField(TXmlDataSetNFCe& parte, size_t coluna, DefinicaoDeCampo definicao);
    TDfeNFCeXMLField(TDfeNFCeXMLField&&) = default;

    const DefinicaoDeCampo& definicao() const { return m_definicao; }

    /// Empty when the part has no current record.
    const QString& texto() const;

    /// Cut to the field's size. It opens the current record, or a new one when there is none.
    TDfeNFCeXMLField& operator=(const QString& valor);

    /// Appends the field as an element or attribute, trimmed and escaped; an empty value or "NULL" writes nothing.
    void CampoXML(QString& xml) const;

private:
    TXmlDataSetNFCe& m_parte;
    size_t m_coluna;
    DefinicaoDeCampo m_definicao;
    QString m_abertura;
    QString m_fecho;
};

/// The records of one group of the layout, such as "I" (product) or "YA" (payments). A detail part shows only the
/// records of its master's current record.
class TXmlDataSetNFCe {
public:
    TXmlDataSetNFCe(std::string nome, const std::vector<DefinicaoDeCampo>& campos, LigacaoComMestre ligacao);
    TXmlDataSetNFCe(const TXmlDataSetNFCe&) = delete;

    const std::string& nome() const { return m_nome; }
    const LigacaoComMestre& ligacao() const { return m_ligacao; }
    void DefineMestre(TXmlDataSetNFCe& mestre);

    /// While unlinked, a detail part shows all its records.
    void Liga(bool ligada);

    std::vector<TDfeNFCeXMLField>& campos() { return m_campos; }

    /// Null when the part has no such field.
    TDfeNFCeXMLField* FindField(std::string_view nome);

    /// Opens a new record. The one that was open is posted, or dropped when it holds no data.
    void Append();

    /// Checks and closes the open record, if any. A refused record stays open, to be corrected.
    void Post();
    void Limpa();

    /// Whether the current record has a visible value.
    bool TemDados();
    size_t RecordCount() { return visiveis().size(); }
    void First() { vaiPara(0); }

    /// Makes each record current in turn until the condition holds for one.
    bool Algum(const auto& condicao)
    {
        for (size_t i = 0, total = RecordCount(); i < total; ++i) {
            vaiPara(i);
            if (condicao())
                return true;
        }
        return false;
    }

    void ParaCada(const auto& acao)
    {
        Algum([&] {
            acao();
            return false;
        });
    }

private:
    friend TDfeNFCeXMLField;
    using Registro = std::vector<QString>;

    const std::vector<size_t>& visiveis();
    void vaiPara(size_t posicao);
    const QString& valor(size_t coluna);
    void grava(size_t coluna, QString valor);
    std::optional<size_t> colunaDe(std::string_view nome) const;
    bool temDados(const Registro& registro) const;
    void ValidaRegistro(const Registro& registro) const;
    void descartaUltimo();

    std::string m_nome;
    std::vector<TDfeNFCeXMLField> m_campos;
    PorNome<size_t> m_colunas;
    std::optional<size_t> m_colunaDoHandle;

    LigacaoComMestre m_ligacao;
    TDfeNFCeXMLField* m_campoMestre = nullptr;
    size_t m_colunaDaChave = 0;
    bool m_ligada = true;

    std::vector<Registro> m_registros;
    std::vector<size_t> m_todos;
    QHash<QString, std::vector<size_t>> m_porChave;
    QString m_chaveVista; ///< The master's key when the position was last set.
    size_t m_posicao = 0; ///< Among the visible records.
    std::optional<size_t> m_aberto;
    bool m_abertoEhNovo = false;
    int m_ultimoHandle = 0;
};
