/*
 * Enters a note as records in the data sets of an XML layout and turns them into text. The schema
 * version picks which parts a note and an item have, and the dictionary supplies the data sets
 * that the pointer lists refer to. `Incluir`, `IncluirItem`, `SalvarItem` and `Salvar` throw until
 * a dictionary is set, and setting the version discards it, so the version comes first. `Salvar`
 * posts what is open, converts the layout and adds the result to `LoteNFCe`.
 */
#include "nfce/document/TDfeNFCeDataSets.h"

#include "nfce/document/Excecoes.h"
#include "nfce/document/leiaute/Conversor.h"
#include "nfce/document/regras/TDfeControllerRulesNFCe.h"

namespace {

// Each list has a master before its details.

std::string partesDaNota(TVersaoEsquema versao)
{
    // Append and post follow this order. For pl_008g the list ends in "MANAGER AUTXML ZX YA"; from
    // pl_009 on, YA01 comes before YA, and ZD closes the list.
    return std::string("A B C D E F G X W Y Z REBOQUE VOL LACRE PROCREF OBSCONT MANAGER")
        + (versao >= pl_008a ? " AUTXML" : "") + (versao >= pl_008g ? " ZX" : "")
        + (versao >= pl_009 ? " YA01 YA ZD" : " YA");
}

std::string partesDoItem(TVersaoEsquema versao)
{
    return std::string("H I J K L M N O P Q R S T U V DI ADI") + (versao >= pl_008a ? " DETEXPORT EXPORTIND" : "")
        + " L1" + (versao >= pl_008h ? " ICMSUFDEST" : "") + (versao >= pl_009 ? " I80" : "");
}

std::vector<TXmlDataSetNFCe*> localiza(const TDfeXMLDataSetNFCe& leiaute, const std::string& nomes)
{
    // The pointers refer to parts held by the layout, so they must be dropped whenever that layout
    // is replaced.
    std::vector<TXmlDataSetNFCe*> partes;
    ParaCadaNome(nomes, [&](std::string_view nome) { partes.push_back(&leiaute.Parte(nome)); });
    return partes;
}

} // namespace

void TDfeNFCeDataSets::SetVersaoEsquema(TVersaoEsquema versao)
{
    if (versao < pl_006n || versao > pl_009) {
        throw EDfeNFCeVersaoEsquemaInvalidaException(
            QString("Versão de esquema não suportada %1, o NFCeDataSets suporta apenas versões de esquema a partir de "
                    "pl_006n")
                .arg(VersaoEsquemaParaTexto(versao)),
            DiretorioLogErro);
    }
    m_versao = versao;
    // The pointer lists are emptied together with the layout they point into; otherwise a later
    // append would reach parts that are gone.
    m_dicionario.clear();
    m_partesDaNota.clear();
    m_partesDoItem.clear();
    m_leiaute = {};
    LoteNFCe.clear();
    m_estado = m_estadoDoItem = dsInactive;
}

void TDfeNFCeDataSets::SetXMLDicionario(const QString& arquivo)
{
    // The argument may be the reference that `XMLDicionario` returns, which `SetVersaoEsquema`
    // clears, so the path is copied first.
    const QString dicionario = arquivo;
    SetVersaoEsquema(m_versao);
    if (dicionario.isEmpty())
        return;
    TDfeXMLDataSetNFCe leiaute(dicionario);
    // Everything is looked up before `m_dicionario` is set at the end. When loading or a lookup
    // throws, the path is still empty and `exigeDicionario` keeps refusing.
    const auto daNota = localiza(leiaute, partesDaNota(m_versao));
    m_partesDoItem = localiza(leiaute, partesDoItem(m_versao));
    m_partesDaNota = daNota;
    // The pointers found above are used after this move, so moving a layout must leave each part
    // at its address.
    m_leiaute = std::move(leiaute);
    m_dicionario = dicionario;
}

void TDfeNFCeDataSets::Incluir()
{
    exigeDicionario();
    m_leiaute.LimpaDataSets();
    m_estado = dsInsert;
    m_estadoDoItem = dsInactive;
    for (TXmlDataSetNFCe* parte : m_partesDaNota)
        parte->Append();
}

void TDfeNFCeDataSets::IncluirItem()
{
    exigeDicionario();
    if (m_estadoDoItem == dsInsert)
        throw EDfeNFCeDataSetsException("Item não salvo");
    for (TXmlDataSetNFCe* parte : m_partesDoItem)
        parte->Append();
    m_estadoDoItem = dsInsert;
}

void TDfeNFCeDataSets::SalvarItem()
{
    exigeDicionario();
    for (TXmlDataSetNFCe* parte : m_partesDoItem)
        parte->Post();
    m_estadoDoItem = dsBrowse;
}

void TDfeNFCeDataSets::Salvar()
{
    // This posts the item parts even when the last item is already saved. The loop below then
    // posts every data set of the layout, repeated parts included, and puts each on its first
    // record before the conversion.
    SalvarItem();
    for (const auto& parte : m_leiaute.ListDataSets()) {
        parte->Post();
        parte->First();
    }
    // The text joins the lot before the rules run, so an exception from `ValidaRegras` leaves the
    // note in `LoteNFCe`.
    LoteNFCe << ConverterAuto(m_leiaute, m_versao);
    m_estado = dsBrowse;
    if (ValidaRegrasNegocio || ValidaRegrasNegocioExtras)
        ValidaRegras();
}

void TDfeNFCeDataSets::ValidaRegras()
{
    TDfeControllerRulesNFCe{.DataSet = &m_leiaute, .ExcecoesDeRegras = ExcecoesDeRegras, .VersaoEsquema = m_versao}
        .Validar();
}

void TDfeNFCeDataSets::exigeDicionario() const
{
    if (m_dicionario.isEmpty())
        throw EDfeNFCeDataSetConfigException("Arquivo Estrutura do XML não configurado.");
}
