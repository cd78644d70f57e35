/*
 * Edits one record of a registry table and writes it together with its change log. Values given to
 * `define` gather in a map laid over the record as it was read, and lookups try that map first.
 * `alteradas` compares the two, and its answer decides what `valida` checks as contact data and
 * what `grava` writes. `valida` may rewrite values through `define` and `grava` does not call it,
 * so a caller that wants both must validate first. The free functions step through a table by
 * code, delete a record and read its log.
 */
#include "core/FichaDeCadastro.h"

#include "core/Campos.h"
#include "core/Dados.h"
#include "core/Documentos.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

bool ehNumerica(TipoColuna tipo)
{
    return tipo == TipoColuna::Inteiro || tipo == TipoColuna::Decimal;
}

Sql comCodigo(int codigo)
{
    return Sql("codigo = $1", {codigo});
}

} // namespace

QMap<QString, ColunaDeCadastro> ColunasDeCadastro(Banco& banco, const QString& tabela)
{
    // They stay as they are as long as the program runs.
    static QHash<QString, QMap<QString, ColunaDeCadastro>> conhecidas;
    // The cache is shared by all connections and keyed by the table name exactly as given.
    if (const auto conhecida = conhecidas.constFind(tabela); conhecida != conhecidas.constEnd())
        return *conhecida;
    // The first query returns no rows, only the name and type of each column. The second finds the
    // text limits: PostgreSQL keeps the length of a varchar plus 4, so varchar(60) is stored as 64
    // and gives 60. A varchar without a limit has -1 there, is left out, and keeps the 0 set
    // below.
    const std::vector<Resultado> lidas = banco.AbreVarias({
        Sql("SELECT * FROM " + Identificador(tabela) + " LIMIT 0"),
        Sql(R"(
        SELECT attname, atttypmod - 4 AS tamanho FROM pg_attribute
        WHERE attrelid = $1::regclass AND atttypid = 'varchar'::regtype AND atttypmod > 0 AND NOT attisdropped)",
            {Identificador(tabela)}),
    });
    QMap<QString, ColunaDeCadastro> colunas;
    for (int indice = 0; indice < lidas[0].colunas().size(); ++indice)
        colunas.insert(lidas[0].colunas().at(indice), {.tipo = lidas[0].tipo(indice), .tamanho = 0});
    for (const Linha& linha : lidas[1])
        colunas[linha["attname"].texto()].tamanho = linha["tamanho"].inteiro();
    return conhecidas[tabela] = colunas;
}

FichaDeCadastro::FichaDeCadastro(Banco& banco, TabelaDeDados tabela, std::optional<Linha> original)
    : m_banco(&banco)
    , m_tabela(std::move(tabela))
    , m_colunas(ColunasDeCadastro(banco, m_tabela.nome))
    , m_original(std::move(original))
{
}

Celula FichaDeCadastro::operator[](const QString& coluna) const
{
    // A column defined as NULL is an entry in the map too, so it hides the original's value
    // instead of falling back to it.
    return m_valores.value(coluna.toLower(), m_original ? (*m_original)[coluna] : Celula());
}

void FichaDeCadastro::define(const QString& coluna, const Parametro& valor)
{
    if (!temColuna(coluna))
        throw Erro(QString("Campo \"%1\" não encontrado.").arg(coluna));
    const TipoColuna tipo = m_colunas[coluna.toLower()].tipo;
    Celula celula = valor.dados() ? Celula(QByteArray(valor.dados())) : Celula();
    // Whole numbers are stored again as plain digits. For the other types a blank text depends on
    // the column: "" becomes "0" in a decimal one and NULL in a date, and stays "" in a text.
    if (!celula.nulo() && tipo == TipoColuna::Inteiro)
        celula = Celula(QByteArray::number(celula.inteiroLongo()));
    else if (!celula.nulo() && celula.texto().isEmpty() && tipo != TipoColuna::Texto)
        celula = tipo == TipoColuna::Decimal ? Celula("0") : Celula();
    m_valores.insert(coluna.toLower(), celula);
}

void FichaDeCadastro::valida()
{
    for (const QString& coluna : std::as_const(m_tabela.obrigatorios)) {
        const Celula valor = (*this)[coluna];
        // A number counts as missing when it is 0, because `define` turns a blank one into 0. A
        // required numeric column therefore can't be saved as zero.
        if (ehNumerica(m_colunas.value(coluna).tipo) ? valor.valor() == 0 : valor.texto().trimmed().isEmpty())
            throw CampoRecusado(coluna,
                                "Favor informar o campo \"" + DescreveCampo(m_tabela.nome, coluna).rotulo + "\".");
    }
    // Only changed columns are checked, so an old malformed telephone does not keep the operator
    // from correcting something else. The list is a copy, which lets `validaContato` call `define`
    // during the loop.
    for (const QString& coluna : alteradas())
        validaContato(coluna);
}

// Picks the check by the column's name. A blank value passes, since whether it may be blank was
// settled by the required columns in `valida`. What passes as a CEP or a telephone is stored again
// in one uniform form, so that the same number typed differently is stored alike.
void FichaDeCadastro::validaContato(const QString& coluna)
{
    static const QRegularExpression telefone("^[0-9 ()+.-]+$");
    const QString texto = (*this)[coluna].texto().trimmed();
    const QString campo = "O campo \"" + DescreveCampo(m_tabela.nome, coluna).rotulo + "\" ";
    if (texto.isEmpty())
        return;
    if ((coluna == "endereco" || coluna == "bairro") && texto.size() < 2)
        throw CampoRecusado(coluna, campo + "deve ter ao menos 2 caracteres.");
    if (coluna == "cep") {
        if (soNumero(texto).size() != 8)
            throw CampoRecusado(coluna, "CEP inválido.");
        define(coluna, FormataCEP(texto));
    }
    if (coluna.startsWith("fone") || coluna == "fax") {
        if (!telefone.match(texto).hasMatch())
            throw CampoRecusado(coluna, campo + "deve conter somente números.");
        define(coluna, soNumero(texto));
    }
}

void FichaDeCadastro::numera()
{
    // A code that was already defined is kept, and a second call finds one and takes no other
    // number. `grava` calls this anyway; calling it earlier serves whoever needs the number before
    // saving.
    if (nova() && codigo() == 0)
        define("codigo", PegaProximoNumero(*m_banco, m_tabela.nome));
}

void FichaDeCadastro::grava()
{
    Transacao transacao(*m_banco);
    numera();
    // Read after `numera`, so that a new record's number is among the columns inserted.
    const QStringList colunas = alteradas();
    Atribuicoes valores;
    for (const QString& coluna : colunas) {
        const Celula valor = m_valores[coluna];
        // NULL has to be passed as such, because the text of an empty cell would be written as a
        // blank.
        valores.push_back({coluna, valor.nulo() ? Parametro(std::nullopt) : Parametro(valor.texto())});
    }
    if (nova()) {
        m_banco->insere(m_tabela.nome, valores);
        IncluiLogCad(*m_banco, m_tabela.nome, codigo(), "Inclusão");
    } else if (!valores.empty()) {
        // No row matched, so the record is gone. The exception leaves before `confirma`, and
        // nothing is logged for a change that did not happen.
        if (m_banco->atualiza(m_tabela.nome, valores, comCodigo(codigo())) == 0)
            throw Erro("Registro não encontrado.\nEle foi excluído por outro usuário.");
        for (const QString& coluna : colunas)
            IncluiLogCad(*m_banco, m_tabela.nome, codigo(), coluna.toUpper(),
                         textoParaLog(coluna, (*m_original)[coluna]), textoParaLog(coluna, m_valores[coluna]));
    }
    transacao.confirma();
}

QStringList FichaDeCadastro::alteradas() const
{
    QStringList colunas = m_valores.keys();
    // The comparison uses the value as displayed for the type, not the raw text, so a mere
    // difference in notation that the display drops is no change. Bytes are not compared: once
    // defined, they count as changed. For a new record nothing is removed.
    colunas.removeIf([this](const QString& coluna) {
        const TipoColuna tipo = m_colunas[coluna].tipo;
        return m_original && tipo != TipoColuna::Bytes
            && ValorParaExibir(m_valores[coluna], tipo) == ValorParaExibir((*m_original)[coluna], tipo);
    });
    return colunas;
}

QString FichaDeCadastro::textoParaLog(const QString& coluna, const Celula& valor) const
{
    // The log still tells that a secret column changed, but neither its old nor its new value.
    if (CampoSecreto(coluna))
        return "***";
    const TipoColuna tipo = m_colunas[coluna].tipo;
    // Two decimal places would hide a change beyond the cents. 1.2345 rounds to 1.23, which
    // differs, so it is logged with four places; 1.50 is logged with two.
    const bool alemDosCentavos = tipo == TipoColuna::Decimal && RoundToCurr(2, valor.valor()) != valor.valor();
    return TextoExibido(ValorParaExibir(valor, tipo), alemDosCentavos ? 4 : 2);
}

std::optional<Linha> LeDoCadastro(Banco& banco, const TabelaDeDados& tabela, PassoNoCadastro passo, int codigo,
                                  const Sql& filtro)
{
    using enum PassoNoCadastro;
    Sql condicao = filtro;
    if (passo == Mesmo)
        condicao.e(comCodigo(codigo));
    else if (passo == Anterior || passo == Proximo)
        condicao.e(Sql(passo == Anterior ? "codigo < $1" : "codigo > $1", {codigo}));
    // Going back needs descending order to find the nearest record. With codes 3, 7 and 12, the
    // one before 10 is 7, while ascending order would give 3. `Primeiro` and `Ultimo` put no
    // condition on the code and ignore the one given.
    const bool doFim = passo == Anterior || passo == Ultimo;
    return banco.linha(SQL_CODIGO(tabela) + condicao.comoWhere()
                       + (doFim ? "ORDER BY codigo DESC LIMIT 1" : "ORDER BY codigo LIMIT 1"));
}

void ExcluiDoCadastro(Banco& banco, const TabelaDeDados& tabela, int codigo)
{
    Transacao transacao(banco);
    // Deleting a record that is already gone is no error and leaves no log line.
    if (banco.ExecutaSQL(Sql("DELETE FROM " + Identificador(tabela.nome)) + comCodigo(codigo).comoWhere()) > 0)
        IncluiLogCad(banco, tabela.nome, codigo, "Exclusão");
    transacao.confirma();
}

void IncluiLogCad(Banco& banco, const QString& tabela, int codigo, const QString& campo, const QString& anterior,
                  const QString& atual)
{
    // The stored function takes the column before the code, unlike this routine's own parameters.
    banco.enfileira("SELECT usp_IncluiLogCad($1, $2, $3, $4, $5, $6)",
                    {tabela, campo, codigo, anterior, atual, CodUsuarioLogado()});
}

QList<AlteracaoDeCadastro> LeLogCad(Banco& banco, const QString& tabela, int codigo)
{
    // The left join keeps changes made by users who no longer exist, and shows their number in
    // place of the name.
    const Resultado linhas = banco.AbreSQL(R"(
        SELECT l.dtstatus, coalesce(u.nome, l.coduser::text) AS usuario, l.campo, l.vant, l.vatu
        FROM logcad l LEFT JOIN usuario u ON u.codigo = l.coduser
        WHERE l.tabela = upper($1) AND l.pk = $2 ORDER BY l.id DESC)",
                                           {tabela, codigo});
    QList<AlteracaoDeCadastro> alteracoes;
    for (const Linha& linha : linhas) {
        alteracoes.append({.momento = linha["dtstatus"].dataHora(),
                           .usuario = linha["usuario"].texto(),
                           .campo = linha["campo"].texto(),
                           .anterior = linha["vant"].texto(),
                           .atual = linha["vatu"].texto()});
    }
    return alteracoes;
}
