/*
 * Keeps the records of one part as rows of text and gives its fields access to the current one. A
 * write goes from the field to grava, which opens the row; Post checks it when called, or when
 * another row is opened or appended. A read goes through visiveis, which for a linked detail picks
 * the rows stored under the master's present key, so moving the master moves its details without a
 * call to them. Positions count among the visible rows, while the index lists hold row numbers in
 * m_registros.
 */
#include "nfce/document/leiaute/Parte.h"

#include "nfce/document/Excecoes.h"
#include "platform/Xml.h"

namespace {

const QString vazio;
const std::vector<size_t> nenhum;

char minuscula(char letra)
{
    return letra >= 'A' && letra <= 'Z' ? char(letra - 'A' + 'a') : letra;
}

bool ehControle(QChar letra)
{
    return letra.unicode() < ' ' || letra.unicode() >= 0xFFFE;
}

/// The layout takes no line break or other control character in a value, and no blank at either end.
QString paraXml(QString valor)
{
    if (std::ranges::any_of(std::as_const(valor), ehControle))
        std::ranges::replace_if(valor, ehControle, QChar(' '));
    // Trimmed after the replacement, so that a line break at either end, by now a blank, goes too.
    valor = std::move(valor).trimmed();
    const auto reservado = [](QChar letra) { return letra == u'&' || letra == u'<' || letra == u'>' || letra == u'"'; };
    return std::ranges::any_of(std::as_const(valor), reservado) ? EscapaXml(valor) : valor;
}

void ValidaValor(const DefinicaoDeCampo& campo, const QString& valor)
{
    const auto nome = [&] { return QString::fromStdString(campo.nome); };
    if (campo.requerido && QStringView(valor).trimmed().isEmpty()) {
        throw EDfeDataSetException(QString("O Campo [%1] referente a [%2] deve ser preenchido.\r\nDica: %3")
                                       .arg(nome(), campo.rotulo, campo.Dica));
    }
    if (!valor.isEmpty() && !campo.ValoresPermitidos.isEmpty()
        && !campo.ValoresPermitidos.contains(valor, Qt::CaseInsensitive)) {
        throw EDfeDataSetException(QString("Conteúdo %1 é inválido para o campo %2 [%3].\r\nDica: %4")
                                       .arg(valor, nome(), campo.rotulo, campo.Dica));
    }
}

} // namespace

size_t NomeSemCaixa::operator()(std::string_view nome) const
{
    // Letters are lowered as in the comparison below; names that compare equal must hash alike, or
    // a lookup would miss them.
    size_t hash = 0;
    for (const char letra : nome)
        hash = hash * 31 + minuscula(letra);
    return hash;
}

bool NomeSemCaixa::operator()(std::string_view a, std::string_view b) const
{
    return a == b || std::ranges::equal(a, b, {}, minuscula, minuscula);
}

TDfeNFCeXMLField::TDfeNFCeXMLField(TXmlDataSetNFCe& parte, size_t coluna, DefinicaoDeCampo definicao)
    : m_parte(parte)
    , m_coluna(coluna)
    , m_definicao(std::move(definicao))
{
    const QString tag = QString::fromStdString(m_definicao.nome).section('_', 0, 0);
    m_abertura = m_definicao.elemento ? '<' + tag + '>' : tag + "=\"";
    m_fecho = m_definicao.elemento ? "</" + tag + '>' : QString("\"");
}

const QString& TDfeNFCeXMLField::texto() const
{
    return m_parte.valor(m_coluna);
}

TDfeNFCeXMLField& TDfeNFCeXMLField::operator=(const QString& valor)
{
    // The size counts UTF-16 units. With a size of 5 and a surrogate pair in units 5 and 6, the
    // cut leaves half a character, which is dropped, so 4 units remain.
    QString cortado = valor.left(m_definicao.tamanho);
    if (!cortado.isEmpty() && cortado.back().isHighSurrogate())
        cortado.chop(1);
    m_parte.grava(m_coluna, std::move(cortado));
    return *this;
}

void TDfeNFCeXMLField::CampoXML(QString& xml) const
{
    const QString& guardado = texto();
    if (!m_definicao.visivel || (guardado.isEmpty() && !m_definicao.TagVazia))
        return;
    const QString valor = paraXml(guardado);
    // Tested again because trimming may have emptied the text: a value of blanks is written as an
    // empty field with TagVazia, else not at all.
    if (valor.isEmpty() ? m_definicao.TagVazia : valor.compare(u"NULL", Qt::CaseInsensitive) != 0)
        xml.append(m_abertura).append(valor).append(m_fecho);
}

TXmlDataSetNFCe::TXmlDataSetNFCe(std::string nome, const std::vector<DefinicaoDeCampo>& campos,
                                 LigacaoComMestre ligacao)
    : m_nome(std::move(nome))
    , m_ligacao(std::move(ligacao))
{
    for (const DefinicaoDeCampo& campo : campos)
        m_campos.emplace_back(*this, m_campos.size(), campo);
    // The map's keys point into the names held by m_campos. Growing that vector moves the names,
    // so the map is filled after the last field is in.
    for (size_t coluna = 0; coluna < m_campos.size(); ++coluna)
        m_colunas.emplace(m_campos[coluna].definicao().nome, coluna);
    m_colunaDoHandle = colunaDe("handle");
}

void TXmlDataSetNFCe::DefineMestre(TXmlDataSetNFCe& mestre)
{
    const auto chave = colunaDe(m_ligacao.CampoChave.toStdString());
    m_campoMestre = chave ? mestre.FindField(m_ligacao.CampoMestre.toStdString()) : nullptr;
    if (!m_campoMestre) {
        throw EDfeDataSetFieldNotFoundException(
            QString("Campo %1 não encontrado").arg(chave ? m_ligacao.CampoMestre : m_ligacao.CampoChave));
    }
    m_colunaDaChave = *chave;
}

void TXmlDataSetNFCe::Liga(bool ligada)
{
    if (std::exchange(m_ligada, ligada) != ligada)
        m_posicao = 0;
}

TDfeNFCeXMLField* TXmlDataSetNFCe::FindField(std::string_view nome)
{
    const auto coluna = colunaDe(nome);
    return coluna ? &m_campos[*coluna] : nullptr;
}

void TXmlDataSetNFCe::Append()
{
    // An open row that is new is also the last one, so it can be dropped when it has no visible
    // data; Post might refuse it for its empty required fields.
    if (m_aberto && m_abertoEhNovo && !temDados(m_registros[*m_aberto]))
        descartaUltimo();
    Post();

    const size_t novo = m_registros.size();
    Registro registro(m_campos.size());
    if (m_colunaDoHandle)
        registro[*m_colunaDoHandle] = QString::number(++m_ultimoHandle);
    // The master's key is copied and indexed now, so the master must have its current record and
    // key before its details are appended.
    if (m_campoMestre) {
        registro[m_colunaDaChave] = m_campoMestre->texto();
        m_porChave[m_campoMestre->texto()].push_back(novo);
    }
    m_registros.push_back(std::move(registro));
    m_todos.push_back(novo);
    m_aberto = novo;
    m_abertoEhNovo = true;
    vaiPara(RecordCount() - 1);
}

void TXmlDataSetNFCe::Post()
{
    if (m_aberto)
        ValidaRegistro(m_registros[*m_aberto]);
    m_aberto.reset();
}

// m_ultimoHandle keeps counting, so the handles of cleared records are not given out again.
void TXmlDataSetNFCe::Limpa()
{
    m_registros.clear();
    m_todos.clear();
    m_porChave.clear();
    m_posicao = 0;
    m_aberto.reset();
}

bool TXmlDataSetNFCe::TemDados()
{
    const std::vector<size_t>& registros = visiveis();
    return m_posicao < registros.size() && temDados(m_registros[registros[m_posicao]]);
}

const std::vector<size_t>& TXmlDataSetNFCe::visiveis()
{
    if (!m_campoMestre || !m_ligada)
        return m_todos;
    // The master's texto runs its own visiveis, so the check climbs the chain of masters. When the
    // master moves from key 1 to key 2, the position starts again at the first row of key 2.
    if (const QString& chave = m_campoMestre->texto(); chave != m_chaveVista) {
        m_chaveVista = chave;
        m_posicao = 0;
    }
    const auto doMestre = m_porChave.constFind(m_chaveVista);
    return doMestre == m_porChave.cend() ? nenhum : *doMestre;
}

void TXmlDataSetNFCe::vaiPara(size_t posicao)
{
    m_posicao = posicao < visiveis().size() ? posicao : 0;
}

const QString& TXmlDataSetNFCe::valor(size_t coluna)
{
    const std::vector<size_t>& registros = visiveis();
    return m_posicao < registros.size() ? m_registros[registros[m_posicao]][coluna] : vazio;
}

void TXmlDataSetNFCe::grava(size_t coluna, QString valor)
{
    // The count also brings m_posicao in step with the master before it is used as an index.
    if (RecordCount() == 0)
        Append();
    const size_t atual = visiveis()[m_posicao];
    // Post may throw, and then the new value is not stored. A row reopened here does not count as
    // new, so Append checks it instead of dropping it when empty.
    if (m_aberto != atual) {
        Post();
        m_aberto = atual;
        m_abertoEhNovo = false;
    }
    m_registros[atual][coluna] = std::move(valor);
}

std::optional<size_t> TXmlDataSetNFCe::colunaDe(std::string_view nome) const
{
    const auto achada = m_colunas.find(nome);
    return achada == m_colunas.end() ? std::nullopt : std::optional(achada->second);
}

bool TXmlDataSetNFCe::temDados(const Registro& registro) const
{
    for (size_t coluna = 0; coluna < registro.size(); ++coluna) {
        if (!registro[coluna].isEmpty() && m_campos[coluna].definicao().visivel)
            return true;
    }
    return false;
}

void TXmlDataSetNFCe::ValidaRegistro(const Registro& registro) const
{
    for (size_t coluna = 0; coluna < registro.size(); ++coluna)
        ValidaValor(m_campos[coluna].definicao(), registro[coluna]);
}

void TXmlDataSetNFCe::descartaUltimo()
{
    // The key must be read before the row goes. Since just the last row is removed, the other row
    // numbers in the lists stay right.
    if (m_campoMestre)
        std::erase(m_porChave[m_registros.back()[m_colunaDaChave]], m_todos.back());
    m_registros.pop_back();
    m_todos.pop_back();
    m_posicao = 0;
    m_aberto.reset();
}
