/*
 * Appends named fields or whole records of the note's parts to one string and wraps them in
 * elements. The short forms here turn a part and its fields into a routine for the header's
 * templates, which compare the string's length before and after to tell whether that routine wrote
 * anything.
 */
#include "nfce/document/leiaute/EscritorXml.h"

void EscritorXml::CamposXML(std::string_view parte, std::string_view campos)
{
    TXmlDataSetNFCe& registro = m_nota.Parte(parte);
    // Without a record, a field with TagVazia would still write its empty element.
    if (registro.RecordCount() == 0)
        return;
    ParaCadaNome(campos, [&](std::string_view nome) {
        if (const TDfeNFCeXMLField* campo = registro.FindField(nome))
            campo->CampoXML(m_xml);
    });
}

void EscritorXml::CamposExigidos(std::string_view campos)
{
    ParaCadaNome(campos, [&](std::string_view nome) { m_nota.Campo(nome).CampoXML(m_xml); });
}

void EscritorXml::GrupoXML(std::string_view parte)
{
    TXmlDataSetNFCe& registro = m_nota.Parte(parte);
    if (!registro.TemDados())
        return;
    for (const TDfeNFCeXMLField& campo : registro.campos())
        campo.CampoXML(m_xml);
}

void EscritorXml::seHouver(const char* tag, std::string_view parte, std::string_view campos)
{
    seHouver(tag, [&] { CamposXML(parte, campos); });
}

void EscritorXml::grupoSeHouver(const char* tag, std::string_view parte)
{
    seHouver(tag, [&] { GrupoXML(parte); });
}

void EscritorXml::listaDeGrupos(const char* tag, std::string_view parte)
{
    lista(tag, parte, [&] { GrupoXML(parte); });
}

void EscritorXml::abre(const char* tag, std::string_view parte, std::string_view atributos)
{
    m_xml.append(u'<').append(QLatin1StringView(tag));
    ParaCadaNome(atributos, [&](std::string_view atributo) {
        m_xml.append(u' ');
        // The blank goes in first, as the field writes just its own text; when nothing follows, it
        // is taken back.
        if (!escreve([&] { CamposXML(parte, atributo); }))
            m_xml.chop(1);
    });
    m_xml.append(u'>');
}
