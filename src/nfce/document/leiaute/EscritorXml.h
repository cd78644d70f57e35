#pragma once

#include "nfce/document/Listas.h"
#include "nfce/document/leiaute/TDfeXMLDataSetNFCe.h"

/// Writes fields of the parts' current records one after another. Field lists are names separated by blanks; a name
/// that the part lacks writes nothing.
class EscritorXml {
public:
    explicit EscritorXml(const TDfeXMLDataSetNFCe& nota)
        : m_nota(nota)
    {
    }

    const QString& texto() const { return m_xml; }
    const QString& valor(std::string_view campo) const { return m_nota.Campo(campo).texto(); }

    void CamposXML(std::string_view parte, std::string_view campos);

    /// As `CamposXML`, for fields that the dictionary must have.
    void CamposExigidos(std::string_view campos);

    /// Every field of the record, in dictionary order, when it holds data.
    void GrupoXML(std::string_view parte);

    /// An element around what the routine writes, left out when that is nothing.
    void seHouver(const char* tag, const auto& conteudo) { elemento(tag, {}, {}, false, conteudo); }
    void seHouver(const char* tag, std::string_view parte, std::string_view campos);
    void grupoSeHouver(const char* tag, std::string_view parte);

    void sempre(const char* tag, const auto& conteudo) { elemento(tag, {}, {}, true, conteudo); }

    /// As `seHouver`, with those fields of the part as attributes.
    void comAtributos(const char* tag, std::string_view parte, std::string_view atributos, const auto& conteudo)
    {
        elemento(tag, parte, atributos, false, conteudo);
    }

    /// `seHouver` for each record of the part.
    void lista(const char* tag, std::string_view parte, const auto& conteudo)
    {
        paraCada(parte, [&] { seHouver(tag, conteudo); });
    }
    void listaDeGrupos(const char* tag, std::string_view parte);
    void paraCada(std::string_view parte, const auto& acao) { m_nota.Parte(parte).ParaCada(acao); }

    /// Whether the routine wrote anything.
    bool escreve(const auto& conteudo)
    {
        const qsizetype antes = m_xml.size();
        conteudo();
        return m_xml.size() > antes;
    }

private:
    void elemento(const char* tag, std::string_view parte, std::string_view atributos, bool mesmoVazio,
                  const auto& conteudo)
    {
        const qsizetype inicio = m_xml.size();
        abre(tag, parte, atributos);
        if (escreve(conteudo) || mesmoVazio)
            m_xml.append(u"</").append(QLatin1StringView(tag)).append(u'>');
        else
            m_xml.truncate(inicio);
    }

    void abre(const char* tag, std::string_view parte, std::string_view atributos);

    const TDfeXMLDataSetNFCe& m_nota;
    QString m_xml;
};
