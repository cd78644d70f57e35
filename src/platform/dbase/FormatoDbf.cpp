/*
 * Translates between the bytes of a table's file and typed rows. A layout is built from the
 * columns alone or read from a file's header; both ways go through `localizaColunas`, which fixes
 * each field's offset and maps each column to the fields that hold it. Records are read and
 * written by column through that map, so a layout that is not `completo` has to be widened by
 * `completado` first, and its records carried over by `converte`.
 */
#include "platform/dbase/FormatoDbf.h"

#include "platform/Relogio.h"
#include "platform/Texto.h"

#include <QtEndian>

namespace {

constexpr int bloco = 32; ///< The size of the header's fixed part, and of each field's description.
constexpr int maiorCampo = 254;
constexpr int maiorNome = 10;
constexpr char versaoDbase3 = '\x03';
constexpr char fimDosCampos = '\x0D';
constexpr char paginaWindows1252 = '\x03';

QByteArrayView semEnchimento(QByteArrayView bytes)
{
    const char* fim = bytes.end();
    while (fim != bytes.begin() && (fim[-1] == ' ' || fim[-1] == '\0'))
        --fim;
    return {bytes.begin(), fim};
}

// Numbers may be stored with different padding or decimals, so their key keeps only what matters
// to the value: "  12.50" and "12.5" both give "12.5", and "3.00" gives "3". Other types lose just
// their trailing padding.
std::string comoChave(QByteArrayView bytes, char tipo)
{
    bytes = semEnchimento(bytes);
    if (tipo == 'N') {
        bytes = bytes.trimmed();
        // The zeros go only while the point is still there, so "100" stays whole while "0.00"
        // shrinks to "0".
        while (bytes.contains('.') && (bytes.endsWith('0') || bytes.endsWith('.')))
            bytes.chop(1);
        // A blank number and one such as ".00" end up empty here and share the key of zero.
        if (bytes.isEmpty())
            return "0";
    }
    return {bytes.begin(), bytes.end()};
}

} // namespace

TabelaDanificada::TabelaDanificada(const QString& tabela, const QString& motivo)
    : Erro(QString("A tabela \"%1.dbf\" está danificada: %2.").arg(tabela, motivo))
{
}

bool FormatoDbf::Campo::comporta(const Campo& outro) const
{
    // The total width alone does not tell: a field of 10 with 2 decimals leaves 8 places before
    // them, which is too few for one of 9 without decimals. The point is counted among those
    // places on both sides.
    return decimais >= outro.decimais && largura - decimais >= outro.largura - outro.decimais;
}

// The value must not be longer than the field, or the copy would touch the neighbouring bytes.
// `escreve` cuts the value first, and `converte` only copies into fields at least as wide.
void FormatoDbf::Campo::preenche(QByteArray& registro, QByteArrayView valor) const
{
    char* destino = registro.data() + inicio;
    std::fill_n(destino, largura, ' ');
    // Numbers are set against the right edge of the field, everything else against the left.
    std::copy(valor.begin(), valor.end(), destino + (tipo == 'N' ? largura - valor.size() : 0));
}

// With no fields yet, `completado` finds every one of them missing and adds them in the order of
// the columns.
FormatoDbf::FormatoDbf(QString tabela, const ColunasDbf& colunas)
    : m_tabela(std::move(tabela))
    , m_colunas(&colunas)
{
    *this = completado();
}

FormatoDbf::FormatoDbf(QString tabela, const ColunasDbf& colunas, QByteArrayView inicio)
    : m_tabela(std::move(tabela))
    , m_colunas(&colunas)
{
    if (inicio.size() < bloco || inicio[0] != versaoDbase3)
        throw TabelaDanificada(m_tabela, "não é um arquivo dBASE");
    m_declarados = qFromLittleEndian<quint32>(inicio.data() + 4);
    m_tamanhoCabecalho = qFromLittleEndian<quint16>(inicio.data() + 8);
    // The size has 16 bits, so `maiorCabecalho` bytes from the start of a file are enough for any
    // header.
    if (inicio.size() < m_tamanhoCabecalho)
        throw TabelaDanificada(m_tabela, "cabeçalho incompleto");
    leCampos(inicio.first(m_tamanhoCabecalho));
    localizaColunas();
    // Every record's place is a multiple of this size, so the sum of the fields must agree with
    // what the header states.
    if (m_tamanhoRegistro != qFromLittleEndian<quint16>(inicio.data() + 10))
        throw TabelaDanificada(m_tabela, "o tamanho do registro não confere com os campos");
}

void FormatoDbf::leCampos(QByteArrayView cabecalho)
{
    qsizetype posicao = bloco;
    // At least one byte must follow a description, which keeps the look at the end mark after the
    // loop inside the header. When no field was read, the test for an empty list comes before that
    // look.
    for (; posicao + bloco < cabecalho.size() && cabecalho[posicao] != fimDosCampos; posicao += bloco) {
        const char* descricao = cabecalho.data() + posicao;
        // The name fills its bytes or stops at the first zero. Width and decimals are read as
        // unsigned, or a width of 254 would come out negative.
        const Campo campo{QByteArray(descricao, qstrnlen(descricao, maiorNome)).toUpper(), descricao[11],
                          quint8(descricao[16]), quint8(descricao[17])};
        const bool legivel = std::ranges::all_of(campo.nome, [](uchar c) { return std::isalnum(c) || c == '_'; });
        // Having decimals below the width also rules out a width of zero. A repeated name is
        // refused because fields are found by name.
        if (!legivel || campo.nome.isEmpty() || campo.decimais >= campo.largura || posicaoDoCampo(campo.nome) >= 0)
            throw TabelaDanificada(m_tabela, "descrição de campo inválida");
        m_campos.push_back(campo);
    }
    // After the end mark the header may have one more byte, but not two.
    if (m_campos.empty() || cabecalho[posicao] != fimDosCampos || cabecalho.size() - posicao > 2)
        throw TabelaDanificada(m_tabela, "cabeçalho inválido");
}

// A column wider than one field can be is spread over several: a width of 600 gives fields of 254,
// 254 and 92, the second and third with "_2" and "_3" after the name.
std::vector<FormatoDbf::Campo> FormatoDbf::camposDe(const ColunaDbf& coluna)
{
    std::vector<Campo> campos;
    for (int falta = coluna.largura; falta > 0; falta -= maiorCampo) {
        const QByteArray sufixo = campos.empty() ? QByteArray() : '_' + QByteArray::number(campos.size() + 1);
        campos.push_back({coluna.nomeNoArquivo + sufixo, coluna.tipo, std::min(falta, maiorCampo), coluna.decimais});
    }
    // The last name has the longest suffix, so checking it covers the others.
    if (campos.empty() || campos.back().nome.size() > maiorNome)
        throw std::logic_error("column without a width or with too long a name: " + coluna.nome.toStdString());
    return campos;
}

int FormatoDbf::posicaoDoCampo(const QByteArray& nome) const
{
    const auto campo = std::ranges::find(m_campos, nome, &Campo::nome);
    return campo == m_campos.end() ? -1 : int(campo - m_campos.begin());
}

void FormatoDbf::localizaColunas()
{
    // The first byte of a record is its live or deleted mark, so the first field begins at 1.
    m_tamanhoRegistro = 1;
    for (Campo& campo : m_campos) {
        campo.inicio = m_tamanhoRegistro;
        m_tamanhoRegistro += campo.largura;
    }
    m_camposDaColuna.clear();
    for (const ColunaDbf& coluna : *m_colunas) {
        auto& posicoes = m_camposDaColuna.emplace_back();
        for (const Campo& nosso : camposDe(coluna)) {
            const int posicao = posicaoDoCampo(nosso.nome);
            // Widening cannot mend another type, so this is an error and not a missing field.
            if (posicao >= 0 && m_campos[posicao].tipo != nosso.tipo)
                throw TabelaDanificada(m_tabela, "o campo " + coluna.nome + " é de outro tipo");
            posicoes.push_back(posicao >= 0 && m_campos[posicao].comporta(nosso) ? posicao : -1);
        }
    }
}

bool FormatoDbf::completo() const
{
    // `camposDe` never returns an empty list, so there is always a minimum to take.
    return std::ranges::none_of(m_camposDaColuna, [](const auto& campos) { return std::ranges::min(campos) < 0; });
}

// Existing fields keep their index and new ones go to the end. `converte` depends on that to pair
// the fields of the two layouts.
FormatoDbf FormatoDbf::completado() const
{
    FormatoDbf novo = *this;
    for (const ColunaDbf& coluna : *m_colunas) {
        for (const Campo& nosso : camposDe(coluna)) {
            const int posicao = posicaoDoCampo(nosso.nome);
            if (posicao < 0) {
                novo.m_campos.push_back(nosso);
                continue;
            }
            Campo& campo = novo.m_campos[posicao];
            // Both parts are widened separately: a field of 8 with 3 decimals that must also hold
            // 9 with 2 becomes 7 + 3 = 10 with 3.
            const int inteiros = std::max(campo.largura - campo.decimais, nosso.largura - nosso.decimais);
            campo.decimais = std::max(campo.decimais, nosso.decimais);
            campo.largura = inteiros + campo.decimais;
            // The header has a single byte for the width.
            if (campo.largura > 0xFF)
                throw TabelaDanificada(m_tabela, "descrição de campo inválida");
        }
    }
    // One block for the fixed part, one for each field and a byte for the end mark: three fields
    // make 32 * 4 + 1 = 129.
    novo.m_tamanhoCabecalho = bloco * int(novo.m_campos.size() + 1) + 1;
    novo.localizaColunas();
    return novo;
}

// This layout must come from `origem.completado()`, since fields are paired by index. The mark is
// not copied: the result starts with a blank, and added fields stay blank too.
QByteArray FormatoDbf::converte(QByteArrayView registro, const FormatoDbf& origem) const
{
    QByteArray novo = emBranco();
    for (size_t i = 0; i < origem.m_campos.size(); ++i)
        m_campos[i].preenche(novo, registro.sliced(origem.m_campos[i].inicio, origem.m_campos[i].largura));
    return novo;
}

QByteArray FormatoDbf::contagem(int registros)
{
    const QDate hoje = Hoje();
    // The year is counted from 1900, so 2025 is stored as 125. The row count takes the last four
    // bytes.
    char bytes[7] = {char(hoje.year() - 1900), char(hoje.month()), char(hoje.day())};
    qToLittleEndian<quint32>(registros, bytes + 3);
    return {bytes, sizeof bytes};
}

QByteArray FormatoDbf::arquivo(QByteArray registros) const
{
    // The bytes must be whole records, as their count comes from a division. Filling the header
    // with zeros up front makes room for the fixed offsets below and ends the shorter field names.
    QByteArray cabecalho =
        (versaoDbase3 + contagem(int(registros.size() / m_tamanhoRegistro))).leftJustified(m_tamanhoCabecalho, '\0');
    qToLittleEndian<quint16>(m_tamanhoCabecalho, cabecalho.data() + 8);
    qToLittleEndian<quint16>(m_tamanhoRegistro, cabecalho.data() + 10);
    cabecalho[29] = paginaWindows1252;
    char* descricao = cabecalho.data() + bloco;
    for (const Campo& campo : m_campos) {
        std::ranges::copy(campo.nome, descricao);
        descricao[11] = campo.tipo;
        descricao[16] = char(campo.largura);
        descricao[17] = char(campo.decimais);
        descricao += bloco;
    }
    *descricao = fimDosCampos;
    registros.prepend(cabecalho).append(fimDeArquivo);
    return registros;
}

QByteArray FormatoDbf::escreve(QByteArray registro, const LinhaDbf& linha) const
{
    for (size_t i = 0; i < m_colunas->size(); ++i)
        escreve(registro, int(i), (*m_colunas)[i].de(linha));
    return registro;
}

// Needs a `completo` layout, because a -1 in the map would be used as an index.
void FormatoDbf::escreve(QByteArray& registro, int coluna, const ValorDbf& valor) const
{
    const ColunaDbf& definicao = (*m_colunas)[coluna];
    const QByteArray bytes = definicao.codifica(valor);
    QByteArrayView resto = bytes;
    // A value of 300 bytes puts 254 in the first field and 46 in the second. A short one still
    // passes through all the fields, which blanks what an older, longer value left there.
    for (const int posicao : m_camposDaColuna[coluna]) {
        const Campo& campo = m_campos[posicao];
        const qsizetype cabe = std::min<qsizetype>(campo.largura, resto.size());
        campo.preenche(registro, resto.first(cabe));
        resto = resto.sliced(cabe);
    }
    // By now the fields are overwritten, so a record for which this throws must be dropped.
    if (!resto.isEmpty() && !definicao.cortavel)
        throw Erro(QString("O valor não cabe no campo %1 da tabela \"%2.dbf\".").arg(definicao.nome, m_tabela));
}

QByteArray FormatoDbf::bruto(QByteArrayView registro, int coluna) const
{
    const auto& posicoes = m_camposDaColuna[coluna];
    // A single field is not copied: the result points into `registro` and must not outlive it.
    if (posicoes.size() == 1)
        return QByteArray::fromRawData(registro.data() + m_campos[posicoes[0]].inicio, m_campos[posicoes[0]].largura);
    QByteArray inteiro;
    // The pieces are joined with their padding, since a blank at the end of one may belong to the
    // middle of the text.
    for (const int posicao : posicoes)
        inteiro.append(registro.sliced(m_campos[posicao].inicio, m_campos[posicao].largura));
    return inteiro;
}

ValorDbf FormatoDbf::le(QByteArrayView registro, int coluna) const
{
    auto valor = (*m_colunas)[coluna].decodifica(semEnchimento(bruto(registro, coluna)));
    if (!valor)
        throw TabelaDanificada(m_tabela, "valor ilegível no campo " + (*m_colunas)[coluna].nome);
    return *std::move(valor);
}

void FormatoDbf::le(QByteArrayView registro, LinhaDbf& linha) const
{
    for (size_t i = 0; i < m_colunas->size(); ++i)
        (*m_colunas)[i].atribui(linha, le(registro, int(i)));
}

std::string FormatoDbf::chave(QByteArrayView registro, int coluna) const
{
    return comoChave(bruto(registro, coluna), (*m_colunas)[coluna].tipo);
}

std::string FormatoDbf::chaveDoValor(const ValorDbf& valor, int coluna) const
{
    const ColunaDbf& definicao = (*m_colunas)[coluna];
    return comoChave(definicao.codifica(valor), definicao.tipo);
}

void FormatoDbf::confere(const QString& tabela, const ColunasDbf& colunas, QByteArrayView conteudo)
{
    const FormatoDbf lido(tabela, colunas, conteudo);
    // The end-of-file mark may be there or not, hence one byte to spare or none.
    const qint64 sobra = conteudo.size() - lido.posicaoDe(lido.m_declarados);
    if (sobra != 0 && sobra != 1)
        throw TabelaDanificada(tabela, "o tamanho do arquivo não confere com o número de registros");
    // The file may lack columns or have narrow ones, so each record is read through the completed
    // layout.
    const FormatoDbf nosso = lido.completado();
    for (qint64 registro = 0; registro < lido.m_declarados; ++registro) {
        const QByteArrayView bytes = conteudo.sliced(lido.posicaoDe(registro), lido.m_tamanhoRegistro);
        // An end-of-file mark as the last byte shows room that was taken for a record but never
        // filled.
        if (!marcaValida(bytes.front()) || bytes.back() == fimDeArquivo)
            throw TabelaDanificada(tabela, QString("registro %1 ilegível").arg(registro + 1));
        const QByteArray convertido = nosso.converte(bytes, lido);
        for (size_t coluna = 0; coluna < colunas.size(); ++coluna) {
            if (!colunas[coluna].cortavel)
                nosso.le(convertido, int(coluna));
        }
    }
}
