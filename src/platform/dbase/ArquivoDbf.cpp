/*
 * Answers questions about one table's rows from the file, from what the open group has pending,
 * and from indexes and orders kept in memory. Searches and listings call abre first, which drops
 * the kept state if the file has changed. Rows are then read through bytesDe or percorreVivos,
 * where a pending row takes the place of the one on disk. A row is known by its place, which is
 * also its position in m_vivos. Searching uses exact byte keys, while ordering uses separate keys
 * without case or accents.
 */
#include "platform/dbase/ArquivoDbf.h"

#include "platform/Texto.h"

#include <QFile>

#include <array>

namespace {

constexpr int bytesPorLeitura = 1 << 17;

/// Orders the values of one column: by the number, or else by the text.
using ChaveDeOrdem = std::pair<qint64, std::string>;

std::string semCaixaNemAcento(const QString& texto)
{
    // Built on the first call, one entry for each byte of the code page. An é splits into e and an
    // accent and so maps to E, while € has no ASCII base and keeps its own byte.
    static const auto letras = [] {
        std::array<char, 256> tabela;
        for (int codigo = 0; codigo < 256; ++codigo) {
            const QChar letra = De1252(QByteArray(1, char(codigo))).normalized(QString::NormalizationForm_D).at(0);
            tabela[codigo] = letra.unicode() < 128 ? letra.toUpper().toLatin1() : char(codigo);
        }
        return tabela;
    }();
    std::string chave = Para1252(texto).toStdString();
    for (char& letra : chave)
        letra = letras[uchar(letra)];
    return chave;
}

// Numbers, money and dates fill the first half of the key and texts the second, so one pair type
// sorts them all. Flags, moments and lists have no order: std::get throws for them in the last
// line.
ChaveDeOrdem chaveDeOrdem(const ValorDbf& valor)
{
    if (const auto* texto = std::get_if<QString>(&valor))
        return {0, semCaixaNemAcento(*texto)};
    if (const auto* quantia = std::get_if<Currency>(&valor))
        return {quantia->bruto(), {}};
    if (const auto* data = std::get_if<QDate>(&valor))
        return {data->toJulianDay(), {}};
    return {std::get<int>(valor), {}};
}

} // namespace

// Both the folder and the columns are held by reference and must outlive this object. m_caminho is
// built through nomeDoArquivo, which reads m_nome, so m_nome has to stay declared before it.
ArquivoDbf::ArquivoDbf(PastaDbf& pasta, QString nome, const ColunasDbf& colunas)
    : m_pasta(pasta)
    , m_nome(std::move(nome))
    , m_colunas(colunas)
    , m_caminho(pasta.caminho() + nomeDoArquivo())
    , m_caminhoNativo(QFile::encodeName(m_caminho))
{
    pasta.m_tabelas.push_back(this);
}

ArquivoDbf::~ArquivoDbf()
{
    std::erase(m_pasta.m_tabelas, this);
}

int ArquivoDbf::coluna(const QString& nome) const
{
    // Only the sought name is put in capitals, so a column whose own name has small letters would
    // not be found.
    const auto achada = std::ranges::find(m_colunas, nome.trimmed().toUpper(), &ColunaDbf::nome);
    return achada == m_colunas.end() ? -1 : int(achada - m_colunas.begin());
}

int ArquivoDbf::coluna(const MembroDbf& membro) const
{
    const auto achada = std::ranges::find(m_colunas, membro, &ColunaDbf::membro);
    if (achada == m_colunas.end())
        throw std::logic_error("the member is no column of " + m_nome.toStdString());
    return int(achada - m_colunas.begin());
}

int ArquivoDbf::geracaoDe(int registro) const
{
    // An undone row changes the generation of its own place only. With m_geracao at 2, a place
    // undone once answers 3 and the others still 2.
    const auto desfeitos = m_desfeitos.find(registro);
    return m_geracao + (desfeitos == m_desfeitos.end() ? 0 : desfeitos->second);
}

QByteArray ArquivoDbf::bytesDe(int registro) const
{
    // Pending bytes come first, because a row added by the open group is not in the file yet. Any
    // other row needs the file to be open.
    const auto pendente = m_pendentes.find(registro);
    if (pendente != m_pendentes.end())
        return pendente->second;
    return m_arquivo->le(m_formato->posicaoDe(registro), m_formato->tamanhoRegistro());
}

void ArquivoDbf::percorreArquivo(qint64 quantos, const Visita& visita) const
{
    const int tamanho = m_formato->tamanhoRegistro();
    // Whole rows per read: 131072 / 200 = 655 for a 200-byte row. A row must fit in one block, or
    // the step would be 0. The view given to visita lasts only for that call, as the buffer goes
    // with the block.
    const qint64 porLeitura = bytesPorLeitura / tamanho;
    for (qint64 primeiro = 0; primeiro < quantos; primeiro += porLeitura) {
        const qint64 lidos = std::min(porLeitura, quantos - primeiro);
        const QByteArray bytes = m_arquivo->le(m_formato->posicaoDe(primeiro), lidos * tamanho);
        for (qint64 i = 0; i < lidos; ++i)
            visita(int(primeiro + i), QByteArrayView(bytes.constData() + i * tamanho, tamanho));
    }
}

void ArquivoDbf::percorreVivos(const Visita& visita) const
{
    percorreArquivo(m_noArquivo, [&](int registro, QByteArrayView bytes) {
        if (m_vivos[registro])
            visita(registro, m_pendentes.contains(registro) ? QByteArrayView(m_pendentes.at(registro)) : bytes);
    });
    // Places from m_noArquivo on exist only in m_pendentes, hence at() without a look at the file.
    for (int registro = m_noArquivo; registro < total(); ++registro) {
        if (m_vivos[registro])
            visita(registro, m_pendentes.at(registro));
    }
}

const ArquivoDbf::Indice& ArquivoDbf::indice(int coluna)
{
    abre();
    if (!m_indices.contains(coluna)) {
        Indice novo;
        percorreVivos(
            [&](int registro, QByteArrayView bytes) { novo[m_formato->chave(bytes, coluna)].push_back(registro); });
        // The reference returned below lasts until esquece clears the map, so it must not be kept
        // across another call to abre.
        m_indices[coluna] = std::move(novo);
    }
    return m_indices[coluna];
}

void ArquivoDbf::indexa(int coluna)
{
    indice(coluna);
}

int ArquivoDbf::quantidade()
{
    abre();
    return int(std::ranges::count(m_vivos, true));
}

std::vector<int> ArquivoDbf::registros()
{
    abre();
    std::vector<int> vivos;
    for (int registro = 0; registro < total(); ++registro) {
        if (m_vivos[registro])
            vivos.push_back(registro);
    }
    return vivos;
}

std::vector<int> ArquivoDbf::registrosCom(int coluna, const ValorDbf& valor, size_t limite)
{
    const Indice& chaves = indice(coluna);
    const auto achada = chaves.find(m_formato->chaveDoValor(valor, coluna));
    // Blank fields are indexed under an empty key like any other value, so a search for empty text
    // has to be turned away here.
    if (achada == chaves.end() || (achada->first.empty() && std::holds_alternative<QString>(valor)))
        return {};
    return {achada->second.begin(), achada->second.begin() + std::min(limite, achada->second.size())};
}

std::vector<int> ArquivoDbf::registrosEmQue(int coluna, const std::function<bool(const ValorDbf&)>& condicao)
{
    abre();
    std::vector<int> achados;
    std::optional<std::string> anterior;
    bool atende = false;
    percorreVivos([&](int registro, QByteArrayView bytes) {
        // anterior starts without a value, so even an empty first key counts as new. Values A, A,
        // B, A call condicao three times, and the second A reuses the answer.
        if (std::string chave = m_formato->chave(bytes, coluna); chave != anterior) {
            anterior = std::move(chave);
            atende = condicao(m_formato->le(bytes, coluna));
        }
        if (atende)
            achados.push_back(registro);
    });
    return achados;
}

std::optional<int> ArquivoDbf::LocalizaRegistroDbf(int coluna, const QString& texto)
{
    // Emptiness is tested before trimming. A single space on a number column thus decodes to 0 and
    // is searched for, while text that does not fit the column's type finds nothing.
    const auto procurado = texto.isEmpty() ? std::nullopt : m_colunas[coluna].decodifica(Para1252(texto.trimmed()));
    const auto achados = procurado ? registrosCom(coluna, *procurado, 1) : std::vector<int>();
    return achados.empty() ? std::nullopt : std::optional(achados.front());
}

std::optional<int> ArquivoDbf::ultimoRegistro()
{
    abre();
    for (int registro = total() - 1; registro >= 0; --registro) {
        if (m_vivos[registro])
            return registro;
    }
    return std::nullopt;
}

std::vector<int> ArquivoDbf::ordenados(int coluna, const std::vector<int>& lugares)
{
    abre();
    if (!m_ordens.contains(coluna)) {
        std::vector<std::pair<ChaveDeOrdem, int>> chaves;
        percorreVivos([&](int registro, QByteArrayView bytes) {
            chaves.emplace_back(chaveDeOrdem(m_formato->le(bytes, coluna)), registro);
        });
        // Equal keys fall back on the place, so rows with the same value stay in the order they
        // were added.
        std::ranges::sort(chaves);
        const auto ordem = chaves | std::views::values;
        m_ordens[coluna].assign(ordem.begin(), ordem.end());
    }
    // Filtering the full order spares a sort for each request. With the order 2, 0, 3, 1 and
    // places 1 and 2 asked for, the answer is 2, 1. A place given twice appears once, and one
    // outside the table throws.
    std::vector<bool> pedido(total());
    for (const int registro : lugares)
        pedido.at(registro) = true;
    std::vector<int> ordem;
    std::ranges::copy_if(m_ordens[coluna], std::back_inserter(ordem), [&](int registro) { return pedido[registro]; });
    return ordem;
}

int ArquivoDbf::maisProximo(const std::vector<int>& ordem, int coluna, const ValorDbf& procurado)
{
    // ordem must already be sorted by this column. Each step of the binary search reads one row.
    // Among 10, 20, 30 a search for 25 gives position 2, and 40 gives min(3, 2) = 2. An empty
    // ordem gives -1.
    const auto achado = std::ranges::lower_bound(ordem, chaveDeOrdem(procurado), {},
                                                 [&](int registro) { return chaveDeOrdem(valor(registro, coluna)); });
    return std::min(int(achado - ordem.begin()), int(ordem.size()) - 1);
}

ValorDbf ArquivoDbf::valor(int registro, int coluna)
{
    abre();
    return m_formato->le(bytesDe(registro), coluna);
}

std::vector<ValorDbf> ArquivoDbf::distintos(int coluna)
{
    std::vector<ValorDbf> valores;
    // The loop walks the index itself, so it reads through bytesDe. Calling valor would run abre,
    // which could clear the index in the middle of the walk.
    for (const auto& [chave, linhas] : indice(coluna)) {
        const auto lido = m_colunas[coluna].decodifica(QByteArrayView(chave.data(), qsizetype(chave.size())));
        // Reading the field itself reports the damage.
        valores.push_back(lido ? *lido : m_formato->le(bytesDe(linhas.front()), coluna));
    }
    return valores;
}

void ArquivoDbf::le(int registro, LinhaDbf& linha)
{
    // An open file is not checked for changes on each row, so places obtained just before keep
    // their meaning while they are read one by one.
    if (!m_arquivo)
        abre();
    try {
        m_formato->le(bytesDe(registro), linha);
    } catch (const TabelaDanificada&) {
        m_suspeita = true;
        throw;
    }
    linha.registro = registro;
    linha.geracao = geracaoDe(registro);
}
