/*
 * Builds the parts and fields of a note from a dictionary in XML and finds them by name. The
 * constructor first creates the parts and then links details to masters, because a part may name a
 * master that comes later in the dictionary. The maps hold views and pointers into the parts,
 * which is why each part lives behind its own unique_ptr and keeps its address as the list grows.
 */
#include "nfce/document/leiaute/TDfeXMLDataSetNFCe.h"

#include "nfce/document/Excecoes.h"
#include "platform/Arquivos.h"
#include "platform/Xml.h"

#include <QFileInfo>

namespace {

[[noreturn]] void recusaDicionario(const QString& arquivo)
{
    throw EDfeDataSetLoadTemplateException(QString("Erro no arquivo %1 .").arg(arquivo));
}

DocumentoXml CarregaDicionario(const QString& arquivo)
{
    if (!QFileInfo(arquivo).isFile())
        throw EDfeDataSetFileNotFoundException(QString("Arquivo:  %1 não encontrado.").arg(arquivo));
    try {
        return DocumentoXml(LeArquivo(arquivo));
    } catch (const Erro&) {
        recusaDicionario(arquivo);
    }
}

DefinicaoDeCampo LeAtributosCampo(NoXml campo)
{
    // A flag is on for its exact text alone. A size that is not a number reads as 0, which leParte
    // refuses. An empty enum must give an empty list, since a list with one empty entry would make
    // ValidaValor refuse whatever is filled in; "0,1" gives two entries.
    return {.nome = campo.atributo("nome").toStdString(),
            .tamanho = campo.atributo("tamanho").toInt(),
            .requerido = campo.atributo("requerido") == "s",
            .visivel = campo.atributo("visible") == "s",
            .elemento = campo.atributo("tpnode") == "elemento",
            .TagVazia = campo.atributo("tagvazia") == "s",
            .rotulo = campo.atributo("display"),
            .Dica = campo.atributo("dica"),
            .ValoresPermitidos = campo.atributo("enum").split(',', Qt::SkipEmptyParts),
            .Rec = campo.atributo("rec")};
}

std::unique_ptr<TXmlDataSetNFCe> leParte(NoXml parte, const QString& dicionario)
{
    // The first child holds the fields and the second the link to the master, told apart by
    // position and not by name.
    const std::vector<NoXml> secoes = parte.filhos();
    if (secoes.size() < 2)
        recusaDicionario(dicionario);
    std::vector<DefinicaoDeCampo> campos;
    for (const NoXml campo : secoes[0].filhos()) {
        campos.push_back(LeAtributosCampo(campo));
        if (campos.back().nome.empty() || campos.back().tamanho <= 0)
            recusaDicionario(dicionario);
    }
    const LigacaoComMestre ligacao{.NomeMestre = secoes[1].atributo("mastersource"),
                                   .CampoMestre = secoes[1].atributo("masterfield"),
                                   .CampoChave = secoes[1].atributo("keyfield")};
    return std::make_unique<TXmlDataSetNFCe>(parte.nome().toStdString(), campos, ligacao);
}

QString comoTexto(std::string_view nome)
{
    return QString::fromUtf8(nome.data(), nome.size());
}

} // namespace

TDfeXMLDataSetNFCe::TDfeXMLDataSetNFCe(const QString& dicionario)
{
    CriaDataSets(dicionario);
    ligaAosMestres(dicionario);
}

TXmlDataSetNFCe& TDfeXMLDataSetNFCe::Parte(std::string_view nome) const
{
    const auto achada = m_partesPorNome.find(nome);
    if (achada == m_partesPorNome.end())
        throw EDfeDataSetException(QString("Parte %1 não encontrada.").arg(comoTexto(nome).toUpper()));
    return *achada->second;
}

TDfeNFCeXMLField& TDfeXMLDataSetNFCe::Campo(std::string_view nome) const
{
    const auto achado = m_camposPorNome.find(nome);
    if (achado == m_camposPorNome.end())
        throw EDfeDataSetFieldNotFoundException(QString("Campo %1 não encontrado").arg(comoTexto(nome)));
    return *achado->second;
}

void TDfeXMLDataSetNFCe::AtivaMestreDetalhe(bool ligados)
{
    for (const auto& parte : m_partes)
        parte->Liga(ligados);
}

void TDfeXMLDataSetNFCe::LimpaDataSets()
{
    for (const auto& parte : m_partes)
        parte->Limpa();
}

void TDfeXMLDataSetNFCe::CriaDataSets(const QString& dicionario)
{
    const DocumentoXml documento = CarregaDicionario(dicionario);
    for (const NoXml definicao : documento.raiz().filhos()) {
        TXmlDataSetNFCe& parte = *m_partes.emplace_back(leParte(definicao, dicionario));
        m_partesPorNome.emplace(parte.nome(), &parte);
        // emplace keeps the first entry, so when several parts have a field of the same name,
        // Campo finds the one from the earliest part; the others are reached through their part.
        for (TDfeNFCeXMLField& campo : parte.campos())
            m_camposPorNome.emplace(campo.definicao().nome, &campo);
    }
}

void TDfeXMLDataSetNFCe::ligaAosMestres(const QString& dicionario)
{
    const auto mestreDe = [&](const TXmlDataSetNFCe& parte) {
        const QString& nome = parte.ligacao().NomeMestre;
        return nome.isEmpty() ? nullptr : &Parte(nome.toStdString());
    };
    // Each chain of masters is followed to its top before the link is made, because visiveis asks
    // the master in turn and a circle would never end. With two parts that name each other, the
    // third step exceeds the count of 2 and the dictionary is refused.
    for (const auto& parte : m_partes) {
        size_t niveis = 0;
        for (const TXmlDataSetNFCe* acima = mestreDe(*parte); acima; acima = mestreDe(*acima)) {
            // More masters than parts: they follow one another in a circle.
            if (++niveis > m_partes.size())
                recusaDicionario(dicionario);
        }
        if (niveis > 0)
            parte->DefineMestre(*mestreDe(*parte));
    }
}
